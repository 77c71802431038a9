#pragma once

#include "data/career/career.h"

namespace Torvella::AllodolaSim {

class WorkshopSession;

/// "Piano di Adattamento": what must happen before a part can go on the scooter. A cylinder of another stroke wants a
/// crank to match, another base gasket, machining of the crankcase. A plan is made anew whenever it is looked at: its
/// steps turn done as the world changes.
namespace AdaptationPlan {

inline constexpr std::string_view StudKitId = "minuteria_kit_prigionieri_m7_lunghi";
inline constexpr std::string_view BurrForPortingId = "attrezzi_frese_sferiche";
inline constexpr float MaxStrokeOver = 4.05f, MaxStrokeUnder = 1.05f; // mm, of the crank against the cylinder

/// What a step's button does.
enum class Act {
	None,
	BuyPart,
	Rettifica, // sends the crankcase to the machine shop
	Dremel,    // opens the porting bench
	Info       // no button
};

struct Step {
	std::string title, detail; // Italian
	bool done = false;
	Act act = Act::None;
	std::string partId; // to buy
	int price = 0;      // euros
	float stroke = 0;   // mm, to order with the part; 0 = none chosen
	std::string button; // its caption
};

struct Plan {
	PartPtr part;
	ItemPtr item; // null = a new one
	// A crank or cylinder from the inventory that goes on together with the part; null = none.
	PartPtr partner;
	ItemPtr partnerItem;
	std::vector<ItemPtr> extras; // the player's own gaskets that go on, too
	std::vector<Step> steps;

	bool Ready() const;
	bool NeedsAdaptation() const { return !steps.empty(); }
	bool ReadyExceptRettifica() const;
	bool NeedsRettifica() const;
};

Plan For(const WorkshopSession* session, const PartPtr& part, const ItemPtr& item = nullptr);
/// Presses a step's button. False = nothing was done.
bool Do(WorkshopSession* session, const Plan& plan, const Step& step);
/// Fits the part with all that goes with it. False = refused; the player is told why.
bool Mount(WorkshopSession* session, const Plan& plan);

/// Parts that go on in one opening of the engine, judged as the engine that they make with what stays mounted.
struct Project {
	std::vector<ItemPtr> items;   // that go on; a base gasket that they need may have joined them
	std::vector<PartPtr> parts;   // theirs
	std::vector<ItemPtr> toAdapt; // must be prepared first

	std::vector<std::string> ItemUids() const;
	std::string NamesToAdapt() const; // "one, another"
};
/// Leaves out what would end in an engine that can't be closed or breaks. `forBoring`: euros that the machine shop may
/// ask for once the crankcase lies bare.
Project Together(const WorkshopSession& session, const std::vector<ItemPtr>& items, int forBoring);

/// The first new cylinder or crank in the inventory that must still be prepared; null = none.
PartPtr WaitsForAdapting(const WorkshopSession& session);

// Strokes in mm; 0 = unknown, which suits everything.
bool StrokeMatch(float a, float b);
bool StrokeCompatible(float crank, float cylinder);                  // with another base gasket, if need be
float BestStrokeOption(const PartData* crank, float cylinderStroke); // 0 = none fits

bool IsCrank(const PartData* part);
bool IsRettifica(std::string_view machiningId); // done by the machine shop, not at the bench

using PartTest = std::function<bool(const PartData&)>;
ItemPtr FreeItem(const WorkshopSession& session, const PartTest& test, PartPtr& part); // the first loose one
PartPtr Cheapest(const PartTest& test); // of the whole catalogue; null = none

} // namespace AdaptationPlan

} // namespace Torvella::AllodolaSim

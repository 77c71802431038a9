/*
 * Works out which strokes a crankshaft can be ordered with, describes one of them against the
 * mounted cylinder, and builds the buttons that choose one. No state is kept: the cylinder is read
 * from the current session at each call, so the same stroke can give another text once a new
 * cylinder is mounted. Strokes are floats, matched here with a small tolerance. The text of a
 * stroke is also part of its button's name, by which a page can find that button again.
 */
#include "workshop_drawers/shop/crank_strokes.h"

#include <set>

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "simulation/engine/installed_parts.h"
#include "simulation/engine/squish.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim::CrankStrokes {

using namespace Engine;
using AllodolaUI::Num;
namespace Factory = AllodolaBuildFactory;

static constexpr float Same = 0.01f; // mm

static bool Near(float a, float b) { return std::abs(a - b) < Same; }

static PartPtr MountedCylinder() {
	const SessionPtr session = WorkshopSession::Current();
	return session ? session->Cylinder() : nullptr;
}

// A stroke within the tolerance of a whole number is shown as that number: 51.006 gives 51,0 and
// not 51,01, while 43.25 keeps both decimals.
std::string StrokeTxt(float stroke) { return Num(stroke, Near(stroke, std::round(stroke)) ? "0.0" : "0.0#"); }

/// All that can be ordered; a crank without a choice has its own stroke.
static std::vector<float> OfferedBy(const PartData& crank) {
	std::vector<float> strokes = PartData::StrokeOptions(&crank);
	// A stroke of 0 counts as not given, so such a crank adds nothing to the list.
	if (strokes.empty() && crank.stroke > 0) strokes.push_back(crank.stroke);
	return strokes;
}

bool OffersStroke(const PartData& crank, float stroke) {
	const std::vector<float> strokes = OfferedBy(crank);
	return std::any_of(strokes.begin(), strokes.end(), [stroke](float its) { return Near(its, stroke); });
}

std::vector<float> AllStrokes() {
	std::set<float> all;
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		if (!ShopCatalog::InCat(part.get(), PartFunctions::Crankshaft)) continue;
		const std::vector<float> strokes = OfferedBy(*part);
		// The set sorts the strokes and keeps a value that several cranks share just once.
		all.insert(strokes.begin(), strokes.end());
	}
	return {all.begin(), all.end()};
}

float DefaultStroke(const std::vector<float>& options, float filter) {
	// Finds the list's own value, not the one asked for, so callers can look the result up in the
	// list again by exact comparison.
	const auto offered = [&](float stroke) {
		return std::find_if(options.begin(), options.end(), [stroke](float option) { return Near(option, stroke); });
	};
	if (const auto found = offered(filter); found != options.end()) return *found;
	const PartPtr cylinder = MountedCylinder();
	const auto found = cylinder && cylinder->stroke > 0 ? offered(cylinder->stroke) : options.end();
	// `options` must hold at least one stroke, as the last resort is its front.
	return found != options.end() ? *found : options.front();
}

std::string StrokeSummary(float stroke) {
	const std::string text = "Corsa " + StrokeTxt(stroke) + " mm";
	const PartPtr cylinder = MountedCylinder();
	if (!cylinder || cylinder->bore <= 0) return text;
	// Mm³ divided by 1000 are cc: a bore of 55 and a stroke of 51 give 2375.8 mm² × 51 / 1000 =
	// 121.2 cc.
	const float cc = Pi * cylinder->bore * cylinder->bore / 4 * stroke / 1000;
	return text + "  ·  " + Num(cc, "0.0") + " cc con alesaggio " + Num(cylinder->bore, "0.0#") + " mm";
}

std::string StrokeMaestro(float stroke) {
	const PartPtr cylinder = MountedCylinder();
	if (!cylinder || cylinder->stroke <= 0)
		return "Maestro: corsa del cilindro non dichiarata, squish da misurare col filo di stagno";
	const std::string its = StrokeTxt(cylinder->stroke);
	if (Near(stroke, cylinder->stroke))
		return "Maestro: corsa uguale a quella del cilindro (" + its + " mm), squish invariato";

	const SessionPtr session = WorkshopSession::Current();
	const OwnedVehicle* owned = session->vehicle.get();
	const VehiclePtr vehicle = DatabaseManager::GetVehicle(owned->vehicleId);
	const PartPtr gasket = Factory::Installed(*session->save, owned, PartFunctions::Gasket);
	const float squish = Factory::MeasureSquish(vehicle.get(), owned, cylinder.get(), nullptr, gasket.get(), stroke);
	const Factory::TuningTargets target = Factory::Targets(cylinder.get());
	// The stroke is twice the crank's throw, so only half of the difference moves the piston at
	// top dead centre: 53 on a cylinder for 51 gives +1,0 mm. A shorter one brings its own minus
	// sign.
	const float longer = stroke - cylinder->stroke;
	const std::string text = "Maestro: corsa " + StrokeTxt(stroke) + " su cilindro da " + its + " mm → pistone " +
							 (longer > 0 ? "+" : "") + Num(longer / 2, "0.0#") + " mm al PMS, squish " +
							 Num(squish, "0.00") + " mm (target " + Num(target.squishMin, "0.0") + "–" +
							 Num(target.squishMax, "0.0") + ")";
	if (squish >= target.squishMin && squish <= target.squishMax) return text + ": va bene così";

	float newSquish = 0;
	// Fills `newSquish`, which is shown only when a gasket was found.
	const PartPtr better = Factory::GasketForSquish(vehicle.get(), owned, cylinder.get(), nullptr, stroke, newSquish);
	return text +
		   (better ? ": monta " + better->name + " (squish " + Num(newSquish, "0.00") + " mm)"
				   : ": nessuno spessore adatto a catalogo") +
		   (longer > 0 ? "; controlla il passaggio delle spalle nel carter (alesatura camera di manovella se serve)"
					   : "");
}

std::vector<Button*> BuildButtons(Node& row, std::string_view prefix, const std::vector<float>& strokes, float chosen,
								  const std::function<void(float stroke)>& choose) {
	constexpr float Left = 0.015f, Room = 0.97f, Gap = 0.008f;
	row.DestroyChildren();
	std::vector<Button*> buttons;
	// Four strokes get 0.2425 of the row each, and the gap is taken from the button's right: the
	// first goes from 0.015 to 0.2495.
	const float width = Room / float(strokes.size());
	float x = Left;
	for (const float stroke : strokes) {
		const std::string text = stroke > 0 ? StrokeTxt(stroke) : "tutte";
		Button& button = AllodolaUI::Button(row, std::string(prefix) + text, stroke > 0 ? text : "Tutte",
											{x, 0, x + width - Gap, 1}, 18);
		button.node().Get<Image>()->SetColour(Near(stroke, chosen) ? AllodolaUI::Accent : AllodolaUI::BtnCol);
		// Both are captured by value, since the click comes after the loop and the caller's
		// `choose` may be gone by then.
		button.clicked.Add([choose, stroke] { choose(stroke); });
		buttons.push_back(&button);
		x += width;
	}
	return buttons;
}

} // namespace Torvella::AllodolaSim::CrankStrokes

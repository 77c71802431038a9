/*
 * Works out what has to happen before a part can go on the engine, and carries it out. `For` lets
 * `Planner` build a list of steps on the engine as it will be: a new crank or cylinder first
 * brings in its partner, then the squish is measured for that pair, then the machining follows
 * from it, so this order matters. `Together` tries several items at once on a copy of the scooter
 * and gives up the ones that prevent a complete engine. `Do` executes a single step, and `Mount`
 * starts the work only when every step is done.
 */
#include "workshop_rules/master/adaptation_plan.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/prototype_rules.h"
#include "simulation/engine/squish.h"
#include "workshop_rules/economy/burrs.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim::AdaptationPlan {

using Engine::Number;
namespace Factory = AllodolaBuildFactory;

static constexpr float SameStrokeMm = 0.1f;
static constexpr std::string_view LongStuds = MachiningIds::LongStuds, PortMatching = MachiningIds::PortMatching;

static std::string Mm(float size) { return Number(size, "0.#") + " mm"; }
static std::string Euros(int price) { return std::to_string(price) + " €"; }
// Strokes

bool StrokeMatch(float a, float b) { return a <= 0 || b <= 0 || std::abs(a - b) < SameStrokeMm; }

// An unknown stroke, zero or less, suits everything, so callers that need a real one test for it
// themselves. The limit depends on the direction: a 53 mm crank with a 51 mm cylinder is 2 over
// and is held against `MaxStrokeOver`, the reverse pair against `MaxStrokeUnder`.
bool StrokeCompatible(float crank, float cylinder) {
	if (StrokeMatch(crank, cylinder)) return true;
	const float longer = crank - cylinder;
	return longer > 0 ? longer <= MaxStrokeOver : -longer <= MaxStrokeUnder;
}

// The compatible option closest to the cylinder's stroke; of two equally close ones the earlier
// stays. 0 = none suits.
float BestStrokeOption(const PartData* crank, float cylinderStroke) {
	float best = 0;
	for (float option : PartData::StrokeOptions(crank)) {
		if (!StrokeCompatible(option, cylinderStroke)) continue;
		if (best == 0 || std::abs(option - cylinderStroke) < std::abs(best - cylinderStroke)) best = option;
	}
	return best;
}

// Parts

bool IsCrank(const PartData* part) { return Factory::Function(part) == PartFunctions::Crankshaft; }
static bool IsCrankcase(const PartData* part) { return Factory::Function(part) == PartFunctions::Crankcase; }
static bool IsCylinder(const PartData* part) { return part && part->Category() == PartCategory::Cylinder; }

bool IsRettifica(std::string_view machiningId) {
	return machiningId == MachiningIds::MouthBoring || machiningId == MachiningIds::ChamberBoring ||
		   machiningId == MachiningIds::RotaryValveRemoval;
}

// The first suitable spare in inventory order, not the least worn one. `part` is written only on
// success, so it and the returned item are either both set or both left alone. The check is made
// against the session's own vehicle, even when a plan is made for a copy.
ItemPtr FreeItem(const WorkshopSession& session, const PartTest& test, PartPtr& part) {
	const OwnedVehicle& owned = *session.vehicle;
	for (const ItemPtr& item : session.save->inventory) {
		// An item can belong to the scooter in three ways: by its own mark, as the engine item or
		// in the list of installed uids. One of them is enough to rule it out.
		if (item->ruined || item->IsInstalled() || item->uid == owned.engineItemUid ||
			Holds(owned.installedItemUids, item->uid))
			continue;
		const PartPtr itsPart = ShopCatalog::PartOf(item.get());
		if (!itsPart || !test(*itsPart)) continue;
		if (!PrototypeRules::MountBlock(*session.save, &owned, itsPart.get()).empty()) continue;
		part = itsPart;
		return item;
	}
	return nullptr;
}

PartPtr Cheapest(const PartTest& test) {
	PartPtr best;
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		const bool frameFits = part->frame.empty() || part->frame == "small" || part->frame == "any";
		if (!frameFits || !part->Sellable() || !part->FitsVehicleType(VehicleType::Allodola)) continue;
		// The price is compared first, so the test runs only on parts that would win. At equal
		// prices the earlier part stays.
		if ((!best || part->price < best->price) && test(*part)) best = part;
	}
	return best;
}

/// The first test that a part passes decides.
static PartPtr CheapestOf(std::initializer_list<PartTest> tests) {
	// Price only decides among parts that pass the same test: a crank at 200 that passes the first
	// one beats a crank at 90 that passes only the second.
	for (const PartTest& test : tests)
		if (PartPtr part = Cheapest(test)) return part;
	return nullptr;
}

// Plan

bool Plan::Ready() const {
	// A plan without steps is ready: there is nothing to adapt.
	return std::all_of(steps.begin(), steps.end(), [](const Step& step) { return step.done; });
}
// Also true when no boring is needed at all; `NeedsRettifica` tells the two cases apart.
bool Plan::ReadyExceptRettifica() const {
	return std::all_of(steps.begin(), steps.end(),
					   [](const Step& step) { return step.done || step.act == Act::Rettifica; });
}
bool Plan::NeedsRettifica() const {
	return std::any_of(steps.begin(), steps.end(),
					   [](const Step& step) { return !step.done && step.act == Act::Rettifica; });
}

/// A step that the player does by buying a part; null = the catalogue has none.
static void Fill(Step& step, const PartData* part, const std::string& why) {
	step.done = false;
	if (!part) {
		// Nothing can be bought, yet the step stays undone, so the plan can't become ready and
		// `Mount` refuses it.
		step.act = Act::Info;
		step.detail = why + ": nessun pezzo adatto a catalogo";
		return;
	}
	step.act = Act::BuyPart;
	step.partId = part->id;
	step.price = part->price;
	step.detail = why + ". Consigliato: " + part->name;
	step.button = "Compra ora – " + Euros(part->price);
}

static Step Named(std::string title, std::string detail = "") {
	Step step;
	step.title = std::move(title);
	step.detail = std::move(detail);
	return step;
}

// For things that don't hold up the mounting. `Do` turns down a done step unless its act is
// `Dremel`, so the default act here triggers no purchase.
static Step Done(std::string title, std::string detail, Act act = Act::BuyPart) {
	Step step = Named(std::move(title), std::move(detail));
	step.done = true;
	step.act = act;
	return step;
}

namespace {

/// A plan in the making: the engine as it will be with the new parts.
class Planner {
public:
	/// `scooter`: the player's own, or what will become of it.
	Planner(const WorkshopSession& session, const OwnedVehicle& scooter, Plan& toFill)
		: s(session), owned(&scooter), vehicle(DatabaseManager::GetVehicle(owned->vehicleId)), plan(toFill),
		  cylinder(Factory::Cylinder(*s.save, owned)), crank(Factory::Crank(*s.save, owned)),
		  cylinderItem(s.save->FindItem(owned->engineItemUid)) {}

	/// The plan's part and its partner go on.
	void ForPart() {
		// The new part takes its place in the future engine before its partner is looked for,
		// because all later steps measure with these fields.
		if (IsCylinder(plan.part.get())) {
			cylinder = plan.part;
			cylinderItem = plan.item;
			hasCylinder = true;
			AddCrank();
		} else if (IsCrank(plan.part.get())) {
			crank = plan.part;
			AddCylinder();
		}
		ForEngine(IsCylinder(plan.part.get()) || IsCrank(plan.part.get()));
	}
	void ForEngine(bool newPair) { // of crank and cylinder
		// Squish and machining both follow from the cylinder, so without one there is nothing to
		// plan.
		if (!cylinder) return;
		AddSquish(newPair);
		AddMachining();
	}

private:
	void AddCrank();    // that a new cylinder needs
	void AddCylinder(); // that a new crank needs
	void AddSquish(bool newPair);
	void AddMachining();
	void AddStuds();
	void AddPortMatching();

	// The order of these members matters: `vehicle`, `cylinder`, `crank` and `cylinderItem` are
	// initialised from `s` and `owned`, and `hasCylinder` from `cylinderItem`. They are set up in
	// the order of declaration, so moving one up would make it read a member that isn't there yet.
	const WorkshopSession& s;
	const OwnedVehicle* owned;
	const VehiclePtr vehicle;
	Plan& plan;
	PartPtr cylinder, crank;                    // null = none
	ItemPtr cylinderItem;                       // null = a new one
	bool hasCylinder = cylinderItem != nullptr; // where there is no engine, a stock one stands in
};

void Planner::AddCrank() {
	const float now = crank ? crank->stroke : Factory::CrankStroke(*s.save, owned);
	const float need = plan.part->stroke;
	// A crank that is close enough stays, even if its stroke isn't equal; `AddSquish` deals with
	// the difference.
	if (StrokeCompatible(now, need)) return;

	const std::string title = "Albero motore corsa " + Mm(need);
	const auto suits = [need](const PartData& part) {
		// An unknown stroke would pass as compatible, so a spare crank must state its stroke to
		// count as the solution.
		return IsCrank(&part) && part.stroke > 0 && StrokeCompatible(part.stroke, need);
	};
	plan.partnerItem = FreeItem(s, suits, plan.partner);
	if (plan.partnerItem) {
		// From here on squish and machining are reckoned with the spare crank instead of the
		// mounted one.
		crank = plan.partner;
		plan.steps.push_back(
			Done(title, "Hai " + crank->name + ": si monta insieme al cilindro (il carter si apre una volta sola)"));
		return;
	}

	// Compares exactly; strokes that differ by a hair are left to the looser tests below.
	const auto offers = [need](const PartData& part) {
		const std::vector<float> options = PartData::StrokeOptions(&part);
		return std::find(options.begin(), options.end(), need) != options.end();
	};
	// From best to worst: a crank that can be ordered with exactly this stroke, one whose own
	// stroke matches, one with an option within the tolerated difference, and last one without any
	// stroke data. A cheaper crank of a later kind never displaces one of an earlier kind.
	const PartPtr toBuy = CheapestOf({
		[&](const PartData& part) { return IsCrank(&part) && offers(part); },
		[&](const PartData& part) { return IsCrank(&part) && part.stroke > 0 && StrokeMatch(part.stroke, need); },
		[&](const PartData& part) { return IsCrank(&part) && BestStrokeOption(&part, need) > 0; },
		[&](const PartData& part) {
			return IsCrank(&part) && part.stroke <= 0 && PartData::StrokeOptions(&part).empty();
		},
	});
	Step step = Named(title);
	std::string why = "L'albero attuale ha corsa " + Mm(now);
	if (toBuy) {
		// `Buy` hands this stroke on to the shop. For a cylinder of 51 and a crank offered with 51
		// and 53, it is 51; 0 leaves the choice open until delivery.
		step.stroke = offers(*toBuy) ? need : BestStrokeOption(toBuy.get(), need);
		why +=
			step.stroke > 0 ? " (si ordina con corsa " + Mm(step.stroke) + ")" : " (corsa da scegliere alla consegna)";
		// Without a known stroke the present crank stays in the reckoning, and the later steps
		// still describe that one.
		if (step.stroke > 0) crank = toBuy->WithStroke(step.stroke);
	}
	Fill(step, toBuy.get(), why);
	plan.steps.push_back(step);
}

void Planner::AddCylinder() {
	const float need = plan.part->stroke;
	// The crank goes first in this comparison. Swapping the two would swap the limits for a longer
	// and a shorter stroke.
	if (!cylinder || StrokeCompatible(need, cylinder->stroke)) return;

	const std::string title = "Cilindro corsa " + Mm(need);
	const auto suits = [need](const PartData& part) {
		return IsCylinder(&part) && part.stroke > 0 && StrokeCompatible(need, part.stroke);
	};
	// Null here also tells the squish measurement that the cylinder will be a new one, not the
	// item mounted now.
	cylinderItem = plan.partnerItem = FreeItem(s, suits, plan.partner);
	if (plan.partnerItem) {
		cylinder = plan.partner;
		hasCylinder = true;
		plan.steps.push_back(Done(title, "Hai " + cylinder->name + ": si monta insieme all'albero"));
		return;
	}
	if (!hasCylinder) return; // the player will choose one, and that is made to suit this crank

	// A cylinder made for this stroke is preferred at any price; only then does one within the
	// tolerated difference do.
	const PartPtr toBuy = CheapestOf({
		[&](const PartData& part) { return suits(part) && StrokeMatch(part.stroke, need); },
		suits,
	});
	Step step = Named(title);
	Fill(step, toBuy.get(), "Il cilindro montato ha corsa " + Mm(cylinder->stroke));
	plan.steps.push_back(step);
	// If the catalogue has none, the old cylinder stays in the reckoning, and the undone step from
	// `Fill` holds the plan up.
	if (toBuy) cylinder = toBuy;
}

/// A crank of another stroke than the cylinder was made for moves the piston at top dead centre: the gasket under the
/// cylinder makes up for it. Where the strokes match again, the thick one has to go.
void Planner::AddSquish(bool newPair) {
	// A gasket can't be worked out for a cylinder that only stands in, and twin cranks and
	// prototype engines are left out of this correction.
	if (!hasCylinder || !crank || PrototypeRules::TwinCrank(*s.save, owned) ||
		PrototypeRules::IsProtoEngine(cylinder.get()))
		return;
	const bool match = StrokeMatch(crank->stroke, cylinder->stroke);
	// With matching strokes only a new crank or cylinder is a reason to look at the squish, so a
	// plan for a clutch doesn't bring up the gasket. Strokes that differ are checked for any part.
	if (match && !newPair) return;
	const PartPtr mounted = Factory::Installed(*s.save, owned, "Gasket");
	const float squish =
		Factory::MeasureSquish(vehicle.get(), owned, cylinder.get(), cylinderItem.get(), mounted.get(), crank->stroke);
	const Factory::TuningTargets target = Factory::Targets(cylinder.get());
	// Too wide a squish always goes on to the gasket. Too narrow a one does so only when the
	// strokes differ: with a target of, say, 1.0–1.4 mm, 0.9 is accepted for a matching pair but
	// not for a crank of another stroke.
	if (squish <= target.squishMax && (match || squish >= target.squishMin)) return;

	// Half of the difference shows at top dead centre: a 53 mm crank under a cylinder made for 51
	// lifts the piston by 1 mm. A negative value leaves it below by half its size.
	const float longer = crank->stroke - cylinder->stroke;
	const std::string why =
		(match ? "La basetta montata era per un'altra corsa: squish "
			   : "Albero corsa " + Number(crank->stroke, "0.#") + " su cilindro nato per " + Mm(cylinder->stroke) +
					 (longer > 0 ? ": il pistone sale di " : ": il pistone resta sotto di ") +
					 Number(std::abs(longer) * 0.5f, "0.0#") + " mm al PMS, squish ") +
		Number(squish, "0.00") + " mm (target " + Number(target.squishMin, "0.0") + "–" +
		Number(target.squishMax, "0.0") + ")";
	float newSquish = 0;
	const PartPtr gasket =
		Factory::GasketForSquish(vehicle.get(), owned, cylinder.get(), cylinderItem.get(), crank->stroke, newSquish);
	// With matching strokes the step is only worth showing if another gasket than the mounted one
	// would help. With different strokes a missing gasket is reported instead and holds the plan
	// up.
	if (match && (!gasket || !mounted || gasket->id == mounted->id)) return;
	if (!gasket) {
		Step step = Named("Squish da regolare", why + ": nessuna basetta adatta a catalogo");
		step.act = Act::Info;
		plan.steps.push_back(step);
		return;
	}
	const std::string title = (gasket->id.starts_with("basetta") ? "Basetta spessore " : "Guarnizione base ") +
							  Number(gasket->thicknessMm, "0.0#") + " mm (squish " + Number(newSquish, "0.00") + " mm)";
	PartPtr ignored;
	const ItemPtr own = FreeItem(
		s, [&](const PartData& part) { return part.id == gasket->id; }, ignored);
	// A gasket from the shelf becomes an extra, which `MountTogether` puts on in the same job;
	// `CompleteEngine` adds it to a project in the same way.
	if (own) {
		plan.extras.push_back(own);
		plan.steps.push_back(Done(title, why + ". In magazzino: si monta sotto il cilindro insieme al resto"));
		return;
	}
	Step step = Named(title);
	Fill(step, gasket.get(), why);
	plan.steps.push_back(step);
}

void Planner::AddMachining() {
	const bool carterWaits = IsCrankcase(plan.part.get()); // it can only be bored once it is there
	const PartPtr carter = carterWaits ? plan.part : Factory::Carter(*s.save, owned);
	const float stockMouth = vehicle ? vehicle->crankcaseMouthMm : 0;
	// 0 on the scooter means that its crankcase mouth has no size of its own recorded, and the
	// vehicle's stock size counts.
	const float mouth = owned->crankcaseMouthMm > 0 ? owned->crankcaseMouthMm : stockMouth;
	// A crankcase that is yet to be mounted doesn't inherit the chamber of the present one, so no
	// scooter is passed for it.
	std::vector<std::string> required =
		Factory::RequiredMachining(cylinder.get(), crank.get(), carter.get(), mouth,
								   Factory::ChamberMm(carterWaits ? nullptr : owned, carter.get()));
	const auto done = [this](const std::string& id) { return Holds(s.state->machiningDone, id); };
	// A plan made by `Outcome` has no part, so it doesn't count as the same engine, and finished
	// jobs stay in `required`.
	const bool sameEngine = plan.part && !carterWaits && !IsCylinder(plan.part.get()) && !IsCrank(plan.part.get());
	if (sameEngine) std::erase_if(required, done); // what it has behind it is no step towards a clutch or a mirror

	std::vector<std::string> quotes;
	int total = 0;
	// Compared with the player's real scooter, because `owned` may be a copy that already carries
	// another crankcase.
	const bool newCarter = carterWaits || carter != Factory::Carter(*s.save, s.vehicle.get());
	const std::vector<std::string> pending =
		s.PendingRettificaFor(cylinder.get(), crank.get(), carter.get(), newCarter, quotes, total);
	// Keeps a finished boring visible as a done step when nothing is pending any more.
	const bool boredBefore = std::any_of(required.begin(), required.end(),
										 [&](const std::string& id) { return IsRettifica(id) && done(id); });
	if (carterWaits && !pending.empty()) {
		// Marked done so that it doesn't block the mounting: this boring can only follow once the
		// new halves are on the bench.
		plan.steps.push_back(Done("Barenatura del carter nuovo – " + Euros(total),
								  "A semicarter nudi si accende MANDA IN RETTIFICA: " + Engine::Join(quotes, " | "),
								  Act::Info));
	} else if (!carterWaits && (!pending.empty() || boredBefore)) {
		Step step = Named("Barenatura carter (rettifica esterna)", Engine::Join(quotes, " | "));
		step.act = Act::Rettifica;
		step.price = total;
		// One step stands for all pending jobs and their total price. It blocks `Ready` until none
		// is left, but not `ReadyExceptRettifica`.
		step.done = pending.empty();
		if (step.done) step.detail = "Fatta: carter barenato al millesimo";
		step.button = "Manda in Rettifica Ora – " + Euros(total);
		plan.steps.push_back(step);
	}
	if (Holds(required, LongStuds)) AddStuds();
	for (const std::string& id : required) {
		const bool hasItsOwnStep = id == LongStuds || id == PortMatching || id.starts_with("barenatura_");
		// Skips what has a step of its own, what is done and what the boring step above covers.
		// The rest is offered during assembly, so it counts as done for the plan.
		if (hasItsOwnStep || done(id) || (IsRettifica(id) && Holds(pending, id))) continue;
		plan.steps.push_back(Done(MasterMechanicAdvisor::MachiningName(id),
								  "Lavorazione al banco durante il montaggio: il Maestro te la propone al passo giusto",
								  Act::Info));
	}
	if (Holds(required, PortMatching)) AddPortMatching();
}

void Planner::AddStuds() {
	const std::string title = "Prigionieri M7 lunghi (cilindri 130–210 cc)";
	// A kit in stock is enough, as the studs go in at the bench. Without a kit, studs that are in
	// already need no step; otherwise the kit has to be bought.
	if (s.save->HasPart(StudKitId)) {
		plan.steps.push_back(Done(title, "Kit in magazzino: al banco sviti i 4 prigionieri corti M7 del 50 e avviti i "
										 "4 lunghi (passo 3.4)"));
		return;
	}
	if (Holds(s.state->machiningDone, LongStuds)) return; // they are in already
	Step step = Named(title);
	Fill(step, DatabaseManager::GetPart(StudKitId).get(),
		 "Al banco sviti i 4 prigionieri corti M7 e avviti i 4 lunghi");
	plan.steps.push_back(step);
}

void Planner::AddPortMatching() {
	Step step = Named("Raccordatura travasi al Dremel");
	if (HasBurr(s.save.get(), Burr::Ball)) {
		step.act = Act::Dremel;
		// Having the burr is all the plan asks for; the porting itself happens at the bench. The
		// step still has a working button, because `Do` handles `Dremel` before it looks at
		// `done`.
		step.done = true;
		step.detail =
			"Fresa sferica 9905 pronta: al banco (passo 3.1) il Maestro ti guida a raccordare i travasi del carter";
		step.button = "Apri il DREMEL";
	} else if (Holds(s.state->machiningDone, PortMatching)) {
		return;
	} else {
		Fill(step, DatabaseManager::GetPart(BurrForPortingId).get(), "Serve la fresa sferica per raccordare i travasi");
	}
	plan.steps.push_back(step);
}

} // namespace

// Without a session or a part, and for prototype parts, the plan has no steps and therefore counts
// as ready. `item` may be null.
Plan For(const WorkshopSession* session, const PartPtr& part, const ItemPtr& item) {
	Plan plan;
	plan.part = part;
	plan.item = item;
	if (session && part && !PrototypeRules::IsProto(part.get())) Planner(*session, *session->vehicle, plan).ForPart();
	return plan;
}

// Projects

std::vector<std::string> Project::ItemUids() const {
	std::vector<std::string> uids;
	for (const ItemPtr& item : items) uids.push_back(item->uid);
	return uids;
}

std::string Project::NamesToAdapt() const {
	std::vector<std::string> names;
	for (const ItemPtr& item : toAdapt) names.push_back(ShopCatalog::PartOf(item.get())->name);
	return Engine::Join(names, ", ");
}

namespace {

/// The player's scooter as it will be with a project's items on it.
class Outcome {
public:
	Outcome(const WorkshopSession& session, const std::vector<ItemPtr>& items)
		: s(session), career(*session.save), scooter(Engine::Clone(*session.vehicle)) {
		// Everything is fitted to the copy; the session's own vehicle stays as it is.
		for (const ItemPtr& item : items) Factory::Fit(career, *scooter, *item);
	}

	bool Takes(const ItemPtr& item) const {
		// Judged with all the other items already on, so an item may depend on another one of the
		// same project.
		return PrototypeRules::MountBlock(career, scooter.get(), ShopCatalog::PartOf(item.get()).get()).empty();
	}
	bool StrokesSuit() const {
		const PartPtr cylinder = Factory::Cylinder(career, scooter.get());
		// Without an engine or a cylinder there is nothing to clash with.
		return !EngineRack::HasEngine(career, scooter.get()) || !cylinder ||
			   PrototypeRules::TwinCrank(career, scooter.get()) || // made for each other
			   StrokeCompatible(Factory::CrankStroke(career, scooter.get()), cylinder->stroke);
	}
	/// What its engine still needs.
	Plan Needs(bool newPair) const {
		Plan plan;
		// The plan has no part of its own here: the new parts are on the copy already, and the
		// planner reads them from there.
		Planner(s, *scooter, plan).ForEngine(newPair);
		return plan;
	}

private:
	const WorkshopSession& s;
	const SaveData& career;
	const OwnedVehiclePtr scooter;
};

/// What a project can do without, from what is given up first. Sums stand for several.
enum LeftOut { GasketOut = 1, CylinderOut = 2, CrankOut = 4, AllOut = 7 };
// The item's part must be in the catalogue. 0 = never given up, whatever else has to go.
int LeftOutWith(const ItemPtr& item) {
	const PartPtr part = ShopCatalog::PartOf(item.get());
	if (part->Category() == PartCategory::Gasket) return GasketOut;
	return IsCylinder(part.get()) ? CylinderOut : IsCrank(part.get()) ? CrankOut : 0;
}
// Holds for 2 and 4, but not for a gasket (1) or any other part (0).
bool OfThePair(const ItemPtr& item) { return LeftOutWith(item) >= CylinderOut; }

/// Can they go on all together? The gasket that they need takes the place of another one.
bool CompleteEngine(const WorkshopSession& session, std::vector<ItemPtr>& items, int forBoring) {
	// `items` changes only when the answer is yes and the plan brings its own gaskets.
	const Outcome outcome(session, items);
	const bool taken =
		std::all_of(items.begin(), items.end(), [&](const ItemPtr& item) { return outcome.Takes(item); });
	if (!taken || !outcome.StrokesSuit()) return false;
	const Plan plan = outcome.Needs(std::any_of(items.begin(), items.end(), OfThePair));
	// `forBoring` is the most that pending boring may cost: at 100, an undone boring step for 80
	// still passes. Any other undone step means no.
	const bool ready = std::all_of(plan.steps.begin(), plan.steps.end(), [forBoring](const Step& step) {
		return step.done || (step.act == Act::Rettifica && step.price <= forBoring);
	});
	if (!ready || plan.extras.empty()) return ready;
	std::erase_if(items, [](const ItemPtr& item) { return LeftOutWith(item) == GasketOut; });
	// The reversed search finds the last crank or cylinder, and `base()` points just behind it:
	// for exhaust, crank, cylinder, clutch, the gasket goes in before the clutch. Without a pair
	// it goes to the front.
	const auto behindPair = std::find_if(items.rbegin(), items.rend(), OfThePair).base();
	items.insert(behindPair, plan.extras.begin(), plan.extras.end());
	return true;
}

} // namespace

Project Together(const WorkshopSession& session, const std::vector<ItemPtr>& items, int forBoring) {
	const Outcome all(session, items);
	// Items that can't be mounted even with all the others on are out from the start; they come
	// back in `toAdapt`, except for gaskets.
	std::vector<ItemPtr> possible;
	std::copy_if(items.begin(), items.end(), std::back_inserter(possible),
				 [&all](const ItemPtr& item) { return all.Takes(item); });

	Project project;
	// Of a crank and a cylinder that don't suit each other nobody knows which one the player wants.
	int leftOut = Outcome(session, possible).StrokesSuit() ? 0 : CylinderOut | CrankOut;
	// Counts through the combinations as bits: 0 keeps all, 1 drops the gasket, 2 the cylinder, 3
	// both of these, 4 the crank, up to 7 for all three. The first that works wins, so as little
	// as possible of what matters is given up. A pair that clashes starts at 6, without crank and
	// cylinder.
	for (; leftOut <= AllOut; ++leftOut) {
		// Starts afresh each round, since the round before has removed items.
		project.items = possible;
		std::erase_if(project.items, [leftOut](const ItemPtr& item) { return leftOut & LeftOutWith(item); });
		if (CompleteEngine(session, project.items, forBoring)) break;
		// If even the last round fails, the project stays empty.
		project.items.clear();
	}
	for (const ItemPtr& item : project.items) project.parts.push_back(ShopCatalog::PartOf(item.get()));
	for (const ItemPtr& item : items) // a gasket that doesn't suit needs no preparation: it stays on its shelf
		if (!Holds(project.items, item) && LeftOutWith(item) != GasketOut) project.toAdapt.push_back(item);
	return project;
}

// The first unused crank or cylinder on the shelf whose own plan still has an undone step; null =
// none. Each candidate gets a full plan, with a search of the catalogue where a partner or gasket
// is missing.
PartPtr WaitsForAdapting(const WorkshopSession& session) {
	for (const ItemPtr& item : session.save->inventory) {
		const PartPtr part = ShopCatalog::PartOf(item.get());
		if (!part || item->IsInstalled() || item->ruined || ShopCatalog::IsUsed(item.get(), part.get())) continue;
		if ((IsCylinder(part.get()) || IsCrank(part.get())) && !For(&session, part, item).Ready()) return part;
	}
	return nullptr;
}

// Doing it

static bool Buy(WorkshopSession& session, const Step& step) {
	const PartPtr part = DatabaseManager::GetPart(step.partId);
	if (!ShopCatalog::Buy(*session.save, part.get(), step.stroke)) {
		session.Message("Fondi insufficienti: servono " + Euros(step.price) + " (hai " + Euros(session.save->money) +
						")");
		return false;
	}
	session.Message("Acquistato: " + (part ? part->name : step.partId) + " (" + Euros(step.price) + ")");
	// Saved at once, so that money and purchase are kept together.
	session.Persist();
	return true;
}

static bool SendToRettifica(WorkshopSession& session, const Plan& plan) {
	// A part from the plan comes before its partner, and the mounted one is the last resort. So
	// the crankcase is bored for the pair that will be fitted, not for the one that is coming off.
	const auto choose = [&plan](auto test, PartPtr mounted) {
		if (test(plan.part.get())) return plan.part;
		return test(plan.partner.get()) ? plan.partner : mounted;
	};
	const PartPtr cylinder = choose(IsCylinder, session.Cylinder());
	const PartPtr crank = choose(IsCrank, Factory::Crank(*session.save, session.vehicle.get()));
	return session.SendToRettificaFor(cylinder.get(), crank.get());
}

// Neither plan nor step is changed, so the caller needs a new plan from `For` to see the effect.
// False for `Info` steps, which the player can't trigger.
bool Do(WorkshopSession* session, const Plan& plan, const Step& step) {
	if (!session) return false;
	// Must come before the test for `done`, as the Dremel step is already marked done when its
	// button is offered.
	if (step.act == Act::Dremel) {
		OpenDremel();
		return true;
	}
	if (step.done) return false;
	if (step.act == Act::Rettifica) return SendToRettifica(*session, plan);
	return step.act == Act::BuyPart && !step.partId.empty() && Buy(*session, step);
}

/// Crank, cylinder and gaskets go on together: the crankcase is opened only once, and a cancelled replacement swaps
/// none of them.
static void MountTogether(WorkshopSession& session, const Plan& plan) {
	std::vector<PartPtr> parts{plan.part};
	// Runs parallel to `parts`: a part without an item gets an empty uid, so that the later
	// entries keep their positions.
	std::vector<std::string> itemUids{plan.item ? plan.item->uid : ""};
	std::string names = plan.part->name;
	if (plan.partner) {
		parts.push_back(plan.partner);
		// `FreeItem` sets partner and item together, so a partner always has its item here.
		itemUids.push_back(plan.partnerItem->uid);
		names += " + " + plan.partner->name;
	}
	for (const ItemPtr& extra : plan.extras) {
		parts.push_back(DatabaseManager::GetPart(extra->partId));
		itemUids.push_back(extra->uid);
	}
	// The number of parts that have to come off first; at 0 the message goes straight on to the
	// mounting.
	const int steps = session.StartProject(names, parts, itemUids);
	session.Message(names + (steps > 0 ? ": smonta " + std::to_string(steps) + " pezzi sul banco, poi rimonta " +
											 (plan.partner ? "albero e gruppo termico " : "") + "con le tue mani."
									   : " pronti: montali sul banco seguendo i cerchi colorati."));
	session.Persist();
}

bool Mount(WorkshopSession* session, const Plan& plan) {
	if (!session || !plan.part) return false;
	// Pending boring blocks here as well, so it has to be finished before the parts go on.
	if (!plan.Ready()) {
		session->Message("Completa prima i passi del Piano di Adattamento");
		return false;
	}
	if (session->ReplacementActive()) {
		session->Message(session->FinishFirst());
		return false;
	}
	// A part on its own takes the shop's usual way, and its result is passed on; only a group
	// needs a common project.
	if (!plan.partner && plan.extras.empty()) return ShopCatalog::MountOnAllodola(session, plan.part.get(), plan.item);
	MountTogether(*session, plan);
	return true;
}

} // namespace Torvella::AllodolaSim::AdaptationPlan

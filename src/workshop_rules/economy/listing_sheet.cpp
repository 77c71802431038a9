/*
 * Describes a vehicle for sale in three forms: a JSON sheet with its figures, parts and work, the
 * Italian text that a buyer reads, and a compact look from which it can be shown. Scheda writes
 * the sheet and SheetText reads the same keys from a certificate's `scheda`, so a key has to be
 * changed in both. Look and FromLook are such a pair too. FromLook builds a career of its own
 * around the one vehicle, so the player's career is not involved.
 */
#include "workshop_rules/economy/listing_sheet.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/crypto.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/engine_curve.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/master/homologation.h"

namespace Torvella::AllodolaSim::FullVehicleListingBuilder {

namespace MiniJson = Cloud::MiniJson;
using Cloud::JsonValue;
using MiniJson::Q;
namespace Titles = DynamicVehicleAndPartTitleSystem;

static constexpr float PeaksFromRpm = 2500, PeaksStepRpm = 250;
static constexpr std::string_view ShowUid = "vetrina";

// Components

struct Group {
	std::string_view function, name;
};
// clang-format off
static constexpr Group Groups[] = {
	{"Cylinder",           "Cilindro"},
	{PartFunctions::Crankcase,       "Carter"},
	{PartFunctions::Crankshaft,       "Albero motore"},
	{"Carburetor",         "Carburatore"},
	{"Exhaust",            "Scarico"},
	{"Clutch",             "Frizione"},
	{PartFunctions::PrimaryDrive,     "Primaria"},
	{PartFunctions::Gearbox,       "Cambio"},
	{"Ignition",           "Accensione"},
	{"Gasket",             "Guarnizione"},
	{"Ballast",            "Zavorra"},
	{PartFunctions::PrototypeFrame, "Telaio"},
};
// clang-format on

static const Group* FindGroup(const PartData& part) {
	// The result points into `Groups`, and Key sorts by its position there, so the order of that
	// table is the order of the components on the sheet. Null if the part's function has no entry.
	const std::string function = AllodolaBuildFactory::Function(&part);
	for (const Group& group : Groups)
		if (group.function == function) return &group;
	return nullptr;
}

std::string GroupOf(const PartData& part) {
	if (const Group* group = FindGroup(part)) return std::string(group->name);
	// A part without a group is named after its system, or its category if it has none:
	// "pompa_olio" would become "Pompa olio".
	const std::string word =
		part.system.empty() ? std::string(EnumUtil::Name(part.Category())) : Engine::Replace(part.system, "_", " ");
	size_t second = 0;
	// Moves `second` past the first whole character, so that an accented letter of several bytes
	// isn't cut in two.
	Engine::NextCodePoint(word, second);
	return Engine::Upper(word.substr(0, second)) + word.substr(second);
}

std::string Key(const InventoryItem& item) {
	const PartPtr part = DatabaseManager::GetPart(item.partId);
	if (!part) return "zz";
	const Group* group = FindGroup(*part);
	if (!group) return "50" + part->system + part->name;
	// The second group gives "01" and the twelfth "11", so grouped parts sort before the "50" of
	// the others, and unknown ones come last with "zz". The two digits make the text order agree
	// with the numeric one.
	return Engine::Number(int(group - Groups), "00") + part->name;
}

std::vector<ItemPtr> Mounted(const SaveData& career, const OwnedVehicle& owned) {
	return Homologation::Mounted(career, owned);
}

static std::vector<ItemPtr> Sorted(std::vector<ItemPtr> items) {
	std::stable_sort(items.begin(), items.end(), [](const ItemPtr& a, const ItemPtr& b) { return Key(*a) < Key(*b); });
	return items;
}

// Sheet

/// Data, not text for a player: with a decimal point.
static std::string F(float value, std::string_view pattern = "0.0") {
	return Engine::Number(value, pattern, Engine::Culture::Invariant);
}
static std::string Bool(bool value) { return value ? "true" : "false"; }

void Peaks(const EngineBuild* build, float& cv, float& nm) {
	cv = nm = 0;
	if (!build) return;
	// Samples the curve in steps, so a peak between two of them is missed. With a redline of 8100
	// the last sample is at 8000; with one below 2500 both results stay 0. The highest power and
	// the highest torque may come from different speeds.
	for (float rpm = PeaksFromRpm; rpm <= build->redlineRpm; rpm += PeaksStepRpm) {
		const float power = DynoMathSolver::PowerCV(*build, rpm);
		cv = std::max(cv, power);
		nm = std::max(nm, DynoMathSolver::TorqueNm(power, rpm));
	}
}

float MeasuredCv(const SaveData& career, const OwnedVehicle& owned, const AllodolaVehicleState& state) {
	// TakeState leaves the measured value in the vehicle's state when the engine goes to the rack,
	// so without this test a scooter with no engine would still show it.
	return EngineRack::HasEngine(career, &owned) ? state.bestDynoCv : 0;
}

void ComputedPeaks(SaveData& career, const OwnedVehiclePtr& owned, const AllodolaVehicleState& state,
				   const AllodolaSimDatabase* database, float& cv, float& nm) {
	cv = nm = 0;
	if (!database || !EngineRack::HasEngine(career, owned.get())) return;
	try {
		Peaks(AllodolaBuildFactory::Build(career, owned, &state, *database).get(), cv, nm);
	} catch (const std::exception&) {
		// Peaks writes its results as it goes, so a failure halfway could leave partial ones.
		cv = nm = 0; // an odd build has no figures
	}
}

static std::string ComponentsJson(const std::vector<ItemPtr>& items, float& meanWear) {
	std::vector<std::string> entries;
	float wear = 0;
	for (const ItemPtr& item : items) {
		const PartPtr part = ShopCatalog::PartOf(item.get());
		// A part that can't be found is left out of the list and of the mean: wears of 10 and 30
		// beside an unknown part give 20.
		if (!part) continue;
		wear += item->wear;
		entries.push_back("{\"gruppo\":" + Q(GroupOf(*part)) + ",\"nome\":" + Q(part->name) +
						  ",\"usura\":" + F(item->wear, "0") + ",\"lavorato\":" + Bool(item->IsWorked()) + "}");
	}
	// Without any entry the division would be by zero.
	meanWear = entries.empty() ? 0 : wear / float(entries.size());
	return "[" + Engine::Join(entries, ",") + "]";
}

static std::string WorkJson(const std::vector<ItemPtr>& items, const AllodolaVehicleState& state,
							const AllodolaSimDatabase* database) {
	std::vector<std::string> entries;
	for (const std::string& id : state.machiningDone) {
		const MachiningPtr machining = database ? database->Machining(id) : nullptr;
		// Without a database, or for an id that it doesn't know, the bare id is listed.
		entries.push_back(Q(machining ? machining->name : id));
	}
	for (const ItemPtr& item : items) {
		if (!item->IsWorked()) continue;
		const PartPtr part = DatabaseManager::GetPart(item->partId);
		entries.push_back(Q("Luci lavorate al Dremel: " + (part ? part->name : item->partId) +
							(item->assistedJig ? " (dima assistita)" : " (a mano)")));
	}
	return "[" + Engine::Join(entries, ",") + "]";
}

std::string Scheda(SaveData& career, const OwnedVehiclePtr& owned, const AllodolaVehicleState& state,
				   const AllodolaSimDatabase* database, const std::string& appraisal, int estimate) {
	float cv, nm, meanWear;
	ComputedPeaks(career, owned, state, database, cv, nm);
	const std::vector<ItemPtr> items = Sorted(Mounted(career, *owned));
	// Called ahead of the text below because it also sets `meanWear`, which is declared without a
	// value and used there.
	const std::string components = ComponentsJson(items, meanWear);
	const std::string paint = state.paint ? state.paint->colorName + " " + state.paint->finish : "originale";
	const float measured = MeasuredCv(career, *owned, state);
	// The measured and the computed power are both written, and SheetText chooses between them.
	// Lost races are those run less those won, but not below 0: 10 run and 4 won give 6.
	return "{\"titolo\":" + Q(Titles::VehicleTitle(career, owned.get(), measured)) +
		   ",\"cc\":" + F(Titles::DisplacementCc(career, owned.get())) + ",\"cv_banco\":" + F(measured) +
		   ",\"cv_calcolati\":" + F(cv) + ",\"nm\":" + F(nm) + ",\"prototipo\":" + Bool(owned->prototypeChassis) +
		   ",\"vinte\":" + std::to_string(state.racesWon) +
		   ",\"perse\":" + std::to_string(std::max(state.racesRun - state.racesWon, 0)) +
		   ",\"verniciatura\":" + Q(paint) + ",\"componenti\":" + components + ",\"usura_media\":" + F(meanWear) +
		   ",\"lavorazioni\":" + WorkJson(items, state, database) + ",\"perizia\":" + Q(appraisal) +
		   ",\"stima\":" + std::to_string(estimate) + "}";
}

// As the buyer reads it

static std::string Text(const JsonValue& object, std::string_view key) {
	// These texts are placed among SheetText's own tags, and tags inside a name would alter the
	// layout. A missing key reads as empty.
	return Engine::WithoutTags(MiniJson::Str(object, key).value_or(""));
}
static std::string Number(const JsonValue& object, std::string_view key, std::string_view pattern) {
	// No culture is passed, unlike in `F`, because this number is for a reader and not for a
	// parser.
	return Engine::Number(MiniJson::Num(object, key), pattern);
}

std::string SheetText(const JsonValue& certificate) {
	const JsonValue& sheet = certificate["scheda"];
	if (sheet.IsNone()) return "Annuncio pubblicato con una versione precedente: scheda completa non disponibile.";

	// Power measured on the bench goes before the computed figure, which is shown with a note that
	// the bench wasn't tried.
	const bool measured = MiniJson::Num(sheet, "cv_banco") > 0;
	std::string text = "<b>" + Text(sheet, "titolo") + "</b>\n" + Number(sheet, "cc", "0.0") + " cc · ";
	text += measured ? Number(sheet, "cv_banco", "0.0") + " CV al banco"
					 : Number(sheet, "cv_calcolati", "0.0") + " CV calcolati (banco non provato)";
	text += " · " + Number(sheet, "nm", "0.0") + " Nm\n";
	text += "Verniciatura: " + Text(sheet, "verniciatura") + " · usura media " + Number(sheet, "usura_media", "0") +
			"% · gare " + Number(sheet, "vinte", "0") + " vinte / " + Number(sheet, "perse", "0") + " perse\n";

	text += "\n<b>Componenti montati</b>\n";
	for (const JsonValue& part : sheet["componenti"].Items())
		text += "• " + Text(part, "gruppo") + ": " + Text(part, "nome") + " (usura " + Number(part, "usura", "0") +
				"%" + (MiniJson::Bool(part, "lavorato") ? ", lavorato" : "") + ")\n";

	const auto work = sheet["lavorazioni"].Items();
	if (!work.empty()) text += "\n<b>Lavorazioni</b>\n";
	// Entries that are not strings are passed over.
	for (const JsonValue& entry : work)
		if (const auto* name = std::get_if<std::string>(&entry.content))
			text += "• " + Engine::WithoutTags(*name) + "\n";

	// The estimate belongs to the appraisal: without its text neither is shown.
	if (const std::string appraisal = Text(sheet, "perizia"); !appraisal.empty())
		text += "\n<b>Perizia del Maestro</b>\n" + appraisal + "\nStima: " + Number(sheet, "stima", "N0") + " monete";
	return text;
}

// Look

std::string Look(const SaveData& career, const OwnedVehicle& owned, const AllodolaVehicleState& state) {
	// Stands in for a missing paint, so that "paint" is written as an object either way.
	static const PaintState unpainted;
	std::vector<std::string> items;
	for (const ItemPtr& item : Mounted(career, owned))
		items.push_back("{\"u\":" + Q(item->uid) + ",\"p\":" + Q(item->partId) + ",\"s\":" + F(item->strokeMm) + "}");
	// "engine" repeats the uid of one of the items; FromLook finds the engine among them by it.
	return "{\"vehicleId\":" + Q(owned.vehicleId) + ",\"proto\":" + Bool(owned.prototypeChassis) +
		   ",\"engine\":" + Q(owned.engineItemUid) + ",\"items\":[" + Engine::Join(items, ",") +
		   "],\"paint\":" + Engine::WriteJson(state.paint ? *state.paint : unpainted) + "}";
}

static std::shared_ptr<PaintState> PaintOf(const JsonValue& look) {
	std::shared_ptr<PaintState> paint;
	try {
		// ReadJson wants text, so this branch of the parsed look is written out again first.
		paint = Engine::ReadJson<PaintState>(MiniJson::Serialize(look["paint"]));
	} catch (const Engine::JsonError&) { // shown unpainted
	}
	// Covers a failed read and a null result alike, so the caller gets a paint in either case.
	return paint ? paint : std::make_shared<PaintState>();
}

std::optional<ShowVehicle> FromLook(const JsonValue& look) {
	// The only case that is refused; missing or unknown entries further down are replaced or left
	// out.
	if (!look.IsObject()) return std::nullopt;
	ShowVehicle show{std::make_shared<SaveData>(), std::make_shared<OwnedVehicle>(),
					 std::make_shared<AllodolaVehicleState>()};
	show.vehicle->uid = show.state->vehicleUid = ShowUid;
	show.vehicle->vehicleId = MiniJson::Str(look, "vehicleId").value_or("");
	// A model that isn't in the catalogue is shown as the standard one.
	if (!DatabaseManager::GetVehicle(show.vehicle->vehicleId))
		show.vehicle->vehicleId = AllodolaBuildFactory::VudazaruzoVehicleId;
	show.vehicle->prototypeChassis = MiniJson::Bool(look, "proto");

	const std::string engineUid = MiniJson::Str(look, "engine").value_or("");
	for (const JsonValue& entry : look["items"].Items()) {
		const std::string partId = MiniJson::Str(entry, "p").value_or("");
		// A part that the catalogue lacks is left out. If it was the engine item, `engineItemUid`
		// stays empty and the vehicle is shown without an engine.
		if (!DatabaseManager::GetPart(partId)) continue;
		const auto item = std::make_shared<InventoryItem>();
		// An entry without a uid gets a new one, so that the vehicle's lists can still refer to
		// it.
		item->uid = MiniJson::Str(entry, "u").value_or(Engine::Crypto::Guid());
		item->partId = partId;
		item->strokeMm = float(MiniJson::Num(entry, "s"));
		item->installedOnVehicleUid = ShowUid;
		show.career->inventory.push_back(item);
		// The same split as in EngineRack::Mount: the engine item is held by its own field and
		// kept out of the list.
		if (item->uid == engineUid)
			show.vehicle->engineItemUid = item->uid;
		else
			show.vehicle->installedItemUids.push_back(item->uid);
	}
	// The career and the returned `show` share one vehicle object, so a change through either is
	// seen by both.
	show.career->vehicles.push_back(show.vehicle);
	show.state->paint = PaintOf(look);
	return show;
}

} // namespace Torvella::AllodolaSim::FullVehicleListingBuilder

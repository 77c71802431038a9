/*
 * Decides which prototype parts a scooter may take, what it still lacks before it can start, and
 * how the prototype parts change its simulated build. The queries look up the installed parts
 * afresh on each call, so nothing here has to be kept in step with the career. Missing gathers the
 * gaps, and StartBlock and BalanceAdvice turn its list into text for the player. Apply works on a
 * build whose vehicle is already set and gives it an altered copy.
 */
#include "simulation/engine/prototype_rules.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"

namespace Torvella {

namespace PrototypeRules {

bool IsProto(const PartData* part) { return part && part->frame == "proto"; }
bool IsProtoEngine(const PartData* part) { return IsProto(part) && part->Category() == PartCategory::Cylinder; }
bool IsTwin(const PartData* part) { return part && part->cylinders > 1; }

bool Has(const SaveData& career, const OwnedVehicle* owned, std::string_view system) {
	return AllodolaBuildFactory::Installed(career, owned, "other:" + std::string(system)) != nullptr;
}

PartPtr Engine(const SaveData& career, const OwnedVehicle* owned) {
	return AllodolaBuildFactory::Cylinder(career, owned);
}

// Either the frame or the engine is enough. A prototype engine in an ordinary frame therefore
// counts too, and Missing then lists the frame.
bool IsPrototype(const SaveData& career, const OwnedVehicle* owned) {
	return owned && (owned->prototypeChassis || IsProtoEngine(Engine(career, owned).get()));
}

bool CarterIsH2O(const SaveData& career, const OwnedVehicle* owned) {
	const PartPtr carter = AllodolaBuildFactory::Carter(career, owned);
	return carter && carter->id == "carter_proto_bfax_h2o";
}

bool MadeForEachOther(const PartData* crank, const PartData* cylinder) {
	return crank && crank->id == TwinCrankId && IsTwin(cylinder);
}

bool TwinCrank(const SaveData& career, const OwnedVehicle* owned) {
	return MadeForEachOther(AllodolaBuildFactory::Crank(career, owned).get(), Engine(career, owned).get());
}

float BallastKg(const SaveData& career, const OwnedVehicle* owned) {
	float sum = 0;
	if (!owned) return sum;
	// An item or part that can't be found weighs nothing. Several pieces add up, so two of 4 kg
	// meet the 8 kg that Missing asks for.
	for (const std::string& uid : owned->installedItemUids) {
		const ItemPtr item = career.FindItem(uid);
		const PartPtr part = item ? DatabaseManager::GetPart(item->partId) : nullptr;
		if (part && part->Category() == PartCategory::Ballast) sum += part->weightKg;
	}
	return sum;
}

/// Where the player gets a frame that prototype parts go into, or has one already.
static std::string WayToFrame(const SaveData& career) {
	const auto own = std::ranges::find(career.vehicles, true, &OwnedVehicle::prototypeChassis);
	if (own != career.vehicles.end())
		return ": porta sul Ponte «" + Torvella::Engine::WithoutTags((*own)->nickname) + "» (COLLEZIONE PRIVATA)";
	return " (2.800 monete, reparto PROTOTIPO). Nella scocca di serie non c'è il vano motore allargato";
}

// The first reason that applies is returned, so the checks follow the order of assembly: frame,
// carter, engine, then the twin's crank. An empty result also comes back for a null scooter or a
// part outside the class, which these rules leave alone.
std::string MountBlock(const SaveData& career, const OwnedVehicle* owned, const PartData* part) {
	if (!owned || !IsProto(part)) return "";
	if (part->id == ChassisId)
		return "Il Telaio Prototipo è un mezzo intero: lo trovi nella COLLEZIONE PRIVATA (arriva come nuova Allodolina "
			   "Prototipo)";
	if (!owned->prototypeChassis)
		return part->name + ": entra solo nel Telaio Allodolina Prototipo" + WayToFrame(career);
	if (IsProtoEngine(part) && !CarterIsH2O(career, owned))
		return part->name + ": prima monta il Carter BFA-X H2O CNC (sede pompa acqua e lamellare maggiorato)";
	// Looks at the cylinder already mounted, so the twin has to go in before its crank.
	if (part->id == TwinCrankId && !IsTwin(Engine(career, owned).get()))
		return part->name + ": va solo sull'Egik 406 Twin";
	return "";
}

/// Does the radiator suit the engine? A single is content with the double one too.
static bool HasRadiator(const SaveData& career, const OwnedVehicle* owned, bool twin) {
	return Has(career, owned, "radiatore_doppio") || (!twin && Has(career, owned, "radiatore"));
}

std::vector<std::string> Missing(const SaveData& career, const OwnedVehicle* owned, const PartData* engine) {
	if (!owned) return {};
	// An empty prototype frame has no engine to derive a list from. This single entry keeps
	// StartBlock from reading an empty list as ready to start.
	if (!engine && owned->prototypeChassis && !EngineRack::HasEngine(career, owned))
		return {"Motore Prototipo H2O (prima il Carter BFA-X H2O)"};
	const PartPtr mounted = Engine(career, owned);
	// From here on engine may point to the part held by mounted, which therefore has to live until
	// the function returns.
	if (!engine) engine = mounted.get();
	if (!IsProtoEngine(engine)) return {};

	std::vector<std::string> missing;
	const auto need = [&](bool there, std::string_view name) {
		if (!there) missing.emplace_back(name);
	};
	const bool twin = IsTwin(engine);
	const PartPtr carburettor = AllodolaBuildFactory::Installed(career, owned, "Carburetor");
	// A twin needs the fuel pump with whatever carburettor it has. A single needs it from 41.5 mm
	// up: a 42 mm carburettor counts, a 40 mm one doesn't.
	const bool thirsty = twin || (carburettor && carburettor->venturiMm >= 41.5f);
	need(owned->prototypeChassis, "Telaio Allodolina Prototipo");
	need(CarterIsH2O(career, owned), "Carter BFA-X H2O CNC");
	need(HasRadiator(career, owned, twin), twin ? "Doppio radiatore H2O" : "Radiatore racing in alluminio");
	need(Has(career, owned, "pompa_acqua"), "Pompa acqua elettrica + vaschetta");
	need(Has(career, owned, "tubi_h2o"), "Tubi silicone con raccordi Ergal");
	need(!thirsty || Has(career, owned, "pompa_benzina"), "Pompa benzina + serbatoio anti-vuoto (carburatore da 42)");
	// The mounted crank is compared with the engine asked about, which may not be the mounted one.
	// Only a twin on its own crank goes on to need the stronger clutch, the wheelie bar and the
	// ballast.
	if (!MadeForEachOther(AllodolaBuildFactory::Crank(career, owned).get(), engine)) return missing;

	const PartPtr clutch = AllodolaBuildFactory::Installed(career, owned, "Clutch");
	need(clutch && clutch->capacityNm >= 105, "Frizione Prototipo CNC 105 Nm");
	need(Has(career, owned, "wheelie_bar"), "Wheelie Bar");
	need(BallastKg(career, owned) >= 8, "Piombatura anteriore 8 kg");
	return missing;
}

std::string StartBlock(const SaveData& career, const OwnedVehicle* owned) {
	const std::vector<std::string> missing = Missing(career, owned);
	return missing.empty() ? "" : "Prototipo non pronto, manca: " + Torvella::Engine::Join(missing, ", ");
}

std::string BalanceAdvice(const SaveData& career, const OwnedVehicle* owned) {
	const PartPtr engine = Engine(career, owned);
	if (!IsProtoEngine(engine.get())) return "";
	// Only the 8 kg case is also enforced by Missing. The 4 kg and 6-8 kg targets are advice and
	// don't hold up the start.
	const std::string target = !IsTwin(engine.get()) ? "4 kg" : TwinCrank(career, owned) ? "8 kg" : "6-8 kg";
	std::string text =
		"EQUILIBRATURA: motore " + engine->name + " montato, il peso si è spostato dietro. Metti " + target +
		" di zavorra in basso nel tunnel anteriore (ora: " + Torvella::Engine::Number(BallastKg(career, owned), "0") +
		" kg), obiettivo ripartizione 50/50 - 52/48. Poi tara la Wheelie Bar a 33°-35° e scalda le slick a "
		"80 °C con le termocoperte.";
	const std::vector<std::string> missing = Missing(career, owned);
	if (!missing.empty()) text += " Mancano ancora: " + Torvella::Engine::Join(missing, ", ") + ".";
	return text;
}

// Reads b.engine without a null check, so the caller must first make sure that it is a prototype
// engine. The vehicle passed in is Apply's own copy and may be changed freely.
static void ApplyEngine(EngineBuild& b, VehicleData& vehicle, const SaveData& career, const OwnedVehicle* owned) {
	// Without the full circuit the engine counts as air-cooled.
	vehicle.liquidCooled = HasRadiator(career, owned, IsTwin(b.engine.get())) && Has(career, owned, "pompa_acqua") &&
						   Has(career, owned, "tubi_h2o");
	if (TwinCrank(career, owned)) {
		// Scales the gain between base and maximum power: 0.5 gives 85 + 5.5 = 90.5 CV, 1 gives 96
		// CV, and the upper limit of 1.22 gives 98.42 CV. Without an engine item the base power
		// stands.
		const float work = b.engineItem ? std::clamp(b.engineItem->workFraction, 0.0f, 1.22f) : 0;
		b.displacement = TwinCrankCc;
		b.baseCV = TwinCrankBaseCV;
		b.workedBonusCV = (TwinCrankMaxCV - TwinCrankBaseCV) * work;
		b.nominalCV = b.baseCV + b.workedBonusCV;
	}
	// Replaces any squish result already in the build: the gap is put in the middle of the
	// engine's window, with no gain, loss or collision.
	b.squishFactor = 1;
	b.squishCollision = false;
	b.squishMm = (b.engine->squishMin + b.engine->squishMax) / 2;
}

void Apply(EngineBuild* build, const SaveData& career, const OwnedVehicle* owned) {
	// build->engine may still be null here, since IsProtoEngine accepts that. A prototype frame
	// without an engine still gets its frame changes.
	if (!build || !owned || (!owned->prototypeChassis && !IsProtoEngine(build->engine.get()))) return;
	// The changes go to a clone, so other holders of the same vehicle data don't see them. Call
	// Apply once per build: a second call would start from the altered vehicle and add another
	// 0.05 m of wheelbase.
	const auto vehicle = Torvella::Engine::Clone(*build->vehicle);
	if (owned->prototypeChassis) {
		vehicle->cdATuck = CdATuckProto;
		vehicle->wheelbaseM += WheelbaseAddM;
	}
	if (Has(career, owned, "avantreno_proto")) vehicle->cgHeightM -= FrontLowerM;
	if (IsProtoEngine(build->engine.get())) ApplyEngine(*build, *vehicle, career, owned);
	build->vehicle = vehicle;
}

} // namespace PrototypeRules

} // namespace Torvella

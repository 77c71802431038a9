/*
 * Builds a racing prototype step by step in a throwaway career and compares its rules,
 * displacement, geometry and appraisal with fixed figures. The steps share one Prototype and must
 * keep their order: BuyFrame supplies the scooter, MountTwin the crankcase and cylinder, Complete
 * the remaining parts, and Appraise needs the finished package. A failed check lets the sequence
 * go on, while an exception ends it and is reported as a failed check.
 */
#include <stdexcept>

#include "data/catalogue/database_manager.h"
#include "engine/core/text.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/prototype_rules.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/economy/valuation.h"

/// The prototype racer, built from the bare frame up, and what the master says it is worth.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

namespace {

constexpr const char* TwinCylinder = "cil_proto_egik406_twin";

// A career and the prototype in it. The scooter is null until BuyFrame finds it, and the methods
// that use it rely on that step.
struct Prototype {
	SavePtr career = std::make_shared<SaveData>();
	OwnedVehiclePtr scooter;

	// Puts a part on directly, without asking MountBlock, so callers test the rules separately. An
	// id absent from the catalogue throws before anything changes.
	void Install(const char* partId) {
		const PartPtr part = DatabaseManager::GetPart(partId);
		if (!part) throw std::runtime_error(Line("pezzo non in catalogo: {}", partId));
		const ItemPtr item = career->AddItem(partId);
		item->installedOnVehicleUid = scooter->uid;
		// The cylinder is kept in engineItemUid and not in the list of installed parts. The one it
		// replaces is marked as fitted to no vehicle.
		if (part->Category() == PartCategory::Cylinder) {
			if (const ItemPtr old = career->FindItem(scooter->engineItemUid)) old->installedOnVehicleUid.clear();
			scooter->engineItemUid = item->uid;
			return;
		}
		// Ballast may pile up, while any other part replaces those with the same function. The
		// removal must come before the push_back, or the new part would match its own function and
		// be erased too.
		if (part->Category() != PartCategory::Ballast) RemoveSameFunction(*part);
		scooter->installedItemUids.push_back(item->uid);
	}
	std::vector<std::string> Missing() const { return PrototypeRules::Missing(*career, scooter.get()); }
	std::string MountBlock(const OwnedVehicle& onto) const {
		return PrototypeRules::MountBlock(*career, &onto, DatabaseManager::GetPart(TwinCylinder).get());
	}
	float DisplacementCc() const { return DynamicVehicleAndPartTitleSystem::DisplacementCc(*career, scooter.get()); }
	BuildPtr Build(const AllodolaSimDatabase& db) const {
		return AllodolaBuildFactory::Build(*career, scooter, nullptr, db);
	}

private:
	void RemoveSameFunction(const PartData& part) {
		const std::string function = AllodolaBuildFactory::Function(&part);
		std::erase_if(scooter->installedItemUids, [&](const std::string& uid) {
			const ItemPtr item = career->FindItem(uid);
			const PartPtr mounted = item ? DatabaseManager::GetPart(item->partId) : nullptr;
			// Items that can't be resolved to a catalogue part stay in the list.
			return mounted && AllodolaBuildFactory::Function(mounted.get()) == function;
		});
	}
};

void BuyFrame(Suite& suite, Prototype& p) {
	p.career->money = 20000;
	const ItemPtr bought = p.career->BuyPart(std::string(PrototypeRules::ChassisId));
	const auto found = std::ranges::find(p.career->vehicles, true, &OwnedVehicle::prototypeChassis);
	if (found != p.career->vehicles.end()) p.scooter = *found;
	// The frame costs 2800, so 20000 leaves 17200. With no engine yet, the rules are expected to
	// report a single missing entry.
	suite.Check("Prototipo: telaio nudo 2.800 in collezione, senza motore",
				bought && p.scooter && p.career->money == 17200 && !EngineRack::HasEngine(*p.career, p.scooter.get()) &&
					p.Missing().size() == 1,
				p.scooter ? p.scooter->nickname + " · nudo, senza motore" : "nessun mezzo");
	// The later steps all dereference the scooter, so the sequence stops here without one.
	if (!p.scooter) throw std::runtime_error("nessun prototipo");
}

void MountTwin(Suite& suite, Prototype& p, const OwnedVehicle& standard) {
	// An empty answer means no objection. The standard scooter must give a reason, while the
	// prototype must give none once its crankcase is in.
	const std::string refusal = p.MountBlock(standard);
	suite.Check("Prototipo: motore H2O rifiutato dalla scocca di serie", !refusal.empty(), refusal);

	p.Install("carter_proto_bfax_h2o");
	const std::string block = p.MountBlock(*p.scooter);
	suite.Check("Prototipo: col Carter H2O il 406 si monta", block.empty(), block);

	p.Install(TwinCylinder);
	const float cc = p.DisplacementCc();
	// Bore 7.2 cm gives an area of 40.715 cm²; times a 5 cm stroke and two cylinders, that is
	// 407.15 cc.
	suite.Check("Prototipo: Egik 406 Twin 72 x 50 x 2 = 407,15 cc", std::abs(cc - 407.15f) <= 0.05f,
				Line("{0.00} cc", cc));

	// Only the crankcase and cylinder are mounted so far, which is why the build must not count as
	// liquid cooled yet.
	const std::vector<std::string> missing = p.Missing();
	suite.Check("Prototipo: senza impianto H2O scalda come un aria",
				!p.Build(*suite.db)->vehicle->liquidCooled && !missing.empty(), Engine::Join(missing, ", "));
}

void Complete(Suite& suite, Prototype& p) {
	for (const char* part : {"proto_radiatore_doppio", "proto_pompa_acqua", "proto_tubi_h2o", "proto_pompa_benzina",
							 "proto_avantreno_proto", "albero_proto_twin_c552", "frizione_proto_cnc_105",
							 "proto_wheelie_bar", "zavorra_proto_8kg"})
		p.Install(part);
	// The displacement is checked along two paths, the title system and the build. With 72 mm
	// bores, 449.5 cc takes a stroke of about 55.2 mm: 40.715 x 5.52 x 2.
	const float cc = p.DisplacementCc();
	const BuildPtr b = p.Build(*suite.db);
	const auto near = [](float a, float b, float tolerance) { return std::abs(a - b) <= tolerance; };
	suite.Check("Prototipo: Twin 450 = 449,5 cc, 85 CV base",
				near(cc, 449.5f, 0.1f) && near(b->displacement, 449.5f, 0.01f) && near(b->baseCV, 85, 0.01f),
				Line("{0.0} cc, {} CV base, cilindrata build {}", cc, b->baseCV, b->displacement));

	// The built scooter is compared with its catalogue sheet: 1.18 + 0.05 = 1.23 m of wheelbase.
	// The sheet must still read 1.18 m afterwards, which shows that Build did not write its
	// changes into the catalogue.
	const VehicleData &built = *b->vehicle, &sheet = *DatabaseManager::GetVehicle(p.scooter->vehicleId);
	suite.Check("Prototipo: interasse 1.230 mm, h_CG -25 mm, CdA carena 0,34, liquido attivo",
				near(built.wheelbaseM, sheet.wheelbaseM + 0.05f, 0.001f) &&
					near(built.cgHeightM, sheet.cgHeightM - 0.025f, 0.001f) && near(built.cdATuck, 0.34f, 0.001f) &&
					built.liquidCooled && near(sheet.wheelbaseM, 1.18f, 0.001f),
				Line("interasse {} m, h_CG {} m, CdA {}, database intatto {}", built.wheelbaseM, built.cgHeightM,
					 built.cdATuck, sheet.wheelbaseM));

	const std::vector<std::string> missing = p.Missing();
	suite.Check("Prototipo: pacchetto completo pronto (zavorra 8 kg)", missing.empty() && near(b->ballastKg, 8, 0.01f),
				missing.empty() ? Line("nessun pezzo mancante · zavorra {} kg", b->ballastKg)
								: Engine::Join(missing, ", "));
	suite.Note("Prototipo: consiglio equilibratura del Maestro",
			   PrototypeRules::BalanceAdvice(*p.career, p.scooter.get()));
}

void Appraise(Suite& suite, const Prototype& p, const OwnedVehicle& standard) {
	const std::vector<std::string> machining{std::string(MachiningIds::MouthBoring)};
	// The four amounts in the message add up to 2750. PrototypeComplete is asked about the scooter
	// as it stands, so Complete must have run before.
	const int labour = MaestroValuationEngine::For(
						   true, &machining, 30, MaestroValuationEngine::PrototypeComplete(*p.career, p.scooter.get()))
						   .Total();
	const int value = MaestroValuationEngine::BaseValue(&standard);
	suite.Check("Perizia: manodopera 450 + 650 + 250 + 1.400, Allodolina di serie 3.800",
				labour == 2750 && value == 3800, Line("manodopera {}, scocca di serie {}", labour, value));
}

} // namespace

void CheckPrototype(Suite& suite) {
	try {
		Prototype p;
		BuyFrame(suite, p);
		// Lives in the same career as the prototype but gets no parts, so it serves both as the
		// frame that refuses the engine and as the stock scooter to be valued.
		const OwnedVehiclePtr standard =
			p.career->CreateVehicle(std::string(AllodolaBuildFactory::VudazaruzoVehicleId), 100, 0);
		MountTwin(suite, p, *standard);
		Complete(suite, p);
		Appraise(suite, p, *standard);
	} catch (const std::exception& e) {
		suite.Check("Prototipo: test pacchetto H2O", false, e.what());
	}
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest

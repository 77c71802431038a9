// Reads all data that ships with the game and checks what must hold between the files.

#include <map>
#include <set>

#include "data/career/career.h"
#include "data/catalogue/car_engine.h"
#include "data/catalogue/compatibility.h"
#include "data/catalogue/trade_names.h"
#include "data/data_test.h"
#include "data/rules/rule_database.h"
#include "engine/core/resources.h"

using namespace Torvella;
using testing::IsEmpty;

namespace {

/// What a porting sheet says of its cylinder.
struct PortingSheet {
	// Must equal both a part's id and the name of the sheet's file without its extension.
	std::string cylinderId;
	// Stay 0 when the sheet doesn't give them, which fails against any cylinder with real
	// measures.
	float boreMm = 0, strokeMm = 0;
	RECORD_FIELDS(cylinderId, boreMm, strokeMm)
};

// A row of NamedParts: ids that must exist, and the system and category each of them must carry.
// The category isn't enough, as shelves such as "primaria", "albero" and "carter" are all
// PartCategory::Other.
struct Shelf {
	const char* system; // as the rules look for it
	PartCategory category;
	std::vector<const char*> partIds;
};

// Parts that rules, levels, riders and screens name.
// clang-format off
const Shelf NamedParts[] = {
	{"cilindro", PartCategory::Cylinder, {
		"cil_allodola50_originale", "cil_polinighisa102", "cil_polini130ghisaaspcarter", "cil_parmakitecv",
		"cil_quattrinim1l60", "cil_falcracing144", "cil_fabbri180gt", "cil_quattrinim200", "cil_quattrinim200s",
		"cil_egig210", "cil_egig250", "cil_hyperbore250", "cil_proto_egik406_twin"}},
	{"carburatore", PartCategory::Carburetor, {
		"carburatore_dell_orto_dell_orto_shbc_16_10", "carburatore_dell_orto_dell_orto_shbc_19_19",
		"carburatore_dell_orto_dell_orto_phbl_24", "carburatore_dell_orto_dell_orto_vhsb_34",
		"carburatore_dell_orto_dell_orto_vhsb_38", "carburatore_keihin_pwk_keihin_pwk_35_air_striker",
		"carburatore_keihin_pwk_keihin_pwk_38_air_striker", "carburatore_keihin_racing_42",
		"carburatore_mikuni_mikuni_tmx_38"}},
	{"scarico", PartCategory::Exhaust, {
		"scarico_allodola_padellino_originale", "scarico_allodola_siluro_ru3", "scarico_proma_proma_classica",
		"scarico_quattrini_quattrini_m3xc", "scarico_quattrini_quattrini_la_sua", "scarico_egig_egig_unico",
		"scarico_simonini_simonini_d_f_diritta_e_flessibile", "scarico_falc_falc_racing_per_130_150_180",
		"scarico_calcolata_210_220_trofeo", "scarico_calcolata_m200_racing", "scarico_calcolata_hyperbore_250"}},
	{"frizione", PartCategory::Clutch, {
		"frizione_allodola_3_dischi_originale", "frizione_polini_frizione_3_dischi_sughero_molla_rinforzata_polini",
		"frizione_vari_frizione_4_dischi", "frizione_fabbri_racing_frizione_racing_multidisco_fabbri_racing_fb36",
		"frizione_quattrini_frizione_racing_multidisco_quattrini_m2", "frizione_hartz_frizione_racing_multidisco_hartz5",
		"frizione_falc_frizione_racing_multidisco_falc_racing", "frizione_crimaz_frizione_racing_multidisco_crimaz",
		"frizione_proto_cnc_105"}},
	{"accensione", PartCategory::Ignition, {
		"accensione_allodola_volano_originale_elettronico_1_6_3_0_kg",
		"accensione_vari_volano_alleggerito_racing_1_60_kg"}},
	{"guarnizione", PartCategory::Gasket, {"gasket_02", "gasket_04", "gasket_06", "gasket_08", "gasket_10"}},
	{"primaria", PartCategory::Other, {
		"primaria_allodola_15_69_originale", "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_24_72",
		"primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_27_69",
		"primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_29_68",
		"primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_30_68",
		"primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_31_67"}},
	{"albero", PartCategory::Other, {
		"albero_allodola_originale_c43", "albero_allodola_originale_c51",
		"albero_mazzucchelli_mazzucchelli_albero_anticipato", "albero_quattrini_quattrini_albero_spalle_piene",
		"albero_c58_b116_egik210", "albero_quattrini_m200", "albero_hyperbore_c60_b120", "albero_egig_205_210_220",
		"albero_fabbri_racing_fabbri_racing_albero_spalle_piene", "albero_drag250_c62_b125", "albero_extreme_c64_b125",
		"albero_proto_twin_c552"}},
	{"carter", PartCategory::Other, {
		"carter_allodola_carter_originale_allodola", "carter_egig_egig_one", "carter_fabbri_fabbri_racing_180gt",
		"carter_fabbri_fabbri_racing_m200", "carter_parmakit_parmakit_57080_50", "carter_proto_bfax_h2o",
		"carter_quattrini_quattrini_c1", "carter_quattrini_quattrini_c1_pro", "carter_quattrini_quattrini_c200",
		"carter_sip_sip_evo", "carter_vmc_vmc_x1_lamellare", "carter_vmc_vmc_x1_valvola"}},
	{"cambio", PartCategory::Other, {
		"cambio_allodola_cambio_4_marce_originale", "cambio_crimaz_crimaz_ravvicinato_4_marce", "cambio_vmc_vmc_5_marce",
		"cambio_drt_drt_cambio_completo_rinforzato_4_5_marce", "cambio_fabbri_fabbri_crociera_cambio_rinforzata",
		"cambio_vari_4a_corta_48_denti", "cambio_vari_4a_extra_lunga_23_45"}},
	{"sella", PartCategory::Other, {
		"sella_dieffe_sella_lunga_biposto_con_serratura", "sella_dieffe_sella_monoposto_con_gobba_gobbino",
		"sella_vari_sella_racing_vetroresina_carbonio_alcantara"}},
	{"gomme", PartCategory::Other, {"gomme_touring_stradale", "gomme_sport_soft", "gomme_semislick_drag"}},
	{"filtro", PartCategory::Other, {"filtro_vari_tromboncino_d_aspirazione_aperto"}},
	{"attrezzi", PartCategory::Tool, {
		"tool_dremel_kit", "tool_squish_kit", "attrezzi_dima_riscontro", "attrezzi_frese_quadre",
		"attrezzi_frese_sferiche", "attrezzi_tamburo_407"}},
	{"telaio_proto", PartCategory::Other, {"telaio_allodolina_prototipo"}},
	{"telaio_barra", PartCategory::Other, {"telaio_vari_barra_duomi_centrale"}},
	{"ammortizzatore_sterzo", PartCategory::Other, {"telaio_vari_ammortizzatore_di_sterzo_idraulico_16_click"}},
};
// clang-format on

template <class E>
bool Names(const std::string& text) {
	// Parse returns its second argument for a text it doesn't know. Asking with two different
	// fallbacks tells a real name from a failure: a known name gives the same value twice, an
	// unknown one gives E(0) and then E(1). One call wouldn't do, since E(0) may also be the right
	// answer.
	return EnumUtil::Parse(text, E(0)) == EnumUtil::Parse(text, E(1));
}

// Reads the file itself and not what DatabaseManager made of it, so the tests see each entry and
// its text as written, doubles included.
std::shared_ptr<PartDatabaseFile> PartsAsWritten() {
	return Engine::ReadJson<PartDatabaseFile>(Engine::Resources::Text("Database/parts_database").value());
}

using GameData = DataTest;

} // namespace

TEST_F(GameData, LoadsWithoutAWordOfComplaint) {
	// Loads again although the data may be in memory from an earlier test: `log` holds just what
	// was logged since this fixture was made, so complaints from an earlier load would go unseen.
	ReloadData();
	// A lower bound, so that new parts don't break the test while a catalogue that was read in
	// part does.
	EXPECT_GE(DatabaseManager::AllParts().size(), 230u);
	EXPECT_THAT(ExhaustDatabase::Validate(), IsEmpty());
	EXPECT_THAT(TechnicalDatabases::Validate(), IsEmpty());
	// The result is dropped on purpose. Asking for each vehicle's engine gives it the chance to
	// log a complaint, which is why the log is checked last.
	for (const VehiclePtr& vehicle : DatabaseManager::AllVehicles()) DatabaseManager::GetEngineConfig(vehicle.get());
	EXPECT_THAT(log, IsEmpty());
}

TEST_F(GameData, HoldsThePartsThatTheGameNames) {
	for (const Shelf& shelf : NamedParts)
		for (const char* id : shelf.partIds) {
			const PartPtr part = DatabaseManager::GetPart(id);
			// Ends the whole test at the first id that isn't found, because the next lines look
			// into the part.
			ASSERT_TRUE(part) << id;
			// Compared letter for letter: a part filed under "Albero" would fail the "albero"
			// shelf.
			EXPECT_EQ(part->system, shelf.system) << id;
			EXPECT_EQ(part->Category(), shelf.category) << id;
		}
	// The opposite check: a part that is paid back as withdrawn must be gone from the catalogue,
	// or it would be refunded and still on sale.
	for (const PartRefund& refund : SaveData::RemovedPartPrices)
		EXPECT_FALSE(DatabaseManager::GetPart(refund.partId)) << refund.partId << " is refunded as withdrawn";
}

TEST_F(GameData, PartsAreWellWritten) {
	std::set<std::string> ids;
	std::map<std::string, std::string> notes;
	const auto file = PartsAsWritten();
	for (const auto& part : file->parts) {
		const std::string& id = part->id;
		SCOPED_TRACE(id);
		// `insert` reports false for an id that is already there. A lookup by id couldn't show
		// this, as it returns one part either way.
		EXPECT_TRUE(ids.insert(id).second) << "twice";
		// Lower case, digits and underscores only; capitals, spaces, hyphens and accented letters
		// fail.
		EXPECT_EQ(id.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_"), id.npos);
		EXPECT_FALSE(id.starts_with("stock_"));
		EXPECT_TRUE(Names<PartCategory>(part->category)) << part->category;
		for (const std::string& type : part->vehicleTypes) EXPECT_TRUE(Names<VehicleType>(type)) << type;
		EXPECT_THAT(part->frame, testing::AnyOf("", "any", "small", "proto"));
		EXPECT_FALSE(part->name.empty());
		EXPECT_FALSE(part->system.empty());
		// Counts bytes and not letters, so an accented letter in UTF-8 counts for two or more.
		EXPECT_GE(part->note.size(), 30u);
		// Looks at the note as loaded, unlike the lines around it, so a full stop added to one
		// that already ends in a full stop would show.
		EXPECT_EQ(DatabaseManager::GetPart(id)->note.find(".."), std::string::npos) << "two full stops";
		// On a repeated note `emplace` changes nothing and returns the existing entry, so the
		// message can name the part that had the text first.
		const auto [same, isNew] = notes.emplace(part->note, id);
		EXPECT_TRUE(isNew) << "has the note of " << same->second;
		for (const std::string& text : {part->name, part->brand, part->note, part->kind})
			EXPECT_FALSE(StoreLegalBrandSanitizer::HasBrand(text)) << text;
	}
}

TEST_F(GameData, TuningLevelsAndRidersUseThoseParts) {
	const auto rules = AllodolaSimDatabase::CreateDefault();
	// Without this an empty rule set would pass, as the loop below would have nothing to check.
	ASSERT_FALSE(rules->levels.empty());
	for (const LevelPtr& level : rules->levels) {
		SCOPED_TRACE(level->id);
		// A level must name a part for each of these seven places, and the first id that isn't
		// found ends the test, before the lines below look into the cylinder and the carburettor.
		for (const std::string& id :
			 {level->cylinderPartId, level->carbPartId, level->exhaustPartId, level->clutchPartId, level->primaryPartId,
			  level->crankPartId, level->gasketPartId})
			ASSERT_TRUE(DatabaseManager::GetPart(id)) << id;
		const PartPtr cylinder = DatabaseManager::GetPart(level->cylinderPartId);
		// The level repeats measures that its parts also carry. They have to agree, or a level
		// would run with a bore, stroke or choke other than those of the parts it names.
		EXPECT_FLOAT_EQ(cylinder->bore, level->boreMm);
		EXPECT_FLOAT_EQ(cylinder->stroke, level->strokeMm);
		EXPECT_FLOAT_EQ(DatabaseManager::GetPart(level->carbPartId)->venturiMm, level->carbChokeMm);
	}
	// For a rider an empty id is fine and means no override; a given one has to exist.
	for (const RiderPtr& rider : rules->aiRiders)
		for (const std::string& id :
			 {rider->cylinderPartIdOverride, rider->clutchPartIdOverride, rider->exhaustPartIdOverride})
			EXPECT_TRUE(id.empty() || DatabaseManager::GetPart(id)) << rider->id << ": " << id;
}

TEST_F(GameData, CylindersHaveSoundFigures) {
	const VehiclePtr scooter = DatabaseManager::GetVehicle("allodola_ru3");
	ASSERT_TRUE(scooter);
	// Takes just the cylinders that fit this scooter, so a cylinder made for other vehicles isn't
	// checked here.
	for (const PartPtr& part : DatabaseManager::GetCompatibleParts(*scooter, PartCategory::Cylinder)) {
		SCOPED_TRACE(part->id);
		EXPECT_GT(part->baseCV, 0);
		EXPECT_GE(part->maxCV, part->baseCV);
		EXPECT_GT(part->peakRpm, 0);
		EXPECT_GT(part->redlineRpm, part->peakRpm);
		// Strictly less: a range of no width, such as two fields left at 0, fails.
		EXPECT_LT(part->squishMin, part->squishMax);
		// The exhaust must stay open longer than the transfers, so equal figures fail too.
		EXPECT_GT(part->exhaustPortDeg, part->transferPortDeg);
		// A count of 0 is taken as one cylinder, or the computed displacement would be 0.
		const float cylinders = float(std::max(part->cylinders, 1));
		// Bore and stroke describe one cylinder, the declared figure the whole engine. The
		// tolerance is 1% of the declared one: 55 x 51 gives 121.17 cc, which passes for 121,
		// where 1.21 is allowed, but not for 125.
		EXPECT_NEAR(CompatibilityValidator::DisplacementCc(part->bore, part->stroke) * cylinders, part->displacement,
					0.01f * part->displacement);
	}
}

// The sheets are kept apart from the parts and found by part id, so a new exhaust or ignition
// needs an entry in both places. Parts of other categories pass through unchecked.
TEST_F(GameData, EveryExhaustAndIgnitionHasItsSheet) {
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		SCOPED_TRACE(part->id);
		if (part->Category() == PartCategory::Ignition) {
			EXPECT_TRUE(TechnicalDatabases::IgnitionForPart(part->id));
		}
		if (part->Category() != PartCategory::Exhaust) continue;
		EXPECT_TRUE(ExhaustDatabase::ForPart(part->id));
		EXPECT_GT(part->resonanceRpm, 0);
		EXPECT_GT(part->idealDispMin, 0);
		// Together with the line above, this keeps the range above 0 and wider than a single
		// point.
		EXPECT_GT(part->idealDispMax, part->idealDispMin);
	}
}

TEST_F(GameData, CarsHaveThreeStagesOfKnownParts) {
	const VehiclePtr car = DatabaseManager::GetVehicle("supra_mk4");
	// The first half guards the second: without a car, HasStages isn't called.
	ASSERT_TRUE(car && car->HasStages());
	const auto catalog = DatabaseManager::GetCarCatalog(car.get());
	ASSERT_TRUE(catalog);
	// Starts at 0, so the first stage must cost something and each later one more than the stage
	// before.
	int previousCost = 0;
	for (int level = 1; level <= 3; ++level) {
		const auto stage = DatabaseManager::GetStage(car.get(), level);
		ASSERT_TRUE(stage) << level;
		EXPECT_FALSE(stage->partIds.empty());
		// As many parts have to come back as ids went in; an id that finds nothing would leave the
		// result shorter.
		EXPECT_EQ(EngineAssembler::Resolve(*catalog, stage->partIds).size(), stage->partIds.size()) << level;
		// StageCost wants a place for the working time; the test makes no use of it.
		int minutes = 0;
		const int cost = DatabaseManager::StageCost(car.get(), level, minutes);
		EXPECT_GT(cost, previousCost) << level;
		previousCost = cost;
	}
}

TEST_F(GameData, PortingSheetsAgreeWithTheirCylinders) {
	int count = 0;
	// Goes from the sheets to the cylinders, not the other way round: a cylinder without a sheet
	// passes.
	for (const auto& file : std::filesystem::directory_iterator(Engine::Resources::Folder() / "Database/porting")) {
		// Files come in no fixed order, so the name in the trace is what tells which sheet failed.
		SCOPED_TRACE(file.path().filename());
		const auto sheet = Engine::ReadJson<PortingSheet>(Engine::Files::ReadText(file.path()));
		EXPECT_EQ(sheet->cylinderId, file.path().stem());
		const PartPtr cylinder = DatabaseManager::GetPart(sheet->cylinderId);
		ASSERT_TRUE(cylinder);
		// Compared exactly: both numbers are read from decimal text, and the same text gives the
		// same float.
		EXPECT_EQ(sheet->boreMm, cylinder->bore);
		EXPECT_EQ(sheet->strokeMm, cylinder->stroke);
		++count;
	}
	// Guards against a folder that is empty or nearly so, where the loop would pass with little or
	// nothing checked.
	EXPECT_GT(count, 20);
}

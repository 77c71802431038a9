/*
 * Feeds short JSON databases to the sheet readers and checks what reaches the game: figures merged
 * into shop parts, curve values, the ranking of exhausts for a cylinder and the messages of
 * validation. Each test provides its sheets first and only then calls ProvideCatalogue or
 * ReloadData, after which it asks the static databases. Validation messages are compared in order,
 * so the order of the sheets in a test matters.
 */
#include "data/data_test.h"

using namespace Torvella;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class SheetsTest : public DataTest {
protected:
	/// Eight points of a curve that agrees with itself, beginning at `rpm`.
	static std::string Curve(float rpm = 3000) {
		// The points are 500 rpm apart, so the default curve covers 3000 to 6500. Power is
		// computed from the same rpm and torque, which makes them agree: 3000 * 10 / 7023.5 =
		// 4.271375.
		std::string points;
		for (int i = 0; i < 8; ++i, rpm += 500)
			points += (i ? "," : "") + std::string(R"({"rpm":)") + std::to_string(rpm) +
					  R"(,"torque_nm":10,"power_cv":)" + std::to_string(rpm * 10 / 7023.5f) +
					  R"(,"data_origin":"banco"})";
		return R"("curve":[)" + points + "]";
	}
	// `more` is raw JSON without a trailing comma, as the closing brace follows it. The id doubles
	// as part_id, so a sheet belongs to the catalogue part of the same id.
	static std::string Sheet(const std::string& id, const std::string& more) {
		return R"({"id":")" + id + R"(","part_id":")" + id +
			   R"(","frame_group":"Vudazaruzo","ideal_displacement_cc":120,"ideal_displacement_min_cc":100,)"
			   R"("ideal_displacement_max_cc":140,)" +
			   more + "}";
	}
	void ProvideSheets(std::initializer_list<std::string> sheets) {
		std::string all;
		for (const std::string& sheet : sheets) all += (all.empty() ? "" : ",") + sheet;
		Provide("Database/ExhaustDatabase", R"({"exhausts":[)" + all + "]}");
	}
};

} // namespace

TEST_F(SheetsTest, ExhaustsTakeTheirFiguresFromTheSheets) {
	ProvideSheets({Sheet("own", R"("performance":{"rpm_power_peak":7200})"),
				   Sheet("measured", R"("performance":{"rpm_power_peak":7200})"),
				   Sheet("simulated", R"("curve_origin":"SIMULATED_ESTIMATE","performance":{"rpm_power_peak":8000})"),
				   Sheet("unknown", R"("performance":{"max_power_cv":9})")});
	ProvideCatalogue(R"({"id":"own","category":"Exhaust","resonanceRpm":6900,"resonanceRpmMax":7500},
		{"id":"measured","category":"Exhaust","missing":"dati prestazionali, peso"},
		{"id":"simulated","category":"Exhaust","note":"Suona bene","missing":"dati prestazionali"},
		{"id":"unknown","category":"Exhaust","resonanceRpm":5000})",
					 "");
	struct Case {
		const char *id, *note, *missing;
		float resonance, least;
	};
	// A resonance in the catalogue wins over the peak in the sheet (6900, not 7200); the peak
	// fills in where there is none. The sheet of "unknown" has no peak rpm, and its part takes
	// nothing from it: idealDispMin stays 0 though the sheet says 100.
	const Case cases[] = {{"own", "Curva da prova al banco", "", 6900, 100},
						  {"measured", "Curva da prova al banco", "peso", 7200, 100},
						  {"simulated", "Suona bene. Curva SIMULATA (videogioco, non misurata)", "", 8000, 100},
						  {"unknown", "", "", 5000, 0}};
	for (const Case& expected : cases) {
		const PartData& part = *DatabaseManager::GetPart(expected.id);
		EXPECT_EQ(part.note, expected.note);
		EXPECT_EQ(part.missing, expected.missing);
		EXPECT_EQ(part.resonanceRpm, expected.resonance);
		EXPECT_EQ(part.idealDispMin, expected.least);
	}
}

// One rpm beyond either end the answer is already -1, while the end points count. In between it is
// linear: 3250 is halfway from 4.271375 to 4.983270, hence 4.62732.
TEST_F(SheetsTest, TheCurveEndsAtItsLastPoint) {
	ProvideSheets({Sheet("a", Curve())});
	ReloadData();
	const auto sheet = ExhaustDatabase::Get("a");
	ASSERT_TRUE(sheet);
	EXPECT_EQ(sheet->PowerAt(2999), -1);
	EXPECT_FLOAT_EQ(sheet->PowerAt(3000), 4.271375f);
	EXPECT_FLOAT_EQ(sheet->PowerAt(3250), 4.6273227f);
	EXPECT_FLOAT_EQ(sheet->TorqueAt(6500), 10);
	EXPECT_EQ(sheet->TorqueAt(6501), -1);
}

TEST_F(SheetsTest, TheBestExhaustsOfACylinderComeFirst) {
	const auto link = [](const char* level) {
		return std::string(R"("compatible_cylinders":[{"cylinder_id":"c","level":")") + level + R"("}])";
	};
	// The worst match goes in first, so the expected order can't come from the file. INCOMPATIBLE
	// stays out even when unknown matches are asked for.
	ProvideSheets({Sheet("unknown", link("UNKNOWN")), Sheet("good", link("GOOD")), Sheet("perfect", link("PERFECT")),
				   Sheet("never", link("INCOMPATIBLE")), Sheet("none", R"("price":1)")});
	ReloadData();
	const auto ids = [](bool includeUnknown) {
		std::vector<std::string> list;
		for (const auto& match : ExhaustDatabase::ForCylinder("c", includeUnknown)) list.push_back(match.sheet->id);
		return list;
	};
	EXPECT_THAT(ids(false), ElementsAre("perfect", "good"));
	EXPECT_THAT(ids(true), ElementsAre("perfect", "good", "unknown"));
}

TEST_F(SheetsTest, ExhaustSheetsAreChecked) {
	const std::string link = R"("compatible_cylinders":[{"cylinder_id":"cil"}],)";
	std::string wrong = Curve(4000);
	// The first "4500" is the rpm of the second point. It now repeats 4000 but keeps a power of
	// 6.407, where 10 Nm would give 5.695.
	wrong.replace(wrong.find("4500"), 4, "4000"); // neither rising nor in agreement with its power
	ProvideSheets(
		{Sheet("good", link + Curve()), Sheet("short", link + R"("curve":[{"rpm":1}])"), Sheet("wrong", link + wrong),
		 Sheet("simulated", R"("curve_origin":"SIMULATED_ESTIMATE",)" + Curve()), Sheet("good", link + Curve())});
	ProvideCatalogue(R"({"id":"good"},{"id":"short"},{"id":"simulated"},{"id":"cil"})", "");
	EXPECT_THAT(ExhaustDatabase::Validate(),
				ElementsAre("short: curva RPM mancante o troppo corta", "wrong: RPM non crescenti a 4000",
							"wrong: CV/Nm incoerenti a 4000 giri", "simulated: etichetta di simulazione assente",
							"simulated: nessun collegamento ai cilindri", "ID duplicato good",
							"wrong: part_id inesistente wrong"));
	EXPECT_THAT(log, testing::Contains("[ExhaustDB] ID duplicato: good"));
}

TEST_F(SheetsTest, CylinderAndIgnitionSheetsAreChecked) {
	Provide("Database/CylinderDatabase", R"({"cylinders":[
		{"id":"right","part_id":"cil","bore_mm":55,"stroke_mm":51,"displacement_declared_cc":121},
		{"id":"wrong","part_id":"cil","bore_mm":55,"stroke_mm":51,"displacement_declared_cc":130},
		{"id":"open","part_id":"cil","stroke_mm":51,"displacement_declared_cc":130},
		{"id":"lost"}]})");
	Provide("Database/IgnitionDatabase", R"({"ignitions":[{"id":"right"},{"id":"cdi","part_id":"perso"}]})");
	ProvideCatalogue(R"({"id":"cil","category":"Cylinder"},{"id":"nuovo","category":"Cylinder"})", "");
	// Bore and stroke give pi / 4 * 55 * 55 * 51 = 121167 mm³, or 121.2 cc, so 121 passes and 130
	// doesn't. Without a bore, as in "open", nothing is compared. The id "right" counts as a
	// duplicate across cylinders and ignitions.
	EXPECT_THAT(TechnicalDatabases::Validate(),
				ElementsAre("wrong: cc dichiarata 130 vs calcolata 121.2", "lost: part_id inesistente",
							"cilindro del negozio senza scheda: nuovo", "ID accensione duplicato right",
							"cdi: part_id inesistente"));
	// Sheets that validation complains about are still served: right, wrong and open.
	EXPECT_EQ(TechnicalDatabases::CylinderVariants("cil").size(), 3u);
}

TEST_F(SheetsTest, BrokenUpdatesAreReportedAndGiveWay) {
	// One text is cut off, the other is valid JSON of the wrong shape; neither may leave its
	// database empty.
	Provide("Database/ExhaustDatabase", "{");
	Provide("Database/IgnitionDatabase", "[]");
	ReloadData();
	EXPECT_FALSE(ExhaustDatabase::All().empty());
	EXPECT_FALSE(TechnicalDatabases::Ignitions().empty());
	EXPECT_THAT(log, testing::Contains("[ExhaustDB] JSON non valido"));
	EXPECT_THAT(log, testing::Contains(HasSubstr("IgnitionDatabase.json non valido")));
}

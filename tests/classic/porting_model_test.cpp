/*
 * Checks the work on a cylinder's ports from the first touch of the burr to the saved item. Begin
 * puts an item on the bench if there is a porting sheet for it and the kit is owned; Grind changes
 * the cells of bench.bore, and the port's measures follow; Commit writes the work back to the item
 * or marks it ruined. With the jig (assisted) the burr keeps to the planned shape; without it, it
 * can pass the ring limit (holed) or score the bare wall (ruined). The last tests take the stored
 * map and the timing by themselves.
 */
#include <gmock/gmock.h>

#include "classic/porting/dremel_bench.h"
#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/crypto.h"
#include "engine/core/resources.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"
#include "workshop_rules/economy/engine_rack.h"

using namespace Torvella;
using Engine::Bytes;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr const char *StockCylinder = "stock_allodola_ru3", *Kit130 = "cil_polini130ghisaaspcarter";

class PortingModel : public testing::Test {
protected:
	// The jig is among these tools, so Begin turns assisted on; tests that want bare hands switch
	// it off afterwards.
	PortingModel() {
		for (const char* tool : {"tool_dremel_kit", "attrezzi_frese_sferiche", "attrezzi_frese_quadre",
								 "attrezzi_tamburo_407", "attrezzi_dima_riscontro"})
			career->AddItem(tool);
	}

	// Adds a new item at each call, so the cylinder starts unworked even if the same part was on
	// the bench before.
	ItemPtr PutOn(const std::string& partId) {
		const ItemPtr item = career->AddItem(partId);
		EXPECT_TRUE(bench.Begin(career, item, reason)) << partId << ": " << reason;
		return item;
	}
	/// The square burr over the whole view of a port, each place long enough to cut through.
	void Sweep(int port) {
		bench.SetBurr(0);
		// Places lie 2 mm apart, 31 of them across from -30 to 30.
		for (float v = BoreGrid::V0; v < BoreGrid::V1; v += 2)
			for (float x = -30; x <= 30; x += 2) bench.GrindAt(port, x, v, 5);
	}
	/// By hand, outwards from the exhaust's right edge, until the rings would catch.
	void PassRedLine() {
		bench.assisted = false;
		// edgeHi is read again at each pass, so the burr follows the edge as it moves out. The
		// count ends the loop should the limit never be reached.
		for (int i = 0; i < 1000 && !bench.holed; ++i) bench.Grind(bench.Exhaust().edgeHi, 44, 0.1f);
		// A failed ASSERT leaves only this helper, so the caller wraps it in
		// ASSERT_NO_FATAL_FAILURE.
		ASSERT_TRUE(bench.holed);
	}

	const Tests::Driver game{"", {.pictures = false}};
	const SavePtr career = EncryptedLocalSaveManager::LoadOrCreate();
	DremelBench bench;
	std::string reason;
};

} // namespace

TEST_F(PortingModel, TheJigLeadsEveryCylinderToFullMarks) {
	int sheets = 0;
	for (const PartPtr& part : DatabaseManager::AllParts()) {
		if (!CylinderPorting::Load(part->id)) continue;
		SCOPED_TRACE(part->id);
		++sheets;
		PutOn(part->id);
		// One bench serves all the cylinders, so this also shows that Begin keeps nothing of the
		// one before.
		EXPECT_LT(bench.Quality().quality, 0.001f);
		for (int port = 0; port < 4; ++port) Sweep(port);
		EXPECT_GE(bench.Quality().quality, 0.99f) << bench.Quality().note;
		EXPECT_FALSE(bench.holed || bench.ruined);
	}
	// Without this the test would pass even if no sheet could be loaded and the loop had checked
	// nothing.
	EXPECT_GT(sheets, 20);
}

TEST_F(PortingModel, KeepsItsWorkInTheCylinder) {
	const ItemPtr item = PutOn(StockCylinder);
	Sweep(0);
	const float roof = bench.Exhaust().roof, chord = bench.Exhaust().chord, factory = bench.Exhaust().origTop;
	// Heights are measured downwards, so a raised roof is a smaller number than the factory one.
	EXPECT_LT(roof, factory);
	EXPECT_TRUE(bench.Commit());
	EXPECT_EQ(item->workedBy, "dremel");
	EXPECT_TRUE(item->assistedJig);
	EXPECT_GT(item->workFraction, 0.3f);

	// This bench is given nothing but the career and the item, so equal cells show that the map
	// survived writing and reading.
	DremelBench later;
	ASSERT_TRUE(later.Begin(career, item, reason));
	EXPECT_FLOAT_EQ(later.Exhaust().roof, roof);
	EXPECT_FLOAT_EQ(later.Exhaust().chord, chord);
	EXPECT_FLOAT_EQ(later.Exhaust().origTop, factory);
	EXPECT_EQ(later.bore.cells, bench.bore.cells);
}

TEST_F(PortingModel, BeyondTheRedLineItMustBeWelded) {
	const ItemPtr item = PutOn(StockCylinder);
	ASSERT_NO_FATAL_FAILURE(PassRedLine());
	EXPECT_THAT(bench.holeReason, HasSubstr("dell'alesaggio (limite 66%)"));
	const std::vector<uint8_t> cells = bench.bore.cells;
	// Once holed, the bench cuts no further and Commit refuses, leaving the item as it was.
	bench.Grind(0, bench.Exhaust().roof, 5);
	EXPECT_EQ(bench.bore.cells, cells);
	EXPECT_FALSE(bench.Commit());
	EXPECT_EQ(item->workedBy, "");

	EXPECT_TRUE(bench.RepairTig());
	EXPECT_FALSE(bench.RepairTig());
	// The limit is 66 percent of the 55 mm bore, 36.3 mm. The weld must bring the chord back under
	// it and still leave more than 32.
	EXPECT_LT(bench.Exhaust().chord, 0.66f * 55);
	EXPECT_GT(bench.Exhaust().chord, 32);
	EXPECT_TRUE(bench.Commit());
	// Saving again must not count the same weld twice.
	EXPECT_TRUE(bench.Commit());
	EXPECT_EQ(item->tigRepairs, 1);
	for (int i = 0; i < 40; ++i) bench.Grind(bench.Exhaust().edgeHi - 0.5f, 44, 0.1f);
	EXPECT_FALSE(bench.holed) << "the weld is as thick as what was cut";
}

TEST_F(PortingModel, TheBareWallForgivesLittle) {
	const ItemPtr item = PutOn(StockCylinder);
	const OwnedVehiclePtr scooter = career->vehicles.front();
	// Ties the cylinder to the scooter, so that its ruin becomes a failure of the vehicle at
	// Commit.
	item->installedOnVehicleUid = scooter->uid;
	bench.pressure = 0.8f;
	bench.Grind(0, 25, 5); // the jig holds it off
	EXPECT_EQ(bench.gougeDamage, 0);
	bench.assisted = false;
	// Damage adds up from call to call: 0.4 is still forgiven, and 0.1 more, 0.5 in all, ruins the
	// cylinder.
	bench.Grind(0, 25, 0.4f);
	EXPECT_FALSE(bench.ruined);
	bench.Grind(0, 25, 0.1f);
	EXPECT_TRUE(bench.ruined);
	EXPECT_FALSE(bench.Commit());
	EXPECT_TRUE(item->ruined);
	EXPECT_EQ(scooter->Failure(), EngineFailure::Seizure);
	EXPECT_THAT(scooter->failureCause, HasSubstr("Canna rigata"));
}

TEST_F(PortingModel, AScoredCylinderBreaksItsEngineOnTheRackToo) {
	const OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*career);
	WorkshopSaveSystem::StateFor(*scooter, *AllodolaSimDatabase::Load());
	const EngineBlockPtr engine = EngineRack::Unmount(*career, scooter, "", reason);
	ASSERT_TRUE(engine) << reason;
	ASSERT_TRUE(bench.Begin(career, career->FindItem(engine->engineItemUid), reason)) << reason;
	bench.assisted = false;
	bench.Grind(0, 25, 5);
	EXPECT_FALSE(bench.Commit());
	// While the engine is off the scooter the block itself tells of the breakage; mounting it
	// passes the failure on to the vehicle.
	EXPECT_THAT(EngineRack::Breakage(*engine), HasSubstr("Canna rigata"));
	ASSERT_TRUE(EngineRack::Mount(*career, scooter, engine, reason)) << reason;
	EXPECT_EQ(scooter->Failure(), EngineFailure::Seizure);
}

TEST_F(PortingModel, WhatTheMechanicDidStaysUntilItIsCut) {
	const ItemPtr item = career->AddItem(StockCylinder);
	item->workedBy = "npc";
	item->workFraction = 0.7f;
	ASSERT_TRUE(bench.Begin(career, item, reason));
	EXPECT_TRUE(bench.Commit());
	EXPECT_EQ(item->workFraction, 0.7f);
	EXPECT_EQ(item->workedBy, "npc");

	ASSERT_TRUE(bench.Begin(career, item, reason));
	Sweep(0);
	EXPECT_TRUE(bench.Commit());
	EXPECT_EQ(item->workedBy, "dremel");
	// The share is worked out anew from the bench's own cuts: one port of four gives less than the
	// mechanic's 0.7.
	EXPECT_LT(item->workFraction, 0.7f);
}

TEST_F(PortingModel, RefusesWhatItCannotWork) {
	EXPECT_FALSE(bench.Begin(career, career->AddItem("stock_supra_mk4"), reason));
	EXPECT_THAT(reason, HasSubstr("non ho ancora le misure delle luci"));
	// This takes the jig and the burrs away too, which is why the kit added below opens a bench
	// that cannot cut.
	career->inventory.clear();
	EXPECT_FALSE(bench.Begin(career, career->AddItem(StockCylinder), reason));
	EXPECT_EQ(reason, "Serve il kit Dremel (negozio, Attrezzi & Dremel)");

	// With the kit alone it opens, but nothing cuts, and the jig is gone.
	career->AddItem("tool_dremel_kit");
	PutOn(StockCylinder);
	EXPECT_FALSE(bench.assisted);
	bench.Grind(0, bench.Exhaust().roof, 5);
	EXPECT_EQ(bench.Exhaust().roof, bench.Exhaust().origTop);
}

// The map

TEST_F(PortingModel, WritesRunsOfCells) {
	PutOn(StockCylinder);
	const Bytes bytes = *Engine::Crypto::FromBase64(bench.bore.EncodeMap());
	// Numbers are stored seven bits to a byte, lowest first, with 128 added while more follow:
	// 192, 13 is 64 + 13 × 128 = 1728, and 212, 2 is 84 + 2 × 128 = 340.
	EXPECT_THAT(Bytes(bytes.begin(), bytes.begin() + 6), ElementsAre(1, 192, 13, 212, 2, 0)); // 1728 × 340, wall first

	BoreGrid& bore = bench.bore;
	const std::vector<uint8_t> factory = bore.cells;
	const auto reads = [&](Bytes map) { return bore.DecodeMap(Engine::Crypto::Base64(map)); };
	const auto with = [&](std::initializer_list<uint8_t> more) {
		Bytes map = bytes;
		map.insert(map.end(), more);
		return map;
	};
	EXPECT_TRUE(reads(with({3, 200}))); // what follows does not count
	EXPECT_FALSE(reads(Bytes(bytes.begin(), bytes.end() - 2)));
	EXPECT_FALSE(reads({1, 192, 13, 212, 2, 0}));
	// The five length bytes set all 32 bits, which read as a signed number is -1.
	EXPECT_FALSE(reads({1, 192, 13, 212, 2, 0, 255, 255, 255, 255, 15})); // negative: writes nothing
	// A 57 mm bore has another circumference, so its grid is not 1728 cells wide.
	EXPECT_FALSE(BoreGrid(57).DecodeMap(bore.EncodeMap()));
	EXPECT_FALSE(bore.DecodeMap("non è Base64"));
	EXPECT_EQ(bore.cells, factory);
	// The length is 2147483647, far more than the 587520 cells of the grid.
	EXPECT_TRUE(reads({1, 192, 13, 212, 2, 3, 255, 255, 255, 255, 7})); // too long: cut at the end
	EXPECT_EQ(std::ranges::count(bore.cells, 3), 1728 * 340);
}

/// Maps come from other players too. Whatever stands there, the cylinder opens, and no cell is out of place.
TEST_F(PortingModel, OpensWithDamagedMaps) {
	const ItemPtr item = PutOn(StockCylinder);
	Sweep(0);
	ASSERT_TRUE(bench.Commit());
	const std::string map = item->portMap;
	Engine::Random random(5);
	for (int i = 0; i < 3000; ++i) {
		std::string damaged = map;
		for (int bytes = 1 + random.Next(4); bytes > 0; --bytes) {
			// Odd rounds strike within the first 40 characters, where the header lies; even rounds
			// strike anywhere.
			const auto at = size_t(random.Next(i % 2 ? 40 : int(damaged.size())));
			// Two rounds in three keep to Base64 characters, so that the damage can reach the map
			// reader behind the decoding; the third writes any byte.
			damaged[at] = char(i % 3 ? "AZaz09+/="[random.Next(9)] : random.Next(256));
		}
		if (i % 5 == 0) damaged.resize(size_t(random.Next(int(damaged.size()))));
		bench.bore.DecodeMap(damaged);
		ASSERT_EQ(bench.bore.cells.size(), 1728u * 340);
	}
	item->portMap = map.substr(0, map.size() / 2);
	ASSERT_TRUE(bench.Begin(career, item, reason));
	// Half a map is not taken over: the bench starts from the factory ports instead.
	EXPECT_EQ(bench.Exhaust().roof, bench.Exhaust().origTop);
}

// Timing

TEST(PortTiming, FollowsThePiston) {
	CylinderPorting sheet;
	sheet.boreMm = 55;
	sheet.strokeMm = 51;
	sheet.rodMm = 105;
	sheet.pistonBelowDeckAtTdcMm = 1;
	// At 28 mm the piston has gone down 27. With crank radius 25.5 and rod 105 that is 86.3
	// degrees after top dead centre, and the port stays open for 360 - 2 × 86.3, about 187.3.
	EXPECT_NEAR(sheet.Duration(28), 187.3f, 0.1f);
	EXPECT_NEAR(sheet.Duration(27), 191.7f, 0.1f);
	EXPECT_NEAR(sheet.Duration(30), 178.4f, 0.1f);
	// 1 + 51 = 52 mm is where the piston stands at its lowest, so a port with its top there never
	// opens.
	EXPECT_EQ(sheet.Duration(52), 0);
	// A chord of 60 is wider than the bore and is held to 55; half its arc is then a quarter of
	// the circumference.
	EXPECT_FLOAT_EQ(sheet.HalfArc(60), 55 * Engine::Pi / 4);

	sheet.rodMm = 0; // points in any order, and beyond them
	sheet.refTopMm = {30, 26, 28};
	sheet.refDeg = {180, 200, 190};
	// Without a rod length the table counts. Sorted, it loses 5 degrees per millimetre: 27 lies
	// midway between 200 and 190, 24 is carried on to 210 and 31 to 175.
	EXPECT_FLOAT_EQ(sheet.Duration(27), 195);
	EXPECT_FLOAT_EQ(sheet.Duration(24), 210);
	EXPECT_FLOAT_EQ(sheet.Duration(31), 175);
}

/*
 * Takes a small scooter apart and puts it back through DisassemblyLogic, checking the event words
 * and the Italian reasons it gives. Rotate carries a fastener from tight through loose to removed,
 * and a part comes off once its own fasteners are out. Work on a part waits until those it depends
 * on are off, and refitting runs the other way round. The fixture gives each test a fresh manifest
 * and one string for the reasons; the last test checks thread sizes without it.
 */
#include "simulation/dismantling.h"

#include <gmock/gmock.h>

using namespace Torvella;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A cover over an engine that carries a carburettor.
DManifest Scooter() {
	DManifest manifest;
	// The two links differ: a parent takes its children along when it comes off, while depends_on
	// names what must be off before work on the part can begin.
	Engine::ReadJson(R"({
		"parts": [
			{"name": "cofano", "parent": "ALD_ROOT", "label": "Cofano", "fasteners": ["vite_1"]},
			{"name": "motore", "label": "Motore", "depends_on": ["cofano"], "fasteners": ["dado_1", "vite_2"]},
			{"name": "carburatore", "parent": "motore", "label": "Carburatore", "fasteners": ["vite_3"]}],
		"fasteners": [
			{"name": "vite_1", "holds": "cofano", "thread": "M6", "length_mm": 20},
			{"name": "dado_1", "holds": "motore", "kind": "dado", "thread": "M8", "length_mm": 60},
			{"name": "vite_2", "holds": "motore", "thread": "M6", "length_mm": 6},
			{"name": "vite_3", "holds": "carburatore", "thread": "M5", "length_mm": 12}]})",
					 manifest);
	return manifest;
}

struct DismantlingTest : testing::Test {
	DisassemblyLogic logic{Scooter()};
	std::string reason;

	void Unscrew(std::string_view name) {
		// Breaking loose is an event of its own at 30 degrees, so the long turn that ends in
		// "tolto" comes second.
		logic.Rotate(name, 30);
		EXPECT_EQ(logic.Rotate(name, 1e5), "tolto") << name;
	}
	// Parts must be taken off from the outside in, the cover before the engine, as the logic
	// refuses the other order.
	void TakeOff(std::string_view part) {
		for (const std::string& fastener : logic.Part(part)->fasteners) Unscrew(fastener);
		EXPECT_TRUE(logic.RemovePart(part, reason)) << reason;
	}
};

} // namespace

TEST_F(DismantlingTest, AFastenerBreaksLooseTurnsOutAndTightensAgain) {
	// The angle adds up over calls: 29 degrees do nothing visible and one more makes the 30 that
	// free the screw.
	EXPECT_EQ(logic.Rotate("vite_1", 29), "");
	EXPECT_EQ(logic.Rotate("vite_1", 1), "sbloccato");
	// An M6 screw 20 mm long engages over 9 mm, which 1080 degrees cover. At 1079 it is one degree
	// short of coming out.
	EXPECT_EQ(logic.Rotate("vite_1", 1079), "");
	EXPECT_NEAR(logic.Fastener("vite_1")->OffsetM(), 0.009, 0.0001);
	EXPECT_EQ(logic.Rotate("vite_1", -1079), "in battuta");
	EXPECT_EQ(logic.Rotate("vite_1", -24), "");
	// The state reads Tight after 24 of the 30 degrees, though "serrato" has not been reported.
	// That is why a single degree back frees it on the next line.
	EXPECT_EQ(logic.Fastener("vite_1")->state, FastenerState::Tight);
	EXPECT_EQ(logic.Rotate("vite_1", 1), "sbloccato") << "it was never quite tight";
	EXPECT_EQ(logic.Rotate("vite_1", -30), "serrato");
	EXPECT_EQ(logic.Rotate("vite_1", 0), "");
	// Ten degrees past tight are tolerated and the eleventh strips the thread. A stripped screw no
	// longer answers to turning and counts as untightened until it is replaced.
	EXPECT_EQ(logic.Rotate("vite_1", -10), "");
	EXPECT_EQ(logic.Rotate("vite_1", -1), "spanato");
	EXPECT_EQ(logic.Rotate("vite_1", 90), "");
	EXPECT_FALSE(logic.IsRoadworthy(reason));
	EXPECT_EQ(reason, "1 viti/bulloni da serrare");
	logic.ReplaceStripped("vite_1");
	// The replacement starts fully out, so it needs the whole 1080 degrees to seat and 30 more to
	// be tight.
	EXPECT_EQ(logic.Rotate("vite_1", -1080), "in battuta");
	EXPECT_EQ(logic.Rotate("vite_1", -30), "serrato");
	EXPECT_TRUE(logic.IsRoadworthy(reason));
	// The reason still held the earlier refusal, so success has to clear it.
	EXPECT_THAT(reason, IsEmpty());
}

TEST_F(DismantlingTest, PartsComeOffAndGoBackInOrder) {
	EXPECT_FALSE(logic.CanWorkFastener("dado_1", reason));
	EXPECT_EQ(reason, "Prima togli: Cofano");
	EXPECT_FALSE(logic.RemovePart("cofano", reason));
	EXPECT_EQ(reason, "Mancano 1 vite/bullone");
	TakeOff("cofano");
	EXPECT_FALSE(logic.RemovePart("motore", reason));
	EXPECT_EQ(reason, "Mancano 2 viti/bulloni");
	TakeOff("motore");
	EXPECT_FALSE(logic.IsRoadworthy(reason));
	// The carburettor is not counted, having left with the engine instead of being removed itself.
	EXPECT_EQ(reason, "2 pezzi smontati");

	EXPECT_FALSE(logic.RemovePart("carburatore", reason)) << "it went with the engine";
	EXPECT_EQ(reason, "Gia' smontato");
	EXPECT_FALSE(logic.CanWorkFastener("vite_3", reason));
	EXPECT_EQ(reason, "Il pezzo non e' montato");
	EXPECT_FALSE(logic.InsertFastener("dado_1", reason));
	EXPECT_EQ(reason, "Prima rimonta il pezzo");
	EXPECT_FALSE(logic.InstallPart("carburatore", reason));
	EXPECT_EQ(reason, "Non e' smontato");
	// Refitting reverses the dependency: the cover would block the engine, so the engine goes back
	// first.
	EXPECT_FALSE(logic.InstallPart("cofano", reason));
	EXPECT_EQ(reason, "Prima rimonta: Motore");
	EXPECT_TRUE(logic.InstallPart("motore", reason));
	// Refitting a part puts its fasteners back in by hand only. The three of cover and engine need
	// tightening, while vite_3 stayed tight on the carburettor throughout.
	EXPECT_EQ(logic.Fastener("dado_1")->state, FastenerState::Inserted);
	EXPECT_TRUE(logic.InstallPart("cofano", reason));
	EXPECT_FALSE(logic.IsRoadworthy(reason));
	EXPECT_EQ(reason, "3 viti/bulloni da serrare");

	// ALD_ROOT appears in the manifest as a parent but is no part, so it is refused like an
	// unknown name.
	for (const char* unknown : {"ALD_ROOT", "manubrio"}) {
		EXPECT_FALSE(logic.RemovePart(unknown, reason));
		EXPECT_EQ(reason, "Non smontabile");
	}
	EXPECT_EQ(logic.Rotate("manubrio", 30), "");
}

TEST_F(DismantlingTest, TheSavedStateComesBack) {
	TakeOff("cofano");
	logic.Rotate("dado_1", 30);
	logic.Rotate("vite_2", -11);
	const DisassemblyState saved = logic.Snapshot();
	EXPECT_THAT(saved.removedParts, ElementsAre("cofano"));
	EXPECT_THAT(saved.removedFasteners, ElementsAre("vite_1"));
	EXPECT_THAT(saved.looseFasteners, ElementsAre("dado_1"));
	EXPECT_THAT(saved.strippedFasteners, ElementsAre("vite_2"));

	const DisassemblyLogic again(Scooter(), &saved);
	EXPECT_FALSE(again.IsOnVehicle("cofano"));
	EXPECT_EQ(again.Fastener("vite_1")->state, FastenerState::Removed);
	EXPECT_EQ(again.Fastener("vite_2")->state, FastenerState::Stripped);
	// The snapshot keeps names, not angles. A loose fastener therefore returns at its full travel:
	// 6.4 mm of engagement over a pitch of 1.25 mm is 5.12 turns.
	EXPECT_NEAR(again.Fastener("dado_1")->turnsOut, 5.12, 0.001) << "fully out";
	EXPECT_EQ(again.Fastener("vite_3")->state, FastenerState::Tight);
}

// A screw engages over 1.5 times its diameter and a nut over 0.8 times, but no further than its
// length: M6 gives 9 mm, or 5 mm if it is that short. M9 takes the 1.25 mm pitch yet keeps its own
// diameter, and UNC is treated as M8, hence 12 mm.
TEST(Dismantling, ThreadsHoldByTheirSize) {
	struct {
		const char *kind, *thread;
		double lengthMm, pitchMm, engagementMm;
	} const cases[] = {
		{"vite", "M6", 20, 1, 9},       {"vite", "M6", 5, 1, 5},       {"dado", "M8", 50, 1.25, 6.4},
		{"vite", "M9", 50, 1.25, 13.5}, {"vite", "UNC", 50, 1.25, 12}, {"dado", "", 50, 1.25, 6.4},
	};
	for (const auto& c : cases) {
		DFastener fastener;
		fastener.kind = c.kind;
		fastener.thread = c.thread;
		fastener.length_mm = c.lengthMm;
		EXPECT_EQ(DisassemblyLogic::PitchMm(c.thread), c.pitchMm) << c.thread;
		EXPECT_NEAR(DisassemblyLogic::EngagementMm(fastener), c.engagementMm, 0.001) << c.thread;
	}
}

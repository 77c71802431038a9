/*
 * Plays the workshop scene the way a person would, by mouse, keys and pad, and checks the bench,
 * the session and what stands on the screen. Most tests shorten the installed list with
 * StripDownTo, let time run so the bench picks its next target, then take the part, place it and
 * hold the wrench. Scene time moves through the driver's calls, so a change made directly to the
 * session needs some frames before the screen is read. The session is shared with the scene, which
 * is why tests can also cause failures behind the player's back.
 */
#include <gtest/gtest.h>

#include "advisor/orientation_quiz.h"
#include "advisor/repair_routes.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "support/mechanic.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_scene/bench/anchor_bench.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/bench/pad_bench.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/workshop_screen.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Engine::Vec2;

namespace {

// The scene's own session and bench are used, not copies, so whatever a test writes there is what
// the screen shows. Messages are heard after the first second, and each one overwrites the last.
class BenchTest : public testing::Test {
protected:
	BenchTest() {
		game.Seconds(1);
		session->OnMessage.Add([this](const std::string& text) { said = text; });
	}
	bool Installed(std::string_view node) const { return session->state->assembly->IsInstalled(node); }
	bool Shown(std::string_view name) const { return Node::FindActive(name); }
	NodePtr Find(std::string_view node) const { return session->blueprint->Find(node); }

	/// That node and all that go on after it lie on the trolley.
	void StripDownTo(std::string_view node) {
		// The node itself and everything with the same or a higher order index goes. Records whose
		// node the blueprint doesn't know are kept, because they have no place in the order.
		const int from = Find(node)->installationOrderIndex;
		std::erase_if(session->state->assembly->installed, [&](const InstalledPtr& record) {
			const NodePtr at = Find(record->nodeId);
			return at && at->installationOrderIndex >= from;
		});
		// The records were erased without telling the bench, so it gets two seconds to settle on a
		// new target. A failure here ends just this helper, not the calling test.
		game.Seconds(2);
		ASSERT_EQ(bench.WorkTarget()->id, node);
	}
	/// What stands before it is offered to be taken off.
	void TapTheDrumBehindOtherParts() {
		StripDownTo("impianto_elettrico");
		game.Click("MontaSmonta");
		game.Seconds(1);
		// The drum has no button of its own: its place in the world is projected to the screen and
		// clicked there, as a player would tap the part.
		Engine::Vec3 point;
		ASSERT_TRUE(bench.NodeWorld("tamburo_post", point));
		game.Click(Vec2(Engine::Camera::Main()->WorldToScreen(point)));
		ASSERT_TRUE(Shown("SmontaggioMirato")) << said;
	}
	void Press(std::string_view marker) { game.Click(marker), game.Seconds(1.2); }
	/// Holds the wrench until its torque is reached.
	void Hold(float nm) {
		// The pointer is placed before the button goes down, so the hold begins on the wrench
		// marker. The torque rises while mounting and falls while dismantling, so the comparison
		// turns round with the mode. The wait ends at the first check past the mark, so the torque
		// reached can lie slightly beyond it.
		game.MouseTo(game.Where("Marcatore_Chiave"));
		game.MouseButton(true);
		game.Wait([&] { return bench.RemoveMode() ? bench.TorqueNm() <= nm : bench.TorqueNm() >= nm; });
		game.MouseButton(false);
	}

	// Members are built in this order, and bench dereferences Instance() at once, so game, which
	// opens the scene, has to stay first. The mechanic works through that same driver.
	Tests::Driver game{"Garage_Allodola_Workshop", {.pictures = false}};
	Tests::Mechanic mechanic{game};
	EngineBenchDirect& bench = *EngineBenchDirect::Instance();
	SessionPtr session = WorkshopSession::Current();
	std::string said; // last
};

} // namespace

TEST_F(BenchTest, ASeatOutOfSightIsPointedAt) {
	StripDownTo("dado_testata_1");
	game.Click("AREA 1");
	game.Seconds(2);
	while (bench.WorkTarget()->id == "dado_testata_1") ASSERT_TRUE(mechanic.Step());
	game.Seconds(2); // the camera has gone to the next nut on the trolley
	// The arrow is a child of the marker and appears while the seat is hidden from the camera.
	const Node* arrow = Node::FindActive("Marcatore_MontaQui")->Child("Altrove");
	ASSERT_TRUE(arrow->ActiveSelf());
	const Vec2 outwards = game.Where("Marcatore_MontaQui") - game.Where("Marcatore_Prendi");
	// A positive dot product means the arrow points to the seat's side of the picture as seen from
	// the part, not exactly at it.
	EXPECT_GT(glm::dot(Vec2(arrow->RightAxis()), outwards), 0);
	Press("Marcatore_Prendi");
	game.Seconds(1);
	EXPECT_FALSE(arrow->ActiveSelf());
}

// ------------------------------------------------------------------------------------------------------ the wrench

TEST_F(BenchTest, TheTorqueReachedDecides) {
	const std::string nut = "dado_testata_4"; // 14 to 16 Nm; the smallest wrench begins at 5 Nm
	// The verdict matters just for rows that end installed. Below the wrench's 5 Nm the nut is
	// merely placed, so 0.1 and 3 leave it off; 10 is under 14, 15 is in range and 17.5 is over
	// 16.
	const struct {
		float heldToNm;
		std::string_view says;
		bool installed;
		TorqueVerdict verdict;
	} holds[] = {
		{0.1f, "Tieni premuto sull'arancione", false, TorqueVerdict::NotRequired},
		{3, "solo accostato (3,", false, TorqueVerdict::NotRequired},
		{10, "", true, TorqueVerdict::Under},
		{15, "", true, TorqueVerdict::Ok},
		{17.5f, "", true, TorqueVerdict::Over},
	};
	for (const auto& hold : holds) {
		SCOPED_TRACE(hold.heldToNm);
		// Stripping again in each round takes off the nut that the previous row left on.
		StripDownTo(nut);
		Press("Marcatore_Prendi");
		EXPECT_EQ(bench.HeldNode(), nut);
		Press("Marcatore_MontaQui");
		EXPECT_EQ(bench.PlacedNode(), nut);
		Hold(hold.heldToNm);
		// An empty text is found at position 0, so rows without an expected message pass here
		// whatever was said.
		EXPECT_TRUE(said.find(hold.says) != said.npos) << said;
		ASSERT_EQ(Installed(nut), hold.installed);
		if (hold.installed) {
			EXPECT_EQ(session->state->assembly->Get(nut)->torque, hold.verdict);
			EXPECT_TRUE(bench.PlacedNode().empty());
			continue;
		}
		EXPECT_EQ(bench.PlacedNode(), nut);
		Hold(15); // goes on from where it was
		EXPECT_EQ(session->state->assembly->Get(nut)->torque, TorqueVerdict::Ok);
	}
}

TEST_F(BenchTest, ANutThatWentOnWronglyComesOffFirst) {
	const std::string nut = "dado_testata_4";
	for (const char* id : {"impianto_elettrico", "candela", "cuffia", "dado_testata_4"})
		session->state->assembly->Remove(id); // the engine stays in the frame
	game.Seconds(2);
	// Too tight and then too loose: both count as installed, so both have to be taken off before
	// another try.
	for (const float heldToNm : {17.5f, 10.0f}) {
		SCOPED_TRACE(heldToNm);
		Press("Marcatore_Prendi");
		Press("Marcatore_MontaQui");
		Hold(heldToNm);
		game.Seconds(0.5);
		EXPECT_TRUE(game.Sees("Per rifarlo passa a SMONTA"));
		game.Click("MontaSmonta");
		game.Seconds(2);
		// In dismantling mode the target is the nut that just went on, not some other part of the
		// scooter.
		ASSERT_EQ(bench.WorkTarget()->id, nut);
		game.Hold("Marcatore_Chiave", 2);
		EXPECT_FALSE(Installed(nut));
		// After the nut comes off the bench returns to mounting by itself, which lets the second
		// round start with Marcatore_Prendi.
		ASSERT_FALSE(bench.RemoveMode());
		game.Seconds(1);
		EXPECT_FALSE(Node::FindActive("Marcatore_Prendi")->Child("Altrove")->ActiveSelf()) << "out of sight";
	}
	game.Click("MontaSmonta");
	EXPECT_EQ(bench.WorkTarget()->id, "ruota_ant") << "whoever wants to go on taking apart can";
}

TEST_F(BenchTest, ANoticeCoversNothingThatIsNextToDo) {
	// With both wheels gone the rear one is next; tightening it to 10 Nm leaves the front wheel as
	// target and a notice about the loose one.
	for (const char* wheel : {"ruota_post", "ruota_ant"}) session->state->assembly->Remove(wheel);
	game.Click("Area4");
	game.Seconds(2);
	Hold(10); // too loose
	game.Seconds(1);
	ASSERT_EQ(bench.WorkTarget()->id, "ruota_ant"); // near the screen's lower edge
	RepairGuide::Begin({"cambiare la candela", {RepairGuide::Step::Btn("Tab_CANDELA", "CANDELA")}});
	game.Frames(1);
	const auto on = [](const Node* node) { return node->Get<Engine::UiTransform>()->OnScreen(); };
	const Engine::Rect notice = on(Node::FindActive("Avviso")->Child("Fondo"));
	// Screen y grows upwards, so the wrench marker must lie above the notice's top edge and the
	// route bar must end below its bottom edge.
	EXPECT_GT(game.Where("Marcatore_Chiave").y, notice.Max().y);
	EXPECT_LE(on(Node::FindActive("BarraGPS")).Max().y, notice.y) << "the route's bar would cover the notice";
}

TEST_F(BenchTest, AStrippedThreadWantsItsSpare) {
	StripDownTo("dado_testata_4");
	Press("Marcatore_Prendi");
	Press("Marcatore_MontaQui");
	// Far beyond the 16 Nm limit the thread gives way: the nut isn't installed at all, unlike at
	// 17.5 Nm, where it stays on with the verdict Over.
	Hold(21);
	game.Seconds(1);
	EXPECT_FALSE(Installed("dado_testata_4"));
	EXPECT_TRUE(game.Sees("PEZZI SPANATI: COMPRA I RICAMBI"));
	EXPECT_TRUE(game.Sees("Hai spanato il dado M7 serrando troppo"));
	EXPECT_FALSE(game.Sees("Per rifarlo passa a SMONTA")) << "it is not on";
	EXPECT_FALSE(Shown("Marcatore_Prendi"));
	// The button for buying spares must vanish while the race menu is open and be usable again
	// once escape has closed it.
	game.Click("GARE");
	game.Frames(1);
	EXPECT_FALSE(Shown("CompraRicambi")) << "it would take the menu's presses";
	game.Key("escape");

	// The purchase is made by pad, and its result is visible on the bench: the button goes and the
	// nut can be picked up again.
	mechanic.hand = Tests::Hand::Pad;
	mechanic.Press("CompraRicambi");
	game.Seconds(1);
	EXPECT_FALSE(Shown("CompraRicambi"));
	EXPECT_TRUE(Shown("Marcatore_Prendi"));
}

TEST_F(BenchTest, TheShopThatTheRingHasOpenedStaysClosed) {
	const auto& screen = *Engine::Scenes::First<WorkshopUIManager>();
	game.Pad("buttonSouth"); // nothing is to do
	game.Seconds(2);
	// The mouse points at the shop tab, but the press comes from the pad. A pad press has to
	// follow its own ring, not the place where the mouse was left.
	game.MouseTo(game.Where("Tab_NEGOZIO"));
	game.Pad("buttonSouth");
	game.Frames(2);
	EXPECT_FALSE(screen.DrawerOpen()) << "the ring was not there yet";

	// The exhaust is put in the inventory beforehand, so the shop offers to mount it instead of
	// selling it.
	session->save->AddItem("scarico_proma_proma_classica");
	mechanic.hand = Tests::Hand::Pad;
	mechanic.Press("Tab_NEGOZIO");
	for (const char* button : {"Cat_Scarichi", "scarico_proma_proma_classica", "Monta"}) {
		game.Seconds(0.5);
		game.PadClick(button);
	}
	// Mounting opens a replacement and closes the drawer; the same press must not open it again.
	EXPECT_TRUE(session->ReplacementActive());
	EXPECT_FALSE(screen.DrawerOpen()) << "that A was for the shop alone";
}

TEST_F(BenchTest, LooseningTakesItsTime) {
	StripDownTo("pedivella");
	game.Click("MontaSmonta");
	mechanic.Step(); // the cotter pin
	ASSERT_EQ(bench.WorkTarget()->id, "dado_asse_ruota");
	game.Seconds(1);
	// The wait stops at 50 Nm on the way down, before the nut is free, so this is a hold broken
	// off halfway.
	Hold(50);
	EXPECT_TRUE(said.ends_with("non ancora sbloccato, continua a tenere premuto")) << said;
	EXPECT_TRUE(Installed("dado_asse_ruota"));
	// If the first hold had left any progress, 1.3 s would now suffice. The nut staying on proves
	// that letting go starts the 1.4 s anew.
	game.Hold("Marcatore_Chiave", 1.3); // from the beginning again: 1.4 s
	EXPECT_TRUE(Installed("dado_asse_ruota"));
	int clicks = 0;
	session->OnSfx.Add([&clicks](const std::string& cue) { clicks += cue == SoundCues::Ratchet; });
	// The last hold runs at a higher frame rate and lasts 1.5 s, just over what is needed. Ratchet
	// sounds tied to frames instead of progress would give another count.
	game.SetFrameRate(144);
	game.Hold("Marcatore_Chiave", 1.5);
	EXPECT_FALSE(Installed("dado_asse_ruota"));
	EXPECT_EQ(clicks, 6) << "as many as at any other frame rate";
}

TEST_F(BenchTest, NothingComesOffDuringAPull) {
	StripDownTo("impianto_elettrico");
	ASSERT_TRUE(session->dyno->Start()) << said;
	const auto installed = [this] { return session->state->assembly->installed.size(); };
	const size_t before = installed();
	// The mechanic tries a removal during the pull. The run must go on and no node may leave;
	// after Abort the same step takes off exactly one.
	mechanic.TakeApart(true);
	mechanic.Step();
	EXPECT_EQ(session->dyno->phase, RunPhase::Running);
	EXPECT_EQ(installed(), before);
	EXPECT_TRUE(game.Sees("Lancio in corso al banco prova"));
	session->dyno->Abort();
	mechanic.Step();
	EXPECT_EQ(installed(), before - 1);
}

// ------------------------------------------------------------------------------------------------------- questions

TEST_F(BenchTest, AsksWhichWayRoundAPartGoes) {
	// The wrong answer comes first. It doesn't stop the part from going on; it is recorded in
	// orientationOk and explained on the screen, and the next round strips the piston off again.
	for (const bool rightly : {false, true}) {
		SCOPED_TRACE(rightly);
		StripDownTo("pistone");
		EXPECT_FALSE(Shown("SceltaVerso"));
		Press("Marcatore_Prendi");
		ASSERT_TRUE(Shown("SceltaVerso"));
		Press("Marcatore_MontaQui");
		EXPECT_TRUE(said.starts_with("Rispondi prima al Maestro: ")) << said;
		// Options fills both strings, and their texts are at the same time the names of the
		// buttons to click.
		std::string right, wrong;
		OrientationQuiz::Options(*Find("pistone"), right, wrong);
		game.Click(rightly ? right : wrong);
		Press("Marcatore_MontaQui");
		ASSERT_TRUE(Installed("pistone"));
		EXPECT_EQ(session->state->assembly->Get("pistone")->orientationOk, rightly);
		EXPECT_TRUE(rightly || game.Sees(OrientationQuiz::WhyWrong(*Find("pistone"))));
	}
}

TEST_F(BenchTest, TheForkCanBeRefitted) { // it has a way round, and no copy on the trolley
	game.Click("Area4");
	EXPECT_FALSE(Shown("Centralina_banco")); // it would stand before the scooter
	StripDownTo("forcella");
	// The question is there without a press on Marcatore_Prendi, since there is no copy of the
	// fork to pick up.
	ASSERT_TRUE(Shown("SceltaVerso"));
	game.Click("Inserita dal basso");
	Press("Marcatore_MontaQui");
	EXPECT_TRUE(Installed("forcella"));
	game.Click("LinguettaMenu");
	game.Click("BANCO PROVA");
	game.Frames(1);
	EXPECT_TRUE(Shown("Centralina_banco"));
}

// ----------------------------------------------------------------------------------------------- targeted removal

TEST_F(BenchTest, TakesOffWhatStandsBeforeAPart) {
	TapTheDrumBehindOtherParts();
	// The record is kept so the drum can be put back as it was. While the drum is off there is
	// nothing to dismantle for, so the offer has to disappear within a frame and come back with
	// it.
	const InstalledPtr drum = session->state->assembly->Get("tamburo_post");
	session->state->assembly->Remove("tamburo_post");
	game.Frames(1);
	EXPECT_FALSE(Shown("SmontaggioMirato"));
	session->state->assembly->installed.push_back(drum);
	game.Frames(1);
	// The texts are taken before the click, because the button that names the number of steps is
	// then used up. That number is compared with the session's total once the replacement is open.
	const std::vector<std::string> texts = game.Texts();
	game.Click("SmontaggioMirato");
	EXPECT_TRUE(game.Sees("MAESTRO · Sostituzione "));
	const int steps = session->ReplacementTotal();
	EXPECT_TRUE(std::ranges::count(texts, "SMONTAGGIO MIRATO: " + std::to_string(steps) + " passi"));
	// A step may need more than one action, hence twice the steps and a few to spare. The limit
	// keeps a removal that gets stuck from looping for ever; the next line then reports it.
	for (int i = 0; i < 2 * steps + 4 && session->ReplacementActive(); ++i) mechanic.Step();
	EXPECT_FALSE(session->ReplacementActive());
	EXPECT_FALSE(bench.RemoveMode()); // back to mounting
}

TEST_F(BenchTest, AnOfferedDismantlingGivesWayToTheNextPart) {
	// The offer is left unanswered and the mechanic carries on with other work, after which the
	// button must not stay in the way.
	TapTheDrumBehindOtherParts();
	ASSERT_TRUE(mechanic.Step());
	EXPECT_FALSE(Shown("SmontaggioMirato")) << "it would take the next presses";
}

// ----------------------------------------------------------------------------------------------------------- areas

TEST_F(BenchTest, LeadsToTheAreaOfTheNextPart) {
	StripDownTo("candela");
	// The spark plug belongs to area 1. From area 2 the bench doesn't offer it for picking up but
	// says where to go.
	game.Click("Area2");
	game.Seconds(1);
	EXPECT_TRUE(game.Sees("Il prossimo pezzo è in AREA 1 (Carter · Albero · Termico)"));
	EXPECT_FALSE(Shown("Marcatore_Prendi"));
	game.Click("Area1"); // whose bar has come in by itself
	game.Seconds(1);
	EXPECT_TRUE(Shown("Marcatore_Prendi"));
	game.Click("LinguettaAree");
	game.Seconds(0.5);
	game.Click("Area1"); // once more: the whole engine
	EXPECT_EQ(bench.Area(), 0);

	// Asking for a part that isn't on ends dismantling and moves to its area. The flywheel can't
	// go on yet, because the spark plug comes earlier in the order, and the message names both.
	bench.SetRemoveMode(true);
	bench.FocusNode("volano");
	EXPECT_FALSE(bench.RemoveMode());
	EXPECT_EQ(bench.Area(), 3);
	EXPECT_EQ(said, Find("volano")->displayName + ": prima va montato " + Find("candela")->displayName +
						" (ordine del Maestro)");
}

TEST_F(BenchTest, ACompleteScooterHearsWhatItStillLacks) {
	EXPECT_TRUE(game.Sees("prova il motore al Banco prova o vai in GARA"));
	// The three texts build on each other: a stock engine is sent to the dyno or a race, a bored
	// crankcase lacks its certificate, and a cylinder lying in the inventory is then mentioned
	// before that.
	session->vehicle->crankcaseBored = true;
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Allodolina completa. Motore modificato senza Certificato di omologazione"));
	session->save->AddItem("cil_polini130ghisaaspcarter");
	game.Frames(2);
	EXPECT_TRUE(game.Sees("completa, ma in INVENTARIO aspetta ancora Polari 130 ghisa, aspirazione al carter: premi"));
}

TEST_F(BenchTest, AFailedEngineIsNotReady) {
	// One scooter goes through several states, and each time the more basic obstacle must win:
	// parts left off on the lift come before the seized engine, and a missing engine comes before
	// any repair.
	session->vehicle->SetFailure(EngineFailure::Seizure);
	session->vehicle->failureCause = "grippato";
	session->vehicle->cylinderSeized = true;
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Motore da riparare: grippato. Premi «Mostra dettaglio», poi «Ripara grippaggio»."));
	EXPECT_TRUE(game.Sees("canna +0,4 mm"));
	session->vehicle->disassembly.removedParts = {"ALD_sella"};
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Veicolo non pronto: 1 pezzo smontato sul Ponte."));
	session->vehicle->disassembly.removedParts.clear();
	// The exchange clears the engine's uid and keeps the old value, which is written back further
	// down to put the same engine in the frame.
	const std::string engine = std::exchange(session->vehicle->engineItemUid, ""); // it is on the rack
	session->Rebuild();
	game.Frames(2);
	EXPECT_TRUE(game.Sees("La Allodolina è senza motore"));
	EXPECT_FALSE(game.Sees("canna +0,4 mm")) << "there is no cylinder to bore";
	bench.SetRemoveMode(true);
	EXPECT_FALSE(bench.WorkTarget()) << "there is nothing to take apart";
	bench.SetRemoveMode(false);
	session->vehicle->engineItemUid = engine;
	// The seizure is set again after the engine's return, so the regrind button is there to be
	// measured.
	session->vehicle->SetFailure(EngineFailure::Seizure);
	session->vehicle->cylinderSeized = true;
	game.Frames(2);

	// The position is remembered before the report opens. Clicking by coordinates hits whatever
	// lies on top there, while a click by name would look for the button itself.
	const Vec2 regrind = game.Where("RettificaCilindro");
	session->state->reports.push_back(std::make_shared<DiagnosisReport>());
	game.Click("MostraDettaglio");
	game.Seconds(1);
	game.Click("REPORT DIAGNOSI");
	game.Frames(2);
	game.Click(regrind);
	EXPECT_TRUE(session->vehicle->cylinderSeized) << "the report lies over that button";
}

TEST_F(BenchTest, ABareFrameWantsAnEngineNotItsFirstPart) {
	// A prototype frame without an engine: the bench must report the missing engine and offer no
	// node, although every engine part could be called missing.
	session->vehicle->prototypeChassis = true;
	session->vehicle->engineItemUid.clear();
	session->Rebuild();
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Manca il motore"));
	EXPECT_FALSE(bench.WorkTarget());
}

TEST_F(BenchTest, NothingGoesBackOnABrokenEngine) {
	// The failure is set before stripping, so the nut is next in order and still can't be mounted
	// until the repair.
	session->vehicle->SetFailure(EngineFailure::ConRod);
	StripDownTo("dado_testata_1");
	EXPECT_TRUE(game.Sees("Premi «Mostra dettaglio», poi «Ripara il motore»."));
	EXPECT_FALSE(mechanic.Step());
	Engine::Vec3 seat, loose;
	bool hasLoose;
	float size;
	// Fills in where the part's seat is and where it lies loose. The loose position is clicked
	// directly, which goes round the markers that the mechanic uses.
	ASSERT_TRUE(Engine::Scenes::First<EngineBlockView>()->NodeInfo("dado_testata_1", seat, loose, hasLoose, size));
	game.Click(Vec2(Engine::Camera::Main()->WorldToScreen(loose)));
	EXPECT_TRUE(bench.HeldNode().empty()) << "not by a press on the part itself either";
	session->RepairThermalGroup();
	game.Frames(2);
	EXPECT_TRUE(mechanic.Step());
}

TEST_F(BenchTest, MarkersStayBelowWhatCostsMoney) {
	session->vehicle->cylinderSeized = true;
	StripDownTo("dado_testata_1");
	Engine::Handle<Node> below = Node::Create("Sotto");
	// The camera is aimed one unit under the engine's focus, which pushes the engine and its
	// markers up the screen towards the regrind button.
	below->SetPosition(Node::FindActive("FUOCO_cavalletto_motore")->Position() - Engine::Up);
	Engine::Scenes::First<WorkshopCameraRig>()->focusOverride = below; // the player looks down
	game.Seconds(2);
	const auto on = [](const Node* node) { return node->Get<Engine::UiTransform>()->OnScreen(); };
	const Node* caption = Node::FindActive("Marcatore_MontaQui")->Child("TargaEtichetta");
	// With y growing upwards, the caption's top edge has to stay at or below the button's bottom
	// edge, or a press meant for the seat could spend money.
	EXPECT_LE(on(caption).Max().y, on(Node::FindActive("RettificaCilindro")).Min().y);
}

TEST_F(BenchTest, TheGaugeStaysAboveTheAreas) {
	// A small screen leaves the least room between the gauge and the area bar; looking upwards
	// then moves the nut down towards that bar.
	game.SetScreen(1024, 600);
	StripDownTo("dado_testata_1");
	while (!Shown("Marcatore_Chiave")) ASSERT_TRUE(mechanic.Step());
	Engine::Handle<Node> above = Node::Create("Sopra");
	above->SetPosition(Node::FindActive("FUOCO_cavalletto_motore")->Position() + Engine::Up);
	Engine::Scenes::First<WorkshopCameraRig>()->focusOverride = above; // the player looks up
	game.Seconds(2);
	game.MouseTo(game.Where("Marcatore_Chiave"));
	// The gauge is measured while the button is held, since it belongs to the tightening. The
	// assertion makes sure that the wrench is really at work before positions are compared.
	game.MouseButton(true);
	game.Frames(10);
	const auto on = [](const char* name) { return Node::FindActive(name)->Get<Engine::UiTransform>()->OnScreen(); };
	ASSERT_TRUE(bench.Tightening());
	EXPECT_GE(on("TargaTarget").Min().y, on("LinguettaAree").Max().y);
	game.MouseButton(false);
}

TEST_F(BenchTest, TheCameraGoesRoundTheEngine) {
	const Engine::Vec3 middle = Node::FindActive("FUOCO_cavalletto_motore")->Position();
	const auto away = [&] { return glm::distance(Engine::Camera::Main()->node().Position(), middle); };
	bench.GuideFocus("volano");
	game.Seconds(2);
	const float before = away();
	bench.GuideFocus("pacco_frizione"); // on the other side
	// The shortest distance is sampled on each check of the wait, so it covers the journey and not
	// just its ends. A camera flying straight through the engine would come much nearer than nine
	// tenths of the closer end position.
	float nearest = before;
	game.Wait([&] {
		nearest = std::min(nearest, away());
		return bench.CameraSettled();
	});
	game.Seconds(1);
	EXPECT_GT(nearest, 0.9f * std::min(before, away()));
}

TEST_F(BenchTest, GivesTheCameraBackToTheStations) {
	const auto& rig = *Engine::Scenes::First<WorkshopCameraRig>();
	EXPECT_TRUE(rig.focusOverride);
	EXPECT_FALSE(rig.stationKeys);
	// Kept for the exact comparison at the end: a visit to another station must bring the player
	// back to the same view.
	const float yaw = rig.yaw;
	game.Click("BANCO PROVA");
	game.Seconds(5);
	EXPECT_FALSE(bench.Active());
	EXPECT_FALSE(rig.focusOverride);
	EXPECT_TRUE(rig.stationKeys);
	EXPECT_EQ(Engine::Camera::Main()->fieldOfView, 60);
	EXPECT_FALSE(Shown("Banco_Guida"));
	// A press in the middle of the screen must be declined by the inactive bench, so that others
	// can have it.
	EXPECT_FALSE(bench.PointerDown({640, 400}));

	const Node& rotor = *Node::FindActive("Rotore_cavalletto");
	// {1, 0, 0, 0} is the rotation that turns nothing, w first, so the angle to it tells how far
	// the stand has turned.
	EXPECT_GT(Engine::Angle(rotor.LocalRotation(), {1, 0, 0, 0}), 5); // the stand turns by itself…
	game.Click("BANCO PROVA");
	game.Seconds(1);
	EXPECT_LT(Engine::Angle(rotor.LocalRotation(), {1, 0, 0, 0}), 0.01f); // …and back for work
	EXPECT_EQ(rig.yaw, yaw);
}

// ------------------------------------------------------------------------------------------------------------- pad

TEST_F(BenchTest, ThePadWorksTheBenchOrTheMenus) {
	StripDownTo("candela");
	// The stick is pushed and let go, so that the pad is in use but at rest and the cursor must
	// find the part without help.
	game.Stick("leftStick", {0.5f, 0});
	game.Stick("leftStick", {0, 0});
	auto& layer = *Engine::Scenes::First<WorkshopBenchController>();
	mechanic.hand = Tests::Mechanic::Hand::Pad;
	mechanic.Step();
	EXPECT_EQ(bench.HeldNode(), "candela");
	game.Seconds(1.5);
	EXPECT_LT(glm::distance(game.Where("Marcatore_Mirino"), game.Where("Marcatore_MontaQui")), 3); // drawn to it
	game.Pad("buttonEast");
	EXPECT_EQ(said, "Pezzo rimesso sul carrello");

	const WorkshopUIManager& screen = *Engine::Scenes::First<WorkshopUIManager>();
	EXPECT_FALSE(screen.MenusShown());
	// This button hands the pad from the bench to the menus. The ring on the bench must go with
	// it, or one press could act in both places.
	game.Pad("buttonNorth");
	EXPECT_FALSE(layer.benchMode);
	game.Frames(2);
	EXPECT_TRUE(screen.MenusShown()); // no button is selected unseen
	EXPECT_FALSE(Shown("Marcatore_Mirino"));
	game.Pad("buttonSouth"); // presses a button, not a part
	EXPECT_TRUE(bench.HeldNode().empty());
	game.Pad("start");
	// Checks that the selection lies inside the page just opened, so the next press goes there.
	EXPECT_TRUE(Engine::UiEvents::Selected()->IsBelow(*Node::FindActive("DettaglioMaestro")));
	game.Pad("start");
	game.Pad("select");
	EXPECT_TRUE(screen.RaceMenuOpen());
	EXPECT_EQ(Engine::UiEvents::Selected()->name, "Drag400");
	game.Pad("buttonEast");
	EXPECT_FALSE(screen.RaceMenuOpen());
	// Moving the mouse is enough to give the bench back, without pressing the switching button
	// again.
	game.MouseTo({300, 300});
	game.Frames(2);
	EXPECT_TRUE(layer.benchMode); // only a pad needs menus of its own
}

TEST_F(BenchTest, TheEnginesButtonGivesItThePad) {
	StripDownTo("candela");
	mechanic.hand = Tests::Mechanic::Hand::Pad;
	auto& screen = *Engine::Scenes::First<WorkshopUIManager>();
	// Two ways lead to the engine's tab: closing an open drawer, or switching from the bench to
	// the menus.
	for (const bool fromDrawer : {true, false}) {
		SCOPED_TRACE(fromDrawer);
		mechanic.Step();
		ASSERT_EQ(bench.HeldNode(), "candela");
		game.Pad("buttonEast");
		game.Seconds(1.5); // the ring has gone back to it
		if (fromDrawer) screen.ShowTab(WorkshopTab::Dyno);
		game.Frames(5);
		game.Pad(fromDrawer ? "buttonEast" : "buttonNorth");
		game.Seconds(1);
		ASSERT_EQ(Engine::UiEvents::Selected(), &screen.canvas.tabMotore->node());
		// Held for 0.2 s rather than tapped, so the bench is active again while the button is
		// still down. It must wait for a new press, which follows below and does pick up the plug.
		game.HoldPad("buttonSouth", 0.2);
		EXPECT_EQ(bench.HeldNode(), "") << "that press was the button's";
		game.Pad("buttonSouth");
		EXPECT_EQ(bench.HeldNode(), "candela");
		// Puts the plug back, so the second round starts from the same state.
		game.Pad("buttonEast");
	}
}

TEST_F(BenchTest, BackLetsGoOfTheQuestionNotOfThePageBesideTheWork) {
	StripDownTo("pistone");
	mechanic.hand = Tests::Mechanic::Hand::Pad;
	// Opens the page beside the work and then gives the pad back to the bench, so that both are
	// present when the piston's question comes up.
	game.Pad("start");
	game.Pad("buttonNorth");
	mechanic.Step();
	ASSERT_TRUE(Shown("SceltaVerso"));
	game.Pad("buttonEast");
	game.Seconds(1);
	EXPECT_TRUE(Shown("DettaglioMaestro"));
	// With nothing selected, the next press belongs to the bench and not to the page that stayed
	// open.
	EXPECT_FALSE(Engine::UiEvents::Selected());
}

TEST_F(BenchTest, OnAPadNoPressIsInVain) { // with the stick at rest and the camera still on its way
	StripDownTo("rondella_scarico_2");
	game.Stick("leftStick", {0.5f, 0});
	game.Stick("leftStick", {0, 0});
	// Goes on until no target is left, so the check holds for every remaining part of the scooter.
	while (const NodePtr part = bench.WorkTarget()) {
		// In the view of the whole engine, area 0, its parts can be reached without changing area.
		// Inside an area, or for a part of the scooter itself, the shoulder button is pressed
		// until the area fits.
		if (bench.Area() > 0 || bench.AreaOf(part->id) == BenchAreas::Scooter)
			while (bench.Area() != bench.AreaOf(part->id)) game.Pad("rightShoulder");
		// Half a second is short on purpose, so the press can come before the camera has arrived.
		game.Seconds(0.5);
		// Held and placed names joined together show progress: picking up or placing changes the
		// text, and mounting is seen in the assembly. A press that does none of these fails the
		// test.
		const std::string before = bench.HeldNode() + bench.PlacedNode();
		game.PadButton("buttonSouth", true);
		if (bench.Tightening()) game.Wait([&] { return bench.TorqueNm() >= part->TorqueSpecNm(); });
		game.PadButton("buttonSouth", false);
		ASSERT_TRUE(Installed(part->id) || bench.HeldNode() + bench.PlacedNode() != before) << part->id;
	}
}

TEST_F(BenchTest, TheWrenchStopsWithThePadsButtonBehindAMenuToo) {
	StripDownTo("dado_testata_4");
	mechanic.hand = Tests::Mechanic::Hand::Pad;
	while (!Shown("Marcatore_Chiave")) ASSERT_TRUE(mechanic.Step());
	game.Seconds(2); // the cursor has gone there
	game.PadButton("buttonSouth", true);
	// Past 6 Nm the wrench is surely turning, since the smallest one begins at 5. The menu then
	// opens with the button still down, and its release must reach the wrench all the same.
	ASSERT_TRUE(game.Wait([&] { return bench.TorqueNm() > 6; }));
	game.Pad("buttonNorth");
	game.PadButton("buttonSouth", false);
	EXPECT_FALSE(bench.Tightening());
}

TEST_F(BenchTest, WithoutEngineBenchThePadHasItsOwn) {
	StripDownTo("dado_testata_4");
	// From here on bench refers to a destroyed object. What follows uses the HUD, the scene and
	// the session, and must not go back to it.
	bench.DestroyNow();
	auto& hud = *Engine::Scenes::First<WorkshopUIManager>()->canvas.hud;
	hud.SetPhase(3);
	Node* place = Node::FindActive("ANC_dado_testata_4");
	ASSERT_TRUE(place);
	// The pointer is laid over the nut's anchor in the scene, as there are no bench markers left
	// to aim at.
	game.MouseTo(Vec2(Engine::Camera::Main()->WorldToScreen(place->Position())));
	game.Frames(2);
	EXPECT_TRUE(game.Sees("PROSSIMO PASSO"));
	// In this mode one long press on the space bar mounts the nut, without picking it up or
	// placing it first.
	game.HoldKey("space", 3.3);
	EXPECT_TRUE(Installed("dado_testata_4")) << said;
}

// The scooter on the lift, taken apart and put together by pressing what a player presses.

#include <gtest/gtest.h>

#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "support/dismantler.h"
#include "ui_input/input/input_adapter.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/lift/engine_mounting/frame_engine_mounter.h"
#include "workshop_scene/lift/workbench/workbench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Vec2;
using Engine::Vec3;
using Tests::Dismantler;
using Tests::Mechanic;

namespace {

// Takes parts off the scooter in this scene and puts them back, then compares the rules' state,
// the saved state and the texts on screen. The tests begin with the frame's station open and go on
// from there to the workbench or the engine mounting. Some work wholly through simulated devices;
// others first clear the way by asking the rules directly, and play only the part that matters.
// Station, view and session are fetched through functions, because leaving a station or restarting
// replaces or ends them.
constexpr std::string_view Workshop = "Garage_Allodola_Workshop";

class LiftPlay : public testing::Test {
protected:
	// Every test starts at the station behind "TELAIO"; the second before it lets the scene
	// settle.
	LiftPlay() {
		game.Seconds(1);
		game.Click("TELAIO");
	}
	// Only while the station is open: after "FINE" there is no DirectInteraction, and this would
	// dereference nothing.
	static DirectInteraction& Hands() { return *Engine::Scenes::First<DirectInteraction>(); }
	static const DisassemblyLogic& Rules() { return Hands().View()->logic; }
	static Vec2 PixelOf(Vec3 point) { return Engine::Camera::Main()->WorldToScreen(point); }

	/// Without the work; in an order in which they come off.
	static void TakeOff(std::initializer_list<const char*> parts) {
		DisassemblyLogic& rules = Hands().View()->logic;
		std::string reason;
		for (const std::string part : parts) {
			// Turns each screw in steps of 90 degrees until the rules count it as removed; a part
			// is asked for only after its last screw.
			for (const std::string& screw : rules.Part(part)->fasteners)
				while (rules.Fastener(screw)->state != FastenerState::Removed) rules.Rotate(screw, 90);
			ASSERT_TRUE(rules.RemovePart(part, reason)) << part << ": " << reason;
		}
		// The rules were changed behind the back of view and hands, so both have to be told, or
		// the screen would still show the old state.
		Hands().View()->Refresh();
		Hands().Notify();
	}

	/// The place that a small part at the workbench has been given.
	static const Engine::Node& SeatOf(const WorkbenchPart& part) {
		// Looks for the socket that names this part as its occupant. A part that is not seated has
		// none, and the test then ends with an exception rather than a wrong comparison.
		for (const auto& socket : part.parentBase->sockets)
			if (socket->occupant == &part.node()) return socket->node();
		throw std::runtime_error(part.label + " has none");
	}

	/// The pad's cross presses a button.
	void PadPress(std::string_view button) {
		Dismantler(game).MoveCross(game.Where(button));
		game.Pad("buttonSouth");
		game.Frames(3);
	}
	// `to` is a function because the target is asked for only after the part is in the hand;
	// picking it up may move the view, and with it the pixel to aim at.
	void PadDrag(Vec3 from, const std::function<Vec3()>& to) {
		Dismantler player(game);
		player.MoveCross(PixelOf(from));
		game.PadButton("buttonSouth", true);
		// The press needs frames of its own before the cross moves, so that the part is gripped
		// where it lies.
		game.Frames(2);
		player.MoveCross(PixelOf(to()));
		game.Seconds(0.5);
		game.PadButton("buttonSouth", false);
		game.Seconds(1);
	}

	static const DisassemblyState& Saved() { return WorkshopSession::Current()->vehicle->disassembly; }

	/// So that what lies on or in front of a part comes off before it.
	static std::vector<std::string> Order(const DisassemblyLogic& rules) {
		// Goes depth first and adds a part only after everything that must precede it. If A
		// depends on B, and C has A as its parent, the order is B, C, A. Parts reached twice are
		// skipped. As a part is noted only at the end, a circle among the dependencies would never
		// return.
		std::vector<std::string> order;
		const auto take = [&](const auto& self, const DPart& part) -> void {
			if (std::ranges::find(order, part.name) != order.end()) return;
			for (const std::string& cover : part.depends_on) self(self, *rules.Part(cover));
			for (const DPart& other : rules.Parts())
				if (other.parent == part.name) self(self, other);
			order.push_back(part.name);
		};
		for (const DPart& part : rules.Parts()) take(take, part);
		return order;
	}

	Tests::Driver game{Workshop, {.pictures = false}};
};

} // namespace

TEST_F(LiftPlay, TheWholeScooterComesOffAndGoesBack) {
	Dismantler player(game);
	const DisassemblyLogic& rules = Rules();
	// Copied names, fixed before the first part comes off, so the same list serves for both
	// directions.
	const std::vector<std::string> order = Order(rules);
	for (const std::string& part : order) ASSERT_NO_THROW(player.TakeOff(part)) << part;
	EXPECT_EQ(Saved().removedParts.size(), rules.Parts().size());
	// Backwards, so that each part returns before those that had to come off ahead of it.
	for (auto part = order.rbegin(); part != order.rend(); ++part) ASSERT_NO_THROW(player.PutBack(*part)) << *part;
	EXPECT_TRUE(game.Sees("Veicolo pronto"));
	EXPECT_TRUE(Saved().removedParts.empty() && Saved().looseFasteners.empty());
}

TEST_F(LiftPlay, EveryHandDoesAPart) {
	Dismantler player(game);
	for (const auto hand : {Mechanic::Hand::Mouse, Mechanic::Hand::Touch, Mechanic::Hand::Pad}) {
		SCOPED_TRACE(int(hand));
		player.hand = hand;
		player.TakeOff("ALD_sella");
		// Exactly the one part: the round before must have left nothing off.
		EXPECT_EQ(Saved().removedParts, std::vector<std::string>{"ALD_sella"});
		player.PutBack("ALD_sella");
		EXPECT_TRUE(game.Sees("Veicolo pronto"));
	}
}

TEST_F(LiftPlay, NothingIsInOrderWhileTheEngineIsApart) {
	// Takes off at most one part per call: any_of stops at the first node that the session lets
	// go, and refusals just lead on to the next. False means that nothing would come off.
	const auto takeNextOff = [](WorkshopSession& session) {
		std::string reason;
		return std::ranges::any_of(session.blueprint->nodes, [&](auto& node) { return session.Remove(*node, reason); });
	};
	EXPECT_TRUE(game.Sees("Tutto a posto."));
	game.Click("FINE");
	WorkshopSession& session = *WorkshopSession::Current();
	ASSERT_TRUE(takeNextOff(session));
	game.Click("TELAIO");
	EXPECT_TRUE(game.Sees("Montaggio da finire: continua in MOTORE."));
	game.Click("FINE");
	// One missing part is enough for the first message; the second needs the engine phase itself
	// to be incomplete. The ASSERT also ends the loop should nothing more come off.
	while (AssemblyRules::PhaseComplete(*session.blueprint, *session.state->assembly, AssemblyPhase::Engine))
		ASSERT_TRUE(takeNextOff(session));
	game.Click("TELAIO");
	EXPECT_TRUE(game.Sees("Motore smontato: continua in MOTORE."));
	EXPECT_FALSE(game.Sees("Tutto a posto.") || game.Sees("Veicolo pronto"));
}

TEST_F(LiftPlay, TheEngineIsHungBackIntoTheFrame) {
	TakeOff({"ALD_cofano_dx", "ALD_ruota_post_mozzo", "ALD_terminale_scarico", "ALD_carter_sx"});
	// Opens the mounting and drags the engine's pivot onto the frame's, which completes the first
	// step. The mounter is fetched on each call, because the station has been left in between.
	const auto begin = [&] {
		game.Frames(2);
		game.Click("MONTA BLOCCO MOTORE");
		game.Seconds(1.5);
		const FrameEngineMounter& mounter = *Hands().View()->node().Get<FrameEngineMounter>();
		game.Drag(PixelOf(mounter.block.EnginePivotWorld()), PixelOf(mounter.block.pivotWorldF), 1);
		EXPECT_TRUE(game.WaitFor("[x] 1 Perno braccio oscillante"));
	};
	// 1 is right while the engine is out: 0 would mean that the half-done mounting was saved as
	// finished, 2 that the part was noted twice.
	const auto isOff = [] { return std::ranges::count(Saved().removedParts, "ALD_carter_sx"); };

	// Called away in the middle of it: nothing is lost, nothing is there twice.
	begin();
	game.Key("escape");
	EXPECT_EQ(isOff(), 1);
	EXPECT_FALSE(Engine::Node::FindActive("ALD_carter_sx"));
	// The mounting must not leave its own camera settings behind when it is broken off.
	EXPECT_EQ(Engine::Camera::Main()->nearPlane, 0.05f);
	game.Click("TELAIO");
	begin();
	// This time the program itself ends in the middle of the mounting, and the saved state has to
	// tell the same as after leaving it.
	game.Restart(Workshop);
	game.Seconds(1);
	EXPECT_EQ(isOff(), 1);
	game.Click("TELAIO");

	begin();
	// Three seconds therefore turn the engine by up to 18 degrees, which must reach the second
	// hole.
	game.HoldKey("a", 3); // 6 degrees a second
	ASSERT_TRUE(game.WaitFor("[x] 2 Foro ammortizzatore"));
	const auto away = [] {
		const FrameEngineMounter& mounter = *Hands().View()->node().Get<FrameEngineMounter>();
		return glm::distance(Engine::Camera::Main()->node().Position(), mounter.block.pivotWorldF);
	};
	const float before = away();
	const Vec2 finger = Engine::Camera::Main()->PixelSize() / 2.f;
	game.Touch(1, finger);
	game.Touch(2, finger + Vec2(100, 0));
	game.Seconds(1);
	EXPECT_NEAR(away(), before, 0.01f) << "a second finger alone moves nothing";
	// The fingers go from 100 to 200 pixels apart, and the camera's distance shrinks by the same
	// ratio, to 100 / 200 = half.
	game.Touch(2, finger + Vec2(200, 0));
	game.Seconds(1);
	EXPECT_NEAR(away(), before / 2, 0.01f);
	game.Lift(2);
	game.Lift(1);
	for (const char* step : {"SERRA  braccio_motore", "SERRA  ammortizzatore_post hex_01",
							 "SERRA  ammortizzatore_post hex_02", "COLLEGA Cavo frizione", "COLLEGA Cavo cambio",
							 "COLLEGA Cavo gas", "MONTA COLLETTORE E MARMITTA", "SERRA  terminale_scarico"})
		game.Click(step);
	EXPECT_TRUE(game.Sees("[x] 5 Marmitta"));
	EXPECT_TRUE(game.WaitFor("FINE")); // the station closes by itself
	game.Click("FINE");
	// The mounting brings back the casing and the exhaust's end; cowl and wheel were taken off
	// only to make room and stay off.
	EXPECT_EQ(Saved().removedParts, (std::vector<std::string>{"ALD_cofano_dx", "ALD_ruota_post_mozzo"}));
	EXPECT_TRUE(Saved().looseFasteners.empty());
}

TEST_F(LiftPlay, SmallPartsGoTogetherAtTheWorkbench) {
	TakeOff({"ALD_cuffia_cilindro", "ALD_testa", "ALD_collettore_scarico", "ALD_cilindro", "ALD_pistone"});
	game.Frames(2);
	game.Click("BANCO DA LAVORO");
	WorkbenchAssemblySystem& bench = *Hands().View()->node().Get<WorkbenchAssemblySystem>();

	/// To the place that the large part has for it, with the mouse or a finger.
	const auto fit = [&](const WorkbenchPart& part, const AssemblySocket& socket, bool finger) {
		// The pixel is worked out anew on each call, so the hand keeps to the target even when the
		// view moves during the 30 frames of the way.
		const auto move = [&](Vec3 to) { finger ? game.Touch(1, PixelOf(to)) : game.MouseTo(PixelOf(to)); };
		move(part.node().Position());
		// A finger grips by touching, the mouse only with its button down, and that only once it
		// is over the part.
		if (!finger) game.MouseButton(true);
		for (int frame = 0; frame < 30; ++frame) move(socket.node().Position());
		finger ? game.Lift(1) : game.MouseButton(false);
		if (socket.socketId == "fascia1") {
			// The ring is still on its way when the piston is picked again; it must reach its seat
			// all the same.
			game.Seconds(0.2);
			game.Click("> Pistone"); // once more into the hand, while the ring slides in
		}
		game.Seconds(0.7);
		EXPECT_TRUE(part.seated);
		EXPECT_LT(glm::length(part.node().LocalPosition() - SeatOf(part).LocalPosition()), 0.001f);
	};
	const auto fitAll = [&](const char* button) {
		game.Click(button);
		game.Seconds(1.5);
		const Engine::Handle<WorkbenchPart> base = bench.Active();
		// Each free socket gets a loose part of the kind it accepts, from this base's own recipe.
		// Free() is asked again for each part, since fit fills the socket. The number of filled
		// sockets picks the hand: 0 the mouse, 1 a finger, 2 the mouse again.
		for (const auto& socket : base->sockets)
			for (WorkbenchPart* part : bench.Root()->AllBelow<WorkbenchPart>())
				if (socket->Free() && part->recipeOwner == base && !part->seated && part->partId == socket->acceptsPart)
					fit(*part, *socket, base->Filled() % 2);
		game.Click("RAGGRUPPA IN UN UNICO GRUPPO");
		game.Click("INSTALLA SUL MOTORE");
	};

	fitAll("NUOVO KIT: Pacco frizione"); // the model has no place for it
	EXPECT_TRUE(game.Sees("Pacco frizione [GRUPPO]"));
	EXPECT_TRUE(game.Sees("non e' ancora presente nel modello del veicolo"));
	game.Click("RIPONI");
	EXPECT_TRUE(bench.Items().empty());

	fitAll("Pistone");
	EXPECT_FALSE(Rules().IsRemoved("ALD_pistone"));
	game.Click("Testata");
	const Engine::Node& head = *Hands().View()->Find("ALD_testa");
	// Compares with the rotation held when the lambda is made, so it must be created before the
	// drag. The absolute value is needed because a quaternion and its negative are the same
	// rotation; below 0.999 means more than about 5 degrees.
	const auto turned = [&, upright = head.Rotation()] {
		return std::abs(glm::dot(head.Rotation(), upright)) < 0.999f;
	};
	game.MouseTo({600, 300});
	game.MouseButton(true, 1);
	game.MouseTo({800, 300});
	game.MouseButton(false, 1);
	EXPECT_TRUE(turned());
	game.Click("> Testata");
	EXPECT_FALSE(turned());
	game.Click("A TERRA"); // while it still glides into the hand
	game.Seconds(1);
	EXPECT_NEAR(DetailedVehicleView::PartBounds(head).min.y, 0.02f, 0.001f) << "it lies on the floor";
	game.Click("Cilindro");
	game.Click("< TORNA AL PONTE");
	// Five parts came off and the piston is back in, which leaves four. The cylinder was on the
	// bench when it was left and must be among them.
	EXPECT_TRUE(game.Sees("PEZZI SMONTATI (4)")) << "the cylinder stays behind";
	game.Click("FINE");
	EXPECT_EQ(Saved().removedParts.size(), 4u);
}

TEST_F(LiftPlay, APadIsEnoughForEveryStation) {
	TakeOff({"ALD_cuffia_cilindro", "ALD_testa", "ALD_collettore_scarico", "ALD_cilindro", "ALD_pistone"});
	game.Frames(2);
	Tests::Driver::ThePad();
	game.Frames(2);

	// The pad is connected, but the mouse does the pressing: the hints follow the device last
	// used, not the one that is present. Opened again with the pad, the bench shows the pad's
	// hints.
	game.Click("BANCO DA LAVORO");
	EXPECT_TRUE(game.Sees("Tasto destro + trascina")) << "the pad lies beside the mouse";
	game.Click("< TORNA AL PONTE");
	PadPress("BANCO DA LAVORO");
	EXPECT_TRUE(game.Sees("A tieni: prendi e trascina"));
	WorkbenchAssemblySystem& bench = *Hands().View()->node().Get<WorkbenchAssemblySystem>();
	PadPress("Pistone");
	game.Seconds(1.5);
	// Like fitAll in the test before, but with the pad alone; bases are left out, as they are not
	// to be dragged into a socket.
	for (const auto& socket : bench.Active()->sockets)
		for (WorkbenchPart* part : bench.Root()->AllBelow<WorkbenchPart>())
			if (socket->Free() && !part->isBase && !part->seated && part->partId == socket->acceptsPart)
				PadDrag(part->node().Position(), [&] { return socket->node().Position(); });
	PadPress("RAGGRUPPA IN UN UNICO GRUPPO");
	PadPress("INSTALLA SUL MOTORE");
	EXPECT_FALSE(Rules().IsRemoved("ALD_pistone"));
	game.Pad("buttonEast");
	game.Frames(2);
	PadPress("PEZZI SMONTATI (4)"); // B has led back to the lift, no farther
	// Puts the four remaining parts back, so that the next TakeOff starts from a whole scooter.
	PadPress("RIMONTA TUTTI");

	TakeOff({"ALD_cofano_dx", "ALD_ruota_post_mozzo", "ALD_terminale_scarico", "ALD_carter_sx"});
	game.Frames(2);
	PadPress("MONTA BLOCCO MOTORE");
	game.Seconds(1.5);
	const FrameEngineMounter& mounter = *Hands().View()->node().Get<FrameEngineMounter>();
	PadDrag(mounter.block.EnginePivotWorld(), [&] { return mounter.block.pivotWorldF; });
	// One degree per press, until the mounter leaves its Rotate phase by itself. The limit of 20
	// keeps the loop finite, and the ASSERT after it tells whether it was enough.
	for (int press = 0; press < 20 && mounter.phase == FrameEngineMounter::Phase::Rotate; ++press) PadPress("< 1°");
	ASSERT_TRUE(game.WaitFor("[x] 2 Foro ammortizzatore"));
	PadPress("MONTA COLLETTORE E MARMITTA");
	// Presses whatever button begins with the word until none is left, all screws before the first
	// cable. A press without effect would repeat for ever.
	for (const char* step : {"SERRA  ", "COLLEGA "})
		while (game.Sees(step)) PadPress(step);
	EXPECT_TRUE(game.WaitFor("FINE"));
	EXPECT_EQ(CrossPlatformInputAndUIAdapter::I().Scheme, InputScheme::Gamepad);

	// Called away with A held.
	Dismantler(game).MoveCross(game.Where("GUIDA COLORI"));
	game.PadButton("buttonSouth", true);
	game.Frames(2);
	// Holding A counts as one touch at the cross.
	EXPECT_EQ(Engine::Input::Touches().size(), 1u);
	game.Key("escape");
	game.Frames(3);
	// The touch must end with the station, although the button is released only afterwards;
	// otherwise a finger that nobody lifts would remain.
	EXPECT_TRUE(Engine::Input::Touches().empty());
	game.PadButton("buttonSouth", false);

	game.Click("TELAIO");
	game.Frames(2);
	PadPress("FINE");
	EXPECT_FALSE(Engine::Scenes::First<DirectInteraction>());
}

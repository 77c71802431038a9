/*
 * Works the departments drawer in the running workshop scene and checks three things together:
 * what the screen says, where the camera stands, and what the session holds in money, chassis,
 * paint and jet. The fixture opens the drawer, so a test begins by choosing a department. Pressing
 * "REPARTI" again closes it, and several tests use that to leave and come back. Some tests set the
 * session up directly before pressing, to reach a price limit or a state of the frame without
 * playing up to it.
 */
#include "workshop_drawers/departments/departments_drawer.h"

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "engine/core/scenes.h"
#include "engine/render/renderer.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "support/driver.h"
#include "workshop_drawers/guide/guide_tools.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/workshop_bootstrap.h"
#include "workshop_scene/workshop_screen.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;

namespace {

class Departments : public testing::Test {
protected:
	Departments() {
		game.Seconds(1);
		game.Click("REPARTI");
		game.Seconds(0.5);
	}

	static const WorkshopCameraRig& Rig() { return *Engine::Scenes::First<WorkshopCameraRig>(); }
	/// Does the scooter on the lift show another paint than its model's?
	static bool BodyIsPainted() {
		Node* root = Engine::Scenes::First<WorkshopSceneBootstrap>()->AllodolaRoot();
		// The front mudguard stands for the whole body: a colour override on its renderer means
		// that something other than the material's own colour is shown.
		return root->Find("ALD_parafango_ant")->GetBelow<Engine::MeshRenderer>()->GetOverrides().Find("_BaseColor");
	}
	static bool CowlIsPainted() { return Node::FindActive("Prova_colore"); }

	Tests::Driver game{"Garage_Allodola_Workshop", {.pictures = false}};
	const SessionPtr s = WorkshopSession::Current();
};

} // namespace

TEST_F(Departments, EachHasItsStation) {
	EXPECT_EQ(Rig().station, WorkshopCameraRig::Vice);
	game.Click("Banco dima");
	EXPECT_EQ(Rig().station, WorkshopCameraRig::FrameJig);
	game.Click("REPARTI"); // back to the engine
	game.Seconds(0.5);
	game.Click("REPARTI");
	game.Seconds(0.5);
	// Closing and reopening the drawer must lead back to the department last used, not to the one
	// it first opened with.
	EXPECT_EQ(Rig().station, WorkshopCameraRig::FrameJig);
	EXPECT_TRUE(game.Sees("Raddrizzatura Telaio"));

	game.Click("Aspirazione");
	// Kept by value, since the rig's own yaw changes as soon as the dyno is shown.
	const float fromTheRoom = Rig().yaw;
	game.Click("BANCO PROVA"); // which is seen from the wall
	game.Seconds(0.5);
	game.Click("REPARTI");
	EXPECT_EQ(Rig().yaw, fromTheRoom);
}

TEST_F(Departments, JudgesTheJet) {
	s->ApplyLevelPreset(*s->db->Level(3)); // of the stock carburettor nobody knows the jet
	const float need = AllodolaBuildFactory::JetNeeded(s->db.get(), *s->build);
	// The jet counts as right from 0.96 to 1.06 times the need, both ends included. For a need of
	// 100 that is 96 to 106, so 95 must read lean and 107 rich. The 1e-4 keeps a rounding error
	// from pushing a whole number over to the next one.
	const int least = int(std::ceil(0.96 * need - 1e-4)), most = int(1.06 * need + 1e-4);
	const std::pair<int, const char*> cases[] = {
		{least - 1, "MAGRA"}, {least, "carburazione giusta"}, {most, "carburazione giusta"}, {most + 1, "GRASSA"}};
	for (const auto& [jet, verdict] : cases) {
		s->SetJet(jet);
		game.Frames(1);
		EXPECT_TRUE(game.Sees(verdict)) << jet << " instead of " << need;
	}
	game.Click("GettoGiusto");
	game.Frames(1);
	EXPECT_EQ(s->CurrentJet(), Engine::RoundToInt(need));
	// Once the jet fits there is nothing left to correct, so the button has to disappear.
	EXPECT_FALSE(Node::FindActive("GettoGiusto"));
}

TEST_F(Departments, LeavesAPullAlone) {
	s->ApplyLevelPreset(*s->db->Level(3));
	// A change to the engine puts a new run in the session, so comparing the pointers shows
	// whether a press went through. Holding the run here also keeps it alive for the comparison.
	const auto pull = s->dyno;
	ASSERT_TRUE(pull->Start());
	game.Frames(1);
	for (const char* button : {"GettoMeno", "OlioPiu"}) {
		game.Click(button);
		EXPECT_EQ(s->dyno, pull) << button;
		EXPECT_TRUE(game.Sees("Lancio in corso al banco prova")) << button;
	}
	// The guide changes the gasket by a way of its own, outside this drawer, and must respect a
	// running pull just the same.
	GuideTools::Gasket(+1);
	EXPECT_EQ(s->dyno, pull);
	pull->Abort();
	// The same button as before the abort, to show that the pull alone had blocked it.
	game.Click("GettoMeno");
	EXPECT_NE(s->dyno, pull);
}

TEST_F(Departments, WeldsNoBarThatIsNotThere) {
	game.Click("Banco dima");
	game.Click("MontaDima");
	game.Hold("SaldaBarra", 4.5);
	EXPECT_FALSE(s->state->chassis->barWelded);
	EXPECT_THAT(MaestroAdviceCenter::Latest(), testing::HasSubstr("Compra la Barra di Rinforzo Centrale"));
	// Puts the bar on directly; the frame is still on the jig, so the same hold can now succeed.
	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, "telaio_vari_barra_duomi_centrale");
	game.Hold("SaldaBarra", 4.5);
	EXPECT_TRUE(s->state->chassis->barWelded);
	game.Click("TogliDima");
	EXPECT_THAT(MaestroAdviceCenter::Latest(), testing::HasSubstr("ora carteggiatura"));
}

TEST_F(Departments, ABentFrameGoesOnTheJigOnlyToBeStraightened) {
	s->state->chassis->bent = true;
	// One euro short of the 300 asked. The refusal must leave the money untouched and not fall
	// back on the jig alone, which costs 120 for a straight frame.
	s->save->money = 299;
	game.Click("Banco dima");
	game.Click("MontaDima");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Per raddrizzare il telaio servono 300 € (dima e raddrizzatura)");
	EXPECT_EQ(s->save->money, 299);
}

TEST_F(Departments, ASecondPressIsNotPaid) {
	s->save->money = 1000;
	game.Click("Banco dima");
	game.Click("MontaDima");
	game.Seconds(1);
	// Both buttons share this place on screen. Pressing by position, not by name, therefore hits
	// whichever of them is there at that moment.
	const Engine::Vec2 button = game.Where("TogliDima");
	game.Click(button);
	game.Click(button); // "MontaDima" by now
	// Only the first mounting is paid: 1000 - 120 = 880. The quick second press has landed on
	// "MontaDima" but must not count; after a second's wait it does, which gives 760.
	EXPECT_EQ(s->save->money, 880);
	game.Seconds(1);
	game.Click(button);
	EXPECT_EQ(s->save->money, 760);

	game.Click("Verniciatura");
	game.Click("Rosso Corsa");
	game.Click("Vernicia");
	// The second press must cost nothing, and neither may choosing the colour already worn. One
	// coat at 180 takes 760 to 580.
	game.Click("Vernicia");
	game.Click("Verde Mela");
	game.Click("Rosso Corsa"); // which it wears
	game.Click("Vernicia");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Scegli una tinta");
	EXPECT_EQ(s->save->money, 580);
}

TEST_F(Departments, PreviewOfAPaintGoesWithItsPane) {
	const int money = s->save->money;
	// Each pair holds the button that leaves the pane and the one that leads back to it, so every
	// round starts from the same place.
	const std::pair<const char*, const char*> waysOut[] = {
		{"Annulla", "Verniciatura"}, {"Banco dima", "Verniciatura"}, {"REPARTI", "REPARTI"}};
	game.Click("Verniciatura");
	for (const auto& [leave, back] : waysOut) {
		game.Click("Rosso Corsa");
		EXPECT_TRUE(BodyIsPainted() && CowlIsPainted()) << leave;
		game.Click(leave);
		game.Seconds(0.5);
		EXPECT_FALSE(BodyIsPainted() || CowlIsPainted()) << leave;
		game.Click(back);
		game.Seconds(0.5);
	}
	// The choice must have gone along with the preview, or this press would buy a coat that is no
	// longer shown.
	game.Click("Vernicia");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Scegli una tinta");
	EXPECT_EQ(s->save->money, money);
}

TEST_F(Departments, OnlyAlloyRimsTakeAColour) {
	game.Click("Verniciatura");
	game.Click("ColoreCerchi");
	EXPECT_THAT(MaestroAdviceCenter::Latest(), testing::HasSubstr("Monta prima dei cerchi in lega"));
	AllodolaBuildFactory::InstallPart(*s->save, *s->vehicle, "cerchi_lega_10r_oro");
	// A reference, so it follows the presses below without being fetched again.
	const std::string& colour = s->state->paint->rimColor;
	// Ten presses reach the last named colour, and the eleventh goes past it.
	for (int i = 0; i < 10; ++i) game.Click("ColoreCerchi");
	EXPECT_EQ(colour, "Antracite");
	game.Click("ColoreCerchi");
	EXPECT_EQ(colour, ""); // the rim's own
}

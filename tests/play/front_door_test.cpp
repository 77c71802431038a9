// From the first start on, through the garage's menu, by pressing what a player presses.

#include <gmock/gmock.h>

#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "engine/core/scenes.h"
#include "engine/ui/controls.h"
#include "hub/showroom/parked_vehicles.h"
#include "racing/ride/rider_assists.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/prototype_rules.h"
#include "support/driver.h"
#include "ui_input/adaptation/quality_manager.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/transitions/scene_transition.h"
#include "visuals/engine/engine_sound.h"
#include "workshop_rules/master/master_mechanic.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Tests::Hand;
using Input = CrossPlatformInputAndUIAdapter;

namespace {

// Plays one long career with each of three devices, mouse, pad and touch, and checks what the
// screen shows against what the career holds. The helpers begin on the screen where the one before
// has ended, so the order in the test body matters. The device is the test's parameter; helpers
// take a way of their own where a pad has no pixel to aim at. Career and vehicle are looked up
// anew at each check, which lets the same helpers serve before and after the restart.
class FrontDoor : public testing::TestWithParam<Hand> {
protected:
	FrontDoor() { SitDown(); }
	void SitDown() {
		// The pad must be repeated after a restart as well, which is why this is not part of the
		// constructor alone.
		if (GetParam() == Hand::Pad) game.Pad("leftShoulder"); // now there is one
		game.Seconds(1);
	}

	static constexpr const char* First = "Allodolina 125 RU3"; // the scooter of every new career
	static constexpr std::string_view Hub = SceneTransitionManager::HubScene;
	static const SavePtr& Career() { return EncryptedLocalSaveManager::Current(); }
	static OwnedVehiclePtr OnLift() { return AllodolaBuildFactory::PlayerAllodola(*Career()); }
	static bool HasEngine() { return EngineRack::HasEngine(*Career(), OnLift().get()); }

	void Press(std::string_view what) {
		game.Press(what, GetParam());
		game.Seconds(0.3);
	}
	// Not for the pad, which would end up as a mouse click here; the callers send it another way
	// first.
	void PressAt(Engine::Vec2 pixel) { GetParam() == Hand::Touch ? game.Tap(pixel) : game.Click(pixel); }
	/// Into the dialog's field, which a pad begins with.
	void TypeName(std::string_view name) {
		Node& field = Engine::Scenes::First<Engine::TextField>()->node();
		if (GetParam() == Hand::Pad)
			game.Pad("buttonSouth");
		else
			PressAt(field.Get<Engine::UiTransform>()->OnScreen().Centre());
		// Clears a proposed name of up to twenty letters. "Allodolina 125 RU3" has 18; with a
		// longer one, some of it could remain in front of or behind the new name.
		for (int letters = 0; letters < 20; ++letters) game.Key("backspace");
		game.Type(name);
	}
	// An ASSERT leaves only the function it stands in. Callers therefore wrap this and the helpers
	// that use it in ASSERT_NO_FATAL_FAILURE, or they would press on in the wrong scene.
	void Arrive(std::string_view scene) { ASSERT_TRUE(game.Arrives(scene)) << scene; }
	void ToTheGarage() {
		if (GetParam() == Hand::Pad && !Engine::UiEvents::Selected()) game.Pad("buttonNorth"); // to the buttons
		Press("MenuPrincipale");
		ASSERT_NO_FATAL_FAILURE(Arrive(Hub));
		Press("GARAGE HUB");
	}

	void BeginCareer() {
		EXPECT_TRUE(game.Sees("Nessuna carriera"));
		EXPECT_FALSE(game.Sees("GARAGE HUB"));
		Press("ENTRA IN OFFICINA");
		Press("SceltaAllodola");
		Press("SceltaRealismo");
		Press("SceltaGuida");
		EXPECT_TRUE(game.Sees("Vudazaruzo 50 cc"));
		EXPECT_TRUE(game.Sees("Simulazione"));
		Press("Inizia");
		EXPECT_TRUE(game.Sees("Carriera 1  ·  6000 €"));
		EXPECT_FALSE(MasterMechanicAdvisor::Enabled());
		EXPECT_EQ(ClutchSettings::Mode(), ClutchMode::AnalogLever);
	}

	void BuyAndNameAnother() {
		Press("COLLEZIONE PRIVATA · i tuoi mezzi");
		Press("Compra");
		Press("Si");
		Press("RINOMINA"); // of the last one in the list
		TypeName("Freccia");
		Press("SALVA");
		Press("PORTA SUL PONTE");
		EXPECT_EQ(OnLift()->nickname, "Freccia");
		Press("✕");
		// Two are owned now, and the one on the lift does not count as parked.
		EXPECT_EQ(RealMultiVehicleShowroom::Instance()->Count(), 1);
	}
	/// With a tap on it, or through the collection.
	void BringOntoTheTurntable(const std::string& name) {
		// The pad presses the first entry that offers the lift, whatever it is called, so `name`
		// is only checked there. For mouse and finger exactly one vehicle may be parked, because
		// the first parked one is taken.
		if (GetParam() == Hand::Pad) {
			Press("COLLEZIONE PRIVATA · i tuoi mezzi");
			Press("PORTA SUL PONTE");
			Press("✕");
			EXPECT_EQ(OnLift()->nickname, name);
			return;
		}
		const Node* parked = RealMultiVehicleShowroom::Instance()->node().Child("Parcheggiata_0");
		// Aims half a unit above the vehicle's own position, at its body instead of the point it
		// stands on.
		const Engine::Vec3 middle = parked->Position() + Engine::Vec3(0, 0.5f, 0);
		const Engine::Vec2 pixel(Engine::Camera::Main()->WorldToScreen(middle));
		PressAt(pixel);
		ASSERT_TRUE(game.WaitFor(name + " · MOTO ATTIVA"));
		EXPECT_EQ(OnLift()->nickname, name);
		Press("CHIUDI");
	}
	// Needs the first scooter on the lift, with its engine in. That engine goes into the rack as
	// "Domenica" and from there into "Freccia", whose own engine takes its place in the rack.
	void MoveTheEngineToTheOther() {
		Press("RASTRELLIERA MOTORI · cambio motore");
		Press("SMONTA MOTORE COMPLETO");
		TypeName("Domenica");
		Press("SMONTA");
		EXPECT_FALSE(HasEngine());
		Press("CHIUDI");
		ASSERT_NO_FATAL_FAILURE(BringOntoTheTurntable("Freccia"));
		Press("RASTRELLIERA MOTORI · cambio motore");
		Press("MONTA SULLA ALLODOLINA");
		Press("Si");
		EXPECT_TRUE(HasEngine());
		EXPECT_NE(Career()->engineRack.front()->name, "Domenica"); // but the one that was in it
		Press("CHIUDI");
	}

	/// The first one in the list, where a pad begins.
	void PressButtonOf(std::string_view row) {
		if (GetParam() == Hand::Pad) return game.Pad("buttonSouth");
		PressAt(Node::FindActive(row)->Child("Tasto")->Get<Engine::UiTransform>()->OnScreen().Centre());
	}
	/// To the end of its way.
	void Lower(std::string_view slider) {
		const Engine::Rect at = Node::FindActive(slider)->Get<Engine::UiTransform>()->OnScreen();
		// One pixel inside the edge, so that the press still hits the slider. The value may then
		// lie a little above the lowest, which the tolerance of 0.02 in ExpectSettings allows for.
		const Engine::Vec2 left(at.x + 1, at.Centre().y);
		if (GetParam() != Hand::Pad) return PressAt(left);
		Press(slider);
		// The steps have to suffice for the whole way, since ExpectSettings wants the same lowest
		// values from all devices.
		for (int i = 0; i < 20; ++i) game.Pad("dpad/left");
	}
	void ChangeSettings() {
		Press("Menu principale");
		Press("IMPOSTAZIONI");
		Press("Qualita");
		for (const char* slider : {"Sensibilita", "Vibrazione", "Volume"}) Lower(slider);
		Press("Rimappa i comandi");
		PressButtonOf("Azione_Gas");
		EXPECT_TRUE(game.Sees("premi un tasto…"));
		// Touch has no control of its own to assign, so it shares the key with the mouse.
		GetParam() == Hand::Pad ? game.Pad("leftStickPress") : game.Key("t");
		game.Seconds(0.3);
	}
	// Holds right after ChangeSettings and again after a restart, when the values can only come
	// from what was stored.
	void ExpectSettings(QualityPreset quality) {
		EXPECT_EQ(AdaptiveQualityManager::Preset(), quality);
		EXPECT_NEAR(Input::StickSensitivity(), 0.3f, 0.02f);
		EXPECT_NEAR(Input::HapticsIntensity(), 0, 0.02f);
		EXPECT_NEAR(TwoStrokeProceduralAudio::MasterVolume(), 0, 0.02f);
		EXPECT_EQ(Input::I().ControlOf("Gas", GetParam() == Hand::Pad),
				  GetParam() == Hand::Pad ? "leftStickPress" : "t");
	}

	// Is constructed before the constructor's body runs, so SitDown can already use it.
	Tests::Driver game{Hub, {.pictures = false}};
};

} // namespace

TEST_P(FrontDoor, LeadsEverywhereAndBack) {
	BeginCareer();

	Press("Banco prova");
	ASSERT_NO_FATAL_FAILURE(Arrive(WorkshopSaveSystem::WorkshopScene));
	EXPECT_TRUE(game.Sees("LANCIO"));
	ASSERT_NO_FATAL_FAILURE(ToTheGarage());

	Press("GARE SU STRADA");
	Press("Test & Tune (prova libera)");
	ASSERT_NO_FATAL_FAILURE(Arrive(WorkshopSaveSystem::RaceScene));
	Press("Torna in officina");
	ASSERT_NO_FATAL_FAILURE(Arrive(WorkshopSaveSystem::WorkshopScene));
	ASSERT_NO_FATAL_FAILURE(ToTheGarage());

	BuyAndNameAnother();
	// Buying has left "Freccia" on the lift. The first scooter has to return there, as the next
	// step takes the engine out of whatever stands on it.
	ASSERT_NO_FATAL_FAILURE(BringOntoTheTurntable(First));
	ASSERT_NO_FATAL_FAILURE(MoveTheEngineToTheOther());
	ChangeSettings();
	// Read only after the press on "Qualita", since the preset to start from is not fixed here;
	// what counts is that the restart keeps it.
	const QualityPreset quality = AdaptiveQualityManager::Preset();
	ExpectSettings(quality);

	game.Restart(Hub);
	SitDown();
	ExpectSettings(quality);
	// 3800 € of the 6000 € have been spent on the way, and the restart must neither lose nor
	// repeat that.
	EXPECT_TRUE(game.Sees("Carriera 1  ·  2200 €"));
	Press("ENTRA IN OFFICINA");
	ASSERT_NO_FATAL_FAILURE(Arrive(WorkshopSaveSystem::WorkshopScene));
	EXPECT_EQ(OnLift()->nickname, "Freccia");
}

INSTANTIATE_TEST_SUITE_P(, FrontDoor, testing::Values(Hand::Mouse, Hand::Pad, Hand::Touch));

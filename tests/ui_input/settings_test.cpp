/*
 * Checks how graphics quality and the PC window settings are chosen, applied and kept. A preset
 * goes through the quality manager into the renderer's current quality, the cameras and the post
 * volumes. Stored preferences are checked when read, so an impossible number still gives a usable
 * setting.
 */
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/environment.h"
#include "hands_test.h"
#include "ui_input/adaptation/display_settings.h"
#include "ui_input/adaptation/quality_manager.h"

using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;
using Manager = AdaptiveQualityManager;

using SettingsTest = HandsTest;

TEST_F(SettingsTest, AutomaticQualityKnowsTheMachine) {
	struct Case {
		Manager::Machine machine;
		QualityPreset preset;
	};
	// Neighbouring rows show where the choice turns. With the first flag set, 8192 gives Balanced
	// beside an 8 but not beside a 6; without it, 4096 gives MaxPC beside a 4 but not beside a 2.
	// The last row alone sets the fifth field.
	for (const Case& c : {Case{{true, 4096, 0, 8}, QualityPreset::MobilePerformance},
						  {{true, 8192, 0, 8}, QualityPreset::Balanced},
						  {{true, 8192, 0, 6}, QualityPreset::MobilePerformance},
						  {{false, 16000, 2048, 8}, QualityPreset::Balanced},
						  {{false, 16000, 4096, 4}, QualityPreset::MaxPC},
						  {{false, 16000, 4096, 2}, QualityPreset::Balanced},
						  {{false, 16000, 0, 8, true}, QualityPreset::MobilePerformance}})
		EXPECT_EQ(Manager::AutomaticFor(c.machine), c.preset) << c.machine.memoryMB << " " << c.machine.graphicsMB;
}

TEST_F(SettingsTest, APresetReachesRendererAndEveryScene) {
	Manager::SetPreset(QualityPreset::UltraPC);
	// UltraPC takes effect as MaxPC plus a separate flag, so code that asks for the effective
	// preset never meets it here.
	EXPECT_EQ(Manager::I().Effective, QualityPreset::MaxPC);
	EXPECT_TRUE(Manager::I().Ultra);
	EXPECT_EQ(Quality::Current().shadowDistance, 160);
	EXPECT_EQ(Quality::Current().detailBias, 3);

	// The camera starts with smoothing off, so Fine can only come from the manager when the scene
	// loads.
	Scenes::Register("Test_Quality",
					 [] { Node::Create("MainCamera").Add<Camera>().smoothing = Camera::Smoothing::Off; });
	Scenes::LoadNow("Test_Quality");
	EXPECT_EQ(Camera::Main()->smoothing, Camera::Smoothing::Fine);
	// A camera that is already in the scene must follow a new preset without a reload.
	Manager::SetPreset(QualityPreset::Balanced);
	EXPECT_EQ(Camera::Main()->smoothing, Camera::Smoothing::Fast);
	EXPECT_EQ(Quality::Current().samples, 1);

	PostVolume& showroom = Node::Create("Salone").Add<PostVolume>();
	showroom.effects.depthOfField = true;
	Manager::I().SetRaceSharp(true);
	EXPECT_EQ(showroom.effects.depthOfField, false);

	Preferences::SetInt("AllodolaSim.Quality", 99); // from elsewhere
	EXPECT_EQ(Manager::Preset(), QualityPreset::UltraPC);
	// The same stored 99 now reads as MaxPC, so the limit depends on the platform at the time of
	// reading.
	Device::SetPlatform(Device::Platform::Android);
	EXPECT_EQ(Manager::Preset(), QualityPreset::MaxPC);
	// The current quality is shared by the whole process; defaults go back in for the tests that
	// follow.
	Quality::Current() = Quality();
}

TEST_F(SettingsTest, ResolutionsStepRoundThoseThatSuit) {
	using PcDisplaySettings::Size;
	// Four modes become two: the repeated 1920 × 1080 is merged, 800 × 600 is dropped and the rest
	// is sorted upwards.
	const auto list =
		PcDisplaySettings::Suitable({{1920, 1080}, {800, 600}, {1280, 720}, {1920, 1080}}, {1920, 1080}, {0, 0});
	EXPECT_THAT(list, testing::ElementsAre(Size{1280, 720}, Size{1920, 1080}));
	EXPECT_EQ(PcDisplaySettings::After(list, {1280, 720}), (Size{1920, 1080}));
	EXPECT_EQ(PcDisplaySettings::After(list, {1920, 1080}), (Size{1280, 720}));
	// A size that isn't in the list, here 1600 × 900, steps to the larger entry above it.
	EXPECT_EQ(PcDisplaySettings::After(list, {1600, 900}), (Size{1920, 1080}));
	// Even with no modes offered the list has an entry, so there is something to step to.
	EXPECT_THAT(PcDisplaySettings::Suitable({}, {0, 0}, {320, 200}), testing::ElementsAre(Size{640, 360}));
}

TEST_F(SettingsTest, TheWindowModeIsKept) {
	EXPECT_EQ(PcDisplaySettings::ResolutionLabel(), "Risoluzione: 1280 × 800");
	EXPECT_EQ(PcDisplaySettings::ModeLabel(), "Finestra");
	PcDisplaySettings::ToggleFullscreen();
	EXPECT_EQ(PcDisplaySettings::ModeLabel(), "Schermo intero");
	PcDisplaySettings::ToggleFullscreen();
	EXPECT_EQ(PcDisplaySettings::ModeLabel(), "Finestra");
	EXPECT_EQ(Preferences::Int("AllodolaSim.Pc.W"), 1280);
	EXPECT_EQ(Preferences::Int("AllodolaSim.Pc.H"), 800);
	// A negative width is not passed on: reading falls back to 1280 × 800.
	Preferences::SetInt("AllodolaSim.Pc.W", -5);
	EXPECT_EQ(PcDisplaySettings::Current(), (PcDisplaySettings::Size{1280, 800}));
}

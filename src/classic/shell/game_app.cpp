/*
 * Starts the scene, passes each frame and GUI pass to the screen in view, and keeps the career
 * with its vehicle. OnStart loads the career, builds the room and makes the screens; from then on
 * OnFrame and OnGui look up the table row of `scr` and call that screen's Update and Draw.
 * SetScrInner carries out a change of screen: it tells the old one, clears shared state and shows
 * or hides the room. The engine is worked out on demand after `build` has been cleared.
 */
#include "classic/shell/game_app.h"

#include "classic/garage/garage_3d_workspace.h"
#include "classic/porting/dremel_screen.h"
#include "classic/shell/game_screen.h"
#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/audio/audio.h"
#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/preferences.h"
#include "engine/core/scenes.h"
#include "engine/render/environment.h"
#include "engine/render/light.h"
#include "online/updates/update_checker.h"
#include "simulation/engine/build_factory.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/adaptation/quality_manager.h"
#include "ui_input/input/pad.h"
#include "ui_input/input/pad_nav.h"
#include "ui_input/transitions/scene_transition.h"
#include "workshop_rules/master/advisor_hooks.h"

namespace Torvella {

using namespace Engine;
using AllodolaSim::Layer, AllodolaSim::SceneTransitionManager;

// Both are defined here because destroying the `unique_ptr`s needs the full type of GameScreen,
// which the header only declares.
GameApp::GameApp() = default;
GameApp::~GameApp() = default;

// The scene

void GameApp::OnStart() {
	Quality::Current().targetFrameRate = 60;
	Quality::Current().verticalSync = false;
	Clock::SetFixedStep(1 / 120.f);

	// The order counts: FirstVehicle asks the catalogue about the career's vehicles, and
	// SelectVehicle needs both the career and the room.
	DatabaseManager::EnsureLoaded();
	LoadCareer();
	SetUpScene();
	node().Add<Cloud::UpdateChecker>();
	updateNews = Subscription(Cloud::UpdateChecker::Message, [this](const std::string& text) { Say(text); });
	GraphicsQuality::Apply(Preferences::Int(GraphicsQuality::Key) == 1);

	input = node().Add<MobileInputController>();
	input->visible = false;
	input->SetEnabled(false);
	for (const ScreenRow& row : ScreenTable())
		if (row.make) screens[size_t(row.scr)] = row.make(*this);

	SelectVehicle(FirstVehicle());
	if (!OpenDremelFromWorkshop) return;
	SetScr(Scr::Dremel);
	Screen<DremelScreen>().DremelOpenMounted();
}

/// What the file holds may be older than the career in memory, when that could not be saved.
void GameApp::LoadCareer() {
	using namespace EncryptedLocalSaveManager;
	const SavePtr live = EncryptedLocalSaveManager::Current();
	// A career in memory is kept only when saving it fails. If it saves, or there is none, the
	// file is read, which after a save holds the same state.
	save = live && !Save(live) ? live : LoadOrCreate();
}

/// The active one, or another that the catalogue knows.
OwnedVehiclePtr GameApp::FirstVehicle() const {
	const auto known = [](const OwnedVehiclePtr& owned) {
		return owned && DatabaseManager::GetVehicle(owned->vehicleId);
	};
	// The active id may name no vehicle, or one that the catalogue lacks; `known` turns down both.
	if (const OwnedVehiclePtr active = save->FindVehicle(save->activeVehicleUid); known(active)) return active;
	const auto other = std::ranges::find_if(save->vehicles, known);
	return other != save->vehicles.end() ? *other : AllodolaBuildFactory::PlayerAllodola(*save);
}

void GameApp::SetUpScene() {
	cam = Camera::Main();
	if (!cam) {
		cam = Node::Create("MainCamera").Add<Camera>();
		cam->node().Add<AudioListener>();
	}
	cam->fieldOfView = 55;
	cam->nearPlane = 0.1f;
	cam->farPlane = 1500;
	cam->clear = Camera::Clear::Colour;
	cam->clearColour = {0.07f, 0.07f, 0.09f};

	Light& sun = Node::Create("Sun").Add<Light>();
	sun.type = Light::Type::Directional;
	sun.intensity = 1.1f;
	sun.colour = {1, 0.96f, 0.9f};
	sun.node().SetLocalEuler({50, -30, 0});
	Environment::Current().SetAmbient({0.38f, 0.40f, 0.45f});

	garage = Garage3DWorkspace::Build(node());
	garage->Attach(*cam);
}

void GameApp::OnFrame() {
	if (SceneTransitionManager::Busy()) return;
	if (!Layer::Top(Layer::Back)) AllodolaSim::PadUI::ClearSelection(); // the master's bulb would keep the pad
	const ScreenRow& row = ScreenTable()[size_t(scr)];
	// `row` stays the same through the frame even if the screen changes. A menu handles the pad
	// and the leave button first, so after GoBack the new screen already gets this frame's Update;
	// the others update before the leave button is read.
	if (row.menu)
		PadNav::Frame(!Current() || !Current()->NeedsStick());
	else
		Step();
	if (!row.leave.empty() && Pad::Pressed(row.leave)) GoBack();
	if (row.menu) Step();
}

void GameApp::Step() {
	if (GameScreen* screen = Current()) screen->Update();
}

void GameApp::OnGui() {
	if (SceneTransitionManager::Busy()) return;
	PadNav::BeginGUI();
	// A window of 1920 by 1080 gives scale 1.5 and a canvas 1280 wide.
	scale = Gui::ScreenHeight() / vh;
	vw = Gui::ScreenWidth() / scale;
	Gui::SetMatrix(Gui::Scaled(scale));
	Gui::Skin& skin = Gui::GetSkin();
	skin.button.text.size = skin.label.text.size = skin.toggle.text.size = 18;
	skin.slider.fixedHeight = 22;
	skin.thumb.fixedWidth = 22;
	skin.thumb.fixedHeight = 28;

	if (ScreenTable()[size_t(scr)].top == ScreenRow::Title) {
		TopBar("TORVELLA");
		Gui::Label({14, 38, 200, 20}, "versione " + Device::Version(), sSmall());
	}
	if (GameScreen* screen = Current()) screen->Draw();
	Gui::SetMatrix(Mat4(1));
	PadNav::EndGUI();
}

void GameApp::OnPause(bool paused) {
	if (paused && save) EncryptedLocalSaveManager::Save(save, true);
}
void GameApp::OnQuit() {
	if (save) EncryptedLocalSaveManager::Save(save, true);
}

/// The next scene is drawn as the player has chosen for the whole game.
void GameApp::OnDestroy() {
	if (auto* quality = Scenes::First<AllodolaSim::AdaptiveQualityManager>()) quality->Apply();
}

// Screens

void GameApp::SetScr(Scr to) {
	if (to != Scr::Garage || !OpenDremelFromWorkshop) return SetScrInner(to);
	// The flag is static and outlives the scene, so it must be cleared before leaving or the next
	// visit would open on the bench again.
	OpenDremelFromWorkshop = false;
	EncryptedLocalSaveManager::Save(save);
	SceneTransitionManager::Load(std::string(WorkshopSaveSystem::WorkshopScene), "ritorno in officina");
}

void GameApp::SetScrInner(Scr to) {
	if (to != scr) {
		PadNav::Reset();
		// `Current` reads `scr`, so the old screen has to be told before `scr` is overwritten.
		if (GameScreen* screen = Current()) screen->Left();
	}
	scr = to;
	scroll = scroll2 = Vec2(0);
	garage->node().SetActive(ScreenTable()[size_t(to)].room);
}

bool GameApp::GoBack() {
	if (!Current()->MayLeave()) return false;
	// With an item still on the bench, the shop leads back to the bench instead of the garage.
	const bool workWaits = scr == Scr::Shop && Screen<DremelScreen>().dremel.item;
	SetScr(workWaits ? Scr::Dremel : Scr::Garage);
	return true;
}

void GameApp::BuyToolInShop(const std::string& partId) {
	EncryptedLocalSaveManager::Save(save);
	shopTab = "@tool";
	shopSel = partId;
	shopSearch.clear();
	SetScrInner(Scr::Shop);
}

// The career

const BuildPtr& GameApp::B() {
	// The result is kept until Retuned, Dirty or SelectVehicle clears it, so a change to the
	// engine shows only after one of these.
	if (!build) build = EngineBuild::Resolve(ov, *save);
	return build;
}

bool GameApp::Dirty() {
	build = nullptr;
	return EncryptedLocalSaveManager::Save(save);
}

// `vehicle` must not be null. The engine and the squish reading belong to the vehicle before, so
// both are dropped; nothing is saved here.
void GameApp::SelectVehicle(const OwnedVehiclePtr& vehicle) {
	ov = vehicle;
	save->activeVehicleUid = vehicle->uid;
	build = nullptr;
	garage->ShowVehicle(DatabaseManager::GetVehicle(vehicle->vehicleId), vehicle);
	squishReading = -1;
}

void GameApp::Say(const std::string& message) { AllodolaSim::MaestroAdviceCenter::Post(message, "", nullptr); }

void GraphicsQuality::Apply(bool quality30) {
	Quality& quality = Quality::Current();
	quality.targetFrameRate = quality30 ? 30 : 60;
	quality.renderScale = quality30 ? 1 : 0.85f;
	quality.samples = quality30 ? 4 : 2;
	quality.shadowDistance = quality30 ? 25 : 15;
}

} // namespace Torvella

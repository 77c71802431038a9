/*
 * Runs the hub's menu: it builds the canvas and one panel per page, keeps one of them active and
 * passes it the frames and the back key. OnCreate builds and opens the main page; OnStart adds the
 * showroom and listens for news of account and wallet, which may refresh pages that aren't shown.
 * Show leads from page to page and closes the old one before it opens the new one. The ways out
 * leave their wishes in the workshop's save or ask the homologation gate before another scene is
 * loaded.
 */
#include "hub/menu/hub_manager.h"

#include "advisor/homologation_gate.h"
#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "engine/input/devices.h"
#include "hub/overlays/overlays.h"
#include "hub/showroom/drag_area.h"
#include "online/account/cloud_auth_screen.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/invitations/invite_banner.h"
#include "online/wallet/cloud_wallet.h"
#include "simulation/engine/build_factory.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/joystick_bridge.h"
#include "ui_input/input/pad.h"
#include "ui_input/kits/prompt_bars.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr int CanvasOrder = 10;

// clang-format off
/// Where B and "Indietro" lead.
constexpr HubPage Behind[HubPageCount] = {
	/* pMain */ pMain, /* pNew */ pMain, /* pLoad */ pMain, /* pHub */ pMain, /* pSettings */ pMain,
	/* pRemap */ pSettings, /* pRaces */ pHub, /* pDiag */ pSettings,
};
// clang-format on

void MainMenuAndGarageHubManager::OnCreate() {
	Build();
	panels[current]->node->SetActive(true);
	panels[current]->Open();
	scootersChanged = Subscription(GarageCollectionUI::OnChanged, [this] {
		showroom.RefreshShowroomLook();
		Refresh(pHub);
	});
	traded = Subscription(Cloud::GarageCloudSync::OnInventoryChanged, [this] {
		showroom.RefreshParked();
		GarageCollectionUI::RefreshOpen();
	});
}

void MainMenuAndGarageHubManager::Build() {
	// Comes first, because the panels' constructors put their pages on this canvas.
	canvas = AllodolaUI::EnsureCanvas(UiTransform::Create("Menu_UI", &node()).node(), CanvasOrder).node();
	AllodolaUI::Panel(*canvas, "AreaAllodola", {}, AllodolaUI::Clear).node().Add<ShowroomDragArea>();
	HubStyle::Img(*canvas, "FasciaMenu", HubStyle::Band(), {1, 1, 1}, {0, 0, 0.42f, 1});
	HubStyle::Img(*canvas, "FiloOro", HubStyle::White(), HubStyle::Gold.WithAlpha(0.45f),
				  {0.0115f, 0.13f, 0.0135f, 0.93f});
	// Every page has to be made here: Show and Refresh reach into the array without asking whether
	// there is one.
	panels[pMain] = HubPanels::Main(*this);
	panels[pNew] = HubPanels::NewCareer(*this);
	panels[pLoad] = HubPanels::SavedGames(*this);
	panels[pHub] = HubPanels::Garage(*this);
	panels[pRaces] = HubPanels::Races(*this);
	panels[pSettings] = HubPanels::Settings(*this);
	panels[pDiag] = HubPanels::Diagnostics(*this);
	panels[pRemap] = HubPanels::Remapping(*this);
	HubCommandBar::Build(*canvas);
}

void MainMenuAndGarageHubManager::OnStart() {
	showroom.Build();
	// The account may bring another career.
	signedIn = Subscription(Cloud::CloudAuthScreen::OnReady, [this] {
		showroom.RefreshShowroomLook();
		panels[current]->Refresh();
	});
	// A plain callback that can be called after this hub has gone, so it holds a handle and tests
	// it instead of capturing `this`.
	Cloud::CloudWallet::OnBalance = [self = Handle(this)] {
		if (!self) return;
		self->Refresh(pHub);
		self->Refresh(pMain);
	};
	Cloud::CloudAuthScreen::Begin();
	Cloud::InviteAndEarnBanner::Attach(canvas.Get());
}

void MainMenuAndGarageHubManager::OnDestroy() { panels[current]->Close(); }

void MainMenuAndGarageHubManager::OnFrame() {
	HubPanel& panel = *panels[current];
	PadUI::Tick(panel.panelFirst.Get());
	const bool back = Pad::Pressed("B") || Input::KeyPressed("escape");
	// Asked before Step: the page may use up the same key press there and stop keeping it, and the
	// press would then also turn the page.
	const bool turns = back && !panel.KeepsBack();
	panel.Step();
	if (turns) Back();
}

// Pages

void MainMenuAndGarageHubManager::Show(HubPage page) {
	// Showing the current page again opens it anew without closing it.
	if (page != current) panels[current]->Close();
	current = page;
	for (int i = 0; i < HubPageCount; ++i) panels[i]->node->SetActive(i == page);
	panels[page]->Open();
	PadUI::MainButton = panels[page]->panelMain;
	PadUI::Select(panels[page]->panelFirst.Get());
}

void MainMenuAndGarageHubManager::Back() {
	// The main page leads to itself, which ends the way back: from the remapping page it goes to
	// the settings, then to the main page, then nowhere.
	if (Behind[current] != current) Show(Behind[current]);
}

// Ways out

void MainMenuAndGarageHubManager::OpenWorkshop(const WorkshopPlace& place) {
	Cloud::CloudWallet::ClaimDaily();
	AllodolaSimSave& workshop = *WorkshopSaveSystem::Sim();
	// Station and tab travel in the workshop's save, so they must be written before the scene is
	// loaded.
	workshop.pendingStation = place.station;
	workshop.pendingTab = place.tab;
	SceneTransitionManager::Load(std::string(WorkshopSaveSystem::WorkshopScene), "verso l'officina");
}

void MainMenuAndGarageHubManager::GoRace(const std::string& raceId) {
	// Lets the gate start the race anew later on; the handle makes that do nothing if the hub has
	// gone by then.
	const auto again = [self = Handle(this)](const std::string& id) {
		if (self) self->GoRace(id);
	};
	if (HomologationGate::Check(raceId, again)) WorkshopSaveSystem::GoToRace(raceId);
}

bool MainMenuAndGarageHubManager::NeedEngine(bool allowNakedProto) {
	const SavePtr career = EncryptedLocalSaveManager::Current();
	const OwnedVehiclePtr scooter = career ? AllodolaBuildFactory::PlayerAllodola(*career) : nullptr;
	// Without a career or a scooter the answer is false too: there is no engine to miss.
	// RacingScooter tells these cases apart from a ready scooter.
	if (!scooter || EngineRack::HasEngine(*career, scooter.get())) return false;
	if (scooter->prototypeChassis) {
		// The hint is set even when the bare frame is let through. The rack stays closed, as its
		// engines don't help here.
		footer->SetText(BareFrameHint);
		return !allowNakedProto;
	}
	footer->SetText(NoEngineHint);
	EngineRackUI::Open();
	return true;
}

} // namespace Torvella::AllodolaSim

/*
 * Plugs the hub into the scene list, the duel lobby and the marketplace by handing them functions
 * to call. ConnectHub has to run before the hub scene is loaded. The duel callbacks hold no state
 * of their own: each call looks up the current career or hub afresh, so they stay valid when
 * either is replaced.
 */
#include "hub/connect.h"

#include "data/career/career_file.h"
#include "engine/audio/audio.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "hub/menu/hub_manager.h"
#include "hub/overlays/sale.h"
#include "online/account/cloud_auth_screen.h"
#include "online/challenges/duel_context.h"
#include "online/challenges/lobby.h"
#include "online/market/marketplace.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/prototype_rules.h"
#include "ui_input/transitions/scene_transition.h"
#include "workshop_rules/economy/titles.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// The showroom takes the camera over.
static void FillHub() {
	Node::Create("MainCamera").Add<Camera>().node().Add<AudioListener>();
	Node::Create("MenuPrincipale").Add<MainMenuAndGarageHubManager>();
}

/// What the player would race with now; null = nothing.
static OwnedVehiclePtr RacingScooter() {
	// No career, no scooter and a scooter without an engine all give null, which the lobby's
	// callbacks turn into 0 cc and false.
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	const OwnedVehiclePtr scooter = career ? AllodolaBuildFactory::PlayerAllodola(*career) : nullptr;
	return scooter && EngineRack::HasEngine(*career, scooter.get()) ? scooter : nullptr;
}

static void ConnectDuels() {
	Cloud::LiveRoomLobbyUI::CurrentCc.Set([] {
		const OwnedVehiclePtr scooter = RacingScooter();
		// A scooter is found only in a loaded career, so Current() can be dereferenced here.
		return scooter ? DynamicVehicleAndPartTitleSystem::DisplacementCc(*EncryptedLocalSaveManager::Current(),
																		  scooter.get())
					   : 0;
	});
	Cloud::LiveRoomLobbyUI::CurrentProto.Set([] {
		const OwnedVehiclePtr scooter = RacingScooter();
		return scooter && PrototypeRules::IsPrototype(*EncryptedLocalSaveManager::Current(), scooter.get());
	});
	Cloud::DuelContext::LaunchRace.Set([](const std::string& raceId) {
		auto* hub = Scenes::First<MainMenuAndGarageHubManager>();
		// NeedEngine does more than ask: it also writes the hint and may open the rack. Without a
		// hub scene the launch is dropped.
		if (hub && !hub->NeedEngine()) hub->GoRace(raceId);
	});
}

void ConnectHub() {
	Scenes::Register(SceneTransitionManager::HubScene, FillHub);
	ConnectDuels();
	Cloud::MarketplaceUI::Withdrawn.Set([] { Cloud::CloudAuthScreen::I->Run(GarageCollectionUI::PruneSales()); });
}

} // namespace Torvella::AllodolaSim

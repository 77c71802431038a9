/*
 * Sets up the least that an EngineBlockView needs: a current WorkshopSession with a fully
 * assembled vehicle, and a stand, rotor and engine node in a chain with the view on the last. The
 * session is filled and made current before the view is added. The view builds itself in the first
 * frame, so a user has to let one pass before asking it for parts.
 */
#pragma once

#include "simulation/engine/build_factory.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/engine_stand/engine_block_view.h"

/// The engine on its stand without the workshop around it, and a session on a stock scooter that nobody saves.
struct EngineStandScene {
	explicit EngineStandScene(Torvella::Engine::Vec3 at = Torvella::Engine::Vec3(0)) {
		using Torvella::Engine::Node;
		session->persist = false;
		session->db = Torvella::AllodolaSimDatabase::Load();
		session->save = std::make_shared<Torvella::SaveData>();
		session->save->money = 5000;
		session->vehicle = Torvella::AllodolaBuildFactory::PlayerAllodola(*session->save);
		session->blueprint = session->db->Vudazaruzo();
		session->garage = session->db->MotoGarage();
		session->state = std::make_shared<Torvella::AllodolaVehicleState>();
		session->state->assembly = Torvella::AssemblyProgress::FactoryAssembled(*session->blueprint);
		// Rebuild comes after the save, vehicle, blueprint, garage and state are all in place.
		session->Rebuild();
		Torvella::AllodolaSim::WorkshopSession::SetCurrent(session);

		stand.SetPosition(at);
		Node& rotor = Node::Create("Rotore_cavalletto", &stand);
		rotor.SetLocalPosition({0, 0.95f, 0});
		Node& engine = Node::Create("Motore_sul_cavalletto", &rotor);
		// The offsets add up, so the engine sits 0.95 + 0.05 = 1 above the given point and 0.12
		// forward.
		engine.SetLocalPosition({0, 0.05f, 0.12f});
		view = engine.Add<Torvella::AllodolaSim::EngineBlockView>();
	}
	// The current session is shared by the whole program and is cleared here without asking whose
	// it is, so two such scenes must not overlap.
	~EngineStandScene() { Torvella::AllodolaSim::WorkshopSession::SetCurrent(nullptr); }

	const Torvella::AllodolaSim::SessionPtr session = std::make_shared<Torvella::AllodolaSim::WorkshopSession>();
	Torvella::Engine::Node& stand = Torvella::Engine::Node::Create("STATION_cavalletto_motore");
	Torvella::Engine::Handle<Torvella::AllodolaSim::EngineBlockView> view; // builds itself in the first frame
};

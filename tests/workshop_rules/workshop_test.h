#pragma once

#include "data/data_test.h"
#include "simulation/engine/build_factory.h"
#include "simulation/running/engine_diagnostics.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"

/// A test with an open workshop: the stock scooter, as it left the factory, in a career of its own. Nothing is saved.
class WorkshopTest : public DataTest {
protected:
	WorkshopTest() {
		s->persist = false;
		s->db = Torvella::AllodolaSimDatabase::Load();
		s->save = std::make_shared<Torvella::SaveData>();
		s->save->money = 5000;
		s->vehicle = Torvella::AllodolaBuildFactory::PlayerAllodola(*s->save);
		s->blueprint = s->db->Vudazaruzo();
		s->garage = s->db->Garage(s->blueprint->garageEnvironmentId);
		s->state = std::make_shared<Torvella::AllodolaVehicleState>();
		s->state->assembly = Torvella::AssemblyProgress::FactoryAssembled(*s->blueprint);
		s->OnMessage.Add([this](const std::string& text) { messages.push_back(text); });
		s->OnSfx.Add([this](const std::string& cue) { cues.push_back(cue); });
		s->Rebuild();
	}

	const Torvella::PartNode& Node(std::string_view id) const { return *s->blueprint->Find(id); }
	bool IsOn(std::string_view id) const { return s->state->assembly->IsInstalled(id); }

	/// Mounts a node as it should be; returns why not.
	std::string MountWell(const Torvella::PartNode& node) {
		std::string reason;
		if (!s->CanInstall(node, reason)) return reason;
		const auto result = s->Install(node, node.HasTorque() ? node.TorqueSpecNm() : 0, true);
		return result.ok ? "" : result.message;
	}
	/// Mounts whatever the guide names next until the engine is complete and in the frame.
	void BuildUp() {
		for (int phase : {3, 4})
			while (const auto next = s->CurrentStep(phase)) {
				const std::string refusal = MountWell(*next);
				ASSERT_EQ(refusal, "") << next->id;
			}
	}
	/// Takes off what an open replacement asks for.
	void TakeOffPlanned() {
		std::string reason;
		while (const auto next = s->NextReplacementRemoval()) ASSERT_TRUE(s->Remove(*next, reason)) << reason;
		ASSERT_FALSE(s->ReplacementActive()) << s->ReplacementLabel() << ": " << s->ReplacementLeft() << " left";
	}
	/// A whole pull on the dyno; its peak in CV.
	float PeakOnDyno() {
		s->diag->thermal.chtC = 22;
		s->Rebuild();
		const auto dyno = s->dyno;
		if (!dyno->Start()) return -1;
		while (dyno->phase == Torvella::AllodolaSim::RunPhase::Running) dyno->Step(1 / 60.0f);
		return dyno->phase == Torvella::AllodolaSim::RunPhase::Done ? dyno->peakCv : 0;
	}

	const Torvella::AllodolaSim::SessionPtr s = std::make_shared<Torvella::AllodolaSim::WorkshopSession>();
	std::vector<std::string> messages, cues;
};

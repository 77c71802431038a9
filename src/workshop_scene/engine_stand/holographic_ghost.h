#pragma once

#include "data/rules/blueprint.h"
#include "engine/render/effects.h"

namespace Torvella::AllodolaSim {

/// The workshop's hologram: a pulsing, translucent copy of the part that goes on next, at its place, with an arrow
/// where the part has to face a certain way. One at a time.
class HolographicGhost final : public Engine::Component {
public:
	Engine::MaterialPtr ghostMaterial; // "Materials/TV_Ghost" unless set
	Engine::Colour ghostColor{0.2f, 0.9f, 1, 0.45f};

	void Show(const PartNode* node); // null hides
	void Hide();
	Engine::Node* Shown() const { return current.Get(); } // the hologram; null = none
	/// The active node of that name; null for an empty name.
	static Engine::Node* FindByName(std::string_view name);

	void OnCreate() override;
	void OnFrame() override;
	void OnDestroy() override { Hide(); }

private:
	void AddArrow(const Engine::Node& parent);

	Engine::Handle<Engine::Node> current;
	Engine::MaterialPtr inst; // of the current hologram, which pulses
	Engine::Handle<Engine::LineRenderer> arrow;
};

/// Copies every mesh below `source` into `ghost`, a little larger and all in one material; returns how many there were.
int CopyAsGhost(const Engine::Node& source, Engine::Node& ghost, const Engine::MaterialPtr& material,
				Engine::Node::Which which);

} // namespace Torvella::AllodolaSim

#pragma once

#include "engine/render/renderer.h"
#include "engine/ui/graphic.h"

namespace Torvella::AllodolaSim {

/// The start lights of both lanes: on a pole between them, and once more at the top of the screen.
class LightTree {
public:
	enum Bulb { PreStage, Stage, Amber1, Amber2, Amber3, Green, Red, Bulbs };

	void Build(Engine::Node& strip, Engine::Vec3 foot);
	void Remove(); // what is not below the strip

	/// One of the three ambers at a time, the upper one first; 0 = none.
	void SetLights(int lane, bool pre, bool stage, int ambers, bool green, bool red);
	void ShowHud(bool show);

	Engine::Vec3 position{0}; // of its foot
	int lastAmber = 0;
	bool lastGreen = false;

private:
	void Tree(Engine::Node& strip);
	void HudTree();

	struct Light {
		Engine::Handle<Engine::MeshRenderer> lamps[2]; // staging lights are pairs
		Engine::Handle<Engine::Image> onScreen;
	};
	Light lights[2][Bulbs]; // by lane
	Engine::MaterialPtr on[Bulbs], off[Bulbs];
	Engine::Handle<Engine::Node> hudRoot;
};

} // namespace Torvella::AllodolaSim

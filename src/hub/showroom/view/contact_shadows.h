#pragma once

#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim {

/// Soft shadows between turntable and scooter, which no lamp's shadow reaches.
class ContactShadows {
public:
	/// Anew for what stands on the pivot, which must not be turned. `ext`: half its size. Returns how high the tyres
	/// stand above the turntable, m.
	float Build(Engine::Node& pivot, const Engine::Node& scooter, Engine::Vec3 ext);
	void Clear();

private:
	Engine::MaterialPtr shadowWheel, shadowBody;
	Engine::Handle<Engine::Node> shadows;
};

} // namespace Torvella::AllodolaSim

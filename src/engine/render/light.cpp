/*
 * Keeps enabled lights in the render world's list of plain pointers; disabling takes them out.
 */
#include "engine/render/light.h"

#include "engine/render/view/render_world.h"

namespace Torvella::Engine {

void Light::OnEnable() { RenderWorld::Get().lights.push_back(this); }
void Light::OnDisable() { std::erase(RenderWorld::Get().lights, this); }

} // namespace Torvella::Engine

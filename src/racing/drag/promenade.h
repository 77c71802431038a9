#pragma once

#include "coast/kit/coast_kit.h"

/// What stands along the drag strip: the road with its paint, pavements, beach, houses and hills. World coordinates;
/// riders run towards +z, the sea lies to their right.
namespace Torvella::AllodolaSim::Promenade {

struct Extent {
	float start, finish; // z of the lines, m
	float z0, z1;        // of all that is built
};

Engine::MeshPtr Ground(const Extent& along);
std::vector<Engine::MaterialPtr> GroundMaterials();
Engine::MeshPtr GroundCollider(const Extent& along);
Engine::MeshPtr Backdrop(const Extent& along);
Engine::MaterialPtr BackdropMaterial();

/// The same thing at many places, drawn in one call for each of its slots.
struct Prop {
	Engine::MeshPtr mesh;
	int firstSlot;
	std::vector<Engine::MaterialPtr> materials; // of the slots from there on
	std::vector<Engine::Mat4> places;
};
std::vector<Prop> Props(const Extent& along, int houseSeed);

} // namespace Torvella::AllodolaSim::Promenade

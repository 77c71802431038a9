#pragma once

#include <functional>

#include "engine/render/renderer.h"
#include "visuals/exhaust/exhaust_shape.h"

namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder {

/// Collects the surfaces of one exhaust part, in mm, and makes them one mesh. Each operation adds to the surface of one
/// material, `slot`, which `Mat` gives for its key. Pipes are seen from outside, flat pieces from both sides.
struct Ctx {
	using Vec3 = Engine::Vec3;
	using Vec2 = Engine::Vec2;

	std::vector<Vec3> v, n;
	std::vector<Vec2> uv; // one unit = 20 mm of the surface
	std::vector<std::vector<uint32_t>> sub;
	std::vector<std::string> mats; // keys of `ExhaustMaterials`, one a slot

	int Mat(std::string_view key);
	int V(Vec3 position, Vec3 normal, Vec2 at);
	void Tri(int slot, int a, int b, int c);
	void Quad(int slot, int a, int b, int c, int d);
	void Sheet(int slot, int a, int b, int c, int d); // a quad seen from both sides

	// Round things; `seg` = corners of a ring.
	using Radius = std::function<float(float way)>; // along the path
	void Sweep(int slot, const Polyline& path, const Radius& radius, int seg);
	void Sweep(int slot, const Polyline& path, float radius, int seg) {
		Sweep(
			slot, path, [radius](float) { return radius; }, seg);
	}
	void Cone(int slot, const Polyline& path, float from, float to, float length, int seg); // radii
	void CapAt(int slot, Vec3 centre, Vec3 normal, float radius, float hole, int seg);
	/// A turned thing; its profile is (way along `direction`, radius).
	void Lathe(int slot, Vec3 origin, Vec3 direction, const std::vector<Vec2>& profile, int seg, bool capEnd = false);
	void Tube(int slot, Vec3 a, Vec3 b, float outer, float inner, int seg);
	void Sphere(int slot, Vec3 centre, float radius);
	void Spring(int slot, Vec3 a, Vec3 b, float coil, float wire, int turns); // with a hook at each end
	/// A welding bead round a pipe, between the colours that its heat has left; `heat` 0..1. The slopes are those of
	/// the pipe's radius before and behind it.
	void WeldRing(Vec3 centre, Vec3 along, float radius, float bead, float slopeIn, float slopeOut, float heat);

	// Flat things.
	void RoundedBox(int slot, Vec3 centre, Vec3 size, float edge, float bulge = 0);
	void Bar(int slot, Vec3 a, Vec3 b, Vec3 normal, float width, float thickness);
	/// A plate on the exhaust port with two bolt holes beside it; half sizes along z and y.
	struct Plate {
		float thickness, halfZ, halfY, corner, holeZ, holeRadius, chamfer;
	};
	void FlangePlate(int slot, Vec3 origin, const Plate& plate);

	/// The mesh on a new node, in metres; nothing is left here.
	Engine::Node& Emit(Engine::Node& parent, std::string_view name);
};

} // namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder

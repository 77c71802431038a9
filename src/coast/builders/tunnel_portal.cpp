/*
 * Builds the stone front of a tunnel mouth: a rectangular slab with the tunnel's outline left
 * open. Each point of the inner outline gets a partner on the slab's edge, and the strips between
 * the two outlines make up the face. `Portal` has this face built twice, once looking out and once
 * `Thick` metres behind it looking in, then closes the arch between them and adds cornice and
 * keystone. Only the first face goes into the collision mesh.
 */
#include "coast/builders/tunnel.h"

namespace Torvella::AllodolaSim {

using Engine::Up;

namespace {

// The front's edges in the tunnel's cross section, m.
constexpr float LandEdge = -12, SeaEdge = 6.4f, Bottom = -16, Top = 11.4f;
constexpr float Thick = 0.7f;

/// Where the ray from the tunnel's axis through a point of the vault leaves the front.
Vec2 OnTheEdge(Vec2 point) {
	const Vec2 ray = point - Tunnel::Axis;
	const auto reach = [](float along, float ahead, float behind) {
		// A ray that hardly moves along one axis leaves by the other's edge, hence infinity. For
		// the vault's crown, {0, 5.75}, the ray is {0, 3.15}, the factor 8.8 / 3.15 and the result
		// {0, 11.4}. The point must not be the axis itself.
		return std::abs(along) > 0.0001f ? (along > 0 ? ahead : behind) / along : INFINITY;
	};
	return Tunnel::Axis +
		   ray * std::min(reach(ray.x, SeaEdge, LandEdge), reach(ray.y, Top - Tunnel::Axis.y, Bottom - Tunnel::Axis.y));
}

class PortalBuilder {
public:
	PortalBuilder(const RoadSection& c, int direction, CoastPiece& piece)
		: c(c), outward(Engine::Normalise(Vec3(c.f.x, 0, c.f.z)) * float(direction)), piece(piece) {
		for (size_t i = 0; i < outer.size(); ++i) outer[i] = OnTheEdge(inner[i]);
		outer[0] = {SeaEdge, Bottom}; // down the slope to the sea
	}

	void Front(Vec3 offset, Vec3 facing, bool solid);
	void Reveal();
	void Cornice();
	void Keystone();

	const RoadSection& c;
	const Vec3 outward;

private:
	Vec3 At(Vec2 point) const { return CoastShape::W(c, c.sea, point); }

	const Tunnel::Outline& inner = Tunnel::Inside();
	Tunnel::Outline outer;
	CoastPiece& piece;
};

void PortalBuilder::Front(Vec3 offset, Vec3 facing, bool solid) {
	constexpr float OutOfReach = 3.4f; // m
	for (size_t i = 0; i + 1 < inner.size(); ++i) {
		const Vec2 corners[] = {inner[i], inner[i + 1], outer[i + 1], outer[i]};
		const int first = piece.mb.Count();
		for (const Vec2 corner : corners) piece.mb.V(At(corner) + offset, corner * 0.5f);
		piece.mb.Quad(CoastSub::Stone, first, first + 1, first + 2, first + 3, facing);
		if (outer[i].x != outer[i + 1].x && outer[i].y != outer[i + 1].y) { // the front's upper corner lies between
			// Points at {6.4, 10} and {5, 11.4} give the corner {6.4, 11.4}, which the quad alone
			// would cut off.
			const Vec2 corner{outer[i].y < Top ? outer[i].x : outer[i + 1].x, Top};
			piece.mb.V(At(corner) + offset, corner * 0.5f);
			piece.mb.Tri(CoastSub::Stone, first + 2, first + 3, first + 4, facing);
		}
		// These quads take no offset, so `solid` fits the face that is built at offset zero.
		if (solid && inner[i].y < OutOfReach)
			piece.col.Quad(0, At(corners[0]), At(corners[1]), At(corners[2]), At(corners[3]), facing);
	}
}

/// The wall's thickness, seen in the arch.
void PortalBuilder::Reveal() {
	const Vec3 back = -outward * Thick, axis = At(Tunnel::Axis);
	// The outline's first and last stretch are left out.
	for (size_t i = 1; i + 2 < inner.size(); ++i) {
		const Vec3 a = At(inner[i]), b = At(inner[i + 1]);
		piece.mb.Quad(CoastSub::Concrete, a, b, b + back, a + back, axis - (a + b) * 0.5f);
	}
}

void PortalBuilder::Cornice() {
	const Vec3 out = outward * 0.25f, back = -outward * Thick, high = Up * 0.35f;
	const Vec3 a = At({LandEdge, Top}), b = At({SeaEdge, Top});
	// The slab is 0.25 + 0.7 m deep and so covers the upper edges of both faces.
	piece.mb.Quad(CoastSub::Stone, a + out, b + out, b + out + high, a + out + high, outward);
	piece.mb.Quad(CoastSub::Stone, a + out + high, b + out + high, b + back + high, a + back + high, Up);
	piece.mb.Quad(CoastSub::Stone, a + out, b + out, b + back, a + back, -Up);
}

void PortalBuilder::Keystone() {
	// The 0.02 m keep the keystone out of the front's own plane, where the two would flicker.
	const Vec3 foot = At({0, Tunnel::VaultSpring + Tunnel::VaultRise}) + outward * 0.02f, top = foot + Up * 0.75f;
	piece.mb.Quad(CoastSub::White, foot - c.r * 0.35f, foot + c.r * 0.35f, top + c.r * 0.45f, top - c.r * 0.45f,
				  outward);
}

} // namespace

void Tunnel::Portal(const CoastShape& shape, float s, int direction, CoastPiece& piece) {
	const RoadSection c = shape.MakeSec(s);
	PortalBuilder portal(c, direction, piece);
	portal.Front(Vec3(0), portal.outward, true);
	portal.Front(-portal.outward * Thick, -portal.outward, false);
	portal.Reveal();
	portal.Cornice();
	portal.Keystone();
}

} // namespace Torvella::AllodolaSim

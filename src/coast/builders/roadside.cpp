/*
 * Holds what both sides of the road share: finding the ground at a distance from the road, keeping
 * plants out of the traffic, and stretching strips between two sections. Extras is the way in and
 * hands over to the sea's or the mountain's part, depending on which side the sea is. The lines,
 * the piece and the random generator are held by reference and must outlive the object.
 */
#include "coast/builders/roadside.h"

#include "coast/kit/coast_kit.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

Roadside::Roadside(const SideLine& from, const SideLine& to, int side, CoastPiece& piece, Random& rnd)
	: lineA(from), lineB(to), a(from.section), b(to.section), profile(from.profile.p), side(side),
	  along(LookRotation({a.f.x, 0, a.f.z})), piece(piece), rnd(rnd) {}

void Roadside::Extras() {
	if (side == a.sea)
		SeaExtras();
	else
		LandExtras();
}

std::optional<Roadside::Spot> Roadside::GroundAt(float x, int from) const {
	const int i = CoastShape::SegAt(lineA.profile, x, from);
	if (i < 0) return std::nullopt;
	const size_t k = size_t(i);
	const Vec2 extent = profile[k + 1] - profile[k];
	const Vec3 place = Lerp(lineA.ground[k], lineA.ground[k + 1], (x - profile[k].x) / extent.x);
	// A piece of ground from (6, 1) to (8, 4) has a width of 2 and a slope of 1.5; x = 7 lies
	// halfway along it.
	return Spot{place, extent.x, extent.y / extent.x};
}

// True if a.s is less than one SideStep past a multiple of `metres`. With sections one SideStep
// apart, that is one section in each interval.
bool Roadside::Every(float metres) const { return Repeat(a.s, metres) < CoastLayout::SideStep; }

void Roadside::Plant(const MeshPtr& mesh, std::span<const MaterialPtr> materials, const Mat4& place, float maxDist) {
	constexpr float Headroom = 4; // m
	const Vec3 middle = TransformPoint(place, mesh->bounds.Centre()) - a.p, half = mesh->bounds.Size() * 0.5f;
	// Half the turned box's extent along `way`. The matrix's columns carry the scale too, so a
	// square of half-width 1 turned by 45 degrees reaches 1.41.
	const auto reach = [&](Vec3 way) { // of the plant from its middle
		float sum = 0;
		for (int i = 0; i < 3; ++i) sum += std::abs(glm::dot(Vec3(place[i]), way)) * half[i];
		return sum;
	};
	const bool beside = std::abs(glm::dot(middle, a.r)) - reach(a.r) > CoastLayout::HalfRoad;
	if (beside || middle.y - reach(Up) > Headroom) piece.props.AddAll(mesh, materials, place, true, maxDist);
}

void Roadside::Shrub(const MaterialPtr& leaves, Vec3 place, const Quat& turned, Vec3 size, float maxDist) {
	Plant(CoastKit::Bush(), std::array{leaves}, Compose(place, turned, size), maxDist);
}

void Roadside::Strip(MeshBuilder& mb, int sub, std::span<const Vec3> from, std::span<const Vec3> to, float tile) {
	for (size_t i = 0; i < from.size(); ++i) {
		const int first = mb.V(from[i], Vec2(a.s, from[i].y - a.e) / tile);
		mb.V(to[i], Vec2(b.s, to[i].y - b.e) / tile);
		if (i > 0) mb.Quad(sub, first - 2, first, first + 1, first - 1, a.r * float(-side));
	}
}

void Roadside::Strip(MeshBuilder& mb, int sub, std::span<const Vec2> outline) {
	std::vector<Vec3> from, to;
	for (const Vec2 point : outline) {
		from.push_back(CoastShape::W(a, side, point));
		to.push_back(CoastShape::W(b, side, point));
	}
	Strip(mb, sub, from, to, 1);
}

Quat Roadside::Turned() { return AngleAxis(360 * rnd.NextFloat(), Up); }

MaterialPtr Roadside::AnyShrub() {
	const float kind = rnd.NextFloat();
	// One draw decides: half macchia, 32 % light foliage, 18 % dry.
	if (kind < 0.5f) return CoastKit::Macchia();
	return kind < 0.82f ? CoastKit::FoliageLight() : CoastKit::MacchiaDry();
}

} // namespace Torvella::AllodolaSim

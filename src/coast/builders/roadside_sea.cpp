/*
 * Furnishes the sea's side for one step of the road: a guard rail, plants and rocks down the
 * slope, flowers over a village's parapet, or a promenade's balustrade and palms. SeaExtras
 * chooses by mode and guard. The rail and the balustrade go into the collision mesh as well as the
 * drawn one; the plants and rocks are props placed on the ground line of the first section. Random
 * draws follow one another through the parts, so their order matters here too.
 */
#include "coast/builders/roadside.h"
#include "coast/kit/coast_kit.h"

/// The sea's side. The order of the random numbers decides what grows where.
namespace Torvella::AllodolaSim {

using namespace Engine;
using namespace CoastKit;

void Roadside::SeaExtras() {
	// The rail needs a guard at both ends; a promenade has its balustrade instead.
	if (a.guard && b.guard && a.mode != CoastMode::Promenade) GuardRail();
	if (a.mode == CoastMode::Normal && !a.bigTown) {
		SlopePlant();
		SlopeBushes();
		Boulder();
	}
	if (a.mode == CoastMode::Village && rnd.NextFloat() < 0.18f) { // over the parapet
		const float size = 0.6f + 0.6f * rnd.NextFloat();
		Shrub(Bougainvillea(), W(5.75f, 0.7f), Quat(1, 0, 0, 0), Vec3{1, 1.3f, 1} * size, 320);
	}
	if (a.mode == CoastMode::Promenade) Balustrade();
}

void Roadside::GuardRail() {
	// A W of steel: distance and height, m.
	constexpr Vec2 Beam[] = {{4.97f, 0.44f}, {5.03f, 0.51f}, {4.99f, 0.61f}, {5.03f, 0.71f}, {4.97f, 0.78f}};
	Strip(piece.mb, CoastSub::Steel, Beam);
	Strip(piece.col, 0, Beam);
	if (!Every(4)) return;
	piece.props.Add(GuardrailPost(), 0, Steel(), Compose(W(5.085f, 0), along, Vec3(1)), false, 220);
	// Multiples of 12 are also multiples of 4, so each reflector sits above a post.
	if (!Every(12)) return;
	const Mat4 onTop = Compose(W(5.02f, 0.86f), along, {0.16f, 0.5f, 0.6f});
	piece.props.Add(TunnelLamp(), 0, Reflector(), onTop, false, 220);
}

void Roadside::SlopePlant() {
	constexpr float Lowest = 1.5f; // m above the sea
	if (rnd.NextFloat() >= 0.35f) return;
	// The ground is read at k and k + 1, so the highest k must stay below the profile's last
	// point.
	const size_t k = 6 + size_t(rnd.Next(6));
	const Vec3 place = Lerp(lineA.ground[k], lineA.ground[k + 1], rnd.NextFloat());
	if (place.y <= Lowest) return;

	const float size = 0.5f + 1.2f * rnd.NextFloat();
	if (rnd.NextFloat() < 0.3f) {
		Plant(Agave(), std::array{AgaveMat()}, Compose(place, Turned(), Vec3(size)), 300);
		return;
	}
	const MaterialPtr leaves = rnd.NextFloat() < 0.6f ? Macchia() : MacchiaDry();
	Shrub(leaves, place, Turned(), Vec3{1, 0.6f, 1} * size, 380);
}

void Roadside::SlopeBushes() {
	constexpr float Lowest = 1.2f; // m above the sea
	const int count = rnd.Next(3) + 1;
	for (int i = 0; i < count; ++i) {
		const float r = rnd.NextFloat();
		// Squaring crowds the bushes near the road: a draw of 0.5 gives 16.25 m, the largest about
		// 50.
		const auto spot = GroundAt(5 + 45 * r * r, 5);
		if (!spot || spot->width < 0.3f || spot->slope < -1.1f) continue;
		const Vec3 place = spot->place - Up * 0.25f;
		if (place.y < Lowest) continue;

		const float size = 0.7f + 2 * rnd.NextFloat();
		// Drawn before it is known whether an olive will stand here instead, so both cases use up
		// this number.
		const MaterialPtr leaves = AnyShrub();
		if (rnd.NextFloat() >= 0.06f) {
			Shrub(leaves, place, Turned(), Vec3{1, 0.65f, 1} * size, 420);
			continue;
		}
		const MeshPtr olive = Olive(rnd.Next(3));
		const Quat turned = Turned();
		Plant(olive, std::array{Bark(), OliveLeaves()},
			  Compose(place - Up * 0.05f, turned, Vec3(0.8f + 0.4f * rnd.NextFloat())), 900);
	}
}

/// A rock in the surf, where the slope reaches the water.
void Roadside::Boulder() {
	constexpr float Surf = 0.4f; // m above the sea
	if (rnd.NextFloat() >= 0.4f) return;
	const auto& ground = lineA.ground;
	// Looks outwards for the first piece of ground that falls through the surf's height. If there
	// is none, no rock is placed.
	size_t k = 7;
	while (k < ground.size() && !(ground[k - 1].y > Surf && ground[k].y <= Surf)) ++k;
	if (k == ground.size()) return;

	// From 1.4 m down to 0.2 the surf's height is five sixths of the way. The division can't be by
	// zero, since one end is above Surf and the other isn't.
	Vec3 place = Lerp(ground[k - 1], ground[k], InverseLerp(ground[k - 1].y, ground[k].y, Surf));
	place += a.r * (float(side) * 4 * rnd.NextFloat());
	// The height is set afresh, between 0.4 m below the sea's level and 0.1 above, whatever the
	// ground does there.
	place.y = 0.5f * rnd.NextFloat() - 0.4f;
	const float size = 1 + 3 * rnd.NextFloat();
	const MeshPtr rock = Rock3D(rnd.Next(4));
	const float pitch = 30 * rnd.NextFloat(), yaw = 360 * rnd.NextFloat();
	// The material needs its namespace, because plain Boulder would mean this method.
	piece.props.Add(rock, 0, CoastKit::Boulder(), Compose(place, Euler(pitch, yaw, 0), Vec3{1, 0.8f, 1.1f} * size),
					true, 900);
}

/// The promenade's: balusters under a handrail, and palms.
void Roadside::Balustrade() {
	constexpr float Apart = 0.36f; // m
	const Vec3 foot = W(9.27f, 0.45f), next = CoastShape::W(b, side, {9.27f, 0.45f});
	// A baluster at b.s itself is left to the next step.
	for (float s = a.s; s < b.s; s += Apart) {
		const Vec3 place = Lerp(foot, next, (s - a.s) / std::max(0.01f, b.s - a.s));
		piece.props.Add(Baluster(), 0, WhiteParapet(), Compose(place, along, Vec3(1)), false, 160);
	}

	// What is drawn is a narrow band under the handrail, but the collision wall goes down to 0.1
	// m, so nothing slips between the balusters.
	constexpr Vec2 Front[] = {{9.08f, 1.18f}, {9.08f, 1.3f}}, Wall[] = {{9.1f, 0.1f}, {9.1f, 1.3f}};
	Strip(piece.mb, CoastSub::White, Front);
	Strip(piece.col, 0, Wall);
	const auto rail = [this](const RoadSection& c, float x) { return CoastShape::W(c, side, {x, 1.3f}); };
	piece.mb.Quad(CoastSub::White, rail(a, 9.08f), rail(a, 9.47f), rail(b, 9.47f), rail(b, 9.08f), Up);

	if (!Every(14)) return;
	// The turn comes from the distance and uses no random number; palms 14 m apart differ by 158
	// degrees.
	const Mat4 palm = Compose(W(8.1f, 0.15f), AngleAxis(a.s * 37, Up), Vec3(0.9f));
	piece.props.AddAll(Palm(), std::array{Wood(), Leaves()}, palm, true, 600);
}

} // namespace Torvella::AllodolaSim

/*
 * Furnishes the mountain's side for one step of the road: posts, netting, scrub and trees along
 * the open road, pergolas on lemon terraces, flowers on village walls. LandExtras chooses by the
 * mode of the first section. Positions come from the side profile, mostly counted from the point
 * at the wall's top. The parts share one random generator, so adding, dropping or moving a draw
 * changes what grows after it.
 */
#include "coast/builders/roadside.h"
#include "coast/kit/coast_kit.h"

/// The mountain's side. The order of the random numbers decides what grows where.
namespace Torvella::AllodolaSim {

using namespace Engine;
using namespace CoastKit;

constexpr size_t Top = 7; // the profile's point where the hillside above the wall begins

void Roadside::LandExtras() {
	const bool lemons = a.mode == CoastMode::Lemon;
	if (a.mode == CoastMode::Normal || lemons) {
		if (Every(24)) Delineator();
		// The net is stretched between both sections, so both must have one.
		if (a.mode == CoastMode::Normal && a.net && b.net) RockfallNet();
		Scrub();
		HillsideTree();
	}
	if (lemons && Every(4.4f)) Pergolas();
	if (a.mode == CoastMode::Village || a.mode == CoastMode::Promenade) WallFlowers();
}

/// A white post with a black band and a reflector for each direction.
void Roadside::Delineator() {
	const Vec3 base = W(4.8f, -0.005f), band = base + Up * 0.8f, ahead = Normalise(Vec3(a.f.x, 0, a.f.z)) * 0.058f;
	const auto put = [&](const MeshPtr& mesh, const MaterialPtr& material, Vec3 place, Vec3 scale, float maxDist) {
		piece.props.Add(mesh, 0, material, Compose(place, along, scale), false, maxDist);
	};
	put(GuardrailPost(), WhiteParapet(), base + Up * 0.35f, {1.2f, 0.875f, 1.7f}, 260);
	put(TunnelLamp(), Dark(), band, {0.18f, 1.15f, 0.7f}, 200);
	for (const Vec3 place : {band - ahead, band + ahead})
		put(TunnelLamp(), Reflector(), place, {0.09f, 0.75f, 0.06f}, 260);
}

/// It hangs on the rock, from its top to the gutter.
void Roadside::RockfallNet() {
	// Points 2 to 7 of the profile; the last of them is Top.
	constexpr size_t From = 2, Points = 6;
	constexpr float OffTheRock = 0.16f; // m
	std::array<Vec3, Points> netA, netB;
	for (size_t i = 0; i < Points; ++i) {
		// Against `side` means towards the road, so the net hangs in front of the rock and not in
		// it.
		netA[i] = lineA.ground[From + i] - a.r * (OffTheRock * float(side));
		netB[i] = lineB.ground[From + i] - b.r * (OffTheRock * float(side));
	}
	Strip(piece.mb, CoastSub::Net, netA, netB, 2.5f);
	if (!Every(6)) return;
	const Vec3 post = W(profile[Top].x + 0.2f, profile[Top].y + 0.4f);
	piece.props.Add(GuardrailPost(), 0, Steel(), Compose(post, Quat(1, 0, 0, 0), {0.6f, 1.6f, 0.6f}), false, 300);
}

void Roadside::Scrub() {
	const int count = rnd.Next(3) + 2;
	for (int i = 0; i < count; ++i) {
		// With a draw of 0.5 the shrub stands 14.25 m beyond the wall's top; the farthest stand at
		// 55.5 m.
		const float r = rnd.NextFloat(), beyond = 0.5f + 55 * r * r; // m from the wall's top: most are near
		const auto spot = GroundAt(profile[Top].x + beyond, Top);
		if (!spot || spot->width < 0.3f) continue;
		// Three of four are dropped on steep ground. The second draw is taken there alone, as &&
		// stops early on gentler slopes.
		if (spot->slope > 1.5f && rnd.NextFloat() < 0.75f) continue;

		const float size = 0.7f + (beyond < 12 ? 1.4f : 2.6f) * rnd.NextFloat();
		const MaterialPtr leaves = AnyShrub();
		// Each draw gets a statement of its own. C++ doesn't fix the order in which a call's
		// arguments are evaluated, so draws inside one call could come out differently elsewhere.
		const Quat turned = Turned();
		const float tall = 0.55f + 0.35f * rnd.NextFloat(), deep = 0.8f + 0.4f * rnd.NextFloat();
		Shrub(leaves, spot->place - Up * 0.25f, turned, Vec3{1, tall, deep} * size, 420);
	}
}

void Roadside::HillsideTree() {
	if (rnd.NextFloat() >= 0.16f) return;
	// The power draws trees nearer: a draw of 0.5 gives about 52 m beyond the wall's top instead
	// of 78.
	const auto spot = GroundAt(profile[Top].x + 3 + 150 * std::pow(rnd.NextFloat(), 1.6f), Top + 1);
	if (!spot || spot->width <= 0.5f || spot->slope >= 1.3f) return;

	const float kind = rnd.NextFloat();
	const Quat turned = Turned();
	const Mat4 place = Compose(spot->place - Up * 0.3f, turned, Vec3(0.8f + 0.5f * rnd.NextFloat()));
	if (kind < 0.55f)
		piece.props.AddAll(UmbrellaPine(rnd.Next(4)), std::array{Bark(), Needles()}, place, true, 1400);
	else if (kind < 0.8f)
		piece.props.AddAll(Olive(rnd.Next(3)), std::array{Bark(), OliveLeaves()}, place, true, 900);
	else
		piece.props.AddAll(Cypress(rnd.Next(3)), std::array{Bark(), CypressGreen()}, place, true, 1200);
}

/// One on each terrace of lemons.
void Roadside::Pergolas() {
	// The terraces' level parts begin at every other point, 7 to 15, so the profile must reach at
	// least point 16.
	for (size_t k = Top; k <= Top + 8; k += 2) {
		const float from = profile[k].x, to = profile[k + 1].x;
		// Too narrow a terrace, or one that ends less than a metre before maxLand, is passed over
		// without using up a random number.
		if (to >= a.maxLand - 1 || to - from < 4.5f || rnd.NextFloat() < 0.15f) continue;
		const Vec3 place = W((from + to) / 2, profile[k].y);
		piece.props.AddAll(Pergola(), std::array{Wood(), Canopy()}, Compose(place, along, Vec3(1)), true, 480);
	}
}

/// Bougainvillea hangs over the village's wall.
void Roadside::WallFlowers() {
	if (rnd.NextFloat() >= 0.4f) return;
	const float size = 0.45f + 0.45f * rnd.NextFloat();
	const Vec3 place = W(profile[Top - 1].x + 0.25f, profile[Top - 1].y - 0.05f);
	Shrub(Bougainvillea(), place, Turned(), Vec3{1.3f, 0.55f, 1} * size, 320);
}

} // namespace Torvella::AllodolaSim

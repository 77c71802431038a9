/*
 * Builds plants from tapered cylinders for the wood and from textured cards or blades for the
 * leaves. Shapes come from fixed numbers or from a generator seeded with the variant, so the same
 * arguments lead to the same plant. Most crowns go through Fronds, which places pairs of cards, to
 * Card, which gives the corners normals pointing away from a common middle, so that flat pieces
 * are shaded like one rounded mass. The functions with a far flag make a coarser mesh under
 * another name, while agave and palm have one shape and go through Cached.
 */
#include "coast/kit/prop_meshes.h"
#include "engine/core/random.h"

namespace Torvella::AllodolaSim::CoastKit {

using Engine::Normalise;
using Engine::Pi;
using Engine::Random;
using Engine::Up;

namespace {

// Submesh numbers for the plants built with two submeshes; bush and agave have only submesh 0.
enum Slot { Trunk, Leaf };

float Next(Random& r) { return float(r.NextDouble()); }

// Foliage: crossed cards with sprays of leaves, lit as one crown

Vec3 RandDir(Random& r) {
	// Drawing the height evenly and deriving the ring's radius from it spreads the directions
	// evenly over the sphere; two evenly drawn angles would crowd them at the poles.
	const float y = 2 * Next(r) - 1, angle = 2 * Pi * Next(r), ring = std::sqrt(1 - y * y);
	return {ring * std::cos(angle), y, ring * std::sin(angle)};
}

/// The normal at a place in a crown: away from its middle and somewhat upwards.
Vec3 FoliageN(Vec3 p, Vec3 crown, float lift) {
	const Vec3 away = p - crown;
	// Within a millimetre of the middle there is no usable direction, so Up stands in for it.
	return Normalise((glm::dot(away, away) < 1e-6f ? Up : Normalise(away)) + Up * lift);
}

/// One of the four pictures of a foliage texture, `ax` and `ay` from its middle to its right and upper edge.
void Card(MeshBuilder& b, int sub, int cell, Vec3 p, Vec3 ax, Vec3 ay, Vec3 crown, float lift) {
	// The low bit picks the column and the next one the row: cell 3 starts at (0.5, 0.5). The
	// corners then add 0 or 0.5 to reach the edges of that quarter.
	const Vec2 uv = Vec2(cell & 1, cell >> 1) * 0.5f;
	const auto corner = [&](float x, float y) {
		const Vec3 at = p + ax * x + ay * y;
		return uint32_t(b.VN(at, uv + Vec2(x + 1, y + 1) * 0.25f, FoliageN(at, crown, lift)));
	};
	const uint32_t first = corner(-1, -1);
	corner(1, -1);
	corner(1, 1);
	corner(-1, 1);
	// Written directly instead of through Tri, so no facing turns the card: its front is the side
	// to which the cross product of ax and ay points.
	auto& corners = b.tri[size_t(sub)];
	corners.insert(corners.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

/// Pairs of crossed cards in the outer part of an ellipsoid.
struct Cluster {
	Vec3 centre, radii; // m
	int pairs;
	float size; // of a card, half of it, m
	Vec3 crown;
	float flat = 0; // 0..1: 1 = all cards lie level
	float lift = 0.35f;
};

void Fronds(MeshBuilder& b, int sub, const Cluster& cluster, Random& r) {
	for (int i = 0; i < cluster.pairs; ++i) {
		Vec3 outward = RandDir(r);
		if (cluster.flat > 0) outward = Normalise({outward.x, outward.y * 0.6f, outward.z});
		const float depth = Next(r), scale = Next(r);
		// The factor stays below 1 so that the sum cannot cancel out to zero.
		Vec3 normal = Normalise(outward + RandDir(r) * 0.9f);
		normal = Normalise(Engine::Lerp(normal, Up, cluster.flat));

		Vec3 along = Normalise(outward + Up * 0.6f); // the way it grows, laid into the card
		// Takes out the part along the normal, which leaves the growing direction within the
		// card's plane. If next to nothing remains, the two were parallel and some other direction
		// in the plane has to do.
		along -= normal * glm::dot(along, normal);
		if (glm::dot(along, along) < 1e-4f) along = glm::cross(normal, Engine::Right);
		along = Normalise(along);
		const Vec3 across = Normalise(glm::cross(along, normal));

		const float half = (scale * 0.5f + 0.75f) * cluster.size;
		const int cell = r.Next(4);
		// The square root pushes the cards outwards, from 0.35 to 1 of the radii: a depth of 0.25
		// gives 0.5 * 0.65 + 0.35 = 0.675.
		const Vec3 p = cluster.centre + cluster.radii * outward * (std::sqrt(depth) * 0.65f + 0.35f);
		Card(b, sub, cell, p, across * half, along * half, cluster.crown, cluster.lift);
		// The second card has the first one's normal as its width, so it stands at right angles to
		// it along the same middle line, with the next picture.
		Card(b, sub, (cell + 1) % 4, p, normal * half, along * half, cluster.crown, cluster.lift);
	}
}

} // namespace

MeshPtr BushMesh(bool far) {
	constexpr Vec3 Crown{0, -0.45f, 0};
	static constexpr Cluster Near[] = {{{0, -0.12f, 0}, {0.95f, 0.45f, 0.95f}, 7, 0.48f, Crown},
									   {{0.12f, 0.22f, -0.08f}, {0.75f, 0.38f, 0.75f}, 6, 0.42f, Crown},
									   {{-0.18f, 0.5f, 0.12f}, {0.45f, 0.28f, 0.45f}, 4, 0.36f, Crown}};
	static constexpr Cluster Far{{0, 0.05f, 0}, {0.85f, 0.5f, 0.85f}, 5, 0.62f, Crown};
	Random random(far ? 31 : 13);
	MeshBuilder b(1);
	// Near, 7 + 6 + 4 pairs make 34 cards or 68 triangles; far, 5 pairs make 20 triangles.
	for (const Cluster& cluster : far ? std::span(&Far, 1) : std::span(Near)) Fronds(b, 0, cluster, random);
	return b.ToMesh(far ? "Cespuglio_lontano" : "Cespuglio", false);
}

// Trees

MeshPtr PineMesh(int v, bool far) {
	// Near and far share this seed and must draw the same numbers in the same order, or the tree
	// would change its shape when they are exchanged. Nothing drawn from it may therefore depend
	// on far.
	Random random(uint64_t(v + 40));
	const float height = Next(random) * 4 + 10, lean = (Next(random) - 0.5f) * 2.2f,
				wiggle = (Next(random) - 0.5f) * 0.8f;
	MeshBuilder b(2);

	const int pieces = far ? 3 : 6;
	Vec3 top(0);
	// Thicker from afar, or it would be thinner than a pixel and vanish.
	const float foot = far ? 0.36f : 0.24f, thinner = far ? 0.06f : 0.13f; // m
	const auto radius = [&](int piece) { return foot - thinner * float(piece) / float(pieces); };
	for (int i = 1; i <= pieces; ++i) {
		// The bend grows with the square of the height, so the foot stays upright. At the last
		// piece up is 1 however many pieces there are, so both versions carry their crown at the
		// same point.
		const float up = float(i) / float(pieces), bent = lean * up * up;
		const Vec3 end{bent + wiggle * 0.3f * std::sin(3 * up), height * up, 0.3f * bent};
		b.Cylinder(Trunk, top, end, radius(i - 1), radius(i), far ? 5 : 7);
		top = end;
	}

	// The umbrella: one cluster on top, the others around it and lower, on branches.
	const int clusters = random.Next(2) + 2;
	for (int j = 0; j < clusters; ++j) {
		const float angle = float(j) * 2 * Pi / float(clusters) + Next(random) * 1.2f;
		float aside = 0.3f, above = 0.55f, scale = 1.1f;
		if (j > 0) {
			aside = Next(random) * 1.1f + 1.3f;
			above = Next(random) * -0.9f - 0.5f;
			scale = 0.85f;
		}
		const Vec3 centre = top + Vec3{lean * 0.25f + std::cos(angle) * aside, above, std::sin(angle) * aside};
		const float wide = Next(random) + 2.3f, high = Next(random) * 0.25f + 0.55f, deep = Next(random) + 2.3f;
		// Drawn even where no branch is built, to keep the sequence the same for both versions.
		const float fork = Next(random) * 0.12f + 0.82f; // of the way up
		if (j > 0 && !far) b.Cylinder(Trunk, top * fork, centre - Vec3{0, 0.3f, 0}, 0.08f, 0.045f, 4);
		// Foliage has its own generator, so its number of pairs does not disturb the draws above.
		// The 4 far pairs sit where the first 4 of the 9 near ones do, only with larger cards.
		Random leaves(uint64_t(v * 10 + 1000 + j));
		Fronds(b, Leaf,
			   {centre, Vec3{wide, high, deep} * scale, far ? 4 : 9, far ? 1.25f : 0.95f, centre - Vec3{0, 2.2f, 0},
				0.55f, 0.5f},
			   leaves);
	}
	return b.ToMesh(MeshName("Pino", "lontano", v, far), false);
}

MeshPtr CypressMesh(int v, bool far) {
	constexpr float Foot = 0.9f; // m, where the foliage begins
	Random random(uint64_t(v * 11 + 600));
	const int layers = far ? 4 : 6, cards = far ? 2 : 3;
	// half is nearly the full spacing of the layers, so each card reaches well into its
	// neighbours: 8 m in 6 layers gives a spacing of 1.33 and a half of 1.31.
	const float height = float(v) * 1.4f + 8, girth = float(v) * 0.1f + 0.85f, half = height / float(layers) * 0.98f;
	MeshBuilder b(2);
	b.Cylinder(Trunk, Vec3(0), {0, 1.1f, 0}, 0.15f, 0.12f, layers);
	for (int i = 0; i < layers; ++i) {
		const float t = (float(i) + 0.5f) / float(layers);
		// Widest at t = 0.36, where the sine is 1, and narrowing towards the 0.12 at the tip. As t
		// stays below 1, the sine stays positive, which pow needs with a broken exponent.
		const float radius = girth * std::pow(std::sin((t * 0.78f + 0.22f) * Pi), 0.8f) + 0.12f;
		const float y = height * t + Foot, turn = Next(random) * Pi;
		for (int k = 0; k < cards; ++k) {
			// A card reaches to both sides of the trunk, so half a turn is enough to share out:
			// three cards stand 60 degrees apart.
			const float angle = turn + float(k) * Pi / float(cards);
			const float x = (Next(random) - 0.5f) * 0.08f, z = (Next(random) - 0.5f) * 0.08f;
			const Vec3 across = Vec3{std::cos(angle), 0, std::sin(angle)} * radius * 1.15f;
			Card(b, Leaf, random.Next(4), {x, y, z}, across, {0, half, 0}, {0, y - 0.4f * half, 0}, 0.2f);
		}
	}
	return b.ToMesh(MeshName("Cipresso", "lontano", v, far), false);
}

MeshPtr OliveMesh(int v, bool far) {
	constexpr Vec3 Knee{0.3f, 1.2f, -0.2f}, Fork{-0.2f, 2.2f, 0.2f};
	Random random(uint64_t(v + 70));
	MeshBuilder b(2);
	// It bends so sharply that its pieces must run on into each other, or there would be a notch.
	constexpr float Overlap = 0.11f; // m
	b.Cylinder(Trunk, Vec3(0), Knee + Normalise(Knee) * Overlap, 0.32f, 0.24f, far ? 5 : 7);
	b.Cylinder(Trunk, Knee - Normalise(Fork - Knee) * Overlap, Fork, 0.24f, 0.16f, far ? 5 : 7);
	for (int i = 0; i < 4; ++i) {
		const float angle = float(i) * Pi / 2 + Next(random), rise = Next(random) * 0.5f + 0.4f;
		const Vec3 end = Fork + Vec3{std::cos(angle), rise, std::sin(angle)} * 1.1f;
		if (!far) b.Cylinder(Trunk, Fork, end, 0.1f, 0.05f, 4);
		Random leaves(uint64_t(v * 5 + i + 700));
		// All four clusters name the same crown point, half a metre below the fork, so they are
		// shaded as one crown and not as four balls.
		Fronds(b, Leaf, {end, {1.3f, 0.85f, 1.3f}, far ? 2 : 6, far ? 0.9f : 0.6f, {-0.2f, 1.7f, 0.2f}}, leaves);
	}
	return b.ToMesh(MeshName("Olivo", "lontano", v, far), false);
}

// Without a far version

MeshPtr Agave() {
	return Cached("agave", [] {
		constexpr int Blades = 14;
		MeshBuilder b(1);
		for (int i = 0; i < Blades; ++i) {
			const float angle = float(i) * 2 * Pi / Blades + (i % 2 ? 0.2f : 0);
			const Vec3 outward{std::cos(angle), 0, std::sin(angle)};
			const Vec3 side = 0.09f * Vec3{std::sin(angle), 0, -std::cos(angle)}; // half its width
			const Vec3 tip = outward * (float(i % 4) * 0.12f + 0.8f) + Up * (float(i % 3) * 0.25f + 0.6f);
			// Must lean to the blade's upper side, or Tri would wind it the other way. The test
			// comes to reach minus half the rise; the steepest blade, i = 8, has 0.8 - 0.55 =
			// 0.25.
			const Vec3 facing = Up + outward * 0.5f;
			b.Quad(0, -side, side, tip + 0.1f * side, tip - 0.1f * side, facing);
			// The underside has vertices of its own, because one vertex cannot hold two opposite
			// normals.
			b.Quad(0, side, -side, tip - 0.1f * side, tip + 0.1f * side, -facing);
		}
		return b.ToMesh("Agave", false);
	});
}

MeshPtr Palm() {
	return Cached("palma", [] {
		constexpr int Pieces = 6, Leaves = 9;
		MeshBuilder b(2);
		Vec3 top(0);
		for (int i = 1; i <= Pieces; ++i) {
			const float up = float(i) / Pieces;
			const Vec3 end{0.6f * std::sin(1.3f * up), 7.5f * up, 0};
			// Each piece starts with the radius at which the last one ended: 0.20 to 0.18, then
			// 0.18 to 0.16, down to 0.08.
			b.Cylinder(Trunk, top, end, 0.22f - 0.02f * float(i), 0.2f - 0.02f * float(i), 7);
			top = end;
		}
		for (int j = 0; j < Leaves; ++j) {
			const float angle = float(j) * 2 * Pi / Leaves;
			const Vec3 outward{std::cos(angle), 0, std::sin(angle)};
			const Vec3 side = 0.35f * Vec3{std::sin(angle), 0, -std::cos(angle)};
			// A leaf rises 0.35 m to its middle and then droops to 0.9 m below the top of the
			// trunk. Two quads form its upper side and two its underside.
			const Vec3 middle = top + 1.6f * outward + 0.35f * Up, tip = top + 3.f * outward - 0.9f * Up;
			b.Quad(Leaf, top - 0.3f * side, top + 0.3f * side, middle + side, middle - side, Up);
			b.Quad(Leaf, middle - side, middle + side, tip + 0.2f * side, tip - 0.2f * side, Up + 0.4f * outward);
			b.Quad(Leaf, top + 0.3f * side, top - 0.3f * side, middle - side, middle + side, -Up);
			b.Quad(Leaf, middle + side, middle - side, tip - 0.2f * side, tip + 0.2f * side, -Up);
		}
		return b.ToMesh("Palma", false);
	});
}

} // namespace Torvella::AllodolaSim::CoastKit

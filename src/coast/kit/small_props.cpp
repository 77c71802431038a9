/*
 * Models small props in code, from rocks and a pergola to a parasol and a boat. The functions that
 * return a mesh hand a key and a lambda to Cached; the lambda fills a MeshBuilder and turns it
 * into a named mesh. Shape calls name the submesh they add to, so materials have to be given in
 * that same order. Blob differs: it adds a lumpy ball to a builder that its caller owns, as Rock3D
 * does.
 */
#include "coast/kit/coast_kit.h"
#include "engine/core/random.h"

namespace Torvella::AllodolaSim::CoastKit {

using Engine::Pi;

// Lays rings + 1 circles of seg + 1 vertices from top to bottom, which JoinRings then connects
// from index `first`. The last vertex of a circle repeats the first one's place with another
// texture coordinate, so the texture closes without a smear. The same seed gives the same phases
// and so the same shape.
void Blob(MeshBuilder& b, int sub, Vec3 c, Vec3 rad, int seed, int seg, int rings, float rough) {
	Engine::Random random{uint64_t(seed)};
	float phases[4]; // of the waves that lie over the ball
	for (float& phase : phases) phase = float(random.NextDouble()) * 6.28f;
	const auto [w0, a, c2, b5] = phases;
	const int first = b.Count();
	for (int i = 0; i <= rings; ++i)
		for (int j = 0; j <= seg; ++j) {
			const float down = float(i) * Pi / float(rings), around = float(j) * 2 * Pi / float(seg);
			// `around` is multiplied by whole numbers in these waves, so they agree at 0 and 2π
			// and the seam stays shut.
			const float large = std::sin(a + 2 * down) * std::sin(w0 + 3 * around);
			const float middling = std::sin(c2 + 3 * down + 5 * around), small = std::sin(b5 + 5 * down + 8 * around);
			const float wide = std::sin(down); // the poles stay where they are
			// The three weights add up to 1, so the factor stays within 1 ± rough / 2: for a
			// roughness of 0.45, between 0.775 and 1.225.
			const float k = 1 + rough / 2 * wide * (0.55f * large + 0.3f * middling + 0.15f * small);
			const Vec3 outward{wide * std::cos(around) * k, std::cos(down) * k, wide * std::sin(around) * k};
			b.V(c + rad * outward, {3 * float(j) / float(seg), 2 * float(i) / float(rings)});
		}
	b.JoinRings(sub, first, c, seg, rings);
}

MeshPtr Rock3D(int v) {
	// The key has to contain v, because the seed and with it the shape depend on v.
	return Cached("masso" + std::to_string(v), [v] {
		MeshBuilder b(1);
		Blob(b, 0, Vec3(0), {1, 0.7f, 1.1f}, v + 900, 9, 6, 0.45f);
		return b.ToMesh("Masso_" + std::to_string(v));
	});
}

MeshPtr Pergola() {
	return Cached("pergolato", [] {
		MeshBuilder b(2);
		for (const float x : {-1.9f, 1.9f})
			for (const float z : {-1.9f, 1.9f}) b.Box(0, {x - 0.05f, 0, z - 0.05f}, {x + 0.05f, 2.3f, z + 0.05f});
		for (const float z : {-1.9f, 1.9f}) b.Box(0, {-2, 2.25f, z - 0.05f}, {2, 2.32f, z + 0.05f});
		b.Box(1, {-2.05f, 2.32f, -2.05f}, {2.05f, 2.75f, 2.05f}, 2);
		return b.ToMesh("Pergolato_limoni");
	});
}

MeshPtr GuardrailPost() {
	return Cached("palo_guardrail", [] {
		MeshBuilder b(1);
		b.Box(0, {-0.05f, -0.4f, -0.03f}, {0.05f, 0.75f, 0.03f}); // 0.4 m in the ground
		return b.ToMesh("Palo_guardrail");
	});
}

MeshPtr TunnelLamp() {
	return Cached("lampada", [] {
		MeshBuilder b(1);
		b.Box(0, {-0.35f, -0.08f, -0.08f}, {0.35f, 0.08f, 0.08f});
		return b.ToMesh("Lampada_galleria", false);
	});
}

MeshPtr Baluster() {
	return Cached("balaustra", [] {
		MeshBuilder b(1);
		b.Cylinder(0, {0, 0, 0}, {0, 0.25f, 0}, 0.07f, 0.11f);
		b.Cylinder(0, {0, 0.25f, 0}, {0, 0.55f, 0}, 0.11f, 0.06f);
		b.Cylinder(0, {0, 0.55f, 0}, {0, 0.85f, 0}, 0.06f, 0.08f);
		return b.ToMesh("Colonnina", false);
	});
}

MeshPtr MajolicaDome() {
	return Cached("cupola_maiolica", [] {
		MeshBuilder b(1);
		b.Dome(0, Vec3(0), 1, 20, 10);
		// Its foot is sunk: 0.13 from the axis a dome of radius 1 is still about 0.99 high, so a
		// start at 0.97 leaves no gap.
		b.Cylinder(0, {0, 0.97f, 0}, {0, 1.22f, 0}, 0.13f, 0.11f, 10, true); // the lantern
		return b.ToMesh("Cupola_maiolicata");
	});
}

MeshPtr Umbrella() {
	return Cached("ombrellone", [] {
		MeshBuilder b(2);
		b.Cylinder(0, Vec3(0), {0, 2.35f, 0}, 0.025f, 0.025f, 6);
		const auto rim = [](int i) {
			const float angle = float(i) * Pi / 4;
			return Vec3{1.1f * std::cos(angle), 2, 1.1f * std::sin(angle)};
		};
		const auto sector = [&](int i, float lowered, Vec3 facing) {
			const Vec3 down{0, lowered, 0};
			const int apex = b.V(Vec3{0, 2.45f, 0} - down, {0.5f, 1});
			const int left = b.V(rim(i) - down, {0, 0}), right = b.V(rim(i + 1) - down, {1, 0});
			b.Tri(1, apex, left, right, facing);
		};
		for (int i = 0; i < 8; ++i) {
			const Vec3 middle = (rim(i) + rim(i + 1)) / 2.f;
			sector(i, 0, {middle.x, 2.8f, middle.z});
			// A second skin 2 cm lower that faces down, so that the canopy can be seen from below
			// too.
			sector(i, 0.02f, -Engine::Up);
		}
		return b.ToMesh("Ombrellone", false);
	});
}

MeshPtr Gozzo() {
	return Cached("gozzo", [] {
		enum Slot { Hull, Band, Deck };
		enum Line { PortGunwale, PortBilge, Keel, StarboardBilge, StarboardGunwale, Lines };
		constexpr int Sections = 12;
		MeshBuilder b(3);
		for (int k = 0; k <= Sections; ++k) {
			const float t = float(k) / Sections, x = (t - 0.5f) * 6;
			// The sine is cut 4 % short at both ends. That keeps the base of the power positive
			// and leaves the ends some width: half the beam is about 0.30 m at t = 0 and 1.05 m
			// amidships.
			const float beam = 1.05f * std::pow(std::sin((t * 0.92f + 0.04f) * Pi), 0.6f); // half of it
			const float end = 2 * std::abs(t - 0.5f), sheer = 0.9f + 0.25f * end * end;
			// These five calls must keep the order of Line and be the first vertices in the
			// builder, since the strips below address a corner as section * Lines + line.
			b.V({x, sheer, -beam}, {6 * t, 0});
			b.V({x, 0.45f * sheer, -0.95f * beam}, {6 * t, 0.5f});
			b.V({x, 0, 0}, {6 * t, 1});
			b.V({x, 0.45f * sheer, 0.95f * beam}, {6 * t, 0.5f});
			b.V({x, sheer, beam}, {6 * t, 0});
		}
		static constexpr struct {
			Line from, to;
			Slot slot;
			Vec3 facing;
		} Strips[] = {{PortGunwale, PortBilge, Band, {0, 0.2f, -1}},
					  {PortBilge, Keel, Hull, {0, -1, -1}},
					  {Keel, StarboardBilge, Hull, {0, -1, 1}},
					  {StarboardBilge, StarboardGunwale, Band, {0, 0.2f, 1}},
					  {PortGunwale, StarboardGunwale, Deck, {0, 1, 0}}};
		for (int k = 0; k < Sections; ++k)
			for (const auto& strip : Strips) {
				const int here = k * Lines, next = here + Lines;
				b.Quad(strip.slot, here + strip.from, next + strip.from, next + strip.to, here + strip.to,
					   strip.facing);
			}
		for (const int end : {0, Sections}) { // bow and stern are cut off flat
			const int first = b.Count();
			// Copies of the end section's corners, so that the flat end shares no vertices with
			// the sides. Three triangles fan out from the first copy.
			for (int line = 0; line < Lines; ++line) b.V(b.v[size_t(end * Lines + line)], {0, 0});
			for (int line = 1; line + 1 < Lines; ++line)
				b.Tri(Band, first, first + line, first + line + 1, Engine::Right * (end ? 1.f : -1.f));
		}
		return b.ToMesh("Gozzo");
	});
}

} // namespace Torvella::AllodolaSim::CoastKit

#include "patina.h"

#include "engine/rays/triangle_tree.h"

namespace Torvella::Models {

using Engine::Colour;
using Engine::Mesh;
using Engine::Pi;
using Engine::SmoothStep;

namespace {

/// How open a place is, 0..1: to the light (x), and to a rag (y), which only what is near keeps away.
using Openness = glm::dvec2;

/// Numbers 0..1 that spread evenly however many are taken (the R sequence of two dimensions).
Vec2 Spread(size_t index) { return Vec2(glm::fract(0.5 + double(index) * glm::dvec2{0.7548776662, 0.5698402910})); }

class Sky {
public:
	static constexpr int Rays = 8; // of one look

	explicit Sky(const Mesh& mesh) : tree(mesh) {
		const float size = glm::length(mesh.bounds.Size());
		reach = std::min(0.035f, 0.5f * size);
		ragReach = std::min(0.012f, 0.1f * size);
	}

	/// Nothing from inside another body: nobody sees what lies there.
	std::optional<Openness> Look(Vec3 from, Vec3 normal, Vec2 shift) const {
		constexpr float Lift = 5e-5f, GoldenAngle = 2.399963f; // m; radians
		const Vec3 side = glm::normalize(glm::cross(normal, std::abs(normal.y) < 0.9f ? Engine::Up : Engine::Right));
		const Vec3 other = glm::cross(normal, side);
		Openness open(0);
		int inside = 0;
		for (int ray = 0; ray < Rays; ++ray) {
			// Evenly over the half sphere, denser towards its top.
			const float low = (float(ray) + shift.x) / Rays, turn = float(ray) * GoldenAngle + 2 * Pi * shift.y;
			const Vec3 way =
				(side * std::cos(turn) + other * std::sin(turn)) * std::sqrt(low) + normal * std::sqrt(1 - low);
			float distance = reach;
			Vec3 struck;
			inside += tree.Hit({from + normal * Lift, way}, distance, struck) && glm::dot(way, struck) > 0;
			open += Openness{distance / reach, std::min(distance / ragReach, 1.f)};
		}
		return inside < Rays / 2 ? std::optional(open / double(Rays)) : std::nullopt;
	}

private:
	Engine::TriangleTree tree;
	float reach, ragReach; // m
};

/// Values at the spots that come nearest to what was seen all over their triangles, and change little within a blurring
/// length: least squares with a penalty on the gradient. Spots across a sliver so get one value, and no wedge shows.
class EvenFit {
public:
	EvenFit(size_t spots, double blurLength) : stiffness(blurLength * blurLength), weights(spots), sums(spots) {}

	void Add(uint32_t spot, double area, Openness seen) { weights[spot] += area, sums[spot] += seen * area; }
	/// Two spots of a triangle, and the cotangent of the angle that faces them.
	void Tie(uint32_t a, uint32_t b, double cotangent) {
		constexpr double Stiffest = 200;
		if (cotangent > 0) ties.push_back({a, b, stiffness * std::min(cotangent, Stiffest) / 2});
	}

	/// By conjugate gradients, scaled by the diagonal.
	std::vector<Openness> Solved() {
		constexpr int Rounds = 60;
		constexpr double Faint = 1e-4, Tiny = 1e-60;
		constexpr Openness Unseen{0.7};
		const size_t count = weights.size();
		std::vector<Openness> values(count), rest(count), way(count);
		for (uint32_t i = 0; i < count; ++i) Add(i, Faint * stiffness, Unseen), values[i] = sums[i] / weights[i];
		std::vector<double> diagonal = weights;
		for (const Bond& tie : ties) diagonal[tie.a] += tie.strength, diagonal[tie.b] += tie.strength;
		std::vector<Openness> pull = Pull(values);
		for (size_t i = 0; i < count; ++i) rest[i] = sums[i] - pull[i];
		Openness before(1);
		for (int round = 0; round < Rounds; ++round) {
			Openness left(Tiny), curvature(Tiny);
			for (size_t i = 0; i < count; ++i) left += rest[i] * rest[i] / diagonal[i];
			for (size_t i = 0; i < count; ++i) way[i] = rest[i] / diagonal[i] + way[i] * (left / before);
			pull = Pull(way);
			for (size_t i = 0; i < count; ++i) curvature += way[i] * pull[i];
			const Openness step = left / curvature;
			for (size_t i = 0; i < count; ++i) values[i] += step * way[i], rest[i] -= step * pull[i];
			before = left;
		}
		return values;
	}

private:
	struct Bond {
		uint32_t a, b;
		double strength;
	};
	std::vector<Openness> Pull(const std::vector<Openness>& values) const {
		std::vector<Openness> pull(values.size());
		for (size_t i = 0; i < values.size(); ++i) pull[i] = weights[i] * values[i];
		for (const Bond& tie : ties) {
			const Openness force = tie.strength * (values[tie.a] - values[tie.b]);
			pull[tie.a] += force, pull[tie.b] -= force;
		}
		return pull;
	}

	double stiffness;
	std::vector<double> weights;
	std::vector<Openness> sums;
	std::vector<Bond> ties;
};

/// By spot. Every triangle is looked from once, the large ones more often.
std::vector<Openness> OpennessOf(const Mesh& mesh, const Surfacing& surfacing) {
	constexpr float Blur = 0.009f;                   // of the part's size
	constexpr size_t LooksByArea = 2, Fewest = 3000; // for each triangle; in all
	const std::vector<uint32_t>& corners = surfacing.corners;
	const auto doubleArea = [&](size_t first) {
		const Vec3 a = mesh.vertices[corners[first]];
		return glm::length(glm::cross(mesh.vertices[corners[first + 1]] - a, mesh.vertices[corners[first + 2]] - a));
	};
	float whole = 0;
	for (size_t first = 0; first < corners.size(); first += 3) whole += doubleArea(first);
	const float density = float(std::max(LooksByArea * corners.size() / 3, Fewest)) / whole;

	const Sky sky(mesh);
	EvenFit fit(mesh.vertices.size(), Blur * glm::length(mesh.bounds.Size()));
	size_t looked = 0;
	for (size_t first = 0; first < corners.size(); first += 3) {
		const float area = doubleArea(first);
		if (area < 1e-13f) continue;
		glm::mat3 places, normals;
		uint32_t spots[3];
		for (int k = 0; k < 3; ++k) {
			const uint32_t vertex = corners[first + size_t(k)];
			places[k] = mesh.vertices[vertex], normals[k] = mesh.normals[vertex];
			spots[k] = surfacing.vertices[vertex].spot;
		}
		for (int k = 0; k < 3; ++k) {
			const int a = (k + 1) % 3, b = (k + 2) % 3;
			fit.Tie(spots[a], spots[b], glm::dot(places[a] - places[k], places[b] - places[k]) / area);
		}
		const int looks = 1 + int(density * area);
		for (int look = 0; look < looks; ++look) {
			const float out = std::sqrt((float(look) + 0.5f) / float(looks)),
						across = glm::fract(0.5f + 0.618034f * float(look));
			const Vec3 share{1 - out, out * across, out * (1 - across)};
			if (const auto seen = sky.Look(places * share, Engine::Normalise(normals * share), Spread(looked++)))
				for (int k = 0; k < 3; ++k) fit.Add(spots[k], share[k] * area / float(2 * looks), *seen);
		}
	}
	return fit.Solved();
}

/// A material where hands and rags reach it, and where they don't; how much its tone wanders, 0..1.
struct Ageing {
	Vec3 wiped, corners;
	float wander;
};
Ageing AgeingOf(PbrKind kind) {
	switch (kind) {
	case PbrKind::AluCast: // its skin has oxidised, and holds oil
		return {{0.86f, 0.86f, 0.855f}, {0.57f, 0.545f, 0.5f}, 0.13f};
	case PbrKind::CastIron: // a breath of rust
		return {{1, 1, 1}, {0.92f, 0.87f, 0.82f}, 0.12f};
	case PbrKind::RubberNBR:
	case PbrKind::PlasticBlack:
	case PbrKind::SteelBlack:
		return {{1, 1, 1}, {0.9f, 0.88f, 0.85f}, 0.08f};
	default: // cut or plated metal: bright, with a film of oil
		return {{1, 1, 1}, {0.8f, 0.76f, 0.68f}, 0.06f};
	}
}

} // namespace

float Clouds(Vec3 at, float sizeMm) {
	// Waves that bend one another never repeat within a part.
	const Vec3 p = at * (Pi / sizeMm);
	const Vec3 bent = p + 1.3f * glm::sin(0.73f * Vec3{p.y + p.z, p.z - p.x, p.x - p.y} + Vec3{1, 2, 4});
	return 0.5f + (std::sin(bent.x) + std::sin(1.13f * bent.y) + std::sin(0.87f * bent.z)) / 6;
}

void AddPatina(Mesh& mesh, const Surfacing& surfacing, Stain stain) {
	// What hides the sky is lit too and passes light on: hollows in metal are not black.
	constexpr float PassedOn = 0.4f, Darkest = 0.2f;
	const std::vector<Openness> openness = OpennessOf(mesh, surfacing);
	const float cloudMm = 130 * glm::length(mesh.bounds.Size());
	for (size_t i = 0; i < mesh.vertices.size(); ++i) {
		const auto [spot, kind] = surfacing.vertices[i];
		const Vec3 at = mesh.vertices[i] * 1000.f;
		const Vec2 open = glm::clamp(Vec2(openness[spot]), 0.f, 1.f);
		const Ageing ageing = AgeingOf(kind);
		const float cloud = SmoothStep(0, 1, Clouds(at, cloudMm));
		const float dirt = SmoothStep(0, 1, (1 - open.y) * Engine::Lerp(1.3f, 2.3f, cloud));
		Vec3 tone = glm::mix(ageing.wiped, ageing.corners, dirt) * (1 - ageing.wander * cloud);
		if (stain) tone *= stain(at, mesh.normals[i], kind);
		Colour& colour = mesh.colours[i];
		colour = {colour.r * tone.r, colour.g * tone.g, colour.b * tone.b,
				  colour.a * std::max(open.x / (1 - PassedOn * (1 - open.x)), Darkest)};
	}
}

} // namespace Torvella::Models

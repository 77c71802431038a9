#include "finish.h"

#include <numeric>

#include "patina.h"
#include "relaying.h"
#include "thinning.h"

namespace Torvella::Models {

namespace {

PbrKind KindOf(const Solid::Face& face, const FinishOptions& options) {
	return face.kind < 0 ? options.kind : PbrKind(face.kind);
}

/// Around every point the faces form fans, parted by sharp edges. Each fan draws back from its sharp edges by the
/// bevel's width; strips along the edges and caps on the corners close the gap. Their light runs from one fan's normal
/// to the other's, so that they look round.
class Bevel {
public:
	Bevel(const Solid& solid, const FinishOptions& options) : solid(solid), options(options) {
		FindEdges();
		JoinFans();
		FindRoom();
		EvenOut();
		DrawBack();
	}

	struct Vertex {
		Vec3 position, normal;
	};
	std::vector<Vertex> fans;
	std::vector<uint32_t> fanOf; // by corner: face × 3 + its number

	/// Does the surface go on smoothly over the side that begins at a corner? And the same side as the next face has
	/// it.
	bool GoesOn(size_t corner) const { return !sides[corner].sharp && sides[corner].twin != ~size_t(0); }
	size_t Across(size_t corner) const { return sides[corner].twin; }

	struct Strip {
		size_t corners[3]; // each stands for its fan
		int kind;
	};
	std::vector<Strip> strips;

private:
	struct Side {
		size_t corner; // where the edge begins
		bool sharp = false;
		size_t twin = ~size_t(0);
	};
	static size_t Next(size_t corner) { return corner % 3 == 2 ? corner - 2 : corner + 1; }
	uint32_t PointOf(size_t corner) const { return solid.faces[corner / 3].points[corner % 3]; }
	Vec3 NormalOf(size_t corner) const { return solid.faces[corner / 3].normals[corner % 3]; }
	Vec3 Position(size_t corner) const { return Vec3(solid.points[PointOf(corner)]); }

	/// Do both faces at a side consist of the part's main material?
	bool IsRaw(const Side& side) const {
		const auto raw = [&](size_t corner) { return KindOf(solid.faces[corner / 3], options) == options.kind; };
		return raw(side.corner) && raw(side.twin);
	}

	void FindEdges() {
		std::unordered_map<uint64_t, size_t> byPoints;
		sides.resize(solid.faces.size() * 3);
		const auto key = [](uint32_t a, uint32_t b) { return uint64_t(a) << 32 | b; };
		for (size_t i = 0; i < sides.size(); ++i) byPoints[key(PointOf(i), PointOf(Next(i)))] = i;
		for (size_t i = 0; i < sides.size(); ++i) {
			sides[i].corner = i;
			const auto twin = byPoints.find(key(PointOf(Next(i)), PointOf(i)));
			if (twin == byPoints.end()) continue;
			const size_t other = sides[i].twin = twin->second;
			sides[i].sharp = glm::dot(NormalOf(i), NormalOf(Next(other))) < SharpCosine ||
							 glm::dot(NormalOf(Next(i)), NormalOf(other)) < SharpCosine;
		}
	}

	size_t Root(size_t corner) {
		while (parents[corner] != corner) corner = parents[corner] = parents[parents[corner]];
		return corner;
	}
	void JoinFans() {
		parents.resize(sides.size());
		std::iota(parents.begin(), parents.end(), size_t(0));
		for (size_t i = 0; i < sides.size(); ++i) {
			if (sides[i].sharp || sides[i].twin == ~size_t(0)) continue;
			parents[Root(i)] = Root(Next(sides[i].twin));
			parents[Root(Next(i))] = Root(sides[i].twin);
		}
		fanOf.assign(sides.size(), ~0u);
		std::unordered_map<size_t, uint32_t> numbers;
		for (size_t i = 0; i < sides.size(); ++i) {
			const auto [known, fresh] = numbers.try_emplace(Root(i), uint32_t(fans.size()));
			if (fresh) fans.push_back({Position(i), Vec3(0)});
			fanOf[i] = known->second;
			fans[known->second].normal += NormalOf(i);
		}
		for (Vertex& fan : fans) fan.normal = Engine::Normalise(fan.normal);
	}

	/// Narrow faces between sharp edges leave less room.
	void FindRoom() {
		room.assign(solid.points.size(), std::max(options.bevelMm, options.castEdgeMm));
		std::vector<bool> onEdge(solid.points.size());
		for (const Side& side : sides)
			for (const uint32_t point : {PointOf(side.corner), PointOf(Next(side.corner))}) {
				if (side.sharp) onEdge[point] = true;
				if (side.sharp && !IsRaw(side)) room[point] = options.bevelMm;
			}
		const auto limit = [&](size_t corner, float mm) {
			room[PointOf(corner)] = std::min(room[PointOf(corner)], 0.3f * mm);
		};
		for (size_t first = 0; first < sides.size(); first += 3) {
			const int sharp = sides[first].sharp + sides[first + 1].sharp + sides[first + 2].sharp;
			const float doubleArea =
				glm::length(glm::cross(Position(first + 1) - Position(first), Position(first + 2) - Position(first)));
			for (size_t i = first; i < first + 3; ++i) {
				const size_t next = Next(i), last = Next(next);
				if (!sides[i].sharp) continue;
				const Vec3 along = Position(next) - Position(i);
				const float height = doubleArea / std::max(glm::length(along), 1e-6f);
				if (!onEdge[PointOf(last)]) continue;
				if (sharp == 1) {
					for (const size_t corner : {i, next, last}) limit(corner, height);
				} else if (sides[next].sharp) {
					// A real corner, not two pieces of one curve.
					const Vec3 on = Position(last) - Position(next);
					if (glm::dot(Engine::Normalise(along), Engine::Normalise(on)) > 0.8f) continue;
					const float shorter = std::min(glm::length(along), glm::length(on));
					for (const size_t corner : {i, next, last}) limit(corner, shorter);
				}
			}
		}
	}

	/// A bevel grows no faster along its edge than a hair: one width to the eye.
	void EvenOut() {
		const float growth = options.castEdgeMm > 0 ? 0.12f : 0.02f; // mm a mm
		for (bool changed = true; changed;) {
			changed = false;
			for (const Side& side : sides) {
				if (!side.sharp) continue;
				const size_t next = Next(side.corner);
				const float most =
					room[PointOf(next)] + growth * glm::distance(Position(side.corner), Position(next)) + 0.002f;
				if (float& here = room[PointOf(side.corner)]; here > most) here = most, changed = true;
			}
		}
	}

	void DrawBack() {
		constexpr size_t None = ~size_t(0);
		std::vector<size_t> out(fans.size(), None), in(fans.size(), None);
		for (const Side& side : sides) {
			if (!side.sharp) continue;
			out[fanOf[side.corner]] = side.corner;
			in[fanOf[Next(side.corner)]] = side.corner;
		}
		std::vector<size_t> corners(fans.size(), None);
		for (size_t i = 0; i < sides.size(); ++i) corners[fanOf[i]] = i;
		for (size_t fan = 0; fan < fans.size(); ++fan) {
			if (out[fan] == None || in[fan] == None || sides[out[fan]].twin == in[fan]) continue;
			const Vec3 normal = fans[fan].normal, here = fans[fan].position;
			const Vec3 inwardsOut = Engine::Normalise(glm::cross(normal, Position(Next(out[fan])) - here) * 1000.f);
			const Vec3 inwardsIn = Engine::Normalise(glm::cross(normal, here - Position(in[fan])) * 1000.f);
			const float spread = std::max(1 + glm::dot(inwardsOut, inwardsIn), 0.5f);
			fans[fan].position += (inwardsOut + inwardsIn) / spread * room[PointOf(corners[fan])];
		}
		// Strips between a face and its twin, then what is open at the corners.
		std::vector<size_t> next(fans.size(), None); // corner of the following fan round the point
		for (const Side& side : sides) {
			if (!side.sharp) continue;
			const size_t a = side.corner, b = Next(a), twinB = side.twin, twinA = Next(twinB);
			next[fanOf[twinA]] = a;
			if (a > twinB) continue;
			const int kind = std::max(solid.faces[a / 3].kind, solid.faces[twinB / 3].kind);
			AddStrip(b, a, twinA, kind);
			AddStrip(b, twinA, twinB, kind);
		}
		std::vector<bool> closed(fans.size());
		for (size_t fan = 0; fan < fans.size(); ++fan) {
			if (closed[fan] || next[fan] == None) continue;
			std::vector<size_t> round{corners[fan]};
			for (size_t at = next[fan]; at != None && fanOf[at] != fan && round.size() < 32; at = next[fanOf[at]]) {
				closed[fanOf[at]] = true;
				round.push_back(at);
			}
			for (size_t i = 2; i < round.size(); ++i)
				AddStrip(round[0], round[i - 1], round[i], solid.faces[round[0] / 3].kind);
		}
	}
	void AddStrip(size_t a, size_t b, size_t c, int kind) {
		if (fanOf[a] != fanOf[b] && fanOf[b] != fanOf[c] && fanOf[c] != fanOf[a]) strips.push_back({{a, b, c}, kind});
	}

	const Solid& solid;
	const FinishOptions& options;
	std::vector<Side> sides;
	std::vector<size_t> parents;
	std::vector<float> room; // by point, mm
};

/// How often a texture repeats within a tile: the marks of tools and plating are finer than a casting's grain.
int Repeats(PbrKind kind) {
	switch (kind) {
	case PbrKind::AluCast:
	case PbrKind::CastIron:
	case PbrKind::BoreHoned:
	case PbrKind::Gasket:
	case PbrKind::Ceramic:
	case PbrKind::Cork:
	case PbrKind::BrakeLining:
		return 1;
	case PbrKind::SteelZinc:
	case PbrKind::SteelBlack:
	case PbrKind::Nickel:
	case PbrKind::Copper:
		return 10;
	default:
		return 3;
	}
}

/// Small parts are cast, turned and plated more finely than large ones. Printed bands stay where they are.
int Finer(float sizeMm, PbrKind kind) {
	const bool plated = kind == PbrKind::SteelZinc || kind == PbrKind::Nickel || kind == PbrKind::Copper;
	return kind == PbrKind::Ceramic ? 1 : std::clamp(int(std::lround(170 / sizeMm)), 1, plated ? 10 : 4);
}

/// Grooves run one way. Round an axis that is how the lathe leaves them; on other faces, the milling cutter.
bool IsGrooved(PbrKind kind) {
	switch (kind) {
	case PbrKind::AluMachined:
	case PbrKind::IronMachined:
	case PbrKind::PistonCrown:
	case PbrKind::Brass:
	case PbrKind::SteelPolished:
		return true;
	default:
		return false;
	}
}

/// The texture lies on a face as seen along one axis: the nearest, unless its neighbours have agreed on another that
/// will do. That way pieces of texture meet in few places.
std::vector<int> TextureAxes(const Solid& solid, const Bevel& bevel) {
	std::vector<Vec3> normals;
	std::vector<int> axes;
	for (const Solid::Face& face : solid.faces) {
		const Vec3 size = glm::abs(Engine::Normalise(face.normals[0] + face.normals[1] + face.normals[2]));
		normals.push_back(size);
		axes.push_back(size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2);
	}
	for (int round = 0; round < 24; ++round)
		for (size_t i = 0; i < axes.size(); ++i) {
			int votes[3] = {};
			for (size_t corner = i * 3; corner < i * 3 + 3; ++corner)
				if (bevel.GoesOn(corner)) ++votes[axes[bevel.Across(corner) / 3]];
			const auto fits = [&](int axis) {
				return normals[i][axis] > 0.35f ? normals[i][axis] + 0.4f * float(votes[axis]) : 0;
			};
			for (int axis = 0; axis < 3; ++axis)
				if (fits(axis) > fits(axes[i])) axes[i] = axis;
		}
	return axes;
}
Vec2 Projected(Vec3 position, int axis) {
	const Vec3 p = position / TileMm;
	return axis == 0 ? Vec2{p.z, p.y} : axis == 1 ? Vec2{p.x, p.z} : Vec2{p.x, p.y};
}

struct BarePart : FinishedPart {
	Surfacing surfacing;
};

} // namespace

/// Everything but the patina. On a busy part pieces of texture meet without vertices of their own,
/// except at large faces: the grain is lost in a narrow strip there.
static BarePart Bevelled(std::string_view name, const Solid& solid, const FinishOptions& options, bool busy) {
	const Bevel bevel(solid, options);
	const std::vector<int> axes = TextureAxes(solid, bevel);

	BarePart part;
	part.mesh = std::make_shared<Engine::Mesh>(std::string(name));
	Engine::Mesh& mesh = *part.mesh;
	const auto submesh = [&](int kind) -> std::vector<uint32_t>& {
		const PbrKind wanted = kind < 0 ? options.kind : PbrKind(kind);
		const size_t at = size_t(std::find(part.kinds.begin(), part.kinds.end(), wanted) - part.kinds.begin());
		if (at == part.kinds.size()) part.kinds.push_back(wanted), mesh.submeshes.emplace_back();
		return mesh.submeshes[at];
	};
	std::map<std::array<int, 3>, uint32_t> vertices;
	std::unordered_map<uint32_t, uint32_t> spots; // the first vertex of each fan
	std::vector<uint32_t> vertexOf(solid.faces.size() * 3);
	const float size = glm::length(solid.Bounds().Size());
	std::vector<size_t> order(solid.faces.size()); // large faces first: small ones take over what is there
	std::iota(order.begin(), order.end(), size_t(0));
	const auto isLarge = [&](size_t i) {
		const uint32_t* abc = solid.faces[i].points;
		const glm::dvec3 a = solid.points[abc[0]], b = solid.points[abc[1]], c = solid.points[abc[2]];
		return glm::length(glm::cross(b - a, c - a)) > 60; // mm²
	};
	if (busy) std::stable_partition(order.begin(), order.end(), isLarge);
	for (const size_t i : order) {
		const Solid::Face& face = solid.faces[i];
		const PbrKind kind = KindOf(face, options);
		const int repeats = Repeats(kind) * Finer(size, kind);
		for (int k = 0; k < 3; ++k) {
			const size_t corner = i * 3 + size_t(k);
			const uint32_t fan = bevel.fanOf[corner];
			const Bevel::Vertex& vertex = bevel.fans[fan];
			const Vec2 uv = float(repeats) * (face.mapped ? face.uv[k] : Projected(vertex.position, axes[i]));
			std::array key{int(fan), int(std::lround(uv.x * 500)), int(std::lround(uv.y * 500))};
			if (busy && !face.mapped) {
				key = {int(fan), INT_MAX, axes[i]};
				for (int axis = 0; axis < 3 && !vertices.contains(key) && !isLarge(i); ++axis) key[2] = axis;
				if (!vertices.contains(key)) key[2] = axes[i];
			}
			const auto [known, fresh] = vertices.try_emplace(key, uint32_t(mesh.vertices.size()));
			if (fresh) {
				mesh.vertices.push_back(vertex.position * 0.001f);
				mesh.normals.push_back(vertex.normal);
				mesh.uv.push_back(uv);
				const float shade = face.shade[size_t(k)];
				mesh.colours.push_back({shade, shade, shade, 1});
				part.surfacing.vertices.push_back({spots.try_emplace(fan, known->second).first->second, kind});
			}
			vertexOf[corner] = known->second;
		}
		auto& corners = submesh(face.kind);
		corners.insert(corners.end(), &vertexOf[i * 3], &vertexOf[i * 3] + 3);
	}
	for (const Bevel::Strip& strip : bevel.strips)
		for (const size_t corner : strip.corners) submesh(strip.kind).push_back(vertexOf[corner]);
	part.surfacing.corners = std::move(vertexOf);
	mesh.RecalculateBounds();
	return part;
}

/// A turned face's texture runs round its axis, in a wedge for every step. Where nothing shows that it does, flat faces
/// are simpler without: their wedges can be joined.
static Solid WithoutWedges(Solid solid, PbrKind main) {
	for (Solid::Face& face : solid.faces) {
		const PbrKind kind = face.kind < 0 ? main : PbrKind(face.kind);
		const bool flat =
			glm::dot(face.normals[0], face.normals[1]) + glm::dot(face.normals[1], face.normals[2]) > 1.9999f;
		if (!face.mapped || !flat || face.keep || IsGrooved(kind) || kind == PbrKind::Ceramic) continue;
		const auto edge = [&](int a, int b) {
			const double mm = glm::distance(solid.points[face.points[a]], solid.points[face.points[b]]);
			return glm::distance(face.uv[a], face.uv[b]) * TileMm > 0.2 * mm;
		};
		if (edge(0, 1) || edge(1, 2)) face.mapped = false; // else it is meant to be plain
	}
	return solid;
}

/// What a part must give up, step by step: first the seams of its texture, then ever more points.
struct Diet {
	float edgesMm, smoothMm; // by which the surface may stray, on its edges and between them
	size_t enough;           // vertices
};
static std::vector<Diet> DietOf(const FinishOptions& options, float sizeMm, float tolerance) {
	constexpr int Steps = 14;
	constexpr float MostOnEdges = 0.4f, MostOnFaces = 1.2f; // mm
	const float mostWhenAiming = std::min(0.004f * sizeMm, 0.15f);
	// So far nobody sees it, and a little more may go than must: points for the shade are worth more.
	const int unseen = options.shadeMm > 0 ? 7 : 4;
	std::vector<Diet> diet;
	float edges = std::max(tolerance, 0.01f), smooth = 0.045f;
	for (int step = 0; step < Steps; ++step, edges *= 1.3f, smooth *= 1.5f) {
		const size_t most = step < unseen ? MostVertices * 19 / 20 : MostVertices;
		const bool aiming = options.aimVertices > 0 && edges < mostWhenAiming;
		diet.push_back({step ? std::min(edges, MostOnEdges) : 0,
						std::min(smooth, aiming ? mostWhenAiming : MostOnFaces), aiming ? options.aimVertices : most});
	}
	return diet;
}

FinishedPart Finish(std::string_view name, const Solid& raw, const FinishOptions& options) {
	// A small part is looked at from nearer.
	const float size = glm::length(raw.Bounds().Size());
	const float tolerance = options.toleranceMm * std::min(1.f, size / 25);
	const Solid plain = options.aimVertices ? Seamless(raw) : size < 60 ? WithoutWedges(raw, options.kind) : raw;
	const Solid full = WithoutSlivers(Thinned(plain, tolerance));
	Solid solid = full;
	BarePart part = Bevelled(name, solid, options, false);
	bool busy = false;
	for (const Diet& diet : DietOf(options, size, tolerance)) {
		if (part.mesh->vertices.size() <= diet.enough) break;
		if (diet.edgesMm > 0) solid = WithoutSlivers(Thinned(full, diet.edgesMm, diet.smoothMm));
		part = Bevelled(name, solid, options, busy = true);
	}
	if (options.shadeMm > 0) {
		constexpr float Share = 0.8f; // of what is left: some of the new points fall on seams of the texture
		const int spare = int(Share * (float(MostVertices) - float(part.mesh->vertices.size())));
		part = Bevelled(name, WithPointsForShade(solid, options.shadeMm, spare), options, busy);
	}
	AddPatina(*part.mesh, part.surfacing, options.stain);
	return part;
}

} // namespace Torvella::Models

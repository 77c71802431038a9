/*
 * Derives normals, tangents and bounds from a mesh's arrays, joins meshes into one, and keeps
 * their packed copy in GL buffers. The arrays are open to all, so Changed must follow an edit: it
 * raises the version that Card::Of compares before it calls Send. Send writes the full triangles
 * and may order coarser ones, which LevelFor later appends to the same index buffer once they are
 * ready. Whatever touches the card needs a current context.
 */
#include "engine/render/mesh.h"

#include <atomic>

#include "engine/core/log.h"
#include "engine/render/card/mesh_card.h"

namespace Torvella::Engine {

// Counts up before returning, so the first id is 1.
static uint64_t NextMeshId() {
	static std::atomic<uint64_t> last = 0; // meshes may be made on any thread
	return ++last;
}

Mesh::Mesh(std::string name) : name(std::move(name)), id(NextMeshId()) {}
// Stands here because mesh.h only declares Card, and the unique_ptr needs the whole type to delete
// it.
Mesh::~Mesh() = default;

/// Calls `triangle(a, b, c)` for every triangle whose corners exist.
template <class Call>
static void ForEachTriangle(const Mesh& mesh, Call triangle) {
	const size_t count = mesh.vertices.size();
	// Comparing i + 2 with the size, not i with size - 2, keeps an empty list from wrapping
	// around. One or two indices left over at the end are ignored.
	for (const auto& corners : mesh.submeshes)
		for (size_t i = 0; i + 2 < corners.size(); i += 3)
			if (corners[i] < count && corners[i + 1] < count && corners[i + 2] < count)
				triangle(corners[i], corners[i + 1], corners[i + 2]);
}

void Mesh::RecalculateNormals() {
	normals.assign(vertices.size(), Vec3(0));
	ForEachTriangle(*this, [&](uint32_t a, uint32_t b, uint32_t c) {
		const Vec3 ab = vertices[b] - vertices[a], ac = vertices[c] - vertices[a], bc = vertices[c] - vertices[b];
		const Vec3 across = glm::cross(ab, ac);
		const float area = glm::length(across);
		// Triangles without area have no direction and would divide by zero. Written this way
		// round, the test also turns away NaN.
		if (!(area > 0)) return;
		const Vec3 normal = across / area;
		// Weighted by the corner's angle: independent of how a face is cut into triangles.
		const auto corner = [](Vec3 u, Vec3 v) {
			// Rounding can push the cosine slightly past 1, where acos gives NaN; hence the clamp.
			const float lengths = glm::length(u) * glm::length(v);
			return lengths > 0 ? std::acos(std::clamp(glm::dot(u, v) / lengths, -1.f, 1.f)) : 0.f;
		};
		// Both edges must point away from the corner in question, hence the signs. A square's
		// corner gets 90 degrees from one triangle, or 45 + 45 when the diagonal runs through it:
		// the same weight either way.
		normals[a] += normal * corner(ab, ac);
		normals[b] += normal * corner(-ab, bc);
		normals[c] += normal * corner(-ac, -bc);
	});
	for (Vec3& normal : normals) {
		const float length = glm::length(normal);
		normal = length > 0 ? normal / length : Up;
	}
}

void Mesh::RecalculateTangents() {
	tangents.clear();
	// Without matching uv and normals the tangents stay empty, which PackVertices and Combine take
	// as having none. So normals have to be there first.
	if (uv.size() != vertices.size() || normals.size() != vertices.size()) return;
	std::vector<Vec3> along(vertices.size(), Vec3(0)), second(vertices.size(), Vec3(0));
	ForEachTriangle(*this, [&](uint32_t a, uint32_t b, uint32_t c) {
		const Vec3 p = vertices[b] - vertices[a], q = vertices[c] - vertices[a];
		const Vec2 s = uv[b] - uv[a], t = uv[c] - uv[a];
		// Twice the signed area in uv. Solves p = u * s.x + v * s.y and q = u * t.x + v * t.y for
		// the directions in which uv grows. With s = (2, 0) and t = (0, 1) the area is 2, u = p /
		// 2 and v = q.
		const float area = s.x * t.y - t.x * s.y;
		if (area == 0) return;
		const Vec3 u = (p * t.y - q * s.y) / area, v = (q * s.x - p * t.x) / area;
		for (const uint32_t corner : {a, b, c}) along[corner] += u, second[corner] += v;
	});
	tangents.reserve(vertices.size());
	for (size_t i = 0; i < vertices.size(); ++i) {
		const Vec3 n = normals[i];
		// Takes away the part along the normal, so that the tangent lies in the surface.
		Vec3 tangent = along[i] - n * glm::dot(n, along[i]);
		// Vertices with no usable uv still need some tangent across the normal. Near the y axis Up
		// would be almost parallel to it and the cross product would vanish, so Right steps in.
		if (!(glm::length(tangent) > 0)) tangent = glm::cross(std::abs(n.y) < 0.9f ? Up : Right, n);
		// w is -1 where the uv are mirrored: there cross(n, tangent) points against the direction
		// in which v grows.
		tangents.push_back(Vec4(glm::normalize(tangent), glm::dot(glm::cross(n, tangent), second[i]) < 0 ? -1 : 1));
	}
}

void Mesh::RecalculateBounds() {
	// Also gives up bounds set by SetBounds, so later calls of Changed measure the vertices again.
	hasOwnBounds = false;
	bounds = {};
	for (const Vec3& vertex : vertices) bounds.Add(vertex);
}

void Mesh::SetBounds(const Box& own) {
	hasOwnBounds = true;
	bounds = own;
}

void Mesh::Changed() {
	if (!hasOwnBounds) RecalculateBounds();
	++version;
}

size_t Mesh::TriangleCount() const {
	size_t corners = 0;
	for (const auto& submesh : submeshes) corners += submesh.size();
	return corners / 3;
}

MeshPtr Mesh::Copy(std::string newName) const {
	// The copy has its own id and no card yet, so it is sent by itself when first drawn.
	auto copy = std::make_shared<Mesh>(std::move(newName));
	copy->vertices = vertices;
	copy->normals = normals;
	copy->tangents = tangents;
	copy->uv = uv;
	copy->colours = colours;
	copy->submeshes = submeshes;
	copy->bounds = bounds;
	copy->hasOwnBounds = hasOwnBounds;
	return copy;
}

// Combining

/// Appends an array that some pieces have and others lack.
template <class T>
static void AppendOptional(std::vector<T>& to, size_t before, const std::vector<T>& from, size_t count, T missing) {
	// Keeps `to` either empty or as long as the vertices so far. If a piece of 4 vertices lacks uv
	// and the next one of 3 has them, `to` stays empty at first, then is filled up to 4 with
	// `missing` and grows to 7.
	if (from.size() != count && to.empty()) return;
	to.resize(before, missing);
	if (from.size() == count)
		to.insert(to.end(), from.begin(), from.end());
	else
		to.resize(before + count, missing);
}

MeshPtr Mesh::Combine(std::string name, const std::vector<Piece>& pieces, bool merged) {
	auto whole = std::make_shared<Mesh>(std::move(name));
	if (merged) whole->submeshes.emplace_back();
	for (const Piece& piece : pieces) {
		if (!piece.mesh) continue;
		const Mesh& mesh = *piece.mesh;
		const size_t before = whole->vertices.size(), count = mesh.vertices.size();
		const bool mirrored = Mirrors(piece.transform);
		// Normals need the cofactors to stay upright on the surface under uneven scale. Scaling x
		// by 2 turns the direction (1, -1, 0) into (2, -1, 0); the cofactors 1, 2, 2 turn its
		// normal (1, 1, 0) into (1, 2, 0), still at right angles. They need no division, so a
		// flattened piece works too.
		const glm::mat3 turn = glm::mat3(piece.transform);
		// The cofactors; see the surface shader.
		const glm::mat3 normalTurn =
			glm::mat3(glm::cross(turn[1], turn[2]), glm::cross(turn[2], turn[0]), glm::cross(turn[0], turn[1])) *
			(mirrored ? -1.f : 1.f);

		for (const Vec3& vertex : mesh.vertices) whole->vertices.push_back(TransformPoint(piece.transform, vertex));
		AppendOptional(whole->normals, before, mesh.normals, count, Up);
		AppendOptional(whole->tangents, before, mesh.tangents, count, Vec4(0));
		AppendOptional(whole->uv, before, mesh.uv, count, Vec2(0));
		AppendOptional(whole->colours, before, mesh.colours, count, Colour(1, 1, 1));
		for (size_t i = before; i < whole->normals.size(); ++i) {
			const Vec3 normal = normalTurn * whole->normals[i];
			const float length = glm::length(normal);
			whole->normals[i] = length > 0 ? normal / length : Up;
		}
		for (size_t i = before; i < whole->tangents.size(); ++i) {
			// Tangents lie in the surface and follow the plain matrix. Mirroring reverses the side
			// of the second tangent, so w changes sign with it.
			const Vec3 tangent = turn * Vec3(whole->tangents[i]);
			const float length = glm::length(tangent);
			whole->tangents[i] =
				Vec4(length > 0 ? tangent / length : tangent, whole->tangents[i].w * (mirrored ? -1.f : 1.f));
		}
		for (size_t submesh = 0; submesh < mesh.submeshes.size(); ++submesh) {
			if (piece.submesh >= 0 && size_t(piece.submesh) != submesh) continue;
			if (!merged) whole->submeshes.emplace_back();
			std::vector<uint32_t>& corners = whole->submeshes.back();
			const std::vector<uint32_t>& from = mesh.submeshes[submesh];
			// Indices move up by the vertices already there. A mirrored piece has its second and
			// third corners swapped, or its front faces would become back faces.
			for (size_t i = 0; i + 2 < from.size(); i += 3)
				for (const size_t corner : {i, mirrored ? i + 2 : i + 1, mirrored ? i + 1 : i + 2})
					corners.push_back(uint32_t(before) + from[corner]);
		}
	}
	// Only now are all vertices in place for the bounds.
	whole->Changed();
	return whole;
}

// On the card

Mesh::Card::~Card() {
	// Zero means nothing was ever sent. Names from another generation are left alone, since in the
	// present context they could stand for other buffers.
	if (!vertices || generation != Gl::Generation()) return;
	glDeleteBuffers(1, &vertices);
	glDeleteBuffers(1, &indices);
}

// Clamped first, as a larger value would not fit 16 bits. 0.5 becomes 16384, and -1 becomes
// -32767, so both signs reach equally far.
static int16_t Packed(float value) { return int16_t(std::lround(std::clamp(value, -1.f, 1.f) * 32767)); }
static uint8_t PackedByte(float value) { return uint8_t(std::lround(Clamp01(value) * 255)); }

static std::vector<Mesh::Card::Vertex> PackVertices(const Mesh& mesh) {
	const size_t count = mesh.vertices.size();
	// An array of the wrong length counts as absent, which keeps the loop from reading past its
	// end.
	const bool hasNormals = mesh.normals.size() == count, hasTangents = mesh.tangents.size() == count,
			   hasUv = mesh.uv.size() == count, hasColours = mesh.colours.size() == count;
	std::vector<Mesh::Card::Vertex> packed(count);
	for (size_t i = 0; i < count; ++i) {
		Mesh::Card::Vertex& to = packed[i];
		// What stands in for absent arrays: a normal along +y, no tangent, uv 0 and opaque white.
		to = {mesh.vertices[i], {0, 32767, 0, 0}, {0, 0, 0, 0}, Vec2(0), {255, 255, 255, 255}};
		for (int axis = 0; axis < 3 && hasNormals; ++axis) to.normal[axis] = Packed(mesh.normals[i][axis]);
		for (int axis = 0; axis < 4 && hasTangents; ++axis) to.tangent[axis] = Packed(mesh.tangents[i][axis]);
		if (hasUv) to.uv = mesh.uv[i];
		if (hasColours) {
			const Colour& colour = mesh.colours[i];
			const float parts[] = {colour.r, colour.g, colour.b, colour.a};
			std::transform(parts, parts + 4, to.colour, PackedByte);
		}
	}
	return packed;
}

/// Triangles with a corner that does not exist are left out.
static std::vector<uint32_t> SoundCorners(const Mesh& mesh, const std::vector<uint32_t>& corners) {
	std::vector<uint32_t> sound;
	sound.reserve(corners.size());
	for (size_t i = 0; i + 2 < corners.size(); i += 3)
		if (std::max({corners[i], corners[i + 1], corners[i + 2]}) < mesh.vertices.size())
			sound.insert(sound.end(), &corners[i], &corners[i] + 3);
	// A list whose length is no multiple of three is reported here as well.
	if (sound.size() != corners.size()) Log::Error("[Grafica] Mesh '" + mesh.name + "' has triangles without corners");
	return sound;
}

void Mesh::Card::Send(const Mesh& mesh) {
	if (!mesh.card) mesh.card = std::make_unique<Card>();
	Card& card = *mesh.card;
	// New names are made once for each generation; a later version of the mesh refills the same
	// buffers.
	if (card.generation != Gl::Generation()) {
		glGenBuffers(1, &card.vertices);
		glGenBuffers(1, &card.indices);
	}
	card.generation = Gl::Generation();
	card.version = mesh.version;

	const std::vector<Vertex> vertices = PackVertices(mesh);
	std::vector<uint32_t> corners;
	// With 65536 vertices the highest index is 65535, the last that fits 16 bits.
	const bool small = vertices.size() <= 65536;
	card.indexType = small ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT;
	// Level 0 is the full mesh with no error. Coarser levels of an earlier version are dropped
	// here.
	card.levels.assign(1, {0, {}});
	for (const auto& submesh : mesh.submeshes) {
		const std::vector<uint32_t> sound = SoundCorners(mesh, submesh);
		// The start is in bytes and must be taken before this submesh is added: after 300 indices
		// it is 600 with 16 bits, 1200 with 32.
		card.levels[0].submeshes.push_back({uint32_t(corners.size() * (small ? 2 : 4)), GLsizei(sound.size())});
		corners.insert(corners.end(), sound.begin(), sound.end());
	}
	// Through a binding that no vertex array remembers.
	glBindBuffer(GL_COPY_WRITE_BUFFER, card.vertices);
	glBufferData(GL_COPY_WRITE_BUFFER, GLsizeiptr(vertices.size() * sizeof(Vertex)), vertices.data(), GL_STATIC_DRAW);
	glBindBuffer(GL_COPY_WRITE_BUFFER, card.indices);
	// Only sets aside the room; SendCorners fills it in the width chosen above.
	glBufferData(GL_COPY_WRITE_BUFFER, GLsizeiptr(corners.size() * (small ? 2 : 4)), nullptr, GL_STATIC_DRAW);
	card.SendCorners(corners, 0);
	// What is sent again and again would be out of date before its levels are there.
	card.coarser = ++card.timesSent <= 3 ? MeshLevels::Order(mesh) : nullptr;
}

/// Into the buffer bound for copies.
void Mesh::Card::SendCorners(const std::vector<uint32_t>& corners, GLintptr at) const {
	if (indexType == GL_UNSIGNED_SHORT) {
		const std::vector<uint16_t> narrow(corners.begin(), corners.end());
		glBufferSubData(GL_COPY_WRITE_BUFFER, at, GLsizeiptr(narrow.size() * 2), narrow.data());
	} else
		glBufferSubData(GL_COPY_WRITE_BUFFER, at, GLsizeiptr(corners.size() * 4), corners.data());
}

void Mesh::Card::AddCoarser() {
	// Taking the pointer out ensures that the same result is not appended twice.
	const auto made = std::exchange(coarser, nullptr);
	const uint32_t width = indexType == GL_UNSIGNED_SHORT ? 2 : 4;
	uint32_t before = 0;
	// Coarser indices follow those of level 0. If these are 300 of 16 bits, the first coarser
	// range starts at byte 600, and after 150 more indices the next starts at 900.
	for (const Range& range : levels[0].submeshes) before += uint32_t(range.count) * width;
	std::vector<uint32_t> corners;
	for (const MeshLevels::Level& level : made->levels) {
		levels.push_back({level.error, {}});
		for (const auto& submesh : level.submeshes) {
			levels.back().submeshes.push_back({before + uint32_t(corners.size()) * width, GLsizei(submesh.size())});
			corners.insert(corners.end(), submesh.begin(), submesh.end());
		}
	}
	if (corners.empty()) return;
	GLuint longer;
	glGenBuffers(1, &longer);
	// glBufferData would discard the old contents, so a longer buffer is made and the old indices
	// are copied over on the card. The old buffer may go only after that.
	glBindBuffer(GL_COPY_READ_BUFFER, indices);
	glBindBuffer(GL_COPY_WRITE_BUFFER, longer);
	glBufferData(GL_COPY_WRITE_BUFFER, before + GLsizeiptr(corners.size()) * width, nullptr, GL_STATIC_DRAW);
	glCopyBufferSubData(GL_COPY_READ_BUFFER, GL_COPY_WRITE_BUFFER, 0, 0, before);
	SendCorners(corners, before);
	glDeleteBuffers(1, &indices);
	indices = longer;
}

uint32_t Mesh::Card::LevelFor(const Mesh& mesh, float error) {
	// Comes first, as it may create the card or replace its levels. The worker sets `ready` last,
	// so the coarser levels must not be read before it is true.
	Of(mesh);
	if (mesh.card->coarser && mesh.card->coarser->ready) mesh.card->AddCoarser();
	const std::vector<Level>& levels = mesh.card->levels;
	// Errors rise from level to level, so the walk ends at the coarsest one allowed. With errors
	// 0, 0.01, 0.04 and 0.16, a permitted 0.05 gives level 2.
	uint32_t level = 0;
	while (level + 1 < levels.size() && levels[level + 1].error <= error) ++level;
	return level;
}

} // namespace Torvella::Engine

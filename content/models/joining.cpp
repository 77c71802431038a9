// Joining and cutting of bodies, and the filling of flat outlines, on exact geometric predicates.
#include <CGAL/Constrained_Delaunay_triangulation_2.h>
#include <CGAL/Exact_predicates_inexact_constructions_kernel.h>
#include <CGAL/Polygon_mesh_processing/corefinement.h>
#include <CGAL/Polygon_mesh_processing/self_intersections.h>
#include <CGAL/Surface_mesh.h>
#include <CGAL/Triangulation_face_base_with_info_2.h>
#include <CGAL/Triangulation_vertex_base_with_info_2.h>

#include "thinning.h"

namespace Torvella::Models {

namespace {

using Kernel = CGAL::Exact_predicates_inexact_constructions_kernel;
using Surface = CGAL::Surface_mesh<Kernel::Point_3>;
using FaceId = Surface::Face_index;
namespace PMP = CGAL::Polygon_mesh_processing;

/// Tells each face of a result from which face of its sources it was cut.
struct Descent : PMP::Corefinement::Default_visitor<Surface> {
	// A pointer, so that copies of the visitor still write to the same maps. It must have an entry
	// for both sources and the result before the cutting starts.
	std::map<const Surface*, Surface::Property_map<FaceId, int>>* origins;
	int split = -1;

	// The origin is noted before the face is cut up, and each piece then receives it in
	// after_subface_created.
	void before_subface_creations(FaceId face, Surface& mesh) { split = (*origins)[&mesh][face]; }
	void after_subface_created(FaceId face, Surface& mesh) { (*origins)[&mesh][face] = split; }
	void after_face_copy(FaceId from, const Surface& source, FaceId to, Surface& target) {
		(*origins)[&target][to] = (*origins)[&source][from];
	}
};

// Numbers the faces from `firstOrigin`, so that one number tells both body and face: if the first
// body has 100 faces, face 7 of the second is 107.
Surface ToSurface(const Solid& solid, int firstOrigin) {
	Surface mesh;
	auto origin = mesh.add_property_map<FaceId, int>("f:origin", -1).first;
	std::vector<Surface::Vertex_index> vertices(solid.points.size());
	const auto vertex = [&](uint32_t point) {
		const auto& p = solid.points[point];
		// Points are added when a face first uses them, so unused ones do not end up as loose
		// vertices.
		if (!vertices[point].is_valid()) vertices[point] = mesh.add_vertex({p.x, p.y, p.z});
		return vertices[point];
	};
	for (size_t i = 0; i < solid.faces.size(); ++i) {
		const auto& corners = solid.faces[i].points;
		// CGAL returns a null face when the triangle does not fit the mesh, as when a side already
		// has two faces or the winding disagrees.
		const FaceId face = mesh.add_face(vertex(corners[0]), vertex(corners[1]), vertex(corners[2]));
		if (face == Surface::null_face()) throw std::runtime_error("a body's surface is not closed or touches itself");
		origin[face] = firstOrigin + int(i);
	}
	// Only a closed surface has an inside and an outside, on which union, difference and
	// intersection rest.
	if (!CGAL::is_closed(mesh)) throw std::runtime_error("a body's surface has a hole");
	return mesh;
}

/// The true surface at a point of a source's triangle.
struct Corner {
	Vec3 normal;
	Vec2 uv;
	float shade;
};
// Weighs the three corners by the areas that the point cuts off, so a point on corner b gives v =
// 1 and the others 0. For a triangle without area the floor prevents a division by zero; v and w
// become 0 and the first corner counts alone.
Corner At(const Solid& source, const Solid::Face& face, const glm::dvec3& point, bool inverted) {
	const glm::dvec3 a = source.points[face.points[0]], ab = source.points[face.points[1]] - a,
					 ac = source.points[face.points[2]] - a;
	const glm::dvec3 across = glm::cross(ab, ac), ap = point - a;
	const double area = std::max(glm::dot(across, across), 1e-30);
	const float v = float(glm::dot(glm::cross(ap, ac), across) / area),
				w = float(glm::dot(glm::cross(ab, ap), across) / area);
	const float u = 1 - v - w;
	const Vec3 normal = glm::normalize(face.normals[0] * u + face.normals[1] * v + face.normals[2] * w);
	return {inverted ? -normal : normal, face.uv[0] * u + face.uv[1] * v + face.uv[2] * w,
			face.shade[0] * u + face.shade[1] * v + face.shade[2] * w};
}

enum class How { Union, Difference, Intersection };

// Works on copies as CGAL surfaces, since the cutting also changes both inputs, and then gives
// each resulting face the looks of the face it came from.
Solid Joined(const Solid& a, const Solid& b, How how) {
	Surface meshA = ToSurface(a, 0), meshB = ToSurface(b, int(a.faces.size())), result;
	auto resultOrigin = result.add_property_map<FaceId, int>("f:origin", -1).first;
	std::map<const Surface*, Surface::Property_map<FaceId, int>> origins{
		{&meshA, meshA.property_map<FaceId, int>("f:origin").first},
		{&meshB, meshB.property_map<FaceId, int>("f:origin").first},
		{&result, resultOrigin}};
	Descent descent;
	descent.origins = &origins;
	const auto options = PMP::parameters::visitor(descent);
	const bool sound = how == How::Union        ? PMP::corefine_and_compute_union(meshA, meshB, result, options)
					   : how == How::Difference ? PMP::corefine_and_compute_difference(meshA, meshB, result, options)
												: PMP::corefine_and_compute_intersection(meshA, meshB, result, options);
	// CGAL reports false when the result cannot be a proper surface; the exception lets
	// JoinedSafely go on to its next try.
	if (!sound) throw std::runtime_error("bodies touch along a line only");

	Solid solid;
	// Vertex numbers may have gaps where vertices were removed, so the table covers those as well
	// and maps the rest to consecutive points.
	std::vector<uint32_t> index(result.num_vertices() + result.number_of_removed_vertices(), ~0u);
	for (const auto vertex : result.vertices()) {
		index[vertex] = uint32_t(solid.points.size());
		const auto& p = result.point(vertex);
		solid.points.emplace_back(p.x(), p.y(), p.z());
	}
	for (const FaceId face : result.faces()) {
		const int origin = resultOrigin[face];
		const bool second = origin >= int(a.faces.size());
		const Solid& source = second ? b : a;
		const Solid::Face& from = source.faces[size_t(second ? origin - int(a.faces.size()) : origin)];
		// Starts as a copy, so whatever else the source face holds is passed on; corners, normals,
		// shades and uv are then set anew.
		Solid::Face to = from;
		int corner = 0;
		for (const auto vertex : result.vertices_around_face(result.halfedge(face))) {
			to.points[corner] = index[vertex];
			// In a difference, what remains of the second body is the wall of the cut, seen from
			// its other side, so its normals are reversed.
			const Corner at = At(source, from, solid.points[index[vertex]], second && how == How::Difference);
			to.normals[corner] = at.normal;
			to.shade[size_t(corner)] = at.shade;
			to.uv[corner++] = at.uv;
		}
		solid.faces.push_back(to);
	}
	return solid;
}

std::string Place(Vec3 at) {
	char text[60];
	std::snprintf(text, sizeof text, "%.1f, %.1f, %.1f", at.x, at.y, at.z);
	return text;
}

/// Where a surface passes through itself, for whoever has to mend it.
std::string Folds(const Solid& solid) {
	// Serves to word an error message, so a body that cannot even become a surface must not throw
	// from here; its own error becomes the text. The texts start with a space or colon because
	// they follow "body" in that message.
	try {
		const Surface mesh = ToSurface(solid, 0);
		std::vector<std::pair<FaceId, FaceId>> pairs;
		PMP::self_intersections(mesh, std::back_inserter(pairs));
		std::string text;
		// Names three places at most, to keep the message short.
		for (size_t i = 0; i < pairs.size() && i < 3; ++i) {
			const auto& p = mesh.point(mesh.source(mesh.halfedge(pairs[i].first)));
			text += (i ? "; " : " folds at ") + Place({float(p.x()), float(p.y()), float(p.z())});
		}
		return text.empty() ? " is sound" : text;
	} catch (const std::exception& error) {
		return std::string(": ") + error.what();
	}
}

/// Faces that nearly coincide can defeat the exact way, and so can slivers and folds that earlier steps left. A body
/// moved by a hair goes through, or one whose triangles are laid anew.
Solid JoinedSafely(const Solid& a, const Solid& b, How how) {
	// With nothing in the first body, a union is the second, while a difference or an intersection
	// is empty.
	if (a.Empty()) return how == How::Union ? b : a;
	if (b.Empty()) return how == How::Intersection ? b : a;
	struct Try {
		float thinMm;
		Vec3 hair;
	};
	// Ordered from no change to the largest. The shifts differ on each axis, so that a face lying
	// along any of them is moved off its counterpart.
	constexpr Try Tries[] = {
		{0, {0, 0, 0}},      {0, {0.0011f, 0.0013f, 0.0017f}},
		{0.004f, {0, 0, 0}}, {0.004f, {-0.0023f, 0.0019f, -0.0029f}},
		{0.02f, {0, 0, 0}},  {0.02f, {0.0061f, -0.0053f, 0.0047f}},
		{0.06f, {0, 0, 0}},  {0.12f, {0.0031f, 0.0043f, -0.0037f}},
	};
	std::string reason;
	for (const Try& now : Tries) {
		try {
			const Solid moved = b.Moved(now.hair);
			// Each try starts from the original bodies, so shifts and thinning do not add up. The
			// second body is thinned by at most 0.004 mm, even where the first gets 0.12.
			return now.thinMm > 0 ? Joined(Thinned(a, now.thinMm), Thinned(moved, std::min(now.thinMm, 0.004f)), how)
								  : Joined(a, moved, how);
		} catch (const std::exception& error) {
			reason = error.what();
		}
	}
	// Reached when all tries have thrown; the last reason is given, along with what Folds finds in
	// the unchanged bodies.
	throw std::runtime_error("cannot join or cut with the body round " + Place(b.Bounds().Centre()) +
							 ". The first body" + Folds(a) + ". The second" + Folds(b) + ". " + reason);
}

} // namespace

Solid operator+(const Solid& a, const Solid& b) { return JoinedSafely(a, b, How::Union); }
Solid operator-(const Solid& a, const Solid& b) { return JoinedSafely(a, b, How::Difference); }
Solid operator&(const Solid& a, const Solid& b) { return JoinedSafely(a, b, How::Intersection); }

// Returns three numbers per triangle, which count the points through all rings in order: after a
// first ring of 4 points, the second begins at 4.
std::vector<uint32_t> Fill(const Outline& outline) {
	using Vertex = CGAL::Triangulation_vertex_base_with_info_2<uint32_t, Kernel>;
	using Face =
		CGAL::Constrained_triangulation_face_base_2<Kernel, CGAL::Triangulation_face_base_with_info_2<int, Kernel>>;
	using Triangulation =
		CGAL::Constrained_Delaunay_triangulation_2<Kernel, CGAL::Triangulation_data_structure_2<Vertex, Face>,
												   CGAL::Exact_predicates_tag>;
	Triangulation triangulation;
	uint32_t index = 0;
	for (const Outline::Ring& ring : outline.rings) {
		std::vector<Triangulation::Vertex_handle> vertices;
		for (const Vec2 p : ring) {
			vertices.push_back(triangulation.insert({p.x, p.y}));
			// If a point occurs twice, CGAL hands back the same vertex and the later number stays,
			// which stands for the same place.
			vertices.back()->info() = index++;
		}
		for (size_t i = 0; i < vertices.size(); ++i)
			triangulation.insert_constraint(vertices[i], vertices[(i + 1) % vertices.size()]);
	}
	// Inside and outside alternate from one border line to the next.
	for (auto face : triangulation.all_face_handles()) face->info() = -1;
	// Spreads from the infinite face, which is certain to be outside, and counts the border lines
	// crossed on the way.
	std::vector<Triangulation::Face_handle> reached{triangulation.infinite_face()};
	reached[0]->info() = 0;
	std::vector<uint32_t> triangles;
	while (!reached.empty()) {
		const auto face = reached.back();
		reached.pop_back();
		// For a plate with a hole, the surroundings have 0, the plate 1 and the hole 2, so the
		// plate alone is filled; an island in the hole would have 3 and be filled again.
		if (face->info() % 2 == 1)
			for (int i = 0; i < 3; ++i) triangles.push_back(face->vertex(i)->info());
		for (int i = 0; i < 3; ++i) {
			const auto next = face->neighbor(i);
			// Already numbered, so each face is handled once and the loop ends.
			if (next->info() >= 0) continue;
			next->info() = face->info() + (triangulation.is_constrained({face, i}) ? 1 : 0);
			reached.push_back(next);
		}
	}
	return triangles;
}

} // namespace Torvella::Models

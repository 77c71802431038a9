/*
 * Keeps the mesh of a canvas in the world in step with its graphics. UpdateMesh works out where
 * each listed graphic lies on the canvas and stops there unless a place or a look has changed.
 * Otherwise it builds a new mesh from the entries in drawing order: ForEachCopy yields the edges
 * and then the graphic itself, and FlatMesh turns each copy into vertices, submeshes and
 * materials. A MeshRenderer on the canvas's node takes the result.
 */
#include "engine/render/renderer.h"
#include "engine/ui/canvas_drawing.h"

namespace Torvella::Engine {

namespace {

/// Collects flat shapes in a mesh: a submesh with an unlit material of its own for each texture and colour.
struct FlatMesh {
	MeshPtr mesh;
	std::vector<MaterialPtr> materials;

	// Adds one material and one submesh together, so that submesh n goes with material n.
	std::vector<uint32_t>& Next(const TexturePtr& texture, Colour colour) {
		MaterialPtr material = std::make_shared<Material>(Shader::Unlit(), mesh->name);
		material->Set("_Surface", 1.f);
		material->Set("_ZWrite", 0.f);
		material->Set("_Cull", 0.f);
		material->Set("_BaseColor", colour);
		if (texture) material->Set("_BaseMap", texture);
		// No depth is written, so the queue keeps later pieces on top: the first submesh gets
		// 3000, the third 3002.
		material->SetQueue(3000 + int(materials.size())); // in their order
		materials.push_back(std::move(material));
		return mesh->submeshes.emplace_back();
	}

	void Add(const Shape& shape, const Mat4& place, Colour tint, const Graphic::Edge* edge) {
		const auto look = [&](const Shape::Vertex& vertex) {
			const Colour colour =
				edge ? edge->colour.WithAlpha(edge->colour.a * vertex.colour.a) : vertex.colour * tint;
			// An edge keeps its own hue and takes only opacity from vertex and tint: alphas of 0.5
			// for all three give 0.125.
			return edge ? colour.WithAlpha(colour.a * tint.a) : colour;
		};
		const uint32_t first = uint32_t(mesh->vertices.size());
		for (const Shape::Vertex& vertex : shape.vertices) {
			mesh->vertices.push_back(TransformPoint(place, Vec3(vertex.position, 0)));
			mesh->uv.push_back(vertex.uv);
		}
		for (size_t i = 0; i < shape.runs.size(); ++i) {
			const size_t end = i + 1 < shape.runs.size() ? shape.runs[i + 1].firstIndex : shape.indices.size();
			std::vector<uint32_t>* corners = nullptr;
			Colour colour;
			for (size_t index = shape.runs[i].firstIndex; index + 3 <= end; index += 3) {
				// The first corner colours the whole triangle; within a run, a new submesh begins
				// where that colour differs from the triangle before.
				const Colour next = look(shape.vertices[shape.indices[index]]);
				if (!corners || next != colour) corners = &Next(shape.runs[i].texture, next);
				colour = next;
				for (size_t corner = 0; corner < 3; ++corner) corners->push_back(first + shape.indices[index + corner]);
			}
		}
	}
};

} // namespace

static bool AlmostEqual(const std::vector<Mat4>& a, const std::vector<Mat4>& b) {
	constexpr float Rounding = 0.001f; // units: a canvas that moves with something keeps its mesh
	return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const Mat4& one, const Mat4& other) {
		for (int column = 0; column < 4; ++column)
			if (glm::any(glm::greaterThan(glm::abs(one[column] - other[column]), Vec4(Rounding)))) return false;
		return true;
	});
}

void Canvas::Drawing::UpdateMesh(Canvas& canvas) {
	std::vector<Mat4> places;
	for (const Entry& entry : entries) places.push_back(canvas.node().WorldInverse() * entry.graphic->node().World());
	if (!looksChanged && AlmostEqual(places, placesInMesh)) return;
	looksChanged = false;
	placesInMesh = std::move(places);

	FlatMesh flat{std::make_shared<Mesh>(canvas.node().name), {}};
	for (size_t i = 0; i < entries.size(); ++i) {
		const Entry& entry = entries[i];
		Graphic& graphic = *entry.graphic;
		const Colour tint = graphic.tint.WithAlpha(graphic.tint.a * entry.alpha);
		if (tint.a * graphic.colour.a <= 0) continue;
		graphic.MakeShape(1);
		ForEachCopy(graphic.edges, [&](Vec2 distance, const Graphic::Edge* edge) {
			// The distance is applied before the place, in the graphic's own units, so copies turn
			// and scale with it.
			flat.Add(*graphic.shape, placesInMesh[i] * glm::translate(Mat4(1), Vec3(distance, 0)), tint, edge);
		});
	}
	flat.mesh->RecalculateNormals();
	flat.mesh->Changed();
	if (!inWorld) inWorld = canvas.node().Add<MeshRenderer>();
	inWorld->castShadows = ShadowMode::Off;
	inWorld->SetMesh(flat.mesh);
	inWorld->SetMaterials(std::move(flat.materials));
}

} // namespace Torvella::Engine

/*
 * Turns a string into a mesh of textured rectangles and hands it to the view, one submesh and
 * material for each page of the glyph atlas. `Build` does the work lazily, called from both
 * `MeshBounds` and `Show`, and caches its result in `built`, so whichever runs first pays. The
 * mesh is remade when text, style, height, anchor or atlas version differ; the colour is passed on
 * at drawing and needs no rebuild.
 */
#include "engine/render/effects.h"
#include "engine/render/view/render_world.h"

namespace Torvella::Engine {

/// Glyphs are drawn this high, pixels; the mesh scales them.
static constexpr float GlyphSize = 64;

void TextMesh::OnEnable() {
	castShadows = ShadowMode::Off;
	RenderWorld::Get().AddEffect(*this, [this](EffectView& view) { Show(view); });
}
void TextMesh::OnDisable() { RenderWorld::Get().RemoveEffect(*this); }

Box TextMesh::MeshBounds() const {
	Build();
	return built.mesh->bounds.Transformed(node().World());
}

static MaterialPtr PageMaterial(int page) {
	auto material = std::make_shared<Material>(Shader::Unlit(), "Text");
	material->Set("_BaseMap", GlyphAtlas::Page(page));
	material->Set("_Surface", 1.f);
	material->Set("_Cull", 0.f);
	return material;
}

void TextMesh::Build() const {
	TextStyle style;
	style.size = GlyphSize;
	style.bold = bold;
	style.wrap = style.cutBelow = false;
	style.anchor = align == Align::Left    ? TextAnchor::UpperLeft
				   : align == Align::Right ? TextAnchor::UpperRight
										   : TextAnchor::UpperCentre;
	const float height = float(fontSize) * characterSize / 10;
	if (built.mesh && built.text == text && built.style == style && built.height == height && built.anchor == anchor &&
		built.atlas == GlyphAtlas::Version())
		return;
	built = {text, style, anchor, height, 0, std::make_shared<Mesh>("Text"), {}};

	const float width = PreferredWidth(text, style);
	const TextLayout layout = LayOutText(text, {width, 0}, style, 1, TextUse::World);
	// Read after the layout, which may itself put glyphs into the atlas; an earlier number would
	// call for a needless rebuild.
	built.atlas = GlyphAtlas::Version();
	// The layout hangs down from its upper left corner; the anchor says which point of it the node holds.
	const int column = int(anchor) % 3, row = int(anchor) / 3;
	// For column 1 and row 2, a layout 100 wide and 40 high moves by (-50, 40), so the node holds
	// the middle of its lower edge.
	const Vec2 shift{-width * float(column) / 2, layout.height * float(row) / 2};
	const float scale = height / GlyphSize;

	Mesh& mesh = *built.mesh;
	for (const TextLayout::Glyph& glyph : layout.glyphs) {
		// Pages skipped on the way get an empty submesh, so that a page's number is also its
		// submesh and material index.
		while (int(built.materials.size()) <= glyph.page) {
			built.materials.push_back(PageMaterial(int(built.materials.size())));
			mesh.submeshes.emplace_back();
		}
		const uint32_t first = uint32_t(mesh.vertices.size());
		const Vec2 min = (glyph.min + shift) * scale, max = (glyph.max + shift) * scale;
		mesh.vertices.insert(mesh.vertices.end(),
							 {{min.x, min.y, 0}, {min.x, max.y, 0}, {max.x, max.y, 0}, {max.x, min.y, 0}});
		mesh.uv.insert(mesh.uv.end(),
					   {glyph.uvMin, {glyph.uvMin.x, glyph.uvMax.y}, glyph.uvMax, {glyph.uvMax.x, glyph.uvMin.y}});
		mesh.colours.insert(mesh.colours.end(), 4, glyph.colour);
		auto& corners = mesh.submeshes[glyph.page];
		corners.insert(corners.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
	}
	mesh.Changed();
}

void TextMesh::Show(EffectView& view) const {
	Build();
	GlyphAtlas::Upload();
	for (size_t page = 0; page < built.materials.size(); ++page)
		view.Add(*built.mesh, uint32_t(page), *built.materials[page], node().World(), colour);
}

} // namespace Torvella::Engine

/*
 * Adds road signs to a mesh under construction: a front with a picture from a shared atlas, a
 * plain back and the poles. Add looks up the picture's pixels with Cell, turns them into texture
 * coordinates with UvOf and builds both sides through AddFace. Panels and poles go to separate
 * submeshes, so each can have its own material.
 */
#include "coast/kit/road_signs.h"

namespace Torvella::AllodolaSim::RoadSigns {

using Engine::Up;
using Engine::Vec4;

static constexpr float AtlasSide = 2048; // pixels

Vec4 Cell(std::string_view name) {
	// clang-format off
	static constexpr std::pair<std::string_view, Vec4> Cells[] = {
		{"loc_0",         {   0,    0,  512, 256}},
		{"loc_1",         { 512,    0,  512, 256}},
		{"loc_2",         {1024,    0,  512, 256}},
		{"loc_3",         {1536,    0,  512, 256}},
		{"fine_0",        {   0,  256,  512, 256}},
		{"fine_1",        { 512,  256,  512, 256}},
		{"fine_2",        {1024,  256,  512, 256}},
		{"ss163",         {1536,  256,  512, 256}},
		{"lim50",         {   0,  512,  256, 256}},
		{"lim30",         { 256,  512,  256, 256}},
		{"curva",         { 512,  512,  256, 256}},
		{"doppia",        { 768,  512,  256, 256}},
		{"gall140",       {1024,  512,  256, 256}},
		{"gall110",       {1280,  512,  256, 256}},
		{"chevron",       {1536,  512,  256, 256}},
		{"galleria_nome", {   0,  768, 1024, 256}},
		{"furore",        {1024,  768, 1024, 256}},
		{"partenza",      {   0, 1024, 1024, 256}},
		{"arrivo",        {1024, 1024, 1024, 256}},
		{"drag0",         {   0, 1280,  512, 256}},
		{"drag1",         { 512, 1280,  512, 256}},
		{"drag2",         {1024, 1280,  512, 256}},
		{"dragstart",     {1536, 1280,  512, 256}},
	};
	// clang-format on
	constexpr Vec4 Back{1792, 512, 256, 256};
	// The values are left, top, width and height in pixels. A name that is not listed gets the
	// back's cell, and Add relies on this when it asks for "retro".
	for (const auto& [known, cell] : Cells)
		if (known == name) return cell;
	return Back;
}

Engine::MaterialPtr SignMaterial() {
	const Engine::MaterialPtr material = CoastKit::Mat("segnali", {1, 1, 1}, 0.42f, 0, "segnali_atlas_albedo");
	material->Set("_AlphaClip", 1.f);
	material->Set("_Cutoff", 0.5f);
	material->SetQueue(2450);
	return material;
}

namespace {

/// Both faces have the same corners; `from` and `to` are the texture's corners at their lower right and upper left.
void AddFace(MeshBuilder& b, int sub, Vec3 c, Vec3 x, Vec3 y, Vec2 from, Vec2 to, Vec3 facing) {
	const int first = b.V(c + x - y, from);
	b.V(c - x - y, {to.x, from.y});
	b.V(c - x + y, to);
	b.V(c + x + y, {from.x, to.y});
	b.Quad(sub, first, first + 1, first + 2, first + 3, facing);
}

/// Pixels from the texture's upper left corner.
Vec2 UvOf(float x, float y) { return {x / AtlasSide, 1 - y / AtlasSide}; }

} // namespace

void Add(MeshBuilder& b, int subSign, int subPole, const Panel& panel) {
	// Only the level part of facing counts, so signs stand upright; it must not point straight up
	// or down, which would leave no direction.
	const Vec3 front = Engine::Normalise({panel.facing.x, 0, panel.facing.z});
	const Vec3 right = Engine::Normalise(glm::cross(Up, front)); // left for who reads it
	const Vec3 x = right * (panel.w / 2), y = Up * (panel.h / 2), c = panel.center;

	const Vec4 cell = Cell(panel.cell), back = Cell("retro");
	// v runs upwards while pixel rows run down, so the lower edge is y plus height. "lim50" goes
	// from (0, 0.625) to (0.125, 0.75).
	Vec2 from = UvOf(cell.x, cell.y + cell.w), to = UvOf(cell.x + cell.z, cell.y);
	if (panel.mirror) std::swap(from.x, to.x);
	// The front lies 1 cm ahead of the back, or the two would share a plane and flicker.
	AddFace(b, subSign, c + front * 0.01f, x, y, from, to, front);
	// A patch of about 20 pixels, starting 8 pixels inside the cell and so clear of its
	// neighbours, is stretched over the whole back.
	const Vec2 grey = UvOf(back.x + 8, back.y + 8);
	AddFace(b, subSign, c, x, y, grey - Vec2{0, 0.01f}, grey + Vec2{0.01f, 0}, -front);

	for (int i = 0; i < panel.poles; ++i) {
		// One pole stands in the middle, two stand 0.32 of the width to either side. A third would
		// coincide with the second.
		const float aside = panel.poles == 1 ? 0 : i == 0 ? 0.32f : -0.32f; // of the width
		// The pole ends 0.05 of the height below the upper edge. Its axis is 4 cm behind the back
		// and its radius 4.5 cm, so it reaches 5 mm through the back but not as far as the front
		// at 1 cm.
		const Vec3 top = c + right * (aside * panel.w) - front * 0.04f + Up * (0.45f * panel.h);
		b.Cylinder(subPole, {top.x, panel.groundY, top.z}, top, 0.045f, 0.045f, 8, true);
	}
}

} // namespace Torvella::AllodolaSim::RoadSigns

/*
 * Keeps a graphic entered at its rectangle and decides how much must be redone when it changes.
 * Enabling and disabling set or clear the rectangle's link and mark structure and layout, while
 * the setters only raise flags. The triangles are built later, in MakeShape, which keeps the old
 * shape while neither a flag nor the scale asks for a new one.
 */
#include "engine/ui/graphic.h"

#include "engine/core/log.h"
#include "engine/ui/canvas_drawing.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine {

void Graphic::OnCreate() { transform = &node().GetOrAdd<UiTransform>(); }

void Graphic::OnEnable() {
	Graphic*& there = transform->links.graphic;
	if (there && there != this) Log::Warning("[UI] '" + node().name + "' has two graphics: one is not drawn");
	there = this;
	shapeChanged = true; // nobody has told it of a new size while it was hidden
	Mark(*transform, StructureChanged);
	MarkLayout(*transform);
}

void Graphic::OnDisable() {
	drawnBy = nullptr;
	// Another graphic may have taken the place meanwhile; its link must stay.
	if (transform->links.graphic == this) transform->links.graphic = nullptr;
	Mark(*transform, StructureChanged);
	MarkLayout(*transform);
}

void Graphic::MarkDrawing() {
	if (drawnBy) drawnBy->GetDrawing().looksChanged = true;
}
void Graphic::MarkChanged() {
	shapeChanged = true;
	MarkDrawing();
}

void Graphic::SetColour(Colour value) {
	if (value == colour) return;
	colour = value;
	MarkChanged();
}
void Graphic::SetTint(Colour value) {
	if (value == tint) return;
	// Unlike a colour, a tint leaves the finished triangles as they are.
	tint = value;
	MarkDrawing();
}
void Graphic::SetEdges(std::vector<Edge> value) {
	if (value == edges) return;
	edges = std::move(value);
	MarkDrawing();
}

void Graphic::MakeShape(float scale) {
	if (!shapeChanged && shapeScale == scale) return;
	shapeChanged = false;
	shapeScale = scale;
	if (!shape) shape = std::make_unique<Shape>();
	shape->Clear();
	shape->rect = transform->Local();
	shape->pixel = 1 / scale;
	Draw(*shape);
}

} // namespace Torvella::Engine

/*
 * Fits and lays out the running canvases and hands their triangles to the renderer. The first
 * canvas created hooks the functions here into the frame. From then on a canvas goes through
 * FitScreen, then RunLayout if something changed, then its drawing's Update. Canvases in the world
 * are updated in the layout hook, the others when overlays are gathered for the screen or their
 * camera. All share the list `shown`, which enabling and disabling change.
 */
#include "engine/ui/canvas.h"

#include "engine/core/loop.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/text/font.h"
#include "engine/ui/canvas_drawing.h"
#include "engine/ui/events.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine {

static std::vector<Canvas*> shown;

// `order` is public and changes without notice, so the list is checked at each call and sorted
// only when needed. The span points into `shown`: don't enable or disable a canvas while walking
// it.
std::span<Canvas* const> Canvas::All() {
	const auto below = [](const Canvas* a, const Canvas* b) {
		return a->order != b->order ? a->order < b->order : a->id < b->id;
	};
	if (!std::is_sorted(shown.begin(), shown.end(), below)) std::sort(shown.begin(), shown.end(), below);
	return shown;
}

// The frame

static void LayOutAll() {
	// A copy, since a canvas switched on or off during a layout would change `shown` under the
	// loop.
	const std::vector<Canvas*> all(Canvas::All().begin(), Canvas::All().end());
	for (Canvas* canvas : all) canvas->LayOutNow();
}

/// Screen canvases make their triangles when a picture is drawn; those in the world stand ready like any other mesh.
static void LayOutForDrawing() {
	LayOutAll();
	for (Canvas* canvas : Canvas::All()) {
		if (canvas->GetSpace() != Canvas::Space::World) continue;
		canvas->GetDrawing().Update(*canvas, Vec2(0));
		GlyphAtlas::Upload();
	}
}

/// The renderer asks for what lies over the screen, or over a camera's picture.
static void AddOverlays(const Camera* camera) {
	for (Canvas* canvas : Canvas::All()) {
		const bool wanted = camera ? canvas->GetSpace() == Canvas::Space::Camera && canvas->GetCamera() == camera
								   : canvas->GetSpace() == Canvas::Space::Screen;
		if (!wanted) continue;
		canvas->LayOutNow();
		canvas->GetDrawing().Update(*canvas, camera ? camera->PixelSize() : Graphics::ScreenSize());
		Overlays::Add(canvas->order, canvas->GetDrawing().list);
	}
	GlyphAtlas::Upload();
}

static void JoinTheFrame() {
	static bool joined = false;
	if (std::exchange(joined, true)) return;
	Loop::BeforeCanvasEvents.Add(LayOutAll);
	Loop::CanvasEvents.Add(UiEvents::Update);
	Loop::Layout.Add(LayOutForDrawing);
	Overlays::Gather.Add(AddOverlays);
}

// One canvas

Canvas::Canvas() : drawing(std::make_unique<Drawing>()) {}
Canvas::~Canvas() = default;

Canvas& Canvas::Create(std::string_view name, int order, Node* parent) {
	Canvas& canvas = UiTransform::Create(name, parent).node().Add<Canvas>();
	canvas.order = order;
	return canvas;
}

Canvas& Canvas::CreateInWorld(std::string_view name, Vec2 size, Node* parent) {
	UiTransform& transform = UiTransform::Create(name, parent);
	transform.SetSizeDelta(size);
	Canvas& canvas = transform.node().Add<Canvas>();
	canvas.SetSpace(Space::World);
	// Set again, because OnCreate calls FitScreen while the canvas still counts as a screen one,
	// which puts the screen's size into the rectangle. SetSpace resets pose and scale, but not the
	// size.
	transform.SetSizeDelta(size);
	return canvas;
}

void Canvas::OnCreate() {
	JoinTheFrame();
	node().GetOrAdd<UiTransform>().links.canvas = this;
	FitScreen();
}
void Canvas::OnDestroy() {
	if (UiTransform* transform = node().Get<UiTransform>()) transform->links.canvas = nullptr;
}
void Canvas::OnEnable() { shown.push_back(this); }
void Canvas::OnDisable() {
	std::erase(shown, this);
	drawing->Forget();
}

void Canvas::SetSpace(Space value, Camera* of) {
	// Leaving early keeps a world canvas where it was moved to when the same space is set again.
	if (value == space && camera == of) return;
	space = value;
	camera = of;
	if (space == Space::World) {
		node().SetLocalPose(Vec3(0), Quat(1, 0, 0, 0));
		node().SetLocalScale(1);
	} else {
		FitScreen();
	}
}

void Canvas::SetScaling(const Scaling& value) {
	if (value == scaling) return;
	scaling = value;
	FitScreen();
}
void Canvas::SetMatch(float match) {
	Scaling changed = scaling;
	changed.match = Clamp01(match);
	SetScaling(changed);
}

static bool AlmostEqual(const Mat4& a, const Mat4& b) {
	for (int column = 0; column < 4; ++column)
		if (glm::any(glm::greaterThan(glm::abs(a[column] - b[column]), Vec4(0.001f)))) return false;
	return true;
}

void Canvas::FitScreen() {
	if (space == Space::World) return;
	const Vec2 now = space == Space::Camera && camera ? camera->PixelSize() : Graphics::ScreenSize();
	if (now.x >= 1 && now.y >= 1) pixels = now; // a minimised window keeps the layout
	// Until a real size was seen the reference stands in. With 0 pixels the scale would come out
	// as 0 and the size below as 0 / 0.
	if (pixels.x < 1) pixels = scaling.reference;
	const Vec2 ratio = pixels / glm::max(scaling.reference, Vec2(1));
	// For 2560 × 1080 pixels, reference 1920 × 1080 and match 0.5 the ratios are 1.333 and 1: the
	// scale is about 1.155, the rectangle about 2217 × 935 units.
	scale = scaling.withScreen ? std::pow(ratio.x, 1 - scaling.match) * std::pow(ratio.y, scaling.match)
							   : std::max(scaling.pixelsPerUnit, 0.01f);

	UiTransform& rect = *node().Get<UiTransform>();
	rect.SetSizeDelta(pixels / scale);
	const Vec3 place(pixels * rect.Pivot(), 0);
	Node* parent = node().Parent();
	if (!parent) {
		node().SetLocalPose(place, Quat(1, 0, 0, 0));
		node().SetLocalScale(scale);
		return;
	}
	// Whatever the parent does, the canvas keeps to the screen.
	const Mat4 wanted = Compose(place, Quat(1, 0, 0, 0), Vec3(scale));
	if (AlmostEqual(node().World(), wanted)) return;
	node().SetPose(place, Quat(1, 0, 0, 0));
	const Vec3 outer = parent->Scale();
	// Under a parent scaled by 2 the canvas gets half its scale. A parent with 0 on an axis can't
	// be undone, so the local scale stays as it is.
	if (outer.x != 0 && outer.y != 0 && outer.z != 0) node().SetLocalScale(Vec3(scale) / outer);
}

void Canvas::LayOutNow() {
	FitScreen();
	UiTransform& rect = *node().Get<UiTransform>();
	const bool moved = std::exchange(orderSeen, Node::OrderVersion()) != Node::OrderVersion();
	if (moved || rect.links.changed & LayoutChanged) RunLayout(rect, moved);
}

} // namespace Torvella::Engine

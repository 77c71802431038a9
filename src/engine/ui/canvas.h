#pragma once

#include "engine/render/draw_list.h"
#include "engine/ui/ui_transform.h"

namespace Torvella::Engine {

/// The root of a user interface. Everything below is drawn over the screen in pixels, or stands in the world.
/// Higher orders cover lower ones; among equal orders the later created is on top. The immediate GUI lies at 500.
class Canvas final : public Component {
public:
	/// A node with canvas, scaler for 1920 × 1080 and a rectangle, as most screens want it.
	static Canvas& Create(std::string_view name, int order, Node* parent = nullptr);
	/// Stands in the scene: one canvas unit is one unit of the node, which may be moved, turned and scaled.
	static Canvas& CreateInWorld(std::string_view name, Vec2 size, Node* parent = nullptr);

	int order = 0;
	static constexpr int GuiOrder = 500; // of the immediate GUI

	enum class Space {
		Screen,
		World,
		Camera // fills the picture of a camera with a target, and is drawn into it by `Camera::Render`
	};
	void SetSpace(Space value, Camera* of = nullptr);
	Space GetSpace() const { return space; }
	Camera* GetCamera() const { return camera.Get(); }

	struct Scaling {
		// Pixels for a unit: (w / reference.x)^(1 − match) · (h / reference.y)^match, or the fixed `pixelsPerUnit`.
		bool withScreen = true;
		Vec2 reference{1920, 1080};
		float match = 0.5f; // 0 = width decides, 1 = height
		float pixelsPerUnit = 1;
		bool operator==(const Scaling&) const = default;
	};
	void SetScaling(const Scaling& value);
	const Scaling& GetScaling() const { return scaling; }
	void SetMatch(float match);
	float Scale() const { return scale; } // pixels for a canvas unit; 1 in the world

	/// Brings size and layout groups up to date at once.
	void LayOutNow();

	/// Running ones, bottom to top.
	static std::span<Canvas* const> All();

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	void OnDestroy() override;
	Canvas();
	~Canvas() override;

	/// What it draws and where pointers hit it (canvas_drawing.h).
	struct Drawing;
	Drawing& GetDrawing() { return *drawing; }

private:
	void FitScreen(); // size, scale and place of a canvas that is not in the world

	Space space = Space::Screen;
	Handle<Camera> camera;
	Scaling scaling;
	float scale = 1;
	Vec2 pixels{0};         // of the screen or the camera's picture, as last seen
	uint64_t orderSeen = 0; // Node::OrderVersion at the last layout
	std::unique_ptr<Drawing> drawing;
};

} // namespace Torvella::Engine

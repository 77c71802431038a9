#pragma once

#include "ui_input/kits/allodola_ui.h"
#include "workshop_drawers/parts/preview_model.h"

namespace Torvella::Engine {
class Camera;
}

namespace Torvella::AllodolaSim {

/// A panel in which one catalogue part turns as a 3D model, with a caption that says how near it comes to the real
/// thing. The model stands on a stage of its own, far below the scene.
class ShopPreview3D final : public Engine::Component {
public:
	static constexpr int Layer = 30; // of the stage: no other camera sees it, no other lamp is needed
	static constexpr Engine::Vec3 StageOrigin{0, -2000, 0};

	static ShopPreview3D& Build(Node& parent, Area area);
	Engine::Vec3 originOffset{0};    // of another stage beside the first
	Engine::Handle<Node> stageOwner; // with which the stage lives; none = the scene

	void Show(const PartPtr& part); // null = nothing
	int ShownParts() const { return shown.pieces; }
	const std::string& Caption() const { return shown.caption; }

	/// A square picture of the part, turned a little; null before anything was shown. `size` in pixels.
	Engine::TexturePtr Snapshot(int size);
	/// The whole picture as a binary PPM file. Nothing before anything was shown.
	void SaveSnapshot(const std::filesystem::path& path);

	void OnEnable() override;
	void OnFrame() override;
	void OnDisable() override;
	void OnDestroy() override;

private:
	void EnsureRig();
	void FitPicture(); // to the panel's shape
	void Frame();      // puts the camera where all of the model shows

	Engine::Handle<Engine::Image> image;
	Engine::Handle<Engine::Text> caption;
	Engine::Handle<Node> stage, pivot;
	Engine::Handle<Engine::Camera> cam;
	std::string shownId; // empty = none
	PreviewModels models;
	PreviewModel shown;
};

} // namespace Torvella::AllodolaSim

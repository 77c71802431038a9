/*
 * Mirrors the scene in floor and turntable with a second camera that looks from below.
 * SetupReflection makes that camera, the material and two mirror surfaces; UpdateReflection then
 * follows the main camera each frame and must run after it has been placed. When SetupReflection
 * returns early, reflCam stays empty and updates do nothing.
 */
#include "hub/showroom/view/mirror_floor.h"

#include "engine/core/resources.h"
#include "hub/showroom/room/room.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using namespace ShowroomKit;

/// Under the mirror a surface keeps its colour and the lamps' shine, but shows no second picture of the room.
static void LeaveToMirror(Node* surface) {
	static const TexturePtr closed = Texture::Create("Sotto_riflesso", 1, 1, {0, 0, 0, 255}, {.srgb = false});
	MeshRenderer* renderer = surface ? surface->Get<MeshRenderer>() : nullptr;
	if (!renderer) return;
	Overrides overrides = renderer->GetOverrides();
	overrides.Set("_OcclusionMap", closed);
	renderer->SetOverrides(std::move(overrides));
}

void MirrorFloor::SetupReflection(Node& showroom, Node& pivot, const Camera& main, QualityPreset quality) {
	const ShaderPtr shader = Resources::Load<Shader>("Shaders/TV_PlanarReflection");
	if (quality == QualityPreset::MobilePerformance || !shader) return;
	const bool top = quality == QualityPreset::MaxPC;
	divisor = top ? 2 : 3;

	reflMat = std::make_shared<Material>(shader, "Showroom_Riflesso");
	reflMat->Set("_Strength", 0.95f);
	reflMat->Set("_F0", 0.12f);
	reflMat->Set("_FresnelPow", 3.f);
	reflMat->Set("_Blur", top ? 1.f : 0.6f);
	reflMat->Set("_FadeCenter", Vec4(RoomCentre.x, RoomCentre.z, 0, 0));
	reflMat->Set("_FadeRadius", 11.f);

	Camera& camera = Node::Create("Telecamera_riflesso", &showroom).Add<Camera>();
	camera.CopySettings(main);
	// The camera stands under the floor, which would hide the room from it. FloorLayer is an
	// index, hence the shift into a mask.
	camera.layers = main.layers & ReflectedLayers & ~(1u << FloorLayer);
	camera.order = main.order - 10;
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = {0, 0, 0};
	camera.msaa = camera.postEffects = camera.shadows = false;
	camera.smoothing = Camera::Smoothing::Off;
	reflCam = camera;
	// Needs divisor, reflCam and reflMat, all set above.
	ResizeReflection(main.PixelSize());

	Obj("Riflesso_pavimento", showroom, Mesh::Quad(), reflMat, {0, 0.0015f, RoomCentre.z}, Euler(90, 0, 0),
		{RoomSize.x, RoomSize.z, 1}, FxLayer, false);
	Obj("Riflesso_pedana", pivot, Disk(1.62f, 96), reflMat, {0, TopY + 0.0008f, 0}, Euler(Vec3(0)), Vec3(1), FxLayer,
		false);
	LeaveToMirror(showroom.Child("Pavimento_resina"));
	LeaveToMirror(pivot.Child("Piatto"));
}

void MirrorFloor::ResizeReflection(Vec2 screen) {
	// At a divisor of 3, 1920 by 1080 becomes 640 by 360; a small window never goes below 256 by
	// 144.
	const int width = std::max(256, int(screen.x) / divisor), height = std::max(144, int(screen.y) / divisor);
	if (reflRT && reflRT->Width() == width && reflRT->Height() == height) return;
	reflRT = Texture::CreateTarget("Showroom_RiflessoRT", width, height, {.mipmaps = true});
	// Camera and material must both change to the new target, or the mirror would show the old
	// picture.
	reflCam->target = reflRT;
	reflMat->Set("_ReflectionTex", reflRT);
}

void MirrorFloor::UpdateReflection(const Camera& main, const ShowroomLens& lens) {
	if (!reflCam) return;
	ResizeReflection(main.PixelSize());
	const Node& eye = main.node();
	const Vec3 upsideDown{1, -1, 1};
	// Mirrored at the height of the turntable's top: y becomes 2 * TopY - y. A rotation cannot
	// mirror, so the picture comes out exchanged left and right, and ApplyLens turns the sideways
	// shift round to match.
	reflCam->node().SetPose(eye.Position() * upsideDown + Vec3(0, 2 * TopY, 0),
							LookRotation(eye.ForwardAxis() * upsideDown, eye.UpAxis() * upsideDown));
	lens.ApplyLens(*reflCam, main, true);
}

} // namespace Torvella::AllodolaSim

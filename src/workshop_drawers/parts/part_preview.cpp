/*
 * Draws a slowly turning model of one part into a texture that an image on a panel shows. Build
 * lays out the panel; the first Show of a part sets up a stage with lamps, something to mirror and
 * a camera of its own, and later ones only change the model on the pivot. Each frame turns the
 * pivot and fits the picture to the panel. The two snapshot methods use the same camera, so they
 * need a Show before them.
 */
#include "workshop_drawers/parts/part_preview.h"

#include "engine/core/clock.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/reflection_probe.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr Colour Backdrop{0.12f, 0.12f, 0.13f};
static constexpr int LongerSide = 768;      // of the picture, pixels
static constexpr float ReshapeFrom = 0.08f; // change of the panel's aspect that is worth a new picture
static constexpr float TurnDegPerS = 30;
static constexpr float SnapshotTurn = 35;      // degrees
// Keeps the camera off very small parts: at 2 cm it stands about 8.4 cm away, well beyond its near
// plane of 1 cm.
static constexpr float SmallestRadius = 0.02f; // m

ShopPreview3D& ShopPreview3D::Build(Node& parent, Area area) {
	Image& panel = AllodolaUI::Panel(parent, "Anteprima3D", area, {0.10f, 0.10f, 0.11f});
	ShopPreview3D& preview = panel.node().Add<ShopPreview3D>();
	Image& image = AllodolaUI::Panel(panel.node(), "Immagine", {0.02f, 0.12f, 0.98f, 0.98f}, AllodolaUI::Clear);
	image.catchesPointer = false;
	preview.image = image;
	preview.caption =
		AllodolaUI::Label(panel.node(), "Didascalia", "", 18, {0.02f, 0, 0.98f, 0.12f}, TextAnchor::MiddleCentre);
	return preview;
}

static void AddLamp(Node& stage, std::string_view name, float intensity, Vec3 euler) {
	Node& node = Node::Create(name, &stage);
	node.SetLocalEuler(euler);
	Light& lamp = node.Add<Light>();
	lamp.type = Light::Type::Directional;
	lamp.intensity = intensity;
	lamp.layers = 1u << ShopPreview3D::Layer;
}

/// Metal shows what it mirrors: two soft boxes and a pale wall, which only it sees.
static void AddTent(Node& stage) {
	// Must differ from the preview's own layer, or the camera would draw the panels behind the
	// part.
	constexpr int TentLayer = 29;
	constexpr float Away = 1.5f; // m
	struct Panel {
		Vec3 euler; // from the middle to it
		float size, light;
	};
	static constexpr Panel Panels[] = {
		{{-70, 0, 0}, 2.2f, 2.6f}, {{-15, 225, 0}, 1.2f, 1.8f}, {{-10, 120, 0}, 0.8f, 1}};
	ReflectionProbe& tent = Node::Create("Tenda", &stage).Add<ReflectionProbe>();
	for (const Panel& panel : Panels) {
		const MaterialPtr glow = std::make_shared<Material>(Shader::Unlit(), "Tenda");
		glow->Set("_BaseColor", Colour(panel.light, panel.light, panel.light));
		Node& node = MeshRenderer::Create("Pannello", &tent.node(), Mesh::Quad(), {glow}).node();
		node.layer = TentLayer;
		node.SetLocalPose(Euler(panel.euler) * Forward * Away, Euler(panel.euler));
		node.SetLocalScale(panel.size);
	}
	tent.layers = 1u << TentLayer;
	tent.clearColour = Colour(0.34f, 0.35f, 0.37f);
	tent.projected = false;
	tent.boxSize = Vec3(4);
	// Comes last, since it captures the panels and settings made above.
	tent.Render();
}

void ShopPreview3D::EnsureRig() {
	if (stage) return;
	// Otherwise the main camera could draw the stage as well.
	if (Camera* main = Camera::Main()) main->layers &= ~(1u << Layer);
	stage = Node::Create("AnteprimaNegozio_Palco", stageOwner.Get());
	stage->SetPose(StageOrigin + originOffset, Quat(1, 0, 0, 0));
	pivot = Node::Create("Perno", stage.Get());
	AddLamp(*stage, "Chiave", 1.4f, {35, -40, 0});
	AddLamp(*stage, "Riempimento", 0.6f, {-20, 140, 0});
	AddTent(*stage);

	Camera& camera = Node::Create("CamAnteprimaNegozio", stage.Get()).Add<Camera>();
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = Backdrop;
	camera.layers = 1u << Layer;
	camera.fieldOfView = 28;
	camera.nearPlane = 0.01f;
	camera.farPlane = 10;
	camera.postEffects = camera.shadows = camera.fog = camera.detailLevels = false;
	// The stage may be set up while the component is off; later OnEnable and OnDisable switch
	// this.
	camera.automatic = Running();
	cam = camera;
	FitPicture();
}

// A panel of 600 × 400 has aspect 1.5 and gets 768 × 512 pixels. From there 1.6 is within the
// tolerance of 0.12 and keeps the picture, while 1.7 makes a new one. Before the layout has given
// the panel a height, the first picture is square and stays until a real size is known.
void ShopPreview3D::FitPicture() {
	const Vec2 panel = image ? image->Transform().Size() : Vec2(0);
	const float aspect = panel.y > 1 ? std::clamp(panel.x / panel.y, 0.5f, 3.f) : 1;
	if (const TexturePtr& now = cam->target) {
		const float its = float(now->Width()) / float(now->Height());
		if (panel.y <= 1 || std::abs(aspect - its) < ReshapeFrom * its) return;
	}
	const int shorter = RoundToInt(float(LongerSide) * std::min(aspect, 1 / aspect));
	const int width = aspect >= 1 ? LongerSide : shorter, height = aspect >= 1 ? shorter : LongerSide;
	cam->target = Texture::CreateTarget("AnteprimaNegozio", width, height, {.samples = 4});
	if (image) image->SetTexture(cam->target);
}

/// The turn in which a model's length lies across the picture, degrees.
static float Broadside(const Node& pivot) {
	// Sums up how the vertices spread around the pivot in the horizontal plane; half the
	// arctangent is the angle of their longest direction. A model along x gives 0, one along z
	// gives 180 / 2 = 90, and one without vertices 0.
	float xx = 0, zz = 0, xz = 0;
	for (const MeshRenderer* renderer : pivot.AllBelow<MeshRenderer>())
		for (const Vec3& vertex : renderer->GetMesh()->vertices) {
			const Vec3 point = renderer->node().ToWorld(vertex) - pivot.Position();
			xx += point.x * point.x;
			zz += point.z * point.z;
			xz += point.x * point.z;
		}
	return std::atan2(2 * xz, xx - zz) / 2 * RadToDeg;
}

void ShopPreview3D::Show(const PartPtr& part) {
	const std::string id = part ? part->id : "";
	// The same part again changes nothing, so the turning is not interrupted. Null counts as an
	// empty id and clears the preview.
	if (id == shownId && (id.empty() || stage)) return;
	shownId = id;
	EnsureRig();
	pivot->DestroyChildren();
	pivot->SetLocalRotation(Quat(1, 0, 0, 0)); // the model is measured along the world's axes
	shown = models.Build(part.get(), *pivot);
	// Has to follow the building of the model, as lamps and camera see this layer alone.
	pivot->SetLayerBelow(Layer);
	for (Renderer* renderer : pivot->AllBelow<Renderer>()) renderer->castShadows = ShadowMode::Off;
	if (!shown.bounds.Empty()) Frame();
	pivot->SetLocalEuler({0, Broadside(*pivot) - TurnDegPerS, 0}); // where it arrives a second later
	if (image) image->SetColour(shown.bounds.Empty() ? AllodolaUI::Clear : Colour(1, 1, 1));
	if (caption) caption->SetText(shown.caption);
}

// Fits a sphere around the bounds into the field of view, with 5% to spare: at 28 degrees a radius
// of 0.1 m needs about 0.42 m. Only the size is used and the camera aims at the pivot, so the
// model should lie around it.
void ShopPreview3D::Frame() {
	const float radius = std::max(glm::length(shown.bounds.Size()) / 2, SmallestRadius);
	const float distance = 1.05f * radius / std::tan(cam->fieldOfView / 2 * DegToRad);
	cam->node().SetLocalPosition({0, 0.55f * radius, -distance});
	cam->node().LookAt(pivot->Position());
}

void ShopPreview3D::OnFrame() {
	if (!stage) return;
	// Unscaled time keeps the part turning while the game is paused.
	pivot->RotateAbout(pivot->Position(), Up, TurnDegPerS * float(Clock::UnscaledFrameTime()));
	FitPicture();
}

void ShopPreview3D::OnEnable() {
	if (cam) cam->automatic = true;
}
void ShopPreview3D::OnDisable() {
	if (cam) cam->automatic = false;
}
void ShopPreview3D::OnDestroy() {
	if (stage) stage->Destroy();
}

// Pictures

TexturePtr ShopPreview3D::Snapshot(int size) {
	if (!cam || !cam->target) return nullptr;
	// The same turn for each picture; the pivot is not put back, and goes on from here.
	pivot->SetLocalEuler({0, SnapshotTurn, 0});
	const TexturePtr whole = std::exchange(cam->target, Texture::CreateTarget("Foto", size, size, {.samples = 4}));
	cam->Render();
	// Gives the camera its usual target back, and reads the square one that it had meanwhile.
	const Bytes rgba = std::exchange(cam->target, whole)->Read();
	Bytes rgb;
	rgb.reserve(rgba.size() / 4 * 3);
	// Drops the fourth byte of each pixel, so 16 bytes become 12.
	for (size_t i = 0; i < rgba.size(); i += 4) rgb.insert(rgb.end(), &rgba[i], &rgba[i + 3]);
	return Texture::Create("Foto_" + shownId, size, size, std::move(rgb), Texture::ForScreen);
}

void ShopPreview3D::SaveSnapshot(const std::filesystem::path& path) {
	if (!cam || !cam->target) return;
	cam->Render();
	const size_t width = size_t(cam->target->Width()), height = size_t(cam->target->Height());
	const Bytes rgba = cam->target->Read();
	// Header of a binary PPM: size, highest value, then three raw bytes for each pixel.
	std::string file = "P6\n" + std::to_string(width) + " " + std::to_string(height) + "\n255\n";
	for (size_t row = height; row-- > 0;) // the file begins at the top
		for (size_t pixel = row * width; pixel < (row + 1) * width; ++pixel)
			file.append(reinterpret_cast<const char*>(&rgba[pixel * 4]), 3);
	Files::WriteWhole(path, file);
}

} // namespace Torvella::AllodolaSim

/*
 * Registers scenes that show the engine's parts singly, by module and assembled. A scene loads its
 * models through Place, which also gives them the workshop's materials, then turns and arranges
 * them, and last hands their common bounds to Studio. Studio sets floor, light and fog and lets
 * Frame fit the camera, so a model must lie in its final pose before it is measured. LookFrom can
 * replace the viewing direction of the scenes filled after it.
 */
#include "support/gallery_engine.h"

#include <set>

#include "data/engine_module1.h"
#include "data/engine_module2.h"
#include "data/engine_module3.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/environment.h"
#include "engine/render/model.h"
#include "visuals/engine_materials.h"

namespace Torvella::Tests {

using namespace Engine;
using AllodolaSim::PbrKind;
using AllodolaSim::PBRWorkshopMaterials;

namespace {

// Full vertical angle. Frame computes with it and Studio gives it to the camera; if the two
// differed, the box would no longer fit the picture.
constexpr float LongLens = 22; // degrees
// Read when a scene is filled, not when it is registered. While empty, each scene keeps its own
// direction.
std::optional<Vec3> chosenSide;

/// Replaces the materials of a model, which only have names, by the workshop's.
void Dress(Node& root) {
	// Works on a copy of the renderer's list and sets it back whole. A material whose name matches
	// no kind stays as loaded.
	for (MeshRenderer* renderer : root.AllBelow<MeshRenderer>()) {
		std::vector<MaterialPtr> materials = renderer->Materials();
		for (MaterialPtr& material : materials)
			for (const PbrKind kind : PBRWorkshopMaterials::All())
				if (material->name == "M1_" + std::string(AllodolaSim::PbrKindNames[size_t(kind)]))
					material = PBRWorkshopMaterials::Get(kind);
		renderer->SetMaterials(std::move(materials));
	}
}

// Returns null when the model can't be loaded, and the callers then leave that part out.
Node* Place(std::string_view mesh, Node* parent) {
	const ModelPtr model = Model::Load("AllodolaSim/EngineM1/Prefabs/" + std::string(mesh));
	if (!model) return nullptr;
	Node& node = model->Instantiate(parent);
	Dress(node);
	return &node;
}

Box BoundsOf(Node& root) {
	Box box;
	for (MeshRenderer* renderer : root.AllBelow<MeshRenderer>()) box.Add(renderer->MeshBounds());
	return box;
}

/// How far a camera must stand back to see the whole box, and its middle in the picture.
void Frame(Camera& camera, const Box& box, Vec3 way) {
	// `way` points from the box to the camera. `look` turns camera space into the world and `back`
	// does the reverse, so corners can be compared with the picture's edges along x and y.
	const Quat look = LookRotation(-way), back = glm::conjugate(look);
	// Half the picture's height at 1 m, less 8 % as a margin: tan 11° * 0.92 = 0.179.
	const float high = std::tan(LongLens / 2 * DegToRad) * 0.92f,
				wide = high * camera.PixelSize().x / camera.PixelSize().y;
	Vec3 centre = box.Centre();
	float distance = 0;
	// Moving the centre changes how far back the camera must stand, and the distance changes where
	// the middle appears, so both are approached in turns.
	for (int round = 0; round < 4; ++round) {
		// Starts above zero so that a box without size doesn't divide by zero below.
		distance = 0.01f;
		const auto corners = [&](auto call) {
			for (int i = 0; i < 8; ++i)
				call(back * (Vec3{i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y,
								  i & 4 ? box.max.z : box.min.z} -
							 centre));
		};
		corners([&](Vec3 p) {
			// A corner is inside when |p.y| <= high * (p.z + distance), solved here for the
			// distance. One 0.1 m up and 0.05 m nearer than the centre needs 0.1 / 0.179 + 0.05 =
			// 0.61 m.
			distance = std::max({distance, std::abs(p.x) / wide - p.z, std::abs(p.y) / high - p.z});
		});
		Vec2 low(INFINITY), top(-INFINITY);
		corners([&](Vec3 p) {
			const Vec2 seen = Vec2(p) / (p.z + distance);
			low = glm::min(low, seen), top = glm::max(top, seen);
		});
		// The middle of the seen extent, scaled to metres at the centre's depth, moves the centre
		// sideways and up but not along the view.
		centre += look * Vec3((low + top) * 0.5f * distance, 0);
	}
	camera.node().SetPosition(centre + way * distance);
	camera.node().SetRotation(look);
}

/// A bench in the studio's light, and a camera that sees all of `box` from a direction.
void Studio(const Box& box, Vec3 from) {
	constexpr Colour Ground{0.3f, 0.31f, 0.33f};
	const float size = glm::length(box.Size());
	Environment& air = Environment::Current();
	air.ambientSky = {0.82f, 0.84f, 0.88f}; // a workshop with pale walls
	air.ambientEquator = {0.6f, 0.6f, 0.6f};
	air.ambientGround = {0.36f, 0.34f, 0.32f};
	MeshRenderer& ground =
		MeshRenderer::Create("Piano", nullptr, Mesh::Plane(), {Material::Create("Piano", Ground, 0, 0.3f)});
	// The floor lies at the lowest point of the box, so the model rests on it however it was
	// turned.
	ground.node().SetPosition({box.Centre().x, box.min.y, box.Centre().z});

	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = LongLens;
	camera.nearPlane = 0.01f;
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = Ground;
	const Vec3 way = glm::normalize(chosenSide.value_or(from));
	Frame(camera, box, way);
	const float distance = glm::distance(camera.node().Position(), box.Centre());
	air.fog = Environment::Fog::Linear; // the bench has no end
	air.fogColour = Ground;
	// The farthest corner is half a diagonal behind the middle, so fog from 0.6 diagonals on
	// leaves the model clear. Floor, fog and background share one colour, which hides the horizon.
	air.fogStart = distance + 0.6f * size;
	air.fogEnd = distance + 3 * size;

	// The lamps keep their places relative to the camera.
	Node& focus = Node::Create("Sguardo");
	// Height is left out, so the lamps follow the camera round the model but don't tilt with it.
	focus.SetRotation(LookRotation(Vec3{-way.x, 0, -way.z}));
	PBRWorkshopMaterials::SetupStudio(&focus, box.Centre());
}

std::vector<M1Part> PartsOf(int module) {
	return module == 1   ? EngineModule1Spec::Parts()
		   : module == 2 ? EngineModule2Spec::Parts()
						 : EngineModule3Spec::Parts();
}

/// As it lies on the trolley.
Node* PlaceAtRest(const M1Part& part, Node* parent) {
	Node* node = Place(part.mesh, parent);
	if (node) node->SetRotation(Euler(part.restEuler));
	return node;
}

void ShowPart(const M1Part& part) {
	if (Node* node = PlaceAtRest(part, nullptr)) Studio(BoundsOf(*node), {0.55f, 0.6f, -1});
}

/// Every model of the module once, in rows, the large ones behind.
void ShowModule(int module) {
	Node& all = Node::Create("Modulo");
	std::vector<std::pair<Node*, Vec3>> parts;
	// Parts that share a mesh are shown once; the mesh is noted before loading, so a missing one
	// is tried just once.
	std::set<std::string> known;
	for (const M1Part& part : PartsOf(module))
		if (Node* node = known.insert(part.mesh).second ? PlaceAtRest(part, &all) : nullptr)
			parts.push_back({node, BoundsOf(*node).Size()});
	// The camera looks from negative z and rows advance that way, so the deepest parts come first
	// and stand at the back. Equal ones keep their order in the module.
	std::stable_sort(parts.begin(), parts.end(), [](auto& a, auto& b) { return a.second.z > b.second.z; });
	float area = 0;
	for (const auto& [part, size] : parts) area += (size.x + 0.02f) * (size.z + 0.02f);
	// Aims at a field 2.2 times as wide as deep: an area of 0.5 m² gives a width of 1.05 m and a
	// depth of about 0.48.
	const float width = std::sqrt(area * 2.2f);
	float x = 0, z = 0, depth = 0;
	for (const auto& [part, size] : parts) {
		if (x + size.x > width) x = 0, z -= depth + 0.02f, depth = 0;
		const Box box = BoundsOf(*part);
		// Shifts by the bounds, not the model's origin: left edge to x, underside to 0, back edge
		// to z.
		part->SetPosition(part->Position() + Vec3{x, 0, z} - Vec3{box.min.x, box.min.y, box.max.z});
		x += size.x + 0.02f;
		depth = std::max(depth, size.z);
	}
	if (!parts.empty()) Studio(BoundsOf(all), {0, 1.2f, -1});
}

void ShowEngine(Vec3 from) {
	Node& engine = Node::Create("Motore");
	for (int module = 1; module <= 3; ++module)
		for (const M1Part& part : PartsOf(module)) {
			if (!EngineModule3Spec::IsDefault(&part)) continue;
			// Positions are in millimetres, so 85 becomes 0.085 m. The pose is local to `engine`,
			// which lets one turn below carry all parts along.
			if (Node* node = Place(part.mesh, &engine)) node->SetLocalPose(part.posMm * 0.001f, part.Rot());
		}
	engine.SetRotation(Euler(0, 0, 90)); // as it lies in the scooter, the exhaust below
	Studio(BoundsOf(engine), from);
}

} // namespace

// Yaw and pitch in degrees; 0 and 0 put the camera on the -Forward side, looking along Forward.
// Call it before the scene is filled.
void LookFrom(float yaw, float pitch) { chosenSide = Euler(pitch, yaw, 0) * -Forward; }

void RegisterEngineGallery() {
	for (int module = 1; module <= 3; ++module) {
		// A mesh used by several parts registers once, for the first of them. The lambda copies
		// the part, since the list from PartsOf is gone when the scene is opened.
		for (const M1Part& part : PartsOf(module))
			if (!Scenes::IsInBuild("Part_" + part.mesh))
				Scenes::Register("Part_" + part.mesh, [part] { ShowPart(part); });
		Scenes::Register("Module_" + std::to_string(module), [module] { ShowModule(module); });
	}
	Scenes::Register("Engine_Front", [] { ShowEngine({0.3f, 0.25f, -1}); });
	Scenes::Register("Engine_Back", [] { ShowEngine({-0.3f, 0.25f, 1}); });
	Scenes::Register("Engine_Left", [] { ShowEngine({-1, 0.25f, 0.3f}); });
	Scenes::Register("Engine_Right", [] { ShowEngine({1, 0.25f, -0.3f}); });
}

} // namespace Torvella::Tests

#include "support/gallery/engine.h"

#include <set>

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/model.h"
#include "support/photo_studio.h"
#include "visuals/engine/engine_materials.h"

namespace Torvella::Tests {

using namespace Engine;
using AllodolaSim::PbrKind;
using AllodolaSim::PBRWorkshopMaterials;

namespace {

constexpr float LongLens = 22; // degrees
constexpr Vec3 Usual{0.55f, 0.7f, -1};
std::optional<Vec3> chosenSide;

/// Replaces the materials of a model, which only have names, by the workshop's.
void Dress(Node& root) {
	for (MeshRenderer* renderer : root.AllBelow<MeshRenderer>()) {
		std::vector<MaterialPtr> materials = renderer->Materials();
		for (MaterialPtr& material : materials)
			for (const PbrKind kind : PBRWorkshopMaterials::All())
				if (material->name == "M1_" + std::string(AllodolaSim::PbrKindNames[size_t(kind)]))
					material = PBRWorkshopMaterials::Get(kind);
		renderer->SetMaterials(std::move(materials));
	}
}

Node* Place(std::string_view mesh, Node* parent) {
	const ModelPtr model = Model::Load("AllodolaSim/EngineM1/Prefabs/" + std::string(mesh));
	if (!model) return nullptr;
	Node& node = model->Instantiate(parent);
	Dress(node);
	return &node;
}

/// How far a camera must stand back to see the whole box, and its middle in the picture.
void Frame(Camera& camera, const Box& box, Vec3 way) {
	const Quat look = LookRotation(-way), back = glm::conjugate(look);
	const float high = std::tan(LongLens / 2 * DegToRad) * 0.92f,
				wide = high * camera.PixelSize().x / camera.PixelSize().y;
	Vec3 centre = box.Centre();
	float distance = 0;
	for (int round = 0; round < 4; ++round) {
		distance = 0.01f;
		const auto corners = [&](auto call) {
			for (int i = 0; i < 8; ++i)
				call(back * (Vec3{i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y,
								  i & 4 ? box.max.z : box.min.z} -
							 centre));
		};
		corners([&](Vec3 p) {
			distance = std::max({distance, std::abs(p.x) / wide - p.z, std::abs(p.y) / high - p.z});
		});
		Vec2 low(INFINITY), top(-INFINITY);
		corners([&](Vec3 p) {
			const Vec2 seen = Vec2(p) / (p.z + distance);
			low = glm::min(low, seen), top = glm::max(top, seen);
		});
		centre += look * Vec3((low + top) * 0.5f * distance, 0);
	}
	camera.node().SetPosition(centre + way * distance);
	camera.node().SetRotation(look);
}

/// A camera that sees all of `box` from a direction, and the studio's light.
void Studio(const Box& box, Vec3 from) {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = LongLens;
	camera.nearPlane = 0.01f;
	Frame(camera, box, glm::normalize(chosenSide.value_or(from)));
	LightAsInStudio(camera, box, {0.34f, 0.385f, 0.435f}); // blue: neither aluminium nor rubber is lost on it
}

/// How high a part's middle lies above what it stands on when `down` points downwards. Lowest = it lies still.
float Height(const std::vector<Vec3>& points, Vec3 middle, Vec3 down) {
	float reach = 0;
	for (const Vec3 point : points) reach = std::max(reach, glm::dot(point - middle, down));
	return reach;
}

/// Lets a part fall over that would not stand so, or only on an edge, and turns what is long across the picture.
void Settle(Node& part) {
	std::vector<Vec3> points;
	Vec3 middle(0);
	float area = 0;
	for (MeshRenderer* renderer : part.AllBelow<MeshRenderer>()) {
		const Mesh& mesh = *renderer->GetMesh();
		const size_t before = points.size();
		for (const Vec3 vertex : mesh.vertices) points.push_back(renderer->node().ToWorld(vertex));
		for (const auto& corners : mesh.submeshes)
			for (size_t i = 0; i < corners.size(); i += 3) {
				const Vec3 a = points[before + corners[i]], b = points[before + corners[i + 1]],
						   c = points[before + corners[i + 2]];
				const float size = glm::length(glm::cross(b - a, c - a));
				middle += (a + b + c) * (size / 3);
				area += size;
			}
	}
	middle /= area;
	Vec3 down = -Up;
	float lowest = Height(points, middle, down);
	const auto attempt = [&](Vec3 way) {
		const float height = Height(points, middle, way);
		if (height >= lowest) return false;
		lowest = height, down = way;
		return true;
	};
	const auto fall = [&] {
		for (float step = 0.1f; step > 1e-4f;) {
			const Vec3 side = glm::normalize(glm::cross(down, std::abs(down.y) < 0.9f ? Up : Right));
			const Vec3 other = glm::cross(down, side);
			bool better = false;
			for (int i = 0; i < 12 && !better; ++i) {
				const Vec2 way = Vec2{std::cos(0.5236f * float(i)), std::sin(0.5236f * float(i))} * step;
				better = attempt(glm::normalize(down + side * way.x + other * way.y));
			}
			if (!better) step *= 0.6f;
		}
	};
	fall();
	const Vec3 nearest = down;
	const float standing = lowest;
	for (int i = 0; i < 400; ++i) { // evenly over the sphere
		const float y = 1 - (float(i) + 0.5f) / 200, turn = 2.399963f * float(i), flat = std::sqrt(1 - y * y);
		attempt({flat * std::cos(turn), y, flat * std::sin(turn)});
	}
	fall();
	if (lowest > 0.7f * standing) down = nearest;
	if (down.y < -0.999f) return;
	part.SetRotation(FromTo(down, -Up) * part.Rotation());

	// Its length lies across the picture, the heavier end in front: heads show what they are turned with.
	const Quat turned = FromTo(down, -Up);
	float xx = 0, xz = 0, zz = 0;
	for (const Vec3 point : points) {
		const Vec3 p = turned * (point - middle);
		xx += p.x * p.x, xz += p.x * p.z, zz += p.z * p.z;
	}
	const float heading = 0.5f * std::atan2(2 * xz, xx - zz) * RadToDeg;
	part.SetRotation(AngleAxis(heading, Up) * part.Rotation());
	const Quat along = AngleAxis(heading, Up) * turned;
	float left = 0, right = 0, deep = 0;
	for (const Vec3 point : points) {
		const Vec3 p = along * (point - middle);
		left = std::max(left, -p.x), right = std::max(right, p.x), deep = std::max(deep, std::abs(p.z));
	}
	const bool slender = left + right > 12 * deep;
	part.SetRotation(AngleAxis((slender ? 12.f : 24.f) + (left < right ? 180.f : 0.f), Up) * part.Rotation());
}

std::vector<M1Part> PartsOf(int module) {
	return module == 1   ? EngineModule1Spec::Parts()
		   : module == 2 ? EngineModule2Spec::Parts()
						 : EngineModule3Spec::Parts();
}

/// Parts that lie the other way up, or are seen from elsewhere, than they would by themselves: to see what makes them
/// what they are.
struct View {
	std::string_view mesh;
	Vec3 turn; // degrees
	Vec3 from = Usual;
};
constexpr Vec3 TurnedOver{180, 0, 0}, Higher{0.55f, 1, -1}, FromAbove{0.45f, 1.5f, -1};
constexpr View Views[] = {
	{"M1_Cilindro", {0, 0, 0}, {-0.85f, 0.62f, -1}},
	{"M1_Cuffia", {0, 170, 0}, {0.55f, 0.6f, -1}},
	{"M1_Semicarter_Frizione", {0, 0, 0}, {0, 1.2f, -1}},
	{"M1_Semicarter_Volano", {0, -90, 0}, {0.1f, 1.2f, -1}},
	{"M1_Testata", {0, 0, 0}, {0.45f, 1, -1}},
	{"M2_Asse_Ruota", {0, 0, 0}, {0, 0.7f, -1}},
	{"M2_Asta_Selettore", {0, 0, 0}, {-0.5f, 0.7f, -1}},
	{"M2_Astuccio_16x22x12", {0, 0, 0}, FromAbove},
	{"M2_Campana", TurnedOver, FromAbove},
	{"M2_Carterino_Frizione", {0, 0, 0}, Higher},
	{"M2_Corona_61", {0, 0, 0}, Higher},
	{"M2_Cuscinetto_16005", {0, 0, 0}, FromAbove},
	{"M2_Cuscinetto_6200", {0, 0, 0}, FromAbove},
	{"M2_Cuscinetto_6204", {0, 0, 0}, FromAbove},
	{"M2_Cuscinetto_6303", {0, 0, 0}, FromAbove},
	{"M2_Cuscinetto_NU204", {0, 0, 0}, FromAbove},
	{"M2_Disco_Pressione", TurnedOver, FromAbove},
	{"M2_Ganascia", {0, 110, 0}, Higher},
	{"M2_Gommino_Pedivella", {0, 180, 0}},
	{"M2_Ingranaggio_1", {0, 0, 0}, FromAbove},
	{"M2_Ingranaggio_2", {0, 0, 0}, FromAbove},
	{"M2_Ingranaggio_3", {0, 0, 0}, FromAbove},
	{"M2_Ingranaggio_4", {0, 0, 0}, FromAbove},
	{"M2_Ingranaggio_Avviamento", TurnedOver},
	{"M2_Multiplo", {0, 0, 0}, {-0.7f, 0.6f, -1}},
	{"M2_Paraolio_20x32x7", TurnedOver, FromAbove},
	{"M2_Paraolio_22_7x47x7", {0, 0, 0}, FromAbove},
	{"M2_Scatola_Selettore", {0, 180, 0}},
	{"M2_Tamburo", {0, 0, 0}, Higher},
	{"M3_Bobina_AT", {0, 0, 0}, {-1, 0.9f, -0.6f}},
	{"M3_Carburatore", {0, 0, 0}, {-1, 0.55f, -0.1f}},
	{"M3_Coperchio_Carburatore", TurnedOver},
	{"M3_Coprivolano", TurnedOver},
	{"M3_Filtro_Aria", {0, 0, 0}, {-0.45f, 0.6f, -1}},
	{"M3_Ghigliottina", TurnedOver, {-1, 0.9f, -0.5f}},
	{"M3_Pipetta", {0, 0, 0}, {-0.6f, 1.2f, -0.8f}},
	{"M3_Scatola_BT", {0, 0, 0}, {1, 0.6f, 0.2f}},
	{"M3_Statore", {0, 0, 0}, {0.5f, 1, -1}},
	{"M3_Vaschetta", TurnedOver},
	{"M3_Volano", TurnedOver},
};

const View* ViewOf(std::string_view mesh) {
	for (const View& view : Views)
		if (view.mesh == mesh) return &view;
	return nullptr;
}

/// As it would lie on a bench.
Node* PlaceAtRest(const M1Part& part, Node* parent) {
	Node* node = Place(part.mesh, parent);
	if (!node) return nullptr;
	node->SetRotation(Euler(part.restEuler));
	Settle(*node);
	if (const View* view = ViewOf(part.mesh)) node->SetRotation(Euler(view->turn) * node->Rotation());
	return node;
}

void ShowPart(const M1Part& part) {
	const View* view = ViewOf(part.mesh);
	Node* node = PlaceAtRest(part, nullptr);
	if (!node) return;
	Studio(ExactBounds(*node), view ? view->from : Usual);
}

/// Every model of the module once, as in a parts list: in rows of one height on the picture, the small ones in front
/// and larger than life.
void ShowModule(int module) {
	Node& all = Node::Create("Modulo");
	struct Item {
		Node* node;
		Vec3 size;
	};
	std::vector<Item> items;
	std::set<std::string> known;
	float largest = 0;
	for (const M1Part& part : PartsOf(module))
		if (Node* node = known.insert(part.mesh).second ? PlaceAtRest(part, &all) : nullptr) {
			items.push_back({node, ExactBounds(*node).Size()});
			largest = std::max(largest, glm::length(items.back().size));
		}
	float area = 0;
	for (Item& item : items) {
		const float scale = std::pow(largest / glm::length(item.size), 0.55f);
		item.node->SetLocalScale(scale);
		item.size *= scale;
		area += (item.size.x + 0.1f * largest) * (item.size.z + 0.5f * item.size.y + 0.1f * largest);
	}
	std::stable_sort(items.begin(), items.end(),
					 [](const Item& a, const Item& b) { return a.size.z + a.size.y > b.size.z + b.size.y; });
	const float gap = 0.07f * largest, width = std::sqrt(area * 1.5f);
	float z = 0;
	for (size_t first = 0; first < items.size();) {
		// As many as fit side by side, spread over the whole width.
		size_t last = first;
		float taken = 0, depth = 0, height = 0;
		for (;
			 last < items.size() && (last == first || taken + items[last].size.x + gap * float(last - first) <= width);
			 ++last) {
			taken += items[last].size.x;
			depth = std::max(depth, items[last].size.z);
			height = std::max(height, items[last].size.y);
		}
		const float space = last - first > 1 && last < items.size() ? (width - taken) / float(last - first - 1) : gap;
		float x = 0;
		for (size_t i = first; i < last; ++i) {
			const Box box = ExactBounds(*items[i].node);
			items[i].node->SetPosition(items[i].node->Position() + Vec3{x, 0, z} -
									   Vec3{box.min.x, box.min.y, box.Centre().z + depth / 2});
			x += items[i].size.x + space;
		}
		// What stands high must not hide the row behind it.
		z -= depth + gap;
		if (last < items.size()) {
			float next = 0;
			for (size_t i = last; i < std::min(items.size(), last + 12); ++i) next = std::max(next, items[i].size.y);
			z -= 0.6f * next;
		}
		first = last;
	}
	if (items.empty()) return;
	Studio(ExactBounds(all), {0, 2, -1});
}

void ShowEngine(Vec3 from) {
	Node& engine = Node::Create("Motore");
	for (int module = 1; module <= 3; ++module)
		for (const M1Part& part : PartsOf(module)) {
			if (!EngineModule3Spec::IsDefault(&part)) continue;
			if (Node* node = Place(part.mesh, &engine)) node->SetLocalPose(part.posMm * 0.001f, part.Rot());
		}
	engine.SetRotation(Euler(0, 0, 90)); // as it lies in the scooter, the exhaust below
	Studio(ExactBounds(engine), from);
}

} // namespace

void LookFrom(float yaw, float pitch) { chosenSide = Euler(pitch, yaw, 0) * -Forward; }

void RegisterEngineGallery() {
	for (int module = 1; module <= 3; ++module) {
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

#include <meshoptimizer.h>

#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/core/files.h"
#include "engine/core/random.h"
#include "engine/render/model.h"
#include "maps.h"
#include "shade.h"

/// The engine under the frame: the same parts as on the engine stand, with fewer triangles.
namespace Torvella::Models {

using Engine::Vec3;

/// From the engine's own frame to the scooter's, mm: its x points up, its y ahead, its z to the right. Between tyre and
/// cowl there is less room than on the stand, so away from the cylinder it is drawn in sideways.
static Point3 OnScooter(Vec3 p, double right) {
	const double side = p.z < 0 ? 0.5 + 0.5 * Ease(20, 75, p.y) : right;
	return {120 + p.z * side, 212.4 + p.x, 137.6 + p.y};
}

constexpr double Drawn = 0.52;

static Look LookOf(std::string_view material) {
	constexpr std::pair<std::string_view, Look> Rows[] = {
		{"M1_AluCast", Look::CastAlu},  {"M1_AluMachined", Look::CastAlu},  {"M1_CastIron", Look::Iron},
		{"M1_RubberNBR", Look::Rubber}, {"M1_PlasticBlack", Look::Plastic}, {"M1_Ceramic", Look::White},
		{"M1_Brass", Look::Brass},      {"M1_Copper", Look::Brass},         {"M1_PistonCrown", Look::Aluminium},
		{"M1_Gasket", Look::Gasket},    {"M1_SteelBlack", Look::Iron},      {"M1_BoreHoned", Look::Iron}};
	for (const auto& [name, look] : Rows)
		if (name == material) return look;
	return Look::Steel;
}

/// Each corner takes its light from the triangles round it that face its own way, most from the large ones: so flat
/// faces stay flat, domes round and edges sharp.
static Skin Lit(const std::vector<Vec3>& points, const std::vector<uint32_t>& corners) {
	constexpr float SameSide = 0.72f; // cosine
	const auto area = [&](size_t corner) {
		const uint32_t* abc = &corners[corner - corner % 3];
		return glm::cross(points[abc[1]] - points[abc[0]], points[abc[2]] - points[abc[0]]);
	};
	std::vector<std::vector<Vec3>> around(points.size());
	for (size_t i = 0; i < corners.size(); ++i) around[corners[i]].push_back(area(i));

	Skin skin;
	std::map<std::pair<uint32_t, std::array<int, 3>>, uint32_t> known;
	for (size_t i = 0; i < corners.size(); ++i) {
		Vec3 sum(0);
		for (const Vec3 other : around[corners[i]])
			if (glm::dot(Engine::Normalise(other), Engine::Normalise(area(i))) > SameSide) sum += other;
		const Vec3 normal = sum == Vec3(0) ? Engine::Up : glm::normalize(sum);
		const std::array<int, 3> key{int(normal.x * 60), int(normal.y * 60), int(normal.z * 60)};
		const auto [there, fresh] = known.try_emplace({corners[i], key}, uint32_t(skin.points.size()));
		if (fresh) skin.points.emplace_back(points[corners[i]]), skin.normals.push_back(normal);
		skin.corners.push_back(there->second);
	}
	return skin;
}

/// The same surface with at most so many triangles, unless it would stray further than `tolerance` mm.
static Skin Coarse(const Skin& fine, size_t most, double tolerance) {
	std::vector<Vec3> exact(fine.points.begin(), fine.points.end());
	std::vector<uint32_t> weld(exact.size()), left(fine.corners);
	const size_t count =
		meshopt_generateVertexRemap(weld.data(), nullptr, exact.size(), exact.data(), exact.size(), sizeof(Vec3));
	std::vector<Vec3> joined(count);
	for (size_t i = 0; i < exact.size(); ++i) joined[weld[i]] = exact[i];
	for (uint32_t& corner : left) corner = weld[corner];
	const float scale = meshopt_simplifyScale(&joined[0].x, count, sizeof(Vec3));
	left.resize(meshopt_simplify(left.data(), left.data(), left.size(), &joined[0].x, count, sizeof(Vec3),
								 std::min(most * 3, left.size()), float(tolerance) / scale, 0, nullptr));
	return Lit(joined, left);
}

static std::vector<M1Part> AllParts() {
	std::vector<M1Part> all;
	for (const auto& parts : {EngineModule1Spec::Parts(), EngineModule2Spec::Parts(), EngineModule3Spec::Parts()})
		all.insert(all.end(), parts.begin(), parts.end());
	return all;
}

/// Adds an engine part's model, with all its triangles, where it stands on the scooter.
static void AddFine(Item& item, const std::filesystem::path& folder, std::string_view name, double right) {
	static const std::vector<M1Part> all = AllParts();
	const auto part = std::find_if(all.begin(), all.end(), [&](const M1Part& p) { return p.mesh == name; });
	if (part == all.end()) throw std::runtime_error("there is no engine part " + std::string(name));
	const Engine::ModelPtr model =
		Engine::Model::FromGlb(name, Engine::Files::ReadBytes(folder / (std::string(name) + ".glb")));
	for (const auto& piece : model->parts) {
		if (!piece.mesh) continue;
		Skin fine;
		for (size_t i = 0; i < piece.mesh->vertices.size(); ++i) {
			const Vec3 place = part->posMm + part->Rot() * (piece.mesh->vertices[i] * 1000.f),
					   light = part->Rot() * piece.mesh->normals[i];
			fine.points.push_back(OnScooter(place, right));
			const double drawn = (OnScooter(place + Vec3{0, 0, 1}, right) - fine.points.back()).x;
			fine.normals.push_back(Engine::Normalise(Vec3{light.z / float(drawn), light.x, light.y}));
		}
		// Cast and machined faces of one casting are thinned together, or they would part at their borders.
		std::map<Look, std::vector<uint32_t>> looks;
		for (size_t i = 0; i < piece.mesh->submeshes.size(); ++i) {
			std::vector<uint32_t>& corners = looks[LookOf(piece.materials[i]->name)];
			corners.insert(corners.end(), piece.mesh->submeshes[i].begin(), piece.mesh->submeshes[i].end());
		}
		for (const auto& [look, corners] : looks) {
			fine.corners = corners;
			item.Add(look, fine);
		}
	}
}

/// Leaves an item about so many triangles.
static void Thin(Item& item, size_t most) {
	size_t corners = 0;
	for (const Item::Coat& coat : item.coats) corners += coat.skin.corners.size();
	for (Item::Coat& coat : item.coats)
		coat.skin = Coarse(coat.skin, std::max<size_t>(12, most * coat.skin.corners.size() / corners), 3);
}

/// Whether any way leads from a place on a surface into the open.
static bool IsSeen(const Engine::TriangleTree& tree, Point3 at, Vec3 normal) {
	Engine::Random random(1);
	for (int ray = 0; ray < 14; ++ray) {
		float distance = 400;
		Vec3 struck;
		const Vec3 way = Engine::Normalise(normal + random.InSphere() * 1.3f);
		if (!tree.Hit({Vec3(at) + normal * 0.4f, way}, distance, struck)) return true;
	}
	return false;
}

/// Its end beside the rear wheel is drawn anew as the gears' housing: the lugs there, which thinning would leave
/// ragged, are drawn into that.
static void TuckIntoGearHousing(Skin& skin) {
	for (Point3& p : skin.points) {
		const Point2 off{p.y - WheelRadius, p.z},
			tucked = off * std::min(1.0, (GearHousingRadius - 4) / glm::length(off));
		if (p.x > GearHousingBack && p.z < 12) p = {p.x, WheelRadius + tucked.x, tucked.y};
	}
}

/// The swing arm's eye is drawn in further, or it would pierce the nose of the drop over it.
static void TuckUnderDrop(Skin& skin) {
	constexpr double DrawnIn = 0.76; // of its reach to the right of the cylinder's plane
	for (Point3& p : skin.points)
		if (p.x > FanCentre.x) p.x = glm::mix(FanCentre.x, p.x, glm::mix(1.0, DrawnIn, Ease(270, 300, p.z)));
}

/// The crankcase is never opened on the scooter: its inside gives its triangles to the outside.
static void DropInsideOfCrankcase() {
	const auto isCase = [](const Item& item) { return item.name.starts_with("ALD_carter_"); };
	const Engine::TriangleTree closed =
		Together(Items(), [&](const Item& item, const Item::Coat&) { return isCase(item); });
	const auto unseen = [&](Point3 middle, Vec3 normal) { return !IsSeen(closed, middle, normal); };
	for (Item& item : Items())
		if (isCase(item))
			for (Item::Coat& coat : item.coats) {
				TuckIntoGearHousing(coat.skin.Drop(unseen));
				TuckUnderDrop(coat.skin);
			}
}

/// The fan's own grille stands where the stand's cover has louvres.
static void DropLouvres(Item& cover) {
	constexpr double MouthRadius = 45.4;
	for (Item::Coat& coat : cover.coats)
		coat.skin.Drop([](Point3 p, Vec3) { return std::hypot(p.y - FanCentre.y, p.z - FanCentre.z) < MouthRadius; });
}

/// The cowl's right side is on the castings' map, its others are plain.
static void MapCowl(Item& cowl) {
	constexpr float Sideways = 0.25f; // cosine
	const Skin whole = cowl.coats.at(0).skin;
	cowl.coats.clear();
	for (const bool right : {true, false}) {
		Skin skin = whole;
		skin.Drop([=](Point3 p, Vec3 normal) { return (normal.x > Sideways && p.x > FanCentre.x) != right; });
		(right ? LayOnCastings : LayOnPlainCowl)(cowl.Add(Look::Casting, skin).coats.back());
	}
}

Skin AddEngine(const std::filesystem::path& parts) {
	struct Row {
		const char* node;
		std::initializer_list<std::string_view> models;
		size_t triangles;
		double right; // how far it is drawn in on that side
	};
	const Row rows[] = {
		{"ALD_carter_sx", {"M1_Semicarter_Frizione", "M2_Carterino_Frizione"}, 2050, 0.6},
		{"ALD_carter_dx", {"M1_Semicarter_Volano"}, 2100, 0.6},
		{"ALD_albero_motore", {"M2_Semialbero_Volano", "M2_Semialbero_Frizione", "M2_Biella"}, 300, Drawn},
		{"ALD_pistone", {"M1_Pistone"}, 450, 1.04}, // widest along its pin, which tells the bench how it lies,
		{"ALD_cilindro", {"M1_Cilindro"}, 1400, 0.82},
		{"ALD_testa", {"M1_Testata"}, 800, 0.82},
		{"ALD_candela", {"M1_Candela", "M3_Pipetta"}, 600, 0.82},
		{"ALD_cavo_candela", {"M3_Cavo_AT"}, 220, 0.82},
		{"ALD_cuffia_cilindro", {"M1_Cuffia"}, 2300, 0.82},
		{"ALD_coperchio_volano", {"M3_Coprivolano"}, 1350, Drawn},
		{"ALD_volano", {"M3_Volano"}, 450, Drawn},
		{"ALD_carburatore", {"M3_Carburatore", "M3_Vaschetta", "M3_Coperchio_Carburatore", "M3_Collettore"}, 3000, 0.6},
		{"ALD_filtro_aria", {"M3_Filtro_Aria"}, 900, 0.6},
	};
	for (const Row& row : rows) {
		Item& item = NewItem(row.node, row.node == std::string("ALD_carter_sx") ? "" : "ALD_carter_sx");
		for (const std::string_view model : row.models) AddFine(item, parts, model, row.right);
	}
	DropInsideOfCrankcase();
	Item &cowl = Find("ALD_cuffia_cilindro"), &fanCover = Find("ALD_coperchio_volano");
	DropLouvres(fanCover);
	Skin fineCovers = cowl.coats.at(0).skin;
	fineCovers.Add(fanCover.coats.at(0).skin);
	for (const Row& row : rows) Thin(Find(row.node), row.triangles);
	// The filter breathes out of the frame's middle. A tuned one stands in the middle of both, clear of the body's
	// side.
	Find("ALD_filtro_aria")
		.Add(Look::Plastic, Hose({{112, 480, -58}, {88, 479, -80}, {50, 477, -86}, {-32, 474, -86}}, 24, 6));
	MapCowl(cowl);
	for (Item::Coat& coat : fanCover.coats) coat.material = int(Look::Casting);
	return fineCovers;
}

} // namespace Torvella::Models

#include <meshoptimizer.h>

#include "data/engine_module1.h"
#include "data/engine_module2.h"
#include "data/engine_module3.h"
#include "engine/core/files.h"
#include "engine/render/model.h"
#include "scooter.h"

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

/// The same surface with at most so many triangles. Each corner keeps that light of its place which suits its triangle
/// best, so that domes stay round and edges sharp.
static Skin Coarse(const Skin& fine, size_t most, double tolerance) {
	std::vector<Vec3> exact(fine.points.begin(), fine.points.end());
	std::vector<uint32_t> weld(exact.size()), left(fine.corners);
	const size_t count =
		meshopt_generateVertexRemap(weld.data(), nullptr, exact.size(), exact.data(), exact.size(), sizeof(Vec3));
	std::vector<Vec3> joined(count);
	std::vector<std::vector<Vec3>> lights(count);
	for (const uint32_t corner : fine.corners) lights[weld[corner]].push_back(fine.normals[corner]);
	for (size_t i = 0; i < exact.size(); ++i) joined[weld[i]] = exact[i];
	for (uint32_t& corner : left) corner = weld[corner];
	const float scale = meshopt_simplifyScale(&joined[0].x, count, sizeof(Vec3));
	left.resize(meshopt_simplify(left.data(), left.data(), left.size(), &joined[0].x, count, sizeof(Vec3),
								 std::min(most * 3, left.size()), float(tolerance) / scale, 0, nullptr));

	Skin skin;
	std::map<std::pair<uint32_t, std::array<int, 3>>, uint32_t> known;
	for (uint32_t i = 0; i < left.size(); ++i) {
		const uint32_t* abc = &left[i - i % 3];
		const Vec3 a = joined[abc[0]],
				   flat = Engine::Normalise(glm::cross(joined[abc[1]] - a, joined[abc[2]] - a) * 100.f);
		Vec3 normal = flat;
		float best = 0.7f; // what is turned away further belongs to another side
		for (const Vec3 light : lights[left[i]])
			if (glm::dot(light, flat) > best) best = glm::dot(light, flat), normal = light;
		const std::array<int, 3> key{int(normal.x * 60), int(normal.y * 60), int(normal.z * 60)};
		const auto [there, fresh] = known.try_emplace({left[i], key}, uint32_t(skin.points.size()));
		if (fresh) skin.points.emplace_back(joined[left[i]]), skin.normals.push_back(normal);
		skin.corners.push_back(there->second);
	}
	return skin;
}

static std::vector<M1Part> AllParts() {
	std::vector<M1Part> all;
	for (const auto& parts : {EngineModule1Spec::Parts(), EngineModule2Spec::Parts(), EngineModule3Spec::Parts()})
		all.insert(all.end(), parts.begin(), parts.end());
	return all;
}

/// Adds engine parts, by the names of their models, to an item.
static void AddParts(Item& item, const std::filesystem::path& folder, std::initializer_list<std::string_view> names,
					 size_t most, double right) {
	static const std::vector<M1Part> all = AllParts();
	for (const std::string_view name : names) {
		const auto part = std::find_if(all.begin(), all.end(), [&](const M1Part& p) { return p.mesh == name; });
		const std::filesystem::path file = folder / (std::string(name) + ".glb");
		if (part == all.end()) throw std::runtime_error("there is no engine part " + std::string(name));
		const Engine::ModelPtr model = Engine::Model::FromGlb(name, Engine::Files::ReadBytes(file));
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
			for (size_t i = 0; i < piece.mesh->submeshes.size(); ++i) {
				fine.corners = piece.mesh->submeshes[i];
				const size_t share = std::max<size_t>(12, most * fine.corners.size() / 3 / piece.mesh->TriangleCount());
				item.Add(LookOf(piece.materials[i]->name), Coarse(fine, share, 2));
			}
		}
	}
}

constexpr Point3 Right{1, 0, 0};

/// Through which the fan draws its air.
static void AddFanGrille() {
	const Point3 centre{190, 212.4, 137.6}, face = Touch(Find("ALD_coperchio_volano"), centre, Right, 40);
	Item& grille = NewItem("ALD_feritoie_volano", "ALD_coperchio_volano");
	grille.Add(Look::Plastic, Turned({{38, -4}, {38, 0.6}, {0, 0.6}}, face, Right, 32));
	for (const double r : {13.0, 20.0, 27.0, 34.0})
		grille.Add(Look::CastAlu,
				   Turned({{r + 2.4, 0.5}, {r + 1.7, 2.6}, {r - 1.7, 2.6}, {r - 2.4, 0.5}}, face, Right, 32));
	grille.Add(Look::CastAlu, Turned({{8, 0.5}, {7.4, 3}, {4, 4.4}, {0, 4.8}}, face, Right, 20));
	for (int i = 0; i < 3; ++i) {
		const double turn = (i + 0.5) * 2 * glm::pi<double>() / 3;
		const Point3 way{0, std::cos(turn), std::sin(turn)};
		grille.Add(Look::CastAlu, Bead({face + way * 6.0, face + way * 16.0, face + way * 26.0, face + way * 37.0},
									   std::vector<Point3>(4, Right), 6, 3.4, 4));
	}
}

/// The gears' cover in front of the wheel, and the bearing's housing that reaches into its hub.
static void AddGearCover() {
	const Point3 axle{0, WheelRadius, 0};
	Item& gears = NewItem("ALD_coperchio_cambio", "ALD_carter_sx", axle);
	const double face = Touch(Find("ALD_carter_dx"), axle + Right * 160.0, Right, 45).x;
	const Point3 cover{face + 1, axle.y, axle.z};
	std::vector<Point2> dome{{65, -16}, {65, -1}, {63.5, 1}};
	const auto height = [](double r) { return 9 - 8 * (r / 62) * (r / 62); };
	for (const double r : {62.0, 54.0, 44.0, 32.0, 20.0, 10.0, 0.0}) dome.push_back({r, height(r)});
	gears.Add(Look::CastAlu, Turned(dome, cover, Right, 52));
	gears.Add(Look::CastAlu, Turned({{45, 0}, {45, 12}, {36, 46}, {36, 60}}, {face - 20, axle.y, axle.z}, -Right, 32));
	const auto around = [&](double r, double turn, double up) {
		const double a = turn * Engine::DegToRad;
		return cover + Point3{up, r * std::cos(a), r * std::sin(a)};
	};
	for (int i = 0; i < 3; ++i) {
		std::vector<Point3> rib;
		for (const double r : {12.0, 24.0, 36.0, 46.0}) rib.push_back(around(r, 120 * i, height(r)));
		gears.Add(Look::CastAlu, Bead(RoundEnded(rib, 8), std::vector<Point3>(8, Right), 8, 4, 5));
	}
	for (int i = 0; i < 5; ++i) gears.Add(Look::Steel, Hexagon(around(55, 72 * i + 36, height(55)), Right, 10, 5));
}

/// The lever stands clear of the fan's cover.
static void AddKickStart(const std::filesystem::path& parts) {
	const Point3 shaft = OnScooter({-81, -71, 72}, Drawn);
	Item& kick = NewItem("ALD_pedale_avviamento", "ALD_carter_sx", shaft);
	AddParts(kick, parts, {"M2_Pedivella", "M2_Gommino_Pedivella"}, 650, Drawn);
	kick.Add(Look::Steel, Turned({{9, -26}, {9, 10}, {7.5, 11.5}, {0, 11.5}}, shaft, Right, 16)); // the shaft's end
	const double up = 25 * Engine::DegToRad, c = std::cos(up), s = std::sin(up);
	for (Item::Coat& coat : kick.coats) {
		for (Point3& p : coat.skin.points) {
			const Point3 off = p - shaft;
			p = shaft + Point3{off.x + 26 * Ease(10, 70, std::hypot(off.y, off.z)), off.y * c + off.z * s,
							   off.z * c - off.y * s};
		}
		for (Vec3& n : coat.skin.normals) n = {n.x, n.y * float(c) + n.z * float(s), n.z * float(c) - n.y * float(s)};
	}
}

void AddEngine(const std::filesystem::path& parts) {
	struct Row {
		const char* node;
		std::initializer_list<std::string_view> models;
		size_t triangles; // of each
		double right;     // how far it is drawn in on that side
	};
	const Row rows[] = {
		{"ALD_carter_sx", {"M1_Semicarter_Frizione", "M2_Carterino_Frizione"}, 1450, 0.6},
		{"ALD_carter_dx", {"M1_Semicarter_Volano"}, 1400, 0.6},
		{"ALD_albero_motore", {"M2_Semialbero_Volano", "M2_Semialbero_Frizione", "M2_Biella"}, 200, Drawn},
		{"ALD_cilindro", {"M1_Cilindro"}, 1400, 0.82},
		{"ALD_testa", {"M1_Testata"}, 900, 0.82},
		{"ALD_pistone", {"M1_Pistone"}, 600, 1.04}, // widest along its pin, which tells the bench how it lies,
		{"ALD_candela", {"M1_Candela", "M3_Pipetta"}, 300, 0.82},
		{"ALD_cuffia_cilindro", {"M1_Cuffia"}, 1400, 0.82},
		{"ALD_volano", {"M3_Volano"}, 600, Drawn},
		{"ALD_coperchio_volano", {"M3_Coprivolano"}, 1500, Drawn},
		{"ALD_carburatore", {"M3_Carburatore", "M3_Vaschetta", "M3_Coperchio_Carburatore", "M3_Collettore"}, 420, 0.6},
		{"ALD_filtro_aria", {"M3_Filtro_Aria"}, 400, 0.6},
	};
	for (const Row& row : rows) {
		Item& item = NewItem(row.node, row.node == std::string("ALD_carter_sx") ? "" : "ALD_carter_sx");
		AddParts(item, parts, row.models, row.triangles, row.right);
	}
	AddFanGrille();
	AddGearCover();
	AddKickStart(parts);
}

} // namespace Torvella::Models

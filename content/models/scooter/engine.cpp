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
		{"M1_AluCast", Look::CastAlu},  {"M1_AluMachined", Look::Aluminium}, {"M1_CastIron", Look::Iron},
		{"M1_RubberNBR", Look::Rubber}, {"M1_PlasticBlack", Look::Plastic},  {"M1_Ceramic", Look::White},
		{"M1_Brass", Look::Brass},      {"M1_Copper", Look::Brass},          {"M1_PistonCrown", Look::Aluminium},
		{"M1_Gasket", Look::Gasket},    {"M1_SteelBlack", Look::Iron},       {"M1_BoreHoned", Look::Iron}};
	for (const auto& [name, look] : Rows)
		if (name == material) return look;
	return Look::Steel;
}

/// The same surface with at most so many triangles; edges of more than 40° stay sharp.
static Skin Coarse(const std::vector<Point3>& points, const std::vector<uint32_t>& corners, size_t most,
				   double tolerance) {
	std::vector<Vec3> exact(points.begin(), points.end());
	std::vector<uint32_t> weld(points.size()), left(corners);
	const size_t count =
		meshopt_generateVertexRemap(weld.data(), nullptr, points.size(), exact.data(), exact.size(), sizeof(Vec3));
	std::vector<Vec3> joined(count);
	for (size_t i = 0; i < points.size(); ++i) joined[weld[i]] = exact[i];
	for (uint32_t& corner : left) corner = weld[corner];
	const float scale = meshopt_simplifyScale(&joined[0].x, count, sizeof(Vec3));
	left.resize(meshopt_simplify(left.data(), left.data(), left.size(), &joined[0].x, count, sizeof(Vec3), most * 3,
								 float(tolerance) / scale, 0, nullptr));

	std::vector<Vec3> faces;
	std::vector<std::vector<uint32_t>> around(count);
	for (uint32_t i = 0; i < left.size(); i += 3) {
		const Vec3 a = joined[left[i]];
		faces.push_back(glm::cross(joined[left[i + 1]] - a, joined[left[i + 2]] - a));
		for (int k = 0; k < 3; ++k) around[left[i + uint32_t(k)]].push_back(i / 3);
	}
	Skin skin;
	std::map<std::pair<uint32_t, std::array<int, 3>>, uint32_t> known;
	for (uint32_t i = 0; i < left.size(); ++i) {
		const Vec3 own = Engine::Normalise(faces[i / 3] * 100.f);
		Vec3 normal(0);
		for (const uint32_t face : around[left[i]])
			if (glm::dot(Engine::Normalise(faces[face] * 100.f), own) > 0.76f) normal += faces[face];
		normal = Engine::Normalise(normal * 100.f);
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
			std::vector<Point3> points;
			for (const Vec3 v : piece.mesh->vertices)
				points.push_back(OnScooter(part->posMm + part->Rot() * (v * 1000.f), right));
			for (size_t i = 0; i < piece.mesh->submeshes.size(); ++i) {
				const auto& corners = piece.mesh->submeshes[i];
				const size_t share = std::max<size_t>(12, most * corners.size() / 3 / piece.mesh->TriangleCount());
				item.Add(LookOf(piece.materials[i]->name), Coarse(points, corners, share, 2));
			}
		}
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
		{"ALD_carter_sx", {"M1_Semicarter_Frizione", "M2_Carterino_Frizione"}, 1600, 0.6},
		{"ALD_carter_dx", {"M1_Semicarter_Volano"}, 1600, 0.6},
		{"ALD_albero_motore", {"M2_Semialbero_Volano", "M2_Semialbero_Frizione", "M2_Biella"}, 300, Drawn},
		{"ALD_cilindro", {"M1_Cilindro"}, 1600, 0.82},
		{"ALD_testa", {"M1_Testata"}, 1100, 0.82},
		{"ALD_pistone", {"M1_Pistone"}, 800, 1.04}, // widest along its pin, which tells the bench how it lies,
		{"ALD_candela", {"M1_Candela", "M3_Pipetta"}, 400, 0.82},
		{"ALD_cuffia_cilindro", {"M1_Cuffia"}, 1400, 0.82},
		{"ALD_volano", {"M3_Volano"}, 1100, Drawn},
		{"ALD_coperchio_volano", {"M3_Coprivolano"}, 1500, Drawn},
		{"ALD_carburatore", {"M3_Carburatore", "M3_Vaschetta", "M3_Coperchio_Carburatore", "M3_Collettore"}, 420, 0.6},
		{"ALD_filtro_aria", {"M3_Filtro_Aria"}, 900, 0.6},
	};
	for (const Row& row : rows) {
		Item& item = NewItem(row.node, row.node == std::string("ALD_carter_sx") ? "" : "ALD_carter_sx");
		AddParts(item, parts, row.models, row.triangles, row.right);
	}
	// Slits through which the fan draws its air.
	const Item& cover = *std::find_if(Items().begin(), Items().end(),
									  [](const Item& item) { return item.name == "ALD_coperchio_volano"; });
	Item& slits = NewItem("ALD_feritoie_volano", "ALD_carter_sx");
	for (int i = 0; i < 12; ++i) {
		std::vector<Point3> path;
		for (const double r : {26.0, 38.0, 50.0}) {
			const double turn = (i + 0.5) * glm::pi<double>() / 6 + r * 0.004;
			path.push_back(Touch(cover, {190, 212.4 + r * std::cos(turn), 137.6 + r * std::sin(turn)}, {1, 0, 0}, 2) +
						   Point3{0.3, 0, 0});
		}
		slits.Add(Look::Plastic, Bead(path, std::vector<Point3>(3, Point3{1, 0, 0}), 4.5, 0.5, 2));
	}
	const Point3 shaft = OnScooter({-81, -71, 72}, Drawn);
	AddParts(NewItem("ALD_pedale_avviamento", "ALD_carter_sx", shaft), parts, {"M2_Pedivella", "M2_Gommino_Pedivella"},
			 500, Drawn);
}

} // namespace Torvella::Models

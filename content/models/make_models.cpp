#include <chrono>
#include <cstdio>
#include <filesystem>

#include "engine/core/files.h"
#include "engine/render/model.h"
#include "part.h"

using namespace Torvella;

namespace Torvella::Models {

static std::vector<const Part*>& Known() {
	static std::vector<const Part*> parts;
	return parts;
}

/// Without memory of its own: how long the path is must not change where the parts' points come to lie
/// (cmake/content.cmake).
static std::string_view Stem(std::string_view file) {
	file.remove_prefix(file.rfind('/') + 1);
	return file.substr(0, file.rfind('.'));
}

Part::Part(std::string name, FinishOptions finish, Shape shape, std::source_location where)
	: name(std::move(name)), finish(finish), shape(shape), group(Stem(where.file_name())) {
	Known().push_back(this);
}

const std::vector<const Part*>& Part::All() { return Known(); }

/// An engine shows a hundred fasteners at once: each gets a few hundred vertices. They are known by their names.
static FinishOptions FinishOf(const Part& part) {
	constexpr std::pair<std::string_view, size_t> Aims[] = {{"_Dado_", 500},    {"_Rondella_", 500},
															{"_Grower_", 500},  {"_Vite_", 500},
															{"_Bullone_", 700}, {"_Prigioniero_", 700}};
	FinishOptions options = part.finish;
	for (const auto& [word, vertices] : Aims)
		if (part.name.find(word) != part.name.npos) options.aimVertices = vertices;
	return options;
}

/// Writes the part's file and prints a line about it. False, with the reason, when it could not be made.
static bool Make(const Part& part, const std::filesystem::path& folder) {
	using Clock = std::chrono::steady_clock;
	const Clock::time_point start = Clock::now();
	try {
		const FinishedPart finished = Finish(part.name, part.shape(), FinishOf(part));
		Engine::Model model;
		model.name = part.name;
		Engine::Model::Part& piece = model.parts.emplace_back();
		piece.name = part.name;
		piece.mesh = finished.mesh;
		for (const PbrKind kind : finished.kinds)
			piece.materials.push_back(Engine::Material::Create(
				"M1_" + std::string(AllodolaSim::PbrKindNames[size_t(kind)]), {0.6f, 0.6f, 0.6f}));
		const Engine::Bytes file = model.ToGlb();
		const std::filesystem::path path = folder / (part.name + ".glb");
		Engine::Files::WriteWhole(path, file);

		const Engine::Vec3 size = finished.mesh->bounds.Size() * 1000.f;
		const double seconds = std::chrono::duration<double>(Clock::now() - start).count();
		std::printf("%-28s %5zu vertices %6zu triangles  %6.1f x %6.1f x %6.1f mm  %5.2f s\n", part.name.c_str(),
					finished.mesh->vertices.size(), finished.mesh->TriangleCount(), size.x, size.y, size.z, seconds);
		if (finished.mesh->vertices.size() <= MostVertices) return true;
		throw std::runtime_error("too many vertices");
	} catch (const std::exception& error) {
		std::fprintf(stderr, "%s: %s\n", part.name.c_str(), error.what());
		return false;
	}
}

} // namespace Torvella::Models

/// make_module1 FOLDER GROUP|PART…: writes the .glb of every part in these groups. Without names it lists all parts.
int main(int argc, char** argv) {
	using Models::Part;
	bool good = true;
	if (argc < 3)
		for (const Part* part : Part::All()) std::printf("%s %s\n", part->group.c_str(), part->name.c_str());
	for (int i = 2; i < argc; ++i) {
		bool found = false;
		for (const Part* part : Part::All())
			if (part->group == argv[i] || part->name == argv[i]) {
				found = true;
				good &= Models::Make(*part, argv[1]);
			}
		if (!found) std::fprintf(stderr, "There is no part or group '%s'.\n", argv[i]);
		good &= found;
	}
	return good ? 0 : 1;
}

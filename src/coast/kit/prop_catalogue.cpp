/*
 * Hands out shared prop meshes, each made at its first request and then kept under a text key for
 * the rest of the run. The getters choose a key and a maker and leave the rest to Cached. MakeAll
 * fills the store in advance, materials first, and FarVersion finds the distant counterpart of a
 * mesh from its name alone, so the names given by the mesh functions must match the prefixes in
 * the table here.
 */
#include <charconv>
#include <mutex>

#include "coast/kit/prop_meshes.h"

namespace Torvella::AllodolaSim::CoastKit {

MeshPtr Cached(const std::string& key, const std::function<MeshPtr()>& make) {
	static std::map<std::string, MeshPtr> meshes;
	static std::mutex lookingUp;
	std::unique_lock lock(lookingUp);
	// Adds an empty entry for a new key. The reference outlives the unlocking below, since a
	// std::map does not move its elements when others are added.
	MeshPtr& known = meshes[key];
	if (known) return known;
	lock.unlock(); // it may be made of others
	// Runs without the lock, because a nested call to Cached would block on this mutex. If it
	// throws, the entry stays empty and the next request tries again.
	MeshPtr made = make();
	lock.lock();
	return known = std::move(made);
}

namespace {

/// A prop in several shapes.
struct Variants {
	std::string_view name; // of its meshes, up to the number
	const char *key, *farKey;
	float distance; // m, from which on its far version is drawn
	MeshPtr (*make)(int v, bool far);
};
// clang-format off
constexpr Variants Houses   {"Casa_",     "casa",     "casa_lontana",     140, HouseMesh};
constexpr Variants Pines    {"Pino_",     "pino",     "pino_lontano",     160, PineMesh};
constexpr Variants Cypresses{"Cipresso_", "cipresso", "cipresso_lontano", 150, CypressMesh};
constexpr Variants Olives   {"Olivo_",    "olivo",    "olivo_lontano",    130, OliveMesh};
// clang-format on
constexpr float BushDistance = 55; // m

MeshPtr Get(const Variants& prop, int v, bool far) {
	return Cached((far ? prop.farKey : prop.key) + std::to_string(v), [&] { return prop.make(v, far); });
}

/// The number that is all of the text; nothing for "lontano_3".
std::optional<int> WholeNumber(std::string_view text) {
	int number = 0;
	const char* end = text.data() + text.size();
	const auto [stop, error] = std::from_chars(text.data(), end, number);
	// Text without digits, a number too large for int and anything left over, as in "3b", all give
	// nothing.
	return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

} // namespace

MeshPtr House(int v) { return Get(Houses, v, false); }
MeshPtr UmbrellaPine(int v) { return Get(Pines, v, false); }
MeshPtr Cypress(int v) { return Get(Cypresses, v, false); }
MeshPtr Olive(int v) { return Get(Olives, v, false); }
MeshPtr Bush() {
	return Cached("cespuglio", [] { return BushMesh(false); });
}
MeshPtr BushFar() {
	return Cached("cespuglio_lontano", [] { return BushMesh(true); });
}

void MakeAll() {
	MakeAllMaterials();
	for (const auto& [prop, variants] :
		 {std::pair(Houses, 6), std::pair(Pines, 4), std::pair(Cypresses, 3), std::pair(Olives, 3)})
		for (int v = 0; v < variants; ++v)
			for (const bool far : {false, true}) Get(prop, v, far);
	for (int v = 0; v < 4; ++v) Rock3D(v);
	for (const auto make : {Bush, BushFar, CoastKit::Agave, Palm, Pergola, GuardrailPost, Gozzo, TunnelLamp, Umbrella,
							MajolicaDome, Baluster})
		make();
}

MeshPtr FarVersion(const Engine::Mesh& prop, float& distance) {
	distance = 0;
	if (prop.name == "Cespuglio") {
		distance = BushDistance;
		return BushFar();
	}
	for (const Variants* all : {&Houses, &Pines, &Cypresses, &Olives}) {
		if (!prop.name.starts_with(all->name)) continue;
		// "Pino_3" leaves "3" and leads to the far pine 3 at 160 m. A far mesh leaves more than a
		// number, so it ends with nullptr and a distance of 0.
		const auto v = WholeNumber(std::string_view(prop.name).substr(all->name.size()));
		if (!v) continue;
		distance = all->distance;
		return Get(*all, *v, true);
	}
	return nullptr;
}

} // namespace Torvella::AllodolaSim::CoastKit

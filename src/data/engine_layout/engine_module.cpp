/*
 * Small helpers shared by the engine modules: a part's final rotation, the Italian word for the
 * source of a figure, and the distinct models in a parts list.
 */
#include "data/engine_layout/engine_module.h"

namespace Torvella {

// The right-hand factor acts first: the part turns about its own y, then `euler` tilts it.
Engine::Quat M1Part::Rot() const { return Engine::Euler(euler) * Engine::AngleAxis(axialDeg, Engine::Up); }

std::string M1Quota::Tipo(int tipo) {
	// Indexed by M1Fonte, so the order must match the enum. Numbers outside it, such as -1 or 7,
	// read "DA CONFERMARE".
	static constexpr std::string_view names[] = {"verificato",
												 "norma",
												 "misura da forum",
												 "bibbia",
												 "calcolato",
												 "DA CONFERMARE",
												 "quota Ridazu confermata dall'utente"};
	const bool known = tipo >= 0 && tipo < int(std::size(names));
	return std::string(names[known ? size_t(tipo) : size_t(M1Fonte::DaConfermare)]);
}

std::vector<std::string> MeshNamesOf(const std::vector<M1Part>& parts) {
	std::vector<std::string> names;
	for (const M1Part& part : parts)
		if (std::find(names.begin(), names.end(), part.mesh) == names.end()) names.push_back(part.mesh);
	return names;
}

} // namespace Torvella

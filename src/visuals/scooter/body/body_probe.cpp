/*
 * Reads the body probe from its JSON resource once, keeps it for all callers and answers questions
 * about its curves. `Index` turns a coordinate into a fractional place in a rising list; `Interp`
 * and `ShieldFront` blend the neighbours of that place.
 */
#include "visuals/scooter/body/body_probe.h"

#include <algorithm>
#include <optional>

#include "engine/core/log.h"
#include "engine/core/resources.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using ProbePtr = std::shared_ptr<const AllodolaBodyProbe>;

// Empty means not tried yet, a null pointer inside means tried without success; so a missing or
// broken file is not read again before `Reset`.
static std::optional<ProbePtr> loaded;

static ProbePtr Read() {
	const auto text = Resources::Text(AllodolaBodyProbe::Resource);
	if (!text) return nullptr;
	try {
		return ReadJson<AllodolaBodyProbe>(*text);
	} catch (const JsonError& error) {
		Log::Warning("[Scooter] " + std::string(AllodolaBodyProbe::Resource) + ": " + error.what());
		return nullptr;
	}
}

ProbePtr AllodolaBodyProbe::Load() {
	if (!loaded) loaded = Read();
	return *loaded;
}

void AllodolaBodyProbe::Reset() { loaded.reset(); }

bool AllodolaBodyProbe::HasNose() const {
	return frontY.size() > 1 && frontX.size() > 1 && frontZ.size() >= frontY.size() * frontX.size() &&
		   tubeMax.y > tubeMin.y;
}

// Beyond either end the place stays at the first or last value, so curves go on level instead of
// being extrapolated.
float AllodolaBodyProbe::Index(const std::vector<float>& xs, float x) {
	if (xs.empty() || x <= xs.front()) return 0;
	for (size_t i = 0; i + 1 < xs.size(); ++i)
		if (x <= xs[i + 1]) return float(i) + InverseLerp(xs[i], xs[i + 1], x);
	return float(xs.size() - 1);
}

float AllodolaBodyProbe::Interp(const std::vector<float>& xs, const std::vector<float>& ys, float x) {
	if (xs.empty() || ys.size() < xs.size()) return 0;
	const float index = Index(xs, x);
	const size_t i = size_t(index);
	return i + 1 < ys.size() ? Lerp(ys[i], ys[i + 1], index - float(i)) : ys.back();
}

float AllodolaBodyProbe::ShieldFront(float y, float aside) const {
	const auto cell = [](const std::vector<float>& xs, float x) {
		// Stops just short of the last value, so that `i + 1` and `j + 1` exist: with 5 values the
		// place is at most 3.999. Needs two values or more, as `HasNose` ensures.
		return std::clamp(Index(xs, x), 0.f, float(xs.size()) - 1.001f);
	};
	const float row = cell(frontY, y), column = cell(frontX, std::abs(aside));
	const size_t i = size_t(row), j = size_t(column), columns = frontX.size();
	const auto between = [&](size_t line) {
		return Lerp(frontZ[line * columns + j], frontZ[line * columns + j + 1], column - float(j));
	};
	return Lerp(between(i), between(i + 1), row - float(i));
}

} // namespace Torvella::AllodolaSim

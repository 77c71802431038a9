/*
 * Loads porting sheets and does the geometry for them: opening times, arcs along the wall and how
 * far a port has grown. Load shares one read-only sheet per part. Duration interpolates in the
 * reference table through Lin when the rod length is unknown, and otherwise solves the crank's
 * motion.
 */
#include "classic/porting/cylinder_porting.h"

#include <map>
#include <numeric>

#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/maths.h"
#include "engine/core/resources.h"

namespace Torvella {

using namespace Engine;

std::shared_ptr<const CylinderPorting> CylinderPorting::Load(const std::string& partId) {
	static auto& sheets = *new std::map<std::string, std::shared_ptr<const CylinderPorting>>;
	// The empty entry goes in before the read, so a missing or unreadable sheet is remembered as
	// null and not tried again.
	const auto [place, isNew] = sheets.try_emplace(partId);
	if (!isNew) return place->second;
	const auto text = Resources::Text("Database/porting/" + partId);
	if (!text) return nullptr;
	try {
		place->second = ReadJson<CylinderPorting>(*text);
	} catch (const JsonError& error) {
		Log::Warning("[Dremel] scheda luci illeggibile di " + partId + ": " + error.what());
	}
	return place->second;
}

float CylinderPorting::Duration(float topMm) const {
	if (rodMm <= 0 && refTopMm.size() > 1) return Lin(refTopMm, refDeg, topMm);
	const float crownAt = topMm - pistonBelowDeckAtTdcMm; // travel at which the crown reaches the port's top
	if (crownAt >= strokeMm) return 0;
	const float throwMm = strokeMm / 2;
	const auto travel = [&](float degrees) {
		const float angle = degrees * DegToRad, side = throwMm * std::sin(angle);
		return rodMm + throwMm * (1 - std::cos(angle)) - std::sqrt(rodMm * rodMm - side * side);
	};
	float opens = 0, later = 180; // degrees after top dead centre
	// Travel grows steadily from 0 to 180 degrees, so halving closes in on the angle at which the
	// crown reaches the port's top.
	for (int halving = 0; halving < 50; ++halving) {
		const float middle = (opens + later) / 2;
		(travel(middle) < crownAt ? opens : later) = middle;
	}
	// Opening and closing lie symmetrically about bottom dead centre: a port that opens at 100
	// degrees stays open for 160.
	return (180 - opens) * 2;
}

// A chord of 25 mm in a 50 mm bore gives 13.09 mm, against 12.5 for half the chord. The clamp
// keeps asin within its domain.
float CylinderPorting::HalfArc(float chordMm) const { return boreMm / 2 * std::asin(Clamp01(chordMm / boreMm)); }

float CylinderPorting::Lin(const std::vector<float>& xs, const std::vector<float>& ys, float x) {
	std::vector<size_t> order(std::min(xs.size(), ys.size()));
	if (order.size() < 2) return 0;
	std::iota(order.begin(), order.end(), size_t(0));
	// Sorting indices instead of the values keeps each x with its y.
	std::ranges::stable_sort(order, {}, [&](size_t i) { return xs[i]; });
	size_t to = 1;
	while (to + 1 < order.size() && xs[order[to]] < x) ++to;
	const size_t a = order[to - 1], b = order[to];
	const float width = xs[b] - xs[a];
	return std::abs(width) < 0.00001f ? ys[a] : ys[a] + (x - xs[a]) / width * (ys[b] - ys[a]);
}

float PortState::Raised() const { return std::max(0.0f, origTop - roof); }

float PortState::ExhaustSideMoved() const {
	return std::max(0.0f, exhaustSide > 0 ? edgeHi - origEdgeHi : origEdgeLo - edgeLo);
}

} // namespace Torvella

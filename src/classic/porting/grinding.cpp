// The burr on the wall: what it takes away, what the jig lets it, and what goes wrong.

#include "classic/porting/dremel_bench.h"
#include "engine/core/format.h"

namespace Torvella {

using namespace Engine;

static constexpr float Px = BoreGrid::Px;
static constexpr int Square = int(AllodolaSim::Burr::Square), Ball = int(AllodolaSim::Burr::Ball),
					 Drum = int(AllodolaSim::Burr::Drum);

/// Where the burr is in this step, in cells, and how it cuts.
struct DremelBench::Touch {
	int column, row;
	float radiusMm;  // of what touches
	int reach;       // the same in cells, rounded up
	float cellsPerS; // how fast a cell goes
	bool chatters;
	float dt;
};

void DremelBench::GrindAt(int port, float relMm, float v, float dt) {
	if (ruined || holed || !d || !BurrOwned()) return;

	constexpr float SkidsPerS = 0.6f, SkidMm = 3; // across
	if (pressure > SkidPressure && !assisted && rnd.NextFloat() < dt * SkidsPerS) {
		++slipEvents;
		relMm += (rnd.NextFloat() - 0.5f) * SkidMm;
		v += (rnd.NextFloat() - 0.5f) * SkidMm;
	}
	constexpr float ChatterPressure = 0.55f, ChatterRpm = 12000, ChatterPerS = 2;
	const bool chatters = pressure > ChatterPressure && burrRpm < ChatterRpm;
	if (chatters && rnd.NextFloat() < dt * ChatterPerS) ++chatterEvents;

	constexpr float FullMs = 4.2f; // surface speed from which a burr cuts as it should
	const float surfaceMs = burrRpm / 60 * Pi * burrDiaMm / 1000;
	const float radius = burrKind == Drum ? 1 : burrDiaMm / 2;
	const Touch touch{
		.column = ports[size_t(port)].cx + int(std::floor(relMm / Px)),
		.row = int(std::floor((v - BoreGrid::V0) / Px)),
		.radiusMm = radius,
		.reach = int(std::ceil(radius / Px)),
		.cellsPerS = (burrKind == Drum ? 0.15f : 1) * (d->material == "ghisa" ? 0.8f : 1) * pressure * 0.9f *
					 Clamp01(surfaceMs / FullMs),
		.chatters = chatters,
		.dt = dt,
	};
	if (TouchesPort(touch)) {
		if (burrKind == Drum) polishSec += dt;
		if (Remove(touch)) CheckRedLine();
	} else {
		if (assisted) return; // the jig keeps it off the wall
		constexpr float WallStands = 0.35f;
		gougeDamage += pressure * dt;
		if (gougeDamage > WallStands) {
			ruined = true;
			ruinReason = "Canna rigata: la fresa ha lavorato fuori dalla luce, le fasce non tengono piu'";
		}
	}
	dirty = true;
}

/// Does the burr meet the edge of an opening? Elsewhere it only scores the wall.
bool DremelBench::TouchesPort(const Touch& touch) const {
	const float near = touch.radiusMm + 0.2f;
	const int reach = touch.reach + 2;
	for (int k = -reach; k <= reach; ++k) {
		const int row = touch.row + k;
		if (row < 0 || row >= BoreGrid::H) continue;
		for (int l = -reach; l <= reach; ++l)
			if (float(k * k + l * l) * Px * Px <= near * near && bore.IsOpen(bore.Mod(touch.column + l), row))
				return true;
	}
	return false;
}

/// True when a cell has opened.
bool DremelBench::Remove(const Touch& touch) {
	const float radius2 = touch.radiusMm * touch.radiusMm;
	bool opened = false;
	for (int k = -touch.reach; k <= touch.reach; ++k) {
		const int row = touch.row + k;
		if (row < 0 || row >= BoreGrid::H || BoreGrid::Depth(row) > bdcFromDeck) continue;
		for (int l = -touch.reach; l <= touch.reach; ++l) {
			const float distance2 = float(k * k + l * l) * Px * Px;
			if (burrKind != Square && distance2 > radius2) continue;
			const int column = bore.Mod(touch.column + l);
			const size_t cell = bore.Cell(column, row);
			if (bore.cells[cell] & BoreGrid::Open || (assisted && !JigAllows(column, row))) continue;

			const float depth = burrKind == Ball ? 1 - distance2 / radius2 : 1; // a ball cuts deepest in its middle
			const float jump = touch.chatters ? 0.4f + 1.6f * rnd.NextFloat() : 1;
			bore.prog[cell] += touch.cellsPerS * depth * jump * touch.dt;
			if (bore.prog[cell] < 1) continue;

			bore.cells[cell] = BoreGrid::Open | BoreGrid::Ground;
			opened = true;
			usedJig = usedJig || assisted;
			PortState& port = Nearest(column);
			const int offset = bore.Rel(column, port.cx);
			if (offset >= -port.win && offset < port.win) OnOpen(port, row, offset);
		}
	}
	cuts += opened;
	return opened;
}

/// The jig lets a port grow to its targets, and a transfer only away from the exhaust.
bool DremelBench::JigAllows(int column, int row) {
	const PortState& port = Nearest(column);
	const float x = Px * (float(bore.Rel(column, port.cx)) + 0.5f), depth = BoreGrid::Depth(row);
	if (std::abs(x) > d->HalfArc(port.tgtChordMax)) return false;
	if (port.kind == PortKind::Exhaust) return depth >= port.origTop - d->exhaustRaiseTargetMaxMm;
	if (depth < port.origTop - port.raiseTarget) return false;
	if (port.kind == PortKind::Boost) return true;
	return port.exhaustSide > 0 ? x <= port.origEdgeHi : x >= port.origEdgeLo;
}

void DremelBench::CheckRedLine() {
	const float percent = Exhaust().chord / d->boreMm * 100;
	if (percent <= d->exhaustChordMaxPct) return;
	holed = true;
	holeReason = "Linea rossa superata: scarico al " + Number(percent, "0.0") + "% dell'alesaggio (limite " +
				 Number(d->exhaustChordMaxPct, "0") + "%). Cosi' le fasce si impuntano: va riportato materiale al TIG";
}

bool DremelBench::RepairTig() {
	if (!holed || !d) return false;
	// Filled back to a little inside the red line, half-cut metal too; what the factory opened stays open.
	const int keep = int(0.97f * d->HalfArc(d->boreMm * d->exhaustChordMaxPct / 100) / Px);
	const PortState& exhaust = Exhaust();
	for (int row = 0; row < BoreGrid::H; ++row)
		for (int k = -exhaust.win; k < exhaust.win; ++k) {
			const int column = bore.Mod(exhaust.cx + k);
			const size_t cell = bore.Cell(column, row);
			if ((k >= -keep && k < keep) || bore.cells[cell] == BoreGrid::Open) continue;
			bore.cells[cell] = 0;
			bore.prog[cell] = 0;
		}
	for (PortState& port : ports) MeasureFull(port);
	holed = false;
	holeReason.clear();
	++tigThisSession;
	dirty = true;
	return true;
}

} // namespace Torvella

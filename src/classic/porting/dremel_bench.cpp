/*
 * Sets a cylinder up for porting, measures its ports on the grid, grades them and writes the
 * result to the inventory item. Begin stamps the factory's shape and measures it as the reference
 * before it loads saved work. Quality compares the present measures with that reference and the
 * sheet's targets, and Commit stores the grade with the map. The order in CreatePorts matters,
 * because Exhaust and Quality pick ports by position.
 */
#include "classic/porting/dremel_bench.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "workshop_rules/economy/engine_rack.h"

namespace Torvella {

using namespace Engine;

static constexpr float Px = BoreGrid::Px;

// Tools

bool DremelBench::HasBurr(const SaveData* career, int kind) {
	return AllodolaSim::HasBurr(career, AllodolaSim::Burr(kind));
}

bool DremelBench::JigRequired() {
	const PartPtr jig = DatabaseManager::GetPart(JigPartId);
	return jig && jig->price > 0;
}

bool DremelBench::HasJig(const SaveData* career) { return !career || !JigRequired() || career->HasPart(JigPartId); }

void DremelBench::SetBurr(int kind) {
	burrKind = std::clamp(kind, 0, Kinds - 1);
	burrDiaMm = KindDiaMm[burrKind];
	// Speed is only ever lowered here: the drum brings 30000 down to 25000, and changing back to
	// another burr leaves it there.
	burrRpm = std::min(burrRpm, float(KindMaxRpm[burrKind]));
}

void DremelBench::SetView(int port) {
	view = std::clamp(port, 0, int(ports.size()) - 1);
	dirty = true;
}

// A cylinder comes and goes

bool DremelBench::Begin(const SavePtr& career, const ItemPtr& cylinder, std::string& reason) {
	reason.clear();
	if (!career->HasPart(ToolPartId)) return reason = "Serve il kit Dremel (negozio, Attrezzi & Dremel)", false;
	save = career;
	// Assistance can be lost here but not gained, so a player who turned it off keeps it off.
	assisted = assisted && HasJig(career.get());
	// A burr that is owned stays selected; otherwise the first owned kind is taken. BurrOwned
	// looks at save, which therefore has to be set before this loop.
	for (int kind = 0; kind < Kinds && !BurrOwned(); ++kind)
		if (HasBurr(career.get(), kind)) SetBurr(kind);

	const auto sheet = CylinderPorting::Load(cylinder->partId);
	if (!sheet) {
		reason = "Per questo cilindro non ho ancora le misure delle luci: servono per lavorarlo in modo realistico";
		return false;
	}
	d = sheet;
	item = cylinder;
	ruined = holed = usedJig = false;
	ruinReason.clear();
	holeReason.clear();
	cuts = chatterEvents = slipEvents = tigThisSession = 0;
	gougeDamage = polishSec = 0;
	view = 0;

	bdcFromDeck = d->pistonBelowDeckAtTdcMm + d->strokeMm;
	bore = BoreGrid(d->boreMm);
	// Needs the new bore, whose circumference and columns place the ports.
	CreatePorts();
	// All ports are stamped before the first is measured, because a measuring window reaches 8 mm
	// beyond its port and may take in a neighbour's cells.
	for (const PortState& port : ports) Stamp(port);
	for (PortState& port : ports) {
		MeasureFull(port);
		// The reference comes from the grid, so later differences carry no rounding: a transfer's
		// top of 30.02 mm on the sheet measures 30.0, and would otherwise count as raised by 0.02
		// before any cut.
		port.origEdgeLo = port.edgeLo;
		port.origEdgeHi = port.edgeHi;
		port.origTop = port.roof;
	}
	// Earlier work replaces the factory's shape only now that the reference is taken. If DecodeMap
	// refuses the map, the factory's shape stays.
	if (!item->portMap.empty() && bore.DecodeMap(item->portMap))
		for (PortState& port : ports) MeasureFull(port);
	dirty = true;
	return true;
}

bool DremelBench::Commit() {
	if (!item) return false;
	if (ruined) {
		item->workFraction = 0;
		item->ruined = true;
		if (const OwnedVehiclePtr scooter = save->FindVehicle(item->installedOnVehicleUid))
			scooter->SetFailure(EngineFailure::Seizure, ruinReason); // it won't run on that cylinder
		// The same field can hold the tag of an engine on the rack, so the rack is searched as
		// well as the vehicles.
		for (const EngineBlockPtr& engine : save->engineRack)
			if (engine->RackTag() == item->installedOnVehicleUid) EngineRack::Seize(*engine, ruinReason);
		return false;
	}
	if (holed) return false;
	const float worked = Quality().workFraction;
	// Without this, putting a finished cylinder on the bench and committing it uncut could lower
	// its work fraction. Polishing doesn't count as a cut.
	if (cuts == 0 && item->workedBy == "npc" && worked < item->workFraction) return true; // the mechanic's work stays
	item->workedBy = "dremel";
	item->workFraction = worked;
	item->portMap = bore.EncodeMap();
	if (usedJig) item->assistedJig = true;
	// Resetting the count keeps a second Commit from adding the same repairs again.
	item->tigRepairs += std::exchange(tigThisSession, 0);
	return true;
}

// Ports

void DremelBench::CreatePorts() {
	// Arc is radius times angle: 110 degrees in a 50 mm bore lie 48 mm along the wall from the
	// exhaust.
	const float side = d->boreMm / 2 * d->transferAxisDeg * DegToRad;
	struct Row {
		const char* name;
		PortKind kind;
		float center, exhaustSide, top, chord, chordMin, chordMax, raise;
	};
	const Row rows[] = {
		{"Scarico", PortKind::Exhaust, 0, 0, d->exhaustTopFromDeckMm, d->exhaustChordMm, d->exhaustChordTargetMinMm,
		 d->exhaustChordTargetMaxMm, 0},
		{"Travaso sinistro", PortKind::Transfer, -side, 1, d->transferTopFromDeckMm, d->transferChordMm,
		 d->transferChordTargetMinMm, d->transferChordTargetMaxMm, d->transferRaiseTargetMm},
		{"Travaso destro", PortKind::Transfer, side, -1, d->transferTopFromDeckMm, d->transferChordMm,
		 d->transferChordTargetMinMm, d->transferChordTargetMaxMm, d->transferRaiseTargetMm},
		{"Terzo travaso", PortKind::Boost, -bore.C / 2, 0, d->boostTopFromDeckMm, d->boostChordMm,
		 d->boostChordTargetMinMm, d->boostChordTargetMaxMm, d->boostRaiseTargetMm},
	};
	constexpr float LookBeyond = 8; // mm, to both sides of the factory's port
	ports.clear();
	for (const Row& row : rows) {
		PortState& port = ports.emplace_back();
		port.name = row.name;
		port.kind = row.kind;
		port.centerMm = row.center;
		port.exhaustSide = row.exhaustSide;
		port.origTop = row.top;
		port.origChord = row.chord;
		port.tgtChordMin = row.chordMin;
		port.tgtChordMax = row.chordMax;
		port.raiseTarget = row.raise;
		port.cx = bore.Col(row.center);
		port.origHalfArc = d->HalfArc(row.chord);
		// A half arc of 13.09 mm gives 211 cells to each side of the centre.
		port.win = int(std::ceil((port.origHalfArc + LookBeyond) / Px));
		// The top is judged in the middle half of the port, at most 3 mm to each side, so that
		// work at the corners doesn't count as raising it.
		port.mid = std::min(port.origHalfArc / 2, 3.0f);
		port.rowA.resize(BoreGrid::H);
		port.rowB.resize(BoreGrid::H);
	}
}

/// Opens what the factory made: an ellipse for the exhaust, rectangles for the others, down to the piston's lowest.
void DremelBench::Stamp(const PortState& port) {
	const int half = int(port.origHalfArc / Px);
	const float middle = (port.origTop + bdcFromDeck) / 2, halfHeight = (bdcFromDeck - port.origTop) / 2;
	for (int row = 0; row < BoreGrid::H; ++row) {
		const float depth = BoreGrid::Depth(row);
		if (depth < port.origTop || depth > bdcFromDeck) continue;
		// The range leaves out +half, which gives equal numbers of cells on both sides of the
		// centre column's left edge.
		for (int k = -half; k < half; ++k) {
			// Scaled so that the port's edges lie at -1 and 1, which makes the ellipse a unit
			// circle.
			const float x = Px * (float(k) + 0.5f) / port.origHalfArc, y = (depth - middle) / halfHeight;
			if (port.kind == PortKind::Exhaust && x * x + y * y > 1) continue;
			bore.cells[bore.Cell(bore.Mod(port.cx + k), row)] = BoreGrid::Open;
		}
	}
}

void DremelBench::MeasureFull(PortState& port) {
	port.edgeLo = port.edgeHi = port.maxW = 0;
	port.roof = PortState::NothingOpen;
	// Reversed extremes mark a row as empty; its first open cell then sets both ends.
	std::ranges::fill(port.rowA, std::numeric_limits<int>::max());
	std::ranges::fill(port.rowB, std::numeric_limits<int>::min());
	for (int row = 0; row < BoreGrid::H; ++row)
		for (int k = -port.win; k < port.win; ++k)
			if (bore.IsOpen(bore.Mod(port.cx + k), row)) OnOpen(port, row, k);
}

/// The port's width is that of its widest row, gaps included; its top is the highest opening near the centre line.
void DremelBench::OnOpen(PortState& port, int row, int offset) {
	int& from = port.rowA[size_t(row)];
	int& to = port.rowB[size_t(row)];
	from = std::min(from, offset);
	to = std::max(to, offset);
	// Both ends have been set by now, so the extremes can't enter this subtraction. Cells -3 to 4
	// make 8 cells, or 0.8 mm.
	const float width = float(to - from + 1) * Px;
	if (width > port.maxW) {
		port.maxW = width;
		port.edgeLo = Px * float(from);
		port.edgeHi = Px * float(to + 1);
		// Turns the arc back into a straight width, the reverse of HalfArc: 26.18 mm in a 50 mm
		// bore give 25. The limit holds the chord at the bore's diameter once the arc passes half
		// the circumference, where the sine would fall again.
		port.chord = d->boreMm * std::sin(std::min(width / d->boreMm, Pi / 2));
	}
	if (std::abs(Px * (float(offset) + 0.5f)) <= port.mid)
		port.roof = std::min(port.roof, BoreGrid::V0 + Px * float(row));
}

PortState& DremelBench::Nearest(int column) {
	// Distance is taken the shorter way round, so a column just across the seam still finds the
	// boost port.
	return *std::ranges::min_element(ports, {},
									 [&](const PortState& port) { return std::abs(bore.Rel(column, port.cx)); });
}

// Grades

float DremelBench::Band(float x, float lo, float hi, float x0) {
	constexpr float Least = 0.01f; // mm
	// With a target of 26 to 28 and a start of 24, 25 scores 0.5. Overshooting costs at the rate
	// set by the far limit: 30 scores 0.5 and 32 nothing. Least prevents a division by zero when
	// the start lies on a limit.
	if (x < lo) return Clamp01((x - x0) / std::max(lo - x0, Least));
	if (x > hi) return Clamp01(1 - (x - hi) / std::max(hi - x0, Least));
	return 1;
}

std::string DremelBench::Pct(float fraction) { return std::to_string(RoundToInt(100 * fraction)) + "%"; }

float DremelBench::PortScore(const PortState& port) const {
	constexpr float Least = 0.01f; // mm
	const float width = Band(port.chord, port.tgtChordMin, port.tgtChordMax, port.origChord);
	// A port with a target loses points on both sides of it: 1.2 mm for a wanted 1.0 scores 0.8.
	// One without a target loses points for any raise, down to zero at the exhaust's minimum
	// raise.
	const float height = port.raiseTarget > 0
							 ? Band(port.Raised(), port.raiseTarget, port.raiseTarget, 0)
							 : Clamp01(1 - port.Raised() / std::max(d->exhaustRaiseTargetMinMm, Least));
	if (port.kind != PortKind::Transfer) return width * height;
	const float room = std::max(port.tgtChordMax - port.origChord, Least);
	// Factors are multiplied, so one that reaches zero voids the port. Growth towards the exhaust
	// is charged against the room for widening: 1.5 mm of 3 halves the score.
	return width * height * Clamp01(1 - port.ExhaustSideMoved() / room);
}

DremelBench::Grade DremelBench::Quality() const {
	const PortState& exhaust = Exhaust();
	const float raise = Band(exhaust.Raised(), d->exhaustRaiseTargetMinMm, d->exhaustRaiseTargetMaxMm, 0);
	const float width = Band(exhaust.chord, exhaust.tgtChordMin, exhaust.tgtChordMax, exhaust.origChord);
	const float transfers = PortScore(ports[1]) + PortScore(ports[2]) + PortScore(ports[3]);

	// Twenty seconds with the drum take away four fifths of the marks that the burr has left.
	const float marks = 0.01f * float(chatterEvents) + 0.03f * float(slipEvents);
	// Ten chatters and five slips make 0.25, so the finish is 0.75; after twenty seconds of
	// polishing it is 0.95. Marks cost at most half.
	const float finish = 1 - std::min(marks, 0.5f) * (1 - 0.8f * Clamp01(polishSec / 20));

	// Five equal shares: the exhaust's height and width count separately, the other ports once
	// each. A quality of 0.8 with a gain of 25 percent gives a work fraction of 1.
	const float quality = Clamp01((raise + width + transfers) / 5 * finish);
	return {quality, quality * (1 + d->maxGainPct / 100),
			"alzo scarico " + Pct(raise) + ", corda scarico " + Pct(width) + ", travasi " + Pct(transfers / 3) +
				", finitura " + Pct(finish)};
}

} // namespace Torvella

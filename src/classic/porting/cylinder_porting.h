#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/record.h"

namespace Torvella {

/// A cylinder's porting sheet: where its ports lie, how far each may be cut, and what that can bring. Depths are mm
/// below the deck; a chord is a port's straight width, mm. A cylinder without a sheet can't be ported.
struct CylinderPorting : Engine::SharedRecord {
	std::string cylinderId, name;
	std::string material; // "ghisa" cuts slower than aluminium, which is all else
	float boreMm = 0, strokeMm = 0;
	float rodMm = 0; // between centres; 0 = the reference table counts
	float pistonBelowDeckAtTdcMm = 0;

	float exhaustTopFromDeckMm = 0, exhaustChordMm = 0;
	float exhaustChordMaxPct = 0; // red line, percent of the bore: beyond it the rings catch in the port
	float exhaustRaiseTargetMinMm = 0, exhaustRaiseTargetMaxMm = 0;
	float exhaustChordTargetMinMm = 0, exhaustChordTargetMaxMm = 0;

	float transferTopFromDeckMm = 0, transferChordMm = 0;
	float transferAxisDeg = 0; // from the exhaust's centre, around the bore
	float transferChordTargetMinMm = 0, transferChordTargetMaxMm = 0;
	float boostTopFromDeckMm = 0, boostChordMm = 0; // the third transfer, opposite the exhaust
	float boostChordTargetMinMm = 0, boostChordTargetMaxMm = 0;

	float maxGainPct = 0;                                    // what perfect work adds to the work fraction
	float transferRaiseTargetMm = 0, boostRaiseTargetMm = 0; // 0 = must not be raised
	std::vector<float> refTopMm, refDeg; // reference table: a port's top, and how long it stays open
	std::vector<std::string> sources, missing;

	RECORD_FIELDS(cylinderId, name, material, boreMm, strokeMm, rodMm, pistonBelowDeckAtTdcMm, exhaustTopFromDeckMm,
				  exhaustChordMm, exhaustChordMaxPct, exhaustRaiseTargetMinMm, exhaustRaiseTargetMaxMm,
				  exhaustChordTargetMinMm, exhaustChordTargetMaxMm, transferTopFromDeckMm, transferChordMm,
				  transferAxisDeg, transferChordTargetMinMm, transferChordTargetMaxMm, boostTopFromDeckMm, boostChordMm,
				  boostChordTargetMinMm, boostChordTargetMaxMm, maxGainPct, transferRaiseTargetMm, boostRaiseTargetMm,
				  refTopMm, refDeg, sources, missing)

	/// Null when the cylinder has none. Read once for each part.
	static std::shared_ptr<const CylinderPorting> Load(const std::string& partId);
	/// Degrees of the crank during which a port with this top stays open.
	float Duration(float topMm) const;
	/// Along the bore's wall, from the middle to the edge of a port with this chord, mm.
	float HalfArc(float chordMm) const;
	/// Straight lines through the points of a table in any order, going on beyond its ends.
	static float Lin(const std::vector<float>& xs, const std::vector<float>& ys, float x);
};

enum class PortKind { Exhaust, Transfer, Boost };

/// One port on the bench: what the factory made, what is wanted, and what is measured now. Widths and edges are mm
/// along the wall from the port's centre, positive towards the right.
struct PortState {
	std::string name;
	PortKind kind = PortKind::Exhaust;
	float centerMm = 0;    // from the exhaust's centre
	float exhaustSide = 0; // of a transfer: the exhaust lies to its right (+1) or left (-1)

	// The factory's.
	float origTop = 0; // mm below the deck
	float origChord = 0, origHalfArc = 0;
	float origEdgeLo = 0, origEdgeHi = 0;

	// Wanted.
	float tgtChordMin = 0, tgtChordMax = 0;
	float raiseTarget = 0; // mm; 0 = not to be raised, or the exhaust, whose sheet gives a window

	// How it is measured, on the bench's grid of cells.
	int cx = 0;                  // column of the centre
	int win = 0;                 // cells to both sides that are looked at
	float mid = 0;               // half the strip in which the top counts
	std::vector<int> rowA, rowB; // outermost open cells of each row, from the centre

	// Measured.
	float roof = NothingOpen; // top, mm below the deck
	float chord = 0;
	float maxW = 0, edgeLo = 0, edgeHi = 0; // of the widest row

	static constexpr float NothingOpen = 999;
	float Raised() const;
	float ExhaustSideMoved() const; // how much wider a transfer has become towards the exhaust
};

} // namespace Torvella

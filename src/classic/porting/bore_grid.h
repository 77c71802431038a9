#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/files.h"

namespace Torvella {

/// The wall of a bore, unrolled into cells of 0.1 mm: columns run around it, starting opposite the exhaust, rows down
/// from 22 mm below the deck. Column 0 follows on the last one.
struct BoreGrid {
	static constexpr float Px = 0.1f;        // side of a cell, mm
	static constexpr float V0 = 22, V1 = 56; // depths at which the grid begins and ends, mm below the deck
	static constexpr int H = 340;            // rows

	enum Flags : uint8_t { Open = 1, Ground = 2 }; // no material; cut by hand, not by the factory

	BoreGrid() = default;
	explicit BoreGrid(float boreMm); // solid

	int W = 0;                  // columns, an even number
	float C = 0;                // circumference, mm
	float U0 = 0;               // where column 0 begins: mm along the wall from the exhaust's centre
	std::vector<uint8_t> cells; // row by row
	std::vector<float> prog;    // how far a closed cell is ground away, 0..1

	size_t Cell(int column, int row) const { return size_t(column) + size_t(row) * size_t(W); }
	bool IsOpen(int column, int row) const { return cells[Cell(column, row)] & Open; }
	bool IsGround(int column, int row) const { return cells[Cell(column, row)] >= Ground; }

	int Mod(int column) const;                                            // around the bore, 0..W-1
	int Col(float mm) const;                                              // of a place along the wall
	int Rel(int column, int centre) const;                                // the shorter way from the centre, in cells
	static float Depth(int row) { return V0 + Px * (float(row) + 0.5f); } // of its middle

	/// The shape as text, as cylinders keep it: runs of equal cells, in Base64.
	std::string EncodeMap() const;
	/// Takes a shape over, with no cell half ground. False, with nothing changed, when it is broken or of another bore.
	bool DecodeMap(std::string_view text);

	// Its numbers: seven bits a byte, the lowest first, the top bit set on all but the last.
	static void WriteVar(Engine::Bytes& bytes, uint32_t value);
	/// Raises std::out_of_range when the bytes end within the number.
	static uint32_t ReadVar(Engine::ByteView bytes, size_t& position);
};

} // namespace Torvella

/*
 * Holds a cylinder's wall as a ring of cells and converts it to text and back. Mod, Col and Rel do
 * the wrap-around arithmetic for places across the seam. DecodeMap reads in the order in which
 * EncodeMap writes: version, width, height, runs.
 */
#include "classic/porting/bore_grid.h"

#include <stdexcept>

#include "engine/core/crypto.h"
#include "engine/core/maths.h"

namespace Torvella {

using namespace Engine;

BoreGrid::BoreGrid(float boreMm) : C(Pi * boreMm), U0(-C / 2) {
	// Integer halving and doubling makes the count even, so W / 2 in Rel is exact: a 50 mm bore
	// gives 1571 cells, cut to 1570.
	W = RoundToInt(C / Px) / 2 * 2;
	cells.resize(size_t(W) * H);
	prog.resize(cells.size());
}

int BoreGrid::Mod(int column) const {
	const int rest = column % W;
	// The remainder of a negative number is negative in C++: -1 has to become W - 1.
	return rest < 0 ? rest + W : rest;
}
int BoreGrid::Col(float mm) const { return Mod(int(std::floor((mm - U0) / Px))); }
// The result runs from -W/2 to W/2 - 1. With W = 1570, column 1569 seen from column 0 is -1.
int BoreGrid::Rel(int column, int centre) const { return Mod(column + W / 2 - centre) - W / 2; }

// The text

static constexpr uint8_t MapVersion = 1;

void BoreGrid::WriteVar(Bytes& bytes, uint32_t value) {
	// 300 becomes the bytes 172 and 2: 44 + 128, then 300 / 128.
	for (; value >= 128; value /= 128) bytes.push_back(uint8_t(value % 128 + 128));
	bytes.push_back(uint8_t(value));
}

uint32_t BoreGrid::ReadVar(ByteView bytes, size_t& position) {
	uint32_t value = 0;
	for (int shift = 0;; shift += 7) {
		if (position >= bytes.size()) throw std::out_of_range("A number of the port map is cut off");
		const uint8_t byte = bytes[position++];
		value |= uint32_t(byte % 128) << (shift % 32);
		if (byte < 128) return value;
	}
}

std::string BoreGrid::EncodeMap() const {
	Bytes bytes{MapVersion};
	WriteVar(bytes, uint32_t(W));
	WriteVar(bytes, H);
	for (auto run = cells.begin(); run != cells.end();) {
		const auto next = std::find_if(run, cells.end(), [&](uint8_t cell) { return cell != *run; });
		bytes.push_back(*run);
		WriteVar(bytes, uint32_t(next - run));
		run = next;
	}
	return Crypto::Base64(bytes);
}

bool BoreGrid::DecodeMap(std::string_view text) {
	const std::optional<Bytes> bytes = Crypto::FromBase64(text);
	if (!bytes || bytes->empty() || bytes->front() != MapVersion) return false;
	try {
		size_t position = 1;
		if (ReadVar(*bytes, position) != uint32_t(W) || ReadVar(*bytes, position) != H) return false;
		std::vector<uint8_t> read;
		read.reserve(cells.size());
		while (position < bytes->size() && read.size() < cells.size()) {
			const uint8_t flags = (*bytes)[position++];
			const int32_t length = int32_t(ReadVar(*bytes, position));
			if (length > 0) read.resize(std::min(read.size() + size_t(length), cells.size()), flags);
		}
		if (read.size() != cells.size()) return false;
		// Replaced only after the size check, so a broken map leaves the old cells alone.
		cells = std::move(read);
	} catch (const std::out_of_range&) {
		return false;
	}
	std::ranges::fill(prog, 0.0f);
	return true;
}

} // namespace Torvella

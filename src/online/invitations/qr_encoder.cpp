/*
 * Turns bytes into a QR code of the smallest of ten sizes that holds them. The text becomes data
 * codewords, which are cut into blocks, given correction codewords and interleaved into a single
 * stream. A Symbol first lays down its fixed patterns and marks them as taken, then lets the
 * stream flow through the modules left over. Encode tries the eight masks, each on its own copy of
 * that symbol, and keeps the one with the lowest penalty. The tables by version drive every stage
 * and must agree with each other.
 */
#include "online/invitations/qr_encoder.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <stdexcept>

/// The steps of the standard, in its order: bits, blocks with error correction, fixed patterns, data, mask.
namespace Torvella::Cloud::QrEncoder {

using Codewords = std::vector<uint8_t>;

// Version 10 holds 4 · 43 + 44 = 216 data codewords, or 1728 bits. Less 4 bits of mode and 16 of
// length, that leaves 213 whole bytes, the LongestText of the header. Raising this limit means
// longer tables and a new LongestText.
static constexpr int MaxVersion = 10;
// clang-format off
// By version; level M. A group's blocks hold equally many data codewords.
static constexpr int EccPerBlock[] = {0, 10, 16, 26, 18, 24, 16, 18, 22, 22, 26};
static constexpr int G1Blocks[]    = {0,  1,  1,  1,  2,  2,  4,  4,  2,  3,  4};
static constexpr int G1Data[]      = {0, 16, 28, 44, 32, 43, 27, 31, 38, 36, 43};
static constexpr int G2Blocks[]    = {0,  0,  0,  0,  0,  0,  0,  0,  2,  2,  1};
static constexpr int G2Data[]      = {0,  0,  0,  0,  0,  0,  0,  0, 39, 37, 44};
static constexpr int Align[][3]    = {{}, {}, {6, 18}, {6, 22}, {6, 26}, {6, 30}, {6, 34}, // centres; 0 = none
									  {6, 22, 38}, {6, 24, 42}, {6, 26, 46}, {6, 28, 50}};
// clang-format on

static int DataCodewords(int version) {
	return G1Blocks[version] * G1Data[version] + G2Blocks[version] * G2Data[version];
}
static int CountBits(int version) { return version < 10 ? 8 : 16; }

// Bits

static int SmallestVersion(size_t bytes) {
	// Version 1 has 16 · 8 = 128 bits, of which 12 go to mode and length: 14 bytes still fit, 15
	// need 132 bits and move on to version 2.
	for (int version = 1; version <= MaxVersion; ++version)
		if (size_t(DataCodewords(version)) * 8 >= 4 + size_t(CountBits(version)) + 8 * bytes) return version;
	throw std::invalid_argument("testo troppo lungo per il QR (max versione 10)");
}

static Codewords DataOf(std::string_view text, int version) {
	constexpr int ByteMode = 0b0100;
	constexpr uint8_t Padding[] = {0xEC, 0x11};
	const size_t capacity = size_t(DataCodewords(version));
	std::vector<bool> bits;
	// Highest bit first: the count is lowered before the shift, so append(4, 4) adds 0, 1, 0, 0.
	const auto append = [&](unsigned value, int count) {
		while (count-- > 0) bits.push_back(value >> count & 1);
	};
	append(ByteMode, 4);
	append(unsigned(text.size()), CountBits(version));
	for (const char byte : text) append(uint8_t(byte), 8);
	// Up to four zero bits, fewer where the symbol is full. SmallestVersion has made sure that the
	// text itself fits, so the minimum never cuts into it.
	bits.resize(std::min(bits.size() + 4, capacity * 8)); // the end mark
	bits.resize((bits.size() + 7) / 8 * 8);

	Codewords data(bits.size() / 8);
	// Each bit pushes the earlier ones up, so the first of eight ends as the highest.
	for (size_t i = 0; i < bits.size(); ++i) data[i / 8] = uint8_t(data[i / 8] << 1 | int(bits[i]));
	for (size_t i = 0; data.size() < capacity; ++i) data.push_back(Padding[i % 2]);
	return data;
}

// Error correction: Reed-Solomon over GF(256) with the polynomial 0x11D

static uint8_t Multiply(uint8_t a, uint8_t b) {
	int product = 0;
	for (int bit = 7; bit >= 0; --bit) {
		// Doubles the product and, if bit 7 was set, takes the polynomial off again, which keeps
		// the value below 256. Multiply(0x80, 2) reaches 0x100 here and comes out as 0x1D.
		product = product << 1 ^ (product >> 7) * 0x11D;
		if (b >> bit & 1) product ^= a;
	}
	return uint8_t(product);
}

/// (x − 1)(x − 2)(x − 4)… of that degree; the leading 1 is left out.
static Codewords Generator(int degree) {
	Codewords factors(size_t(degree), 0);
	// Begins as the polynomial 1, highest power first. Each round multiplies by x minus the root;
	// going upwards through the array, factors[j + 1] still holds its old value. For degree 2 the
	// steps are {0, 1}, {1, 1}, {3, 2}, that is x² + 3x + 2 without its x².
	factors.back() = 1;
	uint8_t root = 1;
	for (int i = 0; i < degree; ++i, root = Multiply(root, 2))
		for (size_t j = 0; j < factors.size(); ++j)
			factors[j] = Multiply(factors[j], root) ^ (j + 1 < factors.size() ? factors[j + 1] : 0);
	return factors;
}

static Codewords Remainder(const Codewords& data, const Codewords& generator) {
	Codewords rest(generator.size(), 0);
	for (const uint8_t codeword : data) {
		// Long division, one codeword at a time. The factor is what cancels the leading term;
		// since the generator's leading 1 is implied, that place is simply shifted out and a zero
		// comes in at the end.
		const uint8_t factor = codeword ^ rest.front();
		std::ranges::rotate(rest, rest.begin() + 1);
		rest.back() = 0;
		for (size_t i = 0; i < rest.size(); ++i) rest[i] ^= Multiply(generator[i], factor);
	}
	return rest;
}

/// The first of each block, the second of each, and so on.
static void Interleave(const std::vector<Codewords>& blocks, Codewords& output) {
	size_t longest = 0;
	for (const Codewords& block : blocks) longest = std::max(longest, block.size());
	// Shorter blocks drop out early: in version 10 the four blocks of 43 are used up, and the last
	// round takes a single codeword from the block of 44.
	for (size_t i = 0; i < longest; ++i)
		for (const Codewords& block : blocks)
			if (i < block.size()) output.push_back(block[i]);
}

static Codewords WithCorrection(const Codewords& data, int version) {
	const Codewords generator = Generator(EccPerBlock[version]);
	std::vector<Codewords> blocks, corrections;
	auto from = data.begin();
	// The shorter blocks of group 1 come first. The data must be exactly DataCodewords(version)
	// long, as DataOf returns it, or the iterators would run past its end.
	for (int i = 0; i < G1Blocks[version] + G2Blocks[version]; ++i) {
		const auto to = from + (i < G1Blocks[version] ? G1Data[version] : G2Data[version]);
		blocks.emplace_back(from, to);
		corrections.push_back(Remainder(blocks.back(), generator));
		from = to;
	}
	Codewords all;
	Interleave(blocks, all);
	Interleave(corrections, all);
	return all;
}

// The symbol

namespace {

/// `value` with its check bits behind it.
int WithCheckBits(int value, int generator, int checkBits) {
	int rest = value;
	for (int i = 0; i < checkBits; ++i) rest = rest << 1 ^ (rest >> (checkBits - 1)) * generator;
	return value << checkBits | rest;
}

class Symbol {
public:
	explicit Symbol(int version)
		: version(version), size(17 + 4 * version), dark(size_t(size), std::vector<bool>(size_t(size))), fixed(dark) {
		// The timing lines run right across and are laid first, so the finders overwrite their
		// ends. Everything fixed has to be in place before AddData, which fills whatever is not
		// marked.
		for (int i = 0; i < size; ++i) {
			Fix(6, i, i % 2 == 0);
			Fix(i, 6, i % 2 == 0);
		}
		AddFinder(3, 3);
		AddFinder(3, size - 4);
		AddFinder(size - 4, 3);
		AddAlignment();
		AddFormat(0); // keeps its place free
		AddVersion();
	}

	/// In columns of two from the right edge, up and down in turn.
	void AddData(const Codewords& codewords) {
		size_t bit = 0;
		bool upwards = true;
		// For 21 modules the pairs start at 20, 18 and so on to 8, then 5, 3 and 1: stepping over
		// column 6 shifts the rest by one. Modules beyond the last codeword are set light.
		for (int right = size - 1; right > 0; right -= 2, upwards = !upwards) {
			if (right == 6) --right; // the timing column
			for (int step = 0; step < size; ++step)
				for (int column = right; column > right - 2; --column) {
					const int row = upwards ? size - 1 - step : step;
					if (fixed[size_t(row)][size_t(column)]) continue;
					const bool set = bit < codewords.size() * 8 && (codewords[bit / 8] >> (7 - bit % 8) & 1);
					dark[size_t(row)][size_t(column)] = set;
					++bit;
				}
		}
	}

	void Mask(int mask) {
		// A second call would flip modules a second time, so each mask needs a fresh copy. The
		// format is written afterwards, as it names the mask and is not flipped itself.
		for (int row = 0; row < size; ++row)
			for (int column = 0; column < size; ++column)
				if (!fixed[size_t(row)][size_t(column)] && Inverts(mask, row, column))
					dark[size_t(row)][size_t(column)].flip();
		AddFormat(mask);
	}

	int Penalty() const { return Lines(false) + Lines(true) + Blocks() + Balance(); }
	const Matrix& Modules() const { return dark; }

private:
	void Fix(int row, int column, bool isDark) {
		dark[size_t(row)][size_t(column)] = isDark;
		fixed[size_t(row)][size_t(column)] = true;
	}

	/// With its light border, as far as that lies inside.
	void AddFinder(int row, int column) {
		for (int y = -4; y <= 4; ++y)
			for (int x = -4; x <= 4; ++x) {
				if (row + y < 0 || row + y >= size || column + x < 0 || column + x >= size) continue;
				const int ring = std::max(std::abs(x), std::abs(y));
				Fix(row + y, column + x, ring != 2 && ring != 4);
			}
	}

	void AddAlignment() {
		// The largest centre, which with 6 marks the three corners taken by finders. Version 7 has
		// 6, 22 and 38: nine pairs less three leave six patterns. Version 2 keeps just (18, 18).
		const int last = *std::ranges::max_element(Align[version]);
		for (const int row : Align[version])
			for (const int column : Align[version]) {
				const bool onFinder = (row == 6 && (column == 6 || column == last)) || (row == last && column == 6);
				if (row == 0 || column == 0 || onFinder) continue;
				for (int y = -2; y <= 2; ++y)
					for (int x = -2; x <= 2; ++x) Fix(row + y, column + x, std::max(std::abs(x), std::abs(y)) != 1);
			}
	}

	void AddFormat(int mask) {
		constexpr int LevelM = 0, Generator = 0x537, Scramble = 0x5412;
		// Mask 0 at this level would be all zeros, hence a blank strip; the XOR turns it into
		// 0x5412.
		const int format = WithCheckBits(LevelM << 3 | mask, Generator, 10) ^ Scramble;
		for (int i = 0; i < 15; ++i) {
			const bool set = format >> i & 1;
			// Around the upper left finder, past the timing patterns; and along the two others.
			if (i < 8)
				Fix(i < 6 ? i : i + 1, 8, set);
			else
				Fix(8, i == 8 ? 7 : 14 - i, set);
			if (i < 8)
				Fix(8, size - 1 - i, set);
			else
				Fix(size - 15 + i, 8, set);
		}
		Fix(size - 8, 8, true);
	}

	void AddVersion() {
		if (version < 7) return;
		const int bits = WithCheckBits(version, 0x1F25, 12);
		for (int i = 0; i < 18; ++i) {
			// Two mirrored copies of 18 bits, each next to the light border of a finder.
			Fix(i / 3, size - 11 + i % 3, bits >> i & 1);
			Fix(size - 11 + i % 3, i / 3, bits >> i & 1);
		}
	}

	static bool Inverts(int mask, int i, int j) {
		switch (mask) {
		case 0:
			return (i + j) % 2 == 0;
		case 1:
			return i % 2 == 0;
		case 2:
			return j % 3 == 0;
		case 3:
			return (i + j) % 3 == 0;
		case 4:
			return (i / 2 + j / 3) % 2 == 0;
		case 5:
			return i * j % 2 + i * j % 3 == 0;
		case 6:
			return (i * j % 2 + i * j % 3) % 2 == 0;
		default:
			return ((i + j) % 2 + i * j % 3) % 2 == 0;
		}
	}

	// What makes a symbol hard to read.

	/// Runs of one colour, and what looks like a finder, in all rows or columns.
	int Lines(bool columns) const {
		constexpr int FinderLike[] = {0b10111010000, 0b00001011101}, Window = 11;
		int points = 0;
		for (int line = 0; line < size; ++line) {
			int run = 0, latest = 0;
			bool before = false;
			for (int i = 0; i < size; ++i) {
				const bool module = columns ? dark[size_t(i)][size_t(line)] : dark[size_t(line)][size_t(i)];
				run = i > 0 && module == before ? run + 1 : 1;
				before = module;
				// A run of five scores 3 and each further module 1, so seven in a row make 3 + 1 +
				// 1 = 5.
				if (run >= 5) points += run == 5 ? 3 : 1;
				latest = (latest << 1 | int(module)) & ((1 << Window) - 1);
				// Waits for eleven real modules; before that the zeros the window started with
				// would pass for light ones.
				if (i >= Window - 1 && (latest == FinderLike[0] || latest == FinderLike[1])) points += 40;
			}
		}
		return points;
	}

	int Blocks() const {
		int points = 0;
		// Squares of two by two may overlap: an even patch of three by three counts as four of
		// them, 12 points.
		for (size_t row = 1; row < dark.size(); ++row)
			for (size_t column = 1; column < dark.size(); ++column) {
				const int sum =
					dark[row][column] + dark[row - 1][column] + dark[row][column - 1] + dark[row - 1][column - 1];
				if (sum == 0 || sum == 4) points += 3;
			}
		return points;
	}

	/// 10 for every 5 % that the dark modules are away from a half.
	int Balance() const {
		const int total = size * size;
		int count = 0;
		for (const auto& row : dark) count += int(std::ranges::count(row, true));
		// Counted so that one total stands for 5 %. With 250 dark modules of 441 it is 5000 - 4410
		// = 590; rounded up that is 2 totals, less one leaves 1, so 10 points.
		const int away = std::abs(20 * count - 10 * total);
		return std::max(0, 10 * ((away + total - 1) / total - 1));
	}

	// The order of these members matters: they are initialised in it, and dark needs size, as
	// fixed needs dark.
	int version, size;
	Matrix dark, fixed; // fixed = no data module
};

} // namespace

Matrix Encode(std::string_view text) {
	constexpr int Masks = 8;
	const int version = SmallestVersion(text.size());
	Symbol plain(version);
	plain.AddData(WithCorrection(DataOf(text, version), version));
	Matrix best;
	int lowest = 0;
	for (int mask = 0; mask < Masks; ++mask) {
		Symbol symbol = plain;
		symbol.Mask(mask);
		const int penalty = symbol.Penalty();
		// Mask 0 is taken whatever it scores, which gives the others something to beat. On a tie
		// the earlier mask stays.
		if (mask > 0 && penalty >= lowest) continue;
		lowest = penalty;
		best = symbol.Modules();
	}
	return best;
}

} // namespace Torvella::Cloud::QrEncoder

#pragma once

#include <bit>
#include <cstring>
#include <stdexcept>

#include "engine/core/files.h"
#include "engine/core/maths.h"

namespace Torvella::AllodolaSim {

/// Reads a file's bytes one value after another. Whatever can't be true raises an error.
class ByteReader {
public:
	explicit ByteReader(Engine::ByteView bytes) : rest(bytes) {}

	static void Fail(const char* why) { throw std::runtime_error(why); }

	template <class T>
	T Read() {
		static_assert(std::endian::native == std::endian::little);
		T value;
		const Engine::ByteView from = Take(sizeof value);
		std::memcpy(&value, from.data(), sizeof value);
		return value;
	}
	bool Flag() { return Read<uint8_t>() != 0; }
	int Int() { return Read<int32_t>(); }
	float Float() { return Read<float>(); }

	std::string Text() {
		size_t length = 0;
		for (int shift = 0;; shift += 7) {
			const uint8_t group = Read<uint8_t>();
			if (shift > 28) Fail("testo troppo lungo");
			length |= size_t(group & 127) << shift;
			if (group < 128) break;
		}
		return std::string(Engine::AsText(Take(length)));
	}

	/// How many records follow, of at least so many bytes each.
	size_t Count(size_t leastBytes) {
		const int count = Int();
		if (count < 0 || size_t(count) > rest.size() / leastBytes) Fail("quantità impossibile");
		return size_t(count);
	}
	/// An index into a table of which `size` entries are known; -1 = none.
	int Index(size_t size) {
		const int index = Int();
		if (index >= 0 && size_t(index) >= size) Fail("indice fuori dalla tabella");
		return std::max(index, -1);
	}

	/// Whole records of floats, such as `Vec3`.
	template <class T>
	std::vector<T> Block(size_t count) {
		if (count > rest.size() / sizeof(T)) Fail("il file finisce troppo presto");
		std::vector<T> block(count);
		const Engine::ByteView from = Take(count * sizeof(T));
		if (count) std::memcpy(block.data(), from.data(), from.size());
		return block;
	}
	/// The same at the end of a file; what is missing there is zero.
	template <class T>
	std::vector<T> LastBlock(size_t count) {
		std::vector<T> block(count, T(0));
		const Engine::ByteView from = Take(std::min(rest.size(), count * sizeof(T)));
		if (!from.empty()) std::memcpy(block.data(), from.data(), from.size());
		return block;
	}

private:
	Engine::ByteView Take(size_t count) {
		if (count > rest.size()) Fail("il file finisce troppo presto");
		const Engine::ByteView taken = rest.first(count);
		rest = rest.subspan(count);
		return taken;
	}

	Engine::ByteView rest;
};

} // namespace Torvella::AllodolaSim

#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/files.h"
#include "engine/core/maths.h"

namespace Torvella::Engine {

/// A picture on the graphics card. Shared as long as somebody holds it. Row 0 is the bottom row, everywhere.
/// Keeps its pixels (packed, if they came so), so that it can be made again when the graphics context is lost.
class Texture {
public:
	enum class Wrap { Repeat, Clamp };
	enum class Filter { Point, Bilinear, Trilinear };
	struct Options {
		bool srgb = true; // colours; false for normals, masks and other numbers
		bool mipmaps = true;
		Wrap wrap = Wrap::Repeat;
		Filter filter = Filter::Trilinear;
		int anisotropy = 4;
	};
	/// Sprites and other pictures of a user interface: no mipmaps, clamped, bilinear.
	static constexpr Options ForScreen{true, false, Wrap::Clamp, Filter::Bilinear, 1};

	/// `pixels` hold 4 (RGBA), 3 (RGB) or 1 (single channel) bytes each, as their number tells.
	static std::shared_ptr<Texture> Create(std::string name, int width, int height, Bytes pixels, Options options);
	static std::shared_ptr<Texture> Create(std::string name, int width, int height, Bytes pixels) {
		return Create(std::move(name), width, height, std::move(pixels), Options());
	}
	/// From the bytes of a PNG or JPEG; null when they are broken.
	static std::shared_ptr<Texture> FromPicture(std::string name, ByteView file, Options options);

	/// A picture that cameras draw into.
	struct Target {
		bool hdr = false;
		int samples = 1;      // MSAA
		bool mipmaps = false; // made anew after each drawing
	};
	static std::shared_ptr<Texture> CreateTarget(std::string name, int width, int height, Target target);

	void Update(ByteView pixels); // same size and kind
	/// Once the card has the pixels they are given up: `unpack` makes them again, should they be needed.
	void KeepPacked(std::function<Bytes()> unpack);
	/// What is on the card now as RGBA, also of a target. Waits for the card.
	Bytes Read() const;

	int Width() const;
	int Height() const;
	const std::string& Name() const;
	static std::shared_ptr<Texture> White(); // 1 x 1

	struct Card; // what the renderer keeps of it
	Card& OnCard() const { return *card; }
	explicit Texture(std::unique_ptr<Card> card);
	~Texture();

private:
	std::unique_ptr<Card> card;
};
using TexturePtr = std::shared_ptr<Texture>;

/// PNG files; `rgba` or `rgb` rows from the bottom up, as `Texture::Read` gives them.
Bytes EncodePng(int width, int height, int channels, ByteView pixels);
Bytes EncodeJpeg(int width, int height, ByteView rgba); // without its alpha
/// The reverse of both, as RGBA; empty when the file is broken.
Bytes DecodePicture(ByteView file, int& width, int& height);

} // namespace Torvella::Engine

/*
 * Creates textures from raw pixels, picture files or as drawing targets, uploads them on first
 * use, and reads and encodes them. Creation only fills a `Card` in memory; `Card::Use` makes the
 * GL texture when the context generation differs from its own, otherwise sends just the rows
 * marked between `changedFrom` and `changedTo`. Pixels stay in memory, or are given up after
 * sending if `unpack` can bring them back, so textures made from pixels can be rebuilt in a new
 * context. Rows run from the bottom up, which is why decoding and encoding turn them over.
 */
#include "engine/render/texture.h"

#include <stb/stb_image.h>
#include <stb/stb_image_write.h>

#include "engine/core/log.h"
#include "engine/render/card/cut_out.h"
#include "engine/render/card/texture_card.h"
#include "engine/render/environment.h"
#include "engine/render/light_colour.h"

namespace Torvella::Engine {

static constexpr int MaxSize = 16384; // pixels a side

Texture::Texture(std::unique_ptr<Card> card) : card(std::move(card)) {
	static uint64_t lastId = 0;
	this->card->id = ++lastId;
}
Texture::~Texture() = default;

int Texture::Width() const { return card->width; }
int Texture::Height() const { return card->height; }
const std::string& Texture::Name() const { return card->name; }

/// The pixels as the card takes them: 4 or 1 bytes each. Empty when their number fits no kind.
static Bytes Widened(Bytes pixels, size_t count, const Texture::Options& options, int& channels) {
	// 12 bytes for 4 pixels give 3 each; 14 would give 3 too, but 3 * 4 is not 14, so they are
	// refused. `count` must not be 0.
	const size_t given = pixels.size() / count;
	if (given * count != pixels.size() || (given != 1 && given != 3 && given != 4)) return {};
	// Grey colours are widened to four bytes, since `Make` stores one channel as plain GL_R8,
	// without sRGB decoding.
	channels = given == 1 && !options.srgb ? 1 : 4;
	if (given == size_t(channels)) return pixels;
	Bytes wide(count * 4, 255);
	const size_t next = given == 3 ? 1 : 0; // a grey byte stands for all three
	const uint8_t* from = pixels.data();
	for (uint8_t* to = wide.data(); to != wide.data() + wide.size(); to += 4, from += given) {
		to[0] = from[0];
		to[1] = from[next];
		to[2] = from[2 * next];
	}
	return wide;
}

TexturePtr Texture::Create(std::string name, int width, int height, Bytes pixels, Options options) {
	const size_t given = pixels.size();
	auto card = std::make_unique<Card>();
	card->options = options;
	const bool sizeFits = width > 0 && height > 0 && width <= MaxSize && height <= MaxSize;
	if (sizeFits) card->pixels = Widened(std::move(pixels), size_t(width) * height, options, card->channels);
	// Bad sizes and bad byte counts both end here: the caller gets a one-pixel magenta texture,
	// not null.
	if (card->pixels.empty()) {
		Log::Error("[Grafica] Texture '" + name + "': " + std::to_string(given) + " bytes do not make " +
				   std::to_string(width) + " x " + std::to_string(height) + " pixels");
		card->pixels = {255, 0, 255, 255}; // seen at once
		width = height = 1;
		card->channels = 4;
	}
	card->name = std::move(name);
	card->width = width;
	card->height = height;
	return std::make_shared<Texture>(std::move(card));
}

Bytes DecodePicture(ByteView file, int& width, int& height) {
	int channels = 0;
	const std::unique_ptr<stbi_uc, void (*)(void*)> pixels(
		stbi_load_from_memory(file.data(), int(file.size()), &width, &height, &channels, 4), stbi_image_free);
	if (!pixels) return {};
	const size_t row = size_t(width) * 4;
	Bytes turned;
	turned.reserve(row * size_t(height));
	// With two rows, y = 2 copies row 1 and y = 1 copies row 0; counting from `height` to 1 keeps
	// the unsigned index from wrapping.
	for (size_t y = size_t(height); y > 0; --y) // files begin with the top row
		turned.insert(turned.end(), pixels.get() + row * (y - 1), pixels.get() + row * y);
	return turned;
}

TexturePtr Texture::FromPicture(std::string name, ByteView file, Options options) {
	int width = 0, height = 0;
	Bytes pixels = DecodePicture(file, width, height);
	if (pixels.empty()) {
		Log::Error("[Grafica] Picture '" + name + "' can't be read: " + stbi_failure_reason());
		return nullptr;
	}
	const TexturePtr texture = Create(std::move(name), width, height, std::move(pixels), options);
	// The file's own bytes are copied into the function, so they outlive `file`, and the decoded
	// pixels can be dropped after sending.
	texture->KeepPacked([packed = Bytes(file.begin(), file.end())] {
		int width = 0, height = 0;
		return DecodePicture(packed, width, height);
	});
	return texture;
}

TexturePtr Texture::CreateTarget(std::string name, int width, int height, Target target) {
	auto card = std::make_unique<Card>();
	card->name = std::move(name);
	// Sizes out of range are clamped rather than refused: 0 becomes 1.
	card->width = std::clamp(width, 1, MaxSize);
	card->height = std::clamp(height, 1, MaxSize);
	card->options = {!target.hdr, target.mipmaps, Wrap::Clamp, target.mipmaps ? Filter::Trilinear : Filter::Bilinear,
					 1};
	card->target = target;
	return std::make_shared<Texture>(std::move(card));
}

void Texture::Update(ByteView pixels) {
	int channels = 0;
	Bytes wide =
		Widened(Bytes(pixels.begin(), pixels.end()), size_t(card->width) * card->height, card->options, channels);
	if (card->target || wide.empty() || channels != card->channels) {
		Log::Error("[Grafica] Texture '" + card->name + "' can't take " + std::to_string(pixels.size()) + " bytes");
		return;
	}
	card->pixels = std::move(wide);
	// The old function would bring back the previous picture.
	card->unpack = nullptr;
	card->AllChanged();
}

void Texture::KeepPacked(std::function<Bytes()> unpack) { card->unpack = std::move(unpack); }

const Bytes& Texture::Card::Pixels() {
	if (pixels.empty() && unpack) pixels = unpack();
	return pixels;
}

Bytes Texture::Read() const {
	const size_t count = size_t(card->width) * card->height;
	if (!card->target) {
		const Bytes& pixels = card->Pixels();
		if (card->channels == 4) return pixels;
		Bytes rgba(count * 4, 255);
		for (size_t i = 0; i < count * 4; ++i)
			if (i % 4 != 3) rgba[i] = pixels[i / 4];
		return rgba;
	}
	Bytes rgba(count * 4);
	// Without a context there is nothing to read, so a target comes back as transparent black.
	if (!Gl::Generation()) return rgba;
	glBindFramebuffer(GL_READ_FRAMEBUFFER, card->Framebuffer());
	glPixelStorei(GL_PACK_ALIGNMENT, 1);
	if (!card->target->hdr) {
		glReadPixels(0, 0, card->width, card->height, GL_RGBA, GL_UNSIGNED_BYTE, rgba.data());
		return rgba;
	}
	// Light can exceed 1, so it is read as floats, clamped and converted for display; alpha is
	// only clamped: 0.5 gives lround(127.5) = 128.
	std::vector<float> light(count * 4);
	glReadPixels(0, 0, card->width, card->height, GL_RGBA, GL_FLOAT, light.data());
	for (size_t i = 0; i < light.size(); ++i)
		rgba[i] = uint8_t(std::lround(255 * (i % 4 == 3 ? Clamp01(light[i]) : ToDisplay(Clamp01(light[i])))));
	return rgba;
}

TexturePtr Texture::White() {
	static const TexturePtr white = Create("White", 1, 1, Bytes{255, 255, 255, 255}, ForScreen);
	return white;
}

// stb hands over the file in pieces, so each call appends.
static void Append(void* file, void* data, int size) {
	const uint8_t* bytes = static_cast<uint8_t*>(data);
	static_cast<Bytes*>(file)->insert(static_cast<Bytes*>(file)->end(), bytes, bytes + size);
}

Bytes EncodePng(int width, int height, int channels, ByteView pixels) {
	Bytes file;
	// The encoder starts at the last row and steps back: with 3 rows of 8 bytes, from byte 16 by
	// -8 each time, so no turned copy is needed.
	const size_t row = size_t(width) * channels;
	if (width <= 0 || height <= 0 || pixels.size() != row * height) return file;
	// Files begin with the top row.
	stbi_write_png_to_func(Append, &file, width, height, channels, pixels.data() + row * (height - 1), -int(row));
	return file;
}

Bytes EncodeJpeg(int width, int height, ByteView rgba) {
	constexpr int Quality = 95; // above 90, colours keep all their pixels
	Bytes file, turned;
	const size_t row = size_t(width) * 4;
	if (width <= 0 || height <= 0 || rgba.size() != row * height) return file;
	// stb's JPEG writer takes no row stride, so the rows are turned in a copy.
	for (size_t y = size_t(height); y > 0; --y)
		turned.insert(turned.end(), rgba.data() + row * (y - 1), rgba.data() + row * y);
	stbi_write_jpg_to_func(Append, &file, width, height, 4, turned.data(), Quality);
	return file;
}

// On the card

Texture::Card::~Card() { Forget(); }

void Texture::Card::Forget() {
	// After a context loss the old numbers may name other textures in the new context, so they are
	// dropped without deleting.
	if (texture && generation == Gl::Generation()) {
		glDeleteTextures(1, &texture);
		if (framebuffer) glDeleteFramebuffers(1, &framebuffer);
	}
	texture = framebuffer = 0;
}

GLuint Texture::Card::Use() {
	// A new context calls for a full `Make`, which also sends everything, so waiting rows matter
	// only in the other branch. Without a context the result is 0.
	if (generation != Gl::Generation()) {
		texture = framebuffer = 0;
		generation = Gl::Generation();
		if (generation) Make();
	} else if (changedFrom < changedTo) {
		glBindTexture(GL_TEXTURE_2D, texture);
		Send();
	}
	if (texture && sharpness != WantedSharpness()) {
		glBindTexture(GL_TEXTURE_2D, texture);
		SetSharpness(WantedSharpness());
	}
	return texture;
}

/// How sharp the texture is in grazing view, by its own wish and the quality of the moment: 1..16; 0 = not even blended
/// between its sizes, for a processor that does the card's work.
float Texture::Card::WantedSharpness() const {
	const Quality& quality = Quality::Current();
	if (!options.mipmaps || options.filter != Filter::Trilinear) return 1;
	if (Gl::Can().onProcessor && !quality.hdr) return 0;
	// The smallest of the texture's wish, the quality's limit and the card's limit wins: 16, 8 and
	// 4 give 4.
	return std::clamp(float(std::min(options.anisotropy, quality.anisotropy)), 1.f, Gl::Can().anisotropy);
}

void Texture::Card::SetSharpness(float wanted) {
	sharpness = wanted;
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
					wanted > 0 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR_MIPMAP_NEAREST);
	if (Gl::Can().anisotropy > 1) glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, std::max(wanted, 1.f));
}

// 256 x 64 gives 1 + 8 = 9 levels; a width of 100 gives 7, as the logarithm is cut to 6.
static int MipmapLevels(int width, int height) { return 1 + int(std::log2(std::max(width, height))); }

void Texture::Card::Make() {
	glGenTextures(1, &texture);
	glBindTexture(GL_TEXTURE_2D, texture);
	// Where the conversion can't be switched off, what is drawn into would get too bright.
	srgb = options.srgb && channels != 1 && !(target && (target->hdr || !Gl::Can().srgbControl));
	const GLenum format = target && target->hdr ? GL_RGBA16F
						  : channels == 1       ? GL_R8
						  : srgb                ? GL_SRGB8_ALPHA8
												: GL_RGBA8;
	const bool mipmaps = options.mipmaps && options.filter != Filter::Point;
	glTexStorage2D(GL_TEXTURE_2D, mipmaps ? MipmapLevels(width, height) : 1, format, width, height);

	const GLint wrap = options.wrap == Wrap::Clamp ? GL_CLAMP_TO_EDGE : GL_REPEAT;
	const bool trilinear = options.filter == Filter::Trilinear;
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, options.filter == Filter::Point ? GL_NEAREST : GL_LINEAR);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
					options.filter == Filter::Point ? GL_NEAREST
					: !mipmaps                      ? GL_LINEAR
					: trilinear                     ? GL_LINEAR_MIPMAP_LINEAR
													: GL_LINEAR_MIPMAP_NEAREST);
	// What a new texture has before any anisotropy is set; `Use` compares against it and raises it
	// straight after.
	sharpness = 1;
	if (channels == 1) {
		// Green and blue read the red channel, so one stored byte appears as grey.
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, GL_RED);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_RED);
	}
	readAsLight = true;
	if (target) return;
	AllChanged();
	Send();
}

void Texture::Card::UpdateRows(int first, ByteView rows) {
	const size_t row = size_t(width) * size_t(channels);
	const int end = first + int(rows.size() / row);
	if (target || first < 0 || end > height) throw std::out_of_range("texture '" + name + "' has no such rows");
	// Unpacks first if need be: the rows not replaced must be in memory before `unpack` is
	// dropped.
	Pixels();
	unpack = nullptr;
	std::ranges::copy(rows, pixels.begin() + ptrdiff_t(size_t(first) * row));
	// Waiting rows merge into one range: 2 to 4 and then 10 to 12 send 2 to 12, the end excluded.
	changedFrom = changedFrom < changedTo ? std::min(changedFrom, first) : first;
	changedTo = std::max(changedTo, end);
}

void Texture::Card::Send() {
	const size_t before = size_t(changedFrom) * size_t(width) * size_t(channels);
	glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
	glTexSubImage2D(GL_TEXTURE_2D, 0, 0, changedFrom, width, changedTo - changedFrom, channels == 1 ? GL_RED : GL_RGBA,
					GL_UNSIGNED_BYTE, Pixels().data() + before);
	changedFrom = changedTo = 0;
	if (options.mipmaps && options.filter != Filter::Point) SendSmaller();
	// Comes last because `SendSmaller` still reads `pixels`. Swapping with an empty one frees the
	// memory, which clear() would keep.
	if (unpack) Bytes().swap(pixels);
}

void Texture::Card::SendSmaller() {
	if (cutoff == 0) return glGenerateMipmap(GL_TEXTURE_2D);
	int level = 0;
	for (const Bytes& smaller : CutOutMipmaps(pixels, width, height, cutoff)) {
		++level;
		glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, std::max(width >> level, 1), std::max(height >> level, 1), GL_RGBA,
						GL_UNSIGNED_BYTE, smaller.data());
	}
}

void Texture::Card::CutOutBelow(float opacity) {
	// The first cutoff stays; later calls change nothing. Marking all rows makes the next `Use`
	// rebuild the smaller levels too.
	if (cutoff > 0 || opacity <= 0 || target || channels != 4 || !options.srgb) return;
	cutoff = opacity;
	AllChanged();
}

// The parameter goes to whichever texture is bound, so this one must be bound before the call.
void Texture::Card::ReadAsLight(bool light) {
	if (!srgb || light == readAsLight || !Gl::Can().srgbAsStored) return;
	readAsLight = light;
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SRGB_DECODE_EXT, light ? GL_DECODE_EXT : GL_SKIP_DECODE_EXT);
}

GLuint Texture::Card::Framebuffer() {
	// `Use` comes first because it resets `framebuffer` when the context is new. Making the
	// framebuffer leaves it bound.
	Use();
	if (!framebuffer) {
		glGenFramebuffers(1, &framebuffer);
		glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
		glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
		Gl::CheckFramebuffer("textures");
		glClearColor(0, 0, 0, 0);
		glClear(GL_COLOR_BUFFER_BIT);
	}
	return framebuffer;
}

void Texture::Card::MakeMipmaps() {
	glBindTexture(GL_TEXTURE_2D, Use());
	glGenerateMipmap(GL_TEXTURE_2D);
}

} // namespace Torvella::Engine

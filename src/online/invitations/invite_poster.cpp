/*
 * Draws the invitation poster off screen, packs it as a PNG and hands it to the phone's gallery or
 * share menu. Render builds a temporary scene with its own camera and canvas, reads the pixels
 * back and passes them to Png, which writes the file format by hand. Save has to come before
 * Share, because the two are joined by one remembered picture: a save that works sets it, a failed
 * one leaves it empty. Pixel rows run from the bottom up until Png turns them round.
 */
#include "online/invitations/invite_poster.h"

#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/format.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/render/camera.h"
#include "online/invitations/qr_encoder.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::Cloud {

using namespace Engine;
using AllodolaSim::Area;
using AllodolaSim::FontStyle;
namespace AllodolaUI = AllodolaSim::AllodolaUI;

static constexpr int Width = 1080, StoryHeight = 1920;
static constexpr int Layer = 31; // the poster's own
static constexpr Colour Gold{1, .8f, .15f}, StepsColour{.88f, .89f, .92f};

// Shared by Save, Saved and Share. It holds the whole PNG, so sharing needs no file to be read
// back.
static Bytes lastPicture; // in the gallery; empty = none

// The QR code

TexturePtr InvitePoster::QrTexture(std::string_view link, int pixelsPerModule) {
	constexpr int Margin = 4; // modules
	const QrEncoder::Matrix modules = QrEncoder::Encode(link);
	const int count = int(modules.size()), side = pixelsPerModule * (count + 2 * Margin);
	// Starts all white, so the margin and the light modules need no writing; the loop below fills
	// in the dark ones.
	Bytes rgb(size_t(side) * size_t(side) * 3, 255);
	for (int y = 0; y < side; ++y)
		for (int x = 0; x < side; ++x) {
			// The texture's rows run upwards, the matrix's downwards, hence side - 1 - y. With 21
			// modules of 10 pixels the side is 290: y = 249 gives 40 / 10 - 4 = 0, the top row,
			// and y = 40 gives 24 - 4 = 20, the bottom one. The margin is subtracted after the
			// division, as dividing a negative number would round towards zero and widen row 0.
			const int row = (side - 1 - y) / pixelsPerModule - Margin, column = x / pixelsPerModule - Margin;
			if (row < 0 || row >= count || column < 0 || column >= count) continue;
			if (modules[size_t(row)][size_t(column)])
				std::fill_n(rgb.begin() + (ptrdiff_t(y) * side + x) * 3, 3, uint8_t(0));
		}
	// Point filtering keeps the edges of the modules hard when the picture is scaled.
	constexpr Texture::Options Sharp{true, false, Texture::Wrap::Clamp, Texture::Filter::Point, 1};
	return Texture::Create("QR", side, side, std::move(rgb), Sharp);
}

// The layout

static void Img(Node& parent, const TexturePtr& texture, Vec2 centre, float size) {
	// A picture that did not load is left out, and the rest of the poster is still drawn.
	if (!texture) return;
	Image& image = Image::Create("Img", &parent, {1, 1, 1});
	image.SetTexture(texture);
	image.Transform().SetPlace(centre, centre, Vec2(0), Vec2(size));
}

static void Txt(Node& parent, std::string_view text, int size, Area area, Colour colour, TextAnchor align) {
	Text& label = AllodolaUI::Label(parent, "Testo", text, size, area, align, FontStyle::Bold);
	TextStyle style = label.Style();
	style.cutBelow = false;
	// A long text may shrink to half its size, though not below 14: 120 goes down to 60, 34 to 17.
	style.bestFitMin = std::max(14, size / 2);
	style.bestFitMax = size;
	label.SetStyle(style);
	label.SetColour(colour);
}

static std::string Steps(int starterCredits) {
	return "1. Inquadra il QR Code (o apri il link): scarica e installa l'app (consenti le app da questa fonte)\n"
		   "2. Tocca Registrati, crea il tuo profilo e scrivi il codice invito qui sopra\n"
		   "3. Entra in officina: per te subito " +
		   Number(starterCredits, "N0") + " crediti gratis!";
}

static void Compose(Node& canvas, bool vertical, const std::string& link, const std::string& code, int credits) {
	AllodolaUI::Panel(canvas, "Fondo", {}, {.02f, .02f, .02f});
	AllodolaUI::Panel(canvas, "Rosso", {0, 0, 1, .012f}, {.78f, .10f, .10f});
	AllodolaUI::Panel(canvas, "Verde", {0, .988f, .333f, 1}, {0, .55f, .27f});
	AllodolaUI::Panel(canvas, "Bianco", {.333f, .988f, .666f, 1}, {1, 1, 1});
	AllodolaUI::Panel(canvas, "Rosso2", {.666f, .988f, 1, 1}, {.80f, .10f, .12f});
	const TexturePtr logo = Resources::Load<Texture>("Branding/TV_Logo"), qr = InvitePoster::QrTexture(link, 10);
	if (vertical) {
		// Places are fractions of the canvas, sizes are canvas units, here one to a pixel. The QR
		// code's centre lies at .46 · 1920 = 883, so its 560 units reach from 603 to 1163: above
		// the caption, which ends at .30 · 1920 = 576, and below the logo, which starts at 1245. A
		// change to one of them has to keep these gaps.
		Img(canvas, logo, {.5f, .815f}, 640);
		Img(canvas, qr, {.5f, .46f}, 560);
		Txt(canvas, "CODICE INVITO", 40, {.05f, .265f, .95f, .30f}, Gold, TextAnchor::MiddleCentre);
		Txt(canvas, code, 120, {.05f, .19f, .95f, .27f}, {1, 1, 1}, TextAnchor::MiddleCentre);
		Txt(canvas, Steps(credits), 34, {.07f, .03f, .93f, .185f}, StepsColour, TextAnchor::UpperLeft);
	} else {
		Img(canvas, logo, {.27f, .62f}, 500);
		Img(canvas, qr, {.75f, .62f}, 440);
		Txt(canvas, "CODICE INVITO  " + code, 64, {.04f, .29f, .96f, .37f}, Gold, TextAnchor::MiddleCentre);
		Txt(canvas, Steps(credits), 30, {.06f, .03f, .94f, .28f}, StepsColour, TextAnchor::UpperLeft);
	}
}

// Drawing

namespace {
/// Is gone at the end, whatever happens in between.
struct Studio {
	// A reference, so a const Studio still hands out a node that can be changed and given
	// children.
	Node& root = Node::Create("Locandina_Render");
	~Studio() { root.DestroyNow(); }
};
} // namespace

static void PutOnLayer(Node& node) {
	node.layer = Layer;
	for (Node* child : node.Children()) PutOnLayer(*child);
}

Bytes InvitePoster::Render(bool vertical, const std::string& link, const std::string& code, int starterCredits) {
	const int height = vertical ? StoryHeight : Width;
	const Studio studio;
	Camera& camera = Node::Create("Cam", &studio.root).Add<Camera>();
	camera.automatic = false;
	// Half the height, so one world unit matches one pixel: 960 for the story, 540 for the square.
	camera.orthographicSize = float(height) / 2;
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = {.04f, .04f, .05f};
	// The camera sees this one layer, which keeps the rest of the game out of the picture. The u
	// matters: 1 << 31 would be a negative int.
	camera.layers = 1u << Layer;
	camera.hdr = camera.postEffects = camera.shadows = camera.fog = false;
	camera.target = Texture::CreateTarget("Locandina", Width, height, {});

	Canvas& canvas = Canvas::Create("Tela", 0, &studio.root);
	canvas.SetSpace(Canvas::Space::Camera, &camera);
	canvas.SetScaling({.reference = {Width, height}, .match = 0.5f});
	Compose(canvas.node(), vertical, link, code, starterCredits);
	// After Compose, because nodes added later would keep their own layer and be missing from the
	// picture.
	PutOnLayer(studio.root);
	// Layout and drawing are both asked for by hand, in this order: the picture is needed before
	// this function returns and its scene is destroyed.
	canvas.LayOutNow();
	camera.Render();

	const Bytes rgba = camera.target->Read();
	Bytes rgb;
	rgb.reserve(rgba.size() / 4 * 3);
	// Drops every fourth byte, the alpha. A read that comes back short gives too few bytes here,
	// and Png then throws.
	for (size_t i = 0; i + 3 < rgba.size(); i += 4) rgb.insert(rgb.end(), {rgba[i], rgba[i + 1], rgba[i + 2]});
	return Png(Width, height, rgb);
}

// The file: signature, header, one block of data, end

static void AppendBe(Bytes& to, uint32_t value) {
	// Highest byte first, as PNG and zlib want it: 1080 becomes 0, 0, 4, 56.
	for (const int shift : {24, 16, 8, 0}) to.push_back(uint8_t(value >> shift));
}

static void Chunk(Bytes& file, std::string_view type, const Bytes& data) {
	AppendBe(file, uint32_t(data.size()));
	// Taken after the length has been written: the checksum covers the type and the data, but not
	// the length.
	const size_t from = file.size();
	file.insert(file.end(), type.begin(), type.end());
	file.insert(file.end(), data.begin(), data.end());
	AppendBe(file, Crypto::Crc32(ByteView(file).subspan(from)));
}

Bytes InvitePoster::Png(int width, int height, const Bytes& rgb) {
	const size_t row = size_t(width) * 3;
	if (rgb.size() != row * size_t(height)) throw std::runtime_error("the picture is not complete");
	Bytes lines;
	lines.reserve((row + 1) * size_t(height));
	// From the last row to the first, as PNG starts at the top. Testing before the decrement lets
	// the unsigned counter stop after row 0 without wrapping round.
	for (size_t y = size_t(height); y-- > 0;) {
		lines.push_back(0); // no filter
		lines.insert(lines.end(), rgb.begin() + ptrdiff_t(y * row), rgb.begin() + ptrdiff_t((y + 1) * row));
	}
	Bytes packed{0x78, 0x9C}; // zlib
	const Bytes deflated = Crypto::Deflate(lines);
	packed.insert(packed.end(), deflated.begin(), deflated.end());
	// The checksum is that of the unpacked lines, filter bytes included, not of the deflated data.
	AppendBe(packed, Crypto::Adler32(lines));

	Bytes header;
	AppendBe(header, uint32_t(width));
	AppendBe(header, uint32_t(height));
	header.insert(header.end(), {8, 2, 0, 0, 0}); // 8 bits a colour, RGB
	Bytes file{137, 80, 78, 71, 13, 10, 26, 10};
	Chunk(file, "IHDR", header);
	Chunk(file, "IDAT", packed);
	Chunk(file, "IEND", {});
	return file;
}

// On the phone

std::string InvitePoster::Save(const Bytes& png, const std::string& fileName) {
	// Forgotten before the attempt, so that after a failure Saved() is false and Share cannot send
	// an older poster.
	lastPicture.clear();
	const std::string error = Device::Phone().SaveToGallery(png, fileName);
	if (!error.empty()) {
		Log::Warning("[Locandina] " + error);
		return "Salvataggio non riuscito: " + error;
	}
	lastPicture = png;
	return "Locandina salvata nella Galleria (Immagini › Torvella)";
}

bool InvitePoster::Saved() { return !lastPicture.empty(); }

bool InvitePoster::Share(const std::string& text) { return Saved() && Device::Phone().SharePicture(lastPicture, text); }

} // namespace Torvella::Cloud

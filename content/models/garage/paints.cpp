#include "engine/core/files.h"
#include "field.h"
#include "surfaces.h"

/// The game builds the stations' furniture of plain boxes and cylinders, each face with one whole texture. So its
/// borders are the edges of things, where the paint wears off first. content/Materials/TV_*.json say who wears what.
namespace Torvella::Models {

using Engine::Colour;

namespace {

constexpr Grid Face{512, 512, 1};

struct Paint {
	const char* name;
	Colour colour;
};
constexpr Paint Paints[] = {{"ferro", {0.235f, 0.28f, 0.315f}}, {"rosso", {0.53f, 0.105f, 0.075f}}};

/// How far each pixel is from the border, mm.
Field ToBorder() {
	Field result(Face);
	for (int y = 0; y < Face.height; ++y)
		for (int x = 0; x < Face.width; ++x)
			result.values[size_t(y * Face.width + x)] =
				float(std::min(std::min(x, Face.width - 1 - x), std::min(y, Face.height - 1 - y)));
	return result;
}

} // namespace

void WritePaints(const std::filesystem::path& folder) {
	std::filesystem::create_directories(folder);
	const auto write = [&](const std::string& name, const Engine::Bytes& pixels) {
		Engine::Files::WriteWhole(folder / (name + ".png"), Engine::EncodePng(Face.width, Face.height, 4, pixels));
	};
	const Field border = ToBorder(), ragged = Noise(Face, 22, 4, 1, 0.75f), clouds = Noise(Face, 260, 5, 2, 0.5f),
				peel = Noise(Face, 7, 2, 3);
	const Field bare = Step(border + ragged * 2.2f, 2.6f, 1.4f), primer = Step(border + ragged * 2.6f, 4.2f, 3),
				handled = Step(border + ragged * 22, 60, 5);
	const Grains grains = Scatter(Face, 24, 4);
	const Field chip = Spots(grains, 0.25f, 0.2f, 3, ragged * 1.2f) * Step(Noise(Face, 190, 3, 5), 0, 0.6f);
	const Field steel = bare.With([](float a, float b) { return std::max(a, b); }, chip);

	for (const Paint& paint : Paints) {
		Picture picture(Face, paint.colour);
		picture.Shade(clouds * 0.05f + peel * 0.012f + handled * -0.1f);
		picture.Cover(paint.colour * 0.55f, primer * 0.6f);
		picture.Cover({0.62f, 0.60f, 0.58f}, steel);
		write(paint.name, picture.ToTexture(paint.name)->Read());
	}
	const Field gloss = clouds.With(
		[](float cloud, float hands, float metal) { return 0.62f + 0.05f * cloud - 0.14f * hands + 0.02f * metal; },
		handled, steel);
	write("vernice_mask", MetalAndGloss(steel * 0.7f + Field(Face, 0.15f), gloss));
	write("vernice_normal", ToNormals("", peel * 0.035f + clouds * 0.15f - primer * 0.2f - chip * 0.3f)->Read());

	const Field touched = Noise(Face, 120, 6, 6, 0.7f), turned = Noise(Face, {400, 2.5f}, 2, 7);
	write("cromo_mask",
		  MetalAndGloss(
			  Field(Face, 1),
			  touched.With([](float touch, float line) { return 0.86f - 0.07f * touch - 0.035f * line; }, turned)));
}

} // namespace Torvella::Models

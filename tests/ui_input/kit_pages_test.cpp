/*
 * Opens the gallery pages and measures their words as they land on the screen: whether they
 * collide or leave it, how tall their capitals are, and how well they contrast with what lies
 * behind. LinesOn turns a canvas's active texts into boxes in screen pixels, and the page tests
 * work from those boxes. The contrast test has to draw a frame, so it keeps the Driver's default
 * options, while the other two page tests switch pictures off. The last test reads button textures
 * directly instead.
 */
#include <gmock/gmock.h>

#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "engine/ui/layout.h"
#include "support/driver.h"
#include "support/galleries.h"
#include "ui_input/kits/allodola_ui.h"
#include "ui_input/kits/ui_kit.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Rect;
using Engine::Text;
using Engine::Vec2;
using Engine::Vec3;

namespace {

/// A line of text as it is drawn.
struct Line {
	// Borrowed from the scene: a Line is of use only while the node of this text exists.
	const Text* text;
	std::string words;
	Rect at;                         // pixels, from the baseline to the top of capitals
	float capitals;                  // their height, pixels; 0 without any
	const Engine::UiTransform* clip; // the list in which it scrolls, or null
};

// Plain ASCII only. The bytes of an accented capital in UTF-8 fall outside this range, so accents
// do not add to the measured height.
bool IsCapital(char letter) { return letter >= 'A' && letter <= 'Z'; }

// Gives one entry per laid-out line, so a wrapped text yields several. The box starts at the
// baseline and is as high as a capital: at a fitted size of 20 and a canvas scale of 1 that is 20
// × 0.727, about 14.5 pixels.
std::vector<Line> LinesOn(const Engine::Canvas& canvas) {
	constexpr float CapitalHeight = 0.727f; // of the font size
	std::vector<Line> lines;
	for (const Text* text : canvas.node().AllBelow<Text>(Node::Which::ActiveOnly)) {
		const Rect place = text->Transform().OnScreen();
		const auto* clip = text->node().GetInParents<Engine::ClipRect>();
		const auto* window = clip ? clip->node().Get<Engine::UiTransform>() : nullptr;
		const Engine::TextLayout& layout = text->Layout();
		// The tallest capital of the whole text, shared by its lines. Rounding to whole pixels
		// lets 8.6 pass for 9.
		float capitals = 0;
		for (const auto& glyph : layout.glyphs)
			if (IsCapital(text->GetText()[glyph.source]))
				capitals = std::max(capitals, std::round((glyph.max.y - glyph.min.y) * canvas.Scale()));
		for (const auto& line : layout.lines) {
			// Blank lines have next to no width and would only add empty boxes.
			if (line.right - line.left < 1) continue;
			const Rect at{place.x + line.left * canvas.Scale(), place.y + line.baseline * canvas.Scale(),
						  (line.right - line.left) * canvas.Scale(),
						  layout.fittedSize * CapitalHeight * canvas.Scale()};
			// The centre decides, so a row cut by the edge of its list still counts if its middle
			// shows.
			if (window && !window->OnScreen().Contains(at.Centre())) continue; // scrolled out of sight
			lines.push_back({text, text->GetText().substr(line.from, line.to - line.from), at, capitals, window});
		}
	}
	return lines;
}

bool Inside(const Rect& inner, const Rect& outer) {
	constexpr float Rounding = 1; // pixel
	return inner.x >= outer.x - Rounding && inner.Max().x <= outer.Max().x + Rounding &&
		   inner.y >= outer.y - Rounding && inner.Max().y <= outer.Max().y + Rounding;
}
// The comparisons are strict: boxes that merely share an edge do not overlap.
bool Overlap(const Rect& a, const Rect& b) {
	return a.x < b.Max().x && b.x < a.Max().x && a.y < b.Max().y && b.y < a.Max().y;
}

// Takes components from 0 to 1, undoes the sRGB curve and weighs the channels. White gives 1 and
// black 0, so their contrast below is 1.05 / 0.05 = 21.
float Luminance(Vec3 colour) {
	const auto linear = [](float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); };
	return 0.2126f * linear(colour.r) + 0.7152f * linear(colour.g) + 0.0722f * linear(colour.b);
}

// The suite's name generator cuts eight characters, the length of "Gallery_", so a new page needs
// that prefix.
constexpr const char* Pages[] = {"Gallery_WorkshopKit", "Gallery_HubKit",          "Gallery_OnlineKit",
								 "Gallery_Dialog",      "Gallery_KeyboardPrompts", "Gallery_PadPrompts",
								 "Gallery_TouchPrompts"};
constexpr Tests::Driver::Options Screens[] = {{1280, 800}, {1024, 600}, {1920, 1080}, {2340, 1080}};

class KitPages : public testing::TestWithParam<const char*> {
protected:
	KitPages() { Tests::RegisterGalleries(); }
};

} // namespace

TEST_P(KitPages, KeepTheirWordsApartAndOnTheScreen) {
	// Copied, not referenced, because the table is constant and pictures are switched off on the
	// copy.
	for (Tests::Driver::Options screen : Screens) {
		screen.pictures = false;
		const Tests::Driver game(GetParam(), screen);
		const Rect whole{0, 0, float(screen.width), float(screen.height)};
		for (const Engine::Canvas* canvas : Engine::Canvas::All()) {
			const std::vector<Line> lines = LinesOn(*canvas);
			for (const Line& line : lines) {
				SCOPED_TRACE(line.words + ", " + std::to_string(screen.width));
				// A line in a scrolling list may reach past the screen; the list cuts it off.
				EXPECT_TRUE(line.clip || Inside(line.at, whole));
				const auto* control = line.text->node().GetInParents<Engine::Selectable>();
				EXPECT_TRUE(!control || Inside(line.at, control->node().Get<Engine::UiTransform>()->OnScreen()));
				// Compared by address, so that two lines with the same words are still checked
				// against each other. Lines of different canvases are not compared, as one canvas
				// may cover another.
				for (const Line& other : lines)
					EXPECT_FALSE(&other != &line && Overlap(line.at, other.at)) << other.words;
			}
		}
	}
}

/// Height of capitals at 1280 × 800: at least 9 pixels, and 12 for titles and what stands on controls.
TEST_P(KitPages, CanBeReadOnASmallScreen) {
	const Tests::Driver game(GetParam(), {.width = 1280, .height = 800, .pictures = false});
	for (const Engine::Canvas* canvas : Engine::Canvas::All())
		for (const Line& line : LinesOn(*canvas)) {
			const bool isOften =
				line.text->node().GetInParents<Engine::Selectable>() || line.text->node().name == "Titolo";
			EXPECT_TRUE(line.capitals == 0 || line.capitals >= (isOften ? 12 : 9))
				<< line.words << ": " << line.capitals;
		}
}

TEST_P(KitPages, SetTheirWordsOffFromTheGround) {
	Tests::Driver game(GetParam(), {});
	std::vector<Line> lines;
	for (const Engine::Canvas* canvas : Engine::Canvas::All())
		for (Line& line : LinesOn(*canvas)) {
			// Hit tells the order of the canvas that receives a press at this point. An order
			// above the line's own means something lies over the words, and the pixel there would
			// not be their ground.
			int order = 0;
			Engine::UiEvents::Hit(line.at.Centre(), &order);
			if (order <= canvas->order) lines.push_back(std::move(line)); // else a dialog covers it
		}
	// Keeps the test from passing on a page that came up nearly empty.
	ASSERT_GT(lines.size(), 4u);
	std::vector<Engine::Colour> inks;
	// The inks must be read before the next step makes the texts transparent. They share their
	// index with lines, which is why disabled controls are skipped later and not erased.
	for (const Line& line : lines) inks.push_back(line.text->GetColour() * line.text->Tint());
	// With the letters invisible, the frame shows the bare ground at the very spot where the words
	// stand.
	for (Text* text : Engine::Scenes::All<Text>()) text->SetColour({0, 0, 0, 0});
	Engine::Graphics::DrawFrame();
	const Engine::Bytes ground = Engine::Graphics::ReadScreen();

	for (size_t i = 0; i < lines.size(); ++i) {
		const Line& line = lines[i];
		const auto* control = line.text->node().GetInParents<Engine::Selectable>();
		if (control && !control->Interactable()) continue;
		const Vec2 at = line.at.Centre();
		// Four bytes per pixel in rows of 1280, so the width must match the one the Driver opens
		// with by default. The point (100, 50) starts at byte (50 × 1280 + 100) × 4 = 256400.
		const size_t pixel = (size_t(at.y) * 1280 + size_t(at.x)) * 4;
		const Vec3 below = Vec3(ground[pixel], ground[pixel + 1], ground[pixel + 2]) / 255.f;
		// A translucent ink is first mixed with its ground: white at alpha 0.5 over black counts
		// as mid grey.
		const float a = Luminance(below),
					b = Luminance(glm::mix(below, Vec3(inks[i].r, inks[i].g, inks[i].b), inks[i].a));
		// The lighter goes over the darker, whichever is the ink. White letters pass on a ground
		// of luminance up to 1.05 / 4.5 - 0.05, about 0.183.
		EXPECT_GE((std::max(a, b) + 0.05f) / (std::min(a, b) + 0.05f), 4.5f) << line.words;
	}
}

/// The older screens' buttons, whose letters are no objects.
TEST(GameKit, SetsItsWordsOffFromTheButtons) {
	const Tests::Driver game;
	for (const UiKit::Tone tone :
		 {UiKit::Tone::Normal, UiKit::Tone::Primary, UiKit::Tone::Danger, UiKit::Tone::Go, UiKit::Tone::Subtle}) {
		const UiKit::Style& style = UiKit::Btn(tone);
		const Engine::Bytes pixels = style.normal->Read();
		// Samples the centre and takes the texture for a square, since only its width is asked: a
		// side of 64 gives (32 × 64 + 32) × 4 = 8320.
		const size_t side = size_t(style.normal->Width()), middle = (side / 2 * side + side / 2) * 4;
		const float ground = Luminance(Vec3(pixels[middle], pixels[middle + 1], pixels[middle + 2]) / 255.f);
		const float ink = Luminance({style.text.colour.r, style.text.colour.g, style.text.colour.b});
		EXPECT_GE((std::max(ground, ink) + 0.05f) / (std::min(ground, ink) + 0.05f), 4.5f) << int(tone);
	}
}

INSTANTIATE_TEST_SUITE_P(, KitPages, testing::ValuesIn(Pages),
						 [](const auto& page) { return std::string(page.param).substr(8); });

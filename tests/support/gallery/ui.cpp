/*
 * Builds one page that puts text, images, anchors, layouts, controls and lists side by side on a
 * canvas. FillUiGallery makes the canvas and page, Section adds a titled panel, and a Show
 * function fills each panel with the help of small builders such as Box, Label and AddButton. Most
 * rectangles are given from the parent's upper left corner with y downwards, and the builders turn
 * them into anchored places. One rounded sprite, made at first use, serves nearly all the shapes.
 */
#include "support/gallery/ui.h"

#include "engine/ui/controls.h"
#include "engine/ui/layout.h"

namespace Torvella::Tests {

using namespace Engine;

namespace {

constexpr Colour Ground = Colour::Hex(0x14171C), Panel = Colour::Hex(0x1F242C), Field = Colour::Hex(0x2B323D);
constexpr Colour Accent = Colour::Hex(0xE8A33D), Plain = Colour::Hex(0xE6E9EE), Quiet = Colour::Hex(0x97A1AF);

/// A disc, or a rounded box when drawn sliced.
SpritePtr Round() {
	static const SpritePtr sprite = [] {
		// The pixels are white and only alpha varies, so the image's own colour decides how the
		// shape looks.
		constexpr int Size = 32;
		Bytes pixels;
		for (int y = 0; y < Size; ++y)
			for (int x = 0; x < Size; ++x) {
				// Measured from the middle of the pixel; adding 0.5 keeps the disc symmetric.
				const float distance = glm::length(Vec2(x, y) + 0.5f - Vec2(Size / 2));
				// Alpha falls from 1 to 0 over the last pixel before the rim, for a smooth edge.
				// Pixel (0, 15) lies 15.51 from the centre, which leaves 0.49 and an alpha of 125;
				// the corner pixel is beyond 16 and gets 0.
				const uint8_t alpha = uint8_t(255 * Clamp01(Size / 2 - distance));
				pixels.insert(pixels.end(), {255, 255, 255, alpha});
			}
		// Borders of 15 pixels on each side leave 2 of the 32 in the middle to stretch, so the
		// corners keep their shape at any size.
		return Sprite::Create(Texture::Create("Tondo", Size, Size, pixels, Texture::ForScreen), Vec4(15));
	}();
	return sprite;
}

Image& Box(Node& parent, std::string_view name, Rect at, Colour colour, float corner = 8) {
	Image& box = Image::Create(name, &parent, colour, Round());
	// Brings the sprite's 15-pixel border to the wanted corner: 15 / 8 = 1.875 for a corner of 8.
	// The corner must not be 0.
	box.SetBorderScale(15 / corner);
	// Anchored at the parent's upper left, where y grows upwards, and placed by its centre: {20,
	// 60, 138, 46} lands at (89, -83).
	box.Transform().SetPlace({0, 1}, {0, 1}, {at.x + at.width / 2, -at.y - at.height / 2}, {at.width, at.height});
	return box;
}

TextStyle Style(float size, Colour colour = Plain, TextAnchor anchor = TextAnchor::MiddleLeft) {
	TextStyle style;
	style.size = size;
	style.colour = colour;
	style.anchor = anchor;
	return style;
}

/// Positions count from the parent's upper left corner.
Text& Label(Node& parent, std::string_view text, Rect at, const TextStyle& style) {
	Text& label = Text::Create("Testo", &parent, text, style);
	label.catchesPointer = false;
	label.Transform().SetPlace({0, 1}, {0, 1}, {at.x + at.width / 2, -at.y - at.height / 2}, {at.width, at.height});
	return label;
}

// Returns the panel's node, so that the contents count from the panel's corner and not the page's.
// The title ends at 44; contents have to start below that.
Node& Section(Node& page, std::string_view title, Rect at) {
	Node& panel = Box(page, title, at, Panel, 10).node();
	TextStyle style = Style(20, Accent);
	style.bold = true;
	Label(panel, title, {20, 12, at.width - 40, 32}, style);
	return panel;
}

// Text

void ShowText(Node& panel) {
	float y = 60;
	for (const float size : {12.f, 14.f, 16.f, 18.f, 22.f, 28.f}) {
		Label(panel, "Coppia 12,5 Nm · 24/61 → Ø 19", {20, y, 430, size * 1.4f}, Style(size));
		y += size * 1.4f + 4;
	}
	TextStyle style = Style(18);
	style.bold = true;
	// Each "y +=" among the arguments moves down and passes on the new value. The loop leaves y at
	// 238, so this line sits at 252. The one style object then goes from bold to bold italic to
	// italic.
	Label(panel, "Grassetto: AVANTI, Tavola, l'Ape", {20, y += 14, 430, 26}, style);
	style.italic = true;
	Label(panel, "Grassetto corsivo", {20, y += 30, 430, 26}, style);
	style.bold = false;
	Label(panel, "Corsivo: è già più là", {20, y += 30, 430, 26}, style);
	// The last bold tag is left open, to show what becomes of text without a closing tag.
	Label(panel, "<b>Parti <i>miste</i></b>, <color=#FF6A4D>colori</color>, <size=26>misure</size>, <b>aperti",
		  {20, y += 32, 430, 34}, Style(18));
	Label(panel, "Contorno", {20, y += 48, 140, 36}, Style(26)).SetEdges({{Colour(0.6f, 0.1f, 0.05f), {2, -2}}});
	// This label and the next read y without moving it, so the three share a row.
	Label(panel, "Ombra", {180, y, 140, 36}, Style(26)).SetEdges({{Colour(0, 0, 0, 0.8f), {2, -2}, true}});
	Label(panel, "Doppio", {310, y, 140, 36}, Style(26, Ground)).SetEdges({{Accent, {1, -1}}, {Plain, {3, -3}}});
	// Symbols and accented letters in one string, so that a glyph the font lacks is easy to spot.
	Label(panel, "→ ← ↑ ↓ ↔ … • ■ ✕ ○ □ △ ▶ ◀ ▼ ▲ ▸ ◄ ● › ‹ × · — – − ± « » ° ª Ø € ☐ ☑ ✓ ✔ àèéìòù ÀÈÉÌÒÙ",
		  {20, y += 56, 430, 84}, Style(18, Quiet, TextAnchor::UpperLeft));
}

void ShowAnchors(Node& panel) {
	const auto box = [&](Rect at, std::string_view text, const TextStyle& style) {
		Box(panel, "Riquadro", at, Field, 4);
		Label(panel, text, {at.x + 10, at.y + 6, at.width - 20, at.height - 12}, style);
	};
	// Column is i % 3, row is i / 3 in whole numbers: box 5 stands at x 310, y 144. The cast
	// expects TextAnchor to count row by row from 0, or the text would not sit where its box
	// stands in the grid.
	for (int i = 0; i < 9; ++i)
		box({20 + float(i % 3) * 145, 60 + float(i / 3) * 84, 140, 78}, "Angolo\nretto",
			Style(16, Plain, TextAnchor(i)));
	box({20, 320, 212, 120},
		"Il testo va a capo da solo e le righe che non entrano restano fuori, intere, senza essere tagliate a metà.",
		Style(18, Plain, TextAnchor::UpperLeft));
	TextStyle fit = Style(18, Plain, TextAnchor::MiddleCentre);
	// With these limits the size is sought between 10 and 60, in place of the 18 given above.
	fit.bestFitMin = 10;
	fit.bestFitMax = 60;
	box({238, 320, 212, 120}, "La misura più grande che entra", fit);
}

// Controls

Button& AddButton(Node& parent, std::string_view text, Rect at) {
	Image& face = Box(parent, text, at, Colour::Hex(0x394351), 8);
	Button& button = face.node().Add<Button>();
	// Values above 1 work as factors on the face's dark colour: 1 leaves it alone, and the
	// selected state lifts red most, for a warm tint.
	button.colours.normal = {1, 1, 1};
	button.colours.highlighted = {1.35f, 1.35f, 1.35f};
	button.colours.pressed = {0.72f, 0.72f, 0.72f};
	button.colours.selected = {2.2f, 1.45f, 0.7f};
	button.colours.disabled = {0.8f, 0.8f, 0.8f, 0.45f};
	Text& label = Text::Create("Text", &face.node(), text, Style(18, Plain, TextAnchor::MiddleCentre));
	// The label covers the whole face, so it has to let the pointer through to the button.
	label.catchesPointer = false;
	label.Transform().Fill();
	return button;
}

Toggle& AddToggle(Node& parent, std::string_view text, Rect at, bool on) {
	Node& root = UiTransform::Create(text, &parent).node();
	root.Get<UiTransform>()->SetPlace({0, 1}, {0, 1}, {at.x + at.width / 2, -at.y - at.height / 2},
									  {at.width, at.height});
	Toggle& toggle = root.Add<Toggle>();
	// Centred in height: a row of 32 puts the 24 high box at 4. The label starts at 34, which
	// leaves a gap of 10.
	Image& frame = Box(root, "Casella", {0, (at.height - 24) / 2, 24, 24}, Field, 5);
	Image& mark = Box(frame.node(), "Segno", {5, 5, 14, 14}, Accent, 3);
	toggle.target = frame;
	toggle.mark = mark;
	// Comes after frame and mark are assigned, so that the first state can show on them.
	toggle.Set(on);
	Label(root, text, {34, 0, at.width - 34, at.height}, Style(18));
	return toggle;
}

Slider& AddSlider(Node& parent, Rect at, float value) {
	Node& root = UiTransform::Create("Cursore", &parent).node();
	root.Get<UiTransform>()->SetPlace({0, 1}, {0, 1}, {at.x + at.width / 2, -at.y - at.height / 2},
									  {at.width, at.height});
	Slider& slider = root.Add<Slider>();
	Image& way = Image::Create("Corsa", &root, Field, Round());
	way.SetBorderScale(4);
	// Stretched to the root's width less 22, the width of the knob. Half a knob then sticks out at
	// either end and still stays inside the root: 430 gives a track of 408.
	way.Transform().SetPlace({0, 0.5f}, {1, 0.5f}, Vec2(0), {-22, 8});
	Image& fill = Image::Create("Pieno", &way.node(), Accent, Round());
	fill.SetBorderScale(4);
	fill.Transform().SetPlace({0, 0}, {1, 1}, Vec2(0), Vec2(0));
	Image& handle = Image::Create("Pomello", &way.node(), Plain, Round());
	// Drawn whole and not sliced, the sprite is a plain disc.
	handle.SetKind(Image::Kind::Simple);
	handle.Transform().SetPlace({0, 0.5f}, {0, 0.5f}, Vec2(0), Vec2(22));
	slider.target = handle;
	slider.fill = fill.Transform();
	slider.handle = handle.Transform();
	slider.SetRange(0, 100, true);
	// Parts and range come first, so that the value has something to move and a scale to be read
	// on: 35 is 35% of the way from 0 to 100.
	slider.Set(value);
	return slider;
}

TextField& AddField(Node& parent, std::string_view name, Rect at, std::string_view text, TextField::Content content) {
	Image& face = Box(parent, name, at, Field, 6);
	TextField& field = face.node().Add<TextField>();
	field.content = content;
	Text& hint = Text::Create("Suggerimento", &face.node(), "Scrivi qui…", Style(18, Quiet));
	Text& label = Text::Create("Testo", &face.node(), "", Style(18));
	// Hint and text lie in the same place, with 12 free at either side, so the first typed letter
	// appears where the hint began.
	for (Text* each : {&hint, &label}) {
		each->catchesPointer = false;
		each->Transform().SetPlace({0, 0}, {1, 1}, Vec2(0), {-24, 0});
	}
	field.placeholder = hint;
	field.label = label;
	// Set last, when both texts are attached and the kind of content is known.
	field.Set(text);
	return field;
}

void ShowControls(Node& panel) {
	// Each state at once, as if pointer and pad were everywhere.
	const PointerEvent event;
	AddButton(panel, "Normale", {20, 60, 138, 46});
	// The handlers are called directly in place of real input. No exit or release follows, so the
	// state stays for the picture.
	AddButton(panel, "Sfiorato", {166, 60, 138, 46}).OnPointerEnter(event);
	Button& held = AddButton(panel, "Premuto", {312, 60, 138, 46});
	// Entered before it is pressed, in the order a real pointer would do it.
	held.OnPointerEnter(event);
	held.OnPress(event);
	AddButton(panel, "Scelto", {20, 114, 138, 46}).OnSelect();
	AddButton(panel, "Disattivato", {166, 114, 138, 46}).SetInteractable(false);
	AddToggle(panel, "Acceso", {20, 176, 130, 32}, true);
	AddToggle(panel, "Spento", {166, 176, 130, 32}, false);
	AddToggle(panel, "Bloccato", {312, 176, 130, 32}, true).SetInteractable(false);
	AddSlider(panel, {20, 222, 430, 30}, 35);
	AddField(panel, "Campo vuoto", {20, 268, 212, 42}, "", TextField::Content::Any);
	AddField(panel, "Campo", {238, 268, 212, 42}, "Allodola 130", TextField::Content::Any);
	// Longer than the field, to show how the overflow is handled.
	AddField(panel, "Campo lungo", {20, 318, 212, 42}, "Una descrizione più lunga del suo campo",
			 TextField::Content::Any);
	AddField(panel, "Parola d'ordine", {238, 318, 212, 42}, "segreto", TextField::Content::Password);
	AddField(panel, "Campo in uso", {20, 368, 430, 42}, "Si scrive qui", TextField::Content::Any).BeginTyping();
}

// Images and shapes

/// A dial with a smooth arc, marks and a needle.
class Dial final : public Graphic {
	void Draw(Shape& shape) override {
		const Vec2 centre = shape.rect.Centre();
		// Just under half the shorter side, so that the arc with its thickness stays inside the
		// rectangle.
		const float radius = std::min(shape.rect.width, shape.rect.height) * 0.46f;
		const auto at = [&](float share, float distance) {
			// Share 0 is at the lower left (225°), 0.5 at the top (90°) and 1 at the lower right
			// (-45°), so the needle turns clockwise. Distance is in radii.
			const float angle = (225 - 270 * share) * DegToRad;
			return centre + Vec2(std::cos(angle), std::sin(angle)) * (radius * distance);
		};
		const auto arc = [&](float from, float to, Colour colour) {
			std::vector<Vec2> points;
			// 41 points for 40 pieces, both ends included, so the two arcs meet at 0.75 without a
			// gap.
			for (int i = 0; i <= 40; ++i) points.push_back(at(Lerp(from, to, float(i) / 40), 0.96f));
			shape.Line(points, radius * 0.07f, colour);
		};
		arc(0, 0.75f, Plain);
		arc(0.75f, 1, Colour::Hex(0xF0443A));
		for (int i = 0; i <= 12; ++i) {
			const Vec2 mark[] = {at(float(i) / 12, 0.78f), at(float(i) / 12, 0.92f)};
			// Mark 9 of 12 is at 0.75, just where the arc turns red; the two limits have to change
			// together.
			shape.Line(mark, 3, i >= 9 ? Colour::Hex(0xF0443A) : Plain);
		}
		// The tail equals centre - 0.12 * (tip - centre), a short piece behind the pivot on the
		// needle's own line.
		const Vec2 tip = at(0.62f, 0.88f), tail = centre * 1.12f - tip * 0.12f;
		// Perpendicular to the needle, 0.06 radii long: half its width at the centre.
		const Vec2 side = Normalise(Vec2(tip.y - centre.y, centre.x - tip.x)) * radius * 0.06f;
		// The order runs round the outline. With two neighbours swapped, the shape would cross
		// itself.
		const Vec2 needle[] = {centre + side, tip, centre - side, tail};
		shape.Polygon(needle, Accent);
	}
};

void ShowImages(Node& panel) {
	Box(panel, "Orizzontale", {20, 64, 160, 22}, Accent).SetFill(Image::Fill::Horizontal, 0.6f);
	// Two corners of 8 need 16 but the bar is only 9 wide, so this shows what slicing does when
	// the borders do not fit.
	Box(panel, "Barra stretta", {20, 98, 9, 22}, Accent);
	Box(panel, "Barra larga", {37, 98, 143, 22}, Accent);
	Box(panel, "Verticale", {196, 64, 22, 56}, Accent).SetFill(Image::Fill::Vertical, 0.4f);
	for (int i = 0; i < 4; ++i)
		Box(panel, "Torta", {234 + float(i) * 55, 66, 50, 50}, Accent)
			.SetFill(Image::Fill::Radial360, 0.1f + 0.27f * float(i));
	Image& kept = Box(panel, "Proporzioni", {20, 150, 160, 70}, Plain);
	kept.SetKind(Image::Kind::Simple);
	// The sprite is square, so the 160 by 70 box should show a disc of 70 and not an ellipse.
	kept.SetKeepAspect(true);
	Image& turned = Box(panel, "Girato", {45, 255, 110, 44}, Accent, 6);
	turned.node().SetLocalEuler({0, 0, 20});
	Label(turned.node(), "Girato", {0, 0, 110, 44}, Style(20, Ground, TextAnchor::MiddleCentre));
	Node& dial = UiTransform::Create("Contagiri", &panel).node();
	// Given by its centre directly, without the conversion Box makes: it spans 210 to 440 across
	// and 140 to 340 down.
	dial.Get<UiTransform>()->SetPlace({0, 1}, {0, 1}, {325, -240}, {230, 200});
	dial.Add<Dial>();
}

// Layout

void ShowLayout(Node& panel) {
	const auto group = [&](Rect at, auto& box) -> Node& {
		// Writes the new group through the reference, so after each call the caller's `box` means
		// the latest group.
		box = &Box(panel, "Gruppo", at, Field, 4);
		return box->node();
	};
	const auto fill = [](Node& node, std::initializer_list<const char*> words, float flexible = -1) {
		for (const char* word : words) {
			Image& cell = Image::Create(word, &node, Accent.WithAlpha(0.25f));
			LayoutGroup::Settings inside;
			inside.padding = Vec4(8, 3, 8, 3);
			cell.node().Add<HorizontalGroup>().Set(inside);
			// A negative value adds no LayoutElement and leaves the cell to its defaults; 0 tells
			// it not to claim spare room.
			if (flexible >= 0) cell.node().Add<LayoutElement>().SetFlexible(Vec2(flexible));
			Text::Create("Testo", &cell.node(), word, Style(16, Plain, TextAnchor::MiddleCentre));
		}
	};
	Image* box = nullptr;
	// One settings object is changed step by step and given to each group as it then stands, so
	// moving a block changes what the later ones get.
	LayoutGroup::Settings row;
	row.padding = Vec4(8);
	row.spacing = 8;
	group({20, 60, 430, 46}, box).Add<HorizontalGroup>().Set(row);
	fill(box->node(), {"Una riga", "che si", "allarga"});
	row.expandWidth = false;
	row.align = TextAnchor::MiddleCentre;
	group({20, 114, 430, 46}, box).Add<HorizontalGroup>().Set(row);
	fill(box->node(), {"Una riga", "al", "centro"}, 0);
	group({20, 168, 190, 46}, box).Add<HorizontalGroup>().Set(row);
	fill(box->node(), {"Poco posto", "per tutti", "quanti"}, 0);
	GridGroup& grid = group({20, 222, 190, 124}, box).Add<GridGroup>();
	grid.Set(row);
	// Seven cells make three rows of up to three. With gaps and padding they need 188 of the 190
	// across and 122 of the 124 down.
	grid.SetCells({52, 30}, {8, 8}, 3);
	fill(box->node(), {"1", "2", "3", "4", "5", "6", "7"});
	row.expandHeight = false;
	row.expandWidth = true;
	group({218, 168, 232, 60}, box).Add<VerticalGroup>().Set(row);
	// With the pivot at the top edge, fitting the height to the content moves only the lower edge.
	// The position is set again for the new pivot: 218 + 232 / 2 = 334, and the top at -168.
	box->Transform().SetPivot({0.5f, 1});
	box->Transform().SetPosition({334, -168});
	box->node().Add<FitContent>();
	fill(box->node(), {"Colonna alta", "quanto il suo contenuto", "anche quando una riga va a capo perché è lunga"}, 0);
}

// Scroll views

ScrollView& AddList(Node& parent, Rect at, int rows) {
	Image& view = Box(parent, "Elenco", at, Ground, 6);
	view.node().Add<ClipRect>();
	UiTransform& content = UiTransform::Create("Contenuto", &view.node());
	// Hung from the top at the view's full width with no height yet; FitContent supplies that from
	// the rows, and the list grows downwards.
	content.SetPivot({0.5f, 1});
	content.SetPlace({0, 1}, {1, 1}, Vec2(0), Vec2(0));
	VerticalGroup& column = content.node().Add<VerticalGroup>();
	column.Set({.padding = Vec4(6), .spacing = 4, .expandHeight = false});
	content.node().Add<FitContent>();
	ScrollView& scroll = view.node().Add<ScrollView>();
	scroll.content = content;
	for (int i = 0; i < rows; ++i) {
		Image& row = Image::Create("Riga " + std::to_string(i + 1), &content.node(), Field, Round());
		row.SetBorderScale(3);
		// -1 sets no width and leaves it to the column. Thirty rows of 36 with gaps and padding
		// come to 1208, far more than a view of 290; two rows come to 88 and fit into 150.
		row.node().Add<LayoutElement>().SetPreferred({-1, 36});
		row.node().Add<Button>();
		Text& label = Text::Create("Text", &row.node(), "Pezzo numero " + std::to_string(i + 1), Style(16));
		// Lets the pointer reach the row's button beneath the text.
		label.catchesPointer = false;
		label.Transform().SetPlace({0, 0}, {1, 1}, Vec2(0), {-24, 0});
	}
	return scroll;
}

void ShowLists(Node& panel, Canvas& canvas) {
	AddList(panel, {20, 60, 330, 290}, 30);
	ScrollView& scrolled = AddList(panel, {20, 366, 330, 290}, 30);
	AddList(panel, {20, 672, 330, 150}, 2);
	// The content's height is known only after a layout, and the scroll position is a share of it,
	// so this has to come before the next line.
	canvas.LayOutNow();
	scrolled.SetVerticalPosition(0.42f);
}

} // namespace

void FillUiGallery() {
	Canvas& canvas = Canvas::Create("Galleria", 10);
	canvas.SetMatch(0); // the page is as wide as the screen
	Image& ground = Image::Create("Fondo", &canvas.node(), Ground);
	ground.Transform().Fill();
	Node& page = UiTransform::Create("Pagina", &ground.node()).node();
	// Centre 540 below the canvas's top and 1020 high, so the page begins 30 below the top. The
	// last column ends at 1470 + 370 = 1840, the full width.
	page.Get<UiTransform>()->SetPlace({0.5f, 1}, {0.5f, 1}, {0, -540}, {1840, 1020});
	ShowText(Section(page, "Testo", {0, 0, 470, 530}));
	ShowImages(Section(page, "Immagini", {0, 550, 470, 360}));
	ShowAnchors(Section(page, "Allineamenti", {490, 0, 470, 460}));
	ShowLayout(Section(page, "Disposizione", {490, 480, 470, 370}));
	ShowControls(Section(page, "Comandi", {980, 0, 470, 430}));
	ShowLists(Section(page, "Elenchi", {1470, 0, 370, 842}), canvas);
}

} // namespace Torvella::Tests

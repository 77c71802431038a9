/*
 * Checks rectangles, automatic layout and the draw list by numbers, without making a picture. Most
 * cases build a small tree below the fixture's canvas, let a frame or an immediate layout pass
 * run, and compare places on the screen. The drawing cases go through one helper that lays out the
 * canvas and brings its list of vertices, indices and batches up to date. Y runs upwards
 * throughout, so a list that grows downwards has a falling lower edge.
 */
#include "engine/render/draw_list.h"
#include "engine/ui/canvas_drawing.h"
#include "engine/ui_screen.h"

using namespace Torvella::Engine;
using testing::ElementsAre;

namespace {

// Compares each side within 0.01, as layout leaves rounding in the floats, and prints the
// rectangle it was given so that a failure shows its numbers.
MATCHER_P4(RectNear, x, y, width, height, "") {
	const Rect& r = arg;
	*result_listener << r.x << ", " << r.y << ", " << r.width << " x " << r.height;
	return std::abs(r.x - x) < 0.01f && std::abs(r.y - y) < 0.01f && std::abs(r.width - width) < 0.01f &&
		   std::abs(r.height - height) < 0.01f;
}

Text& Label(std::string_view text, Node& parent, float size = 16) {
	TextStyle style;
	style.size = size;
	return Text::Create("Text", &parent, text, style);
}

// Layout has to come first, since the drawing is made from the places it sets. The result refers
// to the canvas's own list, so a later update shows through it; copy what must outlast one.
const DrawList& Drawn(Canvas& canvas) {
	canvas.LayOutNow();
	canvas.GetDrawing().Update(canvas, Graphics::ScreenSize());
	return canvas.GetDrawing().list;
}

std::vector<Rect> Places(std::initializer_list<const Component*> components) {
	std::vector<Rect> places;
	for (const Component* component : components) places.push_back(component->node().Get<UiTransform>()->OnScreen());
	return places;
}

} // namespace

// Rectangles

TEST_F(UiTest, PlacesAreRightAtOnce) {
	// The box covers 100 to 500 across and 100 to 300 up. Its centre is (300, 200), so a centred
	// child of 100 × 100 starts at (250, 150).
	UiTransform& panel = Box("Pannello", {100, 100, 400, 200}).Transform();
	UiTransform& child = UiTransform::Create("Figlio", &panel.node());
	EXPECT_THAT(child.OnScreen(), RectNear(250, 150, 100, 100)); // centred, 100 × 100
	child.Place(0.5f, 0, 1, 0.5f);
	EXPECT_THAT(child.OnScreen(), RectNear(300, 100, 200, 100));
	// Offsets move the two corners apart from their anchors: the left edge goes from 300 to 310,
	// the right one from 500 to 470, and the lower one from 100 to 120.
	child.SetOffsets({10, 20}, {-30, 0});
	EXPECT_THAT(child.OnScreen(), RectNear(310, 120, 160, 80));

	// The panel shrinks about its centre and now covers 200 to 400. The child's half is 100 wide,
	// and the offsets take 40 of it.
	panel.SetSizeDelta({200, 200}); // the child follows its parent
	EXPECT_THAT(child.OnScreen(), RectNear(310, 120, 60, 80));
	child.SetPivot({0, 1});
	EXPECT_EQ(child.Local(), (Rect{0, -80, 60, 80}));
	// The pivot is now the upper left corner, so the child hangs below pixel 600 and starts at
	// 520.
	child.SetPixel({500, 600});
	EXPECT_THAT(child.OnScreen(), RectNear(500, 520, 60, 80));
	EXPECT_TRUE(child.Contains({501, 521}));
	EXPECT_EQ(child.PixelToLocal({510, 590}), Vec2(10, -10));

	UiTransform& other = Box("Altro", {1000, 0, 100, 100}).Transform();
	child.Fill();
	// Keeping the local pose keeps the anchors and offsets too, so the child fills its new parent
	// instead of staying where it was on the screen.
	child.node().SetParent(&other.node(), Node::Keep::LocalPose);
	EXPECT_EQ(child.Size(), Vec2(100));
	EXPECT_THAT(child.OnScreen(), RectNear(1000, 0, 100, 100));
}

// A match of 0 follows the width alone and 1 the height alone: 1024 / 1920 gives 0.5333, 600 /
// 1080 gives 0.5556. The size in units is the screen divided by the scale, such as 600 / 0.5333 =
// 1125.
TEST_F(UiTest, CanvasesFitEveryScreen) {
	const struct {
		int width, height;
		float match, scale;
		Vec2 size;
	} cases[] = {
		{1920, 1080, 0.5f, 1, {1920, 1080}},   {1280, 800, 0.3f, 0.6884f, {1859.3f, 1162.1f}},
		{3840, 2160, 0.5f, 2, {1920, 1080}},   {1024, 600, 1, 0.5556f, {1843.2f, 1080}},
		{1024, 600, 0, 0.5333f, {1920, 1125}},
	};
	UiTransform& corner = UiTransform::Create("Angolo", &canvas->node());
	corner.Place(0.5f, 0.5f, 1, 1);
	for (const auto& each : cases) {
		Graphics::SetHeadlessSize(each.width, each.height);
		canvas->SetMatch(each.match);
		Frame();
		EXPECT_NEAR(canvas->Scale(), each.scale, 0.001f);
		EXPECT_NEAR(canvas->node().Get<UiTransform>()->Size().x, each.size.x, 1);
		EXPECT_NEAR(canvas->node().Get<UiTransform>()->Size().y, each.size.y, 1);
		EXPECT_NEAR(canvas->node().Scale().y, canvas->Scale(), 0.001f);
		// In pixels the corner is the upper right quarter of the screen, whatever the scale.
		EXPECT_THAT(corner.OnScreen(),
					RectNear(each.width / 2.f, each.height / 2.f, each.width / 2.f, each.height / 2.f));
	}
	Graphics::SetHeadlessSize(0, 0); // a minimised window
	Frame();
	// The last case left the corner 960 units wide; a screen without size must not bring it down
	// to nothing.
	EXPECT_GT(corner.Size().x, 100);
}

TEST_F(UiTest, ACanvasKeepsToTheScreenWhateverItStandsBelow) {
	Node& mount = Node::Create("Supporto");
	mount.SetLocalPosition({5, 3, 2});
	mount.SetLocalEuler({0, 45, 0});
	mount.SetLocalScale(2);
	Canvas& inner = Canvas::Create("Interno", 20, &mount);
	UiTransform& child = UiTransform::Create("Figlio", &inner.node());
	child.Fill();
	// Read before any frame has run, so the canvas must already undo its parent's position, turn
	// and scale when it is created.
	EXPECT_THAT(child.OnScreen(), RectNear(0, 0, 1920, 1080));
	mount.SetLocalPosition({-5, 0, 0});
	Frame();
	EXPECT_THAT(child.OnScreen(), RectNear(0, 0, 1920, 1080));
}

// Layout

TEST_F(UiTest, RowsShareTheirRoom) {
	Image& row = Box("Riga", {0, 0, 320, 50});
	// Padding and one gap leave 290 of the 320 units. The children take their preferred 60 and
	// 100, and the rest stays empty because nothing is expanded or flexible.
	row.node().Add<HorizontalGroup>().Set({.padding = Vec4(10, 5, 10, 5), .spacing = 10, .expandWidth = false});
	Image &fixed = Box("Fisso", {}, &row.node()), &wide = Box("Largo", {}, &row.node()),
		  &out = Box("Fuori", {7, 7, 9, 9}, &row.node());
	fixed.node().Add<LayoutElement>().SetMinimum(Vec2(60));
	fixed.node().Get<LayoutElement>()->SetPreferred(Vec2(60));
	LayoutElement& wish = wide.node().Add<LayoutElement>();
	wish.SetMinimum({40, 0});
	wish.SetPreferred({100, 0});
	// An ignored child keeps its own place and takes neither room nor a gap from the others.
	out.node().Add<LayoutElement>().SetIgnored(true);
	Frame();
	EXPECT_THAT(Places({&fixed, &wide, &out}),
				ElementsAre(RectNear(10, 5, 60, 40), RectNear(80, 5, 100, 40), RectNear(7, 7, 9, 9)));

	// All that the fixed child leaves goes to the flexible one: 290 - 60 = 230.
	wish.SetFlexible({1, 0}); // takes what is left
	Frame();
	EXPECT_THAT(Places({&wide}), ElementsAre(RectNear(80, 5, 230, 40)));

	// Now 120 units are left after padding and gap. The first child's minimum equals its preferred
	// 60, so the second drops from 100 to 60, still above its minimum of 40.
	row.Transform().SetPlace(Vec2(0), Vec2(0), {75, 25}, {150, 50}); // too little: only the second can give way
	Frame();
	EXPECT_THAT(Places({&fixed, &wide}), ElementsAre(RectNear(10, 5, 60, 40), RectNear(80, 5, 60, 40)));
}

TEST_F(UiTest, ListsAreAsHighAsTheirRows) {
	UiTransform& list = UiTransform::Create("Elenco", &canvas->node());
	// With the pivot at the top edge the list grows downwards from the upper edge of the screen.
	list.SetPivot({0.5f, 1});
	list.SetPlace({0, 1}, {0, 1}, {150, 0}, {200, 0});
	list.node().Add<VerticalGroup>().Set({.spacing = 4, .expandHeight = false});
	list.node().Add<FitContent>();
	Text& title = Label("Titolo", list.node());
	Text& wrapped = Label("Una riga lunga che va a capo più volte", list.node());
	Frame();
	const int lines = wrapped.LineCount();
	EXPECT_GT(lines, 1);
	// A line is 1.2 times the font size, here 19.2. With two wrapped lines the list would be 3 ×
	// 19.2 + 4 = 61.6 high.
	const float line = 16 * 1.2f;
	EXPECT_THAT(Places({&list, &title, &wrapped}),
				ElementsAre(RectNear(50, 1080 - (lines + 1) * line - 4, 200, (lines + 1) * line + 4),
							RectNear(50, 1080 - line, 200, line),
							RectNear(50, 1080 - (lines + 1) * line - 4, 200, lines * line)));

	// Emptied and refilled within one frame, with a hidden row.
	list.node().DestroyChildren();
	Label("Una sola", list.node());
	Label("Nascosta", list.node()).node().SetActive(false);
	// Neither the destroyed rows nor the hidden one may count, in height or in spacing, so a
	// single line is left.
	Frame();
	EXPECT_NEAR(list.Size().y, line, 0.01f);
}

TEST_F(UiTest, GroupsInGroupsFindTheirSizesTogether) {
	UiTransform& column = UiTransform::Create("Colonna", &canvas->node());
	column.node().Add<VerticalGroup>().Set({.padding = Vec4(5), .expandWidth = false, .expandHeight = false});
	FitContent& fit = column.node().Add<FitContent>();
	fit.Set(true, true);
	UiTransform& row = UiTransform::Create("Riga", &column.node());
	row.node().Add<HorizontalGroup>().Set({.spacing = 6, .expandWidth = false});
	Text &first = Label("Uno", row.node()), &second = Label("Due", row.node());
	Frame();
	// The 16 is the column's padding of 5 on both sides and the row's gap of 6.
	EXPECT_NEAR(column.Size().x, first.PreferredWidth() + second.PreferredWidth() + 16, 0.01f);
	second.SetText("Molto più lungo"); // deep below, and still seen
	// No frame runs here: a changed text must reach the column through the row between them.
	canvas->LayOutNow();
	EXPECT_NEAR(column.Size().x, first.PreferredWidth() + second.PreferredWidth() + 16, 0.01f);
	// A text held to the old width could wrap, so one line shows that the new width came down to
	// it again.
	EXPECT_EQ(second.LineCount(), 1);
}

TEST_F(UiTest, GridsFillRowsOfEqualCells) {
	Image& grid = Box("Griglia", {0, 0, 230, 100});
	GridGroup& group = grid.node().Add<GridGroup>();
	group.Set({.align = TextAnchor::UpperCentre});
	// Three columns take 3 × 50 + 2 × 10 = 170 of 230, so centring starts them at 30. The shorter
	// second row keeps these columns and is not centred by itself.
	group.SetCells({50, 20}, {10, 5}, 3);
	const Image* cells[5];
	for (const Image*& cell : cells) cell = &Box("Cella", {}, &grid.node());
	Frame();
	EXPECT_THAT(Places({cells[0], cells[2], cells[4]}),
				ElementsAre(RectNear(30, 80, 50, 20), RectNear(150, 80, 50, 20), RectNear(90, 55, 50, 20)));
	// Four columns need 4 × 50 + 3 × 10 = 230, exactly the width; the fifth cell opens the next
	// row at 0.
	group.SetCells({50, 20}, {10, 5}, 0); // as many as fit: four
	Frame();
	EXPECT_THAT(Places({cells[3], cells[4]}), ElementsAre(RectNear(180, 80, 50, 20), RectNear(0, 55, 50, 20)));
}

// Drawing

TEST_F(UiTest, OnlyChangesAreDrawnAnew) {
	Image& box = Box("Riquadro", {10, 10, 100, 50});
	Text& label = Label("Giri", box.node());
	uint64_t version = Drawn(*canvas).version;
	const auto changed = [&] { return std::exchange(version, Drawn(*canvas).version) != version; };
	// Setting a value that is already there must leave the list's version as it was.
	label.SetText("Giri");
	label.SetStyle(label.Style());
	box.SetColour(box.GetColour());
	box.Transform().SetPosition(box.Transform().Position());
	EXPECT_FALSE(changed());

	// The steps run in this order and build on each other: the label is hidden before it is shown,
	// and nothing touches it after it is destroyed.
	const std::function<void()> changes[] = {
		[&] { label.SetText("Coppia"); },
		[&] {
			box.SetTint({1.4f, 1, 1});
		},
		[&] {
			box.Transform().SetPosition({300, 300});
		},
		[&] {
			box.node().SetLocalEuler({0, 0, 10});
		},
		[&] { label.SetEdges({Graphic::Edge()}); },
		[&] { box.node().Add<CanvasGroup>().SetAlpha(0.5f); },
		[&] { label.node().SetActive(false); },
		[&] { label.node().SetActive(true); },
		[&] { label.node().Destroy(); },
		[&] { box.SetEnabled(false); },
	};
	for (size_t i = 0; i < std::size(changes); ++i) {
		changes[i]();
		EXPECT_TRUE(changed()) << i;
		EXPECT_FALSE(changed()) << i;
	}
	// The label is gone and the box disabled, so no triangle is left on the canvas.
	EXPECT_TRUE(Drawn(*canvas).indices.empty());
}

TEST_F(UiTest, WhatGrowsWhileHiddenIsShownInItsNewSize) {
	Image& sheet = Box("Foglio", {0, 0, 100, 50});
	// Drawing once first gives the canvas corners of the old size, which would come back if the
	// change made while hidden were missed.
	Drawn(*canvas);
	sheet.node().SetActive(false);
	sheet.Transform().SetSizeDelta({300, 400});
	sheet.node().SetActive(true);
	const std::vector<DrawList::Vertex>& corners = Drawn(*canvas).vertices;
	const auto x = [](const DrawList::Vertex& corner) { return corner.position.x; };
	const auto [left, right] = std::ranges::minmax(corners, {}, x);
	EXPECT_EQ(x(right) - x(left), 300);
}

// In the tree each row is followed by its text, so joining by neighbours alone would give a batch
// for nearly every graphic. Rows that do not overlap let their texts be gathered behind them.
TEST_F(UiTest, AListNeedsFewBatches) {
	const TexturePtr texture = Texture::Create("Bordo", 4, 4, Bytes(64, 255), Texture::ForScreen);
	Image& view = Box("Elenco", {100, 100, 300, 500});
	view.node().Add<ClipRect>();
	for (int i = 0; i < 30; ++i) {
		// Rows start at pixel 50 and stand 40 apart, in a view from 100 to 600. Row 0 ends at 86
		// and is out of sight, rows 1 and 13 are cut, and those from 14 on lie above the view.
		Image& row = Box("Riga", {0, float(i) * 40 - 50, 300, 36}, &view.node());
		row.SetSprite(Sprite::Create(texture, Vec4(1)));
		Label("Dado " + std::to_string(i), row.node()).Transform().Fill();
	}
	const DrawList& list = Drawn(*canvas);
	EXPECT_LE(list.batches.size(), 9u); // ground, rows, texts; cut ones at both ends
	size_t indices = 0;
	for (const DrawList::Batch& batch : list.batches) {
		// Batches follow one another in the index list without gap or overlap.
		EXPECT_EQ(batch.firstIndex, indices);
		indices += batch.indexCount;
	}
	EXPECT_EQ(indices, list.indices.size());
	// Row 13 reaches 606, while row 14 would reach 646 and already break this limit.
	for (const DrawList::Vertex& vertex : list.vertices) EXPECT_LT(vertex.position.y, 645) << "a row out of sight";
}

TEST_F(UiTest, WhatLiesAboveStaysAbove) {
	// A textured box, a flat one over it, a textured one over both: the last must not join the first.
	const SpritePtr sprite = Sprite::Create(Texture::Create("Tinta", 1, 1, Bytes(4, 255), Texture::ForScreen));
	Box("Sotto", {0, 0, 100, 100}).SetSprite(sprite);
	Box("Mezzo", {50, 50, 100, 100});
	Box("Sopra", {70, 70, 100, 100}).SetSprite(sprite);
	// This one touches no other box, so it can join an earlier batch of its texture and the count
	// stays at three.
	Box("Lontano", {500, 500, 10, 10}).SetSprite(sprite);
	EXPECT_EQ(Drawn(*canvas).batches.size(), 3u);
}

TEST_F(UiTest, BordersShrinkWithTheirRectangle) {
	const SpritePtr sprite =
		Sprite::Create(Texture::Create("Accento", 16, 16, Bytes(1024, 255), Texture::ForScreen), Vec4(6));
	// Two borders of 6 do not fit into a width of 8, so each shrinks to 4 and the middle is left
	// without width.
	Image& bar = Box("Accento", {100, 100, 8, 40});
	bar.SetSprite(sprite);
	std::vector<float> sides;
	for (const DrawList::Vertex& vertex : Drawn(*canvas).vertices) sides.push_back(vertex.position.x);
	// The first four vertices are one row of the grid that the borders cut, from left to right.
	sides.resize(4);
	EXPECT_THAT(sides, ElementsAre(100, 104, 104, 108));
}

TEST_F(UiTest, ThinLinesNeverVanish) {
	Graphics::SetHeadlessSize(1024, 600);
	Frame();
	// At this screen size a unit is about 0.54 pixels, and steps of 10.3 put the lines at varying
	// fractions of a pixel. Each must still come out exactly one high.
	for (int i = 0; i < 20; ++i) Box("Filo", {10, float(i) * 10.3f, 100, 1});
	const DrawList& list = Drawn(*canvas);
	ASSERT_EQ(list.vertices.size(), 80u);
	for (size_t i = 0; i < 80; i += 4) EXPECT_EQ(list.vertices[i + 1].position.y - list.vertices[i].position.y, 1);
}

// The order decides first and age only between equals: the canvas with 700 comes last although it
// is older than the second one with 10.
TEST_F(UiTest, CanvasesStandByOrderAndAge) {
	const Canvas &top = Canvas::Create("Alto", 700), &later = Canvas::Create("Secondo", 10);
	EXPECT_THAT(std::vector<Canvas*>(Canvas::All().begin(), Canvas::All().end()),
				ElementsAre(canvas.Get(), &later, &top));
	canvas->SetEnabled(false);
	EXPECT_EQ(Canvas::All().size(), 2u);
}

#include "tools.h"

namespace Torvella::Models {

void Tool::AddTo(Item& item, const std::function<Skin(Skin)>& place) const {
	for (const Piece& piece : pieces) item.Add(piece.surface, place(piece.skin), piece.tint);
}

static constexpr Colour Forged{0.8f, 0.8f, 0.82f}, Worn{0.55f, 0.55f, 0.56f};

Tool Spanner(float size) {
	const float length = 56 + 9.2f * size, ring = size * 0.8f, low = -length + size * 2;
	const Outline shaft = Hull({0, -ring * 0.5f}, size * 0.72f, {0, low}, size * 0.8f).Coarse(0.5f);
	const Outline mouth = Rectangle(size, size * 2, {0, -size * 0.78f}).Turned(15).Moved({0, low});
	const Outline shape = shaft + Circle(ring * 2, {0, 0}, 14) + Circle(size * 2.15f, {0, low}, 16) - mouth;
	return {{{Surface::Steel, Cutout(shape - Circle(size * 1.02f, {0, 0}, 10), size * 0.36f, 0.9), Forged}}, shape};
}

Tool TeeSpanner(float size) {
	const float length = 170 + 9 * size, half = 70 + 2 * size;
	const double z = -9;
	Tool tool;
	tool.pieces = {{Surface::Steel, Hose({{-half, 0, z}, {half, 0, z}}, 9, 8), Forged},
				   {Surface::Steel, Hose({{0, 0, z}, {0, -length, z}}, 9, 8), Forged},
				   {Surface::Steel,
					Turned({{0, 0}, {size * 0.72, 0}, {size * 0.72, 32}, {4, 38}}, {0, -length - 4, z}, {0, 1, 0}, 10),
					Worn}};
	tool.shape = Rectangle(2 * half, 11) + Rectangle(11, length, {0, -length / 2}) +
				 Rectangle(size * 1.5f, 34, {0, -length + 13});
	return tool;
}

Tool Screwdriver(float length, Colour handle) {
	const double z = -15, grip = 70 + length * 0.2, thick = 10 + length * 0.03;
	Tool tool;
	tool.pieces = {{Surface::Plastic,
					Turned({{0, -grip * 0.4},
							{thick * 0.6, -grip * 0.4},
							{thick * 0.72, -grip * 0.25},
							{thick, -grip * 0.05},
							{thick, grip * 0.45},
							{thick * 0.7, grip * 0.58},
							{0, grip * 0.6}},
						   {0, 0, z}, {0, 1, 0}, 10),
					handle},
				   {Surface::Steel, Hose({{0, -grip * 0.4, z}, {0, -grip * 0.4 - length, z}}, 6, 6), Forged}};
	tool.shape = Rectangle(float(2 * thick), float(grip), {0, float(grip * 0.1)}).Rounded(6).Coarse(0.6f) +
				 Rectangle(7, length, {0, float(-grip * 0.4) - length / 2});
	return tool;
}

Tool Hammer(float weight) {
	const float size = 20 * std::cbrt(weight / 0.3f), length = 280 + 40 * weight;
	const double z = -size;
	Tool tool;
	tool.pieces = {{Surface::Steel,
					Turned({{0, -size * 2.2},
							{size * 0.75, -size * 2.2},
							{size * 0.85, -size * 2.1},
							{size * 0.85, -size * 1.6},
							{size * 0.6, -size * 1.3},
							{size * 0.7, -size * 0.7},
							{size * 0.7, size * 0.7},
							{size * 0.5, size * 1.1},
							{size * 0.62, size * 1.6},
							{size * 0.4, size * 2.1},
							{0, size * 2.25}},
						   {0, 0, z}, {1, 0, 0}, 12),
					Worn},
				   {Surface::Wood,
					Turned({{0, -length},
							{12, -length},
							{15, -length + 8},
							{16, -length * 0.75},
							{10, -length * 0.35},
							{9, size},
							{0, size + 1}},
						   {0, 0, z}, {0, 1, 0}, 9),
					{0.95f, 0.8f, 0.6f}}};
	tool.shape = Rectangle(size * 4.4f, size * 1.7f).Rounded(6).Coarse(0.6f) +
				 Rectangle(27, length, {0, -length / 2}).Rounded(8).Coarse(0.6f);
	return tool;
}

Tool Mallet() {
	Tool tool;
	tool.pieces = {{Surface::Rubber,
					Turned({{0, -55}, {27, -55}, {31, -50}, {31, 50}, {27, 55}, {0, 55}}, {0, 0, -32}, {1, 0, 0}, 14),
					{1, 1, 1}},
				   {Surface::Wood,
					Turned({{0, -310}, {13, -310}, {15, -300}, {12, -40}, {0, -30}}, {0, 0, -32}, {0, 1, 0}, 9),
					{0.95f, 0.8f, 0.6f}}};
	tool.shape = Rectangle(110, 62).Rounded(5).Coarse(0.6f) + Rectangle(29, 310, {0, -155});
	return tool;
}

Tool Pliers(float length, Colour handles) {
	// Hung with its nose up: the hook is under the joint.
	const float nose = length * 0.3f;
	const Outline head = Outline({{-5, nose}, {5, nose}, {15, nose * 0.3f}, {13, -12}, {-13, -12}, {-15, nose * 0.3f}})
							 .Rounded(3)
							 .Coarse(0.5f);
	Tool tool;
	tool.pieces = {{Surface::Steel, Cutout(head, 13, 2), Worn},
				   {Surface::Steel, Turned({{8, 0}, {8, 2}, {0, 2.5}}, {0, 4, -13}, {0, 0, -1}, 10), Forged}};
	tool.shape = head;
	for (const double side : {-1.0, 1.0}) {
		const std::vector<Point3> leg{{side * 9, -8, -7},
									  {side * 22, -length * 0.25, -7},
									  {side * 24, -length * 0.45, -7},
									  {side * 17, -length * 0.7, -7}};
		tool.pieces.push_back({Surface::Plastic, Hose(Course(leg, length * 0.15), 12, 8), handles});
		for (size_t i = 0; i + 1 < leg.size(); ++i)
			tool.shape = tool.shape + Hull(Vec2(leg[i]), 14, Vec2(leg[i + 1]), 14).Coarse(0.6f);
	}
	return tool;
}

Tool Hacksaw() {
	const double z = -10;
	const std::vector<Point3> bow{{-150, -86, z}, {-150, -12, z}, {-138, 0, z},
								  {120, 0, z},    {146, -14, z},  {164, -84, z}};
	Tool tool;
	tool.pieces = {{Surface::Sheet, Hose(bow, 13, 8), Blue},
				   {Surface::Steel, Cutout(Rectangle(322, 13, {7, -90}), 8, 0.5), Worn},
				   {Surface::Wood,
					Placed(SoftBox({-13, -52, -13}, {13, 52, 13}, 7), {196, -62, z}, {0, 0, 24}),
					{0.95f, 0.8f, 0.6f}}};
	tool.shape = Rectangle(330, 14, {7, -90}) + Rectangle(28, 106).Rounded(8).Coarse(0.6f).Turned(24).Moved({196, -62});
	for (size_t i = 0; i + 1 < bow.size(); ++i)
		tool.shape = tool.shape + Hull(Vec2(bow[i]), 15, Vec2(bow[i + 1]), 15).Coarse(0.6f);
	return tool;
}

Tool File(float length) {
	Tool tool;
	tool.pieces = {{Surface::Wood,
					Turned({{0, -50}, {9, -50}, {12, -40}, {14, 10}, {13, 34}, {0, 42}}, {0, 0, -14}, {0, 1, 0}, 9),
					{0.95f, 0.72f, 0.5f}},
				   {Surface::Steel, SoftBox({-10, -50 - length, -17}, {10, -50, -11}, 1), {0.3f, 0.3f, 0.31f}}};
	tool.shape = Rectangle(28, 94, {0, -4}).Rounded(6).Coarse(0.6f) + Rectangle(21, length, {0, -50 - length / 2});
	return tool;
}

/// A cable or a belt, hung up in loops.
static Tool Loops(float diameter, int count, double thick) {
	Tool tool;
	for (int loop = 0; loop < count; ++loop) {
		std::vector<Point3> ring;
		const double across = diameter * (0.40 - 0.03 * loop), down = diameter * (0.5 + 0.015 * loop);
		for (int i = 0; i < 20; ++i) {
			const double turn = i * glm::pi<double>() / 10;
			ring.push_back(
				{across * std::sin(turn) + 3 * loop, down * (std::cos(turn) - 1), -thick * (0.6 + loop * 0.8)});
		}
		tool.pieces.push_back({Surface::Rubber, Hose(ring, thick, 6, true)});
	}
	return tool;
}

// The wall

namespace {

constexpr double PanelWidth = 1960, PanelHeight = 880, PanelLow = 1250, PanelFace = RoomBack + 32;

/// A point of the panel as seen by whoever stands at the bench, from its lower middle.
Point3 OnPanel(double x, double y, double off = 0) { return {BenchTop.x - x, PanelLow + y, PanelFace + off}; }

void AddPanel(Item& panel) {
	const double left = -PanelWidth / 2, right = PanelWidth / 2;
	panel.Add(Surface::Sheet, SoftBox(OnPanel(right, 0, -8), OnPanel(left, PanelHeight), 1),
			  Colour{0.78f, 0.72f, 0.6f});
	const auto batten = [&](double x1, double y1, double x2, double y2) {
		panel.Add(Surface::Wood, SoftBox(OnPanel(x2, y1, -30), OnPanel(x1, y2, 14), 3), {0.62f, 0.52f, 0.42f});
	};
	batten(left - 45, -45, right + 45, 0);
	batten(left - 45, PanelHeight, right + 45, PanelHeight + 45);
	batten(left - 45, 0, left, PanelHeight);
	batten(right, 0, right + 45, PanelHeight);

	constexpr double Pitch = 60;
	const Skin hole = Hung(Cutout(Circle(10, Vec2(0), 5)), Point3(0));
	std::vector<Point3> holes;
	for (double x = left + 30; x < right; x += Pitch)
		for (double y = 40; y < PanelHeight; y += Pitch) holes.push_back(OnPanel(x, y, 0.5));
	panel.Add(Surface::Sheet, Copies(hole, holes), Slate);
}

/// Hangs tools side by side, each over its painted shadow and on a peg.
class Row {
public:
	Row(Item& panel, double x, double y) : panel(panel), x(x), y(y) {}

	Row& Hang(const Tool& tool, double width, double lean = 0) {
		x += width / 2;
		Shadow(tool);
		tool.AddTo(panel, [&](Skin skin) { return Hung(std::move(skin), OnPanel(x, y, 2), lean); });
		x += width / 2;
		return *this;
	}
	/// Somebody has taken it.
	Row& Missing(const Tool& tool, double width) {
		x += width / 2;
		Shadow(tool);
		x += width / 2;
		return *this;
	}

private:
	void Shadow(const Tool& tool) {
		if (!tool.shape.rings.empty())
			panel.Add(Surface::Sheet, Hung(Cutout(tool.shape.Grown(5).Coarse(1.2f)), OnPanel(x, y, 1)), Slate);
		panel.Add(Surface::Steel, Hose({OnPanel(x, y - 2, 0), OnPanel(x, y - 2, 26)}, 5, 5));
	}
	Item& panel;
	double x, y;
};

} // namespace

void AddToolWall() {
	Item& panel = NewItem("G_pannello_forato");
	AddPanel(panel);

	Row spanners(panel, -930, 810);
	for (const float size : {24.f, 22.f, 19.f, 17.f, 14.f, 13.f, 12.f, 11.f, 10.f, 9.f, 8.f})
		spanners.Hang(Spanner(size), size * 2.15 + 17);
	Row(panel, 330, 810).Hang(TeeSpanner(13), 215).Hang(TeeSpanner(11), 210).Hang(TeeSpanner(8), 200);
	Row(panel, -330, 800)
		.Hang(Hammer(0.8f), 150)
		.Hang(Hammer(0.3f), 130)
		.Missing(Mallet(), 150)
		.Hang(Hammer(0.15f), 110);

	Row screwdrivers(panel, -930, 370);
	for (const float length : {200.f, 160.f, 130.f, 110.f, 90.f, 70.f})
		screwdrivers.Hang(Screwdriver(length, Ochre), 62);
	Row(panel, -480, 350).Hang(Pliers(200, Red), 95).Hang(Pliers(180, Red), 90).Hang(Pliers(220, Blue), 95);
	Row(panel, -60, 330)
		.Hang(Hacksaw(), 500)
		.Hang(File(230), 60)
		.Hang(File(200), 60)
		.Hang(File(150), 60)
		.Hang(Loops(260, 3, 8), 230);
}

} // namespace Torvella::Models

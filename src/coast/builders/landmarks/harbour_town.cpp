/*
 * Builds the sea side of a harbour town: two moles with a lighthouse at their end, a pebble beach
 * with boats and umbrellas, and arcades along the road, then has the cathedral added. Moles and
 * beach are placed from the layout's finish, the arcades from fixed arc lengths. Geometry and
 * props go into the piece. Boats are handed out as matrices: those on the beach through the
 * caller's list, the moored ones by a separate call that works out the same harbour again.
 */
#include "coast/builders/landmarks/town_buildings.h"
#include "coast/kit/coast_kit.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using Masonry::Panel;

namespace {

/// The harbour's two moles: straight out from the promenade, then bent along the coast. At the sea's level.
struct Harbour {
	static constexpr float Width = 9, Deck = 1.8f; // m
	Vec3 root, bend, end;
	Vec3 ahead; // along the coast

	explicit Harbour(const CoastLayout& layout) {
		const Site site(layout, layout.finishM + 30);
		ahead = site.ahead;
		root = site.AtLevel(0, 9.7f, 0);
		bend = root + site.sea * 150.f;
		// The direction is made a unit vector first, so this arm is 70 m long whatever the mix:
		// about 17 m further out and 68 m along the coast.
		end = bend + Normalise(site.sea * 0.2f + ahead * 0.8f) * 70.f;
	}
};

/// Open at `a`, with a parapet on its right.
void Pier(CoastPiece& piece, Vec3 a, Vec3 b, float width) {
	constexpr float Tile = 2;
	// `a - half` is the left edge and `a + half` the right one, so swapping the ends would move
	// the parapet to the other side.
	const Vec3 along = Normalise(b - a), right = glm::cross(Up, along), half = right * (width / 2);
	const Vec3 deck = Up * Harbour::Deck, top = Up * 3.4f, foot = Up * -5.f;
	piece.mb.Quad(CoastSub::Concrete, a - half + deck, a + half + deck, b + half + deck, b - half + deck, Up, 3);
	piece.col.Quad(0, a - half + deck, a + half + deck, b + half + deck, b - half + deck, Up);
	Panel(piece.mb, CoastSub::Stone, a - half + foot, b - half + foot, deck - foot, -right, Tile);
	// The right wall runs on past the deck to 3.4 m and is the parapet's outer face too; the left
	// one stops at the deck.
	Panel(piece.mb, CoastSub::Stone, a + half + foot, b + half + foot, top - foot, right, Tile);
	Panel(piece.mb, CoastSub::Stone, b - half + foot, b + half + foot, deck - foot, along, Tile);

	const Vec3 thick = right * 0.8f, inner = half - thick;
	Panel(piece.mb, CoastSub::Stone, a + inner + deck, b + inner + deck, top - deck, -right, Tile);
	Panel(piece.mb, CoastSub::Stone, a + inner + top, b + inner + top, thick, Up, Tile);
	Panel(piece.mb, CoastSub::Stone, b + inner + deck, b + half + deck, top - deck, along, Tile);
}

void Lighthouse(Vec3 foot, CoastPiece& piece) {
	piece.mb.Cylinder(CoastSub::White, foot + Up * Harbour::Deck, foot + Up * 8.3f, 0.9f, 0.7f, 12, true);
	const MaterialPtr red = CoastKit::Mat("faro_rosso", {0.8f, 0.05f, 0.05f}, 0.6f, 0, "", "", 1, {3, 0.2f, 0.15f});
	const Mat4 lamp = Compose(foot + Up * 8.7f, Quat(1, 0, 0, 0), {1.6f, 4, 9});
	piece.props.Add(CoastKit::TunnelLamp(), 0, red, lamp, false, 3000);
}

struct Beach {
	static constexpr float From = -220, To = 10; // m of road from the finish
	static constexpr float Inner = 9.6f;         // m from the centre line
	/// m above the sea, at a distance from its inner edge.
	static float Level(float x) { return 0.9f - 0.065f * x; }

	static void Ground(const CoastLayout& layout, MeshBuilder& mb);
	static void Boats(const CoastLayout& layout, CoastProps& props, std::vector<Mat4>& beachBoats);
};

void Beach::Ground(const CoastLayout& layout, MeshBuilder& mb) {
	constexpr int Stations = 25, Rows = 7;
	constexpr float RowM = 6;
	for (int j = 0; j < Stations; ++j) {
		const float s = layout.finishM + From + (To - From) * float(j) / (Stations - 1);
		const Site site(layout, s);
		const int first = mb.Count();
		for (int k = 0; k < Rows; ++k) {
			// The outermost row is pushed 1.5 m further down, to 0.9 - 0.065 * 36 - 1.5 = -2.94 m,
			// so that the beach's edge lies well under the sea.
			const float x = RowM * float(k), underWater = k == Rows - 1 ? 1.5f : 0;
			mb.V(site.AtLevel(0, Inner + x, Level(x) - underWater), Vec2(s, Inner + x) / 3.f);
		}
		// Joins this station's row to the one before, whose vertices lie `Rows` lower in the
		// buffer; the first station has none to join. No other vertices may be added between the
		// rows.
		for (int k = first; j > 0 && k + 1 < first + Rows; ++k)
			mb.Quad(CoastSub::Pebbles, k - Rows, k + 1 - Rows, k + 1, k, Up);
	}
}

void Beach::Boats(const CoastLayout& layout, CoastProps& props, std::vector<Mat4>& beachBoats) {
	constexpr int Count = 7;
	constexpr float Margin = 20; // m of beach without any
	const std::array umbrella{CoastKit::Steel(), CoastKit::Mat("ombrellone_blu", {0.1f, 0.3f, 0.62f}, 0.3f)};
	Random rnd(31);
	for (int i = 0; i < Count; ++i) {
		const float s = layout.finishM + Lerp(From + Margin, To - Margin, float(i) / (Count - 1));
		const Site site(layout, s);
		beachBoats.push_back(Compose(site.AtLevel(0, 14 + 6 * rnd.NextFloat(), 0.35f),
									 LookRotation(site.sea) * AngleAxis(4, Forward), Vec3(1)));
		for (int j = 0; j < 3; ++j) {
			const float row = 3.2f * float(j);
			const Vec3 place = site.AtLevel(7 + 2.5f * float(j), 11 + row, Level(3 + row));
			props.AddAll(CoastKit::Umbrella(), umbrella, Compose(place, AngleAxis(40 * float(j), Up), Vec3(1)), true,
						 600);
		}
	}
}

/// Arcades along the road, with a gap now and then and before the cathedral.
void Seafront(const CoastShape& shape, MeshBuilder& mb) {
	constexpr float Bay = 4.8f, Run = 62, Gap = 6, Square = 34; // m
	bool first = true;                                          // of a row
	for (int i = 0; ArcadeFrom + Bay * float(i) < ArcadeTo; ++i) {
		const float s = ArcadeFrom + Bay * float(i);
		// Bays from 0 to 52.8 m of the first run are built; the one at 57.6 m is past 56 and stays
		// open, and the next, at 62.4 m, begins a new run.
		const bool open = Repeat(s - ArcadeFrom, Run) > Run - Gap || std::abs(s - CoastShape::DuomoS) < Square;
		if (!open) Arcade(shape, mb, s, Bay, first);
		// After an open bay the next one has no neighbour that draws the near side of its pier, so
		// it must do so itself.
		first = open;
	}
}

} // namespace

void CoastBuilders::BuildAmalfi(const CoastShape& shape, CoastPiece& piece, std::vector<Mat4>& beachBoats) {
	const CoastLayout& layout = shape.Layout();
	const Harbour harbour(layout);
	Pier(piece, harbour.root, harbour.bend, Harbour::Width);
	constexpr float Lower = 0.02f; // m, so that the two decks don't flicker where they overlap
	Pier(piece, harbour.bend - Up * Lower, harbour.end - Up * Lower, Harbour::Width);
	Lighthouse(harbour.end, piece);
	Beach::Ground(layout, piece.mb);
	Beach::Boats(layout, piece.props, beachBoats);
	Seafront(shape, piece.mb);
	Duomo(shape, piece);
}

std::vector<Mat4> CoastBuilders::MooredBoats(const CoastLayout& layout) {
	constexpr int Count = 9;
	const Harbour harbour(layout);
	std::vector<Mat4> boats;
	for (int i = 0; i < Count; ++i) {
		// The boats lie 30 to 126 m out from the root, 12 m apart, with their middles 3 m off the
		// mole's side.
		const Vec3 place = Lerp(harbour.root, harbour.bend, 0.2f + 0.08f * float(i)) - harbour.ahead * 7.5f;
		const float size = i % 4 == 0 ? 1.6f : 1;
		boats.push_back(Compose(place - Up * 0.3f, LookRotation(-harbour.ahead), Vec3(size)));
	}
	return boats;
}

} // namespace Torvella::AllodolaSim

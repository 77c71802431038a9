/*
 * Turns a Layout into nodes with meshes: the model chooses the finish and one of three body
 * shapes, and the parts are drawn in millimetres into a Ctx that is then emitted below a new node.
 * Body, strap and silencer take their places from the same Layout and its paths, which is why they
 * meet. The strap's flat bars are gathered in a second Ctx and become a mesh of their own.
 * BuildFull joins body and silencer under one node.
 */
#include "visuals/exhaust/exhaust_builder.h"

#include <algorithm>

#include "data/engine_layout/engine_module1.h"
#include "visuals/exhaust/exhaust_mesh.h"

namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder {

using namespace Engine;

namespace {

/// Keys of what a model's pieces are made of.
struct Finish {
	// These go to ExhaustMaterials::Get, where a misspelt key gives plain grey and no error.
	std::string_view body, flange, strap, canister, caps;
};
// clang-format off
constexpr std::string_view Matt = "vernice_nero_opaco", SemiGloss = "nero_semilucido", Satin = "nero_satinato",
	Chrome = "cromo", BareSteel = "acciaio_grezzo_spazzolato", BrushedAlu = "alluminio_spazzolato",
	SpringSteel = "acciaio_molla", Rubber = "gomma", Dark = "interno_scuro";
// Rows follow the order of ExhaustModel, which counts from 1: FinishOf subtracts 1, so BananaSemi,
// 3, reads the row at index 2. A new model needs its row here and its entry in Names.
constexpr Finish Finishes[] = {
	{Matt,      Matt,            Matt,      "",                  ""                }, // PadellaBox
	{Satin,     Chrome,          Satin,     "",                  ""                }, // SiluroTouring
	{SemiGloss, Matt,            Matt,      BrushedAlu,          BrushedAlu        }, // BananaSemi
	{BareSteel, BareSteel,       BareSteel, BrushedAlu,          BrushedAlu        }, // ConiSaldati
	{BareSteel, BareSteel,       BareSteel, BrushedAlu,          BrushedAlu        }, // DownForward
	{BareSteel, "alluminio_cnc", BareSteel, "carbonio_3k_twill", "ergal_anodizzato"}, // RacingHighEnd
};
// clang-format on
const Finish& FinishOf(ExhaustModel model) { return Finishes[int(model) - 1]; }

constexpr Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

// ------------------------------------------------------------------------------------------------ bodies

void Padella(Ctx& ctx, const Layout& exhaust, const Polyline& collector) {
	const int paint = ctx.Mat(FinishOf(exhaust.model).body);
	const Vec3 box = exhaust.PadCenter();
	ctx.RoundedBox(paint, box, {75, 210, 145}, 16, 4);
	// With its bulge the box reaches 37.5 + 4 = 41.5 at the middle of this face. A rib goes from
	// 39.6 to 44.6, so there its foot is sunk in the box and 3.1 mm stand out.
	for (const float side : {-1.f, 0.f, 1.f}) // ribs
		ctx.RoundedBox(paint, box + Vec3{42.1f, 0, 36 * side}, {5, 160, 9}, 2.4f);
	ctx.RoundedBox(paint, box, {5, 214, 149}, 2.5f); // seam
	ctx.Sweep(paint, collector, exhaust.spec.collOut / 2, 28);

	constexpr float Pipe = 8, Bore = 6.6f;
	// Begins 6 mm inside the box's face at -37.5, so the open start of the tail pipe can't be
	// seen.
	const Vec3 out = box + Vec3{-31.5f, -75, -36.25f};
	const Polyline tail = Bezier(out, out + Vec3{-14, 0, 0}, out + Vec3{-22, -8, 0}, out + Vec3{-24, -38, 0}, 2);
	// Taken from the last two points of the curve, so that the caps stand square on the pipe as it
	// is drawn.
	const Vec3 end = tail.back(), along = Normalise(end - tail[tail.size() - 2]);
	ctx.Sweep(paint, tail, Pipe, 20);
	ctx.CapAt(paint, end, along, Pipe, Bore, 20);
	// The dark disc fills the ring's hole from 0.5 mm further in; in the same plane as the ring
	// the mouth would look flat.
	ctx.CapAt(ctx.Mat(Dark), end - 0.5f * along, along, Bore, 0, 20);
}

void Siluro(Ctx& ctx, const Layout& exhaust, const Polyline& collector) {
	// Must have length 1, because Lathe multiplies it by distances in mm.
	constexpr Vec3 Back{0.06975647f, -0.9975641f, 0}; // 4° up
	const int chrome = ctx.Mat(Chrome), black = ctx.Mat(FinishOf(exhaust.model).body);
	const Vec3 entry = collector.back();
	ctx.Sweep(chrome, collector, exhaust.spec.collOut / 2, 32);
	// Pairs of distance and radius. The cap at 460 closes the body around the tail tube, which
	// starts at 456 and so leaves no gap.
	ctx.Lathe(black, entry, Back, {{0, 17}, {80, 48}, {390, 48}, {430, 42}, {452, 22}, {460, 13}}, 48, true);
	// The band lies 0.2 mm above the body's 48, or the two surfaces would flicker through each
	// other. It covers 224 to 246, and the clamp's block below sits at its middle, 235.
	ctx.Lathe(chrome, entry + 224.f * Back, Back, {{0, 48.2f}, {0.6f, 49.6f}, {21.4f, 49.6f}, {22, 48.2f}}, 48);
	ctx.RoundedBox(chrome, entry + 235.f * Back + Vec3{0, 0, 52}, {14, 22, 8}, 2);
	ctx.Tube(chrome, entry + 456.f * Back, entry + 490.f * Back, 10, 9, 24);
}

/// Collector radius of an expansion chamber: from a spigot at the port to the body.
float CollectorRadius(const Spec& spec, float part) { return Lerp(spec.collIn / 2 + 1.5f, spec.collOut / 2, part); }

/// Two springs that hold the collector to the body.
void AddSprings(Ctx& ctx, const Layout& exhaust, const Polyline& collector, const Polyline& body) {
	const Spec& spec = exhaust.spec;
	const std::vector<Knot> knots = exhaust.Knots();
	// Each spring bridges the joint from 70 mm before the collector's end to 15 mm behind the
	// body's start, so the collector has to be longer than 70 mm.
	const float length = Length(collector), before = length - 70, behind = 15;
	const OnLine front = PointAt(collector, before), back = PointAt(body, behind);
	const float frontRadius = CollectorRadius(spec, before / length);
	// The radius 15 mm into the first cone. For example, a cone from 20 to 40 mm over 150 mm gives
	// 22.
	const float backRadius = Lerp(knots[0].r, knots[1].r, behind / std::max(knots[1].s, 1.f));
	const int steel = ctx.Mat(FinishOf(exhaust.model).body);
	for (const float side : {-1.f, 1.f}) {
		// The double cross product keeps the part of ±z that is at right angles to the pipe, so
		// the two springs lie on opposite sides. A pipe along z would leave nothing to normalise.
		const auto aside = [&](Vec3 along) { return Normalise(glm::cross(glm::cross(along, side * Z), along)); };
		const Vec3 frontOut = aside(front.tangent), backOut = aside(back.tangent);
		// A block of 7 mm centred 3 mm above the skin is sunk by 0.5 mm. The spring ends 6 mm
		// above it, where a coil of 4.2 and a wire of 0.85 leave about 1 mm of air.
		ctx.RoundedBox(steel, front.point + (frontRadius + 3) * frontOut, Vec3(7), 1.5f);
		ctx.RoundedBox(steel, back.point + (backRadius + 3) * backOut, Vec3(7), 1.5f);
		ctx.Spring(ctx.Mat(SpringSteel), front.point + (frontRadius + 6) * frontOut,
				   back.point + (backRadius + 6) * backOut, 4.2f, 0.85f, 14);
	}
}

void Expansion(Ctx& ctx, const Layout& exhaust, const Polyline& collector) {
	const Spec& spec = exhaust.spec;
	const int steel = ctx.Mat(FinishOf(exhaust.model).body);
	ctx.Cone(steel, collector, CollectorRadius(spec, 0), CollectorRadius(spec, 1), Length(collector), 32);
	if (HasSprings(exhaust.model)) { // a sleeve in which the collector can slide
		const float radius = spec.collOut / 2 + 1.8f;
		const Polyline sleeve = Tail(collector, 30);
		ctx.Sweep(steel, sleeve, radius, 32);
		// A full disc, though the collector passes through it: what lies inside the pipe isn't
		// seen. Its normal looks back towards the port.
		ctx.CapAt(steel, sleeve[0], Normalise(sleeve[0] - sleeve[1]), radius, 0, 32);
		ctx.WeldRing(sleeve[0], sleeve[1] - sleeve[0], radius, 1.3f, 0, 0, 1);
	}

	const Polyline body = exhaust.BodyPath();
	const std::vector<Knot> knots = exhaust.Knots();
	const auto slope = [&](size_t i) { // of the cone behind a knot
		return (knots[i + 1].r - knots[i].r) / std::max(knots[i + 1].s - knots[i].s, 0.01f);
	};
	// Each pair of neighbouring knots gives one cone on its own stretch of the path. Both cones at
	// a knot use that knot's radius, so they meet without a step, and the weld covers the edge.
	for (size_t i = 0; i + 1 < knots.size(); ++i) {
		const auto [s, r] = knots[i];
		ctx.Cone(steel, SubPath(body, s, knots[i + 1].s), r, knots[i + 1].r, knots[i + 1].s - s, 48);
		if (!Welded(exhaust.model)) continue;
		const OnLine at = PointAt(body, s);
		// With a cone and belly of 500 mm together, a weld at 100 mm gets 0.95 and four tint bands
		// in WeldRing; one at 500 mm gets 0.15 and a single band.
		const float heat = Clamp01(1.15f - s / std::max(spec.cone + spec.bellyLen, 1.f)); // less far from the port
		if (i == 0)
			ctx.WeldRing(at.point, at.tangent, r, 1.6f, 0, slope(0), 1);
		else
			ctx.WeldRing(at.point, at.tangent, r, r > 30 ? 1.9f : 1.5f, slope(i - 1), slope(i), heat);
	}

	const OnLine end = PointAt(body, spec.BodyLength());
	// Set 6 mm back, so the open end looks hollow, and 1.5 mm narrower than the pipe, so it
	// doesn't cut through the skin.
	ctx.CapAt(ctx.Mat(Dark), end.point - 6.f * end.tangent, end.tangent, spec.stingerD / 2 - 1.5f, 0, 24);
	if (HasSprings(exhaust.model)) AddSprings(ctx, exhaust, collector, body);
}

// ------------------------------------------------------------------------------------------------ what holds it

void Flange(Ctx& ctx, const Layout& exhaust) {
	const float chamfer = exhaust.model == ExhaustModel::RacingHighEnd ? 1.2f : 0.4f;
	ctx.FlangePlate(ctx.Mat(FinishOf(exhaust.model).flange), exhaust.CollStart(),
					{5.95f, 33, 15, 8, 26.7f, 4.3f, chamfer});
	// On the plate's back, where the collector leaves it. The radius is that of CollectorRadius at
	// part 0.
	if (Welded(exhaust.model))
		ctx.WeldRing(exhaust.CollStart() - 0.6f * X, -X, exhaust.spec.collIn / 2 + 1.5f, 1.4f, 0, 0, 1);
}

/// Where the strap meets the body of an exhaust under the engine.
Vec3 StrapAnchor(const Layout& exhaust, Vec3 bend, Vec3 entry) {
	// Lies 10 and 12 mm from the axis of the box's rounded edge, thus 15.6 mm away: just under the
	// skin, whose radius is 16.
	if (exhaust.model == ExhaustModel::PadellaBox) return exhaust.PadCenter() + Vec3{31.5f, 65, 68.5f};
	// Points from the line x = bodyX, z = 25 to the bend, so the strap arrives on the side of the
	// body that faces it.
	const Vec2 up = Normalise(Vec2{bend.x - exhaust.spec.bodyX, bend.z - 25});
	return entry + Vec3{46.5f * up.x, -100, 46.5f * up.y};
}

/// The collector's point below the middle of the engine's left half.
Vec3 StrapPoint(const Polyline& collector) {
	// Leaves out the first quarter of the path, then takes the point nearest to z = -30. The
	// collector must have points, as the result is read without a check.
	const auto from = collector.begin() + std::ptrdiff_t(collector.size() / 4);
	return *std::min_element(from, collector.end(),
							 [](Vec3 a, Vec3 b) { return std::abs(a.z + 30) < std::abs(b.z + 30); });
}

/// Keeps the strap's steel off the pipe; returns where the strap ends.
Vec3 AddRubberMount(Ctx& ctx, Ctx& bars, Vec3 pipe, Vec3 knee) {
	const Vec3 along = Normalise(pipe - knee);
	// Measures back from the pipe's skin towards the knee: steel plate from 0 to 7, rubber to 21,
	// washer to 23, and there the strap begins. The knee has to be further away than that.
	const auto at = [&](float mm) { return pipe - mm * along; };
	ctx.Tube(ctx.Mat(Rubber), at(21), at(7), 10, 3, 24);
	ctx.Tube(ctx.Mat(SpringSteel), at(23), at(21), 11, 3, 24);
	bars.Bar(bars.Mat(BareSteel), at(7), pipe, Normalise(glm::cross(along, Y)), 18, 4);
	return at(23);
}

/// From the swing arm's bolt over a knee to the exhaust. Its flat bars are apart: drawn with fewer triangles they would
/// be the first to go.
void Strap(Ctx& ctx, Ctx& bars, const Layout& exhaust, const Polyline& collector) {
	const int steel = ctx.Mat(FinishOf(exhaust.model).strap), flat = bars.Mat(FinishOf(exhaust.model).strap);
	const float width = HasSprings(exhaust.model) ? 30 : 25;
	const float thickness = exhaust.model == ExhaustModel::RacingHighEnd ? 5 : 4;
	const float z = Layout::StrapMidZ();
	const Vec3 bolt{EngineModule1Spec::SilentBlock, z}, knee{IsSide(exhaust.model) ? -78 : -95, 140, z};
	bars.Bar(flat, bolt, knee, Z, width, thickness);
	ctx.Tube(steel, bolt - thickness / 2 * Z, bolt + thickness / 2 * Z, 14, 5.25f, 28);

	Vec3 from = knee, to;
	if (IsSide(exhaust.model)) {
		to = StrapPoint(collector);
		to -= (exhaust.spec.collOut / 2 + 1) * Normalise(to - knee); // from the pipe's middle to its skin
		// Has to follow the step to the skin, since the mount is measured from there. `to` then
		// becomes the near end of the mount and the last bar stops at it.
		if (HasSprings(exhaust.model)) to = AddRubberMount(ctx, bars, to, knee);
	} else {
		// Under the engine the strap needs a second bend, so one more bar goes from the knee to
		// here.
		from = {-115, -35, z};
		to = StrapAnchor(exhaust, from, collector.back());
		bars.Bar(flat, knee, from, Z, width, thickness);
	}
	ctx.Sphere(steel, from, 0.36f * width); // covers the bend

	const Vec3 leg = to - from;
	// Turns the bar's flat face as near to z as the leg allows, like the bars above it. A leg
	// along z has no such direction, and X stands in.
	Vec3 side = glm::cross(leg, Z);
	if (glm::dot(side, side) < 1e-4f) side = X;
	bars.Bar(flat, from, to, Normalise(glm::cross(side, leg)), width, thickness);
}

// ------------------------------------------------------------------------------------------------ silencer

void Silencer(Ctx& ctx, const Layout& exhaust) {
	const Spec& spec = exhaust.spec;
	const Finish& finish = FinishOf(exhaust.model);
	const int caps = ctx.Mat(finish.caps), canister = ctx.Mat(finish.canister);
	const auto [start, along] = PointAt(exhaust.BodyPath(), spec.BodyLength());
	const auto at = [&, start = start, along = along](float mm) { return start + mm * along; };
	const float r = spec.stingerD / 2, R = spec.silD / 2, length = spec.silLen;

	// Reaches back at most 25 mm, or less on a short stinger, so that it doesn't run onto the cone
	// before it.
	ctx.Tube(caps, at(-std::min(spec.stingerLen, 25.f)), at(2), r + 1.6f, r + 0.1f, 28); // over the stinger
	ctx.Lathe(caps, start, along, {{0, r + 1.6f}, {3, R - 8}, {8, R - 0.5f}, {12, R + 0.6f}}, 40);
	// Both ends are hidden: with a length of 300 the canister goes from 10 to 290, the front cap
	// reaches 12 and the end cap starts at 290.
	ctx.Lathe(canister, at(10), along, {{0, R}, {length - 20, R}}, 48);
	const float end = length - 10;
	// The last two pairs share the distance 10, which Lathe draws as a flat ring from r + 4 to the
	// outlet's 9.5.
	ctx.Lathe(caps, at(end), along, {{0, R + 0.6f}, {4, R - 0.5f}, {9, R - 8}, {10, r + 4}, {10, 9.5f}}, 40);

	// Two directions across the silencer. Y is no help when the silencer runs nearly along it, so
	// X replaces it then.
	const Vec3 u = Normalise(glm::cross(along, std::abs(along.y) > 0.9f ? X : Y)), w = glm::cross(along, u);
	const int rivets = ctx.Mat(SpringSteel);
	// Eight rivets, 45° apart, in a row at each end.
	for (int i = 0; i < 8; ++i) {
		const float angle = Pi * float(i) / 4;
		const Vec3 out = (R + 0.3f) * (std::cos(angle) * u + std::sin(angle) * w);
		for (const float mm : {14.f, length - 14}) ctx.Sphere(rivets, at(mm) + out, 2.2f);
	}
	const int chrome = ctx.Mat(Chrome);
	ctx.Tube(chrome, at(end + 8), at(end + 30), 9.5f, 8, 24);
	// Closes the outlet 22 mm behind its mouth, which gives it a visible depth.
	ctx.CapAt(ctx.Mat(Dark), at(end + 8), along, 9.5f, 0, 24);

	if (exhaust.model != ExhaustModel::RacingHighEnd) return;
	const float clamp = 0.55f * length;
	// The metal band is 18 wide and the rubber under it 20, so 1 mm of rubber shows on each side.
	ctx.Lathe(chrome, at(clamp - 9), along, {{0, R + 0.3f}, {0.6f, R + 2.2f}, {17.4f, R + 2.2f}, {18, R + 0.3f}}, 48);
	ctx.Lathe(ctx.Mat(Rubber), at(clamp - 10), along, {{0, R + 0.1f}, {20, R + 0.1f}}, 48);
	ctx.RoundedBox(chrome, at(clamp) + (R + 9) * w, {16, 18, 14}, 2);
}

std::string NameOf(std::string_view what, ExhaustModel model) {
	// Names has an empty entry at 0 and is read with the model's own number, without the 1 that
	// FinishOf takes off: "Marmitta_Padella Box".
	return std::string(what) + "_" + std::string(Names[size_t(model)]);
}

} // namespace

Node& BuildBody(const Layout& exhaust, Node& parent) {
	Node& body = Node::Create(NameOf("Marmitta", exhaust.model), &parent);
	const Polyline collector = exhaust.Collector();
	Ctx ctx, bars;
	// IsSide is asked first; whatever is neither a side model nor the SiluroTouring becomes a
	// Padella.
	const auto build = IsSide(exhaust.model)                          ? Expansion
					   : exhaust.model == ExhaustModel::SiluroTouring ? Siluro
																	  : Padella;
	build(ctx, exhaust, collector);
	Flange(ctx, exhaust);
	if (exhaust.poseStrap) Strap(ctx, bars, exhaust, collector);
	ctx.Emit(body, "Corpo");
	// Without a strap `bars` is empty, and no node is made for it.
	if (exhaust.poseStrap) bars.Emit(body, "Staffa");
	return body;
}

Node* BuildSilencer(const Layout& exhaust, Node& parent) {
	if (!HasSilencer(exhaust.model)) return nullptr;
	Node& silencer = Node::Create(NameOf("Silenziatore", exhaust.model), &parent);
	Ctx ctx;
	Silencer(ctx, exhaust);
	ctx.Emit(silencer, "Silenziatore");
	return &silencer;
}

Node& BuildFull(const Layout& exhaust, Node& parent) {
	Node& full = Node::Create(NameOf("Scarico_" + std::to_string(int(exhaust.model)), exhaust.model), &parent);
	BuildBody(exhaust, full);
	// Returns null for a model without a silencer; the full node then has the body alone.
	BuildSilencer(exhaust, full);
	return full;
}

} // namespace Torvella::AllodolaSim::ArtisanalExhaust3DBuilder

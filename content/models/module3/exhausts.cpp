#include <ranges>

#include "tints.h"

/// The stock exhaust and two expansion chambers with their silencers, as they hang under the bench engine: the body
/// lies along the engine, its outlet towards the rear (−y).
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float PlateX = ExFaceX - ExGasketT - ExPlateT, Sheet = 1.5f;
constexpr int Steps = 44;          // round a body
constexpr float SelectorRoom = 50; // the thick stock body begins so far behind the gearbox's selector
constexpr Vec2 Pivot = EngineModule1Spec::SilentBlock;

/// From the flange down and backwards into the body, which begins at `frontY`.
std::vector<Vec3> Header(std::string_view variant) {
	const Vec2 tangents = CollTangents(variant);
	const float front = BodyFrontY(variant) - (variant == VarSiluro ? SelectorRoom : 0);
	const Vec3 a{PlateX, ExPortY(), 0}, d{ExBodyX, front, ExBodyZ};
	const Vec3 b = a - Vec3{std::min(tangents.x, a.x - d.x + 8), 0, 0}, c = d + Vec3{0, tangents.y, 0};
	std::vector<Vec3> path{a + Vec3{ExPlateT - 0.5f, 0, 0}};
	constexpr int Pieces = 28;
	for (int i = 0; i <= Pieces; ++i) {
		const float t = float(i) / Pieces, u = 1 - t;
		path.push_back(a * (u * u * u) + b * (3 * u * u * t) + c * (3 * u * t * t) + d * (t * t * t));
	}
	path.push_back(d - Vec3{0, 3, 0});
	return path;
}

/// Where a path is heading at one of its points.
Vec3 Way(const std::vector<Vec3>& path, size_t i) {
	return glm::normalize(path[std::min(i + 1, path.size() - 1)] - path[std::max<size_t>(i, 1) - 1]);
}

/// A pipe that may grow wider along its path. One can look into its beginning, as far as the light goes.
Solid Pipe(const std::vector<Vec3>& path, float radiusFrom, float radiusTo, float bore) {
	constexpr int Round = 20;
	const auto ring = [&](size_t i, float radius, float ahead = 0) {
		const Vec3 way = Way(path, i);
		const Vec3 side = glm::normalize(glm::cross(way, Engine::Forward)), other = glm::cross(way, side);
		std::vector<Vec3> points;
		for (const Vec2 at : OnCircle(Round, radius))
			points.push_back(path[i] + way * ahead + side * at.x + other * at.y);
		return points;
	};
	Rings rings{ring(3, bore / 2), ring(1, bore / 2), ring(0, bore / 2), ring(0, (bore / 2 + radiusFrom) / 2, -0.3f)};
	for (size_t i = 0; i < path.size(); ++i)
		rings.push_back(ring(i, Engine::Lerp(radiusFrom, radiusTo, float(i) / float(path.size() - 1))));
	return Skinned(rings);
}

/// Flange plate and pipe, welded into it.
Solid HeaderPipe(std::string_view variant, float diameterIn, float diameterOut) {
	using namespace EngineModule1Spec;
	const float half = ExhaustStudSpacing / 2;
	const Outline plate = ExhaustFlange().Grown(-0.6f).Rounded(6).Coarse(0.12f) -
						  Circle(8.8f, Vec2(0), 20).Copies({{half, 0}, {-half, 0}}) -
						  Circle(ExhaustOutletDia, Vec2(0), 20);
	const Solid pipe = Pipe(Header(variant), diameterIn / 2 + Sheet, diameterOut / 2 + Sheet, ExhaustOutletDia + 0.4f);
	const Solid weld = WeldRing(std::min(diameterIn / 2 + Sheet, 17.4f) + 0.6f, 0.6f, 4.5f, 14, 1)
						   .Turned(Along::Z, 90)
						   .Moved({PlateX, ExPortY(), 0});
	return Extrude(plate, PlateX, PlateX + ExPlateT, Along::X).Moved({0, ExPortY(), 0}).With(weld).With(pipe);
}

/// A body whose radius changes from point to point: lengths from its front and radii. Welds run round it where its
/// pieces meet.
struct Station {
	float at, radius;
	bool weld = false;
};
using Stations = std::vector<Station>;
Solid Body(float frontY, const Stations& stations, float outletDiameter) {
	Pen profile(0, frontY);
	for (const Station& s : stations) profile.To(s.radius, frontY - s.at);
	const float end = frontY - stations.back().at;
	profile.To(outletDiameter / 2, end).To(outletDiameter / 2, end + 25).To(0, end + 25);
	Solid body = Plain(Lathe(profile.Close(), Along::Y, 0, 360, Steps));
	for (const Station& s : stations)
		if (s.weld) body = body.With(WeldRing(s.radius, frontY - s.at, 7, int(8 + s.radius * 0.35f)));
	return body.Moved({ExBodyX, 0, ExBodyZ});
}

float DistanceTo(const std::vector<Vec3>& path, Vec3 point) {
	float least = 1e9f;
	for (size_t i = 1; i < path.size(); ++i) {
		const Vec3 way = path[i] - path[i - 1];
		const float along = std::clamp(glm::dot(point - path[i - 1], way) / glm::dot(way, way), 0.f, 1.f);
		least = std::min(least, glm::distance(point, path[i - 1] + way * along));
	}
	return least;
}

/// Along the strap's middle line, which lies in the plane y = 0; it runs out at both ends.
Solid PressedRib(const std::vector<Vec3>& line) {
	constexpr Vec2 Section[] = {
		{-7.5f, -0.1f}, {-3.6f, 0.8f}, {0, 1}, {3.6f, 0.8f}, {7.5f, -0.1f}}; // mm across, of its height
	constexpr float Height = 3.6f;
	Rings rings;
	for (size_t i = 0; i < line.size(); ++i) {
		const size_t fromEnd = std::min(i, line.size() - 1 - i);
		if (fromEnd > 2 && i % 3) continue;
		const float full = std::min(1.f, 0.1f + 0.5f * float(fromEnd));
		const Vec3 out{-Way(line, i).z, 0, Way(line, i).x};
		rings.emplace_back();
		for (const Vec2 at : Section)
			rings.back().push_back(line[i] + Engine::Up * (at.x * std::sqrt(full)) +
								   out * (StrapT / 2 + at.y * Height * full));
	}
	return Skinned(rings);
}

/// Flat steel with a pressed rib: from the pivot's bolt outside the cylinder's cowl, then in one bend inwards to the
/// header, clear of the kick start's lever and of the flange's nuts.
Solid Strap(std::string_view variant, float headerDiameter) {
	const std::vector<Vec3> header = Header(variant);
	const Vec3 foot = *std::find_if(header.begin(), header.end(), [](Vec3 at) { return at.x < -96; });
	// Seen from its edge it is drawn from the bolt (x = 0) to the header; z as in the engine.
	const Vec2 way = Vec2(foot) - Pivot;
	const float length = glm::length(way), heading = std::atan2(way.y, way.x) * Engine::RadToDeg;
	const float middle = StrapZ0() + StrapT / 2;
	std::vector<Vec3> line = Curve({{-StrapEyeR, 0, middle},
									{60, 0, middle},
									{length - 66, 0, middle},
									{length - 51, 0, middle - 1},
									{length - 36, 0, middle - 9},
									{length - 17, 0, middle - 30},
									{length - 5, 0, middle - 56},
									{length, 0, foot.z}},
								   3);
	Outline::Ring edge, back;
	for (size_t i = 0; i < line.size(); ++i) {
		const Vec2 at{line[i].x, line[i].z}, out = Vec2{-Way(line, i).z, Way(line, i).x} * (StrapT / 2);
		edge.push_back(at - out), back.push_back(at + out);
	}
	edge.insert(edge.end(), back.rbegin(), back.rend());
	const size_t ribFrom = size_t((StrapEyeR + 24) / 3);
	Solid strap = Extrude(Outline(edge), -StrapEyeR, StrapEyeR, Along::Y);
	strap = strap & Extrude((Circle(2 * StrapEyeR) + Slot({0, 0}, {length + 40, 0}, StrapW)).Rounded(0.5f, 14) -
								Circle(PivotBoltD + 0.5f),
							-50, 200, Along::Z);
	// A gusset stiffens it on the header.
	strap += Extrude(Outline({{length - 7, middle - 50}, {length + 18, foot.z}, {length - 3, foot.z}}), -1.5f, 1.5f);
	const Solid rib = PressedRib({line.begin() + std::ptrdiff_t(ribFrom), line.end() - 6});
	const auto placed = [&](const Solid& solid) { return solid.Turned(Along::Z, heading).Moved({Pivot, 0}); };
	strap = placed(strap.With(rib));
	// Welded all round: down both its faces to where they meet the header.
	const Vec3 down = glm::normalize(line.back() - line[line.size() - 5]), out{-down.z, 0, down.x};
	std::vector<Vec3> path, ups;
	const Engine::Quat turn = Engine::AngleAxis(heading, Engine::Forward);
	constexpr int Half = 12;
	for (int i = 0; i < 2 * Half; ++i) {
		const bool front = i < Half;
		const float share = float(front ? i : 2 * Half - 1 - i) / (Half - 1);
		const Vec3 side = out * (front ? 1.f : -1.f), across{0, (share * 2 - 1) * (StrapW / 2 - 0.3f), 0};
		Vec3 at = Vec3{Pivot, 0} + turn * (line.back() - down * 30.f + side * (StrapT / 2) + across);
		for (int step = 0; step < 60 && DistanceTo(header, at) > headerDiameter / 2; ++step) at += turn * down * 0.5f;
		path.push_back(at), ups.push_back(turn * glm::normalize(side - down));
	}
	return strap.With(Weld(5, path, ups, true));
}

/// Canister between two spun caps that are riveted on, and the band that holds it.
Solid Silencer(float startY, float diameter, float length, float stinger) {
	constexpr int Round = 40;
	const float r = diameter / 2 - 1.3f, end = startY - length; // caps, rivets and band stand out
	// From the pipe's mouth over the shoulder to the canister; heights count away from that.
	const auto cap = [&](float bore, float neck) {
		const float pipe = bore + Sheet, rim = r + 0.6f;
		return Spun({{bore, -20},
					 {bore, neck - 0.5f},
					 {bore + Sheet / 2, neck},
					 {pipe, neck - 0.5f},
					 {pipe, 2},
					 {pipe + 1.5f, 0},
					 {rim - 4, -4},
					 {rim - 1, -5.6f},
					 {rim, -8},
					 {rim, -19.5f},
					 {r - 0.5f, -20}},
					Round);
	};
	Solid fittings =
		cap(stinger / 2 + 0.2f, 18).Moved({0, startY, 0}).With(cap(8, 16).Mirrored(Along::Y).Moved({0, end, 0}));
	const Solid rivets = RivetHead(5.5f, 0.9f, 8).Turned(Along::Z, -90).Moved({r + 0.5f, 0, 0}).Around(8, Along::Y);
	fittings = fittings.With(rivets.Copies({{0, startY - 14, 0}, {0, end + 14, 0}}));
	const float middle = startY - 0.42f * length;
	const Outline lug =
		Hull({r + 7, 0}, 15, {r + 15, 0}, 14) + Rectangle(8, 15, {r + 3.5f, 0}) - Circle(6.5f, {r + 15, 0}, 20);
	fittings = fittings.With(Band(r - 0.2f, middle - 8, middle + 8, 1.5f, Round))
				   .With(Extrude(lug.Moved({0, middle}), -1.5f, 1.5f, Along::Z));
	const Solid canister = Spun({{r - 3, end + 19},
								 {r, end + 19.5f},
								 {r, end + 30},
								 {r, startY - 30},
								 {r, startY - 19.5f},
								 {r - 3, startY - 19}},
								Round);
	return canister.With(fittings.Of(PbrKind::SteelZinc)).Moved({ExBodyX, 0, ExBodyZ});
}

// The stock exhaust's body: two pressed halves, welded along their flanges. Lengths count from its front.

constexpr float SeamDeg = 52; // the flanges stand aslant, clear of the gearbox and of the ground
constexpr float SeamWidth = 9;
constexpr float Beads[] = {92, 110, 235, 360, 378}, BeadHalf = 6.5f, BeadDepth = 3.2f; // they hold the baffles inside
constexpr Vec2 Panels[] = {{126, 219}, {251, 344}}; // from, to: sunk so that the sheet does not drum
constexpr float PanelEdge = 7, PanelDepth = 3;
constexpr float NeckR = SilCollOd / 2 + 2.5f, TailR = SilTailOd / 2 + 2;

float ShellRadius(float at) {
	constexpr float R = SilBodyDia / 2;
	if (at < SilFrontCone) return Engine::Lerp(R, NeckR, std::pow(1 - at / SilFrontCone, 1.6f));
	return Engine::Lerp(R, TailR, std::pow(std::max(0.f, 1 - (SilBodyLen - at) / SilRearEnd), 2.6f));
}

/// How deep the press has pushed the sheet in, so many degrees away from the nearer flange.
float Relief(float at, float fromSeamDeg) {
	using Engine::SmoothStep;
	float depth = 0;
	for (const float bead : Beads)
		depth +=
			BeadDepth * SmoothStep(0, 1, 1 - std::abs(at - bead) / BeadHalf) * SmoothStep(0, 1, (fromSeamDeg - 8) / 18);
	for (const Vec2 panel : Panels)
		depth += PanelDepth * Engine::Clamp01(std::min(at - panel.x, panel.y - at) / PanelEdge) *
				 Engine::Clamp01((fromSeamDeg - 39) / 8);
	return depth;
}

/// Where the shell needs a ring of points.
std::vector<float> ShellStations() {
	std::vector<float> stations{0, 6, 14, 24, 35, 46, 57, 68, 78};
	for (const float bead : Beads)
		for (const float share : {-1.f, -0.5f, 0.f, 0.5f, 1.f}) stations.push_back(bead + share * BeadHalf);
	for (const Vec2 panel : Panels)
		for (const float in : {0.f, PanelEdge / 2, PanelEdge, 22.f, 38.f})
			stations.insert(stations.end(), {panel.x + in, panel.y - in});
	for (const float left : {68, 56, 44, 33, 23, 15, 8, 3, 0}) stations.push_back(SilBodyLen - left);
	std::ranges::sort(stations);
	return stations;
}

/// Its front at the origin.
Solid Shell() {
	constexpr float FromSeamDeg[] = {12, 21, 30, 39, 43, 47, 58, 69, 80};
	Rings rings;
	for (const float at : ShellStations()) {
		const float r = ShellRadius(at), tip = r + std::min(SeamWidth, 2 + 0.5f * std::min(at, SilBodyLen - at));
		// A quarter, from the flange's edge to the crown.
		std::vector<Vec2> half{{tip - 0.6f, 1.5f}, {r + 1.2f, 1.5f}, {r - 0.1f, 2.2f}};
		for (const float degrees : FromSeamDeg)
			half.push_back(Polar(r - Relief(at, degrees), degrees) + Vec2{0, 1 - degrees / 90});
		const std::vector<Vec2> quarter = half;
		half.push_back({0, r - Relief(at, 90)});
		for (const Vec2 point : quarter | std::views::reverse) half.push_back({-point.x, point.y});
		half.push_back({-tip, 0});
		rings.emplace_back();
		for (const float side : {1.f, -1.f})
			for (const Vec2 point : half) rings.back().push_back({side * point.x, -at, side * point.y});
	}
	return Skinned(rings).Turned(Along::Y, -SeamDeg);
}

/// The header is pushed into the shell's neck and clamped there.
Solid Neck() {
	constexpr float Length = 26, Y = 15, Ear = NeckR + 6.5f;
	const Solid sleeve =
		Band(SilCollOd / 2 - 0.2f, -2, Length, NeckR - SilCollOd / 2 - 0.6f, 20).With(WeldRing(NeckR, 0.5f, 6, 14, 1));
	const Solid ears = Block({-3, Y - 6, NeckR}, {3, Y + 6, Ear + 5.5f});
	const Solid bolt = Extrude(Hexagon(10, {Ear, Y}), 3, 7, Along::X)
						   .With(Extrude(Hexagon(10, {Ear, Y}), -8, -3, Along::X))
						   .With(Cylinder(6, -13, -7, Along::X, {Ear, Y}, 12));
	const Solid clamp = Band(NeckR - 1, Y - 6, Y + 6, 2.6f, 20).With(Plain(ears.With(bolt)));
	return sleeve.With(clamp.Turned(Along::Y, 205));
}

/// Bent away from the wheel, towards the ground.
Solid Tailpipe() {
	const std::vector<Vec3> path = Curve({{-11, -SilTailLen + 3, 0}, {-4, -17, 0}, {-0.5f, -6, 0}, {0, 4, 0}}, 6);
	return Pipe(path, SilTailOd / 2, SilTailOd / 2, SilTailId)
		.With(WeldRing(SilTailOd / 2 + 1, -0.5f, 5, 9, -1))
		.Moved({0, -SilBodyLen, 0});
}

/// The shell is rusty along its seam and at both ends, sooty at the outlet.
Vec3 StockTint(Vec3 at, Vec3 normal, PbrKind kind) {
	using Engine::InverseLerp;
	constexpr Vec3 Steel{0.68f, 0.66f, 0.64f}, Soot{0.4f, 0.39f, 0.38f};
	const float along = BodyFrontY(VarSiluro) - SelectorRoom - at.y;
	if (along < -30) return HeaderHeat(at, normal, kind);
	const Vec2 off{at.x - ExBodyX, at.z - ExBodyZ};
	const float fromSeam = std::abs(glm::dot(off, Polar(1, SeamDeg + 90)));
	const float wet = std::max(InverseLerp(22, 2, fromSeam), InverseLerp(55, 0, std::min(along, SilBodyLen - along)));
	const Vec3 shell = Rusted(Steel * (0.92f + 0.12f * Blotches(at, 60)), at, wet);
	return glm::mix(shell, Soot, InverseLerp(SilBodyLen + 8, SilBodyLen + SilTailLen, along));
}

constexpr float PromaEnd = PromaCone + PromaBellyLen + PromaCounter + PromaStingerLen;
constexpr float QuaEnd = QuaCone + QuaBellyLen + QuaCounter + QuaStingerLen;

} // namespace

static const Part Siluro("M3_Marmitta_Siluro",
						 {.kind = PbrKind::SteelZinc, .bevelMm = 0.4f, .toleranceMm = 0.06f, .stain = StockTint}, [] {
							 const Solid body = Shell().With(Neck()).With(Tailpipe());
							 return body.Moved({ExBodyX, BodyFrontY(VarSiluro) - SelectorRoom, ExBodyZ})
								 .With(HeaderPipe(VarSiluro, SilCollId, SilCollId))
								 .With(Strap(VarSiluro, SilCollId + 2 * Sheet));
						 });

static const Part Proma("M3_Marmitta_Proma",
						{.kind = PbrKind::IronMachined, .bevelMm = 0.4f, .toleranceMm = 0.02f, .stain = HeaderHeat},
						[] {
							const float front = BodyFrontY(VarProma), belly = PromaBelly / 2,
										in = PromaCollOut / 2 + Sheet, cone = PromaCone, flat = cone + PromaBellyLen;
							const Stations stations{{0, in, true},
													{cone / 2, in + 0.42f * (belly - in), true},
													{cone, belly, true},
													{flat, belly, true},
													{flat + PromaCounter, PromaStingerDia / 2 + Sheet, true},
													{PromaEnd, PromaStingerDia / 2 + Sheet}};
							return Body(front, stations, PromaStingerDia)
								.With(HeaderPipe(VarProma, PromaCollIn, PromaCollOut))
								.With(Strap(VarProma, PromaCollIn + 2 * Sheet));
						});

static const Part Quattrini(
	"M3_Marmitta_Quattrini", {.kind = PbrKind::SteelZinc, .bevelMm = 0.4f, .toleranceMm = 0.08f, .stain = HeaderHeat},
	[] {
		const float front = BodyFrontY(VarQuattrini), belly = QuaBelly / 2, in = QuaCollOut / 2 + Sheet, cone = QuaCone,
					flat = cone + QuaBellyLen;
		Stations stations;
		for (int i = 0; i <= 4; ++i)
			stations.push_back({cone * float(i) / 4, in * std::pow(belly / in, std::pow(float(i) / 4, 1.25f)), true});
		stations.push_back({flat, belly, true});
		for (int i = 1; i <= 3; ++i)
			stations.push_back(
				{flat + QuaCounter * float(i) / 3, belly + (QuaStingerDia / 2 + Sheet - belly) * float(i) / 3, true});
		stations.push_back({QuaEnd, QuaStingerDia / 2 + Sheet});
		return Body(front, stations, QuaStingerDia)
			.With(HeaderPipe(VarQuattrini, QuaCollIn, QuaCollOut))
			.With(Strap(VarQuattrini, QuaCollIn + 2 * Sheet));
	});

static const Part PromaSilencer("M3_Silenziatore_Proma", {PbrKind::IronMachined, 0.3f}, [] {
	return Silencer(BodyFrontY(VarProma) - PromaEnd, PromaSilDia, PromaSilLen, PromaStingerDia + 2 * Sheet);
});
static const Part QuattriniSilencer("M3_Silenziatore_Quattrini", {PbrKind::SteelBlack, 0.3f}, [] {
	return Silencer(BodyFrontY(VarQuattrini) - QuaEnd, QuaSilDia, QuaSilLen, QuaStingerDia + 2 * Sheet);
});

} // namespace Torvella::Models

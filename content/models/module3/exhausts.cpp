#include "places.h"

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

/// Flange plate and pipe, which may grow wider, welded into it.
Solid HeaderPipe(std::string_view variant, float diameterIn, float diameterOut, PbrKind kind) {
	const float half = EngineModule1Spec::ExhaustStudSpacing / 2;
	const Outline plate = ExhaustFlange().Grown(-0.6f).Rounded(6) - Circle(8.8f).Copies({{half, 0}, {-half, 0}}) -
						  Circle(EngineModule1Spec::ExhaustOutletDia);
	SweepOptions options;
	options.scale = [=](float along) { return 1 + (diameterOut / diameterIn - 1) * along; };
	const Solid pipe = Sweep(Washer(diameterIn + 2 * Sheet, EngineModule1Spec::ExhaustOutletDia + 0.1f, Vec2(0)),
							 Header(variant), options)
						   .Of(kind);
	const Solid weld = WeldRing(std::min(diameterIn / 2 + Sheet, 17.4f) + 0.6f, 0.6f, 4.5f, 20, 1)
						   .Turned(Along::Z, 90)
						   .Moved({PlateX, ExPortY(), 0});
	return Extrude(plate, PlateX, PlateX + ExPlateT, Along::X).Moved({0, ExPortY(), 0}).With(Plain(pipe)).With(weld);
}

/// A body whose radius changes from point to point: lengths from its front and radii. Welds run round it where its
/// pieces meet, and one along it.
struct Station {
	float at, radius;
	bool weld = false;
};
using Stations = std::vector<Station>;
Solid Body(float frontY, const Stations& stations, float outletDiameter, PbrKind weld = PbrKind::SteelBlack) {
	Pen profile(0, frontY);
	for (const Station& s : stations) profile.To(s.radius, frontY - s.at);
	const float end = frontY - stations.back().at;
	profile.To(outletDiameter / 2, end).To(outletDiameter / 2, end + 25).To(0, end + 25);
	Solid body = Plain(Lathe(profile.Close(), Along::Y, 0, 360, Steps));
	for (const Station& s : stations)
		if (s.weld) body = body.With(WeldRing(s.radius, frontY - s.at, 5.5f, int(s.radius * 0.75f)).Of(weld));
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
	const auto strip = [&](float from, float to, size_t first, size_t last) {
		Outline::Ring ring, back;
		for (size_t i = first; i < last; ++i) {
			const Vec3 along =
				glm::normalize(line[std::min(i + 1, line.size() - 1)] - line[std::max<size_t>(i, 1) - 1]);
			const Vec2 at{line[i].x, line[i].z}, out{-along.z, along.x};
			ring.push_back(at + out * from), back.push_back(at + out * to);
		}
		ring.insert(ring.end(), back.rbegin(), back.rend());
		return Outline(ring);
	};
	const size_t ribFrom = size_t((StrapEyeR + 24) / 3);
	Solid strap = Extrude(strip(-StrapT / 2, StrapT / 2, 0, line.size()), -StrapEyeR, StrapEyeR, Along::Y);
	strap = strap & Extrude((Circle(2 * StrapEyeR) + Slot({0, 0}, {length + 40, 0}, StrapW)).Rounded(0.5f, 14) -
								Circle(PivotBoltD + 0.5f),
							-50, 200, Along::Z);
	// A gusset stiffens it on the header.
	strap += Extrude(Outline({{length - 7, middle - 50}, {length + 18, foot.z}, {length - 3, foot.z}}), -1.5f, 1.5f);
	const Solid rib =
		Extrude(strip(StrapT / 2 - 0.5f, StrapT / 2 + 1.3f, ribFrom, line.size() - 8), -3.5f, 3.5f, Along::Y);
	const auto placed = [&](const Solid& solid) { return solid.Turned(Along::Z, heading).Moved({Pivot, 0}); };
	strap = (placed(strap) - Wire(headerDiameter - 0.6f, header)).With(placed(rib));
	// Welded all round: down both its faces to where they meet the header.
	const Vec3 down = glm::normalize(line.back() - line[line.size() - 5]), out{-down.z, 0, down.x};
	std::vector<Vec3> path, ups;
	const Engine::Quat turn = Engine::AngleAxis(heading, Engine::Forward);
	constexpr int Half = 20;
	for (int i = 0; i < 2 * Half; ++i) {
		const bool front = i < Half;
		const float share = float(front ? i : 2 * Half - 1 - i) / (Half - 1);
		const Vec3 side = out * (front ? 1.f : -1.f), across{0, (share * 2 - 1) * (StrapW / 2 - 0.3f), 0};
		Vec3 at = Vec3{Pivot, 0} + turn * (line.back() - down * 30.f + side * (StrapT / 2) + across);
		for (int step = 0; step < 60 && DistanceTo(header, at) > headerDiameter / 2; ++step) at += turn * down * 0.5f;
		path.push_back(at), ups.push_back(turn * glm::normalize(side - down));
	}
	return Plain(strap.With(Weld(4, path, ups, true))).Of(PbrKind::SteelBlack);
}

/// Canister with riveted caps behind the body's end, and the band that holds it.
Solid Silencer(float startY, float diameter, float length, float stinger) {
	const float r = diameter / 2 - 0.9f, end = startY - length; // rivets and band stand out
	const Outline shell = Pen(stinger / 2 + 0.2f, startY + 18)
							  .To(stinger / 2 + Sheet, startY + 18)
							  .To(stinger / 2 + Sheet, startY)
							  .To(r - 7, startY - 3)
							  .ArcTo({r, startY - 10}, 1.5f)
							  .To(r, end + 10)
							  .ArcTo({r - 7, end + 3}, 1.5f)
							  .To(11, end)
							  .To(9.5f, end - 14)
							  .To(8, end - 14)
							  .To(8, end + 20)
							  .To(stinger / 2 + 0.2f, startY - 5)
							  .Close();
	Solid canister = Plain(Lathe(shell, Along::Y, 0, 360, 48)).Of(PbrKind::IronMachined);
	for (const float y : {startY - 14, end + 14}) {
		canister = canister.With(
			Plain(Lathe(Rectangle(1, 10, {r, y}).Rounded(0.4f), Along::Y, 0, 360, 48)).Of(PbrKind::Nickel));
		const Solid rivet = Lathe(Pen(0, -0.2f).To(3, -0.2f).To(2.2f, 0.7f).To(0, 1).Close(), Along::Y, 0, 360, 12);
		canister = canister.With(
			rivet.Turned(Along::Z, -90).Moved({r - 0.1f, y, 0}).Around(12, Along::Y).Of(PbrKind::SteelPolished));
	}
	// The sheet's folded seam; a band with its lug towards the frame.
	const Solid seam =
		Block({-3, end + 20, -r - 0.5f}, {3, startY - 20, 2 - r}).Turned(Along::Y, 40).Of(PbrKind::IronMachined);
	const float middle = startY - 0.42f * length;
	const Solid band = Lathe(Rectangle(1.5f, 16, {r + 0.1f, middle}).Rounded(0.4f), Along::Y, 0, 360, 48);
	const Outline lug = Hull({r, 0}, 16, {r + 13, 0}, 14) - Circle(6.5f, {r + 13, 0});
	const Solid ear =
		Extrude(lug.Moved({0, middle}), -1.5f, 1.5f, Along::Z) - Cylinder(2 * r - 2, middle - 12, middle + 12);
	return canister.With(Plain(seam)).With(Plain(band.With(ear)).Of(PbrKind::SteelZinc)).Moved({ExBodyX, 0, ExBodyZ});
}

constexpr float PromaEnd = PromaCone + PromaBellyLen + PromaCounter + PromaStingerLen;
constexpr float QuaEnd = QuaCone + QuaBellyLen + QuaCounter + QuaStingerLen;

} // namespace

static const Part Siluro("M3_Marmitta_Siluro", {PbrKind::SteelBlack, 0.4f, 0.06f}, [] {
	const float front = BodyFrontY(VarSiluro) - SelectorRoom, r = SilBodyDia / 2,
				cylinderEnd = SilFrontCone + SilCylLen;
	// Its ends are domes.
	constexpr int Pieces = 12;
	const auto dome = [&](int piece, float end) {
		return end + (r - end) * std::sin(90 * Engine::DegToRad * float(piece) / Pieces);
	};
	const auto along = [](int piece) { return 1 - std::cos(90 * Engine::DegToRad * float(piece) / Pieces); };
	Stations stations;
	for (int i = 0; i <= Pieces; ++i) stations.push_back({SilFrontCone * along(i), dome(i, SilCollOd / 2 + 1), i == 0});
	for (int i = Pieces; i >= 0; --i) stations.push_back({SilBodyLen - SilRearEnd * along(i), dome(i, SilTailOd / 2)});
	// Its ends are pressed shells, folded over the drum.
	Solid folds;
	for (const float at : {SilFrontCone + 6, cylinderEnd - 6})
		folds = folds.With(Lathe(Rectangle(3, 7, {r - 0.3f, front - at}).Rounded(1), Along::Y, 0, 360, 40));
	const float tail = front - SilBodyLen;
	Solid shine = Lathe(Rectangle(1.6f, 22, {r + 0.5f, front - 224}).Rounded(0.6f), Along::Y, 0, 360, 48)
					  .With(Extrude(Washer(SilTailOd, SilTailId), tail - SilTailLen, tail + 5));
	return Body(front, stations, SilTailId)
		.With(Plain(folds).Moved({ExBodyX, 0, ExBodyZ}))
		.With(Plain(shine).Moved({ExBodyX, 0, ExBodyZ}).Of(PbrKind::Nickel))
		.With(HeaderPipe(VarSiluro, SilCollId, SilCollId, PbrKind::Nickel))
		.With(Strap(VarSiluro, SilCollId + 2 * Sheet));
});

static const Part Proma("M3_Marmitta_Proma", {PbrKind::SteelBlack, 0.4f}, [] {
	const float front = BodyFrontY(VarProma), belly = PromaBelly / 2, in = PromaCollOut / 2 + Sheet, cone = PromaCone,
				flat = cone + PromaBellyLen;
	const Stations stations{{0, in, true},
							{cone / 2, in + 0.42f * (belly - in), true},
							{cone, belly, true},
							{flat, belly, true},
							{flat + PromaCounter, PromaStingerDia / 2 + Sheet, true},
							{PromaEnd, PromaStingerDia / 2 + Sheet}};
	return Body(front, stations, PromaStingerDia)
		.With(HeaderPipe(VarProma, PromaCollIn, PromaCollOut, PbrKind::SteelBlack))
		.With(Strap(VarProma, PromaCollIn + 2 * Sheet));
});

static const Part Quattrini("M3_Marmitta_Quattrini", {PbrKind::SteelPolished, 0.4f, 0.08f}, [] {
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
	return Body(front, stations, QuaStingerDia, PbrKind::IronMachined)
		.With(HeaderPipe(VarQuattrini, QuaCollIn, QuaCollOut, PbrKind::SteelPolished))
		.With(Strap(VarQuattrini, QuaCollIn + 2 * Sheet));
});

static const Part PromaSilencer("M3_Silenziatore_Proma", {PbrKind::AluMachined, 0.3f}, [] {
	return Silencer(BodyFrontY(VarProma) - PromaEnd, PromaSilDia, PromaSilLen, PromaStingerDia + 2 * Sheet);
});
static const Part QuattriniSilencer("M3_Silenziatore_Quattrini", {PbrKind::AluMachined, 0.3f}, [] {
	return Silencer(BodyFrontY(VarQuattrini) - QuaEnd, QuaSilDia, QuaSilLen, QuaStingerDia + 2 * Sheet);
});

} // namespace Torvella::Models

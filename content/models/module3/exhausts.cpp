#include "places.h"

/// The stock exhaust and two expansion chambers with their silencers, as they hang under the bench engine: the body
/// lies along the engine, its outlet towards the rear (−y).
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float PlateX = ExFaceX - ExGasketT - ExPlateT, Sheet = 1.5f;
constexpr int Steps = 36;          // round a body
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

/// Flange plate and pipe, which may grow wider.
Solid HeaderPipe(std::string_view variant, float diameterIn, float diameterOut, PbrKind kind) {
	const float half = EngineModule1Spec::ExhaustStudSpacing / 2;
	const Outline plate = Rectangle(70, 34).Rounded(8) - Circle(8.8f).Copies({{half, 0}, {-half, 0}}) -
						  Circle(EngineModule1Spec::ExhaustOutletDia);
	SweepOptions options;
	options.scale = [=](float along) { return 1 + (diameterOut / diameterIn - 1) * along; };
	const Solid pipe = Sweep(Washer(diameterIn + 2 * Sheet, EngineModule1Spec::ExhaustOutletDia + 0.1f, Vec2(0)),
							 Header(variant), options)
						   .Of(kind);
	const Solid weld = WeldRing(std::min(diameterIn / 2 + Sheet, 17.4f), 0, 2.4f, 26)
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
float RadiusAt(const Stations& stations, float at) {
	size_t i = 1;
	while (i + 1 < stations.size() && stations[i].at < at) ++i;
	const Station &a = stations[i - 1], &b = stations[i];
	return a.radius + (b.radius - a.radius) * (at - a.at) / (b.at - a.at);
}
Solid Body(float frontY, const Stations& stations, float outletDiameter) {
	Pen profile(0, frontY);
	for (const Station& s : stations) profile.To(s.radius, frontY - s.at);
	const float end = frontY - stations.back().at;
	profile.To(outletDiameter / 2, end).To(outletDiameter / 2, end + 25).To(0, end + 25);
	Solid body = Plain(Lathe(profile.Close(), Along::Y, 0, 360, Steps));
	for (const Station& s : stations)
		if (s.weld) body = body.With(WeldRing(s.radius, frontY - s.at, 3.6f, int(s.radius * 0.5f)));
	// The sheet's own seam, on the side that is turned away from the engine.
	std::vector<Vec3> seam;
	const float last = stations[stations.size() - 2].at;
	for (float at = 4; at < last - 2; at += 7) {
		const Vec2 side = Polar(RadiusAt(stations, at) - 0.4f, 215);
		seam.push_back({side.x, frontY - at, side.y});
	}
	return body.With(Weld(2.6f, seam, false)).Moved({ExBodyX, 0, ExBodyZ});
}

/// Flat steel with a pressed rib, from the pivot's bolt past the cowl, then inwards to a saddle that lies round the
/// body, so far behind its front and at this angle from the engine's side.
Solid Strap(float frontY, const Stations& stations, float at, float degrees) {
	const float radius = RadiusAt(stations, at), y = frontY - at;
	const Vec2 out = Polar(radius - 1, degrees);
	const Vec3 end{ExBodyX + out.x, y, ExBodyZ + out.y};
	const Vec2 knee{-95, 140}, corner{-115, std::max(end.y + 45, -35.f)};
	const Outline flat =
		(Slot(Pivot, knee, StrapW) + Slot(knee, corner, StrapW) + Circle(2 * StrapEyeR, Pivot)).Rounded(2, 12) -
		Circle(PivotBoltD + 0.5f, Pivot);
	const Vec2 begin = Pivot + 22.f * glm::normalize(knee - Pivot);
	const Outline rib = (Slot(begin, knee, 7) + Slot(knee, corner + Vec2{0, 4}, 7)).Rounded(0, 6);
	const float top = StrapZ0() + StrapT;
	SweepOptions options;
	const Vec3 start{corner, StrapZ0() + StrapT / 2};
	options.side = glm::cross(glm::normalize(glm::cross(end - start, Engine::Forward)), glm::normalize(end - start));
	const Solid strap = Extrude(flat, StrapZ0(), top, Along::Z)
							.With(Extrude(rib, top - 0.5f, top + 1.4f, Along::Z, 30))
							.With(Sweep(Rectangle(StrapT, StrapW - 1).Rounded(0.5f), {start, end}, options));
	// The saddle and the welds along its edges.
	constexpr float Half = StrapW / 2 + 5, Angle = 38, SaddleT = 2;
	const auto on = [&](float along) { return RadiusAt(stations, at + along); };
	const Outline sheet({{on(-Half) - 0.5f, y + Half},
						 {on(-Half) + SaddleT, y + Half},
						 {on(Half) + SaddleT, y - Half},
						 {on(Half) - 0.5f, y - Half}});
	Solid saddle = Lathe(sheet, Along::Y, degrees - Angle, degrees + Angle, 14);
	for (const float along : {-Half, Half}) {
		std::vector<Vec3> edge;
		for (float turn = -Angle; turn <= Angle; turn += 3) {
			const Vec2 place = Polar(on(along) + 0.4f, degrees + turn);
			edge.push_back({place.x, y - along, place.y});
		}
		saddle = saddle.With(Weld(3.4f, edge, false));
	}
	return Plain(strap.With(saddle.Moved({ExBodyX, 0, ExBodyZ}))).Of(PbrKind::SteelBlack);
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
	Solid canister = Plain(Lathe(shell, Along::Y, 0, 360, 56)).Of(PbrKind::AluMachined);
	for (const float y : {startY - 14, end + 14}) {
		canister = canister.With(
			Plain(Lathe(Rectangle(1, 10, {r, y}).Rounded(0.4f), Along::Y, 0, 360, 56)).Of(PbrKind::Nickel));
		const Solid rivet = Lathe(Pen(0, -0.2f).To(2.6f, -0.2f).ArcTo({0, 1}, 0.5f).Close(), Along::Y, 0, 360, 16);
		canister = canister.With(
			rivet.Turned(Along::Z, -90).Moved({r - 0.1f, y, 0}).Around(8, Along::Y).Of(PbrKind::SteelPolished));
	}
	// The sheet's folded seam; a band with its lug towards the frame.
	const Solid seam =
		Block({-3, end + 20, -r - 0.5f}, {3, startY - 20, 2 - r}).Turned(Along::Y, 40).Of(PbrKind::AluMachined);
	const float middle = startY - 0.42f * length;
	const Solid band = Lathe(Rectangle(1.5f, 16, {r + 0.1f, middle}).Rounded(0.4f), Along::Y, 0, 360, 56);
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
	const Stations stations{{0, SilCollOd / 2 + 1, true},
							{SilFrontCone * 0.45f, r * 0.76f},
							{SilFrontCone * 0.8f, r * 0.96f},
							{SilFrontCone, r},
							{cylinderEnd, r},
							{cylinderEnd + 0.5f * SilRearEnd, r * 0.87f},
							{cylinderEnd + 0.85f * SilRearEnd, r * 0.52f},
							{SilBodyLen, SilTailOd / 2}};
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
		.With(Strap(front, stations, 110, 77));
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
		.With(Strap(front, stations, 150, 74));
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
	return Body(front, stations, QuaStingerDia)
		.With(HeaderPipe(VarQuattrini, QuaCollIn, QuaCollOut, PbrKind::SteelPolished))
		.With(Strap(front, stations, 120, 74));
});

static const Part PromaSilencer("M3_Silenziatore_Proma", {PbrKind::AluMachined, 0.3f}, [] {
	return Silencer(BodyFrontY(VarProma) - PromaEnd, PromaSilDia, PromaSilLen, PromaStingerDia + 2 * Sheet);
});
static const Part QuattriniSilencer("M3_Silenziatore_Quattrini", {PbrKind::AluMachined, 0.3f}, [] {
	return Silencer(BodyFrontY(VarQuattrini) - QuaEnd, QuaSilDia, QuaSilLen, QuaStingerDia + 2 * Sheet);
});

} // namespace Torvella::Models

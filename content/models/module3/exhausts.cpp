#include "places.h"

/// The stock exhaust and two expansion chambers with their silencers, as they hang under the bench engine: the body
/// lies along the engine, its outlet towards the rear (−y).
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float PlateX = ExFaceX - ExGasketT - ExPlateT, Sheet = 1.5f;
constexpr int Steps = 32;          // round a body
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
	const Solid weld =
		Lathe(Circle(2, {diameterIn / 2 + Sheet - 0.6f, 0}, 8)).Turned(Along::Z, 90).Moved({PlateX, ExPortY(), 0});
	return Extrude(plate, PlateX, PlateX + ExPlateT, Along::X).Moved({0, ExPortY(), 0}).With(pipe).With(weld);
}

/// A body whose radius changes from point to point: lengths from its front and radii. A bead runs round every weld.
struct Station {
	float at, radius;
};
Solid Body(float frontY, const std::vector<Station>& stations, float outletDiameter, bool welds) {
	Pen profile(0, frontY);
	for (const Station& s : stations) profile.To(s.radius, frontY - s.at);
	const float end = frontY - stations.back().at;
	profile.To(outletDiameter / 2, end).To(outletDiameter / 2, end + 25).To(0, end + 25);
	Solid body = Lathe(profile.Close(), Along::Y, 0, 360, Steps);
	for (size_t i = 1; welds && i + 1 < stations.size(); ++i)
		body =
			body.With(Lathe(Circle(2.6f, {stations[i].radius, frontY - stations[i].at}, 5), Along::Y, 0, 360, Steps));
	return body.Moved({ExBodyX, 0, ExBodyZ});
}

/// Flat steel from the pivot's bolt past the cowl, then inwards to a place on the body.
Solid Strap(Vec3 end) {
	const Vec2 knee{-95, 140}, corner{-115, std::max(end.y + 45, -35.f)};
	const Outline flat =
		(Slot(Pivot, knee, StrapW) + Slot(knee, corner, StrapW) + Circle(2 * StrapEyeR, Pivot)).Rounded(2, 12) -
		Circle(PivotBoltD + 0.5f, Pivot);
	SweepOptions options;
	const Vec3 start{corner, StrapZ0() + StrapT / 2};
	options.side = glm::cross(glm::normalize(glm::cross(end - start, Engine::Forward)), glm::normalize(end - start));
	return Extrude(flat, StrapZ0(), StrapZ0() + StrapT, Along::Z)
		.With(Sweep(Rectangle(StrapT, StrapW - 1).Rounded(0.5f), {start, end}, options));
}

/// Canister with riveted caps behind the body's end.
Solid Silencer(float startY, float diameter, float length, float stinger) {
	const float r = diameter / 2 - 0.7f, end = startY - length; // the rivets stand out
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
	Solid canister = Lathe(shell).Of(PbrKind::AluMachined);
	for (const float y : {startY - 14, end + 14}) {
		canister = canister.With(Lathe(Rectangle(1, 9, {r, y}).Rounded(0.4f)).Of(PbrKind::AluMachined));
		for (const Vec2 at : OnCircle(8, r - 1.3f))
			canister = canister.With(Lathe(Pen(0, -2).ArcAbout({0, 0}, 180).Close(), Along::Y, 0, 360, 8)
										 .Moved({at.x, y, at.y})
										 .Of(PbrKind::SteelPolished));
	}
	return canister.Moved({ExBodyX, 0, ExBodyZ});
}

constexpr float PromaEnd = PromaCone + PromaBellyLen + PromaCounter + PromaStingerLen;
constexpr float QuaEnd = QuaCone + QuaBellyLen + QuaCounter + QuaStingerLen;

} // namespace

static const Part Siluro("M3_Marmitta_Siluro", {PbrKind::SteelBlack, 0.4f}, [] {
	const float front = BodyFrontY(VarSiluro) - SelectorRoom, r = SilBodyDia / 2,
				cylinderEnd = SilFrontCone + SilCylLen;
	const Solid body = Body(front,
							{{0, SilCollOd / 2 + 1},
							 {SilFrontCone * 0.45f, r * 0.76f},
							 {SilFrontCone * 0.8f, r * 0.96f},
							 {SilFrontCone, r},
							 {cylinderEnd, r},
							 {cylinderEnd + 0.5f * SilRearEnd, r * 0.87f},
							 {cylinderEnd + 0.85f * SilRearEnd, r * 0.52f},
							 {SilBodyLen, SilTailOd / 2}},
							SilTailId, false);
	const float tail = front - SilBodyLen;
	Solid shine = Lathe(Rectangle(1.6f, 22, {r + 0.5f, front - 224}).Rounded(0.6f))
					  .With(Extrude(Washer(SilTailOd, SilTailId), tail - SilTailLen, tail + 5));
	return body.With(shine.Moved({ExBodyX, 0, ExBodyZ}).Of(PbrKind::Nickel))
		.With(HeaderPipe(VarSiluro, SilCollId, SilCollId, PbrKind::Nickel))
		.With(Strap({ExBodyX + 10, front - 100, ExBodyZ + r - 3}));
});

static const Part Proma("M3_Marmitta_Proma", {PbrKind::SteelBlack, 0.4f}, [] {
	const float front = BodyFrontY(VarProma), belly = PromaBelly / 2, in = PromaCollOut / 2 + Sheet, cone = PromaCone,
				flat = cone + PromaBellyLen;
	const Solid body = Body(front,
							{{0, in},
							 {cone / 2, in + 0.42f * (belly - in)},
							 {cone, belly},
							 {flat, belly},
							 {flat + PromaCounter, PromaStingerDia / 2 + Sheet},
							 {PromaEnd, PromaStingerDia / 2 + Sheet}},
							PromaStingerDia, true);
	return body.With(HeaderPipe(VarProma, PromaCollIn, PromaCollOut, PbrKind::SteelBlack))
		.With(Strap({ExBodyX + 8, front - 150, ExBodyZ + 29}));
});

static const Part Quattrini("M3_Marmitta_Quattrini", {PbrKind::SteelPolished, 0.4f}, [] {
	const float front = BodyFrontY(VarQuattrini), belly = QuaBelly / 2, in = QuaCollOut / 2 + Sheet, cone = QuaCone,
				flat = cone + QuaBellyLen;
	std::vector<Station> stations;
	for (int i = 0; i <= 5; ++i)
		stations.push_back({cone * float(i) / 5, in * std::pow(belly / in, std::pow(float(i) / 5, 1.25f))});
	stations.push_back({flat, belly});
	for (int i = 1; i <= 3; ++i)
		stations.push_back(
			{flat + QuaCounter * float(i) / 3, belly + (QuaStingerDia / 2 + Sheet - belly) * float(i) / 3});
	stations.push_back({QuaEnd, QuaStingerDia / 2 + Sheet});
	return Body(front, stations, QuaStingerDia, true)
		.With(HeaderPipe(VarQuattrini, QuaCollIn, QuaCollOut, PbrKind::SteelPolished))
		.With(Strap({ExBodyX + 8, front - 120, ExBodyZ + 30}));
});

static const Part PromaSilencer("M3_Silenziatore_Proma", {PbrKind::AluMachined, 0.3f}, [] {
	return Silencer(BodyFrontY(VarProma) - PromaEnd, PromaSilDia, PromaSilLen, PromaStingerDia + 2 * Sheet);
});
static const Part QuattriniSilencer("M3_Silenziatore_Quattrini", {PbrKind::AluMachined, 0.3f}, [] {
	return Silencer(BodyFrontY(VarQuattrini) - QuaEnd, QuaSilDia, QuaSilLen, QuaStingerDia + 2 * Sheet);
});

} // namespace Torvella::Models

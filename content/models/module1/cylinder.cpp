#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module3.h"
#include "fittings.h"
#include "joints.h"
#include "part.h"
#include "patina.h"
#include "signs.h"

namespace Torvella::Models {

using namespace EngineModule1Spec;

namespace {

constexpr int Fins = 9;
constexpr float FinT = 2.6f, FirstFinY = 79, LastFinY = 146;
constexpr float SpigotDia = 60.6f, SpigotY = 50; // reaches into the crankcase's mouth

const std::vector<Vec2> StudPlaces(Studs.begin(), Studs.end());

/// Barrel and the bulges of the three transfers.
Outline Barrel() { return (Circle(70) + TransferFeeds().Grown(4.5f)).Rounded(2, 6).Coarse(0.08f); }

Solid Body() {
	Solid body = Extrude(CylinderFoot(), CylBaseY(), CylBaseY() + 8);
	body += Extrude(Barrel(), CylBaseY() + 1, TransferTopY() + 6);
	body += Cylinder(70, TransferTopY(), CylTopY() - 1);
	body += Cylinder(SpigotDia, SpigotY, CylBaseY() + 2);
	// Under the head: a thicker plate that carries the studs' pressure.
	return body +
		   Extrude((Circle(80) + Circle(18).Copies(StudPlaces)).Rounded(0, 8).Coarse(0.08f), CylTopY() - 5, CylTopY());
}

/// Hands and benches have rubbed the black off a fin's rim: a bright band round it, which its normals make round.
Solid WornRim(const Outline& fin, float y) {
	constexpr float Proud = 0.15f, Narrower = 0.2f, InnerReach = 43; // mm; edges nearer to the axis are out of reach
	Solid rim = Extrude(fin.Grown(Proud, true), y + Narrower, y + FinT - Narrower);
	std::erase_if(rim.faces, [&](const Solid::Face& face) {
		const Vec3 at(rim.points[face.points[0]]), normal = face.normals[0];
		return at.x * normal.x + at.z * normal.z < InnerReach;
	});
	for (Solid::Face& face : rim.faces)
		for (size_t k = 0; k < 3; ++k) {
			const Vec3 at(rim.points[face.points[k]]);
			face.normals[k] = glm::normalize(face.normals[k] + Engine::Up * (at.y > y + FinT / 2 ? 0.9f : -0.3f));
			face.shade[k] = Engine::Lerp(0.7f, 1.f, Clouds(at, 16));
		}
	return Seamless(rim).Of(PbrKind::IronMachined);
}

/// Plates that stick in the barrel, widest where it is hottest; what would stand in its ducts is left out.
Solid CoolingFins() {
	constexpr float Smaller[Fins] = {6, 3.5f, 1.5f, 0, 0, 0, 0, 0.5f, 2.5f};
	const Outline largest = Rectangle(106, 102).Rounded(26);
	const Outline holes = Circle(8, Vec2(0), 10).Copies(StudPlaces);
	const float neckY = EngineModule3Spec::ExPortY() + 2;
	Solid fins;
	for (int i = 0; i < Fins; ++i) {
		const float y = FirstFinY + (LastFinY - FirstFinY) * float(i) / (Fins - 1);
		Outline room = y < TransferTopY() + 3 ? Barrel().Grown(-3).Coarse(2) : Circle(66, Vec2(0), 10);
		if (std::abs(y + FinT / 2 - neckY) < 19) room = room + Rectangle(60, 36, {-50, 0});
		if (std::abs(y + FinT / 2 - neckY + 2) < 22) room = room + Rectangle(20, 120, {-55, 0}); // behind the flange
		const Outline plate = largest.Grown(-Smaller[i]).Coarse(0.15f);
		fins = fins.With(Extrude(plate - room - holes, y, y + FinT)).With(WornRim(plate - room, y));
	}
	return fins;
}

/// Soot in the exhaust port, and the band that the rings have never wiped at the top of the bore.
Vec3 Soot(Vec3 at, Vec3, PbrKind kind) {
	constexpr Vec3 Burnt{0.62f, 0.52f, 0.42f};
	const float fromPort = glm::length(Vec2{at.z, at.y - EngineModule3Spec::ExPortY()});
	if (at.x < -27 && fromPort < ExhaustOutletDia / 2 + 3 && kind == PbrKind::CastIron) return Burnt;
	return kind == PbrKind::BoreHoned && at.y > CylTopY() - 1 ? glm::mix(Burnt, Vec3(1), 0.6f) : Vec3(1);
}

/// Neck and flange of the exhaust.
Solid Outlet() {
	const float y = EngineModule3Spec::ExPortY(), face = EngineModule3Spec::ExFaceX;
	const Outline flange = ExhaustFlange().Moved({0, y});
	return Extrude(flange, face, face + 14, Along::X) +
		   Extrude(Hull({-8, y + 2}, 36, {8, y + 2}, 36), face + 8, -20, Along::X);
}

/// From a window in the bore outwards and down to the foot.
Solid Transfer(Vec3 way, float width) {
	const float thick = TransferTopY() - PortBottomY(), middle = (TransferTopY() + PortBottomY()) / 2;
	std::vector<Vec3> path{way * 20.f + Vec3{0, middle, 0}, way * 27.f + Vec3{0, middle, 0}};
	for (int i = 0; i <= 4; ++i) {
		const float turn = 90.f * float(i) / 4 * Engine::DegToRad;
		path.push_back(way * (28 + 4 * std::sin(turn)) + Vec3{0, middle - 9 * (1 - std::cos(turn)), 0});
	}
	path.push_back(way * 32.f + Vec3{0, CylBaseY() - 3, 0});
	SweepOptions options;
	options.side = glm::cross(Engine::Up, way);
	options.scale = [](float along) { return 1 - 0.3f * Engine::Clamp01(4 * (along - 0.16f)); };
	return Sweep(Rectangle(width, thick).Rounded(2).Coarse(0.15f), path, options);
}

} // namespace

static const Part
	CylinderPart("M1_Cilindro", {.kind = PbrKind::CastIron, .bevelMm = 0.4f, .toleranceMm = 0.03f, .stain = Soot}, [] {
		const float exhaustY = EngineModule3Spec::ExPortY(), face = EngineModule3Spec::ExFaceX;
		Solid cylinder = Body() + Outlet();

		const Outline bore = Pen(0, SpigotY - 5)
								 .To(Bore / 2 + 6, SpigotY - 5)
								 .To(Bore / 2, SpigotY + 2)
								 .To(Bore / 2, CylTopY() - 0.5f)
								 .To(Bore / 2 + 2, CylTopY() + 1.5f)
								 .To(0, CylTopY() + 1.5f)
								 .Close();
		cylinder -= Lathe(bore, Along::Y, 0, 360, 48).Of(PbrKind::BoreHoned);
		cylinder -= Extrude(Circle(7.8f, Vec2(0), 16).Copies(StudPlaces), 0, 200);

		// The exhaust port is wide and flat in the bore, round where the pipe begins.
		const float height = ExhaustTopY() - PortBottomY();
		const Outline port = Rectangle(ExhaustWidth, height, {0, PortBottomY() + height / 2}).Rounded(5);
		cylinder -= Loft(port, Circle(ExhaustOutletDia, {0, exhaustY}), -22, face - 0.5f, Along::X);
		cylinder -= Transfer({0, 0, 1}, 25);
		cylinder -= Transfer({0, 0, -1}, 25);
		cylinder -= Transfer({1, 0, 0}, 15);
		const float stud = ExhaustStudSpacing / 2;
		for (const float side : {stud, -stud})
			cylinder -= Cylinder(7.9f, face - 1, face + EngineModule3Spec::ExStudHoleDepth, Along::X, {side, exhaustY})
							.Of(PbrKind::IronMachined);

		cylinder = cylinder.Of(PbrKind::IronMachined, [&](Vec3 at, Vec3 normal) {
			const bool spigot = at.y < CylBaseY() - 0.1f && glm::length(Vec2{at.x, at.z}) > 29.5f;
			return spigot || (at.y > CylTopY() - 0.01f && normal.y > 0.9f) ||
				   (at.y < CylBaseY() + 0.01f && normal.y < -0.9f) || (at.x < face + 0.01f && normal.x < -0.9f);
		});
		const Solid size = Embossed("55", 6)
							   .Turned(Along::Z, 180)
							   .Turned(Along::X, 90)
							   .Turned(Along::Y, 90)
							   .Moved({-45.3f, LastFinY + FinT, 0});
		return cylinder.With(CoolingFins()).With(size.Of(PbrKind::IronMachined));
	});

} // namespace Torvella::Models

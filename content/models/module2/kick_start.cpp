#include "cast.h"
#include "shafts.h"
#include "wires.h"

/// Kick start: the pedal turns a toothed sector, and that a gear whose ratchet takes the layshaft along.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

constexpr int WholeSector = 46; // teeth of the wheel that the sector is a part of
const float SectorTurn = MeshPhaseDriven(Lay, KickAxis, WholeSector), GearTurn = MeshPhaseDriver(Lay, KickAxis);
constexpr float HubTop = 36, OringZ = 60.4f, SerratedFrom = 66, ShaftEnd = 84;
constexpr float HookR = ReturnDm / 2, HookDeg = -50;               // the return spring's end in the sector
constexpr Vec3 PedalHub{KickAxis, 74};                             // middle of the clamp
constexpr float PedalHubHalf = 8, BoltBelow = 12.4f, BoltSeat = 9; // the clamp's bolt passes beside the shaft
constexpr Vec3 PadFoot{-69, 88, 84};                               // where the pin for the rubber begins

/// Drawn about the kick shaft, seen along the crank.
Solid OnKick(const Solid& aboutShaft) { return OnShaft(aboutShaft, Vec2(0), SectorTurn); }
Solid InEngine(const Solid& inEngine) { return OnShaft(inEngine, KickAxis, SectorTurn); }

Outline ShaftSerrations() { return Serrated(KickShaftDia - 0.2f, KickShaftDia - 1.6f, 36); }

} // namespace

static const Part KickGear("M2_Ingranaggio_Avviamento", {PbrKind::IronMachined, 0.25f}, [] {
	const Gear gear{KickGearZ, GearModule, 0, GearThinning};
	const float tip = gear.TipDiameter() / 2 + 0.1f;
	const Outline blank = Pen(13.3f / 2 + 0.6f, KickTeethZ0)
							  .To(tip - 1.2f, KickTeethZ0)
							  .To(tip, KickTeethZ0 + 0.9f)
							  .To(tip, KickTeethZ1 - 0.9f)
							  .To(tip - 1.2f, KickTeethZ1)
							  .To(13.3f / 2 + 0.6f, KickTeethZ1)
							  .To(13.3f / 2, KickTeethZ1 - 0.6f)
							  .To(13.3f / 2, KickTeethZ0)
							  .Close();
	const Solid body =
		Lathe(blank, Along::Z) & Extrude(Teeth(gear).Turned(GearTurn), KickTeethZ0 - 1, KickTeethZ1 + 1, Along::Z);
	// Its saw teeth lie in the layshaft's.
	const Solid ratchet = FaceRatchet(13.3f, 26, RatchetTeeth, RatchetH - 0.6f).Turned(Along::X, 180);
	return OnShaft(body + ratchet.Moved({0, KickTeethZ0 + 0.2f, 0}).Turned(Along::X, 90), Vec2(0), GearTurn);
});

static const Part ConeSpring("M2_Molla_Conica", {PbrKind::SteelPolished, 0.1f}, [] {
	return CoilSpring({ConeWire, ConeD0, ConeInstalled, ConeTurns, ConeD1});
});

static const Part SectorPart("M2_Settore_Avviamento", {PbrKind::IronMachined, 0.35f}, [] {
	const float pitch = 360.f / WholeSector, first = -(float(SectorTeeth) - 0.5f) * pitch, last = 0.5f * pitch;
	const Outline wheel = Teeth({WholeSector, GearModule, 0, GearThinning});
	const Outline blank = (Arc(120, 0, first, last) + Circle(32)).Rounded(0, 10);
	const Outline window = Arc(74, 46, first + 14, last - 14).Rounded(5);
	const Outline flat = (wheel & blank) - window - Circle(ReturnWire + 0.4f, Polar(HookR, HookDeg));
	Solid sector = Extrude(flat.Turned(SectorTurn), KickTeethZ0, KickTeethZ1, Along::Z);

	const float r = KickShaftDia / 2;
	const Outline shaft = Pen(0, 25.2f)
							  .To(13, 25.2f)
							  .To(13, HubTop)
							  .To(r, HubTop)
							  .To(r, OringZ - 1.4f)
							  .To(r - 0.5f, OringZ - 1.4f)
							  .To(r - 0.5f, OringZ + 1.4f)
							  .To(r, OringZ + 1.4f)
							  .To(r, SerratedFrom - 1)
							  .To(r - 0.8f, SerratedFrom)
							  .To(0, SerratedFrom)
							  .Close();
	sector += Lathe(shaft, Along::Z).Of(PbrKind::SteelPolished);
	const Solid serrations =
		SerratedEnd(ShaftSerrations(), KickShaftDia - 0.2f, SerratedFrom - 0.2f, ShaftEnd, Along::Z);
	return OnKick(sector.With(serrations.Of(PbrKind::SteelPolished)));
});

static const Part ShaftRing("M2_ORing_15x2_5", {PbrKind::RubberNBR, 0.1f}, [] {
	return ORing(15, 2.5f).Moved({0, OringZ, 0});
});

/// One end stands in the sector, the other leans on the crankcase.
static const Part ReturnSpring("M2_Molla_Richiamo", {PbrKind::SteelPolished, 0.3f, 0.003f}, [] {
	constexpr float From = 36.7f, Pitch = ReturnWire + 0.05f, BendDeg = 16;
	const auto on = [](float degrees, float height) { return Vec3{Polar(HookR, HookDeg + degrees), height}; };
	std::vector<Vec3> path =
		Bent({on(0, KickTeethZ0 + 0.5f), on(0, From), on(BendDeg, From + Pitch * BendDeg / 360)}, 3.5f);
	constexpr int ATurn = 40;
	for (int i = 3; i <= int(ReturnTurns * ATurn); ++i)
		path.push_back(on(360 * float(i) / ATurn, From + Pitch * float(i) / ATurn));
	const Vec3 end = path.back(), tangent = glm::normalize(end - path[path.size() - 2]);
	path.push_back(end + tangent * 5.f);
	return OnKick(Wire(ReturnWire, path).Turned(Along::Z, SectorTurn));
});

/// Round and thinner towards its end, as the hammer left it.
static Lump Forged(const std::vector<Vec3>& way, float from, float to) {
	Lump arm = Tube(way, std::max(from, to));
	arm.distance = [way, from, to](Vec3 p) {
		float nearest = INFINITY;
		for (size_t i = 0; i + 1 < way.size(); ++i) {
			const Vec3 on = way[i + 1] - way[i];
			const float share = Engine::Clamp01(glm::dot(p - way[i], on) / glm::dot(on, on));
			const float along = (float(i) + share) / float(way.size() - 1);
			nearest = std::min(nearest, glm::distance(p, way[i] + on * share) - (from + (to - from) * along) / 2);
		}
		return nearest;
	};
	return arm;
}

/// Forged lever that runs round the flywheel's cowl; its hub is slit and clamped on the shaft's serrations.
static const Part Pedal("M2_Pedivella", {PbrKind::Nickel, 0.4f, 0.04f}, [] {
	const std::vector<Vec3> way =
		Curve({PedalHub, PedalHub + Vec3{-17, 26, 0}, {-100, 0, 75}, {-93, 42, 75}, PadFoot}, 3);
	const float low = PedalHub.z - PedalHubHalf, high = PedalHub.z + PedalHubHalf;
	std::vector<Lump> lumps{SoftPrism(Circle(27, KickAxis), low, high, 1.2f, Along::Z)};
	lumps.push_back(Forged(way, 16, 12));
	lumps.push_back(SoftPrism(Rectangle(19, 16, {KickAxis.x, KickAxis.y - 12}).Rounded(4), low, high, 1.2f, Along::Z));
	lumps.push_back(SoftPrism(Circle(19, Vec2(PadFoot)), PadFoot.z - 8, PadFoot.z + 6, 2, Along::Z));
	Solid pedal = Moulded(Melt(lumps, 4), 1.2f);
	pedal -= Block({-200, -200, 0}, {0, 200, low}).Of(PbrKind::AluMachined);          // the hub's face
	pedal -= Cylinder(40, PadFoot.z + 4.5f, PadFoot.z + 60, Along::Z, Vec2(PadFoot)); // the rubber's shoulder
	pedal -= Cylinder(13, KickAxis.x - 40, KickAxis.x - BoltSeat, Along::X, {PedalHub.z, KickAxis.y - BoltBelow});
	pedal -= Extrude(ShaftSerrations().Grown(0.05f).Moved(KickAxis), 40, 100, Along::Z).Of(PbrKind::SteelPolished);
	pedal -= Extrude(Rectangle(2.2f, 40, {KickAxis.x, KickAxis.y - 20}), 40, 100, Along::Z);
	pedal -= Cylinder(6.4f, KickAxis.x - 30, KickAxis.x + 30, Along::X, {PedalHub.z, KickAxis.y - BoltBelow})
				 .Of(PbrKind::SteelPolished);
	// The pin for the rubber, with grooves that hold it.
	Pen pin(0, 0);
	pin.To(6, 0);
	for (const float at : {16.f, 28.f, 40.f}) pin.To(6, at).To(5.3f, at + 0.7f).To(5.3f, at + 2.2f).To(6, at + 2.9f);
	pin.To(6, 50.8f).To(4.8f, 52).To(0, 52);
	return InEngine(pedal.With(Lathe(pin.Close(), Along::Z).Moved(PadFoot)));
});

static const Part PedalRubber("M2_Gommino_Pedivella", {PbrKind::RubberNBR, 0.4f}, [] {
	constexpr float Length = 50, Out = 12.5f, In = 6.05f, From = 4.5f;
	Pen line(In, From);
	line.To(Out, From);
	for (int groove = 0; groove < 7; ++groove) {
		const float at = From + 5 + 5.6f * float(groove);
		line.To(Out, at).To(Out - 2, at + 0.6f).To(Out - 2, at + 2).To(Out, at + 2.6f);
	}
	line.To(Out, From + Length - 3)
		.ArcTo({Out - 3, From + Length}, 0.9f)
		.To(0, From + Length)
		.To(0, From + Length - 2.4f)
		.To(In, From + Length - 2.4f);
	return InEngine(Lathe(line.Close(), Along::Z).Moved(PadFoot));
});

static const Part PedalBolt("M2_Bullone_Pedivella", {PbrKind::SteelZinc, 0.2f}, [] {
	const Solid bolt = (HexBody(10, -4, 0, true, false) + Cylinder(5.9f, -1, 6)).With(Thread(6, 1, 5.8f, 22));
	return InEngine(bolt.Turned(Along::Z, -90).Moved({KickAxis.x - BoltSeat, KickAxis.y - BoltBelow, PedalHub.z}));
});

} // namespace Torvella::Models

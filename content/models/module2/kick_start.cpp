#include "cast.h"
#include "shafts.h"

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

} // namespace

static const Part KickGear("M2_Ingranaggio_Avviamento", {PbrKind::IronMachined, 0.25f}, [] {
	const Outline teeth = Teeth({KickGearZ, GearModule, 0, GearThinning}).Turned(GearTurn);
	const Solid gear = Extrude(teeth - Circle(13.3f), KickTeethZ0, KickTeethZ1, Along::Z);
	// Its saw teeth lie in the layshaft's.
	const Solid ratchet = FaceRatchet(13.4f, 26, RatchetTeeth, RatchetH - 0.3f)
							  .Turned(Along::X, 180)
							  .Turned(Along::Y, 360.f / RatchetTeeth / 6);
	const Solid inPlace = ratchet.Moved({0, KickTeethZ0 + 0.1f, 0}).Turned(Along::X, 90);
	return OnShaft(gear.With(inPlace.Of(PbrKind::SteelPolished)), Vec2(0), GearTurn);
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
	const Solid serrations = Extrude(Serrated(2 * r - 0.2f, 2 * r - 1.6f, 36), SerratedFrom - 0.2f, ShaftEnd, Along::Z);
	return OnKick(sector.With(serrations.Of(PbrKind::SteelPolished)));
});

static const Part ShaftRing("M2_ORing_15x2_5", {PbrKind::RubberNBR, 0.1f}, [] {
	return ORing(15, 2.5f).Moved({0, OringZ, 0});
});

/// One end stands in the sector, the other leans on the crankcase.
static const Part ReturnSpring("M2_Molla_Richiamo", {PbrKind::SteelBlack, 0.1f}, [] {
	constexpr float From = 36.7f, Pitch = ReturnWire + 0.05f;
	const Vec2 hook = Polar(HookR, HookDeg);
	std::vector<Vec3> path{{hook, KickTeethZ0 + 0.5f}, {hook, KickTeethZ1}, {hook, From - 1}};
	const int steps = int(ReturnTurns * 24);
	for (int i = 1; i <= steps; ++i) {
		const float turn = float(i) / 24;
		path.push_back({Polar(HookR, HookDeg + 360 * turn), From + Pitch * turn});
	}
	const Vec3 end = path.back(), on = glm::normalize(end - path[path.size() - 2]);
	path.push_back(end + on * 5.f);
	return OnKick(Wire(ReturnWire, path).Turned(Along::Z, SectorTurn));
});

/// Forged lever that runs round the flywheel's cowl; its hub is slit and clamped on the shaft.
static const Part Pedal("M2_Pedivella", {PbrKind::Nickel, 0.5f}, [] {
	const std::vector<Vec3> way =
		Curve({PedalHub, PedalHub + Vec3{-17, 26, 0}, {-100, 0, 75}, {-93, 42, 75}, PadFoot}, 6);
	std::vector<Lump> lumps{
		Prism(Circle(25, KickAxis), PedalHub.z - PedalHubHalf + 2, PedalHub.z + PedalHubHalf - 2, Along::Z).Rounded(2)};
	lumps.push_back(Tube(way, 14));
	lumps.push_back(Bar(PedalHub, way[way.size() / 3], 19, 14));
	const Lump ears = Prism(Rectangle(19, 16, {KickAxis.x, KickAxis.y - 12}).Rounded(3),
							PedalHub.z - PedalHubHalf + 1.5f, PedalHub.z + PedalHubHalf - 1.5f, Along::Z)
						  .Rounded(1.5f);
	lumps.push_back(ears);
	lumps.push_back(Bar(PadFoot, PadFoot, 17, 17));
	Solid pedal = Cast(Melt(lumps, 3), 1.5f, 0.08f);
	pedal -= Cylinder(40, PadFoot.z + 4.5f, PadFoot.z + 60, Along::Z, Vec2(PadFoot)); // the rubber's shoulder
	pedal -= Cylinder(13, KickAxis.x - 40, KickAxis.x - BoltSeat, Along::X, {PedalHub.z, KickAxis.y - BoltBelow});
	pedal += Cylinder(12, PadFoot.z, PadFoot.z + 52, Along::Z, Vec2(PadFoot));
	pedal -= Cylinder(KickShaftDia - 0.2f, 40, 100, Along::Z, KickAxis).Of(PbrKind::SteelPolished);
	pedal -= Block({KickAxis.x - 1.2f, KickAxis.y - 30, 40}, {KickAxis.x + 1.2f, KickAxis.y, 100})
				 .Of(PbrKind::SteelPolished);
	pedal -= Cylinder(6.4f, KickAxis.x - 30, KickAxis.x + 30, Along::X, {PedalHub.z, KickAxis.y - BoltBelow})
				 .Of(PbrKind::SteelPolished);
	return InEngine(pedal);
});

static const Part PedalRubber("M2_Gommino_Pedivella", {PbrKind::RubberNBR, 0.4f}, [] {
	constexpr float Length = 50, Out = 12.5f, In = 6.05f, From = 4.5f;
	Pen line(In, From);
	line.To(Out, From);
	for (int groove = 0; groove < 7; ++groove) {
		const float at = From + 5 + 5.6f * float(groove);
		line.To(Out, at).To(Out - 1.4f, at + 0.4f).To(Out - 1.4f, at + 1.8f).To(Out, at + 2.2f);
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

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

static const Part KickGear("M2_Ingranaggio_Avviamento", {PbrKind::SteelPolished, 0.25f}, [] {
	const Gear gear{KickGearZ, GearModule, 0, GearThinning};
	const Solid body =
		Hobbed(GearBlank(ChamferedDisc(13.3f, gear, KickTeethZ0, KickTeethZ1), gear, GearTurn), gear, GearTurn);
	// Its saw teeth lie in the layshaft's.
	const Solid ratchet = FaceRatchet(13.3f, RatchetDia, RatchetTeeth, RatchetH - 0.6f).Turned(Along::X, 180);
	return OnShaft(body.With(ratchet.Moved({0, KickTeethZ0 + 0.2f, 0}).Turned(Along::X, 90)), Vec2(0), GearTurn);
});

static const Part ConeSpring("M2_Molla_Conica", {PbrKind::SteelPolished, 0.1f}, [] {
	return CoilSpring({ConeWire, ConeD0, ConeInstalled, ConeTurns, ConeD1});
});

static const Part SectorPart("M2_Settore_Avviamento", {PbrKind::SteelPolished, 0.35f}, [] {
	const float pitch = 360.f / WholeSector, first = -(float(SectorTeeth) - 0.5f) * pitch, last = 0.5f * pitch;
	const Outline wheel = Teeth({WholeSector, GearModule, 0, GearThinning});
	const Outline blank = (Arc(120, 0, first, last) + Circle(32)).Rounded(0, 10);
	const Outline flat = (wheel.Coarse(0.06f) & blank) - Circle(ReturnWire + 0.4f, Polar(HookR, HookDeg));
	Solid sector = Extrude(flat, KickTeethZ0, KickTeethZ1, Along::Z);
	// Between its spokes and its rim the die leaves a web, and a window is punched out of that.
	const Outline web = ((Arc(160, 0, first, last).Grown(-4, true) & Circle(79)) - Circle(43)).Rounded(3);
	sector -= Hollow(web, 40, KickTeethZ1 - 1.9f, 1).With(Hollow(web, 20, KickTeethZ0 + 1.9f, 1));
	sector -= Extrude(RoundSlot(30.5f, 9, first + 26, last - 26), 20, 40, Along::Z).Of(Forged);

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
	const Solid turned =
		Zoned(Lathe(shaft, Along::Z), Along::Z, Forged, [](Vec2 at, Vec2) { return at.y < HubTop + 0.1f; });
	const Solid serrations =
		SerratedEnd(ShaftSerrations(), KickShaftDia - 0.2f, SerratedFrom - 0.2f, ShaftEnd, Along::Z);
	return OnKick(sector.Turned(Along::Z, SectorTurn).With(turned).With(serrations));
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

/// A band along a way in the plane, from one width to another.
static Outline Tapering(const std::vector<Vec3>& way, float from, float to) {
	Outline::Ring right, left;
	for (size_t i = 0; i < way.size(); ++i) {
		const Vec2 side = RightOf(Vec2(way[std::min(i + 1, way.size() - 1)] - way[i ? i - 1 : 0])) *
						  (Engine::Lerp(from, to, float(i) / float(way.size() - 1)) / 2);
		right.push_back(Vec2(way[i]) + side);
		left.push_back(Vec2(way[i]) - side);
	}
	right.insert(right.end(), left.rbegin(), left.rend());
	return Outline(right);
}

/// The pin for the rubber, with grooves that hold it.
static Solid PadPin() {
	Pen pin(0, 0);
	pin.To(6, 0);
	for (const float at : {20.f, 38.f}) pin.To(6, at).To(5, at + 0.7f).To(6, at + 4);
	pin.To(6, 50.8f).To(4.8f, 52).To(0, 52);
	return Lathe(pin.Close(), Along::Z, 0, 360, 28).Moved(PadFoot);
}

/// Forged lever with a flute that runs round the flywheel's cowl; its hub is slit and clamped on the shaft's
/// serrations.
static const Part Pedal("M2_Pedivella", {PbrKind::Nickel, 0.4f}, [] {
	constexpr float Low = PedalHub.z - PedalHubHalf, High = PedalHub.z + PedalHubHalf, ArmLow = Low + 4,
					ArmHigh = High - 1.5f;
	constexpr Vec2 Bolt{PedalHub.z, KickAxis.y - BoltBelow}, Foot(PadFoot);
	const std::vector<Vec3> way =
		Curve({PedalHub, PedalHub + Vec3{-16, 27, 0}, {-101, 0, 75}, {-94, 44, 75}, PadFoot}, 4);
	const Outline arm = (Tapering(way, 19, 12.5f) + Circle(25, KickAxis) + Circle(17, Foot)).Rounded(3, 14);
	const Outline clamp = (Circle(27, KickAxis) + Rectangle(19, 16, {KickAxis.x, KickAxis.y - 12})).Rounded(4, 3);
	Solid pedal = Slab(arm, ArmLow, ArmHigh, 2.2f) + Slab(clamp, Low, High, 1.2f);
	pedal += Slab(Circle(20, Foot), ArmLow - 1, PadFoot.z + 4.5f, 1.4f);
	const Outline flute = Tapering({way.begin() + 5, way.end() - 4}, 9.6f, 6).Rounded(2.7f);
	pedal -= Raised(flute, High + 5, ArmHigh - 2.4f, 1.6f).Of(PbrKind::SteelBlack);
	pedal -= Cylinder(13, KickAxis.x - 40, KickAxis.x - BoltSeat, Along::X, Bolt);
	const Outline slit = Rectangle(2.2f, 40, {0, -20});
	pedal -= Extrude((ShaftSerrations().Grown(0.05f, true) + slit).Moved(KickAxis), 40, 100, Along::Z);
	pedal -= Cylinder(6.4f, KickAxis.x - 30, KickAxis.x + 30, Along::X, Bolt, 20);
	return InEngine(pedal.With(PadPin()));
});

/// Ribbed along its length for the sole, between a collar and a cap that keep the foot from slipping off.
static const Part PedalRubber("M2_Gommino_Pedivella", {PbrKind::RubberNBR, 0.45f}, [] {
	constexpr float From = 4.5f, To = From + 50, Out = 13, Core = 10.8f, In = 6.05f;
	const Outline body = Pen(In, From)
							 .To(Out, From)
							 .To(Out, From + 2.5f)
							 .To(Core, From + 5)
							 .To(Core, To - 7)
							 .To(Out, To - 4.5f)
							 .To(Out, To - 2.5f)
							 .ArcTo({Out - 3, To}, 0.7f)
							 .To(0, To)
							 .To(0, To - 2.4f)
							 .To(In, To - 2.4f)
							 .Close();
	const Outline ribs =
		Outline({{Core - 0.5f, -1.8f}, {Out - 0.8f, -1}, {Out - 0.8f, 1}, {Core - 0.5f, 1.8f}}).Around(14);
	return InEngine(Lathe(body, Along::Z, 0, 360, 42).With(Extrude(ribs, From + 2, To - 4, Along::Z)).Moved(PadFoot));
});

static const Part PedalBolt("M2_Bullone_Pedivella", {PbrKind::SteelZinc, 0.2f}, [] {
	const Solid bolt = (HexBody(10, -4, 0, true, false) + Cylinder(5.9f, -1, 6)).With(Thread(6, 1, 5.8f, 22));
	return InEngine(bolt.Turned(Along::Z, -90).Moved({KickAxis.x - BoltSeat, KickAxis.y - BoltBelow, PedalHub.z}));
});

} // namespace Torvella::Models

#include "shafts.h"

/// Layshaft with its cluster, the four gears on the wheel axle, and the cruciform that locks one of them to it.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

const float ClusterTurn = MeshPhaseDriver(Lay, Wheel);

Gear Cluster(int gear) { return {ClusterZ[gear], GearModule, 0, GearThinning}; }
Gear OnWheel(int gear) { return {WheelGearZ[gear], GearModule, 0, GearThinning}; }

constexpr float HubRingDia = 62, RingInnerDia = 53; // neighbouring gears touch with these rings
constexpr float WebHalf = 1.6f;                     // half the thickness of their webs
constexpr float DogT = 5.5f;                        // the cruciform stands free between two gears' dogs

} // namespace

static const Part LayshaftPart("M2_Multiplo", {PbrKind::SteelPolished, 0.3f}, [] {
	constexpr float KickSeat = 13, HubSeat = 14, ThreadStart = -98.2f, BellRun = -25; // where the bell's bush ends
	const auto end = [](int gear) { return GearCentreZ(gear) + GearFace / 2; };
	Pen line(0, ThreadStart - 0.5f);
	line.To(4, ThreadStart - 0.5f)
		.To(4, ThreadStart + 1.2f)
		.To(HubSeat / 2 - 0.5f, ThreadStart + 1.2f)
		.To(HubSeat / 2, ThreadStart + 1.7f)
		.To(HubSeat / 2, HubBaseZ0 + 0.3f)
		.To(7.5f, HubBaseZ0 + 0.3f)
		.To(7.5f, BellRun)
		.To(7.1f, BellRun + 0.4f)
		.To(7.1f, BellRun + 2)
		.To(8.6f, BellRun + 3.5f)
		.To(8.6f, end(0) + 0.1f);
	for (int gear = 1; gear < 4; ++gear) {
		const float neck = Cluster(gear - 1).RootDiameter() / 2 - 0.4f;
		line.To(neck, end(gear - 1) - 0.5f).To(neck, end(gear) - GearFace + 0.5f);
	}
	line.To(RatchetDia / 2, end(3) - 0.5f)
		.To(RatchetDia / 2, RatchetZ0)
		.To(KickSeat / 2, RatchetZ0)
		.To(KickSeat / 2, B6200Z0())
		.To(5, B6200Z0())
		.To(5, B6200Z0() + 9.6f)
		.To(0, B6200Z0() + 9.6f);
	// Only what runs in a bearing or carries the clutch is ground.
	Solid shaft = Zoned(Lathe(line.Close(), Along::Z, 0, 360, 28), Along::Z, Forged,
						[&](Vec2 at, Vec2) { return at.y > BellRun && at.y < RatchetZ0 - 0.1f; });
	const Solid oilGroove = Lathe(Rectangle(2, 3, {7.9f, -40}), Along::Z, 0, 360, 28);
	shaft -= ClutchKey.Slot().With(oilGroove).Of(Forged);
	for (int gear = 0; gear < 4; ++gear) {
		const Gear teeth = Cluster(gear);
		const Outline blank = ChamferedDisc(12, teeth, end(gear) - GearFace, end(gear));
		shaft = shaft.With(Hobbed(GearBlank(blank, teeth, ClusterTurn), teeth, ClusterTurn));
	}
	const Solid ratchet = FaceRatchet(KickSeat - 1, RatchetDia, RatchetTeeth, RatchetH - 0.6f)
							  .Turned(Along::X, 90)
							  .Moved({0, 0, RatchetZ0 - 0.01f});
	const Solid thread = Thread(10, M10Pitch, MultiploM10Z1, ThreadStart, Along::Z);
	return OnShaft(shaft.With(ratchet).With(thread), Vec2(0), ClusterTurn);
});

/// Rim and hub are turned; the thin web between them stays as it was forged.
static Solid WheelBlank(const Gear& teeth, float rim, float turnDeg) {
	constexpr float Hub = HubRingDia / 2, HubHalf = GearHubW / 2, FaceHalf = GearFace / 2, Free = RingInnerDia / 2;
	const float tip = teeth.TipDiameter() / 2 + 0.2f;
	const Outline blank = BothSides({{WheelSeatDia / 2 - 2, DogT / 2},
									 {Free - 0.3f, DogT / 2},
									 {Free + 0.3f, HubHalf},
									 {Hub - 0.5f, HubHalf},
									 {Hub + 1.2f, WebHalf},
									 {rim - 1.4f, WebHalf},
									 {rim, FaceHalf},
									 {tip - 1.7f, FaceHalf},
									 {tip, FaceHalf - 1.1f}});
	return Zoned(GearBlank(blank, teeth, turnDeg), Along::Z, Forged,
				 [=](Vec2 at, Vec2) { return at.x > Hub - 0.4f && at.x < rim - 0.2f; });
}

/// A ring with four dogs inside, its number of teeth on its web. Turned so that the cruciform, when it stands in this
/// gear, lies between its dogs.
static Solid WheelGear(int gear) {
	constexpr int Holes = 6;
	const Gear teeth = OnWheel(gear);
	const float turn = MeshPhaseDriven(Lay, Wheel, teeth.teeth), middle = GearCentreZ(gear);
	const float rim = teeth.RootDiameter() / 2 - 2.2f, web = rim - HubRingDia / 2, webR = rim - web / 2;
	const Outline slots =
		(Rectangle(RingInnerDia, SlotW + 5) + Rectangle(SlotW + 5, RingInnerDia)) & Circle(RingInnerDia - 1.4f);
	const Outline seat = (Circle(WheelSeatDia + 0.1f) + slots).Rounded(0, 0.8f).Coarse(0.05f);
	const Outline holes = Circle(0.62f * web - 1.5f, {webR, 0}, 24).Around(Holes, turn);
	const Solid body = Hobbed(WheelBlank(teeth, rim, turn), teeth, turn) - Extrude(seat + holes, -8, 8, Along::Z);
	const Outline number = RoundText("Z" + std::to_string(teeth.teeth), std::min(6.f, 0.4f * web), webR, 90);
	return OnShaft(body, Vec2(0), turn).With(Etched(number, WebHalf, PbrKind::SteelPolished)).Moved({0, middle, 0});
}
static const Part First("M2_Ingranaggio_1", {PbrKind::SteelPolished, 0.25f}, [] { return WheelGear(0); });
static const Part Second("M2_Ingranaggio_2", {PbrKind::SteelPolished, 0.25f}, [] { return WheelGear(1); });
static const Part Third("M2_Ingranaggio_3", {PbrKind::SteelPolished, 0.25f}, [] { return WheelGear(2); });
static const Part Fourth("M2_Ingranaggio_4", {PbrKind::SteelPolished, 0.25f}, [] { return WheelGear(3); });

/// From the selector's side to the wheel nut's thread.
static const Part AxlePart("M2_Asse_Ruota", {PbrKind::SteelPolished, 0.35f}, [] {
	constexpr float Bearing = 10, Journal = 8, SeatEnd = Seeger34Z + DIN471_34.grooveWidth + 0.4f,
					Seat = WheelSeatDia / 2;
	constexpr float NeckFrom = BrakeEngineZ(BrakePlateZ0) + 12, NeckTo = B6204Z1 - 10, Flange = 21;
	const float serrated = BrakeEngineZ(WheelSerrZ0), thread = BrakeEngineZ(WheelSerrZ1),
				end = BrakeEngineZ(WheelThreadZ1);
	const Outline profile = Pen(0, thread - 0.5f)
								.To(7, thread - 0.5f)
								.To(7, thread + 1)
								.To(Bearing - 0.9f, thread + 1)
								.To(Bearing - 0.9f, serrated)
								.To(Bearing, serrated + 1.5f)
								.To(Bearing, NeckFrom)
								.To(Bearing - 1, NeckFrom + 3)
								.To(Bearing - 1, NeckTo - 3)
								.To(Bearing, NeckTo)
								.To(Bearing, B6204Z0)
								.To(14, B6204Z0)
								.To(14, B6204Z0 + 0.4f)
								.To(Flange, B6204Z0 + 0.4f)
								.To(Flange, WheelFlangeZ1)
								.To(Seat, WheelFlangeZ1)
								.To(Seat, Seeger34Z)
								.To(DIN471_34.grooveDia / 2, Seeger34Z)
								.To(DIN471_34.grooveDia / 2, Seeger34Z + DIN471_34.grooveWidth)
								.To(Seat, Seeger34Z + DIN471_34.grooveWidth)
								.To(Seat, SeatEnd)
								.To(Journal, SeatEnd)
								.To(Journal, NeedleZ1 + 1)
								.To(0, NeedleZ1 + 1)
								.Close();
	Solid axle =
		Zoned(Lathe(profile), Along::Y, Forged, [](Vec2 at, Vec2) { return at.y > NeckFrom && at.y < NeckTo; });
	axle -= Cylinder(WheelBore, GearHubZ0(0) + 0.2f, NeedleZ1 + 5).Of(Forged);
	// The cruciform's arms slide in four slots.
	const Outline cross = Rectangle(WheelSeatDia + 5, SlotW) + Rectangle(SlotW, WheelSeatDia + 5);
	axle -= Extrude(cross, WheelFlangeZ1, ShimCalZ0() - 0.6f).Of(Forged);
	const Outline serrations = Serrated(2 * Bearing, 2 * Bearing - 1.9f, WheelSerrations);
	// Behind the thread a plain end with the cotter pin's hole.
	const float plain = BrakeEngineZ(163);
	const Solid tip = Cone(12.4f, 13.4f, end, plain + 0.5f) - Cylinder(4, -20, 20, Along::Z, {0, BrakeEngineZ(165.6f)});
	return axle.With(Extrude(serrations, thread + 1, serrated)).With(Thread(16, 1.25f, plain, thread)).With(tip);
});

/// Its tongues turn it with the axle.
static const Part FixedShim("M2_Rasamento_Fisso", {PbrKind::IronMachined, 0.12f}, [] {
	const Outline tongues = Rectangle(WheelSeatDia + 4, SlotW - 0.3f) + Rectangle(SlotW - 0.3f, WheelSeatDia + 4);
	const Outline hole = Circle(WheelSeatDia + 0.2f) - (tongues - Circle(28));
	return TurnedWasher(57, 20, 0, ShimFixedT) - Extrude(hole, -1, ShimFixedT + 1);
});
/// Chosen by its thickness, which is stamped on it.
static const Part ChosenShim("M2_Rasamento_Calibrato", {PbrKind::IronMachined, 0.15f}, [] {
	return TurnedWasher(57, WheelSeatDia + 0.2f, 0, ShimCalT) -
		   Extrude(RoundText(std::to_string(ShimCalT).substr(0, 4), 6, 22.8f, 90), ShimCalT - 0.35f, 3);
});

static const Part Cruciform("M2_Crociera", {PbrKind::SteelPolished, 0.4f}, [] {
	const float middle = GearCentreZ(CruciformGear);
	constexpr float End = CruciformH / 2, Half = CruciformT / 2, Ease = 1.2f;
	const Outline arm = Rectangle(End + 1, CruciformArmW, {(End + 1) / 2, 0});
	const Outline shape = (arm.Around(4) + Circle(WheelBore - 0.3f)).Rounded(0, 1) - Circle(7.32f);
	// The arms are forged thin between the hub and their ends, which are ground and bevelled: they must find their way
	// between a turning gear's dogs.
	constexpr float WaistFrom = WheelBore / 2, WaistTo = WheelSeatDia / 2, Waist = Half - 1.1f;
	const Outline turned = BothSides({{0, Half},
									  {WaistFrom, Half},
									  {WaistFrom + 1.2f, Waist},
									  {WaistTo - 1.2f, Waist},
									  {WaistTo, Half},
									  {End - Ease, Half},
									  {End, Half - Ease}});
	const Solid blank =
		Zoned(Lathe(turned), Along::Y, Forged, [](Vec2 at, Vec2) { return at.x > WaistFrom && at.x < WaistTo; });
	return (Extrude(shape, -Half - 1, Half + 1) & blank).With(InnerThread(7, 1, -Half, Half)).Moved({0, middle, 0});
});

} // namespace Torvella::Models

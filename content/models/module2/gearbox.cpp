#include "shafts.h"

/// Layshaft with its cluster, the four gears on the wheel axle, and the cruciform that locks one of them to it.
namespace Torvella::Models {

using namespace EngineModule2Spec;

namespace {

const float ClusterTurn = MeshPhaseDriver(Lay, Wheel);

Gear Cluster(int gear) { return {ClusterZ[gear], GearModule, 0, GearThinning}; }
Gear OnWheel(int gear) { return {WheelGearZ[gear], GearModule, 0, GearThinning}; }

constexpr float HubRingDia = 62, RingInnerDia = 53; // neighbouring gears touch with these rings
constexpr float DogT = 5.5f;                        // the cruciform stands free between two gears' dogs

/// A blank turned to size, then hobbed: grooves of the lathe on its faces, a chamfer on every tooth's ends. `blank` is
/// drawn as (radius, height) up to the teeth's tips.
Solid Hobbed(const Outline& blank, const Gear& gear, float turnDeg) {
	const Solid turned = Lathe(blank, Along::Z);
	const Engine::Box box = turned.Bounds();
	return turned & Extrude(Teeth(gear).Turned(turnDeg), box.min.z - 1, box.max.z + 1, Along::Z);
}

} // namespace

static const Part LayshaftPart("M2_Multiplo", {PbrKind::IronMachined, 0.3f}, [] {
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
	line.To(13, end(3) - 0.5f)
		.To(13, RatchetZ0)
		.To(KickSeat / 2, RatchetZ0)
		.To(KickSeat / 2, B6200Z0())
		.To(5, B6200Z0())
		.To(5, B6200Z0() + 9.6f)
		.To(0, B6200Z0() + 9.6f);
	Solid shaft = Lathe(line.Close(), Along::Z).Of(PbrKind::SteelPolished, [](Vec3 at, Vec3 normal) {
		return std::abs(normal.z) < 0.5f && glm::length(Vec2(at)) < 7.6f; // the seats are ground
	});
	for (int gear = 0; gear < 4; ++gear) {
		const Gear teeth = Cluster(gear);
		const float from = end(gear) - GearFace, to = end(gear), tip = teeth.TipDiameter() / 2 + 0.1f;
		const Outline blank = Pen(0, from)
								  .To(tip - 1.1f, from)
								  .To(tip, from + 0.8f)
								  .To(tip, to - 0.8f)
								  .To(tip - 1.1f, to)
								  .To(0, to)
								  .Close();
		shaft += Hobbed(blank, teeth, ClusterTurn);
	}
	shaft -= ClutchKey.Slot();
	const Solid ratchet = FaceRatchet(KickSeat - 1, 26, RatchetTeeth, RatchetH - 0.6f)
							  .Turned(Along::X, 90)
							  .Moved({0, 0, RatchetZ0 - 0.01f});
	const Solid thread = Thread(10, M10Pitch, MultiploM10Z1, ThreadStart, Along::Z);
	return OnShaft(shaft.With(ratchet).With(thread), Vec2(0), ClusterTurn);
});

/// A ring with four dogs inside; rim, web and hub are turned from one piece. Turned so that the cruciform, when it
/// stands in this gear, lies between its dogs.
static Solid WheelGear(int gear) {
	constexpr float Hub = HubRingDia / 2, HubHalf = GearHubW / 2, FaceHalf = GearFace / 2, WebHalf = 2.6f,
					Fillet = 1.3f;
	const float turn = MeshPhaseDriven(Lay, Wheel, WheelGearZ[gear]), middle = GearCentreZ(gear);
	const float rim = OnWheel(gear).RootDiameter() / 2 - 2.6f, tip = OnWheel(gear).TipDiameter() / 2 + 0.1f;
	Pen half(0, HubHalf);
	half.To(Hub - 0.5f, HubHalf)
		.To(Hub, HubHalf - 0.5f)
		.To(Hub + 0.2f, WebHalf + Fillet)
		.ArcTo({Hub + Fillet + 0.2f, WebHalf}, 0.35f)
		.To(rim - Fillet - 0.2f, WebHalf)
		.ArcTo({rim - 0.2f, WebHalf + Fillet}, 0.35f)
		.To(rim, FaceHalf)
		.To(tip - 1.2f, FaceHalf)
		.To(tip, FaceHalf - 0.9f);
	Outline::Ring blank = half.ring;
	for (size_t i = half.ring.size(); i-- > 0;) blank.push_back({half.ring[i].x, -half.ring[i].y});
	const Solid body = Hobbed(Outline(blank), OnWheel(gear), turn).Moved({0, 0, middle});
	const Outline slots =
		(Rectangle(RingInnerDia, SlotW + 3) + Rectangle(SlotW + 3, RingInnerDia)) & Circle(RingInnerDia);
	const Solid seat = Extrude((Circle(WheelSeatDia + 0.1f) + slots).Rounded(0.8f), middle - 8, middle + 8, Along::Z);
	const Solid free = Cylinder(RingInnerDia, middle - 8, middle - DogT / 2, Along::Z)
						   .With(Cylinder(RingInnerDia, middle + DogT / 2, middle + 8, Along::Z));
	return OnShaft(body - (seat + free), Vec2(0), turn);
}
static const Part First("M2_Ingranaggio_1", {PbrKind::IronMachined, 0.25f}, [] { return WheelGear(0); });
static const Part Second("M2_Ingranaggio_2", {PbrKind::IronMachined, 0.25f}, [] { return WheelGear(1); });
static const Part Third("M2_Ingranaggio_3", {PbrKind::IronMachined, 0.25f}, [] { return WheelGear(2); });
static const Part Fourth("M2_Ingranaggio_4", {PbrKind::IronMachined, 0.25f}, [] { return WheelGear(3); });

/// From the selector's side to the wheel nut's thread.
static const Part AxlePart("M2_Asse_Ruota", {PbrKind::SteelPolished, 0.35f}, [] {
	constexpr float Bearing = 10, Journal = 8, SeatEnd = Seeger34Z + DIN471_34.grooveWidth + 0.4f,
					Seat = WheelSeatDia / 2;
	const float serrated = BrakeEngineZ(WheelSerrZ0), thread = BrakeEngineZ(WheelSerrZ1),
				end = BrakeEngineZ(WheelThreadZ1);
	const Outline profile = Pen(0, thread - 0.5f)
								.To(7, thread - 0.5f)
								.To(7, thread + 1)
								.To(Bearing - 0.9f, thread + 1)
								.To(Bearing - 0.9f, serrated)
								.To(Bearing, serrated + 1.5f)
								.To(Bearing, B6204Z0)
								.To(14, B6204Z0)
								.To(14, B6204Z0 + 0.4f)
								.To(28.5f, B6204Z0 + 0.4f)
								.To(28.5f, WheelFlangeZ1)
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
	Solid axle = Lathe(profile);
	axle -= Cylinder(WheelBore, GearHubZ0(0) + 0.2f, NeedleZ1 + 5).Of(PbrKind::IronMachined);
	// The cruciform's arms slide in four slots.
	const Outline cross = Rectangle(WheelSeatDia + 5, SlotW) + Rectangle(SlotW, WheelSeatDia + 5);
	axle -= Extrude(cross, WheelFlangeZ1, ShimCalZ0() - 0.6f).Of(PbrKind::IronMachined);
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
static const Part ChosenShim("M2_Rasamento_Calibrato", {PbrKind::IronMachined, 0.15f},
							 [] { return TurnedWasher(57, WheelSeatDia + 0.2f, 0, ShimCalT); });

static const Part Cruciform("M2_Crociera", {PbrKind::SteelPolished, 0.4f}, [] {
	const float middle = GearCentreZ(CruciformGear);
	const Outline arm = Outline({{0, -CruciformArmW / 2},
								 {CruciformH / 2 - 1.5f, -CruciformArmW / 2},
								 {CruciformH / 2, -CruciformArmW / 2 + 1},
								 {CruciformH / 2, CruciformArmW / 2 - 1},
								 {CruciformH / 2 - 1.5f, CruciformArmW / 2},
								 {0, CruciformArmW / 2}});
	const Outline shape = (arm.Around(4) + Circle(WheelBore - 0.3f)).Rounded(0, 1) - Circle(7.32f);
	// The arms' ends are bevelled: they must find their way between a turning gear's dogs.
	constexpr float End = CruciformH / 2 + 0.1f, Half = CruciformT / 2;
	const Outline bevelled = Pen(0, middle - Half)
								 .To(End - 3.5f, middle - Half)
								 .To(End, middle - Half + 1.1f)
								 .To(End, middle + Half - 1.1f)
								 .To(End - 3.5f, middle + Half)
								 .To(0, middle + Half)
								 .Close();
	return (Extrude(shape, middle - Half - 1, middle + Half + 1) & Lathe(bevelled))
		.With(InnerThread(7, 1, middle - CruciformT / 2, middle + CruciformT / 2));
});

} // namespace Torvella::Models

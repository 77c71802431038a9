/*
 * Builds the parts list of engine module 1 and computes the heights, port timing and tightening
 * order that follow from its dimensions. Parts joins fixed tables with fasteners generated from
 * CaseBolts and Studs, in assembly order. Node names come from one set of functions, used both for
 * the parts and for the lists of fastener nodes, so the two agree. Nothing is cached: each call
 * works its result out again from constants.
 */
#include "data/engine_layout/engine_module1.h"

#include <numeric>

#include "engine/core/maths.h"

namespace Torvella::EngineModule1Spec {

using Engine::DegToRad;
using Engine::RadToDeg;

namespace {

// Millimetres of travel for each turn of the thread.
constexpr float M7Pitch = 1;

// Indices count from 0, names from 1: index 0 gives "prigioniero_1".
std::string Numbered(std::string_view name, int index) { return std::string(name) + std::to_string(index + 1); }

// Pads to two digits: index 0 ends in "01", index 9 in "10".
std::string TwoDigits(std::string_view name, int index) {
	return std::string(name) + (index + 1 < 10 ? "0" : "") + std::to_string(index + 1);
}

// The part of an M1Part that is written by hand. Position, mounted rotation and axial turn are
// absent, so parts made from a row keep zero for them.
struct Row {
	std::string_view id, node, mesh, kind;
	Vec3 approachMm;
	Vec3 restEuler;
	float spinTurns;
	std::string_view label;
};

// clang-format off
constexpr Row Crankcase[] = {
	{"m1_semicarter_frizione", "",                   "M1_Semicarter_Frizione", "carter",      {0, 0,  0}, { 90, 0, 0}, 0, "Semicarter lato frizione"},
	{"m1_guarnizione_carter",  "guarnizione_carter", "M1_Guarnizione_Carter",  "guarnizione", {0, 0, 60}, { 90, 0, 0}, 0, "Guarnizione centrale carter"},
	{"m1_semicarter_volano",   "chiusura_carter",    "M1_Semicarter_Volano",   "carter",      {0, 0, 90}, {-90, 0, 0}, 0, "Semicarter lato volano"},
};
// Row order is assembly order, for instance the lower ring before the upper one and the base
// gasket before the cylinder.
constexpr Row PistonAndCylinder[] = {
	{"m1_gabbia",           "gabbia_rulli",      "M1_Gabbia_Rulli",     "piccolo",     {0,   0,  45}, {  0, 0, 0}, 0, "Gabbia a rulli 15x19x20"},
	{"m1_pistone",          "pistone",           "M1_Pistone",          "grande",      {0,  70,   0}, {  0, 0, 0}, 0, "Pistone Ø55"},
	{"m1_spinotto",         "spinotto",          "M1_Spinotto",         "piccolo",     {0,   0,  60}, {  0, 0, 0}, 0, "Spinotto 15x47"},
	{"m1_seeger_volano",    "seeger_spinotto_1", "M1_Seeger_Volano",    "piccolo",     {0,   0,  18}, {-90, 0, 0}, 0, "Seeger spinotto lato volano"},
	{"m1_seeger_frizione",  "seeger_spinotto_2", "M1_Seeger_Frizione",  "piccolo",     {0,   0, -18}, { 90, 0, 0}, 0, "Seeger spinotto lato frizione"},
	{"m1_fascia_inferiore", "fascia_inferiore",  "M1_Fascia_Inferiore", "fascia",      {0,  35,   0}, {  0, 0, 0}, 0, "Fascia elastica inferiore"},
	{"m1_fascia_superiore", "fascia_superiore",  "M1_Fascia_Superiore", "fascia",      {0,  35,   0}, {  0, 0, 0}, 0, "Fascia elastica superiore a L"},
	{"m1_guarnizione_base", "guarnizione_base",  "M1_Guarnizione_Base", "guarnizione", {0, 150,   0}, {  0, 0, 0}, 0, "Guarnizione base cilindro"},
	{"m1_cilindro",         "cilindro",          "M1_Cilindro",         "grande",      {0, 115,   0}, {  0, 0, 0}, 0, "Cilindro ghisa 3 travasi"},
	{"m1_testata",          "testata",           "M1_Testata",          "grande",      {0,  60,   0}, {  0, 0, 0}, 0, "Testata emisferica"},
};
// A table of its own because the head's washers and nuts go on between the head and these parts.
constexpr Row OnTheHead[] = {
	{"m1_cuffia",  "cuffia",  "M1_Cuffia",  "grande",  {0, 90, 0}, {0, 0,  0}, 0, "Cuffia di raffreddamento"},
	{"m1_candela", "candela", "M1_Candela", "piccolo", {0, 30, 0}, {0, 0, 90}, 3, "Candela NGK B7HS"},
};
// clang-format on

void Add(std::vector<M1Part>& parts, std::span<const Row> rows) {
	for (const Row& row : rows) {
		M1Part& part = parts.emplace_back();
		part.id = row.id;
		part.node = row.node;
		part.mesh = row.mesh;
		part.kind = row.kind;
		part.label = row.label;
		part.approachMm = row.approachMm;
		part.restEuler = row.restEuler;
		part.spinTurns = row.spinTurns;
	}
}

/// The bolt comes in from the clutch side; washer, spring washer and nut are stacked on the flywheel side.
void AddCaseFasteners(std::vector<M1Part>& parts) {
	for (int i = 0; i < int(CaseBolts.size()); ++i) {
		const M1CaseBolt& bolt = CaseBolts[i];
		const std::string length = std::to_string(Engine::RoundToInt(bolt.length));
		// Head and washer sit 0.2 mm outside the two faces. The first bolt, 45 long about z 0, has
		// faces at -16.45 and 16.45, so its head is at -16.65 and its washer at 16.65. The nut
		// lies beyond both washers.
		const float headZ = bolt.zClutch - 0.2f, washerZ = bolt.zFly + 0.2f, nutZ = washerZ + WasherT + GrowerS;
		// The reference points into the vector and the next call may move its storage, so finish
		// changing one part before adding another.
		const auto add = [&](std::string_view id, std::string node, std::string mesh, std::string_view label,
							 std::string_view kind, float z) -> M1Part& {
			M1Part& part = parts.emplace_back();
			part.id = TwoDigits(id, i);
			part.node = std::move(node);
			part.mesh = std::move(mesh);
			part.label = Numbered(label, i);
			part.kind = kind;
			part.posMm = {bolt.x, bolt.y, z};
			part.euler = {90, 0, 0};
			part.approachMm = {0, 0, 25};
			return part;
		};
		M1Part& head = add("m1_bullone_carter_", BoltNode(i), BoltMesh(bolt.length),
						   "Bullone carter M7x" + length + " n.", "bullone", headZ);
		// Negative z is the clutch side. The bolt's length is added to the clearance, so a 45 mm
		// bolt starts 70 mm out.
		head.approachMm.z = -(bolt.length + 25);
		head.restEuler = {0, 0, 90};
		add("m1_rondella_carter_", CaseWasherNode(i), "M1_Rondella_M7", "Rondella piana M7 carter n.", "rondella",
			washerZ);
		add("m1_grower_carter_", CaseGrowerNode(i), "M1_Grower_M7", "Grower M7 carter n.", "grower", washerZ + WasherT);
		M1Part& nut = add("m1_dado_carter_", CaseNutNode(i), "M1_Dado_M7", "Dado M7 carter n.", "dado", nutZ);
		nut.spinTurns = 4;
		// Counts the thread from the head, so the nut's turn fits the bolt it sits on.
		nut.axialDeg = ThreadPhaseDeg(nutZ - headZ, M7Pitch);
	}
}

// Places a part on the axis of one stud at height y. The returned reference is good only until the
// next part is added.
M1Part& AddOnStud(std::vector<M1Part>& parts, std::string_view id, int index, std::string node, std::string_view mesh,
				  std::string_view label, std::string_view kind, float y) {
	M1Part& part = parts.emplace_back();
	part.id = Numbered(id, index);
	part.node = std::move(node);
	part.mesh = mesh;
	part.label = Numbered(label, index);
	part.kind = kind;
	// Studs holds x and z in a Vec2, so its y becomes the part's z.
	part.posMm = {Studs[index].x, y, Studs[index].y};
	part.approachMm = {0, 25, 0};
	return part;
}

void AddStuds(std::vector<M1Part>& parts) {
	for (int i = 0; i < int(Studs.size()); ++i) {
		M1Part& stud = AddOnStud(parts, "m1_prigioniero_", i, StudNode(i), "M1_Prigioniero_M7x138",
								 "Prigioniero cilindro M7x138 n.", "prigioniero", StudBottomY());
		stud.approachMm = {0, 70, 0};
		stud.spinTurns = 6;
		stud.restEuler = {0, 0, 90};
	}
}

void AddHeadFasteners(std::vector<M1Part>& parts) {
	// The washer lies on the head's seat and the nut on top of the washer.
	const float nutY = HeadSeatY() + WasherT;
	for (int i = 0; i < int(Studs.size()); ++i) {
		AddOnStud(parts, "m1_rondella_testata_", i, HeadWasherNode(i), "M1_Rondella_M7", "Rondella piana M7 testata n.",
				  "rondella", HeadSeatY());
		M1Part& nut =
			AddOnStud(parts, "m1_dado_testata_", i, HeadNutNode(i), "M1_Dado_M7", "Dado M7 testata n.", "dado", nutY);
		nut.spinTurns = 4;
		// The stud's thread is counted from its lower end, which is where AddStuds places it.
		nut.axialDeg = ThreadPhaseDeg(nutY - StudBottomY(), M7Pitch);
	}
}

} // namespace

// The order of these calls is the order of assembly: case fasteners follow the closed crankcase,
// studs come before the cylinder that slides over them, head nuts after the head, cowl and plug
// last.
std::vector<M1Part> Parts() {
	std::vector<M1Part> parts;
	Add(parts, Crankcase);
	AddCaseFasteners(parts);
	AddStuds(parts);
	Add(parts, PistonAndCylinder);
	AddHeadFasteners(parts);
	Add(parts, OnTheHead);
	return parts;
}

std::vector<std::string> MeshNames() { return MeshNamesOf(Parts()); }

// A unit vector in the plane across the cylinder, measured from +z towards +x: 0 degrees gives +z,
// 90 gives +x.
Vec3 RingPinDir() { return {std::sin(RingPinAngleDeg * DegToRad), 0, std::cos(RingPinAngleDeg * DegToRad)}; }

// Starts a chain upwards from the cylinder's top: the sloping squish band, then the dome's depth,
// then the plug's reach. A change to CylTopY moves all three heights.
float ChamberBaseY() { return CylTopY() + SquishBandWidth * std::tan(SquishBandAngleDeg * DegToRad); }
float ChamberApexY() { return ChamberBaseY() + DomeDepth; }
float PlugSeatY() { return ChamberApexY() + PlugReach; }

float PistonTravel(float crankDeg) {
	// The root is the rod's reach along the cylinder once the crank pin stands r times sine to the
	// side; Rod must not be shorter than r. At 0 degrees the travel is 0, at 180 it is 2r, the
	// full stroke. At 90 it is already more than half, because the rod leans.
	const float r = CrankR(), sine = std::sin(crankDeg * DegToRad), cosine = std::cos(crankDeg * DegToRad);
	return (1 - cosine) * r + Rod - std::sqrt(Rod * Rod - r * r * sine * sine);
}

/// The port opens half its duration before bottom dead centre; there its top is level with the crown's edge.
float PortTopAboveBase(float durationDeg) { return CrownEdgeY() - PistonTravel(180 - durationDeg / 2) - DeckHeight; }

// Inverts PistonTravel by bisection, which works because travel only grows between top and bottom
// dead centre. Forty halvings of 180 degrees go beyond what a float can tell apart. A port top at
// the crown's edge or higher comes out near 360, one below the crown's lowest place near 0.
float DurationFromTop(float portTopY) {
	const float travel = CrownEdgeY() - portTopY;
	float low = 0, high = 180; // degrees after top dead centre
	for (int i = 0; i < 40; ++i) {
		const float middle = (low + high) / 2;
		(PistonTravel(middle) < travel ? low : high) = middle;
	}
	// The port is open from this angle to bottom dead centre and as long again on the way up:
	// opening at 95 degrees gives 170.
	return (180 - (low + high) / 2) * 2;
}

// PortTopAboveBase counts from the bare deck, while CylBaseY includes the base gasket. The sum
// therefore sits higher by the gasket's thickness, and DurationFromTop gives a little more for it
// than the documented duration.
float ExhaustTopY() { return PortTopAboveBase(ExhaustDurationDeg) + CylBaseY(); }
float TransferTopY() { return PortTopAboveBase(TransferDurationDeg) + CylBaseY(); }

std::array<int, CaseBolts.size()> CaseCrossOrder() {
	Vec2 centre{0};
	// The mean of all bolt positions, about (-0.8, -73.7), well below the crank axis; angles taken
	// about the axis itself would give another sequence.
	for (const M1CaseBolt& bolt : CaseBolts) centre += Vec2{bolt.x, bolt.y} / float(CaseBolts.size());

	std::array<int, CaseBolts.size()> round; // the bolts as they stand around the centre
	std::iota(round.begin(), round.end(), 0);
	const auto angle = [&](int i) { return std::atan2(CaseBolts[i].y - centre.y, CaseBolts[i].x - centre.x); };
	// Ascending atan2 runs from -180 to 180 degrees, so bolt 6, at about -160, comes first.
	std::sort(round.begin(), round.end(), [&](int a, int b) { return angle(a) < angle(b); });

	// Steps five places on and mostly three back around the ring, using each of the ten once; the
	// order starts with bolts 6, 0, 4, 8. It is written for ten bolts and must be redone if
	// CaseBolts changes in number.
	constexpr std::array across{0, 5, 2, 7, 4, 9, 1, 6, 3, 8};
	std::array<int, CaseBolts.size()> order;
	for (size_t k = 0; k < order.size(); ++k) order[k] = round[across[k]];
	return order;
}

// Only the fraction of a turn counts, and it is taken backwards: 3.25 mm at pitch 1 leaves a
// quarter turn, -90, which Repeat brings to 270. Whole turns give 0. The pitch must not be zero.
float ThreadPhaseDeg(float axialOffsetMm, float pitchMm) {
	const float turns = axialOffsetMm / pitchMm;
	return Engine::Repeat(-360 * (turns - std::floor(turns)), 360);
}

// Crankcase names carry two digits, stud and head names one, as in "bullone_carter_01" and
// "prigioniero_1".
std::string BoltNode(int index) { return TwoDigits("bullone_carter_", index); }
std::string CaseWasherNode(int index) { return TwoDigits("rondella_carter_", index); }
std::string CaseGrowerNode(int index) { return TwoDigits("grower_carter_", index); }
std::string CaseNutNode(int index) { return TwoDigits("dado_carter_", index); }
std::string StudNode(int index) { return Numbered("prigioniero_", index); }
std::string HeadWasherNode(int index) { return Numbered("rondella_testata_", index); }
std::string HeadNutNode(int index) { return Numbered("dado_testata_", index); }

std::vector<std::string> CaseFastenerNodes() {
	std::vector<std::string> nodes;
	for (int i = 0; i < int(CaseBolts.size()); ++i)
		for (auto node : {BoltNode, CaseWasherNode, CaseGrowerNode, CaseNutNode}) nodes.push_back(node(i));
	return nodes;
}

std::vector<std::string> HeadStackNodes() {
	std::vector<std::string> nodes;
	for (int i = 0; i < int(Studs.size()); ++i)
		for (auto node : {HeadWasherNode, HeadNutNode}) nodes.push_back(node(i));
	// Must stay equal to the cowl's node in OnTheHead, which is written out there as well.
	nodes.push_back("cuffia");
	return nodes;
}

// Rounds to whole millimetres, as the bolt's label does: 45 gives "M1_Bullone_M7x45". Each length
// in CaseBolts needs a model of that name.
std::string BoltMesh(float lengthMm) { return "M1_Bullone_M7x" + std::to_string(Engine::RoundToInt(lengthMm)); }

} // namespace Torvella::EngineModule1Spec

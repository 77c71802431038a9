/*
 * Furnishes the foot of the back wall: shelving with tyres, cans and boxes on it, and a chest of
 * drawers under two flags. `Props` runs one step per group, and each makes its own materials and
 * adds its nodes under the showroom. The steps hand nothing to each other; what holds them
 * together are the constants for the shelving and the chest. Some heights and depths are plain
 * numbers fitted to those constants, so they have to be moved along by hand.
 */
#include "engine/core/random.h"
#include "hub/showroom/room/room.h"

namespace Torvella::AllodolaSim::ShowroomKit {

using namespace Engine;

namespace {

constexpr float ShelfX = -3.1f, ShelfZ = -6.185f;       // middle of the shelving
// These are the middles of the boards. A thing stands on one when its own middle is at height +
// `BoardTop` + half its size.
constexpr float Boards[] = {0.12f, 0.6f, 1.08f, 1.56f}; // heights
constexpr float BoardTop = 0.015f;                      // above a board's middle
constexpr Vec3 ChestCentre{2.7f, 0.52f, -6.2f};

struct Can {
	Colour main, band;
};
constexpr Can Cans[] = {
	{{0.72f, 0.08f, 0.06f}, {0.95f, 0.92f, 0.82f}}, {{0.95f, 0.7f, 0.08f}, {0.1f, 0.1f, 0.1f}},
	{{0.06f, 0.36f, 0.18f}, {0.95f, 0.85f, 0.3f}},  {{0.08f, 0.22f, 0.55f}, {0.95f, 0.95f, 0.95f}},
	{{0.92f, 0.45f, 0.08f}, {0.12f, 0.12f, 0.14f}},
};

void AddShelving(Node& showroom) {
	const MaterialPtr upright = Lit("Montante_scaffale", {0.65f, 0.12f, 0.05f}, 0.35f, 0.5f);
	const MaterialPtr board = Lit("Ripiano", {0.55f, 0.56f, 0.58f}, 0.7f, 0.42f,
								  {.albedo = Tex("lamiera_albedo"), .normal = Tex("lamiera_normal"), .bump = 0.6f});
	// The two z values lie evenly about `ShelfZ`. The posts reach from the floor to 1.66, a little
	// above the top board.
	for (float x : {-4.7f, ShelfX, -1.5f})
		for (float z : {-6.43f, -5.94f})
			Prim(Mesh::Cube(), "Montante_scaffale", showroom, upright, {x, 0.83f, z}, {0.05f, 1.66f, 0.05f});
	for (float y : Boards)
		Prim(Mesh::Cube(), "Ripiano", showroom, board, {ShelfX, y, ShelfZ}, {3.26f, 0.03f, 0.55f}, Vec3(0), {3, 1});
}

void AddTyres(Node& showroom) {
	const MaterialPtr rubber = Lit("Gomma", {0.13f, 0.13f, 0.13f}, 0, 0.32f,
								   {.albedo = Tex("gomma_albedo"), .normal = Tex("gomma_normal"), .bump = 0.8f});
	// Every tyre uses the one mesh that `Torus` shares, so they differ only in place and turn.
	const auto add = [&](Vec3 at, const Quat& turn) {
		Obj("Gomma", showroom, Torus(), rubber, at, turn, Vec3(1), 0, true);
	};
	// Three stacks of four on the lowest board. The step of 0.118 is just under a tyre's thickness
	// of 0.1196, so no gap shows between them, and 0.48 between stacks leaves room for the
	// diameter of 0.45. The uneven yaw keeps the treads from lining up.
	for (int stack = 0; stack < 3; ++stack)
		for (int j = 0; j < 4; ++j)
			add({0.48f * float(stack) - 4.28f, 0.19f + 0.118f * float(j), ShelfZ},
				Euler(0, float(37 * stack + 11 * j), 0));
	// The right-hand turn applies first: it spins the tyre about its own axis by 23° more each
	// time, then the 90° about z stands it up with that axis along x. The other way round, the
	// spin would swing the standing tyre about the vertical.
	for (int i = 0; i < 5; ++i) // standing; turned in their own plane first
		add({0.15f * float(i) - 4.4f, 0.835f, ShelfZ}, AngleAxis(90, Forward) * AngleAxis(23.f * float(i), Up));
}

void AddCans(Node& showroom) {
	std::vector<MaterialPtr> labels;
	for (const Can& can : Cans)
		labels.push_back(Lit("Lattina", {1, 1, 1}, 0.55f, 0.62f, {.albedo = CanTex(can.main, can.band)}));
	// The fixed seed gives the same cans on every run. All cans draw from this one sequence, so
	// adding a can or a draw changes those that come after it.
	Random random(11);
	const auto add = [&](float x, float board) {
		const MaterialPtr& label = labels[size_t(random.Next(int(labels.size())))];
		// Half the height: cans are 0.22 or 0.16 tall. A tall one on `Boards[2]` has its middle at
		// 1.08 + 0.015 + 0.11 = 1.205.
		const float half = random.NextFloat() < 0.5f ? 0.11f : 0.08f;
		// Keeps a can of radius 0.06 between z = -6.305 and -6.065, clear of the front and back
		// posts.
		const float z = -6.245f + 0.12f * random.NextFloat(), yaw = 360 * random.NextFloat();
		Prim(Mesh::Cylinder(), "Lattina_olio", showroom, label, {x, board + BoardTop + half, z},
			 {0.12f, 2 * half, 0.12f}, {0, yaw, 0});
	};
	for (int j = 0; j < 9; ++j) add(0.33f * float(j) - 4.52f, Boards[2]);
	for (int j = 0; j < 5; ++j) add(-1.68f - 0.17f * float(j), Boards[1]);
}

void AddTopShelf(Node& showroom) {
	const MaterialPtr cardboard = Lit("Cartone", {0.55f, 0.4f, 0.24f}, 0, 0.18f);
	const MaterialPtr canister = Lit("Tanica", {0.7f, 0.07f, 0.05f}, 0.1f, 0.55f);
	for (int i = 0; i < 4; ++i) {
		// The height is fitted to the top board: 1.75 less half of 0.36 is 1.57, about the board's
		// upper face at 1.575.
		const Vec3 at{0.78f * float(i) - 4.3f, 1.75f, ShelfZ}, turn{0, 7 * float(i), 0};
		if (i % 2 == 0)
			Prim(Mesh::Cube(), "Scatolone", showroom, cardboard, at, {0.55f, 0.36f, 0.42f}, turn);
		else
			Prim(Mesh::Cube(), "Tanica", showroom, canister, at, {0.2f, 0.36f, 0.34f}, turn);
	}
}

void AddChest(Node& showroom) {
	const MaterialPtr red = Lit("Cassettiera", {0.66f, 0.06f, 0.04f}, 0.25f, 0.7f);
	const MaterialPtr chrome = Lit("Cromo", {0.85f, 0.85f, 0.86f}, 1, 0.92f);
	const MaterialPtr dark = Lit("Scuro", {0.03f, 0.03f, 0.035f}, 0.2f, 0.4f);
	const float x = ChestCentre.x;
	Prim(Mesh::Cube(), "Cassettiera", showroom, red, ChestCentre, {0.78f, 1, 0.46f});
	// Only x follows `ChestCentre`. The z values are fitted to the chest's front at -6.2 + 0.23 =
	// -5.97: the dark strips begin there and stand out by 4 mm, so they are not swallowed by the
	// red box.
	for (int i = 0; i < 6; ++i) {
		const float y = 0.92f - 0.15f * float(i);
		Prim(Mesh::Cube(), "Fuga_cassetto", showroom, dark, {x, y - 0.07f, -5.968f}, {0.74f, 0.006f, 0.004f});
		Prim(Mesh::Cube(), "Maniglia", showroom, chrome, {x, y, -5.955f}, {0.36f, 0.018f, 0.02f});
	}
}

/// Crossed above the chest; the chequered one is the mirror image.
void AddFlags(Node& showroom) {
	const MaterialPtr pole = Lit("Asta", {0.7f, 0.7f, 0.72f}, 1, 0.8f);
	const MaterialPtr italian = Lit("Tricolore", {1, 1, 1}, 0, 0.25f, {.albedo = FlagIt()});
	const MaterialPtr chequered = Lit("Scacchi", {1, 1, 1}, 0, 0.3f, {.albedo = FlagCheck()});
	// Draws both faces: the cloth is a single sheet, and mirroring it by a negative scale reverses
	// its winding.
	for (const MaterialPtr& cloth : {italian, chequered}) cloth->Set("_Cull", 0.f);
	for (float side : {-1.f, 1.f}) {
		Node& flag = Node::Create(side < 0 ? "Bandiera_italiana" : "Bandiera_scacchi", &showroom);
		// Both poles turn about the same foot, 28° to either side, since each pole's middle lies
		// half its length above the node.
		flag.SetLocalPose({ChestCentre.x, 1.12f, -6.44f}, Euler(0, 0, 28 * side));
		Prim(Mesh::Cylinder(), "Asta", flag, pole, {0, 0.6f, 0}, {0.022f, 1.2f, 0.022f});
		// The x scale of `-side` makes each cloth fly towards the side its pole leans to. The sign
		// in the phase gives the two different waves.
		Obj("Telo", flag, Cloth(0.64f, 0.42f, 1.3f * side), side < 0 ? italian : chequered, {0, 1.17f, 0.015f},
			Euler(Vec3(0)), {-side, 1, 1}, 0, true);
	}
}

} // namespace

void Props(Node& showroom) {
	AddShelving(showroom);
	AddTyres(showroom);
	AddCans(showroom);
	AddTopShelf(showroom);
	AddChest(showroom);
	AddFlags(showroom);
}

} // namespace Torvella::AllodolaSim::ShowroomKit

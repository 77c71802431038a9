/*
 * Checks what tuning does to the scooter's tree of nodes: front end, chassis work, seat, wheels
 * and race number are placed by named stock parts, hide what they replace and go away when the
 * setup is put back. Some tests use small boxes under the names of stock parts, others the real
 * scooter with a whole tune. A setup may be applied again at any time, so parts are counted by
 * name to find leftovers. Meshes are also measured by their signed volume, which is negative when
 * the faces point inwards.
 */
#include <gmock/gmock.h>

#include "simulation/riding/chassis.h"
#include "support/driver.h"
#include "support/gallery/tuning.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/scooter/paint_booth.h"
#include "visuals/tuning/body_field.h"
#include "visuals/tuning/chassis_meshes.h"
#include "visuals/tuning/front_end/front_end.h"
#include "visuals/tuning/front_end/mesh_kit.h"
#include "visuals/tuning/seat.h"
#include "visuals/tuning/tuning_part.h"
#include "visuals/tuning/wheel_meshes.h"
#include "visuals/tuning/wheels.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Box, Engine::MeshRenderer, Engine::Node, Engine::Vec2, Engine::Vec3;
using testing::ElementsAre;

namespace {

class Tuning : public testing::Test {
protected:
	// Stands before the scooter, because members are built in this order and the game must be up
	// when the node is created.
	Tests::Driver game{"", {.pictures = false}};
	Node& scooter = Node::Create("Scooter");

	Node& Part(std::string_view name, Vec3 centre, Vec3 size, Node* parent = nullptr) {
		return AllodolaVisualPrim::Box(parent ? *parent : scooter, name, centre, size, Engine::MaterialPtr());
	}
	// False both for a part that is missing and for one that is hidden; where the difference
	// matters, use Count. A node that is found must have a mesh renderer on it or below it.
	bool Shows(std::string_view name) const {
		const Node* node = scooter.Find(name);
		return node && node->GetBelow<MeshRenderer>()->Shown();
	}
	// Includes hidden renderers, so a result of 0 means that the part was not built at all.
	int Count(std::string_view name) const {
		int count = 0;
		for (const MeshRenderer* renderer : scooter.AllBelow<MeshRenderer>()) count += renderer->node().name == name;
		return count;
	}
	static PartData PartNamed(std::string id) {
		PartData part;
		part.id = std::move(id);
		return part;
	}
};

/// Six times the volume that a closed mesh encloses as it stands in the world; negative when it is inside out.
float Volume(const MeshRenderer& renderer) {
	const Engine::Mesh& mesh = *renderer.GetMesh();
	const Engine::Mat4& world = renderer.node().World();
	// For a closed mesh the sum is the same from any point; one in the middle keeps the numbers
	// small and the rounding low.
	const Vec3 middle = mesh.bounds.Centre();
	float volume = 0;
	for (const auto& corners : mesh.submeshes)
		for (size_t i = 0; i < corners.size(); i += 3) {
			const auto at = [&](size_t k) {
				return Engine::TransformVector(world, mesh.vertices[corners[i + k]] - middle);
			};
			// Each term is six times the signed volume of the tetrahedron between the middle and
			// one triangle. A cube with sides of 1 adds up to 6.
			volume += glm::dot(at(0), glm::cross(at(1), at(2)));
		}
	// Mirroring reverses the winding, and with it the sign, though the mesh still looks right from
	// outside.
	return Engine::Mirrors(world) ? -volume : volume;
}

} // namespace

// The real scooter with all that it can wear

TEST_F(Tuning, LookAppliedAgainStaysAsItIs) {
	const Tests::Tune &racer = Tests::TuneNamed("Racer"), &stock = Tests::TuneNamed("Stock");
	VehicleVisual& visual = Tests::ShowTuned(racer);
	Node& root = *visual.pitchPivot;
	// Comparing ids and not names reveals a rebuild: a part replaced by its exact likeness would
	// be another node.
	const auto seen = [&] {
		std::vector<std::pair<uint64_t, uint64_t>> all; // node and mesh, as long as they are shown
		for (const MeshRenderer* renderer : root.AllBelow<MeshRenderer>())
			if (renderer->Shown()) all.emplace_back(renderer->node().id, renderer->GetMesh()->id);
		return all;
	};
	const auto first = seen();
	Tests::ApplyTune(visual, racer);
	EXPECT_EQ(seen(), first);

	Tests::ApplyTune(visual, stock);
	// With the stock tune nothing that is still in the tree may belong to a tuned part, shown or
	// not.
	for (const MeshRenderer* renderer : root.AllBelow<MeshRenderer>())
		EXPECT_FALSE(renderer->node().GetInParents<TuningPart>()) << renderer->node().name;
	for (const char* part : {"ALD_sella", "ALD_forcella", "ALD_ruota_ant_pneumatico", "ALD_ruota_post_cerchio"})
		EXPECT_TRUE(root.Find(part)->Get<MeshRenderer>()->Shown()) << part;
	Tests::ApplyTune(visual, racer);
	// The parts were removed and built anew in between, so their ids may differ and just their
	// number is compared.
	EXPECT_EQ(seen().size(), first.size());
}

TEST_F(Tuning, NothingIsInsideOut) {
	for (const char* name : {"Racer", "Street"})
		for (const MeshRenderer* renderer : Tests::ShowTuned(Tests::TuneNamed(name)).node().AllBelow<MeshRenderer>())
			if (renderer->node().GetInParents<TuningPart>()) {
				EXPECT_GT(Volume(*renderer), -1e-8f) << renderer->node().name; // 0: a sheet seen from both sides
			}
}

// The front end

TEST_F(Tuning, FrontEndShowsWhatIsFitted) {
	// The tyre hangs one level deeper than the other parts, so it is not found among the scooter's
	// direct children.
	Part("ALD_ruota_ant_pneumatico", {0, 0.2f, 1.2f}, {0.08f, 0.4f, 0.4f}, &Node::Create("Hub", &scooter));
	Part("ALD_cuffia_manubrio", {0, 1, 0.9f}, Vec3(0.1f));
	// The last name differs from the fork's in its ending alone and must stay visible, while the
	// one with a suffix after two underscores has to go with the fork.
	for (const char* stock : {"ALD_forcella", "ALD_forcella__hex_01", "ALD_forcellone"})
		Part(stock, {0.1f, 0.3f, 1.2f}, Vec3(0.02f));
	const struct {
		bool fork, shocks;
		// The radius is half the diameter in metres: 200 mm gives 0.1. The case with 0 has no disc
		// to measure.
		float discMm, discRadius; // mm, m
		std::vector<std::string> built, missing;
	} cases[] = {
		{true,
		 false,
		 200,
		 0.1f,
		 {"Avantreno_Biscotto_nervatura", "Avantreno_Ammortizzatore_piattello", "Avantreno_Pompa_Radiale",
		  "Avantreno_Tubo_Treccia_alto"},
		 {"Avantreno_Tamburo"}},
		{true, true, 220, 0.11f, {"Avantreno_Ammortizzatore_serbatoio"}, {"Avantreno_Ammortizzatore_piattello"}},
		{false,
		 true,
		 0,
		 0,
		 {"Avantreno_Tamburo", "Avantreno_Tamburo_piatto"},
		 {"Avantreno_Biscotto_nervatura", "Avantreno_Pompa_Radiale", "Avantreno_Tubo_Treccia"}},
	};
	for (const auto& want : cases) {
		ChassisSetup setup;
		setup.fork = want.fork, setup.shocks = want.shocks, setup.discDiaMm = want.discMm;
		// The second call has to replace what the first one built; if it added to it, the counts
		// below would be 2.
		for (int twice = 0; twice < 2; ++twice) AllodolaFrontEnd::Apply(&scooter, setup);
		for (const std::string& part : want.built) EXPECT_EQ(Count(part), 1) << part;
		for (const std::string& part : want.missing) EXPECT_EQ(Count(part), 0) << part;
		EXPECT_FALSE(Shows("ALD_forcella") || Shows("ALD_forcella__hex_01"));
		EXPECT_TRUE(Shows("ALD_forcellone"));
		if (want.discRadius > 0) {
			const Box disc = scooter.Find("Avantreno_Disco_Margherita")->Get<MeshRenderer>()->MeshBounds();
			EXPECT_NEAR(disc.Size().y / 2, want.discRadius, 1e-3f);
			// The tyre is 0.08 wide and so ends at 0.04; the disc begins 4 mm beyond it.
			EXPECT_NEAR(disc.min.x, 0.044f, 1e-4f); // on the right
		}
	}
	// An empty setup is the way back: stock parts are shown again and no built part is left.
	AllodolaFrontEnd::Apply(&scooter, {});
	EXPECT_TRUE(Shows("ALD_forcella") && Shows("ALD_forcella__hex_01"));
	EXPECT_FALSE(scooter.GetBelow<TuningPart>());
}

TEST_F(Tuning, ShopShowsSinglePartsOfTheFrontEnd) {
	// A null name marks an article that is not part of the front end, for which the preview has to
	// report false.
	const std::pair<const char*, const char*> parts[] = {{"other:freni_pompa", "Avantreno_Pompa_Radiale"},
														 {"other:sospensione", "Avantreno_Ammortizzatore_serbatoio"},
														 {"other:freni_disco", "Avantreno_Disco_Margherita"},
														 {"other:freni_conversione", "Avantreno_Stelo_Forcella"},
														 {"other:freni_pinza", "Avantreno_Pinza_Radiale_ponte"},
														 {"other:freni_tubo", "Avantreno_Tubo_Treccia"},
														 {"other:freni_mozzo", "Avantreno_Mozzo_Portadisco"},
														 {"other:sella", nullptr}};
	for (const auto& [function, part] : parts) {
		Node& window = Node::Create(function);
		EXPECT_EQ(AllodolaFrontEnd::BuildPreview(window, function), part != nullptr) << function;
		// The null name is tested first, so the search runs only with a real one.
		EXPECT_EQ(part && window.Child(part), part != nullptr) << function;
	}
}

TEST_F(Tuning, PaintLeavesBuiltPartsAlone) {
	Part("ALD_ruota_ant_pneumatico", {0, 0.2f, 1.2f}, {0.08f, 0.4f, 0.4f});
	Part("ALD_cuffia_manubrio", {0, 1, 0.9f}, Vec3(0.1f));
	ChassisSetup setup;
	setup.fork = true;
	AllodolaFrontEnd::Apply(&scooter, setup);
	PaintState red;
	red.colorName = "Rosso Corsa";
	// Of the two stock boxes one counts as painted. A higher number would mean that tyre or built
	// parts were painted as well.
	EXPECT_EQ(PaintBoothSystem::Apply(&scooter, &red), 1);
	EXPECT_TRUE(scooter.Find("Avantreno_Pompa_Radiale")->Get<MeshRenderer>()->GetOverrides().Empty());
}

TEST_F(Tuning, MeshKitDrawsSolidsOnBothSides) {
	using namespace AllodolaFrontEnd;
	// The point (1, 1) lies inside and is dropped. The others come back anticlockwise, starting at
	// (0, 0), whatever order they were given in.
	EXPECT_THAT(Hull({{0, 0}, {2, 2}, {1, 1}, {2, 0}, {0, 2}}),
				ElementsAre(Vec2(0, 0), Vec2(2, 0), Vec2(2, 2), Vec2(0, 2)));
	// A mirror image reverses the winding of its triangles, which has to be allowed for if the
	// volume is to be positive in both rounds.
	for (const bool mirror : {false, true}) {
		// A new parent for each round, so that the search by name below finds the solid of this
		// round.
		Node& parent = Node::Create("Parts", &scooter);
		const Ctx ctx{scooter, parent, Vec3(0), mirror};
		Outline square{{0, 0}, {20, 0}, {20, 20}, {0, 20}};
		// Sizes are in millimetres, and each point of the profile gives the way along the axis,
		// then the radius. The centre at 5 comes out at 0.005 m, or -0.005 when mirrored, and the
		// height of 3 at 0.003.
		ctx.Lathe("Lathe", {5, 0, 0}, Engine::Up, {{0, 0}, {0, 15}, {3, 15}, {3, 0}}, 32, nullptr);
		ctx.Extrude("Extrude", square, 2, 6, nullptr);
		ctx.Frame("Frame", square, 3, 2, 6, nullptr);
		ctx.Box("Box", {5, 5, 5}, {Engine::Right, Engine::Up, Engine::Forward}, {1, 2, 3}, nullptr);
		ctx.SuperPrism("SuperPrism", Vec3(0), Engine::Up, Engine::Forward, {9, 5}, -2, -8, 4, nullptr);
		ctx.Knurl("Knurl", Vec3(0), Engine::Forward, 9, 8, 7, 24, nullptr);
		ctx.HoledDisc("HoledDisc", 2, 5, 30, 100, 12, 4, {{{60, 0}, 6}}, nullptr);
		ctx.Helix("Helix", Vec3(0), {0, 100, 0}, 13, 2, 6, nullptr);
		ctx.Sweep("Sweep", {Vec3(0), {0, 10, 0}, {10, 20, 0}}, 3, 8, nullptr);
		for (const MeshRenderer* renderer : parent.AllBelow<MeshRenderer>())
			EXPECT_GT(Volume(*renderer), 0) << renderer->node().name << mirror;
		const Box lathe = parent.Child("Lathe")->Get<MeshRenderer>()->MeshBounds();
		EXPECT_NEAR(lathe.Centre().x, mirror ? -0.005f : 0.005f, 1e-5f);
		EXPECT_NEAR(lathe.max.y, 0.003f, 1e-6f);
	}
}

// Frame and body

TEST_F(Tuning, ChassisWorkShowsWhereItIs) {
	for (const auto& [y, z] : {std::pair{0.3f, 0.411f}, {0.5f, 0.407667f}, {0.62f, 0.450667f}, {0.7f, 0.464f}})
		EXPECT_NEAR(ChassisMeshes::SeatWallZ(y), z, 1e-5f) << y;

	ChassisSetup setup;
	ChassisState frame;
	// Applies the present state before it counts. Setup and frame are taken by reference, so
	// changes made between the calls below take effect.
	const auto shows = [&](const char* part) {
		ChassisMeshes::Apply(&scooter, setup, &frame);
		return Count(part);
	};
	EXPECT_EQ(shows("Tubo"), 0);
	frame.barWelded = frame.cracked = true;
	EXPECT_EQ(shows("Piastra_retroscudo_bullone-1"), 1);
	EXPECT_EQ(shows("Crepa_5"), 1);
	EXPECT_EQ(shows("Stelo_cromato"), 0);
	// The frame is still marked as cracked here; once it is welded, the crack must disappear all
	// the same.
	frame.welded = setup.damper = true;
	EXPECT_EQ(shows("Crepa_5"), 0);
	EXPECT_EQ(shows("Stelo_cromato"), 1);

	Node& coil = Node::Create("Molla", &scooter);
	ChassisMeshes::Spring(coil, "Filo", {0, 1, 0}, {0, 1.1f, 0}, 0.02f, 3, 0.002f, nullptr);
	// Three turns in 30 pieces, so each covers 36 degrees. The last is placed one step before the
	// end: its height is 1 + 0.1 * 29 / 30 = 1.0967, and its x is 0.02 * cos 36° = 0.0162.
	EXPECT_EQ(coil.Children().size(), 30u);
	EXPECT_LT(glm::distance(coil.Child("Filo_30")->Position(), {0.0162f, 1.0967f, 0.0118f}), 1e-3f);
}

TEST_F(Tuning, SeatFollowsThePartAndTheBody) {
	Node& stock = Part("ALD_sella", {0, 0.74f, 0.3f}, {0.24f, 0.1f, 0.6f});
	Part("ALD_sella__vite_01", {0, 0.74f, 0}, Vec3(0.01f));
	const PartData racing = PartNamed("sella_racing"), saddle = PartNamed("sella_corta"),
				   original = PartNamed(std::string(SeatSystem::Stock));
	SeatSystem::Apply(&scooter, &saddle);
	EXPECT_TRUE(Shows("Imbottitura") && Shows("Gobba"));
	// The screw is a node beside the seat and not below it, so it has to be hidden by its name.
	EXPECT_FALSE(Shows("ALD_sella") || Shows("ALD_sella__vite_01"));
	SeatSystem::Apply(&scooter, &racing);
	EXPECT_TRUE(Shows("Guscio") && Shows("Cuscino"));
	// This piece came with the saddle; seeing it now would mean that the earlier seat was left
	// behind.
	EXPECT_FALSE(Shows("Gobba"));
	stock.SetActive(false); // taken off
	// With the stock seat inactive there is no place to fit another, so even the one that was
	// already built has to go.
	SeatSystem::Apply(&scooter, &racing);
	EXPECT_FALSE(scooter.Child("Sella_Elaborata"));
	stock.SetActive(true);
	SeatSystem::Apply(&scooter, &original);
	EXPECT_TRUE(Shows("ALD_sella") && Shows("ALD_sella__vite_01"));

	// Two floors, one above the other.
	const auto floor = [](float y) { return std::vector<Vec3>{{-1, y, -1}, {-1, y, 3}, {3, y, -1}}; };
	std::vector<Vec3> floors = floor(0.5f);
	for (const Vec3 corner : floor(0.7f)) floors.push_back(corner);
	// The long edge of each triangle runs along x + z = 2 and so just touches the corner (1, 1):
	// both floors cover the whole square from -1 to 1.
	const SeatSystem::TriangleHeightIndex index(floors, -1, 1, -1, 1, 8);
	EXPECT_EQ(index.Count(), 2);
	// Between the heights 0 and 1 both floors qualify, and the upper one is returned unless the
	// last argument is false. A limit of 0.6 leaves the lower one, and from 0.8 to 1 there is
	// none, which gives NaN.
	EXPECT_FLOAT_EQ(index.Query(0, 0, 0, 1), 0.7f);
	EXPECT_FLOAT_EQ(index.Query(0, 0, 0, 1, false), 0.5f);
	EXPECT_FLOAT_EQ(index.Query(0, 0, 0, 0.6f), 0.5f);
	EXPECT_TRUE(std::isnan(index.Query(0, 0, 0.8f, 1)));
}

TEST_F(Tuning, NoFrameStandsOutFromUnderASaddle) {
	Node& root = *Tests::ShowTuned(Tests::TuneNamed("Stock")).pitchPivot;
	// Both ends along z are returned as one pair, so a single distance compares front and rear
	// together.
	const auto reach = [&](std::string_view part) {
		Box box;
		EXPECT_TRUE(AllodolaModelParts::LocalBounds(&root, part, box)) << part;
		return Vec2(box.min.z, box.max.z);
	};
	// Measured before a seat is fitted, to be compared with the last state.
	const Vec2 whole = reach("ALD_serbatoio_telaio");
	const PartData saddle = PartNamed("sella_corta"), racing = PartNamed("sella_racing");
	SeatSystem::Apply(&root, &saddle);
	EXPECT_LT(glm::distance(reach("ALD_serbatoio_telaio"), reach("Imbottitura")), 0.001f);
	SeatSystem::Apply(&root, &racing);
	// Shortening under the saddle must not be permanent: with the other seat the part has its full
	// reach again.
	EXPECT_LT(glm::distance(reach("ALD_serbatoio_telaio"), whole), 0.001f);
}

// Wheels

TEST_F(Tuning, WheelsWearWhatIsFitted) {
	Node& tyre = Part("ALD_ruota_post_pneumatico", {0, 0.2f, 0}, {0.08f, 0.4f, 0.4f});
	Part("ALD_ruota_post_cerchio", {0, 0.2f, 0}, {0.05f, 0.27f, 0.27f});
	tyre.SetLocalScale({-0.08f, 0.4f, 0.4f}); // a mirrored wheel
	const PartData sport = PartNamed("gomme_sport_soft"), unknown = PartNamed("gomme_strane"),
				   black = PartNamed("cerchi_lega_5r_nero"), gold = PartNamed("cerchi_lega_10r_oro"),
				   sheet = PartNamed("cerchi_lamiera");
	const auto rimColour = [&] {
		return scooter.Find("Canale")->Get<MeshRenderer>()->Materials()[0]->GetColour("_BaseColor");
	};
	WheelSystem::Apply(&scooter, &sport, &black, "");
	EXPECT_TRUE(Shows("Battistrada") && Shows("Fascia_1") && Shows("Bordo_B"));
	// Pieces are numbered from 0, so a set of five ends at Razza_4. The sum is 1 when that one
	// exists once and Razza_5 does not.
	EXPECT_EQ(Count("Razza_4") + Count("Razza_5"), 1);
	// The parent's x scale is negative; a second negative below it cancels the mirroring.
	EXPECT_EQ(tyre.Child(WheelSystem::TireChild)->LocalScale().x, -1);
	EXPECT_FALSE(tyre.Get<MeshRenderer>()->Shown());

	WheelSystem::Apply(&scooter, &sport, &black, "Rosso Corsa"); // turned lips are painted over
	EXPECT_FALSE(scooter.Find("Bordo_B"));
	EXPECT_EQ(rimColour(), WheelSystem::RimColors[2].colour);
	WheelSystem::Apply(&scooter, &unknown, &gold, "Verde Marcio");
	// Tyre and rim are decided separately: the unknown tyre leaves the stock one in view, while
	// the rim is still replaced.
	EXPECT_TRUE(tyre.Get<MeshRenderer>()->Shown() && Shows("Razza_9"));
	EXPECT_EQ(rimColour(), Engine::Colour(0.83f, 0.62f, 0.18f));
	// Without a tyre and with the plain rim there is nothing to build, and what was built before
	// is gone.
	WheelSystem::Apply(&scooter, nullptr, &sheet, "");
	EXPECT_FALSE(scooter.GetBelow<TuningPart>());
}

TEST_F(Tuning, TyresOfOneSizeShareTheirMesh) {
	const auto mesh = [&](int kind) {
		return WheelSystem::BuildTire(scooter, kind, 0.2f, 0.08f, nullptr, 0.63f).Get<MeshRenderer>()->GetMesh();
	};
	// One kind in one size hands out the same mesh each time, so a change to it would show on all
	// tyres that use it. Another kind must get its own.
	EXPECT_EQ(mesh(3), mesh(3));
	EXPECT_NE(mesh(3), mesh(1));
	EXPECT_EQ(mesh(3)->vertices.size(), 193u * 75);
	EXPECT_TRUE(WheelSystem::Groove(3, -0.35f, 7));
	EXPECT_FALSE(WheelSystem::Groove(3, 0.5f, 0));
	EXPECT_TRUE(WheelSystem::Groove(1, 0, 5));
	// The same closed outline, listed in both directions. The faces have to point outwards either
	// way, so the caller need not care how a profile runs.
	const Vec2 ring[] = {{-1, 3}, {1, 3}, {1, 2}, {-1, 2}, {-1, 3}},
			   back[] = {{-1, 3}, {-1, 2}, {1, 2}, {1, 3}, {-1, 3}};
	for (const auto& profile : {std::span(ring), std::span(back)}) {
		// The second point has x = 1 in one list and -1 in the other, which gives each mesh its
		// own name.
		const auto turned = WheelSystem::Lathe(profile, 24, "Prova" + std::to_string(profile[1].x));
		EXPECT_GT(Volume(MeshRenderer::Create("Anello", &scooter, turned, {nullptr})), 0);
	}
}

// The race number

TEST_F(Tuning, RaceNumberGoesWithItsPanel) {
	Part("ALD_scocca", {0, 0.4f, 0.5f}, Vec3(0.3f));
	Node& cowl = Part("ALD_cofano_dx", {0.18f, 0.45f, 0.2f}, {0.04f, 0.3f, 0.3f});
	Part("ALD_sportello_bauletto", {-0.18f, 0.45f, 0.2f}, {0.04f, 0.3f, 0.3f});
	PaintBoothSystem::RaceNumber(scooter, 7, {1, 1, 1});
	EXPECT_TRUE(Shows("Tabella_0") && Shows("Tabella_1"));
	Node& floor = Node::Create("Floor");
	cowl.SetParent(&floor); // laid aside
	// The plates follow their panels as the game runs, so a frame has to pass before the change
	// can be seen.
	game.Frames(1);
	EXPECT_FALSE(Shows("Tabella_0"));
	EXPECT_TRUE(Shows("Tabella_1"));
	cowl.SetParent(&scooter);
	game.Frames(1);
	// Putting the panel back is enough; the number is not applied a second time.
	EXPECT_TRUE(Shows("Tabella_0"));
}

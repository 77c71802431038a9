/*
 * Checks the scooter's model and its manifest against the names, places and sizes that the game
 * relies on. A Scooter loads a .glb and works out one pose per node in the model's space; the
 * model tests then measure boxes, cast rays and walk up the parents through those poses. The
 * manifest tests compare the listed parts and fasteners with the nodes and take the whole scooter
 * apart and together again through DisassemblyLogic. The detailed model is shared through
 * Scooter::Get() and is const, so the tests can run in any order.
 */
#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/resources.h"
#include "engine/rays/triangle_tree.h"
#include "engine/render/model.h"
#include "simulation/dismantling.h"

using namespace Torvella;
using namespace Torvella::Engine;

namespace {

/// The scooter's model with every node where it stands. Metres.
class Scooter {
public:
	struct Place {
		const Model::Part* part;
		// An index into places, which has the same order as the model's parts; negative for a node
		// at the top.
		int parent;
		Mat4 pose{1};
	};
	std::vector<Place> places;

	// Builds the poses in a single pass. It throws when the file is missing, because the ASSERT
	// macros of GoogleTest can't be used in a constructor; the exception fails the test that asked
	// for the model.
	explicit Scooter(std::string_view file = "Models/Allodolina_Vuvoderad_RU3") {
		const auto path = Resources::Find(file, {".glb"});
		if (!path) throw std::runtime_error("there is no scooter");
		model = Model::FromGlb(file, Files::ReadBytes(*path));
		// Parents must come before their children in the model's list: a part with parent 4 reads
		// places[4].pose, which has to be there already.
		for (const Model::Part& part : model->parts) {
			const Mat4 own = Compose(part.position, part.rotation, part.scale);
			// The parent's pose stands on the left, so a vertex goes through the part's own
			// transform first and then through those above it.
			places.push_back({&part, part.parent, part.parent < 0 ? own : places[size_t(part.parent)].pose * own});
		}
	}
	// Loaded at the first call and kept until the program ends, so the tests pay for reading the
	// file once. If the constructor throws, the next call tries again.
	static const Scooter& Get() {
		static const Scooter scooter;
		return scooter;
	}

	// Gives the first node of that name, or null. Use it where a missing node is to be reported by
	// an ASSERT; At() is for tests that can't go on without the node.
	const Place* Find(std::string_view name) const {
		for (const Place& place : places)
			if (place.part->name == name) return &place;
		return nullptr;
	}
	const Place& At(std::string_view name) const {
		if (const Place* place = Find(name)) return *place;
		throw std::runtime_error("there is no node " + std::string(name));
	}
	// Follows the parent indices up to a negative one. It starts at the parent, so a node is not
	// below itself, and the ancestor may be several steps up.
	bool IsBelow(const Place& place, std::string_view ancestor) const {
		for (int i = place.parent; i >= 0; i = places[size_t(i)].parent)
			if (places[size_t(i)].part->name == ancestor) return true;
		return false;
	}
	// The point that the node turns about. It may lie well away from the middle of its mesh, and
	// the tests on the needle and the kick lever use just that difference.
	Vec3 Origin(std::string_view name) const { return TransformPoint(At(name).pose, Vec3(0)); }

	/// The node's own mesh, or everything below it as well.
	Box Bounds(std::string_view name, bool whole = false) const {
		// Each vertex is brought into the model's space before it is added, so the box fits
		// tightly even around a turned node. Without a matching mesh it stays as it was
		// constructed.
		Box box;
		for (const Place& place : places)
			if (place.part->mesh && (place.part->name == name || (whole && IsBelow(place, name))))
				for (const Vec3 vertex : place.part->mesh->vertices) box.Add(TransformPoint(place.pose, vertex));
		return box;
	}
	/// From outside towards the node's surface; infinite when the ray misses.
	Vec3 Hit(std::string_view name, Vec3 from, Vec3 way) const {
		// The ray is taken into the mesh's own space instead of moving the mesh. The node must
		// have a mesh, as it is dereferenced unchecked, and nodes nested below it are not tried.
		const Place& place = At(name);
		const Mat4 back = glm::inverse(place.pose);
		float distance = 2;
		Vec3 normal;
		const bool hit = TriangleTree::Of(*place.part->mesh)
							 ->Hit({TransformPoint(back, from), TransformVector(back, way)}, distance, normal);
		// The distance found in the mesh's space is used along the original ray without
		// conversion, which holds as long as poses don't stretch; the first test demands a scale
		// of 1. A miss gives infinity, which no EXPECT_NEAR with a finite value accepts.
		return hit ? from + way * distance : Vec3(INFINITY);
	}

private:
	// Keeps the parts alive that the pointers in places refer to.
	ModelPtr model;
};

// Reads the manifest anew at each call, so a test may do with its copy what it likes. A missing
// file becomes an empty text, and the first manifest test asserts that there are parts at all.
DManifest Manifest() {
	DManifest manifest;
	ReadJson(Resources::Text("Models/Allodolina_Vuvoderad_RU3_manifest").value_or(""), manifest);
	return manifest;
}

} // namespace

/// What the game looks up by name, where it expects it, and how near that must be. Sizes of 0 are free.
TEST(ScooterModel, HasEveryNodeInItsPlace) {
	// Centre and size are checked axis by axis, both with the same tolerance: a centre of 0.12
	// within 0.002 may lie from 0.118 to 0.122. A centre of 0 within 2 leaves the node free for 2
	// m to each side, so such a row asks for little more than a node with a mesh above the ground.
	struct Row {
		const char* name; // without "ALD_"
		Vec3 centre, size;
		float within;
	};
	// clang-format off
	const Row rows[] = {
		{"ruota_post_pneumatico", {0, 0.2032f, 0},            {0.082f, 0.4064f, 0.4064f}, 0.002f},
		{"ruota_ant_pneumatico",  {0, 0.2032f, 1.18f},        {0.082f, 0.4064f, 0.4064f}, 0.002f},
		{"ruota_post_cerchio",    {0, 0.2032f, 0},            {0.054f, 0.273f, 0.273f},   0.002f},
		{"ruota_ant_cerchio",     {0, 0.2032f, 1.18f},        {0.054f, 0.273f, 0.273f},   0.002f},
		{"ruota_post_mozzo",      {0, 0.2032f, 0},            {0, 0, 0},                  0.04f},
		{"ruota_ant_mozzo",       {0, 0.2032f, 1.18f},        {0, 0, 0},                  0.04f},
		{"canotto_sterzo",        {0, 0.72f, 1.02f},          {0.07f, 0, 0},              0.02f},
		{"traversa_forcella",     {0.05f, 0.45f, 1.12f},      {0, 0, 0},                  0.02f},
		{"forcella",              {0, 0, 0},                  {0, 0, 0},                  2},
		{"braccio_oscillante",    {0, 0, 0},                  {0, 0, 0},                  2},
		{"molla_ant",             {0.077f, 0.266f, 1.149f},   {0, 0, 0},                  0.02f},
		{"ammortizzatore_ant",    {0.077f, 0.266f, 1.149f},   {0, 0, 0},                  0.02f},
		{"canotto_inferiore",     {0, 0, 0},                  {0, 0, 0},                  2},
		{"cuffia_manubrio",       {0, 0.97f, 0.93f},          {0.45f, 0, 0},              0.03f},
		{"manopola_sx",           {-0.3f, 0.99f, 0.88f},      {0, 0.041f, 0.041f},        0.01f},
		{"manopola_dx",           {0.3f, 0.99f, 0.88f},       {0, 0.041f, 0.041f},        0.01f},
		{"leva_sx",               {-0.28f, 0.993f, 0.91f},    {0, 0, 0},                  0.01f},
		{"leva_dx",               {0.28f, 0.993f, 0.91f},     {0, 0, 0},                  0.01f},
		{"tachimetro",            {0, 1.05f, 0.91f},          {0.084f, 0, 0.08f},         0.005f},
		{"tachimetro_sede",       {0, 1.04f, 0.92f},          {0, 0, 0},                  0.02f},
		{"tachimetro_lancetta",   {0, 1.05f, 0.91f},          {0, 0, 0},                  0.015f},
		{"faro_vetro",            {0, 0.95f, 1.06f},          {0.127f, 0, 0},             0.01f},
		{"scocca",                {0, 0, 0},                  {0.394f, 0, 0},             2},
		{"cofano_dx",             {0.18f, 0.45f, 0.2f},       {0, 0.23f, 0.33f},          0.02f},
		{"sportello_bauletto",    {-0.18f, 0.45f, 0.2f},      {0, 0.23f, 0.33f},          0.02f},
		{"guarnizione_cofano",    {0.18f, 0.45f, 0.2f},       {0, 0.23f, 0.33f},          0.02f},
		{"guarnizione_bauletto",  {-0.18f, 0.45f, 0.2f},      {0, 0.23f, 0.33f},          0.02f},
		{"griglia_cofano",        {0, 0, 0},                  {0, 0, 0},                  2},
		{"parafango_ant",         {0, 0.33f, 1.19f},          {0.199f, 0.21f, 0.48f},     0.02f},
		{"bordo_scudo",           {0, 0, 0.93f},              {0, 0, 0},                  0.7f},
		{"scritta_scudo",         {0, 0, 0},                  {0, 0, 0},                  2},
		{"stemma_esagono",        {0, 0, 0},                  {0, 0, 0},                  2},
		{"profilo_pedana_dx",     {0.17f, 0.3f, 0.67f},       {0, 0, 0},                  0.02f},
		{"profilo_pedana_sx",     {-0.17f, 0.3f, 0.67f},      {0, 0, 0},                  0.02f},
		{"listello_pedana_1",     {0, 0.295f, 0.72f},         {0.012f, 0, 0.4f},          0.2f},
		{"listello_pedana_2",     {0, 0.295f, 0.72f},         {0.012f, 0, 0.4f},          0.2f},
		{"listello_pedana_3",     {0, 0.295f, 0.72f},         {0.012f, 0, 0.4f},          0.2f},
		{"listello_pedana_4",     {0, 0.295f, 0.72f},         {0.012f, 0, 0.4f},          0.2f},
		{"listello_pedana_5",     {0, 0.295f, 0.72f},         {0.012f, 0, 0.4f},          0.2f},
		{"listello_pedana_6",     {0, 0.295f, 0.72f},         {0.012f, 0, 0.4f},          0.2f},
		{"pedale_freno",          {0.13f, 0.33f, 0.89f},      {0, 0, 0},                  0.02f},
		{"sella",                 {0, 0.735f, 0.23f},         {0.24f, 0.13f, 0.62f},      0.01f},
		{"cinghia_sella",         {0, 0.75f, 0.21f},          {0, 0, 0},                  0.03f},
		{"serbatoio",             {0, 0.63f, 0.235f},         {0, 0, 0},                  0.02f},
		{"cavalletto",            {0, 0.12f, 0.48f},          {0, 0, 0},                  0.02f},
		{"gommino_cavalletto_sx", {-0.12f, 0.025f, 0.5f},     {0, 0, 0},                  0.02f},
		{"gommino_cavalletto_dx", {0.12f, 0.025f, 0.5f},      {0, 0, 0},                  0.02f},
		{"carter_sx",             {0, 0, 0},                  {0, 0, 0},                  2},
		{"carter_dx",             {0, 0, 0},                  {0, 0, 0},                  2},
		{"cilindro",              {0.12f, 0.207f, 0.24f},     {0.093f, 0.114f, 0.106f},   0.01f},
		{"testa",                 {0.12f, 0.212f, 0.31f},     {0, 0, 0},                  0.01f},
		{"candela",               {0.12f, 0.22f, 0.34f},      {0, 0, 0},                  0.01f},
		{"cuffia_cilindro",       {0.12f, 0.212f, 0.273f},    {0, 0, 0},                  0.01f},
		{"albero_motore",         {0, 0, 0},                  {0, 0, 0},                  2},
		{"pistone",               {0.12f, 0.212f, 0.263f},    {0.056f, 0.055f, 0.062f},   0.002f},
		{"volano",                {0.165f, 0.212f, 0.138f},   {0, 0.155f, 0.155f},        0.01f},
		{"coperchio_volano",      {0.17f, 0.212f, 0.138f},    {0, 0, 0},                  0.01f},
		{"feritoie_volano",       {0.17f, 0.212f, 0.138f},    {0, 0, 0},                  0.02f},
		{"carburatore",           {0, 0, 0},                  {0, 0, 0},                  2},
		{"filtro_aria",           {0, 0, 0},                  {0, 0, 0},                  2},
		{"pedale_avviamento",     {0, 0, 0},                  {0, 0, 0},                  2},
		{"braccio_motore",        {0, 0.311f, 0.317f},        {0, 0, 0},                  0.12f},
		{"ammortizzatore_post",   {0.07f, 0.385f, -0.02f},    {0, 0, 0},                  0.02f},
		{"collettore_scarico",    {0, 0, 0},                  {0, 0, 0},                  2},
		{"marmitta",              {-0.11f, 0.182f, 0.33f},    {0, 0, 0},                  0.01f},
		{"terminale_scarico",     {0, 0, 0},                  {0, 0, 0},                  2},
	};
	// clang-format on
	const Scooter& scooter = Scooter::Get();
	for (const Row& row : rows) {
		const std::string name = "ALD_" + std::string(row.name);
		const Scooter::Place* place = scooter.Find(name);
		// An ASSERT, because the next line goes through the pointer. The test ends here, and the
		// rows after the missing node are not looked at.
		ASSERT_TRUE(place) << name;
		ASSERT_TRUE(place->part->mesh) << name << " has no mesh of its own";
		// The node's own mesh without its children, so a tyre or a trim nested in it doesn't shift
		// the centre or widen the size.
		const Box box = scooter.Bounds(name);
		for (int axis = 0; axis < 3; ++axis) {
			EXPECT_NEAR(box.Centre()[axis], row.centre[axis], row.within) << name << ", centre, axis " << axis;
			if (row.size[axis] > 0) {
				EXPECT_NEAR(box.Size()[axis], row.size[axis], row.within) << name << ", size, axis " << axis;
			}
		}
		// The tyres' rows put their underside at 0.2032 - 0.4064 / 2 = 0, and 0 itself fails here.
		// The model has to stay above it by a little of the 2 mm that the rows allow.
		EXPECT_GT(box.min.y, 0) << name << " is below the ground";
	}
	// Lengths in a mesh's own space are then lengths in the model too, which Hit() and the look at
	// the piston's own bounds depend on.
	for (const Scooter::Place& place : scooter.places) EXPECT_EQ(place.part->scale, Vec3(1)) << place.part->name;
}

TEST(ScooterModel, TurnsAndHidesTogetherWhatBelongsTogether) {
	const Scooter& scooter = Scooter::Get();
	// Node and ancestor. The ancestor need not be the direct parent: the rear tyre belongs to its
	// hub, and the hub in turn to the engine's casing, so all of them move when the casing does.
	const std::pair<const char*, const char*> nested[] = {
		{"ALD_ruota_ant_pneumatico", "ALD_ruota_ant_mozzo"},
		{"ALD_ruota_ant_cerchio", "ALD_ruota_ant_mozzo"},
		{"ALD_ruota_ant_tamburo", "ALD_ruota_ant_mozzo"},
		{"ALD_ruota_post_pneumatico", "ALD_ruota_post_mozzo"},
		{"ALD_ruota_post_cerchio", "ALD_ruota_post_mozzo"},
		{"ALD_ruota_post_mozzo", "ALD_carter_sx"},
		{"ALD_manopola_sx", "ALD_cuffia_manubrio"},
		{"ALD_manopola_dx", "ALD_cuffia_manubrio"},
		{"ALD_leva_sx", "ALD_cuffia_manubrio"},
		{"ALD_leva_dx", "ALD_cuffia_manubrio"},
		{"ALD_tachimetro_lancetta", "ALD_cuffia_manubrio"},
		{"ALD_faro_vetro", "ALD_cuffia_manubrio"},
		{"ALD_cavi_manubrio", "ALD_cuffia_manubrio"},
		{"ALD_cresta_parafango", "ALD_parafango_ant"},
		{"ALD_polvere_parafango_ant", "ALD_parafango_ant"},
		{"ALD_cilindro", "ALD_carter_sx"},
		{"ALD_volano", "ALD_carter_sx"},
		{"ALD_marmitta", "ALD_carter_sx"},
		{"ALD_braccio_motore__hex_01", "ALD_carter_sx"},
		{"ALD_ammortizzatore_post__hex_01", "ALD_carter_sx"},
		{"ALD_ammortizzatore_post__hex_02", "ALD_carter_sx"},
	};
	for (const auto& [name, ancestor] : nested) EXPECT_TRUE(scooter.IsBelow(scooter.At(name), ancestor)) << name;
	// Painted panels, seat and stand are measured and hidden with all that is nested in them.
	for (const char* alone : {"ALD_sella", "ALD_cinghia_sella", "ALD_cofano_dx", "ALD_sportello_bauletto",
							  "ALD_filtro_aria", "ALD_collettore_scarico", "ALD_marmitta", "ALD_terminale_scarico"})
		for (const Scooter::Place& place : scooter.places)
			EXPECT_FALSE(scooter.IsBelow(place, alone)) << place.part->name;

	// Axes and places that parts turn about.
	const Vec3 steering = TransformVector(scooter.At("ALD_cuffia_manubrio").pose, Up);
	// The column's up axis leans to the rear, as the front wheel stands at a positive z. The
	// expected direction is atan(0.326 / 0.946), about 19 degrees, off the vertical.
	EXPECT_NEAR(Angle(steering, Vec3{0, 0.946f, -0.326f}), 0, 0.2f);
	// Half the tyre's height of 0.4064 is 0.2032. A hub with its origin elsewhere would make the
	// wheel wobble as it turns, hence a far closer tolerance than for the hub's mesh.
	for (const char* hub : {"ALD_ruota_ant_mozzo", "ALD_ruota_post_mozzo"})
		EXPECT_NEAR(scooter.Origin(hub).y, 0.2032f, 1e-4f);
	// From the pivot to the middle of the mesh, which is the way the needle points.
	const Vec3 needle = scooter.Bounds("ALD_tachimetro_lancetta").Centre() - scooter.Origin("ALD_tachimetro_lancetta");
	EXPECT_LT(needle.x, -0.005f); // at rest it points to the rider's lower left
	EXPECT_LT(needle.z, -0.002f);
	// The kick lever has to reach forward from its pivot by more than 5 cm, measured at the middle
	// of its mesh.
	const Vec3 kick = scooter.Bounds("ALD_pedale_avviamento").Centre() - scooter.Origin("ALD_pedale_avviamento");
	EXPECT_GT(kick.z, 0.05f);
	// Taken from the mesh without its pose, so these are the piston's own axes. The table's 0.056
	// and 0.055 m differ by less than its tolerance of 2 mm and can't tell which side is the
	// longer one.
	const Box piston = scooter.At("ALD_pistone").part->mesh->bounds;
	EXPECT_GT(piston.Size().z, piston.Size().x); // its height, then along its pin
	EXPECT_GT(piston.Size().x, piston.Size().y);
}

TEST(ScooterModel, IsMadeOfWhatTheGameExchangesAndPaints) {
	const Scooter& scooter = Scooter::Get();
	// A lever has two materials, and exactly one of them is known as the blade by "allumin" in its
	// name. With none or two such names it would be unclear what to exchange.
	for (const char* lever : {"ALD_leva_sx", "ALD_leva_dx"}) {
		int blades = 0;
		for (const MaterialPtr& material : scooter.At(lever).part->materials)
			blades += material->name.find("allumin") != std::string::npos;
		EXPECT_EQ(blades, 1) << lever;
		EXPECT_EQ(scooter.At(lever).part->materials.size(), 2u) << lever;
	}
	// Paint colours whole nodes, and these trims are chromed.
	for (const char* trim : {"ALD_cofano_dx", "ALD_sportello_bauletto", "ALD_bordo_scudo", "ALD_scritta_scudo",
							 "ALD_stemma_esagono", "ALD_profilo_pedana_dx", "ALD_profilo_pedana_sx"})
		EXPECT_EQ(scooter.At(trim).part->materials.size(), 1u) << trim;
	for (const Scooter::Place& place : scooter.places)
		if (place.part->mesh) {
			// One normal for each vertex, as both lists are read with the same index.
			EXPECT_EQ(place.part->mesh->normals.size(), place.part->mesh->vertices.size());
		}
}

/// Parts that the game makes itself stand on the body at places of their own.
TEST(ScooterModel, BodyIsWhereAddedPartsMeetIt) {
	// The rays run along one axis each, so a check compares that coordinate of the hit; the other
	// two are still those of the start. At a height of 0.525, a ray from z 0.8 towards the rear
	// must meet the wall at z 0.411, give or take 2 mm.
	const Scooter& scooter = Scooter::Get();
	// The reinforcement bar ends on the wall under the seat.
	for (const auto& [y, z] : {std::pair{0.525f, 0.411f}, {0.555f, 0.421f}, {0.585f, 0.432f}, {0.615f, 0.448f}})
		EXPECT_NEAR(scooter.Hit("ALD_scocca", {0, y, 0.8f}, {0, 0, -1}).z, z, 0.002f) << y;
	// Race numbers lie on the side doors.
	for (const auto& [door, side] : {std::pair{"ALD_cofano_dx", 1.f}, {"ALD_sportello_bauletto", -1.f}}) {
		const Box box = scooter.Bounds(door, true);
		// The outermost plane of the door: the greatest x on the right, the smallest on the left.
		const float face = side > 0 ? box.max.x : box.min.x;
		// Four rays at the corners of a field 13 cm high and 17 cm long around the door's centre.
		// If they all land within 7 mm of the outermost plane, the door is flat enough there for a
		// number.
		for (const float y : {-0.065f, 0.065f})
			for (const float z : {-0.085f, 0.085f})
				EXPECT_NEAR(scooter.Hit(door, {side * 0.4f, box.Centre().y + y, box.Centre().z + z}, {-side, 0, 0}).x,
							face, 0.007f)
					<< door;
	}
	// A cracked frame shows it on the tunnel's side.
	const Box body = scooter.Bounds("ALD_scocca", true), seat = scooter.Bounds("ALD_sella", true),
			  column = scooter.Bounds("ALD_canotto_sterzo");
	// The first point of the crack: 9 cm beside the middle, at 30% of the body's height, and
	// lengthwise halfway between the column and a point a quarter of the seat's length ahead of
	// the seat's centre. With the table's values that is z = (0.23 + 0.62 / 4 + 1.02) / 2, about
	// 0.70.
	Vec3 crack{body.Centre().x + 0.09f, body.min.y + 0.3f * body.Size().y,
			   (seat.Centre().z + seat.Size().z / 4 + column.Centre().z) / 2};
	// Seven points along the crack. The ray comes from the side, and the surface must lie within 3
	// mm of the x that the crack has there, or it would sink in or float.
	for (int i = 0; i <= 6; ++i) {
		EXPECT_NEAR(scooter.Hit("ALD_scocca", {0.3f, crack.y, crack.z}, {-1, 0, 0}).x, crack.x, 0.003f) << i;
		// A zigzag: up 12 mm after even points, down 10 mm after odd ones, always 22 mm ahead and
		// 2 mm outwards. The last point is 132 mm ahead of the first, 6 mm higher and 12 mm
		// further out.
		crack += Vec3{0.002f, i % 2 ? -0.01f : 0.012f, 0.022f};
	}
	// A racing seat stands level on the seat's frame, which counts up to 4 cm into the stock seat.
	for (const float z : {-0.045f, 0.1f, 0.3f, 0.45f}) {
		const float top = scooter.Hit("ALD_serbatoio_telaio", {0.092f, 1, z}, {0, -1, 0}).y;
		EXPECT_NEAR(top, 0.704f, 0.004f) << z;
		// By the table the seat's underside is at 0.735 - 0.13 / 2 = 0.67, which gives a limit of
		// 0.71; the check above lets the frame reach 0.708.
		EXPECT_LT(top, seat.min.y + 0.04f);
	}
	// A steering damper is bolted on just before the shield, as far ahead as the middle of its trim.
	const Vec3 damper{scooter.Bounds("ALD_traversa_forcella").Centre().x + 0.16f, 0.422f, 1.3f};
	// Looks from ahead of the scooter to the rear. The shield has to be met 16 mm behind the
	// middle of its trim, give or take 6 mm.
	EXPECT_NEAR(scooter.Hit("ALD_scocca", damper, {0, 0, -1}).z,
				scooter.Bounds("ALD_bordo_scudo", true).Centre().z - 0.016f, 0.006f);
	// A tuned air filter, 115 mm long, sticks out of the middle of the stock one and stays inside the body.
	const Vec3 filter = scooter.Bounds("ALD_filtro_aria").Centre();
	EXPECT_GT(scooter.Hit("ALD_scocca", {0.4f, filter.y, filter.z}, {-1, 0, 0}).x, filter.x + 0.125f);
	// The ignition switch stands on the handlebar's cover, behind the speedometer.
	const float behind = scooter.Bounds("ALD_tachimetro_sede").min.z - 0.022f;
	const Scooter::Place& cover = scooter.At("ALD_cuffia_manubrio");
	// Searches the vertices instead of casting a ray: one that is higher than 0.99 m and within 18
	// mm of the switch's place, sideways and lengthwise, is enough.
	EXPECT_TRUE(std::any_of(cover.part->mesh->vertices.begin(), cover.part->mesh->vertices.end(), [&](Vec3 vertex) {
		const Vec3 p = TransformPoint(cover.pose, vertex);
		return p.y > 0.99f && std::abs(p.x) < 0.018f && std::abs(p.z - behind) < 0.018f;
	}));
}

// Compares the manifest with the model and with itself. The link between a part and its fasteners
// is written on both sides, so the first loop follows it from the part and the second one from the
// fastener.
TEST(ScooterManifest, NamesNodesAndKnowsItsOwnParts) {
	const Scooter& scooter = Scooter::Get();
	const DManifest manifest = Manifest();
	// Without parts the loops below would have nothing to check and would pass.
	ASSERT_FALSE(manifest.parts.empty());
	const DisassemblyLogic logic(manifest);
	for (const DPart& part : manifest.parts) {
		ASSERT_TRUE(scooter.Find(part.name)) << part.name;
		EXPECT_TRUE(scooter.At(part.name).part->mesh) << part.name << " can't be touched";
		// A part directly on the root has no ancestor to look for. For the others the parent has
		// to be a part of the manifest and also stand above the node in the model, or the two
		// would disagree on what comes off together.
		if (part.parent != DisassemblyLogic::RootName) {
			EXPECT_TRUE(logic.Part(part.parent) && scooter.IsBelow(scooter.At(part.name), part.parent)) << part.name;
		}
		// A name that is no part could never be removed, so whatever it covers would have to stay
		// on.
		for (const std::string& cover : part.depends_on) EXPECT_TRUE(logic.Part(cover)) << cover;
		for (const std::string& screw : part.fasteners)
			EXPECT_TRUE(logic.Fastener(screw) && logic.Fastener(screw)->def.holds == part.name) << screw;
	}
	for (const DFastener& screw : manifest.fasteners) {
		ASSERT_TRUE(scooter.Find(screw.name)) << screw.name;
		// A fastener has a second node, named after it with "__asse". The two origins must be more
		// than 1 cm apart, as two points in one place give no direction.
		EXPECT_GT(glm::distance(scooter.Origin(screw.name), scooter.Origin(screw.name + "__asse")), 0.01f)
			<< screw.name;
		const DPart* part = logic.Part(screw.holds);
		ASSERT_TRUE(part) << screw.name;
		// Exactly once: a fastener named twice by its part counts 2 and fails just as one that is
		// left out.
		EXPECT_EQ(std::count(part->fasteners.begin(), part->fasteners.end(), screw.name), 1) << screw.name;
	}
	// The engine is hung in by hand: the shock absorber's lower bolt is the one that guides it.
	EXPECT_EQ(logic.Part("ALD_carter_sx")->fasteners,
			  (std::vector<std::string>{"ALD_braccio_motore__hex_01", "ALD_ammortizzatore_post__hex_01",
										"ALD_ammortizzatore_post__hex_02"}));
	// The body is what the others come off, so it must not be a part that can be removed itself.
	EXPECT_FALSE(logic.Part("ALD_scocca"));
}

// Goes over the manifest again and again until a pass changes nothing, so it needs to know no
// order of work. If parts block each other in a circle, a pass makes no progress, the loop ends
// and the count is wrong.
TEST(ScooterManifest, ComesApartWhollyAndGoesTogetherAgain) {
	const DManifest manifest = Manifest();
	DisassemblyLogic logic(manifest);
	std::string reason;
	// Positive angles loosen. The limit of 2000 steps ends the loop for a fastener that never
	// comes out; its part then stays on and the count below shows it.
	const auto turnOut = [&](const std::string& screw) {
		for (int i = 0; i < 2000 && logic.Fastener(screw)->state != FastenerState::Removed; ++i)
			logic.Rotate(screw, 30);
	};
	size_t off = 0;
	// The start value can't equal off, so the first pass always runs. If B lies under A but is
	// listed first, pass one takes off A, pass two B, and pass three finds nothing more and ends
	// the loop.
	for (size_t before = ~size_t(0); before != off;) {
		before = off;
		for (const DPart& part : manifest.parts) {
			if (logic.IsRemoved(part.name)) continue;
			// A fastener that is still covered is passed over here and tried again in the next
			// pass.
			for (const std::string& screw : part.fasteners)
				if (logic.CanWorkFastener(screw, reason)) turnOut(screw);
			// Adds 1 for a part that came off and 0 for a refusal. Removed parts are skipped
			// above, so none is counted twice.
			off += logic.RemovePart(part.name, reason);
		}
	}
	EXPECT_EQ(off, manifest.parts.size()) << reason;

	// The same loop backwards, with off counting down to 0. Parts that can't go in yet wait for a
	// later pass.
	for (size_t before = ~size_t(0); before != off;) {
		before = off;
		for (const DPart& part : manifest.parts) {
			if (!logic.IsRemoved(part.name) || !logic.InstallPart(part.name, reason)) continue;
			--off;
			for (const std::string& screw : part.fasteners) {
				// First turned in with large steps until no turns are left, then tightened with
				// steps of 6 so that it doesn't shoot far past a torque of 100%. The second loop
				// has 60 steps, 360 in all, to get there.
				for (int i = 0; i < 2000 && logic.Fastener(screw)->turnsOut > 0; ++i) logic.Rotate(screw, -30);
				for (int i = 0; i < 60 && logic.Fastener(screw)->torquePct < 100; ++i) logic.Rotate(screw, -6);
				EXPECT_EQ(logic.Fastener(screw)->state, FastenerState::Tight) << screw;
			}
		}
	}
	EXPECT_EQ(off, 0u) << reason;
	EXPECT_TRUE(logic.IsRoadworthy(reason)) << reason;
}

TEST(ScooterModel, StaysWithinItsBudget) {
	// Adds up the meshes node by node, so a mesh used by two nodes counts twice, as it is also
	// drawn twice.
	const auto triangles = [](const Scooter& scooter) {
		size_t count = 0;
		for (const Scooter::Place& place : scooter.places)
			if (place.part->mesh) count += place.part->mesh->TriangleCount();
		return count;
	};
	const Scooter far("Models/Allodolina_Vuvoderad_RU3_far");
	EXPECT_LE(triangles(Scooter::Get()), 120'000u);
	EXPECT_LT(triangles(far), 15'000u);
	EXPECT_EQ(far.places.size(), Scooter::Get().places.size()); // the same nodes
	size_t draws = 0;
	// Each material of a node is counted as one draw.
	for (const Scooter::Place& place : Scooter::Get().places) draws += place.part->materials.size();
	EXPECT_LE(draws, 200u);
}

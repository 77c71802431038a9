/*
 * Builds tuned air filters, a fuel can with its cup, a jig and a paint booth. Lathe makes its own
 * vertices and triangles; the other shapes are boxes and tubes from shared helpers, placed in
 * metres relative to a group node. Filter can be called again on the same scooter: it hides or
 * shows the model's filter and renews or removes its own node by name.
 */
#include "visuals/room/completion_meshes.h"

#include "visuals/scooter/model_parts.h"
#include "visuals/tuning/tuning_part.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

using namespace AllodolaMaterials;
// clang-format off
constexpr Finish
	PolishedAlu  {"alluminio_lucido", {0.85f, 0.86f, 0.88f}, 0.95f, 0.85f},
	RedFoam      {"spugna_rossa",     {0.75f, 0.10f, 0.08f}, 0,     0.05f},
	CanRed       {"tanica_rossa",     {0.80f, 0.08f, 0.05f}, 0,     0.5f},
	BlackPlastic {"plastica_nera",    {0.07f, 0.07f, 0.08f}, 0,     0.35f},
	CupWhite     {"misurino",         {0.90f, 0.90f, 0.85f}, 0,     0.7f},
	BeamBlue     {"trave_blu",        {0.10f, 0.25f, 0.55f}, 0.4f,  0.45f},
	PinYellow    {"perno_giallo",     {0.95f, 0.80f, 0.10f}, 0.5f,  0.6f},
	LaserRed     {"laser_rosso",      {1.00f, 0.10f, 0.05f}, 0,     0.9f},
	JackRed      {"martinetto_rosso", {0.70f, 0.05f, 0.04f}, 0.3f,  0.55f},
	WelderBlue   {"saldatrice",       {0.15f, 0.45f, 0.80f}, 0.2f,  0.4f},
	BoothPanel   {"pannello_cabina",  {0.88f, 0.90f, 0.92f}, 0.1f,  0.5f},
	CeilingFilter{"filtro_soffitto",  {0.95f, 0.95f, 0.90f}, 0,     0.2f},
	FloorGrid    {"griglia",          {0.30f, 0.30f, 0.32f}, 0.7f,  0.4f},
	SprayGun     {"pistola",          {0.70f, 0.72f, 0.75f}, 0.9f,  0.7f};
// clang-format on

constexpr std::string_view FilterName = "Filtro_aria_elaborato", StockFilter = "ALD_filtro_aria";

// Radius and height, m.
constexpr Vec2 Horn[] = {{0.021f, 0}, {0.022f, 0.03f}, {0.027f, 0.05f}, {0.038f, 0.065f}, {0.046f, 0.07f}};
constexpr Vec2 Sponge[] = {{0.032f, 0}, {0.05f, 0.03f}, {0.046f, 0.09f}, {0.03f, 0.11f}};
// Begins and ends at radius 0, which closes the disc. At 0.031 it is a little wider than the
// sponge's top, 0.03 at the same height of 0.11, and so covers the opening.
constexpr Vec2 Cap[] = {{0, 0.11f}, {0.031f, 0.11f}, {0.031f, 0.115f}, {0, 0.115f}};
// Climbs the outside, crosses the 2 mm rim and comes down inside, which gives the wall its
// thickness.
constexpr Vec2 Cup[] = {{0.025f, 0}, {0.03f, 0.1f}, {0.028f, 0.1f}, {0.023f, 0.003f}};

Node& Group(std::string_view name, Node& parent, Vec3 position, const Quat& rotation) {
	Node& group = Node::Create(name, &parent);
	group.SetLocalPose(position, rotation);
	return group;
}

} // namespace

// Sets the visibility of the model's filter on every call with a root, so that switching back from
// a tuned kind restores it. An unknown or empty kind counts as untuned.
void WorkshopCompletionMeshes::Filter(Node* root, std::string_view kind) {
	if (!root) return;
	const bool tuned = kind == "cono" || kind == "tromboncino" || kind == "airbox_spugna";
	AllodolaModelParts::SetVisible(root, StockFilter, !tuned);
	AllodolaModelParts::SetOwnVisible(root, StockFilter, !tuned); // its screws stand beside it
	// Without a mounted stock filter there is no place for a tuned one either, so one left from an
	// earlier call goes too.
	if (!tuned || !AllodolaModelParts::Mounted(root, StockFilter)) return TuningPart::Remove(*root, FilterName);

	Node* filter = TuningPart::Renew(*root, FilterName, kind);
	if (!filter) return;
	Box stock;
	// The tuned filter takes the middle of the one it replaces; the fixed point serves when no
	// bounds can be had.
	const Vec3 place =
		AllodolaModelParts::LocalBounds(root, StockFilter, stock) ? stock.Centre() : Vec3{0.1f, 0.3f, 0.1f};
	// Lathe turns its profiles about y; the quarter turn about z lays that axis along x.
	filter->SetLocalPose(place, Euler(0, 0, -90));
	if (kind == "tromboncino") {
		Lathe(*filter, "Tromboncino", Horn, 32, PolishedAlu);
	} else {
		// Both "cono" and "airbox_spugna" end up here and look the same.
		Lathe(*filter, "Spugna", Sponge, 28, RedFoam);
		Lathe(*filter, "Tappo", Cap, 28, MilledSteel);
	}
}

// Sets one ring of vertices for each profile point and joins neighbouring rings with two triangles
// per side. The cup's 4 points with 24 sides give 100 vertices and 144 triangles, 288 with the
// backs. Fewer than two points give no surface.
Node& WorkshopCompletionMeshes::Lathe(Node& parent, std::string_view name, std::span<const Vec2> profile, int sides,
									  MaterialPtr material) {
	const auto mesh = std::make_shared<Mesh>(std::string(name));
	// The last vertex of a ring repeats the first (j == sides is a full turn), so that the index a
	// + 1 below never has to wrap round.
	for (const Vec2 point : profile)
		for (int j = 0; j <= sides; ++j) {
			const float angle = 2 * Pi * float(j) / float(sides);
			mesh->vertices.push_back({point.x * std::cos(angle), point.y, point.x * std::sin(angle)});
		}

	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	const uint32_t ring = uint32_t(sides) + 1;
	for (uint32_t i = 0; i + 1 < profile.size(); ++i)
		for (uint32_t j = 0; j + 1 < ring; ++j) {
			// Index a lies on the lower-numbered ring and b at the same angle on the next. With 24
			// sides a ring has 25 vertices: i = 1, j = 0 gives a = 25, b = 50 and the triangles
			// 25, 50, 26 and 26, 50, 51.
			const uint32_t a = i * ring + j, b = a + ring;
			corners.insert(corners.end(), {a, b, a + 1, a + 1, b, b + 1});
		}
	mesh->RecalculateNormals(); // of one side alone: those of both would cancel out
	// A copy, since the insertions below may move the storage of `corners` while it is being read.
	const std::vector<uint32_t> front = corners;
	// Swapping the last two corners reverses the winding, which makes the triangle face the other
	// way.
	for (size_t i = 0; i < front.size(); i += 3) corners.insert(corners.end(), {front[i], front[i + 2], front[i + 1]});
	mesh->Changed();

	static const ShaderPtr turnsToViewer = Shader::Load("Shaders/thin_sheet");
	// The backs share the fronts' vertices and so their normals, hence a shader for thin sheets.
	// It is set on the material passed in, so others who hold that material see the change. If the
	// shader can't be loaded, the material keeps its own.
	if (turnsToViewer && material) material->SetShader(turnsToViewer);
	return MeshRenderer::Create(name, &parent, mesh, {std::move(material)}).node();
}

// The group's origin is on the ground under the can: a height of 0.3 centred at 0.15 starts at 0,
// and the spout begins at the can's top. The cup stands 0.18 to the side, 6 cm clear of the can.
Node& WorkshopCompletionMeshes::FuelCanAndCup(Node& parent, Vec3 position) {
	Node& group = Group("Tanica_miscela", parent, position, Quat(1, 0, 0, 0));
	AllodolaVisualPrim::Box(group, "Tanica", {0, 0.15f, 0}, {0.18f, 0.3f, 0.12f}, CanRed);
	ChassisMeshes::Tube(group, "Bocchettone", {0.05f, 0.3f, 0}, {0.05f, 0.34f, 0}, 0.018f, 16, BlackPlastic);
	Lathe(group, "Misurino", Cup, 24, CupWhite).SetLocalPosition({0.18f, 0, 0});
	return group;
}

// The beams' tops lie at 0.35 + 0.06 = 0.41, the height from which the pins rise. Whoever moves
// the beams has to move pins, lasers and jack too, as their heights are written out.
Node& WorkshopCompletionMeshes::Jig(Node& parent, Vec3 position, const Quat& rotation) {
	using AllodolaVisualPrim::Box, ChassisMeshes::Tube;
	Node& jig = Group("STATION_banco_dima", parent, position, rotation);
	Box(jig, "Trave_sx", {-0.35f, 0.35f, 0}, {0.12f, 0.12f, 2.2f}, BeamBlue);
	Box(jig, "Trave_dx", {0.35f, 0.35f, 0}, {0.12f, 0.12f, 2.2f}, BeamBlue);
	// Three crossbars, at z -0.9, 0 and 0.9. Their 0.82 reaches from one beam's outer side to the
	// other's.
	for (int j = -1; j <= 1; ++j)
		Box(jig, "Traverso_" + std::to_string(j), {0, 0.35f, 0.9f * float(j)}, {0.82f, 0.1f, 0.1f}, BeamBlue);
	for (int i = 0; i < 4; ++i) {
		// Gives -0.9, -0.3, 0.3 and 0.9, evenly about the middle.
		const float z = 0.6f * float(i) - 0.9f;
		const std::string number = std::to_string(i);
		Tube(jig, "Perno_" + number, {0, 0.41f, z}, {0, 0.75f, z}, 0.025f, 16, PinYellow);
		Tube(jig, "Laser_" + number, {0, 0.76f, z}, {0, 0.76f, z + 0.45f}, 0.002f, 6, LaserRed);
	}
	Tube(jig, "Martinetto_corpo", {0.2f, 0.42f, 0.5f}, {0.2f, 0.62f, 0.5f}, 0.04f, 20, JackRed);
	Tube(jig, "Martinetto_stelo", {0.2f, 0.62f, 0.5f}, {0.2f, 0.74f, 0.5f}, 0.016f, 16, Chrome);
	Box(jig, "Saldatrice_TIG", {0.8f, 0.3f, -0.6f}, {0.35f, 0.6f, 0.5f}, WelderBlue);
	Tube(jig, "Torcia_TIG", {0.8f, 0.62f, -0.6f}, {0.5f, 0.7f, -0.2f}, 0.012f, 10, BlackPlastic);
	return jig;
}

// Back wall, two sides and a ceiling; the side towards -z stays open. The walls are 2.4 high and
// stand on the ground, and the ceiling's underside, 2.42 - 0.02, rests on them.
Node& WorkshopCompletionMeshes::PaintBooth(Node& parent, Vec3 position, const Quat& rotation) {
	using AllodolaVisualPrim::Box;
	Node& booth = Group("STATION_cabina_verniciatura", parent, position, rotation);
	Box(booth, "Parete_fondo", {0, 1.2f, 1.4f}, {3, 2.4f, 0.05f}, BoothPanel);
	Box(booth, "Parete_sx", {-1.5f, 1.2f, 0}, {0.05f, 2.4f, 2.8f}, BoothPanel);
	Box(booth, "Parete_dx", {1.5f, 1.2f, 0}, {0.05f, 2.4f, 2.8f}, BoothPanel);
	Box(booth, "Filtri_soffitto", {0, 2.42f, 0}, {3, 0.04f, 2.8f}, CeilingFilter);
	Box(booth, "Griglia_pavimento", {0, 0.01f, 0}, {2.6f, 0.02f, 2.4f}, FloorGrid);
	Box(booth, "Pistola_spruzzo", {1.1f, 1.1f, 0.9f}, {0.05f, 0.18f, 0.12f}, SprayGun);
	ChassisMeshes::Tube(booth, "Serbatoio_vernice", {1.1f, 1.2f, 0.95f}, {1.1f, 1.32f, 0.95f}, 0.04f, 16, Chrome);
	return booth;
}

} // namespace Torvella::AllodolaSim

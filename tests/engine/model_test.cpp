/*
 * Checks meshes, materials and models as data, with hardly any drawing involved. The mesh tests
 * build small shapes and look at normals, winding and bounds. The material tests check names,
 * defaults and copies. The model tests write a model to GLB bytes, read it back and compare the
 * two, or damage the bytes first. Roof supplies the small mesh with two submeshes that several of
 * them use.
 */
#include <gmock/gmock.h>

#include "engine/core/log.h"
#include "engine/core/scene_tree.h"
#include "engine/render/model.h"

namespace Torvella::Engine {

using testing::ElementsAre;

// Meshes

static MeshPtr Roof(bool shared) { // two squares that meet at a right angle
	auto mesh = std::make_shared<Mesh>("Roof");
	mesh->vertices = {{0, 0, 0}, {0, 0, 1}, {1, 1, 1}, {1, 1, 0}, {2, 0, 1}, {2, 0, 0}};
	mesh->submeshes = {{0, 1, 2, 0, 2, 3}, {3, 2, 4, 3, 4, 5}};
	if (!shared) {
		// Vertices 6 and 7 repeat 2 and 3 along the ridge, and the second square uses them
		// instead. Each side then has a ridge of its own and keeps its own normal.
		mesh->vertices.insert(mesh->vertices.end(), {{1, 1, 1}, {1, 1, 0}});
		mesh->submeshes[1] = {7, 6, 4, 7, 4, 5};
	}
	mesh->RecalculateNormals();
	mesh->Changed();
	return mesh;
}

TEST(MeshTest, SharedVerticesAreSmoothAndDoubledOnesHard) {
	const float half = std::sqrt(0.5f);
	// The sides face (-half, half, 0) and (half, half, 0). Averaged over a shared vertex the x
	// parts cancel, which leaves Up.
	EXPECT_LT(glm::length(Roof(true)->normals[2] - Up), 1e-5f);
	EXPECT_LT(glm::length(Roof(false)->normals[2] - Vec3(-half, half, 0)), 1e-5f);
	EXPECT_LT(glm::length(Roof(false)->normals[6] - Vec3(half, half, 0)), 1e-5f);
}

TEST(MeshTest, EveryShapeFacesOutwardsAndHasItsSize) {
	const struct {
		MeshPtr mesh;
		Vec3 size;
	} cases[] = {{Mesh::Cube(), {1, 1, 1}},    {Mesh::Sphere(), {1, 1, 1}}, {Mesh::Cylinder(), {1, 2, 1}},
				 {Mesh::Capsule(), {1, 2, 1}}, {Mesh::Quad(), {1, 1, 0}},   {Mesh::Plane(), {10, 0, 10}}};
	for (const auto& [mesh, size] : cases) {
		SCOPED_TRACE(mesh->name);
		EXPECT_LT(glm::length(mesh->bounds.Size() - size), 0.01f);
		ASSERT_EQ(mesh->tangents.size(), mesh->vertices.size());
		const auto& corners = mesh->submeshes[0];
		for (size_t i = 0; i < corners.size(); i += 3) {
			const Vec3 a = mesh->vertices[corners[i]], b = mesh->vertices[corners[i + 1]],
					   c = mesh->vertices[corners[i + 2]];
			// The winding of each triangle must agree with its normal. A triangle without area
			// gives 0 and fails as well.
			ASSERT_GT(glm::dot(glm::cross(b - a, c - a), mesh->normals[corners[i]]), 0);
		}
	}
}

TEST(MeshTest, CombinedPiecesKeepTheirFrontAlsoWhenMirrored) {
	// Turns x into 5 - 2x, so the quad from -0.5 to 0.5 lands between 4 and 6. The negative scale
	// also reverses the winding, which Combine has to undo for the front to stay in front.
	const Mat4 mirrored = Compose({5, 0, 0}, Quat(1, 0, 0, 0), {-2, 1, 1});
	// The last piece takes submesh 1 of the roof alone. With false at the end each piece keeps a
	// submesh of its own; with true, as below, they become one.
	const MeshPtr apart =
		Mesh::Combine("Apart", {{Mesh::Quad()}, {Mesh::Quad(), mirrored}, {Roof(true), Mat4(1), 1}}, false);
	EXPECT_EQ(apart->submeshes.size(), 3u);
	EXPECT_EQ(apart->bounds.max.x, 6);
	const auto& corners = apart->submeshes[1];
	const Vec3 a = apart->vertices[corners[0]], b = apart->vertices[corners[1]], c = apart->vertices[corners[2]];
	EXPECT_LT(glm::cross(b - a, c - a).z, 0);
	EXPECT_EQ(apart->normals[corners[0]], -Forward);

	const MeshPtr merged = Mesh::Combine("Merged", {{Mesh::Quad()}, {Mesh::Quad(), mirrored}}, true);
	EXPECT_EQ(merged->submeshes.size(), 1u);
	EXPECT_EQ(merged->TriangleCount(), 4u);
}

TEST(MeshTest, BoundsSetByHandStay) {
	const MeshPtr sea = Mesh::Plane()->Copy("Sea");
	const Box own = Box::FromCentre(Vec3(0), {10, 40, 10}); // room for its waves
	sea->SetBounds(own);
	// Changed leaves bounds alone once they are set by hand; only RecalculateBounds goes back to
	// the vertices.
	sea->Changed();
	EXPECT_EQ(sea->bounds.max, own.max);
	sea->RecalculateBounds();
	EXPECT_EQ(sea->bounds.max, Vec3(5, 0, 5));
}

// Materials

TEST(MaterialTest, AnswersToBothNamesAndIgnoresWhatItDoesNotHave) {
	Material material(nullptr, "Paint");
	EXPECT_EQ(material.GetFloat("_Smoothness"), 0.5f);
	material.Set("_Glossiness", 0.8f);
	EXPECT_EQ(material.GetFloat("_Smoothness"), 0.8f);
	material.Set("_Color", Colour{1, 0, 0});
	EXPECT_EQ(material.GetColour("_BaseColor"), (Colour{1, 0, 0}));
	EXPECT_FALSE(material.Has("_WaveHeight"));
	// Setting a property that the material lacks does nothing, and reading it gives 0 rather than
	// an error.
	material.Set("_WaveHeight", 3.f);
	EXPECT_EQ(material.GetFloat("_WaveHeight"), 0);

	const MaterialPtr copy = material.Copy("Other paint");
	copy->Set("_Color", Colour{0, 0, 1});
	copy->SetQueue(2451);
	EXPECT_EQ(material.GetColour("_Color"), (Colour{1, 0, 0}));
	EXPECT_EQ(material.Queue(), 2000);
	EXPECT_EQ(copy->Queue(), 2451);
}

// Models

class ModelTest : public testing::Test {
protected:
	// Instantiate puts nodes into the scene tree, where they would otherwise still be for the next
	// test.
	~ModelTest() override { SceneTree::DestroyAll(); }
};

TEST_F(ModelTest, ComesBackFromItsFileAsItWas) {
	Model model;
	model.name = "Engine";
	const MaterialPtr cast = Material::Create("Cast", {0.5f, 0.25f, 1}, 0.75f, 0.4f);
	// Parts above 1 have to come back unclamped.
	cast->Set("_EmissionColor", Colour{4, 2, 0});
	cast->Set("_ClearCoatMask", 1.f);
	cast->Set("_Cull", 0.f);
	cast->SetTiling({2, 3}, {0.25f, 0.5f});
	Texture::Options numbers;
	numbers.srgb = false;
	cast->Set("_MetallicGlossMap", Texture::Create("Wear", 1, 2, Bytes{10, 10, 10, 60, 200, 200, 200, 130}, numbers));
	// Replaces the 0.4 given at creation; the table below expects 1.
	cast->Set("_Smoothness", 1.f);
	const MeshPtr roof = Roof(true);
	roof->uv = {{0, 0}, {0, 1}, {1, 1}, {1, 0}, {0, 1}, {0, 0}};
	roof->colours.assign(6, {0.5f, 1, 0, 0.5f});
	// Tangents follow the direction of the uv, so these have to be set first.
	roof->RecalculateTangents();
	// A parent of -1 marks a root; the next part names this one by its index, 0.
	model.parts.push_back({"Engine", -1, {1, 2, 3}, Euler(10, 20, 30), Vec3(1), nullptr, {}});
	model.parts.push_back(
		{"Head", 0, {0, 1, 0}, Quat(1, 0, 0, 0), {1, 2, 1}, roof, {cast, Material::Create("Steel", {1, 1, 1})}});

	const ModelPtr read = Model::FromGlb("Engine", model.ToGlb());
	ASSERT_TRUE(read);
	ASSERT_EQ(read->parts.size(), 2u);
	EXPECT_EQ(read->parts[0].position, Vec3(1, 2, 3));
	EXPECT_LT(Angle(read->parts[0].rotation, Euler(10, 20, 30)), 0.1f);
	const Model::Part& head = read->parts[1];
	EXPECT_EQ(head.name, "Head");
	EXPECT_EQ(head.parent, 0);
	EXPECT_EQ(head.scale, Vec3(1, 2, 1));
	EXPECT_EQ(head.mesh->vertices, roof->vertices);
	EXPECT_EQ(head.mesh->normals, roof->normals);
	EXPECT_EQ(head.mesh->tangents, roof->tangents);
	EXPECT_EQ(head.mesh->uv, roof->uv);
	EXPECT_EQ(head.mesh->submeshes, roof->submeshes);
	EXPECT_NEAR(head.mesh->colours[0].r, 0.5f, 0.001f);
	EXPECT_NEAR(head.mesh->colours[0].a, 0.5f, 0.001f);

	ASSERT_EQ(head.materials.size(), 2u);
	const Material& material = *head.materials[0];
	EXPECT_EQ(material.name, "Cast");
	// All are read as vectors: a number stands in x with zeros behind it, and a colour set without
	// alpha has 1 there.
	const struct {
		const char* property;
		Vec4 value;
	} properties[] = {{"_BaseColor", {0.5f, 0.25f, 1, 1}}, {"_Metallic", {0.75f, 0, 0, 0}},
					  {"_Smoothness", {1, 0, 0, 0}},       {"_EmissionColor", {4, 2, 0, 1}},
					  {"_ClearCoatMask", {1, 0, 0, 0}},    {"_Cull", {0, 0, 0, 0}}};
	for (const auto& [property, value] : properties)
		EXPECT_LT(glm::length(material.GetVector(property) - value), 0.001f) << property;
	EXPECT_EQ(material.TilingScale(), Vec2(2, 3));
	EXPECT_EQ(material.TilingOffset(), Vec2(0.25f, 0.5f));
	EXPECT_EQ(material.GetTexture("_MetallicGlossMap")->Read(), (Bytes{10, 10, 10, 60, 200, 200, 200, 130}));

	Node& node = read->Instantiate();
	EXPECT_EQ(node.name, "Engine") << "the only root itself";
	EXPECT_EQ(node.Child("Head")->Get<MeshRenderer>()->GetMesh(), head.mesh);
}

TEST_F(ModelTest, LargePicturesComeBackUprightAndKeepTheirAlpha) {
	constexpr int Size = 600;
	for (const int alpha : {255, 128}) {
		Bytes pixels;
		// Red grows from left to right and green from row to row, both from 0 to 199. A flipped
		// picture would differ by up to 199, far more than the 4 allowed below.
		for (int i = 0; i < Size * Size; ++i)
			pixels.insert(pixels.end(), {uint8_t(i % Size / 3), uint8_t(i / Size / 3), 90, uint8_t(alpha)});
		const MaterialPtr wall = Material::Create("Wall", {1, 1, 1});
		wall->Set("_BaseMap", Texture::Create("Wall", Size, Size, pixels));
		Model model;
		model.parts.push_back({"Wall", -1, Vec3(0), Quat(1, 0, 0, 0), Vec3(1), Roof(true), {wall}});

		const Bytes read = Model::FromGlb("Wall", model.ToGlb())->parts[0].materials[0]->GetTexture("_BaseMap")->Read();
		EXPECT_TRUE(std::ranges::equal(read, pixels, [](int a, int b) { return std::abs(a - b) <= 4; })) << alpha;
	}
}

TEST_F(ModelTest, BrokenFilesGiveNoneOrWhatIsSound) {
	Log::SetPrinted(Log::Level(99));
	Model model;
	model.parts.push_back({"Roof", -1, Vec3(0), Quat(1, 0, 0, 0), Vec3(1), Roof(true), {}});
	const Bytes whole = model.ToGlb();
	EXPECT_FALSE(Model::FromGlb("Empty", {}));
	EXPECT_FALSE(Model::FromGlb("Cut off", ByteView(whole).first(whole.size() / 2)));
	// An array that claims to be longer than its buffer.
	std::string text(AsText(whole));
	const size_t count = text.find("\"count\":6");
	ASSERT_NE(count, text.npos);
	// Index 8 of the match is the digit, so the six elements become nine. The text keeps its
	// length, and the lengths stored in the file stay right.
	text[count + 8] = '9';
	const ModelPtr read = Model::FromGlb("Too long", AsBytes(text));
	ASSERT_TRUE(read);
	// The model is still read; only the array that does not fit its buffer is left empty.
	EXPECT_TRUE(read->parts[0].mesh->vertices.empty());
	EXPECT_FALSE(Model::Load("Models/Nowhere"));
	EXPECT_FALSE(Model::Load("../secret"));
}

} // namespace Torvella::Engine

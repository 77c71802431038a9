// The reader of a coast that was built beforehand. No such file is shipped: these tests write what they read.

#include <gmock/gmock.h>

#include "coast/kit/coast_kit.h"
#include "coast/world/coast_world.h"
#include "coast/world/scene/detail_streaming.h"
#include "coast/world/scene/prop_drawer.h"
#include "coast/world/scene/world_file.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/resources.h"
#include "engine/engine.h"

using namespace testing;
using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Vec4;

namespace {

// One layout for writer and reader, as the file carries its hash and its length.
const CoastLayoutPtr& Layout() {
	static const CoastLayoutPtr layout = CoastLayout::Build();
	return layout;
}

/// Writes a tiny coast: one stretch of road with one prop, a tile, a band, a landmark.
class Writer {
public:
	// Open to the tests, which may change them before calling File(). Left alone, they are what
	// the reader expects of this layout.
	std::string magic{WorldFile::Magic}, version{WorldFile::GenVersion};
	int32_t hash = WorldFile::LayoutHash(*Layout());
	float length = Layout()->length;

	// The order of these calls is the format: nothing in the file names its parts, so a value too
	// many or too few shifts whatever follows. Objects refer to meshes, materials and parents by
	// number, -1 for none. The bytes are moved out at the end, so each Writer serves for one file.
	Engine::Bytes File() {
		for (const char c : magic) Put(c);
		Text(version);
		Text("una nota");
		Put(hash);
		Put(length);
		Materials();
		Count(1);
		Triangle("Prova");
		Count(3);
		Object("Pezzo_000", -1);
		Object("Dettaglio", 0);
		Object("Lontano_fascia_0", -1);
		Coast();
		return std::move(out);
	}

private:
	template <class T>
	void Put(const T& value) {
		// Copies the value's bytes as they lie in memory, so the type of the argument decides how
		// many are written: true is one byte, 100.f four. A plain 0 where a float belongs would
		// have the right size by luck only.
		const auto* from = reinterpret_cast<const uint8_t*>(&value);
		out.insert(out.end(), from, from + sizeof value);
	}
	void Count(int32_t count) { Put(count); }
	void Text(std::string_view text) {
		size_t length = text.size();
		// The length goes out seven bits at a time, lowest first, with the top bit set while more
		// follow: 300 becomes 172 and 2. Lengths up to 127 take a single byte.
		for (; length > 127; length >>= 7) Put(uint8_t(length | 128));
		Put(uint8_t(length));
		for (const char c : text) Put(c);
	}
	void Box(Vec3 centre, Vec3 size) {
		Put(centre);
		Put(size);
	}

	void Materials() {
		Count(2);
		for (const char* name : {"Costa_asfalto", "Costa_di_prova"}) {
			Text(name);
			Text("Un altro motore");
			Count(2450);
			Put(true);
			Count(1);
			Text("_ALPHATEST_ON");
			// Each property is a name, a byte for its kind and a value whose form depends on that
			// kind: 0 a number, 1 a colour, 3 a texture's path with its tiling.
			Count(3);
			Text("_Smoothness"), Put(uint8_t(0)), Put(0.25f);
			Text("_BaseColor"), Put(uint8_t(1)), Put(Vec4(1, 0, 0, 1));
			// The path leads out of the content folder and must not be followed, though the tiling
			// beside it is still taken over.
			Text("_BaseMap"), Put(uint8_t(3)), Text("../../segreto"), Put(Vec4(2, 3, 0, 0.5f));
		}
	}

	void Triangle(std::string_view name) {
		Text(name);
		Put(false);
		Count(3);
		for (const Vec3 corner : {Vec3(0), Vec3(0, 0, 1), Vec3(1, 0, 0)}) Put(corner);
		for (int i = 0; i < 3; ++i) Put(false); // neither normals nor tangents nor texture coordinates
		Count(1);
		Count(3);
		// The loop variable's type matters here: it makes each index two bytes long.
		for (const uint16_t corner : {0, 1, 2}) Put(corner);
		// Larger than the triangle, which is flat at y = 0. A top corner at y = 1 can therefore
		// come only from the file.
		Box(Vec3(0), Vec3(2));
	}

	void Object(std::string_view name, int parent) {
		Text(name);
		Count(parent);
		// Relative to the parent: the second object, 1 m above the first one, which is itself at 1
		// m, ends up at 2 m.
		Put(Vec3(0, 1, 0));
		Put(Vec4(0, 0, 0, 1));
		Put(Vec3(1));
		Put(true);
		Count(0);                      // its mesh
		Count(2), Count(1), Count(-1); // materials
		Put(uint8_t(2)), Put(false), Put(true);
		// The parent's number serves as that of a mesh: -1 gives no collider and 0 the only mesh,
		// so just the second object collides.
		Count(parent); // collides as the mesh, or not
	}

	void Coast() {
		const Vec3 start = Layout()->track->pts[0];
		Count(2); // chunks, of which the second one does not exist
		// 900 is no chunk of this coast; the reader has to pass over it and still build chunk 0.
		for (const int index : {0, 900}) {
			Count(index), Put(0.f), Put(100.f);
			Box(start, Vec3(100));
			Count(0), Count(1), Count(-1), Count(0);
		}
		Count(1); // tiles
		Count(3), Count(4), Put(Vec2(0));
		Box(Vec3(0), Vec3(480)), Put(true), Count(0), Count(-1), Count(-1);
		Count(1); // bands
		Count(0), Put(true), Count(2);
		Count(1); // landmarks
		Box(Vec3(0), Vec3(9)), Count(0);
		Count(2); // regions, of which the second one has no batch with a mesh
		for (const int mesh : {0, -1}) {
			Put(uint8_t(0)), Count(mesh);
			Box(start, Vec3(100)), Put(true);
			Count(1);
			Count(mesh), Count(-1), Count(0), Count(0), Put(false);
			Put(900.f), Put(1.f), Put(0.f);
			// The placement goes out row by row, with the shift last in each row, unlike a Mat4 in
			// memory, which holds columns. It puts the prop 9 m from the start of the road, where
			// the test's camera stands.
			Count(1), Put(Vec4(1, 0, 0, start.x)), Put(Vec4(0, 1, 0, start.y)), Put(Vec4(0, 0, 1, start.z + 9)),
				Put(1.f);
			Count(1), Count(0), Count(1), Box(start, Vec3(20));
		}
		Count(1), Put(Vec2(50, 53)); // crosswalks
		Count(1), Put(Vec2(70, 2));  // manholes
		Put(Vec2(9278, 9354));       // the bridge
		Count(1), Put(Engine::Mat4(1));
	}

	Engine::Bytes out;
};

class WorldFileTest : public Test {
protected:
	WorldFileTest() {
		std::string name = (std::filesystem::temp_directory_path() / "allodola-coast-XXXXXX").string();
		// mkdtemp makes the folder and writes the name it chose over the six X, so it needs a
		// string that may be changed.
		folder = mkdtemp(name.data());
		Engine::Log::SetPrinted(Engine::Log::Level::Error);
		EXPECT_TRUE(Engine::StartEngine(Engine::Graphics::Mode::None, 1280, 800));
		CoastKit::MakeAll(); // with the game's own textures
		// Only after MakeAll, which still needs the real folder for its textures. From here on,
		// resources come from the temporary one.
		Engine::Resources::SetFolder(folder);
		listener = Engine::Log::AddListener([this](Engine::Log::Level level, const std::string& line) {
			if (level == Engine::Log::Level::Warning) warnings.push_back(line);
		});
	}
	~WorldFileTest() override {
		// First of all, as the listener writes into this fixture. The temporary folder goes last,
		// when the engine has stopped and no longer looks there.
		Engine::Log::RemoveListener(listener);
		Engine::Loop::Shutdown();
		Engine::StopEngine();
		Engine::Resources::SetFolder(content);
		std::filesystem::remove_all(folder);
	}

	std::unique_ptr<BuiltCoast> Read(Engine::ByteView file) {
		// Afterwards the list holds the warnings of this one reading only.
		warnings.clear();
		Engine::Files::WriteWhole(folder / WorldFile::BakeResource += ".bytes", file);
		return WorldFile::TryLoadBake(root, *Layout());
	}

	std::filesystem::path folder;
	// Set before the constructor's body runs, and so before the folder is changed; the destructor
	// needs it to put the old one back.
	const std::filesystem::path content = Engine::Resources::Folder();
	Engine::Node& root = Engine::Node::Create("Costiera_SS163");
	std::vector<std::string> warnings;
	int listener = 0;
};

} // namespace

TEST_F(WorldFileTest, IsTheWorldThatItTellsOf) {
	Read(Writer().File());
	// Read was called only to put the file in its place; its nodes must go before the world builds
	// its own from the same file.
	root.DestroyNow();
	Engine::Camera& camera = Engine::Node::Create("MainCamera").Add<Engine::Camera>();
	camera.node().SetPosition(Layout()->track->pts[0]);
	const CoastWorld& world = CoastWorld::Create(Layout(), &camera);
	// Props are counted as they are drawn, so one frame has to pass first.
	Engine::Loop::Frame(1 / 60.0, false);
	ASSERT_TRUE(world.FromBake());
	EXPECT_GT(CoastWorld::ReadyAt, 0);
	EXPECT_THAT(warnings, IsEmpty());
	EXPECT_TRUE(world.OnPaint(51, 2));
	EXPECT_THAT(world.Manholes(), ElementsAre(Vec2(70, 2)));

	const BuiltCoast& coast = world.Built();
	EXPECT_EQ(std::ranges::count(coast.chunks, true, &BuiltCoast::Chunk::built), 1);
	const BuiltCoast::Chunk& chunk = coast.chunks[0];
	EXPECT_TRUE(chunk.near->Enabled());
	EXPECT_EQ(chunk.near->castShadows, Engine::ShadowMode::TwoSided);
	EXPECT_EQ(chunk.near->node().Position(), Vec3(0, 2, 0));
	EXPECT_EQ(chunk.near->GetMesh()->bounds.max, Vec3(1)) << "as the file says";
	EXPECT_EQ(coast.ColliderCount, 1);
	EXPECT_EQ(coast.beachBoats.size(), 1u);
	EXPECT_EQ(world.Props().DrawnInstances, 1);

	EXPECT_EQ(coast.regions[0].order[0].mat, CoastKit::Asphalt()) << "the game's own";
	const Engine::MaterialPtr material = chunk.near->Materials()[0];
	EXPECT_EQ(material, CoastKit::Cached("di_prova"));
	EXPECT_EQ(material->GetFloat("_Smoothness"), 0.25f);
	EXPECT_EQ(material->GetTexture("_BaseMap"), nullptr) << "outside the content folder";
	EXPECT_EQ(material->TilingScale(), Vec2(2, 3));
}

TEST_F(WorldFileTest, IsNotReadWhenItIsOfAnotherWorld) {
	const struct {
		const char* what;
		void (*change)(Writer&);
		const char* warning;
	} cases[] = {
		{"magic", [](Writer& w) { w.magic[7] = '1'; }, "formato sconosciuto"},
		{"version", [](Writer& w) { w.version = "2025-01-01-1"; },
		 "superata (generatore o sorgenti cambiati dopo il 2025"},
		{"layout", [](Writer& w) { ++w.hash; }, "superata"},
		{"length", [](Writer& w) { w.length += 0.02f; }, "superata"},
	};
	for (const auto& c : cases) {
		Writer writer;
		c.change(writer);
		EXPECT_EQ(Read(writer.File()), nullptr) << c.what;
		EXPECT_THAT(warnings, ElementsAre(HasSubstr(c.warning))) << c.what;
	}
	Writer writer;
	// Half a centimetre of difference in length is accepted, whereas the 2 cm above are not.
	writer.length += 0.005f;
	EXPECT_NE(Read(writer.File()), nullptr);
}

/// Cut short, or with bytes that have changed: either a world comes of it, or one warning.
TEST_F(WorldFileTest, MayBeDamaged) {
	const Engine::Bytes sound = Writer().File();
	// The seed is fixed, so a round that fails can be repeated by its number.
	Engine::Random random(1);
	Engine::Camera& camera = Engine::Node::Create("MainCamera").Add<Engine::Camera>();
	camera.node().SetPosition(Layout()->track->pts[0]);
	int read = 0;
	for (int i = 0; i < 3000; ++i) {
		Engine::Bytes file = sound;
		// Every fourth file is cut short, anywhere from empty to one byte less than whole.
		if (i % 4 == 0) file.resize(size_t(random.Next(int(sound.size()))));
		// Up to three bytes change, to values at the edges of what a byte or a length can hold.
		// None at all is possible too.
		for (int k = random.Next(4); k > 0 && !file.empty(); --k) {
			constexpr uint8_t Extreme[] = {0, 1, 127, 128, 255};
			file[size_t(random.Next(int(file.size())))] = Extreme[random.Next(5)];
		}
		const std::unique_ptr<BuiltCoast> coast = Read(file);
		if (coast) {
			++read;
			ASSERT_THAT(warnings, IsEmpty());
			// A world that was accepted must also bear being used: it is streamed and drawn, so
			// that a wrong number inside would show itself here.
			DetailStreaming(*coast, QualityPreset::MaxPC).StreamUpdate(Vec3(0), true);
			PropDrawer drawer(QualityPreset::MaxPC);
			drawer.Begin(camera);
			for (const auto* regions : {&coast->regions, &coast->extraRegions})
				for (const PropRegion& region : *regions) drawer.DrawRegion(region);
			// Leaves the root empty for the next round, where a refused file must not have left
			// any node behind.
			root.DestroyChildren();
		} else {
			ASSERT_THAT(warnings, SizeIs(1)) << i;
			ASSERT_THAT(root.Children(), IsEmpty());
		}
		if (i % 100 == 0) Engine::Loop::Frame(1 / 60.0, false);
	}
	// About a quarter of the 2250 files that are not cut stay unchanged, some 560, which the lower
	// bound allows for. The upper one demands that damage is noticed often enough.
	EXPECT_THAT(read, AllOf(Gt(300), Lt(2500)));
}

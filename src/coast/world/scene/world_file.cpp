/*
 * Turns the bytes of a coast built beforehand into nodes, meshes, materials and lists of props, or
 * gives up so that the caller can build it. TryLoadBake checks the magic and the header, and then
 * BakeReader goes through the records once, from front to back. Later records name earlier ones by
 * their position in three lists, so the order of reading is part of the format. The same holds for
 * the fields of a record: each begins where the last one ended. An exception on the way ends in
 * TryLoadBake, which clears the node and returns null.
 */
#include "coast/world/scene/world_file.h"

#include <chrono>

#include "coast/kit/coast_kit.h"
#include "coast/world/scene/byte_reader.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/rays/collider.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

class BakeReader {
public:
	BakeReader(ByteReader& in, BuiltCoast& coast) : in(in), coast(coast) {}
	void ReadAll();

private:
	// What the others refer to.
	MaterialPtr ReadMaterial();
	void ReadProperty(Material* material);
	MeshPtr ReadMesh();
	Node& ReadObject();
	void ReadRenderer(Node& node, const MeshPtr& mesh);

	// The coast.
	void ReadChunk();
	void ReadTile();
	void ReadBand();
	void ReadLandmark();
	void ReadRegion();
	void ReadBatch(PropRegion& region);

	Box RBounds();
	// A negative index stands for no object. The limit is the number of objects read so far, which
	// for a parent means those before its child.
	Node* ObjectAt() {
		const int index = in.Index(objects.size());
		return index < 0 ? nullptr : objects[size_t(index)].Get();
	}
	// The file names the object, not its renderer, so the object must have been read already. Null
	// when there is no object or it has no renderer.
	MeshRenderer* RendererAt() {
		const Node* object = ObjectAt();
		return object ? object->Get<MeshRenderer>() : nullptr;
	}
	MeshPtr MeshAt() {
		const int index = in.Index(meshes.size());
		return index < 0 ? nullptr : meshes[size_t(index)];
	}
	MaterialPtr MaterialAt() {
		const int index = in.Index(materials.size());
		return index < 0 ? nullptr : materials[size_t(index)];
	}

	ByteReader& in;
	BuiltCoast& coast;
	// The file's indices are positions in these three lists: nothing may be left out, sorted or
	// merged while they fill.
	std::vector<MaterialPtr> materials;
	std::vector<MeshPtr> meshes;
	std::vector<Handle<Node>> objects;
};

// Two statements' worth of order in one line: centre is read before size because declarators are
// evaluated from left to right. As two arguments of one call their order would be open.
Box BakeReader::RBounds() {
	const Vec3 centre = in.Read<Vec3>(), size = in.Read<Vec3>();
	return Box::FromCentre(centre, size);
}

void BakeReader::ReadAll() {
	const auto each = [&](size_t leastBytes, auto read) {
		for (size_t left = in.Count(leastBytes); left > 0; --left) read();
	};
	each(15, [&] { materials.push_back(ReadMaterial()); });
	each(40, [&] { meshes.push_back(ReadMesh()); });
	// The least an object takes, in bytes: 1 for the length of an empty name, 4 each for parent,
	// mesh and collider mesh, 12 + 16 + 12 for the pose and 1 for the flag make 54.
	each(54, [&] { objects.emplace_back(ReadObject()); });
	each(52, [&] { ReadChunk(); });
	each(53, [&] { ReadTile(); });
	// Number, flag and object index: 4 + 1 + 4 = 9 bytes. A new field in ReadBand changes this
	// figure too.
	each(9, [&] { ReadBand(); });
	each(28, [&] { ReadLandmark(); });
	each(34, [&] { ReadRegion(); });
	coast.marks.crosswalks = in.Block<Vec2>(in.Count(sizeof(Vec2)));
	coast.marks.manholes = in.Block<Vec2>(in.Count(sizeof(Vec2)));
	in.Read<Vec2>(); // where the bridge begins and ends; the road's shape tells the same

	constexpr int MostBoats = 1000;
	// Read as a plain number, so its range is checked before it becomes a size_t, where -1 would
	// turn into an enormous count.
	const int boats = in.Int();
	if (boats < 0 || boats > MostBoats) ByteReader::Fail("quantità impossibile");
	coast.beachBoats = in.LastBlock<Mat4>(size_t(boats));
}

// Materials

TexturePtr FindTexture(const std::string& name) {
	// The kit's own textures win over those in the resources, and the Textures folder over the
	// bare name. Null when nothing is found: the caller then leaves the material's texture alone.
	if (name.empty()) return nullptr;
	if (name == "Rumore_terreno") return CoastKit::NoiseTex();
	if (const TexturePtr own = CoastKit::Tex(name)) return own;
	if (const TexturePtr shared = Resources::Load<Texture>("Textures/" + name)) return shared;
	return Resources::Load<Texture>(name);
}

ShaderPtr FindShader(const std::string& name) {
	constexpr std::string_view Ours = "Torvella/";
	ShaderPtr shader = Resources::Load<Shader>(name);
	// "Torvella/Sea" is looked for as "Shaders/TV_Sea". If that fails as well, the material gets
	// the plain lit shader and never a null one.
	if (!shader && name.starts_with(Ours)) shader = Resources::Load<Shader>("Shaders/TV_" + name.substr(Ours.size()));
	return shader ? shader : Shader::Lit();
}

/// Materials that the game has made already win over the file's.
MaterialPtr BakeReader::ReadMaterial() {
	constexpr std::string_view OfCoast = "Costa_";
	const std::string name = in.Text(), shader = in.Text();
	// Only names with the prefix take part in the kit's cache: "Costa_Rock" has the key "Rock".
	// Any other name gives an empty key and a new material for its record.
	const std::string key = name.starts_with(OfCoast) ? name.substr(OfCoast.size()) : "";
	const MaterialPtr known = key.empty() ? nullptr : CoastKit::Cached(key);
	const MaterialPtr made = known ? nullptr : std::make_shared<Material>(FindShader(shader), name);

	// From here on a null `made` means that the fields are read and dropped; the known material
	// stays as it is.
	const int queue = in.Int();
	if (made) made->SetQueue(queue);
	in.Flag(); // drawn in many copies: every material can be
	for (size_t left = in.Count(1); left > 0; --left) {
		const std::string keyword = in.Text();
		if (made) made->Enable(keyword);
	}
	for (size_t left = in.Count(2); left > 0; --left) ReadProperty(made.get());
	if (made && !key.empty()) CoastKit::Register(key, made);
	return known ? known : made;
}

/// Into the material, if it is a new one and knows the property.
void BakeReader::ReadProperty(Material* material) {
	// The values are the bytes in the file, from 0 to 3, so the order of the names is fixed.
	enum Kind : uint8_t { Number, Colours, Vector, Map };
	const std::string name = in.Text();
	// The argument is evaluated before the call, so the reader moves on even when there is no
	// material to take the value.
	const auto set = [&](auto value) {
		if (material) material->Set(Property(name), value);
	};
	switch (in.Read<uint8_t>()) {
	case Number:
		return set(in.Float());
	case Colours:
		return set(in.Read<Colour>());
	case Vector:
		return set(in.Read<Vec4>());
	case Map:
		break;
	default:
		return;
	}
	const std::string texture = in.Text();
	const Vec2 scale = in.Read<Vec2>(), offset = in.Read<Vec2>();
	if (!material || !material->Has(Property(name))) return;
	if (const TexturePtr found = FindTexture(texture)) set(found);
	material->SetTiling(scale, offset);
}

// Meshes and objects

MeshPtr BakeReader::ReadMesh() {
	const auto mesh = std::make_shared<Mesh>(in.Text());
	const bool wide = in.Flag();
	// One count holds for all the vertex data: normals, tangents and uv have a flag each but no
	// length of their own.
	const size_t count = in.Count(sizeof(Vec3));
	mesh->vertices = in.Block<Vec3>(count);
	if (in.Flag()) mesh->normals = in.Block<Vec3>(count);
	if (in.Flag()) mesh->tangents = in.Block<Vec4>(count);
	if (in.Flag()) mesh->uv = in.Block<Vec2>(count);
	mesh->submeshes.resize(in.Count(4));
	for (std::vector<uint32_t>& corners : mesh->submeshes) {
		const size_t length = in.Count(wide ? 4 : 2);
		if (wide) {
			corners = in.Block<uint32_t>(length);
		} else {
			const std::vector<uint16_t> narrow = in.Block<uint16_t>(length);
			// Widened here, so that a mesh holds 32-bit corners whichever way the file stored
			// them.
			corners.assign(narrow.begin(), narrow.end());
		}
		// Corners must come in threes and point at existing vertices: with 4 vertices, 3 is the
		// highest allowed. Collider and renderer get the mesh only after this.
		if (length % 3 || std::ranges::any_of(corners, [&](uint32_t corner) { return corner >= count; }))
			ByteReader::Fail("triangolo senza vertici");
	}
	mesh->SetBounds(RBounds());
	mesh->Changed();
	return mesh;
}

Node& BakeReader::ReadObject() {
	const std::string name = in.Text();
	Node* parent = ObjectAt();
	Node& node = Node::Create(name, parent ? parent : &coast.root);
	const Vec3 position = in.Read<Vec3>();
	const Vec4 turn = in.Read<Vec4>();
	// The file keeps w last, Quat takes it first: no turn at all is 0, 0, 0, 1 there and Quat(1,
	// 0, 0, 0) here.
	node.SetLocalPose(position, Quat(turn.w, turn.x, turn.y, turn.z));
	node.SetLocalScale(in.Read<Vec3>());
	const bool active = in.Flag();
	// The renderer's fields are in the file only when there is a mesh; without one the collider's
	// index follows at once.
	if (const MeshPtr mesh = MeshAt()) ReadRenderer(node, mesh);
	if (MeshPtr hit = MeshAt()) {
		node.Add<Collider>().SetMesh(std::move(hit));
		++coast.ColliderCount;
	}
	if (!active) node.SetActive(false);
	return node;
}

void BakeReader::ReadRenderer(Node& node, const MeshPtr& mesh) {
	std::vector<MaterialPtr> worn(in.Count(4));
	for (MaterialPtr& material : worn) material = MaterialAt();
	const uint8_t cast = in.Read<uint8_t>();
	// Refused before the cast to ShadowMode further down, which would take any byte.
	if (cast > uint8_t(ShadowMode::ShadowsOnly)) ByteReader::Fail("ombra sconosciuta");
	BuiltCoast::Send(*mesh);
	MeshRenderer& renderer = node.Add<MeshRenderer>();
	renderer.SetMesh(mesh);
	renderer.SetMaterials(std::move(worn));
	renderer.castShadows = ShadowMode(cast);
	renderer.receiveShadows = in.Flag();
	renderer.SetEnabled(in.Flag());
}

// The coast

void BakeReader::ReadChunk() {
	BuiltCoast::Chunk chunk;
	chunk.index = in.Int();
	chunk.s0 = in.Float();
	chunk.s1 = in.Float();
	chunk.built = true;
	chunk.bounds = RBounds();
	chunk.go = ObjectAt();
	chunk.near = RendererAt();
	chunk.far = RendererAt();
	chunk.farMesh = MeshAt();
	// The index chooses the place, and a later record with the same index replaces an earlier one.
	// An index outside the list drops the chunk, since the list does not grow here.
	if (chunk.index >= 0 && size_t(chunk.index) < coast.chunks.size()) coast.chunks[size_t(chunk.index)] = chunk;
}

void BakeReader::ReadTile() {
	BuiltCoast::GridTile tile;
	tile.place.ix = in.Int();
	tile.place.iz = in.Int();
	tile.place.min = in.Read<Vec2>();
	tile.bounds = RBounds();
	tile.built = in.Flag();
	tile.go = ObjectAt();
	tile.r0 = RendererAt();
	tile.r1 = RendererAt();
	coast.gridTiles.push_back(tile);
}

void BakeReader::ReadBand() {
	const int number = in.Int();
	const bool ready = in.Flag();
	MeshRenderer* renderer = RendererAt();
	// The object's index is in the file either way; a band that is not ready gets null.
	if (number >= 0 && size_t(number) < coast.bands.size()) coast.bands[size_t(number)].r = ready ? renderer : nullptr;
}

void BakeReader::ReadLandmark() {
	const Box bounds = RBounds();
	coast.extraChunks.push_back({.built = true, .bounds = bounds, .go = ObjectAt()});
}

void BakeReader::ReadRegion() {
	const bool ofRoad = in.Read<uint8_t>() == 0;
	const int slot = in.Int();
	PropRegion region;
	region.bounds = RBounds();
	// The box is always stored, and the flag after it says whether it counts.
	if (!in.Flag()) region.bounds = {};
	for (size_t left = in.Count(37); left > 0; --left) ReadBatch(region);
	// A region of the road whose slot does not exist is kept among the extra ones, not dropped as
	// a chunk would be.
	if (ofRoad && slot >= 0 && size_t(slot) < coast.regions.size())
		coast.regions[size_t(slot)] = std::move(region);
	else
		coast.extraRegions.push_back(std::move(region));
}

void BakeReader::ReadBatch(PropRegion& region) {
	// Laid out as in the file, 13 floats or 52 bytes, because Block copies whole records into it.
	// A field added here shifts everything after it.
	struct Placed {
		Vec4 rows[3];
		float radius;
	};
	PropRegion::RBatch batch;
	batch.mesh = MeshAt();
	batch.farMesh = MeshAt();
	batch.sub = in.Int();
	batch.mat = MaterialAt();
	batch.shadows = in.Flag();
	batch.maxDist = in.Float();
	batch.radius = in.Float();
	batch.lodDist = in.Float();
	for (const Placed& placed : in.Block<Placed>(in.Count(sizeof(Placed)))) {
		const auto& rows = placed.rows;
		// Mat4 takes columns and the file has rows, hence the transposing. A first row of 1, 0, 0,
		// 5 ends as a shift of 5 along x, in the last column.
		batch.list.push_back(glm::transpose(Mat4(rows[0], rows[1], rows[2], Vec4(0, 0, 0, 1))));
		batch.rad.push_back(placed.radius);
	}
	for (size_t left = in.Count(32); left > 0; --left) {
		PropRegion::Block block;
		block.start = in.Int();
		block.count = in.Int();
		block.b = RBounds();
		// Added in 64 bits: a start of 2147483647 and a count of 1 would overflow an int and could
		// pass as negative.
		if (block.start < 0 || block.count < 0 || int64_t(block.start) + block.count > int64_t(batch.list.size()))
			ByteReader::Fail("oggetti fuori dalla lista");
		batch.blocks.push_back(block);
	}
	// A batch without mesh or material cannot be drawn. It is left out only now, when all its
	// bytes have been read.
	if (batch.mesh && batch.mat) region.order.push_back(std::move(batch));
}

bool HeaderFits(ByteReader& in, const CoastLayout& layout) {
	const std::string version = in.Text();
	in.Text(); // a note by whoever wrote it
	const int32_t hash = in.Int();
	const float length = in.Float();
	// The hash sees the length only in steps of 10 cm; the comparison of the lengths holds it to 1
	// cm.
	if (version == WorldFile::GenVersion && hash == WorldFile::LayoutHash(layout) &&
		std::abs(length - layout.length) <= 0.01f)
		return true;
	Log::Warning("[Costa] pre-generazione superata (generatore o sorgenti cambiati dopo il " + version +
				 "): la costiera si costruisce da zero. Rifalla con Tools/Allodola Sim/Pre-genera SS163");
	return false;
}

} // namespace

// Takes the length and every 97th point of the road, the latter in steps of 5 cm: a height of
// 12.34 counts as 247. Unsigned numbers wrap around without harm, negative coordinates included. A
// change that touches none of those points nor the length leaves the hash as it was.
int32_t WorldFile::LayoutHash(const CoastLayout& layout) {
	constexpr size_t Every = 97; // m of road
	const auto whole = [](float value) { return uint32_t(RoundToInt(value)); };
	uint32_t hash = whole(layout.length * 10) + 17;
	const std::vector<Vec3>& road = layout.track->pts;
	for (size_t i = 0; i < road.size(); i += Every)
		for (int axis = 0; axis < 3; ++axis) hash = hash * 31 + whole(road[i][axis] * 20);
	return int32_t(hash);
}

std::unique_ptr<BuiltCoast> WorldFile::TryLoadBake(Node& root, const CoastLayout& layout) {
	const std::optional<Bytes> file = Resources::Binary(BakeResource);
	if (!file) return nullptr;
	const auto start = std::chrono::steady_clock::now();
	try {
		ByteReader in(*file);
		const std::vector<char> magic = in.Block<char>(Magic.size());
		if (!std::ranges::equal(magic, Magic)) ByteReader::Fail("formato sconosciuto");
		if (!HeaderFits(in, layout)) return nullptr;
		// Made only after the header has been accepted, so an outdated file leaves `root`
		// untouched.
		auto coast = std::make_unique<BuiltCoast>(root, layout);
		BakeReader(in, *coast).ReadAll();
		const auto took = std::chrono::steady_clock::now() - start;
		Log::Info("[Costa] pre-generazione caricata in " +
				  std::to_string(std::chrono::duration_cast<std::chrono::milliseconds>(took).count()) + " ms");
		return coast;
	} catch (const std::exception& error) {
		Log::Warning(std::string("[Costa] pre-generazione non leggibile: ") + error.what() +
					 " (la costiera si costruisce da zero)");
		// The half-read coast is gone by now, as its pointer was unwound before this handler
		// began, but its nodes hang below `root`. All children go, also those that were there
		// before the call.
		root.DestroyChildren();
		return nullptr;
	}
}

} // namespace Torvella::AllodolaSim

/*
 * Builds a glTF document in memory from a Model and returns it as the bytes of a .glb file. Write
 * goes through the parts in order; each node pulls in its mesh, the mesh its arrays and materials,
 * and a material its textures, while all binary data is gathered in buffer 0. Maps remember the
 * index given to each mesh, material and texture, so that shared ones are written once. Axes,
 * colours, tiling and smoothness are converted back from the form the reader gives them.
 */
#include <set>
#include <sstream>

#include "engine/render/gltf_axes.h"
#include "engine/render/light_colour.h"
#include "engine/render/model.h"

/// Writes .glb files that any program for models opens. See model.cpp for the way back.
namespace Torvella::Engine {

namespace {

// Serves one model: the document and the maps are not emptied between calls, so each model needs a
// new Writer.
class Writer {
public:
	Bytes Write(const Model& model) {
		// Buffer 0 and scene 0 have to exist before the first node, since AddView and AddNode
		// refer to them by number.
		file.buffers.emplace_back();
		file.scenes.emplace_back();
		file.defaultScene = 0;
		file.asset.version = "2.0";
		for (const Model::Part& part : model.parts) AddNode(part);
		// Has to wait until all nodes are added, because materials enter their extensions on the
		// way.
		file.extensionsUsed.assign(extensions.begin(), extensions.end());
		std::ostringstream stream;
		// The two flags ask for compact JSON and for the binary form.
		tinygltf::TinyGLTF().WriteGltfSceneToStream(&file, stream, false, true);
		const std::string bytes = stream.str();
		return Bytes(bytes.begin(), bytes.end());
	}

private:
	void AddNode(const Model::Part& part) {
		tinygltf::Node node;
		node.name = part.name;
		const Vec3 position = Gltf::Turned(part.position);
		const Quat rotation = Gltf::Turned(part.rotation);
		// Values equal to glTF's defaults are left out, and the reader fills them in again.
		if (position != Vec3(0)) node.translation = {position.x, position.y, position.z};
		if (rotation != Quat(1, 0, 0, 0)) node.rotation = {rotation.x, rotation.y, rotation.z, rotation.w};
		if (part.scale != Vec3(1)) node.scale = {part.scale.x, part.scale.y, part.scale.z};
		if (part.mesh) node.mesh = AddMesh(*part.mesh, part.materials);
		// One node is made for each part, in order, so a part's index is also its node's and
		// `part.parent` can be used as it is.
		const int index = int(file.nodes.size());
		file.nodes.push_back(std::move(node));
		// Taken after the push_back above, which may move the nodes and would leave an earlier
		// reference dangling. The parent must already be written, as Part::parent demands.
		auto& siblings = part.parent < 0 ? file.scenes[0].nodes : file.nodes[size_t(part.parent)].children;
		siblings.push_back(index);
	}

	// Arrays

	int AddView(const void* data, size_t size, int target) {
		std::vector<unsigned char>& buffer = file.buffers[0].data;
		// Rounds up to a multiple of 4, so 10 bytes become 12. glTF wants numbers aligned to their
		// own size, and none written here is wider than 4 bytes.
		buffer.resize((buffer.size() + 3) / 4 * 4);
		tinygltf::BufferView view;
		view.buffer = 0;
		view.byteOffset = buffer.size();
		view.byteLength = size;
		view.target = target;
		const auto* bytes = static_cast<const unsigned char*>(data);
		buffer.insert(buffer.end(), bytes, bytes + size);
		file.bufferViews.push_back(view);
		return int(file.bufferViews.size()) - 1;
	}
	template <class T>
	int AddAccessor(const std::vector<T>& values, int component, int type, int target) {
		tinygltf::Accessor accessor;
		// The values lie close together without a stride, so T must consist of exactly the
		// components named by `type`. The new accessor is the last in the list, and callers use
		// back() to complete it.
		accessor.bufferView = AddView(values.data(), values.size() * sizeof(T), target);
		accessor.componentType = component;
		accessor.type = type;
		accessor.count = values.size();
		file.accessors.push_back(accessor);
		return int(file.accessors.size()) - 1;
	}
	template <class T>
	int AddVertices(const std::vector<T>& values, int type) {
		return AddAccessor(values, TINYGLTF_COMPONENT_TYPE_FLOAT, type, TINYGLTF_TARGET_ARRAY_BUFFER);
	}
	int AddIndices(std::vector<uint32_t> corners, size_t vertices) {
		// Reverses the winding, as the reader does, because turning the axes mirrors the mesh. The
		// corners are a copy, so the mesh itself stays as it was.
		for (size_t i = 0; i + 2 < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
		const int target = TINYGLTF_TARGET_ELEMENT_ARRAY_BUFFER;
		// Up to 65535 vertices the highest index is 65534 and fits in 16 bits; 65535 itself is not
		// allowed as an index in glTF.
		if (vertices > 65535)
			return AddAccessor(corners, TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT, TINYGLTF_TYPE_SCALAR, target);
		const std::vector<uint16_t> narrow(corners.begin(), corners.end());
		return AddAccessor(narrow, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT, TINYGLTF_TYPE_SCALAR, target);
	}

	// Meshes

	template <class T, class Turn>
	static std::vector<T> AllTurned(std::vector<T> values, Turn turn) {
		for (T& value : values) value = turn(value);
		return values;
	}

	int AddMesh(const Mesh& mesh, const std::vector<MaterialPtr>& materials) {
		// In glTF the material belongs to the primitive, so the same mesh with other materials has
		// to be written as another mesh. The index is settled here, before the mesh is pushed;
		// nothing called below adds a mesh.
		const auto [known, fresh] = meshes.try_emplace({&mesh, materials}, int(file.meshes.size()));
		if (!fresh) return known->second;
		const size_t count = mesh.vertices.size();
		std::map<std::string, int> attributes;
		const auto turned = [](Vec3 v) { return Gltf::Turned(v); };
		if (count) {
			attributes["POSITION"] = AddVertices(AllTurned(mesh.vertices, turned), TINYGLTF_TYPE_VEC3);
			const Vec3 min = mesh.bounds.min, max = mesh.bounds.max;
			tinygltf::Accessor& positions = file.accessors.back();
			// glTF requires the bounds of positions. Turning negates x, so the ends change places:
			// x from 1 to 3 becomes -3 to -1. They come from `mesh.bounds`, which must be up to
			// date.
			positions.minValues = {-max.x, min.y, min.z};
			positions.maxValues = {-min.x, max.y, max.z};
		}
		// Attributes of a primitive must all have the same count, so an array of another length is
		// left out, here and below.
		if (count && mesh.normals.size() == count)
			attributes["NORMAL"] = AddVertices(AllTurned(mesh.normals, turned), TINYGLTF_TYPE_VEC3);
		if (count && mesh.tangents.size() == count)
			attributes["TANGENT"] = AddVertices(AllTurned(mesh.tangents, Gltf::TurnedTangent), TINYGLTF_TYPE_VEC4);
		if (count && mesh.uv.size() == count)
			attributes["TEXCOORD_0"] = AddVertices(AllTurned(mesh.uv, Gltf::TurnedUv), TINYGLTF_TYPE_VEC2);
		if (count && mesh.colours.size() == count) attributes["COLOR_0"] = AddColours(mesh.colours);

		tinygltf::Mesh to;
		to.name = mesh.name;
		for (size_t i = 0; i < mesh.submeshes.size(); ++i) {
			// glTF allows no empty accessor. `i` still counts the skipped submesh, so the later
			// ones keep their own materials.
			if (mesh.submeshes[i].empty()) continue;
			tinygltf::Primitive primitive;
			primitive.mode = TINYGLTF_MODE_TRIANGLES;
			primitive.attributes = attributes;
			primitive.indices = AddIndices(mesh.submeshes[i], count);
			// With fewer materials than submeshes the last one serves the rest: of 3 submeshes
			// with 2 materials, the third gets material 1.
			if (!materials.empty())
				primitive.material = AddMaterial(materials[std::min(i, materials.size() - 1)].get());
			to.primitives.push_back(std::move(primitive));
		}
		file.meshes.push_back(std::move(to));
		return known->second;
	}
	int AddColours(const std::vector<Colour>& colours) {
		std::vector<std::array<uint16_t, 4>> packed;
		// Clamped first, since a value outside 0 to 1 would not fit in 16 bits; 1 becomes 65535.
		const auto pack = [](float value) { return uint16_t(std::lround(Clamp01(value) * 65535)); };
		for (const Colour& colour : colours)
			packed.push_back(
				{pack(ToLight(colour.r)), pack(ToLight(colour.g)), pack(ToLight(colour.b)), pack(colour.a)});
		const int index = AddAccessor(packed, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT, TINYGLTF_TYPE_VEC4,
									  TINYGLTF_TARGET_ARRAY_BUFFER);
		// Without this flag other programs would take the numbers as whole ones up to 65535 and
		// not as fractions.
		file.accessors.back().normalized = true;
		return index;
	}

	// Materials

	enum class Use { AsItIs, Colour, MetalRough };
	/// A large PNG takes several times as long to read as a JPEG, whose losses the eye does not find in a colour.
	static bool SuitsJpeg(const Bytes& rgba, Use use) {
		constexpr size_t Large = 512 * 512; // pixels
		// Exactly 512 x 512 still goes to PNG. The loop below looks at each alpha, since JPEG
		// can't hold one.
		if (use != Use::Colour || rgba.size() / 4 <= Large) return false;
		for (size_t i = 3; i < rgba.size(); i += 4)
			if (rgba[i] != 255) return false;
		return true;
	}
	int AddTexture(const TexturePtr& texture, Use use = Use::AsItIs) {
		if (!texture) return -1;
		// The use is part of the key, because it decides how the pixels are converted and packed.
		const auto [known, fresh] = textures.try_emplace({texture.get(), use}, int(file.textures.size()));
		if (!fresh) return known->second;
		Bytes pixels = texture->Read();
		if (use == Use::MetalRough)
			for (size_t i = 0; i < pixels.size(); i += 4) {
				// Undoes what the reader's Unpack did. Red and alpha have to be read before the
				// last line overwrites them; alpha 191 gives roughness 64 in green.
				pixels[i + 2] = pixels[i];
				pixels[i + 1] = uint8_t(255 - pixels[i + 3]);
				pixels[i] = 0, pixels[i + 3] = 255;
			}
		const bool jpeg = SuitsJpeg(pixels, use);
		const Bytes packed = jpeg ? EncodeJpeg(texture->Width(), texture->Height(), pixels)
								  : EncodePng(texture->Width(), texture->Height(), 4, pixels);
		tinygltf::Image image;
		image.name = texture->Name();
		image.mimeType = jpeg ? "image/jpeg" : "image/png";
		// Target 0 leaves the target out, as a picture is not vertex or index data.
		image.bufferView = AddView(packed.data(), packed.size(), 0);
		file.images.push_back(std::move(image));
		tinygltf::Texture to;
		to.source = int(file.images.size()) - 1;
		file.textures.push_back(to);
		return known->second;
	}

	void SetExtension(tinygltf::ExtensionMap& map, const char* name, tinygltf::Value::Object values) {
		map[name] = tinygltf::Value(std::move(values));
		// glTF demands that each extension in use is also listed for the whole file; the set keeps
		// each name once.
		extensions.insert(name);
	}

	static tinygltf::Value Pair(Vec2 v) {
		return tinygltf::Value(tinygltf::Value::Array{tinygltf::Value(double(v.x)), tinygltf::Value(double(v.y))});
	}

	void AddTiling(const Material& from, tinygltf::ExtensionMap& map) {
		const Vec2 scale = from.TilingScale(), offset = from.TilingOffset();
		if (scale == Vec2(1) && offset == Vec2(0)) return;
		// The same formula as in the reader, and its own reverse: scale 0.25 turns offset 0.25
		// into 0.5, and 0.5 back into 0.25.
		SetExtension(map, "KHR_texture_transform",
					 {{"scale", Pair(scale)}, {"offset", Pair({offset.x, 1 - scale.y - offset.y})}});
	}

	int AddMaterial(const Material* from) {
		if (!from) return -1;
		const auto [known, fresh] = materials.try_emplace(from, int(file.materials.size()));
		if (!fresh) return known->second;
		using Number = tinygltf::Value;
		tinygltf::Material to;
		to.name = from->name;

		const Vec4 base = ToLight(from->GetColour("_BaseColor"));
		tinygltf::PbrMetallicRoughness& pbr = to.pbrMetallicRoughness;
		pbr.baseColorFactor = {base.r, base.g, base.b, base.a};
		pbr.baseColorTexture.index = AddTexture(from->GetTexture("_BaseMap"), Use::Colour);
		const TexturePtr metal = from->GetTexture("_MetallicGlossMap");
		pbr.metallicFactor = from->GetFloat("_Metallic");
		// With a map the roughness is wholly in its green channel, so the factor must be 1 to
		// leave it unchanged.
		pbr.roughnessFactor = metal ? 1 : 1 - from->GetFloat("_Smoothness");
		pbr.metallicRoughnessTexture.index = AddTexture(metal, Use::MetalRough);
		to.normalTexture.index = AddTexture(from->GetTexture("_BumpMap"));
		to.normalTexture.scale = from->GetFloat("_BumpScale");
		// We have one tiling for the whole material, glTF one for each texture, so these three,
		// which are the ones the reader looks at, get the same.
		for (auto* map :
			 {&pbr.baseColorTexture.extensions, &pbr.metallicRoughnessTexture.extensions, &to.normalTexture.extensions})
			AddTiling(*from, *map);
		to.occlusionTexture.index = AddTexture(from->GetTexture("_OcclusionMap"));
		to.occlusionTexture.strength = from->GetFloat("_OcclusionStrength");

		const Colour emission = from->GetColour("_EmissionColor");
		// glTF limits the emissive factor to 1, so brighter colours are divided by their largest
		// channel and the rest goes into the strength: (2, 1, 0) becomes (1, 0.5, 0) with strength
		// 2. Starting from 1 leaves darker colours as they are and avoids dividing by zero.
		const double glow = std::max({1.f, emission.r, emission.g, emission.b});
		to.emissiveFactor = {emission.r / glow, emission.g / glow, emission.b / glow};
		to.emissiveTexture.index = AddTexture(from->GetTexture("_EmissionMap"), Use::Colour);
		if (glow > 1)
			SetExtension(to.extensions, "KHR_materials_emissive_strength", {{"emissiveStrength", Number(glow)}});
		if (from->GetFloat("_ClearCoatMask") > 0)
			SetExtension(to.extensions, "KHR_materials_clearcoat",
						 {{"clearcoatFactor", Number(double(from->GetFloat("_ClearCoatMask")))},
						  {"clearcoatRoughnessFactor", Number(1.0 - from->GetFloat("_ClearCoatSmoothness"))}});
		if (from->GetShader() == Shader::Unlit()) SetExtension(to.extensions, "KHR_materials_unlit", {});

		if (from->GetFloat("_AlphaClip") > 0.5f) to.alphaMode = "MASK";
		// Comes second, so a material with both settings is written as BLEND.
		if (from->GetFloat("_Surface") > 0.5f) to.alphaMode = "BLEND";
		to.alphaCutoff = from->GetFloat("_Cutoff");
		to.doubleSided = from->GetFloat("_Cull") == 0;
		file.materials.push_back(std::move(to));
		return known->second;
	}

	tinygltf::Model file;
	// Keyed by address, which holds good because the model keeps its meshes and materials alive
	// while it is written.
	std::map<std::pair<const Mesh*, std::vector<MaterialPtr>>, int> meshes;
	std::map<const Material*, int> materials;
	std::map<std::pair<const Texture*, Use>, int> textures;
	std::set<std::string> extensions;
};

} // namespace

Bytes Model::ToGlb() const { return Writer().Write(*this); }

} // namespace Torvella::Engine

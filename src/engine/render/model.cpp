/*
 * Turns the bytes of a .glb file into a Model and puts copies of a Model into the scene. FromGlb
 * lets tinygltf parse the structure, with file access refused and pictures left packed, and Reader
 * then converts the result. Reader works in a fixed order: meshes and pictures side by side, then
 * materials, which need the unpacked pictures, then nodes, which refer to both by index. Parts are
 * stored with parents before children, and Instantiate relies on that to build the tree in one
 * pass.
 */
#include "engine/render/model.h"

#include <deque>

#include "engine/core/log.h"
#include "engine/core/parallel.h"
#include "engine/core/resources.h"
#include "engine/render/gltf_axes.h"
#include "engine/render/light_colour.h"

/// Reads .glb files. What a file gets wrong is left out; what can't be read at all gives no model.
namespace Torvella::Engine {

namespace {

// Converts one parsed file into one model. It holds both by reference, so they must outlive it,
// and its lists are filled once, by a single call of ReadAll.
class Reader {
public:
	Reader(const tinygltf::Model& file, Model& model) : file(file), model(model) {}

	void ReadAll() {
		{
			// Unpacking the pictures takes longest: the other processor cores do it meanwhile.
			const std::jthread unpacking([this] { UnpackPictures(); });
			// The thread works on `pictures` and this loop on `meshes`; both just read `file`, so
			// no lock is needed. The closing brace joins the thread.
			for (const tinygltf::Mesh& mesh : file.meshes) meshes.push_back(ReadMesh(mesh));
		}
		// Must follow the block above: ReadMaterial takes the pixels that the thread has unpacked.
		for (const tinygltf::Material& material : file.materials) materials.push_back(ReadMaterial(material));
		visited.resize(file.nodes.size());
		// A file that names no default scene has a negative index here and gets its first scene.
		// Without any scene the model stays without parts.
		const size_t scene = size_t(std::max(file.defaultScene, 0));
		if (scene < file.scenes.size())
			for (const int root : file.scenes[scene].nodes) ReadNode(root, -1);
	}

private:
	// Arrays

	/// Numbers of an accessor, `width` for each element; empty when it does not fit them or its buffer.
	std::vector<float> Floats(int index, int width) const {
		std::vector<float> values;
		ForEachElement(index, width, [&](const uint8_t* at, int type) {
			// Reserved here and not before the call, because by now ForEachElement has checked the
			// count against the size of the buffer.
			if (values.empty()) values.reserve(file.accessors[size_t(index)].count * size_t(width));
			for (int i = 0; i < width; ++i) values.push_back(Number(at, type, i));
		});
		return values;
	}
	std::vector<uint32_t> Indices(int index) const {
		std::vector<uint32_t> values;
		ForEachElement(index, 1, [&](const uint8_t* at, int type) {
			uint32_t value = 0;
			std::memcpy(&value, at, size_t(tinygltf::GetComponentSizeInBytes(uint32_t(type))));
			values.push_back(value);
		});
		return values;
	}
	// Follows accessor, view and buffer, checking each index, and calls `call` with the address
	// and component type of each element. If anything does not fit, it makes no call at all, so
	// callers see an empty result and not a partial one.
	template <class Call>
	void ForEachElement(int index, int width, Call call) const {
		if (index < 0 || size_t(index) >= file.accessors.size()) return;
		const tinygltf::Accessor& accessor = file.accessors[size_t(index)];
		if (accessor.bufferView < 0 || size_t(accessor.bufferView) >= file.bufferViews.size()) return;
		const tinygltf::BufferView& view = file.bufferViews[size_t(accessor.bufferView)];
		if (view.buffer < 0 || size_t(view.buffer) >= file.buffers.size()) return;
		const auto& data = file.buffers[size_t(view.buffer)].data;
		const int stride = accessor.ByteStride(view);
		const size_t start = view.byteOffset + accessor.byteOffset;
		const size_t element =
			size_t(width) * size_t(std::max(tinygltf::GetComponentSizeInBytes(uint32_t(accessor.componentType)), 0));
		// The order matters: each subtraction comes after the test that keeps it from wrapping
		// below zero, and a count of 0 is refused before `count - 1`. The last element needs its
		// own bytes but no full stride: 3 elements of 12 bytes at stride 16 take 16 * 2 + 12 = 44.
		if (tinygltf::GetNumComponentsInType(uint32_t(accessor.type)) != width || stride <= 0 || !element ||
			!accessor.count || accessor.count > data.size() || view.byteOffset > data.size() ||
			view.byteLength > data.size() - view.byteOffset || accessor.byteOffset > view.byteLength ||
			size_t(stride) * (accessor.count - 1) + element > view.byteLength - accessor.byteOffset)
			return;
		for (size_t i = 0; i < accessor.count; ++i) call(&data[start + size_t(stride) * i], accessor.componentType);
	}
	static float Number(const uint8_t* at, int type, int i) {
		// Bytes and shorts are taken as fractions of their largest value, whatever the accessor's
		// normalized flag says: byte 255 gives 1. Types other than these and float give 0.
		if (type == TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE) return at[i] / 255.f;
		// Low byte first: 0xFF, 0x7F is 32767, which gives about 0.5.
		if (type == TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT) return float(at[2 * i] | at[2 * i + 1] << 8) / 65535.f;
		float value = 0;
		// Copied rather than cast, since the address within the buffer need not be aligned for a
		// float.
		if (type == TINYGLTF_COMPONENT_TYPE_FLOAT) std::memcpy(&value, at + 4 * i, 4);
		return value;
	}

	// Pictures

	enum class Use { Colour, Numbers, MetalRough };
	/// `roughness`: of the material; it goes into the picture, since ours holds smoothness.
	struct Picture {
		// Index into the file's images. Together with `use` and `roughness` it identifies the
		// entry, so one image used in two ways is unpacked twice.
		int image;
		Use use;
		float roughness;
		int width = 0, height = 0;
		Bytes pixels{}; // rows from the bottom up; empty when it can't be read
		TexturePtr texture{};
	};
	/// Enters it in the list, if it is not there yet. Null when the file has no such picture.
	Picture* PictureOf(int index, Use use, float roughness = 1) {
		if (index < 0 || size_t(index) >= file.textures.size()) return nullptr;
		const int image = file.textures[size_t(index)].source;
		if (image < 0 || size_t(image) >= file.images.size()) return nullptr;
		// A plain search by all three values. For uses other than MetalRough the roughness stays
		// at 1 and so makes no difference.
		for (Picture& known : pictures)
			if (known.image == image && known.use == use && known.roughness == roughness) return &known;
		return &pictures.emplace_back(Picture{image, use, roughness});
	}
	// Called twice for each material: first by UnpackPictures to fill the list, then by
	// ReadMaterial to find the same entries again. Both calls must ask with the same values, or
	// the second would add an entry that has no pixels.
	std::array<std::pair<const char*, Picture*>, 5> MapsOf(const tinygltf::Material& from) {
		const tinygltf::PbrMetallicRoughness& pbr = from.pbrMetallicRoughness;
		return {{{"_BaseMap", PictureOf(pbr.baseColorTexture.index, Use::Colour)},
				 {"_MetallicGlossMap",
				  PictureOf(pbr.metallicRoughnessTexture.index, Use::MetalRough, float(pbr.roughnessFactor))},
				 {"_BumpMap", PictureOf(from.normalTexture.index, Use::Numbers)},
				 {"_OcclusionMap", PictureOf(from.occlusionTexture.index, Use::Numbers)},
				 {"_EmissionMap", PictureOf(from.emissiveTexture.index, Use::Colour)}}};
	}

	void UnpackPictures() {
		// The returned pointers are dropped on purpose: the sort below moves entries about, so a
		// pointer taken before it could end at another picture.
		for (const tinygltf::Material& material : file.materials) MapsOf(material);
		const auto packed = [this](const Picture& one) -> ByteView { return file.images[size_t(one.image)].image; };
		// The largest first, or all would wait for it at the end.
		std::ranges::stable_sort(pictures, std::greater(), [&](const Picture& one) { return packed(one).size(); });
		// Each call writes to its own picture alone, and the list does not grow meanwhile.
		InParallel(pictures.size(), [&](size_t index) {
			Picture& picture = pictures[index];
			picture.pixels = Unpack(packed(picture), picture.use, picture.roughness, picture.width, picture.height);
		});
	}
	static Bytes Unpack(ByteView packed, Use use, float roughness, int& width, int& height) {
		Bytes pixels = DecodePicture(packed, width, height);
		if (use != Use::MetalRough) return pixels;
		for (size_t i = 0; i < pixels.size(); i += 4) {
			// glTF keeps roughness in green and metalness in blue. Roughness has to be read before
			// the next line overwrites green with metalness.
			const float rough = pixels[i + 1] * roughness;
			pixels[i] = pixels[i + 1] = pixels[i + 2];
			// Smoothness is the reverse of roughness, and the extra 0.5 rounds to the nearest:
			// green 128 with factor 0.5 is 64, and 255.5 - 64 is cut to 191. Roughness 0 gives
			// 255, and 255 gives 0.
			pixels[i + 3] = uint8_t(255.5f - std::clamp(rough, 0.f, 255.f));
		}
		return pixels;
	}

	TexturePtr TextureOf(Picture& picture) const {
		// Materials that share a picture share the texture. This test must come first, as the
		// pixels are moved away when the texture is made.
		if (picture.texture) return picture.texture;
		if (picture.pixels.empty()) {
			Log::Warning("[Grafica] Model '" + model.name + "': a picture can't be read");
			return nullptr;
		}
		Texture::Options options;
		// Colour pictures are stored in sRGB; normals, occlusion, metalness and smoothness are
		// plain numbers and must not be converted.
		options.srgb = picture.use == Use::Colour;
		const tinygltf::Image& image = file.images[size_t(picture.image)];
		picture.texture = Texture::Create(image.name.empty() ? model.name : image.name, picture.width, picture.height,
										  std::move(picture.pixels), options);
		// The function takes its own copy of the packed bytes, because the parsed file is gone
		// once FromGlb returns. It repeats the same Unpack, roughness included, and so gives the
		// same pixels.
		picture.texture->KeepPacked([packed = image.image, use = picture.use, roughness = picture.roughness] {
			int width = 0, height = 0;
			return Unpack(packed, use, roughness, width, height);
		});
		return picture.texture;
	}

	// Materials

	static double Extra(const tinygltf::Material& material, const char* extension, const char* name, double otherwise) {
		// The extension may be missing, or present without this field; either way `otherwise` is
		// the answer.
		const auto found = material.extensions.find(extension);
		if (found == material.extensions.end() || !found->second.Has(name)) return otherwise;
		return found->second.Get(name).GetNumberAsDouble();
	}
	static float At(const std::vector<double>& values, size_t i, float otherwise) {
		return i < values.size() ? float(values[i]) : otherwise;
	}

	MaterialPtr ReadMaterial(const tinygltf::Material& from) {
		const bool unlit = from.extensions.count("KHR_materials_unlit");
		auto material = std::make_shared<Material>(unlit ? Shader::Unlit() : Shader::Lit(), from.name);
		const tinygltf::PbrMetallicRoughness& pbr = from.pbrMetallicRoughness;
		// glTF states the base colour factor in linear light, so red, green and blue are
		// converted; alpha is a plain fraction and stays. A missing number counts as 1.
		const auto shown = [&](size_t i) { return ToDisplay(At(pbr.baseColorFactor, i, 1)); };
		material->Set("_BaseColor", Colour{shown(0), shown(1), shown(2), At(pbr.baseColorFactor, 3, 1)});
		for (const auto& [name, picture] : MapsOf(from))
			if (const TexturePtr texture = picture ? TextureOf(*picture) : nullptr) material->Set(name, texture);
		// Each call replaces the tiling set before it, and a map without the extension changes
		// nothing. The base map comes last, so its tiling wins.
		SetTiling(*material, from.normalTexture.extensions); // one for all maps
		SetTiling(*material, pbr.metallicRoughnessTexture.extensions);
		SetTiling(*material, pbr.baseColorTexture.extensions);

		material->Set("_Metallic", float(pbr.metallicFactor));
		// With a map the roughness factor is already worked into its alpha by Unpack, and using it
		// here too would apply it twice. Without one, roughness 0.3 gives smoothness 0.7. This has
		// to come after the maps are set.
		material->Set("_Smoothness", material->GetTexture("_MetallicGlossMap") ? 1 : 1 - float(pbr.roughnessFactor));
		material->Set("_BumpScale", float(from.normalTexture.scale));
		material->Set("_OcclusionStrength", float(from.occlusionTexture.strength));

		const float glow = float(Extra(from, "KHR_materials_emissive_strength", "emissiveStrength", 1));
		// The strength may lift the colour above 1, which the factor alone can't do in glTF.
		const auto emission = [&](size_t i) { return At(from.emissiveFactor, i, 0) * glow; };
		material->Set("_EmissionColor", Colour{emission(0), emission(1), emission(2)});
		material->Set("_ClearCoatMask", float(Extra(from, "KHR_materials_clearcoat", "clearcoatFactor", 0)));
		material->Set("_ClearCoatSmoothness",
					  1 - float(Extra(from, "KHR_materials_clearcoat", "clearcoatRoughnessFactor", 0.05)));

		if (from.alphaMode == "MASK") material->Set("_AlphaClip", 1.f);
		if (from.alphaMode == "BLEND") material->Set("_Surface", 1.f);
		material->Set("_Cutoff", float(from.alphaCutoff));
		if (from.doubleSided) material->Set("_Cull", 0.f);
		return material;
	}
	static void SetTiling(Material& material, const tinygltf::ExtensionMap& map) {
		const auto found = map.find("KHR_texture_transform");
		if (found == map.end()) return;
		const auto pair = [&](const char* name, Vec2 otherwise) {
			const tinygltf::Value& value = found->second.Get(name);
			// A field that is missing or is not a pair leaves the default, so a transform may give
			// just one of the two.
			if (!value.IsArray() || value.ArrayLen() != 2) return otherwise;
			return Vec2(value.Get(0).GetNumberAsDouble(), value.Get(1).GetNumberAsDouble());
		};
		const Vec2 scale = pair("scale", Vec2(1)), offset = pair("offset", Vec2(0));
		// v counts from the top in glTF and from the bottom here. Putting 1 - v into scale * v +
		// offset and flipping the result gives this offset: scale 0.25 with offset 0.5 becomes
		// 0.25.
		material.SetTiling(scale, {offset.x, 1 - scale.y - offset.y});
	}

	// Meshes

	struct Shape {
		MeshPtr mesh;
		std::vector<int> materials; // by submesh
	};
	// Joins the primitives of a glTF mesh into one Mesh with a submesh for each. Primitives that
	// are not triangles add neither a submesh nor a material, so the two lists stay in step.
	Shape ReadMesh(const tinygltf::Mesh& from) {
		std::vector<int> materialsOfMesh;
		auto mesh = std::make_shared<Mesh>(from.name);
		std::map<int, uint32_t> firstVertex; // by the accessor of the positions: several primitives may share them
		for (const tinygltf::Primitive& primitive : from.primitives) {
			const auto accessor = [&](const char* name) {
				const auto found = primitive.attributes.find(name);
				return found == primitive.attributes.end() ? -1 : found->second;
			};
			// -1 means the file gave no mode, for which glTF prescribes triangles.
			if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1) continue;
			const int positions = accessor("POSITION");
			// The number of vertices so far is where this primitive's own begin. If the accessor
			// was met before, its vertices are used again and nothing is added.
			const auto [known, fresh] = firstVertex.try_emplace(positions, uint32_t(mesh->vertices.size()));
			if (fresh) AddVertices(*mesh, Floats(positions, 3), accessor);

			std::vector<uint32_t> corners = Indices(primitive.indices);
			if (primitive.indices < 0)
				for (uint32_t i = known->second; i < mesh->vertices.size(); ++i) corners.push_back(i - known->second);
			// Drops an unfinished triangle at the end, 8 corners becoming 6; the swap below counts
			// on whole triples.
			corners.resize(corners.size() / 3 * 3);
			for (size_t i = 0; i < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]); // the other hand
			// Indices in the file count from the primitive's own first vertex: with 100 vertices
			// before it, corner 2 becomes 102.
			for (uint32_t& corner : corners) corner += known->second;
			mesh->submeshes.push_back(std::move(corners));
			materialsOfMesh.push_back(primitive.material);
		}
		// Works from the triangles, so it has to wait until the submeshes are in.
		if (mesh->normals.size() != mesh->vertices.size()) mesh->RecalculateNormals();
		mesh->Changed();
		return {mesh, materialsOfMesh};
	}

	// Appends one primitive's vertices and keeps the other arrays either empty or as long as
	// `vertices`.
	template <class Accessor>
	void AddVertices(Mesh& mesh, const std::vector<float>& positions, Accessor accessor) {
		const size_t before = mesh.vertices.size(), count = positions.size() / 3;
		for (size_t i = 0; i < count; ++i)
			mesh.vertices.push_back(Gltf::Turned(Vec3(positions[3 * i], positions[3 * i + 1], positions[3 * i + 2])));

		// An array that only some primitives have is filled up for the others.
		const auto add = [&](auto& to, int index, int width, auto otherwise, auto read) {
			const std::vector<float> values = Floats(index, width);
			if (values.size() != count * size_t(width) && to.empty()) return;
			// Earlier primitives that lacked this array get the default now. If the first had 100
			// vertices without colours and the second has 50 with them, 100 whites precede the 50
			// that are read.
			to.resize(before, otherwise);
			for (size_t i = 0; i < count; ++i)
				to.push_back(values.size() == count * size_t(width) ? read(&values[i * size_t(width)]) : otherwise);
		};
		add(mesh.normals, accessor("NORMAL"), 3, Up,
			[](const float* v) { return Gltf::Turned(Vec3(v[0], v[1], v[2])); });
		add(mesh.tangents, accessor("TANGENT"), 4, Vec4(0),
			[](const float* v) { return Gltf::TurnedTangent(Vec4(v[0], v[1], v[2], v[3])); });
		add(mesh.uv, accessor("TEXCOORD_0"), 2, Vec2(0),
			[](const float* v) { return Gltf::TurnedUv(Vec2(v[0], v[1])); });
		// Asks for four components; colours with three don't fit that width and count as missing.
		add(mesh.colours, accessor("COLOR_0"), 4, Colour{1, 1, 1}, [](const float* v) {
			return Colour{ToDisplay(v[0]), ToDisplay(v[1]), ToDisplay(v[2]), v[3]};
		});
	}

	// Nodes

	void ReadNode(int index, int parent) {
		// `visited` stops a node that is its own descendant from recursing forever, and a node
		// listed under two parents is taken once, where it is met first.
		if (index < 0 || size_t(index) >= file.nodes.size() || visited[size_t(index)]) return;
		visited[size_t(index)] = true;
		const tinygltf::Node& node = file.nodes[size_t(index)];
		Model::Part part;
		part.name = node.name;
		part.parent = parent;
		ReadPose(node, part);
		if (node.mesh >= 0 && size_t(node.mesh) < meshes.size()) {
			const Shape& shape = meshes[size_t(node.mesh)];
			part.mesh = shape.mesh;
			// A primitive without a material has -1, which as size_t is larger than any list, so
			// it gets null and the submesh keeps its place.
			for (const int material : shape.materials)
				part.materials.push_back(size_t(material) < materials.size() ? materials[size_t(material)] : nullptr);
		}
		// The part is stored before its children are read, which is what makes a parent's index
		// smaller than theirs.
		const int own = int(model.parts.size());
		model.parts.push_back(std::move(part));
		for (const int child : node.children) ReadNode(child, own);
	}

	static void ReadPose(const tinygltf::Node& node, Model::Part& part) {
		// glTF stores the matrix column by column. The length of each of the first three columns
		// is the scale on that axis, and the last column is the position.
		if (node.matrix.size() == 16) {
			glm::mat3 turn;
			for (int column = 0; column < 3; ++column) {
				for (int row = 0; row < 3; ++row) turn[column][row] = float(node.matrix[size_t(column * 4 + row)]);
				part.scale[column] = glm::length(turn[column]);
			}
			// A mirroring matrix can't be a pure rotation, so the mirroring goes into the scale.
			// Columns (-2, 0, 0), (0, 3, 0), (0, 0, 1) have lengths 2, 3, 1 and determinant -6;
			// scale.x becomes -2, and dividing by it leaves no rotation.
			if (glm::determinant(turn) < 0) part.scale.x = -part.scale.x;
			for (int column = 0; column < 3; ++column) turn[column] /= part.scale[column] != 0 ? part.scale[column] : 1;
			part.rotation = Gltf::Turned(glm::normalize(glm::quat_cast(turn)));
			part.position = Gltf::Turned(Vec3(node.matrix[12], node.matrix[13], node.matrix[14]));
			return;
		}
		const auto at = [](const std::vector<double>& values, size_t i, float otherwise) {
			return At(values, i, otherwise);
		};
		part.position =
			Gltf::Turned(Vec3(at(node.translation, 0, 0), at(node.translation, 1, 0), at(node.translation, 2, 0)));
		part.scale = {at(node.scale, 0, 1), at(node.scale, 1, 1), at(node.scale, 2, 1)};
		// The file lists x, y, z, w, while Quat takes w first. A missing rotation becomes 1, 0, 0,
		// 0, which turns nothing.
		part.rotation = Gltf::Turned(
			Quat(at(node.rotation, 3, 1), at(node.rotation, 0, 0), at(node.rotation, 1, 0), at(node.rotation, 2, 0)));
	}

	const tinygltf::Model& file;
	Model& model;
	std::vector<MaterialPtr> materials;
	// In the order of the file's meshes, none left out, since nodes refer to them by index.
	std::vector<Shape> meshes;
	std::deque<Picture> pictures; // which keep their places as it grows
	std::vector<bool> visited;
};

/// Pictures are kept as they stand in the file, for the reader to unpack.
bool KeepPacked(tinygltf::Image* image, int, std::string*, std::string*, int, int, const uint8_t* bytes, int size,
				void*) {
	// Size and format of the image stay unset here; DecodePicture gives width and height later.
	image->image.assign(bytes, bytes + size);
	return true;
}

} // namespace

ModelPtr Model::FromGlb(std::string_view name, ByteView bytes) {
	tinygltf::TinyGLTF reader;
	// A model has everything in its own file: no path in it may lead to another.
	reader.SetFsCallbacks(
		{[](const std::string&, void*) { return false; }, [](const std::string& path, void*) { return path; },
		 [](std::vector<unsigned char>*, std::string*, const std::string&, void*) { return false; },
		 [](std::string*, const std::string&, const std::vector<unsigned char>&, void*) { return false; }, nullptr});
	reader.SetImageLoader(KeepPacked, nullptr);
	tinygltf::Model file;
	std::string error, warning;
	bool read = false;
	// An exception from the parser ends up like an ordinary failure: `read` stays false and its
	// text goes to the log.
	try {
		read = reader.LoadBinaryFromMemory(&file, &error, &warning, bytes.data(), unsigned(bytes.size()));
	} catch (const std::exception& exception) {
		error = exception.what();
	}
	if (!read) {
		Log::Error("[Grafica] Model '" + std::string(name) + "' can't be read: " + error);
		return nullptr;
	}
	auto model = std::make_shared<Model>();
	model->name = name;
	Reader(file, *model).ReadAll();
	return model;
}

ModelPtr Model::Load(std::string_view path) { return Resources::Load<Model>(path); }

Node& Model::Instantiate(Node* parent) const {
	const auto isRoot = [](const Part& part) { return part.parent < 0; };
	// With several roots, or none, a node named after the model is made to hold them, so there is
	// always one node to return.
	const bool single = std::count_if(parts.begin(), parts.end(), isRoot) == 1;
	Node* top = single ? nullptr : &Node::Create(name, parent);
	std::vector<Node*> nodes;
	for (const Part& part : parts) {
		// The parent's node is already in the list, because parts come after their parents.
		Node& node = Node::Create(part.name, part.parent < 0 ? (top ? top : parent) : nodes[size_t(part.parent)]);
		node.SetLocalPose(part.position, part.rotation);
		node.SetLocalScale(part.scale);
		if (part.mesh) {
			MeshRenderer& renderer = node.Add<MeshRenderer>();
			renderer.SetMesh(part.mesh);
			renderer.SetMaterials(part.materials);
		}
		nodes.push_back(&node);
	}
	// The first part can have no parent before it, so with a single root that root is nodes[0].
	return top ? *top : *nodes[0];
}

} // namespace Torvella::Engine

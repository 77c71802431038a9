#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/render/renderer.h"

namespace Torvella::Engine {

/// A tree of named nodes with meshes and materials, read from a .glb file (glTF 2.0, right-handed) and turned into the
/// game's axes. Its meshes and materials are shared by all copies.
class Model {
public:
	struct Part {
		std::string name;
		int parent = -1; // index, always smaller than the part's own
		Vec3 position{0};
		Quat rotation{1, 0, 0, 0};
		Vec3 scale{1};
		MeshPtr mesh; // may be null
		std::vector<MaterialPtr> materials;
	};
	std::string name;
	std::vector<Part> parts;

	/// By path without extension ("Models/Garage"); null when there is none or it is broken (a line in the log says
	/// so).
	static std::shared_ptr<Model> Load(std::string_view path);
	static std::shared_ptr<Model> FromGlb(std::string_view name, ByteView file);

	/// A copy in the scene: one node called after the model, or the model's only root itself.
	Node& Instantiate(Node* parent = nullptr) const;

	/// The reverse of `FromGlb`, for the programs that make our models. Textures are written as PNG, large
	/// opaque colour maps as JPEG.
	Bytes ToGlb() const;
};
using ModelPtr = std::shared_ptr<Model>;

} // namespace Torvella::Engine

#pragma once

#include <vector>

#include "engine/core/node.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"

namespace Torvella::Engine {

enum class ShadowMode { Off, On, TwoSided, ShadowsOnly };

/// Whatever can be seen in the world: meshes, particles, lines, 3D text, world canvases.
class Renderer : public Component {
public:
	/// Hidden although enabled, for whoever thins out detail without touching the others' switch.
	bool forcedOff = false;
	ShadowMode castShadows = ShadowMode::On; // only opaque and clipped lit materials cast
	bool receiveShadows = true;

	bool Shown() const { return Running() && !forcedOff; }
	/// World box of what is shown; empty when hidden. Right at once after a move.
	Box Bounds() const { return Shown() ? MeshBounds() : Box(); }
	/// World box of its shape, hidden or not.
	virtual Box MeshBounds() const = 0;
};

/// Draws a mesh at its node. Equal meshes with equal materials are drawn together, however many nodes carry them.
class MeshRenderer final : public Renderer {
public:
	void SetMesh(MeshPtr newMesh);
	const MeshPtr& GetMesh() const { return mesh; }
	void SetMaterial(MaterialPtr material) { SetMaterials({std::move(material)}); }
	void SetMaterials(std::vector<MaterialPtr> newMaterials); // one for each submesh; the last serves the rest
	const std::vector<MaterialPtr>& Materials() const { return materials; }

	/// This renderer's own properties, for all its submeshes.
	const Overrides& GetOverrides() const { return overrides; }
	void SetOverrides(Overrides newOverrides);
	void ClearOverrides() { SetOverrides({}); }

	Box MeshBounds() const override;

	/// A node with mesh and materials, in one call.
	static MeshRenderer& Create(std::string_view name, Node* parent, MeshPtr mesh, std::vector<MaterialPtr> materials);

	void OnEnable() override;
	void OnDisable() override;

private:
	friend class RenderWorld;
	MeshPtr mesh;
	std::vector<MaterialPtr> materials;
	Overrides overrides;
	int worldIndex = -1;
	uint32_t changes = 1; // counts what the renderer must take anew
};

} // namespace Torvella::Engine

#pragma once

#include <string>
#include <vector>

#include "data/engine_layout/engine_module.h"
#include "data/rules/rule_database.h"
#include "engine/rays/collider.h"
#include "engine/render/camera.h"

/// By what the player grabs a part of the engine: invisible colliders on a layer of their own, close to the part's
/// shape, and one sphere a copy that never gets smaller on screen than a fingertip needs.
namespace Torvella::AllodolaSim {

/// Says whose collider this is.
class PartAnchorTag final : public Engine::Component {
public:
	std::string node;   // assembly node
	bool loose = false; // of the copy on the trolley, not of the one on the engine
	bool ghost = false; // of the hologram at the part's place
};

struct InteractivePartAnchor {
	using ColliderHandle = Engine::Handle<Engine::Collider>;

	std::string node, partId, label;
	const M1Part* part = nullptr;
	Engine::Handle<Engine::Node> mounted, loose;        // its copies; `loose` may be none
	std::vector<ColliderHandle> mountedCols, looseCols; // close to their shape
	ColliderHandle grabMounted, grabLoose;              // spheres, on only while the part is offered
	float radius = 0.01f;                               // m, half the part's diagonal

	bool Screwed() const { return part && part->Threaded(); }
	int MountedColliders() const { return int(mountedCols.size()); }
	int LooseColliders() const { return int(looseCols.size()); }
};

namespace InteractivePartAnchorSystem {

inline constexpr int Layer = 29;
inline constexpr uint32_t Mask = 1u << Layer;
inline constexpr float MinGrabPx = 46;       // diameter of a sphere on a screen 1080 pixels high
inline constexpr size_t MaxMeshVerts = 8000; // beyond it a box stands for the shape

/// `mounted` and `loose` (may be null) are the part's copies.
InteractivePartAnchor Create(const M1Part& part, Engine::Node& mounted, Engine::Node* loose, float radius);
/// The box around all meshes below the node, shown or not, in its own frame. Size 0 without any.
Engine::Box LocalBounds(const Engine::Node& node);

// `anchor` may be null everywhere, as the parts that never come off have none.
void SetMountedOn(const InteractivePartAnchor* anchor, bool on);
/// Offers the spheres, as large as this camera needs them, or withdraws them.
void SetGrab(const InteractivePartAnchor* anchor, bool mountedSide, bool looseSide, const Engine::Camera* camera);
bool Hits(const InteractivePartAnchor* anchor, const Engine::Ray& ray, bool looseSide, float& distance);

/// What lies under the ray: the nearest tag, or null.
PartAnchorTag* Pick(const Engine::Ray& ray, float& distance);

/// The tools for a node, in Italian: "Bussola 11 + Dinamometrica", or "Mano". All three may be null.
std::string ToolFor(const PartNode* node, const M1Part* part, const GarageEnvironment* garage);

} // namespace InteractivePartAnchorSystem

} // namespace Torvella::AllodolaSim

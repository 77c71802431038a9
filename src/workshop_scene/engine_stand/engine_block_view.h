#pragma once

#include <deque>
#include <optional>

#include "data/catalogue/part_function.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/render/model.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/engine_stand/part_anchors.h"
#include "workshop_scene/engine_stand/trolley_packing.h"

namespace Torvella::AllodolaSim {

/// The engine on its stand, part by part: what is mounted shows on the engine, the rest lies on a trolley beside it.
/// The view follows the workshop session by itself and never changes it; the bench asks it where things are and tells
/// it what the player has in hand. An empty node id means none.
class EngineBlockView final : public Engine::Component {
public:
	/// Are there part models? Without them nobody adds the view.
	static bool Available();
	/// The engine stands there. From now on whoever looks at the stand looks at `focus`, the engine's middle, and
	/// whoever keeps a list of parts makes it anew.
	static inline Engine::Event<Engine::Node& /*stand*/, Engine::Node& /*focus*/> OnBuilt;

	/// A placed part: a copy on the engine and, when an assembly node mounts it, another on the trolley.
	struct Inst {
		M1Part p;
		Engine::Handle<Engine::Node> anchor, mounted; // place on the engine, the copy there
		Engine::Handle<Engine::Node> pivot, loose;    // place on the trolley, the copy there; may be none
		Engine::Vec3 looseLocalPos{0};                // how the loose copy rests below its pivot
		Engine::Quat looseLocalRot{1, 0, 0, 0};
		std::vector<Engine::Handle<Engine::MeshRenderer>> mountedR, looseR;
		bool installed = false;                        // as last shown
		bool variantOn = true;                         // does the scooter have this version of the part?
		float t = 1;                                   // of the flight between trolley and engine, 0..1…
		int dir = 0;                                   // …towards the engine (1), away from it (-1), or at rest
		Engine::Vec3 mountCenterLocal{0};              // of the mounted copy, in the view's frame
		Engine::Vec3 looseCenterLocal{0};              // of the loose copy, in its own frame
		float size = 0.03f;                            // diagonal, m
		bool held = false;                             // in the player's hand
		bool handPlaced = false;                       // set on its place, not tightened yet
		std::optional<InteractivePartAnchor> anchorPt; // none for a part that never comes off
		int shelf = 0;                                 // of the trolley, 0 = top
	};

	// Questions about a node's part. Of several versions the shown one counts.
	const Inst* Visible(std::string_view node) const; // a hidden version when none is shown; null = no such part
	bool HasNode(std::string_view node) const;        // and it is shown
	/// Middle of the part on the engine and on the trolley, in the world. When it doesn't lie there, both are the same;
	/// on its way there it counts as arrived.
	bool NodeInfo(std::string_view node, Engine::Vec3& mountWorld, Engine::Vec3& looseWorld, bool& hasLoose,
				  float& size) const;
	bool MountLocal(std::string_view node, Engine::Vec3& local, float& size) const; // in the view's frame
	Engine::Vec3 ApproachDir(std::string_view node) const; // from where it comes to its place, or zero
	bool TryGetMountedPose(std::string_view node, Engine::Vec3& posMm, Engine::Quat& rot) const;
	const M1Part* PartOf(std::string_view node) const;
	bool Screwed(std::string_view node) const;
	bool HasLooseCopy(std::string_view node) const;
	int TrayShelf(std::string_view node) const;
	Engine::Node* Trolley() const;
	int PartCount() const { return int(parts.size()); }
	int TrayOverflow() const { return trayOverflow; } // loose copies without a place on the trolley
	int FifthGearRenderers() const;
	static inline int ShownExhaustModel = -1, ShownGears = -1; // as last applied by any view

	// What the player does with a part that isn't installed.
	void SetHeld(std::string_view node, bool on);
	void SetHandPlaced(std::string_view node, bool on);
	void TightenPreview(std::string_view node, float progress); // 0 = just threaded in, 1 = home
	void ForceSync();                                           // shows the session's state at once, without flights

	// Grabbing.
	void SetActiveAnchor(std::string_view node, bool mountedSide, bool looseSide, const Engine::Camera* camera);
	bool HitAnchor(std::string_view node, const Engine::Ray& ray, bool looseSide, float& distance) const;
	const InteractivePartAnchor* Anchor(std::string_view node) const;
	std::vector<std::pair<const InteractivePartAnchor*, bool>> AllAnchors() const; // with: is its version shown?

	// The hologram at the place of the part that goes on next.
	void ShowGhost(std::string_view node);
	void HideGhost();
	bool HitGhost(const Engine::Ray& ray) const;
	std::string_view GhostNode() const { return ghost ? std::string_view(ghostNode) : std::string_view(); }

	void OnStart() override { Build(); }
	void OnFrame() override;

private:
	using NodeHandle = Engine::Handle<Engine::Node>;

	// The build, once.
	void Build();
	void BuildAdapter();
	void AddPart(const M1Part& part, const Engine::Model& model);
	void TakeAnew(Inst& inst); // size, renderers and grips, once the copies have their shape
	void TakeRenderers(Inst& inst);

	const Inst* Shown(std::string_view node) const; // as `Visible`, but never a hidden version
	Inst* ById(std::string_view partId);

	// The trolley.
	void BuildTrolley(const Engine::Node* stand);
	void LayoutTray();
	Engine::Vec3 LayDown(Inst& inst); // the loose copy as it rests below its pivot; returns the room that it takes, m
	Engine::Vec3 RoomForExhaust(const M1Part& part) const;
	void BuildTrolleyMesh(const std::vector<Engine::Box>& magnetic);

	// Following the session.
	void Sync(bool snap);
	void ShowMounted(const Inst& inst, bool on);
	void Hide(Inst& inst);
	void Apply(Inst& inst);
	void Animate(Inst& inst);
	struct Seat {
		Engine::Vec3 position;
		Engine::Quat rotation;
	};
	Seat SeatPose(const Inst& inst, float out, float spinLeft) const; // in the world
	void Pose(Inst& inst, float out, float spinLeft);

	// Versions and special looks.
	const EngineModule3Spec::VariantSet* ActiveVariants(const WorkshopSession* session);
	static bool IsExhaustBody(const M1Part& part) { return part.id.starts_with("m3_marmitta_"); }
	static bool IsExhaustSilencer(const M1Part& part) { return part.id.starts_with("m3_silenziatore_"); }
	static bool IsExhaust(const M1Part& part) { return IsExhaustBody(part) || IsExhaustSilencer(part); }
	/// Null = this exhaust has no silencer of its own.
	static Engine::Node* BuildExhaust(const M1Part& part, ExhaustModel model, Engine::Node& parent);
	void Reskin(Engine::Node& copy, const M1Part& part);
	void RefreshExhaustModel();
	void RefreshGears(const WorkshopSession* session);
	void SetGears(int gears);
	void ApplySeizedLook(const WorkshopSession* session);

	void PulseGhost();

	std::deque<Inst> parts; // in the order of the build; their addresses stay
	bool built = false;
	NodeHandle tray, trolleyRoot;
	float trolleyW = 1.6f; // m
	int trayOverflow = 0;

	std::optional<EngineModule3Spec::VariantSet> active;
	std::string activeKey; // the installed items for which `active` holds
	int exModel = -1, gearsShown = -1;
	int seizedShown = -1;                              // -1 = not decided yet
	std::vector<const InteractivePartAnchor*> activeA; // offered for grabbing

	NodeHandle ghost;
	std::string ghostNode;
	Engine::MaterialPtr ghostMat;
};

} // namespace Torvella::AllodolaSim

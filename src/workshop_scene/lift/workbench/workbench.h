#pragma once

#include "workshop_scene/lift/lift_station.h"
#include "workshop_scene/lift/workbench/bench_part.h"

namespace Torvella {

/// The workbench beside the lift. The player brings removed parts there, turns them in his hand, fits rings, pins and
/// plates into them, and mounts the whole on the engine. What lies on it stays there while the scooter is apart.
class WorkbenchAssemblySystem final : public LiftStation {
public:
	static void Open(DetailedVehicleView& view, Engine::Camera& camera, DirectInteraction* di); // `di` may be null
	void Close();
	/// Another station has taken this part of the scooter.
	void Forget(std::string_view vehiclePart);

	// What lies there.
	const std::vector<Engine::Handle<WorkbenchPart>>& Items() const { return items; } // in the order in which they came
	WorkbenchPart* Active() const { return active.Get(); }                            // in the hand; null = none
	Engine::Node* Root() const { return root.Get(); }                                 // that carries all of it

	// What can be done.
	void MoveToBench(const std::string& vehiclePart);
	void NewKit(const RecipeDef& recipe); // around a placeholder
	void SetActive(WorkbenchPart& part);
	void Seal(); // the part in the hand and what sits in it become one thing…
	void Unseal();
	void Install(WorkbenchPart& part);       // …that goes onto the engine,
	void ReturnToFloor(WorkbenchPart& part); // or away

	void OnFrame() override;
	void OnGui() override;
	void OnDestroy() override;

private:
	static constexpr float SnapDist = 0.05f; // m from a socket
	void Begin(DetailedVehicleView& view, Engine::Camera& camera, DirectInteraction* di);
	void FindBench();
	void BuildBench();
	void Say(const std::string& text) { LiftStation::Say(text, 4); }
	std::string Label(const std::string& vehiclePart) const;

	// Parts (workbench.cpp).
	void AddItem(WorkbenchPart& part);
	void RemoveItem(WorkbenchPart& part);
	void SpawnKit(WorkbenchPart& base);
	std::vector<WorkbenchPart*> LooseKit(const WorkbenchPart& base) const;
	void DestroyComponents(WorkbenchPart& base);
	void Discard(WorkbenchPart& kit);

	// Where they go (bench_layout.cpp).
	Engine::Vec3 RestPos(const Engine::Node& part, Engine::Vec3 above) const;
	void PutAside(WorkbenchPart& part);
	void TakeInHand(WorkbenchPart& part);
	void LayoutTray(const WorkbenchPart& base, float radius);
	void Tween(Engine::Node& node, Engine::Vec3 position, const Engine::Quat& rotation, float seconds); // in the world
	Engine::Routine Glide(Engine::Handle<Engine::Node> node, Engine::Vec3 position, Engine::Quat rotation,
						  float seconds);

	// Hands (bench_hands.cpp).
	enum class Drag { None, Rotate, Grab, Pinch, Blocked };
	void ReadInput();
	void ReadFinger(Engine::Vec2 at);
	void Press(Engine::Vec2 at);
	void Rotate(Engine::Vec2 pixels);
	void SetDistance(float metres);
	WorkbenchPart* PickPart(Engine::Vec2 pixel) const;
	bool TryGrab(WorkbenchPart& component);
	void MoveGrab(Engine::Vec2 pixel);
	void Drop();
	Engine::Routine SeatRoutine(Engine::Handle<WorkbenchPart> component, Engine::Handle<AssemblySocket> socket);
	void ShowMarkers();
	void PulseMarkers();
	void ClearMarkers();

	// Screen (bench_screen.cpp).
	void DrawRemovedParts();
	void DrawItems();
	void DrawActive();

	Engine::Handle<Engine::Node> root, pivot;          // `pivot`: the hand
	Engine::Vec3 benchCenter{0};                       // of its top
	float surfaceY = 0;                                // m
	Engine::Handle<Engine::Node> clutter;              // that lies there while nobody works
	Engine::Vec3 camFlat{0, 0, -1}, camRight{1, 0, 0}; // level, towards the eye and to its right
	float dist = 0.55f;                                // m

	std::vector<Engine::Handle<WorkbenchPart>> items;
	Engine::Handle<WorkbenchPart> active, held; // `held`: a small part on its way
	float grabY = 0;                            // m; it moves at this height
	struct Marker {
		Engine::Handle<Engine::Node> ball;
		Engine::Handle<AssemblySocket> socket;
	};
	std::vector<Marker> markers;                   // where the held part goes
	std::map<uint64_t, Engine::RoutineRef> glides; // by node

	Drag drag = Drag::None;
	Engine::Vec2 lastPos{0}; // pixels
	float lastPinch = 0;     // pixels
	Engine::Vec2 listScroll{0};
};

} // namespace Torvella

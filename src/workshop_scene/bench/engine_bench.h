#pragma once

#include "advisor/repair_routes.h"
#include "workshop_scene/bench/bench_camera.h"
#include "workshop_scene/bench/bench_screen.h"

namespace Torvella::AllodolaSim {

class WorkshopUIManager;

/// The engine bench under the player's hands. He takes parts from the trolley, sets them on the engine and tightens
/// them with the torque wrench ("MONTA"), or takes them off again ("SMONTA"). The bench turns presses into calls of the
/// workshop session and shows where the next press goes; it changes nothing by itself.
///
/// It works while the workshop's screen has the engine in front (`Active`), on the part that the rules allow next
/// (`WorkTarget`).
class EngineBenchDirect final : public Engine::Component, public RepairGuide::Bench {
public:
	static constexpr const auto& AreaTitle = BenchAreas::Title; // by area, 0..4
	static constexpr const auto& AreaSub = BenchAreas::Subtitle;

	/// Adds the bench to the workshop's screen. Its camera and advice panel are the screen's.
	static EngineBenchDirect& Build(WorkshopUIManager& screen);
	static EngineBenchDirect* Instance() { return instance.Get(); } // null = none has started

	// What is going on.
	bool Active() const { return active; }
	int Area() const override { return area; } // 0 = whole engine, 4 = on the scooter
	bool RemoveMode() const override { return removeMode; }
	NodePtr WorkTarget() const override;                     // the part to mount or to remove next; null = none
	const std::string& HeldNode() const { return held; }     // in the hand; empty = none
	const std::string& PlacedNode() const { return placed; } // fitted by hand, waits for the wrench
	bool Tightening() const { return !torqueNode.empty(); }  // or loosening
	float TorqueNm() const { return torqueNm; }
	bool CameraSettled() const { return camera.Settled(); }

	// What others ask for.
	void SetArea(int newArea);
	void SetRemoveMode(bool on) override;
	static void TurnToMounting();                      // unless a replacement still has parts to take off
	void FocusNode(std::string_view nodeId);           // the player wants to mount this part
	void GuideFocus(std::string_view nodeId) override; // only looks at it
	bool NodeWorld(std::string_view nodeId, Engine::Vec3& point) const override; // its place on the engine
	int AreaOf(std::string_view nodeId) const;
	static int AreaForNode(std::string_view nodeId); // also without a bench; 0 = unknown

	// Presses on the workshop itself, pixels. `PointerDown` says whether the bench keeps the pointer until `PointerUp`.
	bool PointerDown(Engine::Vec2 pixel);
	void PointerUp(Engine::Vec2 pixel);
	void TapEmpty(Engine::Vec2 pixel);

	/// The pad's cursor jumps to the next marker in a moment.
	static void RequestCursorSnap();

	void OnStart() override;
	void OnFrame() override;
	void OnDestroy() override;

private:
	using Marker = BenchScreen::Marker;
	static constexpr float PressReach = 95; // of a marker, pixels of a screen 1080 high
	static inline Engine::Handle<EngineBenchDirect> instance;

	// Switching (engine_bench.cpp).
	void SetActive(bool on);
	void SwitchMode();
	void Menus(bool show);
	void ShowArea();
	void MakeRoom() const;
	Engine::Node* Rotor() const; // of the engine's stand
	void TurnUpright();
	void WireButtons();
	NodePtr Next() const;
	NodePtr RemovalCandidate() const;
	NodePtr InsideInstead(const PartNode& target) const;
	const BenchAreas& Areas() const; // up to date
	bool HasLoose(const PartNode& node) const;
	bool WorldOf(const PartNode& node, bool looseSide, Engine::Vec3& point) const;

	// Presses (bench_hand.cpp).
	const Marker* Nearest(Engine::Vec2 pixel, float reach) const; // `reach` in pixels of a screen 1080 high
	bool PressAt(Engine::Vec2 pixel);
	bool PressAnchor(Engine::Vec2 pixel);
	BenchAction AnchorKind(const PartNode& target, const Engine::Ray& ray) const;
	void Act(BenchAction kind, const PartNode& node);
	void Take(const PartNode& node);
	void Mount(const PartNode& node);
	void Remove(const PartNode& node);
	void InstallNode(const PartNode& node, float nm);
	void CancelHand(bool say);
	void Choose(int button);
	bool Answered(const PartNode& node) const { return choice >= 0 && choiceFor == node.id; }
	bool OrientationOk(const PartNode& node) const;
	void PutBack(const std::string& nodeId) const;
	static std::string Steps(size_t count) { return count == 1 ? "1 passo" : std::to_string(count) + " passi"; }
	void OfferTargeted(const PartNode& node);
	void TapMounting(const PartNode* picked, bool loose) const;
	NodePtr NearestInstalled(Engine::Vec2 pixel) const;
	void StartTargeted();

	// The wrench (bench_wrench.cpp).
	void BeginTorque(const PartNode& node, bool loosen);
	void TickTorque();
	void Loosen(const PartNode& node);
	void ReleaseTorque();

	// What the player sees (bench_guidance.cpp).
	void Refresh();
	void RefreshServices();
	void RefreshButtons(const PartNode* target);
	void FollowReplacement();
	static std::string WhyNotNow(const PartNode& node); // can't it go on? Empty = it can
	void GuideNothingLeft();
	void GuideRemoval(const PartNode& target, bool visible);
	void GuideMounting(const PartNode& target, bool visible, bool guide);
	std::string MountingLine(const PartNode& target, bool guide);
	void UpdateAnchors(const PartNode* target, bool visible, bool guide);
	bool Place(Marker& marker, Engine::Vec3 point, const PartNode& node, BenchAction kind);
	void PlaceAtSeat(Marker& marker, const PartNode& node, BenchAction kind, std::string_view caption,
					 std::string_view partName);
	float RightLimit(float otherwise) const; // of the free part of the screen, as a share of its width
	void RefreshChoice(const PartNode* target);
	void RefreshTargeted();
	void RefreshTorqueRing(bool guide);
	void RefreshPulse(const PartNode* target);

	// Keys, mouse and pad (bench_devices.cpp).
	void HandleDevices();
	void MoveCursor(Engine::Vec2 stick);
	void SnapCursor(Engine::Vec2 stick);

	Engine::Handle<WorkshopUIManager> ui;
	BenchScreen screen;
	mutable BenchAreas areas;
	BenchPlaces places;
	BenchCamera camera{places};

	int area = 0;
	bool removeMode = false, active = false;
	std::string held, placed, torqueNode; // node ids; empty = none
	bool torqueLoosen = false, buzzed = false;
	float torqueNm = 0, torqueStart = 0;
	std::string partialNode; // only snugged, as no wrench reaches so low…
	float partialNm = 0;     // …to this torque
	int choice = -1;         // which way round: 0 = first button, 1 = second, -1 = none yet
	std::string choiceFor;
	std::string targetedFor; // offered for a dismantling of its own
	std::string lastTargetKey;
	bool wasReplacement = false;
	bool hasMounted = true; // since he was last in SMONTA; also on an earlier day

	Engine::Vec2 cursor{0}; // pixels
	bool cursorShown = false;
	int64_t workFrame = -1;           // in which the pad was last at the engine
	bool pointerHeld = false;         // a press that `PointerDown` has kept
	float blinkT = 0;                 // s
	static inline double snapAt = -1; // unscaled s; negative = no snap is due
};

} // namespace Torvella::AllodolaSim

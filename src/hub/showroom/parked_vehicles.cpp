/*
 * Parks the player's other two-wheelers behind the one on the turntable and lets him change to one
 * of them. `Refresh` rebuilds them when their signature changes, and `OnLateFrame` then sets them
 * by shares of the screen's width, so that they stand right on any format. A tap leads through
 * `Select` to `Glide`, which lets the two scooters change places, hands over the remembered spot
 * and asks the hub through `OnSelect`. A yes can open the menu, whose buttons report through
 * `OnPick`; a no puts everything back. Spots are remembered by uid outside the component, so they
 * outlast it.
 */
#include "hub/showroom/parked_vehicles.h"

#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "hub/showroom/parked_scooter.h"
#include "hub/showroom/room/room.h"
#include "simulation/engine/build_factory.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/transitions/scene_transition.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using namespace ParkedScooter;

static Handle<RealMultiVehicleShowroom> instance;

namespace {

constexpr size_t MaxParked = 6, MaxParkedMobile = 3;
constexpr float GlideTime = 0.75f;  // s
constexpr double PlacingTime = 1.5; // s after a change in which the scooters follow the camera
constexpr float RootY = 0.004f;     // of a parked scooter
constexpr float FrontPlateY = 1.1f, RearPlateY = 1.55f;

struct Spot {
	float across; // share of the screen's width
	float z;      // m
	bool Rear() const { return z < -4; }
};
// Two in the front row, four behind. There are as many as `MaxParked`, so each parked scooter gets
// one of its own.
constexpr Spot Spots[] = {{0.405f, -2.7f}, {0.945f, -2.9f}, {0.355f, -4.6f}, {0.985f, -4.5f}, {0.6f, -5}, {0.77f, -5}};
constexpr int SpotCount = int(std::size(Spots));

/// Where each vehicle stood last, by uid, also in earlier scenes.
std::map<std::string, int>& SpotOf() {
	static std::map<std::string, int> spots;
	return spots;
}

// Which ones are parked

std::vector<OwnedVehiclePtr> Parkable(const SavePtr& save, size_t most) {
	std::vector<OwnedVehiclePtr> parked;
	if (!save) return parked;
	const OwnedVehiclePtr shown = AllodolaBuildFactory::PlayerAllodola(*save); // also while a car is the active vehicle
	for (const OwnedVehiclePtr& vehicle : save->vehicles) {
		// The one shown and the active one can be two different vehicles, and neither is parked.
		// Beyond `most`, the order in the save decides who is left out.
		if (!vehicle || parked.size() == most || vehicle == shown || vehicle->uid == save->activeVehicleUid) continue;
		const VehiclePtr data = DatabaseManager::GetVehicle(vehicle->vehicleId);
		if (data && data->IsTwoWheeler()) parked.push_back(vehicle);
	}
	return parked;
}

/// Changes with everything that can be seen of them.
std::string Sig(const SavePtr& save, const std::vector<OwnedVehiclePtr>& parked, const AllodolaSimDatabase& database) {
	std::string sig;
	for (const OwnedVehiclePtr& vehicle : parked) {
		// The sale mark is in it too, so putting a scooter on sale leads to a new plate.
		sig += vehicle->uid + vehicle->engineItemUid + std::to_string(vehicle->installedItemUids.size()) +
			   vehicle->nickname + (OnSale(*save, *vehicle) ? "€" : "");
		if (const auto paint = WorkshopSaveSystem::StateFor(*vehicle, database)->paint)
			sig += paint->colorName + paint->finish + paint->rimColor + (paint->bicolor ? "2" : "1");
		sig += "|";
	}
	return sig;
}

/// Each keeps its place; newcomers take the first free ones.
void GiveSpots(const std::vector<OwnedVehiclePtr>& parked) {
	std::map<std::string, int>& spotOf = SpotOf();
	bool taken[SpotCount] = {};
	std::vector<std::string> newcomers;
	for (const OwnedVehiclePtr& vehicle : parked) {
		const auto known = spotOf.find(vehicle->uid);
		// If two remember the same spot, the first in the list keeps it and the other counts as a
		// newcomer.
		if (known != spotOf.end() && known->second >= 0 && known->second < SpotCount && !taken[known->second])
			taken[known->second] = true;
		else
			newcomers.push_back(vehicle->uid);
	}
	// Comes after all known ones have been seen, so that no newcomer takes a remembered place. If
	// A remembers 1 while B and C are new, B gets 0 and C gets 2.
	for (const std::string& uid : newcomers) {
		const int spot = int(std::ranges::find(taken, false) - taken);
		// With no spot free, the search ends at 6 and the last one, 5, is shared.
		spotOf[uid] = std::min(spot, SpotCount - 1);
		taken[spotOf[uid]] = true;
	}
}

void ShowChild(const Handle<Node>& node, std::string_view name, bool on) {
	if (Node* child = node ? node->Child(name) : nullptr) child->SetActive(on);
}

struct Pose {
	Vec3 position{0};
	Quat rotation{1, 0, 0, 0};
};
// Without a node this is the origin, unturned, so that `Glide` can reckon with an empty turntable.
Pose PoseOf(const Node* node) { return node ? Pose{node->Position(), node->Rotation()} : Pose(); }

} // namespace

// The slots are built by `Refresh` alone. They hold handles, so a scooter that was destroyed reads
// as empty and is passed over.
struct RealMultiVehicleShowroom::State {
	struct Slot {
		std::string uid, label;
		Handle<Node> root;
		int spot = 0;
	};
	std::vector<Slot> slots;
	std::string signature;
	Handle<Camera> cam;
	Vec2 placedSize{0};  // pixels of the screen for which they stand right; 0 = they must be placed anew
	double placeAt = 0;  // s, when that began
	std::string gliding; // uid; empty = none

	void Place(const Slot& slot) const;
	float XAt(float across, float z) const;
	Slot* Find(const std::string& uid);
	/// The chosen one and the one on the turntable change places, passing each other on either side.
	Routine Glide(RealMultiVehicleShowroom& owner, Slot slot, bool showMenu);
};

RealMultiVehicleShowroom::RealMultiVehicleShowroom() : state(std::make_unique<State>()) {}
// Defined here because `State` must be complete where the `unique_ptr` deletes it.
RealMultiVehicleShowroom::~RealMultiVehicleShowroom() = default;
RealMultiVehicleShowroom* RealMultiVehicleShowroom::Instance() { return instance.Get(); }
void RealMultiVehicleShowroom::OnDestroy() {
	// Another one may have registered itself before this one goes, and that must stay.
	if (instance == this) instance = nullptr;
}
int RealMultiVehicleShowroom::Count() const { return int(state->slots.size()); }
bool RealMultiVehicleShowroom::Gliding() const { return !state->gliding.empty(); }

RealMultiVehicleShowroom* RealMultiVehicleShowroom::Ensure(HubShowroom* showroom) {
	if (!showroom) return nullptr;
	// Calling it again gives the same component and merely renews the camera.
	RealMultiVehicleShowroom& parked = showroom->node().GetOrAdd<RealMultiVehicleShowroom>();
	parked.state->cam = showroom->Cam;
	instance = parked;
	return &parked;
}

void RealMultiVehicleShowroom::Refresh(const SavePtr& save, const AllodolaSimDatabase& database, bool lowEnd) {
	const std::vector<OwnedVehiclePtr> parked = Parkable(save, lowEnd ? MaxParkedMobile : MaxParked);
	std::string signature = Sig(save, parked, database);
	// Makes repeated calls cheap: without a visible change nothing is rebuilt.
	if (signature == state->signature) return;
	state->signature = std::move(signature);
	for (const State::Slot& slot : state->slots)
		if (slot.root) slot.root->Destroy();
	state->slots.clear();
	// No real screen has this size, so the next `OnLateFrame` places the new scooters.
	state->placedSize = Vec2(0);

	GiveSpots(parked);
	for (size_t i = 0; i < parked.size(); ++i) {
		const OwnedVehiclePtr& vehicle = parked[i];
		// One scooter that cannot be built costs just itself; the others are still parked. `save`
		// is not null here, since without one the list is empty.
		try {
			Node& root = Park(node(), int(i), *save, vehicle, database);
			state->slots.push_back({vehicle->uid, DisplayName(vehicle.get()), root, SpotOf()[vehicle->uid]});
		} catch (const std::exception& error) {
			Log::Warning("[Salone] " + vehicle->nickname + ": " + error.what());
			if (Node* half = node().Child("Parcheggiata_" + std::to_string(i))) half->Destroy();
		}
	}
}

// Their places

void RealMultiVehicleShowroom::OnLateFrame() {
	// During a glide the poses belong to `Glide`; placing them here would pull the scooters back.
	if (state->slots.empty() || !state->cam || Gliding()) return;
	const Vec2 screen = state->cam->PixelSize();
	// A new size starts the placing period again. After it has run out the scooters rest, even if
	// the camera moves.
	if (screen != state->placedSize) {
		state->placedSize = screen;
		state->placeAt = Clock::UnscaledTime();
	} else if (Clock::UnscaledTime() > state->placeAt + PlacingTime)
		return;
	for (const State::Slot& slot : state->slots)
		if (slot.root) state->Place(slot);
}

/// Where the screen shows something at a share of its width, at a depth of the room.
float RealMultiVehicleShowroom::State::XAt(float across, float z) const {
	// Finds the place by halving, since the camera can only be asked the other way round. After 24
	// steps the 18 m between the ends have shrunk to about a thousandth of a millimetre.
	const auto screenX = [&](float x) { return cam->WorldToViewport({x, 0.5f, z}).x; };
	float low = -9, high = 9, x = 0;
	// Seen from the other side, the screen's x falls while the room's x rises. The search first
	// finds out which holds, so it works for both.
	const bool falls = screenX(high) <= screenX(low);
	for (int halving = 0; halving < 24; ++halving) {
		// Suppose the screen's x falls and 0.6 is wanted: the middle, x = 0, appears at 0.5, so
		// `high` becomes 0 and the search goes on towards smaller x. A share that lies out of
		// reach ends near 9 or -9.
		x = (low + high) / 2;
		(falls != (screenX(x) < across) ? low : high) = x;
	}
	return x;
}

void RealMultiVehicleShowroom::State::Place(const Slot& slot) const {
	const Spot& spot = Spots[std::clamp(slot.spot, 0, SpotCount - 1)];
	// Keeps the scooter within the room on very wide screens.
	const float x = std::clamp(XAt(spot.across, spot.z), -6.2f, 6.2f);
	slot.root->SetLocalPose({x, RootY, spot.z}, Euler(0, spot.across >= 0.5f ? 60 : -65, 0));

	// Plates of the two rows stand one above the other, and none beyond the screen's right edge.
	Node* plate = slot.root->Child("Targhetta");
	if (!plate) return;
	const float half = plate->Child("Fondo")->LocalScale().x / 2;
	// Set in world space, so the plate faces the front however the scooter is turned. The right
	// edge of the screen lies towards smaller x, hence the maximum: with the edge at -3, half a
	// width of 0.5 and the scooter at -2.8, the plate is centred on -2.5.
	plate->SetPose({std::max(x, XAt(0.995f, spot.z) + half), spot.Rear() ? RearPlateY : FrontPlateY, spot.z},
				   Euler(0, 180, 0));
}

// Choosing one

RealMultiVehicleShowroom::State::Slot* RealMultiVehicleShowroom::State::Find(const std::string& uid) {
	const auto found = std::ranges::find(slots, uid, &Slot::uid);
	// A slot whose scooter has been destroyed counts as not found.
	return found != slots.end() && found->root ? &*found : nullptr;
}

bool RealMultiVehicleShowroom::Tap(Vec2 pixel) {
	if (!state->cam) return false;
	const Ray ray = state->cam->ScreenToRay(pixel);
	const State::Slot* nearest = nullptr;
	float nearestAt = INFINITY;
	for (const State::Slot& slot : state->slots) {
		if (!slot.root) continue;
		const Node* plate = slot.root->Child("Targhetta");
		// The box round the scooter without its plate, so that the wide plate does not catch taps
		// meant for a neighbour.
		Box box;
		for (const Renderer* renderer : slot.root->AllBelow<Renderer>())
			if (!plate || !renderer->node().IsBelow(*plate)) box.Add(renderer->MeshBounds());
		// An empty box gives -1, which the next test drops. Of several that are hit, the nearest
		// wins.
		const float at = box.Empty() ? -1 : Hit(ray, box);
		if (at >= 0 && at < nearestAt) nearest = &slot, nearestAt = at;
	}
	// Passes a copy: the hub's answer may rebuild the slots, and a reference into them would then
	// hang in the air.
	if (nearest) Select(std::string(nearest->uid), true);
	return nearest;
}

bool RealMultiVehicleShowroom::Select(const std::string& uid, bool showMenu) {
	if (!OnSelect) return false;
	const State::Slot* slot = state->Find(uid);
	if (slot && HubShowroom::Instance()) {
		// During a glide further choices are swallowed, but still count as handled.
		if (!Gliding()) Run(state->Glide(*this, *slot, showMenu));
		return true;
	}
	// One that is not parked, for instance beyond the limit, changes at once without a glide.
	const auto select = OnSelect; // the hub may set it anew while it runs
	if (select(uid) && showMenu) Menu(uid);
	return true;
}

// Takes the slot by value, because `Refresh` may clear the list while the glide is waiting for the
// next frame.
Routine RealMultiVehicleShowroom::State::Glide(RealMultiVehicleShowroom& owner, Slot slot, bool showMenu) {
	gliding = slot.uid;
	const HubShowroom& showroom = *HubShowroom::Instance();
	const Handle<Node> pivot = showroom.Pivot, coming = slot.root;
	const Handle<Node> leaving = showroom.Allodola ? &showroom.Allodola->node() : nullptr;
	// Both are hidden for the ride and come back here only after a refusal.
	ShowChild(coming, "Targhetta", false);
	ShowChild(pivot, "Ombre_contatto", false);

	// Read before anything moves. They are the start of the ride and also the way back if the hub
	// refuses.
	const Pose parked = PoseOf(coming.Get()), turntable = PoseOf(pivot.Get()), shown = PoseOf(leaving.Get());
	const Vec3 rise = Up * ShowroomKit::TopY; // from the floor to the turntable
	const Vec3 way = turntable.position + rise - parked.position;
	// The same way in reverse, added to the leaving scooter's own position, so that it keeps its
	// offset from the turntable.
	const Vec3 leavingWay = leaving ? parked.position - turntable.position - rise : Vec3(0);
	// At right angles to the way. One scooter takes it with plus and the other with minus, so that
	// half way they pass about 1.1 m apart.
	const Vec3 aside = glm::cross(Up, Normalise(way)) * 0.55f;
	const double start = Clock::UnscaledTime();
	for (float share = 0; share < 1;) {
		// After 0.375 s of the 0.75 s this is 0.5, where `lift` has its peak. The last round has
		// exactly 1, which sets the final poses and ends the loop without another wait.
		share = Clamp01(float(Clock::UnscaledTime() - start) / GlideTime);
		const float lift = std::sin(Pi * share), eased = SmoothStep(0, 1, share);
		const Vec3 hop = Up * 0.06f * lift;
		if (coming)
			coming->SetPose(parked.position + eased * way + lift * aside + hop,
							Slerp(parked.rotation, turntable.rotation, eased));
		if (leaving)
			leaving->SetPose(shown.position + eased * leavingWay - lift * aside + hop,
							 Slerp(shown.rotation, parked.rotation, eased));
		if (share < 1) co_await NextFrame();
	}

	// The spot is handed over first: whoever accepts parks them all anew.
	std::map<std::string, int>& spotOf = SpotOf();
	// Whoever was active before takes over the spot that becomes free. If nobody was, the spot is
	// just given up.
	const std::string previous = owner.ActiveUid ? owner.ActiveUid() : "";
	const int spot = spotOf.contains(slot.uid) ? spotOf[slot.uid] : slot.spot;
	spotOf.erase(slot.uid);
	if (!previous.empty()) spotOf[previous] = spot;
	// Cleared before the hub is asked, so that scooters parked anew in its answer can be placed
	// and both ways out leave it empty.
	gliding.clear();
	const auto select = owner.OnSelect;
	// After a yes just the copied slot is used, since the list may have been rebuilt by then.
	if (select && select(slot.uid)) {
		if (showMenu) Menu(slot.uid);
		co_return;
	}

	// Undoes the exchange of spots: if A was on the turntable and B at 3, A is forgotten again and
	// B gets 3 back.
	if (!previous.empty()) spotOf.erase(previous);
	spotOf[slot.uid] = spot;
	if (coming) coming->SetPose(parked.position, parked.rotation);
	if (leaving) leaving->SetPose(shown.position, shown.rotation);
	ShowChild(coming, "Targhetta", true);
	ShowChild(pivot, "Ombre_contatto", true);
}

// What can be done with it

void RealMultiVehicleShowroom::Menu(const std::string& uid) {
	if (SceneTransitionManager::Busy()) return; // it would stand over the next scene
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	// Without a career or such a vehicle, `DisplayName` gives its general name.
	const std::string name = DisplayName(career ? career->FindVehicle(uid).get() : nullptr);
	const Handle<Node> overlay = CloudUI::Overlay("SceltaMezzo", 620);
	overlay->Child("Sfondo")->Get<Image>()->SetColour({0, 0, 0, 0.3f}); // the chosen one stays in sight
	Node& card = CloudUI::CardAt(*overlay, {0.62f, 0.06f, 0.97f, 0.40f}).node();
	CloudUI::Txt(card, "T", name + " · MOTO ATTIVA", 22, {0.05f, 0.78f, 0.95f, 0.97f}, TextAnchor::MiddleCentre,
				 FontStyle::Bold)
		.SetColour(CloudUI::Gold);

	// Makes the callback for one button. It copies the uid and the handle, as it runs long after
	// `Menu` has returned.
	const auto pick = [=](std::string_view action) {
		return [=] {
			if (overlay) overlay->Destroy();
			// Looked up at the press, not when the menu opens: the showroom may be gone by then,
			// and the button just closes the menu.
			const auto onPick = instance ? instance->OnPick : nullptr;
			if (onPick && !action.empty()) onPick(uid, std::string(action));
		};
	};
	using CloudUI::Btn;
	Btn(card, Workshop, "OFFICINA", {0.05f, 0.42f, 0.49f, 0.74f}, CloudUI::Orange, 20, pick(Workshop));
	Btn(card, Race, "GARA", {0.51f, 0.42f, 0.95f, 0.74f}, CloudUI::Green, 20, pick(Race));
	Btn(card, Sell, "VENDI INTERA", {0.05f, 0.06f, 0.62f, 0.36f}, CloudUI::Blue, 18, pick(Sell));
	// The empty action closes the menu and reports nothing.
	Btn(card, "No", "CHIUDI", {0.64f, 0.06f, 0.95f, 0.36f}, CloudUI::Grey, 18, pick(""));
}

} // namespace Torvella::AllodolaSim

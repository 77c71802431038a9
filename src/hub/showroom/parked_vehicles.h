#pragma once

#include "hub/showroom/showroom.h"

namespace Torvella::AllodolaSim {

/// The player's other scooters, parked round the turntable. A tap brings one onto it.
class RealMultiVehicleShowroom final : public Engine::Component {
public:
	static RealMultiVehicleShowroom* Ensure(HubShowroom* showroom); // null without a showroom
	static RealMultiVehicleShowroom* Instance();

	void Refresh(const SavePtr& save, const AllodolaSimDatabase& database, bool lowEnd); // cheap while nothing changed
	bool Select(const std::string& uid, bool showMenu);                                  // false = nobody listens
	bool Tap(Engine::Vec2 pixel);                                                        // false = no scooter there
	static void Menu(const std::string& uid); // what can be done with a scooter
	/// What `OnPick` is told.
	static constexpr std::string_view Workshop = "Officina", Race = "Gara", Sell = "Vendi";
	int Count() const;
	bool Gliding() const;

	// Set by the hub.
	std::function<bool(const std::string& uid)> OnSelect;                          // false = refused
	std::function<void(const std::string& uid, const std::string& action)> OnPick; // from the menu
	std::function<std::string()> ActiveUid; // of the scooter on the lift; empty without a career

	RealMultiVehicleShowroom();
	~RealMultiVehicleShowroom() override;
	static constexpr int LateOrder = 1; // after the showroom's camera
	void OnLateFrame() override;
	void OnDestroy() override;

private:
	struct State;
	std::unique_ptr<State> state;
};

} // namespace Torvella::AllodolaSim

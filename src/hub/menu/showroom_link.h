#pragma once

#include <string>

namespace Torvella::AllodolaSim {

class MainMenuAndGarageHubManager;

/// Keeps the showroom behind the menu in step with the career, and answers what the player does with the scooters that
/// are parked there.
class ShowroomLink {
public:
	explicit ShowroomLink(MainMenuAndGarageHubManager& hub) : hub(hub) {}
	void Build();               // a showroom that fails is logged; the menu works without it
	void RefreshShowroomLook(); // scooters have changed
	void RefreshParked();       // others than the one on the turntable

private:
	bool SelectParked(const std::string& uid); // false = refused
	void PickParked(const std::string& uid, const std::string& action);

	MainMenuAndGarageHubManager& hub;
};

} // namespace Torvella::AllodolaSim

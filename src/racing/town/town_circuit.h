#pragma once

#include "coast/track/track_path.h"
#include "engine/core/component.h"

namespace Torvella::AllodolaSim {

/// What stands around the town circuit: a hillside under the road, rows of houses along the first and the last
/// straight, pines and cypresses, the evening light. All of it is the scene's object "Terreno" and is built when that
/// starts: a race elsewhere hides it before.
class TownCircuit final : public Engine::Component {
public:
	static constexpr std::string_view ObjectName = "Terreno";
	static constexpr Vec3 Origin{160, 0, 0}; // of the road
	static void Hide();

	void OnStart() override;
};

/// The hillside's height around a road: 5 cm below it out to 7 m, steep between two stretches that pass each other, up
/// to hills that close the horizon.
class Hillside {
public:
	explicit Hillside(const TrackPath& track);
	float Height(float x, float z) const;
	float FromRoad(float x, float z) const; // distance to the nearest centre line, m

private:
	struct Nearest {
		float distance, height; // m
	};
	Nearest NearestRoad(float x, float z) const;

	std::vector<Vec3> road; // its centre line, one point a metre
};

} // namespace Torvella::AllodolaSim

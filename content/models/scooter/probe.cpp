/*
 * Samples the finished body and a few named nodes, and writes what it finds as JSON. Rays against
 * BodySkin give the seat's line, the shield's rear and a grid of its front; boxes round the nodes'
 * points give the rest. Work is in mm until Metres converts it, and the nodes must exist before
 * BodyProbe runs.
 */
#include "engine/core/json.h"
#include "scooter.h"

namespace Torvella::Models {

struct Spot {
	float x = 0, y = 0, z = 0;
	RECORD_FIELDS(x, y, z)
};
/// Where parts made by the game meet the body. Metres, in the model's frame.
struct Probe {
	std::vector<float> seatZ, seatTopY;
	float seatCenterX = 0, seatWidth = 0;
	std::vector<float> shieldY, shieldRearZ;
	Spot steeringHead, tubeMin, tubeMax, fenderMin, fenderMax, cuffiaMin, cuffiaMax;
	// `frontZ` holds a row of `frontX`.size() values for each `frontY`.
	std::vector<float> frontY, frontX, frontZ;
	std::vector<std::string> fixName;
	std::vector<float> fixDy;
	RECORD_FIELDS(seatZ, seatTopY, seatCenterX, seatWidth, shieldY, shieldRearZ, steeringHead, tubeMin, tubeMax,
				  fenderMin, fenderMax, cuffiaMin, cuffiaMax, frontY, frontX, frontZ, fixName, fixDy)
};

// Rounds to a tenth of a millimetre: 123.456 becomes 1235 / 10000 = 0.1235.
static float Metres(double mm) { return float(std::round(mm * 10) / 10000); }

// Takes in every item of that name and, unlike Find, doesn't throw if there is none. The returned
// box stays in mm.
static Engine::Box BoxOf(std::string_view name, Spot& min, Spot& max) {
	Engine::Box box;
	for (const Item& item : Items())
		if (item.name == name)
			for (const Item::Coat& coat : item.coats)
				for (const Point3 p : coat.skin.points) box.Add(Engine::Vec3(p));
	min = {Metres(box.min.x), Metres(box.min.y), Metres(box.min.z)};
	max = {Metres(box.max.x), Metres(box.max.y), Metres(box.max.z)};
	return box;
}

std::string BodyProbe() {
	Probe probe;
	// A miss adds to neither list, so the two stay paired.
	for (double z = -60; z <= 480; z += 20)
		if (const auto top = BodySkin().Hit({0, 760, z}, {0, -1, 0}, 300)) {
			probe.seatZ.push_back(Metres(z));
			probe.seatTopY.push_back(Metres(top->y));
		}
	for (double y = 450; y <= 840; y += 15)
		if (const auto rear = BodySkin().Hit({0, y, 700}, {0, 0, 1}, 400)) {
			probe.shieldY.push_back(Metres(y));
			probe.shieldRearZ.push_back(Metres(rear->z));
		}
	for (double x = 0; x <= 180; x += 20) probe.frontX.push_back(Metres(x));
	for (double y = 400; y <= 880; y += 20) {
		probe.frontY.push_back(Metres(y));
		// Stands for 1 m until a ray in this row hits; later misses repeat the last hit, which
		// keeps the grid full.
		double front = 1000;
		for (const float x : probe.frontX) { // beyond its edge the shield goes on as it ended
			if (const auto hit = BodySkin().Hit({1000.0 * x, y, 1300}, {0, 0, -1}, 600)) front = hit->z;
			probe.frontZ.push_back(Metres(front));
		}
	}
	Spot min, max;
	probe.seatWidth = Metres(BoxOf("ALD_sella", min, max).Size().x);
	BoxOf("ALD_canotto_sterzo", probe.tubeMin, probe.tubeMax);
	BoxOf("ALD_parafango_ant", probe.fenderMin, probe.fenderMax);
	BoxOf("ALD_cuffia_manubrio", probe.cuffiaMin, probe.cuffiaMax);
	// Already in metres: the point OnColumn(720) gives.
	probe.steeringHead = {0, 0.72f, 1.02f};
	return Engine::WriteJson(probe, Engine::JsonStyle::Indented);
}

} // namespace Torvella::Models

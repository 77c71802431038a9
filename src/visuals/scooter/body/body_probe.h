#pragma once

#include <memory>

#include "engine/core/json.h"
#include "engine/core/maths.h"

namespace Torvella::AllodolaSim {

/// The shape of the scooter's body where parts that the game makes must meet it, from the file beside the model. Metres
/// in the model's frame: x to the right, y up, z forwards.
struct AllodolaBodyProbe {
	using Vec3 = Engine::Vec3;

	std::vector<float> seatZ, seatTopY; // height of the body under the seat, from back to front
	float seatCenterX = 0, seatWidth = 0;
	std::vector<float> shieldY, shieldRearZ; // the leg shield's inner face in the middle, upwards
	Vec3 steeringHead{0};
	Vec3 tubeMin{0}, tubeMax{0};               // steering tube
	Vec3 fenderMin{0}, fenderMax{0};           // front mudguard
	Vec3 cuffiaMin{0}, cuffiaMax{0};           // handlebar cover
	std::vector<float> frontY, frontX, frontZ; // the shield's outer face: a row for each height, from its middle on
	std::vector<std::string> fixName;          // model nodes that sit too low or too high,
	std::vector<float> fixDy;                  // and by how much to lift them
	RECORD_FIELDS(seatZ, seatTopY, seatCenterX, seatWidth, shieldY, shieldRearZ, steeringHead, tubeMin, tubeMax,
				  fenderMin, fenderMax, cuffiaMin, cuffiaMax, frontY, frontX, frontZ, fixName, fixDy)

	static constexpr std::string_view Resource = "Models/Allodolina_Vuvoderad_RU3_probe";
	static std::shared_ptr<const AllodolaBodyProbe> Load(); // read once; null = there is none
	static void Reset();                                    // the next call reads it again

	// Each answers only where the one beside it says yes.
	bool HasSeat() const { return seatZ.size() > 1 && seatTopY.size() >= seatZ.size(); }
	float SeatTop(float z) const { return Interp(seatZ, seatTopY, z); }
	bool HasShield() const { return shieldY.size() > 1 && shieldRearZ.size() >= shieldY.size(); }
	float ShieldRear(float y) const { return Interp(shieldY, shieldRearZ, y); }
	bool HasNose() const;
	float ShieldFront(float y, float aside) const; // the same on both sides

	/// Where `x` lies in a rising list: 1.5 = halfway from its second to its third value.
	static float Index(const std::vector<float>& xs, float x);
	static float Interp(const std::vector<float>& xs, const std::vector<float>& ys, float x);
};

} // namespace Torvella::AllodolaSim

#pragma once

#include "simulation/riding/chassis.h"
#include "visuals/scooter/model_parts.h"

/// Chassis work on the scooter: the reinforcement bar behind its shield, the steering damper, cracks in the tunnel, and
/// the front end (tuning/front_end). All places in metres, in the scooter's space.
namespace Torvella::AllodolaSim::ChassisMeshes {

/// `root`, the scooter, and `chassis` may be null.
void Apply(Engine::Node* root, const ChassisSetup& setup, const ChassisState* chassis);

/// Where the add-ons are bolted on; the defaults are for a scooter without a model.
struct AnchorPoints {
	Engine::Vec3 SteeringHead{0, 0.72f, 1.02f};
	Engine::Vec3 UnderSeat{0, 0.56f, 0.42f};    // the bar's rear end, on the wall under the seat
	Engine::Vec3 ShieldMount{0};                // its front end
	Engine::Vec3 ForkPlate{0.06f, 0.66f, 1.1f}; // the damper's ends
	Engine::Vec3 ShieldEdge{0.2f, 0.6f, 0.96f};
	Engine::Vec3 Tunnel{0.11f, 0.3f, 0.7f}; // where cracks begin
};
AnchorPoints Anchors(Engine::Node& root);
float SeatWallZ(float y); // of the body's wall under the seat

/// A coil spring of short tubes round the line from `a` to `b`, ten to a turn.
void Spring(Engine::Node& parent, const std::string& name, Engine::Vec3 a, Engine::Vec3 b, float radius, int turns,
			float wireRadius, const Engine::MaterialPtr& material);

} // namespace Torvella::AllodolaSim::ChassisMeshes

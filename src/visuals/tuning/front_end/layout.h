#pragma once

#include "visuals/scooter/model_parts.h"
#include "visuals/tuning/front_end/mesh_kit.h"

/// Where the parts of the front end are, and what builds them. Millimetres from the middle of the front wheel, on its
/// left; the scooter wears them mirrored.
namespace Torvella::AllodolaSim::AllodolaFrontEnd {

using Engine::Vec2, Engine::Vec3;

// Objects are named after these; the bench looks for them.
inline const std::string LegName = "Avantreno_Stelo_Forcella", LinkName = "Avantreno_Biscotto",
						 ShockName = "Avantreno_Ammortizzatore", HubName = "Avantreno_Mozzo_Portadisco",
						 DiscName = "Avantreno_Disco_Margherita", CaliperName = "Avantreno_Pinza_Radiale",
						 HoseName = "Avantreno_Tubo_Treccia", PumpName = "Avantreno_Pompa_Radiale",
						 DrumName = "Avantreno_Tamburo";

// Distances from the wheel's middle plane, from the inside out, and radii.
inline constexpr float RimHalfW = 34, DrumX0 = 34, DrumX1 = 49, FinX1 = 52.5f, DrumR = 72;
inline constexpr float DiscX0 = 44, DiscT = 3.5f, DiscR = 100; // face, thickness, radius in the shop
inline constexpr float PlateX0 = 54, PlateX1 = 57.5f, PlateR = 70;
inline constexpr float LinkX0 = 58, LinkX1 = 66;
inline constexpr float LegX = 76, LegR = 11;
inline constexpr float ShockX = 77, ShockBodyR = 10, SpringR = 13, SpringWire = 2;

// The link's three ends. Its plane is read as (y, z).
inline constexpr Vec3 PivotOff{0, 40, 100}, EyeOff{0, -16, -40}, ShockTopOff{0, 143, -22};
inline constexpr Vec2 LinkPivot{40, 100}, LinkAxle{0, 0}, LinkEye{-16, -40};
inline constexpr Vec3 ShockBottom = EyeOff - Vec3(ShockX, 0, 0), ShockTop = ShockTopOff - Vec3(ShockX, 0, 0);
inline constexpr Vec3 Outwards{-1, 0, 0};
constexpr Vec3 Axle(float x) { return {-x, 0, 0}; }                  // at that distance from the wheel's middle plane
constexpr Vec3 Beside(float x, Vec2 at) { return {-x, at.x, at.y}; } // the same for a point of the link's plane
inline Vec2 Polar(float degrees, float radius) {                     // from straight ahead upwards
	return radius * Vec2(std::sin(degrees * Engine::DegToRad), std::cos(degrees * Engine::DegToRad));
}

/// The caliper sits over the disc's rim.
struct CaliperPlace {
	static constexpr float CaliperAngle = -35; // degrees
	float CaliperR;                            // from the axle to its middle
	Vec2 radial = Polar(CaliperAngle, 1), tangential{-radial.y, radial.x};
	Vec2 At(float along, float out) const { return (CaliperR + out) * radial + along * tangential; }
	Vec3 BanjoPoint() const { return Beside(54.5f, At(-30, 22)); }
};
inline constexpr float StockCaliperR = 88;

/// A part of the front end that is open at a cut shows both sides.
Engine::MaterialPtr Mat(const AllodolaMaterials::Finish& finish);

// What builds the parts.
void Leg(const Ctx& ctx);
void LinkCnc(const Ctx& ctx, const CaliperPlace& caliper); // milled, with the caliper's bracket
void LinkStock(const Ctx& ctx);                            // cast
void GasShock(const Ctx& ctx);
void StockShock(const Ctx& ctx);
void HubCarrier(const Ctx& ctx);
void Disc(const Ctx& ctx, float radius);
void Caliper(const Ctx& ctx, const CaliperPlace& caliper);
void HoseLower(const Ctx& ctx, const CaliperPlace& caliper);
/// `lever`: box of the right lever, m in the scooter's space. In the shop it comes without its hose.
void Pump(const Ctx& ctx, const Engine::Box& lever, bool inShop);
void BrakePlate(const Ctx& ctx);
void Drum(const Ctx& ctx);

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd

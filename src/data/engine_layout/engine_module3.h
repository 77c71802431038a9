#pragma once

#include "data/engine_layout/engine_module.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3_dimensions.h"

/// Engine module 3: ignition, intake, electrics, exhaust, and the racing versions of flywheel and clutch pack. Which
/// version shows, which optional assembly steps open and what the shop previews follow from the installed parts.
///
/// "Heading" is an angle seen along the crankshaft, from the cylinder axis (+y) towards the carburettor (+x).
namespace Torvella::EngineModule3Spec {

/// The module's parts, all versions of them, in the order in which they are built and listed.
std::vector<M1Part> Parts();
const M1Part* Part(std::string_view id); // null = no such part
std::vector<std::string> MeshNames();
const std::vector<M1Quota>& Quote();      // documented dimensions, with those of QuoteFinal at the end
const std::vector<M1Quota>& QuoteFinal(); // exhaust, high-tension lead and racing parts

/// Nodes that no assembly knew before this module.
std::set<std::string> NewNodes();
/// Nodes to redo when the exhaust is changed.
inline constexpr std::string_view ExhaustNodes[] = {
	"prigioniero_scarico_1", "prigioniero_scarico_2",    "guarnizione_scarico", "marmitta",
	"silenziatore",          "rondella_scarico_1",       "dado_scarico_1",      "rondella_scarico_2",
	"dado_scarico_2",        "rondella_staffa_marmitta", "dado_staffa_marmitta"};

// Versions: a part with a tag shows only while the tag is active.
inline constexpr std::string_view VarSiluro = "scarico:siluro", VarProma = "scarico:proma";
inline constexpr std::string_view VarQuattrini = "scarico:quattrini";
inline constexpr std::string_view VarFlyStd = "volano:originale", VarFlyRacing = "volano:racing";
inline constexpr std::string_view VarClutchStd = "frizione:originale", VarClutchRacing = "frizione:racing";
using VariantSet = std::set<std::string>;
const VariantSet& DefaultVariants(); // with nothing installed

/// Answers which catalogue part is installed for a function ("Exhaust"); null = none.
using InstalledLookup = std::function<PartPtr(std::string_view function)>;
std::string ExhaustVariant(const PartData* exhaust);
std::string ClutchVariant(const PartData* clutch);
std::string FlywheelVariant(const PartData* ignition);
VariantSet ActiveVariants(const InstalledLookup& installed);
bool IsDefault(const M1Part* part);
bool VariantVisible(const M1Part* part, const VariantSet* active); // null = the default ones

// Gates of optional assembly steps that the installed parts open.
inline constexpr std::string_view GateClutch4 = "frizione_4_dischi", GateExpansion = "scarico_espansione";
std::vector<std::string> Gates(const InstalledLookup& installed);

/// What the shop shows for a part.
struct PartPreview {
	std::vector<M1Part> parts; // empty = the module has no model for it
	bool dedicated = false;    // the very part, not a look-alike
	std::string note;          // Italian caption
};
inline constexpr std::string_view FlyRacingShopId = "accensione_vari_volano_alleggerito_racing_1_60_kg";
PartPreview PreviewParts(const PartData* part);

// Exhaust: height of the port's centre, where the body begins, the header's two tangent lengths.
float ExPortY();
float BodyFrontY(std::string_view variant);
Vec2 CollTangents(std::string_view variant);
constexpr float StrapZ0() { return 84.2f; } // face of the swing arm's pivot tube

// Racing clutch pack on the layshaft.
constexpr float RacingPackZ1() {
	return EngineModule2Spec::PackZ0() - (RacingCorkPlates * RacingCorkT + RacingSteelPlates * RacingSteelT);
}
constexpr float RacingSpringZ0() { return RacingPackZ1() - EngineModule2Spec::PressureT; }
constexpr float RacingSpringInstalled() {
	return RacingPackZ1() - EngineModule2Spec::PackZ1() + EngineModule2Spec::ClutchInstalled;
}
float RacingPlateZ(int plate); // plates from 0, cork and steel in turn

// Ignition, along the crankshaft.
constexpr float StatorTopZ() { return StatorSeatZ + StatorPlateT; }
constexpr float FlyTopZ() { return FlyRimZ + FlyHeight; }
constexpr float FlyFaceZ() { return 100; }
constexpr float CupBoreR() { return 64.5f; }
constexpr float HubZ0() { return EngineModule2Spec::ConeStartZ; }
constexpr float HubZ1() { return HubZ0() + FlyHubLen; }
constexpr float FlyNutZ0() { return EngineModule2Spec::ConeEndZ() + GrowerM10S; }
constexpr float CoverFaceZ() { return CoverRimZ + CoverDepth; }

// Intake: its face on the crankcase and the centre line of the manifold, which begins behind the flange.
Vec3 Dir(float headingDeg);
Vec3 OnR(float radius, float headingDeg, float z);
Vec3 IntakeCenter();
Vec3 IntakeNormal();
Vec3 IntakeFace();
Vec3 IntakeTangent();
std::vector<Vec3> ManifoldPath(Vec3& endDirection);
Vec3 ManifoldEnd(Vec3& endDirection);
/// Appends a bend that leaves `point` at `headingDeg`; moves the point to its end and returns the heading there.
float Arc(std::vector<Vec3>& path, Vec3& point, float headingDeg, float sweepDeg);

} // namespace Torvella::EngineModule3Spec

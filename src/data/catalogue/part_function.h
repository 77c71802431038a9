#pragma once

#include "data/catalogue/catalogue_records.h"

/// What job a catalogue part does on a vehicle. `part` may be null everywhere.
namespace Torvella {

/// Keys of what a part does: the name of its category, or "other:" and its shelf.
namespace PartFunctions {
// clang-format off
inline constexpr std::string_view Cylinder = "Cylinder";
inline constexpr std::string_view Carburettor = "Carburetor";
inline constexpr std::string_view Exhaust = "Exhaust";
inline constexpr std::string_view Ignition = "Ignition";
inline constexpr std::string_view Gasket = "Gasket";
inline constexpr std::string_view Clutch = "Clutch";
inline constexpr std::string_view Ballast = "Ballast";
inline constexpr std::string_view Crankshaft = "other:albero";
inline constexpr std::string_view Crankcase = "other:carter";
inline constexpr std::string_view PrimaryDrive = "other:primaria";
inline constexpr std::string_view Gearbox = "other:cambio";
inline constexpr std::string_view AirFilter = "other:filtro";
inline constexpr std::string_view Seat = "other:sella";
inline constexpr std::string_view Tyres = "other:gomme";
inline constexpr std::string_view FrameBar = "other:telaio_barra";
inline constexpr std::string_view SteeringDamper = "other:ammortizzatore_sterzo";
inline constexpr std::string_view Mirror = "other:specchietto";
inline constexpr std::string_view SmallParts = "other:minuteria";
inline constexpr std::string_view Brakes = "other:freni";
inline constexpr std::string_view Rims = "other:cerchi";
inline constexpr std::string_view Suspension = "other:sospensione";
inline constexpr std::string_view BrakeHose = "other:freni_tubo";
inline constexpr std::string_view BrakePump = "other:freni_pompa";
inline constexpr std::string_view BrakeCaliper = "other:freni_pinza";
inline constexpr std::string_view BrakeHub = "other:freni_mozzo";
inline constexpr std::string_view BrakeDisc = "other:freni_disco";
inline constexpr std::string_view BrakeConversion = "other:freni_conversione";
inline constexpr std::string_view Tools = "other:attrezzi";
inline constexpr std::string_view PrototypeFrame = "other:telaio_proto";
// clang-format on
} // namespace PartFunctions

/// One part can be installed for each function: the category's name ("Carburetor") or "other:" and the shelf
/// ("other:albero"). Empty for no part.
std::string PartFunction(const PartData* part);

/// How an exhaust is built; chooses its 3D model. The numbers are the models'.
enum class ExhaustModel {
	PadellaBox = 1,
	SiluroTouring,
	BananaSemi,
	ConiSaldati,
	DownForward,
	RacingHighEnd,
};
ExhaustModel ExhaustModelFor(const PartData* exhaust); // SiluroTouring for no part

} // namespace Torvella

#pragma once

#include "data/career/career.h"
#include "data/rules/rule_database.h"

#include "data/catalogue/part_function.h"

namespace Torvella::AllodolaSim {

class WorkshopSession;

/// The parts shop and the inventory: departments, the order within them, labels and prices, buying and fitting. Parts
/// and items may be null everywhere. Texts are Italian.
namespace ShopCatalog {

struct Department {
	std::string_view key;  // function key of its parts, or "group:…"
	std::string_view name; // Italian
};
inline constexpr std::string_view ProtoCat = "group:prototipo";
// clang-format off
inline constexpr Department Departments[] = {
	{"Cylinder",        "Cilindri"},
	{"Carburetor",      "Carburatori"},
	{"Exhaust",         "Scarichi"},
	{"Clutch",          "Frizioni"},
	{PartFunctions::PrimaryDrive,  "Primarie"},
	{PartFunctions::Crankshaft,    "Alberi"},
	{"Gasket",          "Guarnizioni"},
	{PartFunctions::AirFilter,    "Aspirazione"},
	{"group:telaio",    "Telaio"},
	{"group:freni",     "Freni & Sospensioni"},
	{PartFunctions::Seat,     "Selle"},
	{"Ignition",        "Accensione"},
	{PartFunctions::Crankcase,    "Carter"},
	{PartFunctions::Gearbox,    "Cambi"},
	{PartFunctions::SmallParts, "Minuteria"},
	{PartFunctions::Tools,  "Attrezzi & Dremel"},
	{PartFunctions::Tyres,     "Ruote & Gomme"},
	{ProtoCat,          "PROTOTIPO"},
};
// clang-format on
inline constexpr int DepartmentCount = int(std::size(Departments));
inline constexpr std::string_view UsedName = "USATO", TrolleyName = "SUL CARRELLO"; // further tabs of the inventory

bool InCat(const PartData* part, std::string_view departmentKey);
int CatOf(const PartData* part); // index of its department; -1 = none
/// The department whose parts a node belongs to; `DepartmentCount` = none.
int CatOfNode(const VehicleBlueprint& blueprint, std::string_view nodeId);

// Items.
PartPtr PartOf(const InventoryItem* item); // with the stroke that was chosen for it
bool IsStock(const PartData* part);
bool IsUsed(const InventoryItem* item, const PartData* part);
ItemPtr Buy(SaveData& career, const PartData* part, float strokeMm = 0); // null = refused
// Cranks of one kind come in several strokes; 0 = any.
/// That very part, on the scooter and whole.
bool IsMounted(const WorkshopSession& session, const PartData& part, float strokeMm = 0);
ItemPtr FreeItem(const SaveData& career, const PartData* part, float strokeMm = 0); // a new one rather than a used one

// Order within a department: stock parts first, then by what they bring.
int Rank(std::string_view name, const std::vector<std::string_view>& tiers); // a tier is "word|word"
float Key(const PartData* part);                                             // NaN = unknown
int Compare(const PartData* a, const PartData* b);
void SortByPower(std::vector<PartPtr>& parts);

std::string PowerLabel(const PartData* part);
std::string PriceText(const PartData* part);
std::string WearText(const InventoryItem* item, const PartData* part);

/// Fits a part, at once or by opening a replacement on the bench. False = refused; the player is told either way.
bool MountOnAllodola(WorkshopSession* session, const PartData* part, const ItemPtr& item = nullptr);

} // namespace ShopCatalog

} // namespace Torvella::AllodolaSim

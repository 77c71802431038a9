/*
 * Holds parts, vehicles, car catalogues and engine presets in one static Catalogue and answers
 * lookups, price sums and shop lists from it. Accessors go through Loaded, which calls Reload the
 * first time. Reload parses the texts from ContentStore, cleans the records, lets ExhaustDatabase
 * complete the exhausts and only then shelves them as read-only. If parts or vehicles can't be
 * read, the catalogue stays empty but counts as loaded; MakeUsable can then put the downloaded
 * content aside and load again.
 */
#include "data/catalogue/database_manager.h"

#include "data/catalogue/car_engine.h"
#include "data/catalogue/content_store.h"
#include "data/catalogue/exhaust_database.h"
#include "data/catalogue/trade_names.h"
#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/core/text.h"

namespace Torvella {

using namespace Engine;

namespace {

constexpr std::string_view StockPrefix = "stock_"; // before the vehicle's id: its stock engine
constexpr float StockWearRate = 0.6f;              // stock engines last longer than tuned ones

// Shelves of the classic garage's shop; unlisted ones come before them, gaskets and tools behind.
constexpr std::string_view ShopSystemOrder[] = {
	"cilindro",    "carter",  "albero",   "carburetor", "carburatore",  "collettore",
	"filtro",      "scarico", "frizione", "primaria",   "cambio",       "accensione",
	"sospensione", "freni",   "ruote",    "telaio",     "telaio_barra", "ammortizzatore_sterzo",
	"sella",
};
constexpr int GasketShelf = 97, ToolShelf = 98;

/// Records in file order that are found by id; a later one with the same id takes the earlier one's place.
template <class T>
struct Shelf {
	std::vector<std::shared_ptr<const T>> all;
	// Each key is a view of the id inside a record that the vector keeps alive, so an entry must
	// never outlast its record.
	std::unordered_map<std::string_view, size_t> places; // the names belong to the records

	void Put(std::shared_ptr<const T> record) {
		const auto known = places.find(record->id);
		const size_t place = known == places.end() ? all.size() : known->second;
		// The old key points into the record about to be replaced and would dangle once that is
		// released. Its entry is therefore removed, and the place entered again under the new
		// record's own id.
		if (known != places.end()) places.erase(known);
		places.emplace(record->id, place);
		if (place == all.size())
			all.push_back(std::move(record));
		else
			all[place] = std::move(record);
	}
	std::shared_ptr<const T> Find(std::string_view id) const {
		const auto known = places.find(id);
		return known == places.end() ? nullptr : all[known->second];
	}
};

// Reload empties and refills this object in place. References handed out by AllParts and
// AllVehicles stay bound to the same vectors, but their contents change, so no loop over them may
// trigger a Reload.
struct Catalogue {
	bool loaded = false;
	Shelf<PartData> parts;
	Shelf<VehicleData> vehicles;
	std::map<std::string, PartPtr, std::less<>> stockEngines; // by vehicle id, made when asked for
	std::map<std::string, std::shared_ptr<CarPartsFile>, std::less<>> carCatalogs;
	std::map<std::string, std::vector<std::string>, std::less<>> enginePresetJson; // by vehicle id
};
Catalogue& Storage() {
	static Catalogue catalogue;
	return catalogue;
}
Catalogue& Loaded() {
	DatabaseManager::EnsureLoaded();
	return Storage();
}

/// The records of the first text that is such a file. Each that is not gets a line in the log.
template <class File>
std::shared_ptr<File> Parse(const std::vector<std::string>& texts, std::string_view name) {
	// The texts come in order of preference, so a broken download costs a log line and the shipped
	// text gets its turn. The result is null only when none of them parses.
	for (const std::string& text : texts) {
		std::string problem = "vuoto";
		try {
			if (auto file = ReadJson<File>(text)) return file;
		} catch (const JsonError& error) {
			problem = error.what();
		}
		Log::Error("[DB] " + std::string(name) + " non valido: " + problem);
	}
	return nullptr;
}

void LoadCarFiles(const VehicleData& vehicle, Catalogue& catalogue) {
	if (!vehicle.enginePreset.empty()) {
		// The preset is kept as unparsed text, with its fallbacks, because GetEngineConfig builds
		// a new object from it at each call.
		auto texts = ContentStore::Texts("Database/engines/" + vehicle.enginePreset);
		if (texts.empty())
			Log::Error("[DB] Preset motore mancante: " + vehicle.enginePreset);
		else
			catalogue.enginePresetJson[vehicle.id] = std::move(texts);
	}
	const std::string& name = vehicle.partsCatalog;
	// Several vehicles may name the same catalogue; it is parsed once and then shared.
	if (name.empty() || catalogue.carCatalogs.contains(name)) return;
	const auto texts = ContentStore::Texts("Database/" + name);
	if (texts.empty()) Log::Error("[DB] Catalogo pezzi mancante: " + name);
	if (auto file = Parse<CarPartsFile>(texts, name)) catalogue.carCatalogs[name] = std::move(file);
}

/// Cleans the records' texts and leaves out those that nobody could find.
template <class T>
void Prepare(std::vector<std::shared_ptr<T>>& records) {
	const size_t nameless = std::erase_if(records, [](const auto& record) { return record->id.empty(); });
	if (nameless > 0) Log::Warning("[DB] Voci senza id ignorate: " + std::to_string(nameless));
	for (const auto& record : records) StoreLegalBrandSanitizer::CleanObject(*record);
}

// Gives the sort key for GetShopParts. The category decides before the system does, so a gasket
// goes to 97 whatever its system says. Otherwise the key is the position in ShopSystemOrder:
// "cilindro" gives 0, "filtro" 6, and an unlisted system -1, which puts it in front.
int ShopShelf(const PartData& part) {
	if (part.Category() == PartCategory::Tool) return ToolShelf;
	if (part.Category() == PartCategory::Gasket) return GasketShelf;
	const auto shelf = std::ranges::find(ShopSystemOrder, part.system);
	return shelf == std::end(ShopSystemOrder) ? -1 : int(shelf - ShopSystemOrder);
}

bool Fits(const VehicleData& vehicle, const PartData& part) {
	return part.FitsVehicleType(vehicle.Type()) && DatabaseManager::FrameOk(vehicle, part);
}

} // namespace

void DatabaseManager::EnsureLoaded() {
	if (!Storage().loaded) Reload();
}

void DatabaseManager::Reload() {
	Catalogue& catalogue = Storage();
	catalogue = {};
	// Set before anything can fail, so that a missing or broken file leaves an empty catalogue and
	// isn't read again at each access.
	catalogue.loaded = true;
	const auto partsTexts = ContentStore::Texts("Database/parts_database");
	const auto vehiclesTexts = ContentStore::Texts("Database/vehicles_database");
	if (partsTexts.empty() || vehiclesTexts.empty())
		return Log::Error("[DB] File JSON mancanti in " + (Resources::Folder() / "Database").string());

	// Both files are parsed before either is shelved, so there are never parts without a vehicles
	// file behind them. Each picks its source separately: one may come from the download and the
	// other from the game.
	const auto parts = Parse<PartDatabaseFile>(partsTexts, "parts_database");
	const auto vehicles = Parse<VehicleDatabaseFile>(vehiclesTexts, "vehicles_database");
	if (!parts || !vehicles) return;

	Prepare(parts->parts);
	// Must come before Put, which stores the records as const. This only makes sure that the
	// exhaust sheets are loaded; sheets already in memory are used as they are.
	ExhaustDatabase::ApplyToParts(parts->parts);
	for (auto& part : parts->parts) catalogue.parts.Put(std::move(part));

	Prepare(vehicles->vehicles);
	for (auto& vehicle : vehicles->vehicles) {
		// Has to run before the move below, which leaves the pointer null.
		LoadCarFiles(*vehicle, catalogue);
		catalogue.vehicles.Put(std::move(vehicle));
	}
}

bool DatabaseManager::Usable() { return !AllParts().empty() && GetVehicle(ScooterId); }

bool DatabaseManager::MakeUsable() {
	if (Usable()) return true;
	const std::filesystem::path aside = Files::SetAside(ContentStore::ActiveDir());
	if (aside.empty()) return false;
	Log::Error("[DB] Contenuti scaricati inutilizzabili, messi da parte: " + aside.filename().string());
	// Reload alone would go on using the exhaust sheets already in memory, which may stem from the
	// content just put aside, so they are read again first.
	ExhaustDatabase::Reload();
	Reload();
	return Usable();
}

const std::vector<PartPtr>& DatabaseManager::AllParts() { return Loaded().parts.all; }
const std::vector<VehiclePtr>& DatabaseManager::AllVehicles() { return Loaded().vehicles.all; }
VehiclePtr DatabaseManager::GetVehicle(std::string_view id) { return Loaded().vehicles.Find(id); }

PartPtr DatabaseManager::GetPart(std::string_view id) {
	// Ids with this prefix are looked up among the vehicles, never on the parts shelf:
	// "stock_allodola_ru3" becomes the vehicle "allodola_ru3". No catalogue part can be found here
	// under such an id.
	if (!id.starts_with(StockPrefix)) return Loaded().parts.Find(id);
	const VehiclePtr vehicle = GetVehicle(id.substr(StockPrefix.size()));
	return vehicle ? GetStockEnginePart(*vehicle) : nullptr;
}

PartPtr DatabaseManager::GetStockEnginePart(const VehicleData& vehicle) {
	// Looking up the id creates an empty slot, which the last line fills. Later calls return the
	// same part until Reload clears the map.
	PartPtr& known = Loaded().stockEngines[vehicle.id];
	if (known) return known;

	const auto part = std::make_shared<PartData>();
	part->id = std::string(StockPrefix) + vehicle.id;
	part->name = "Motore originale " + vehicle.name;
	part->brand = vehicle.brand;
	part->category = EnumUtil::Name(PartCategory::Cylinder);
	part->baseCV = vehicle.stockCV;
	// Without a figure for the worked engine, the maximum equals the stock power, which leaves no
	// room for gain.
	part->maxCV = vehicle.stockWorkedCV > 0 ? vehicle.stockWorkedCV : vehicle.stockCV;
	part->displacement = vehicle.displacement;
	part->bore = vehicle.stockBore;
	part->stroke = vehicle.stockStroke;
	part->peakRpm = vehicle.stockPeakRpm;
	part->redlineRpm = vehicle.stockRedlineRpm;
	part->wearRate = StockWearRate;
	part->liquidCooled = vehicle.liquidCooled;
	part->isStockEngine = true;
	return known = part;
}

std::shared_ptr<EngineConfig> DatabaseManager::GetEngineConfig(const VehicleData* vehicle) {
	if (!vehicle) return nullptr;
	const auto& presets = Loaded().enginePresetJson;
	const auto preset = presets.find(vehicle->id);
	return preset == presets.end() ? nullptr : Parse<EngineConfig>(preset->second, vehicle->enginePreset);
}

std::shared_ptr<CarPartsFile> DatabaseManager::GetCarCatalog(const VehicleData* vehicle) {
	if (!vehicle) return nullptr;
	const auto& catalogs = Loaded().carCatalogs;
	const auto catalog = catalogs.find(vehicle->partsCatalog);
	// Callers share this one object, unlike the engine configuration, so a change made through it
	// would be seen by the others.
	return catalog == catalogs.end() ? nullptr : catalog->second;
}

std::shared_ptr<StagePackage> DatabaseManager::GetStage(const VehicleData* vehicle, int level) {
	const auto catalog = GetCarCatalog(vehicle);
	return catalog ? EngineAssembler::FindStage(*catalog, vehicle->id, level) : nullptr;
}

int DatabaseManager::StageCost(const VehicleData* vehicle, int level, int& laborMinutes) {
	// Cleared first, so the caller gets 0 minutes as well as 0 euros when there is no such stage.
	laborMinutes = 0;
	const auto stage = GetStage(vehicle, level);
	if (!stage) return 0;
	int price = 0;
	// The catalogue can't be null here, since GetStage found the stage in it.
	for (const CarPartPtr& part : EngineAssembler::Resolve(*GetCarCatalog(vehicle), stage->partIds)) {
		price += part->price;
		laborMinutes += part->laborMinutes;
	}
	// Labour is rounded once, on the sum of all parts. At 45 euros an hour, 30 minutes make 22.5
	// and count as 22, while 90 minutes make 67.5 and count as 68.
	return price + int(std::lrint(float(laborMinutes) / 60 * LaborEurPerHour)); // halves to even
}

bool DatabaseManager::FrameOk(const VehicleData& vehicle, const PartData& part) {
	return part.frame.empty() || part.frame == "any" || part.frame == vehicle.frame;
}

std::vector<PartPtr> DatabaseManager::GetCompatibleParts(const VehicleData& vehicle, PartCategory category) {
	std::vector<PartPtr> parts;
	// Tools skip the question whether the vehicle supports the category, but they still have to
	// pass Fits below. GetShopParts, in contrast, lists each tool for any vehicle.
	if (category != PartCategory::Tool && !vehicle.SupportsCategory(category)) return parts;
	for (const PartPtr& part : AllParts())
		if (part->Category() == category && Fits(vehicle, *part)) parts.push_back(part);
	// Stable, so parts at the same price stay in file order.
	std::ranges::stable_sort(parts, {}, [](const PartPtr& part) { return part->price; });
	return parts;
}

std::vector<PartPtr> DatabaseManager::GetShopParts(const VehicleData& vehicle) {
	std::vector<PartPtr> parts;
	for (const PartPtr& part : AllParts())
		if (part->Category() == PartCategory::Tool || Fits(vehicle, *part)) parts.push_back(part);
	std::ranges::stable_sort(parts, [](const PartPtr& a, const PartPtr& b) {
		const int shelfA = ShopShelf(*a), shelfB = ShopShelf(*b);
		return shelfA != shelfB ? shelfA < shelfB : LessIgnoreCase(a->name, b->name);
	});
	return parts;
}

} // namespace Torvella

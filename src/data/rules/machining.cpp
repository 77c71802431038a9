/*
 * Turns a constant table of machining operations into the list of records that Fill stores in the
 * database. The rows are copied one by one, in table order.
 */
#include "data/rules/rule_database.h"

namespace Torvella::AllodolaVudazaruzoData {

namespace {

struct MachiningRow {
	std::string_view id, name, toolId;
	int price; // euros
	std::string_view description, priceSrc;
};
// Work with price 0 names a workshop tool and leaves priceSrc empty; the paid rows name
// rettifica_esterna and quote their source. Chamber boring comes to 100 because both case halves
// are charged, 50 + 50; the mouth is charged once, 50.
constexpr MachiningRow MachiningRows[] = {
	{MachiningIds::PortMatching, "Raccordatura travasi carter", "dremel", 0,
	 "Fresatura dei travasi del carter per allinearli a quelli del nuovo cilindro.", ""},
	{MachiningIds::ChamberBoring, "Barenatura camera di manovella (rettifica esterna)", "rettifica_esterna", 100,
	 "Servizio di rettifica: allargamento della camera di manovella sui due semicarter per alberi a spalle piene "
	 "maggiorate (Ø 87-98 mm) e corse lunghe.",
	 "Listino rettifica esterna, nov 2026: 50 € lato volano + 50 € lato frizione"},
	{MachiningIds::MouthBoring, "Barenatura imbocco cilindro (rettifica esterna)", "rettifica_esterna", 50,
	 "Servizio di rettifica: allargamento dell'imbocco della camicia nel carter per cilindri da 130 a 200 cc.",
	 "Listino rettifica esterna, nov 2026: 50 €"},
	{MachiningIds::RotaryValveRemoval, "Asportazione valvola rotante", "dremel", 0,
	 "Con il lamellare al cilindro l'aspirazione dal carter va chiusa.", ""},
	{MachiningIds::LongStuds, "Prigionieri lunghi M7", "bussole", 0,
	 "I cilindri corsa lunga richiedono prigionieri M7 più lunghi.", ""},
};

} // namespace

// Builds new records on each call, so a change to a returned record doesn't reach the table or
// another caller's list.
std::vector<MachiningPtr> Machining() {
	std::vector<MachiningPtr> list;
	for (const MachiningRow& row : MachiningRows) {
		auto machining = std::make_shared<MachiningDef>();
		machining->id = row.id;
		machining->name = row.name;
		machining->description = row.description;
		machining->toolId = row.toolId;
		machining->price = row.price;
		machining->priceSrc = row.priceSrc;
		list.push_back(machining);
	}
	return list;
}

} // namespace Torvella::AllodolaVudazaruzoData

#pragma once

#include <array>
#include <map>

#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

class EngineBlockView;

/// The bench shows one region of the work at a time. This says to which one each assembly node belongs.
class BenchAreas {
public:
	enum : int { WholeEngine, Crankcase, Gearbox, Ignition, Scooter, Count }; // the last is worked on the lift
	static constexpr std::array<std::string_view, Count> Title{"MOTORE INTERO", "AREA 1", "AREA 2", "AREA 3",
															   "VANO MOTORE"};
	static constexpr std::array<std::string_view, Count> Subtitle{
		"", "Carter · Albero · Termico", "Cambio · Frizione · Mozzo", "Accensione · Carb · Marmitta", "Telaio e cavi"};

	/// Sorts the nodes anew when the scooter's parts have changed; cheap otherwise. `view` may be null.
	void EnsureAreas(const WorkshopSession& session, const EngineBlockView* view);
	int Of(std::string_view nodeId) const; // `WholeEngine` for an unknown node
	const std::vector<NodePtr>& Nodes(int area) const { return areaNodes[size_t(area)]; } // in the blueprint's order

private:
	bool areasReady = false;
	int partCount = 0;              // of the view, for which this holds…
	std::vector<std::string> items; // …and the installed items
	std::map<std::string, int, std::less<>> areaOf;
	std::array<std::vector<NodePtr>, Count> areaNodes;
};

} // namespace Torvella::AllodolaSim

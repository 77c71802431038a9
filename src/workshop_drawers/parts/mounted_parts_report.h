#pragma once

#include <string>
#include <vector>

namespace Torvella::AllodolaSim {

class WorkshopSession;

/// What the sheet of installed parts tells, as text. All of it is Italian, with tags.
struct MountedPartsReport {
	struct Line {
		std::string label, value;
		std::string detail = ""; // may be empty
		float integrity = -1;    // %, 100 = new; negative = not measured
		std::string nodeId = ""; // of the assembly, where it is replaced or adjusted; empty = nowhere
		bool inShop = false;     // the shop sells others
	};
	struct Section {
		std::string name;
		std::vector<Line> lines;
	};
	std::string title;
	std::vector<Section> sections;

	/// On the scooter in the workshop; outside it (null) on the player's, as it is saved.
	static MountedPartsReport Make(const WorkshopSession* session);
};

} // namespace Torvella::AllodolaSim

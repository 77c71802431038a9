#pragma once

#include <source_location>
#include <string>

#include "finish.h"

namespace Torvella::Models {

/// A part that the build makes into a .glb. Define one beside the code that shapes it; the file it stands in names its
/// group, which is made again when that file changes:
///
///     static const Part Pin("M1_Spinotto", {PbrKind::SteelPolished}, [] { return Lathe(…); });
struct Part {
	using Shape = Solid (*)();
	Part(std::string name, FinishOptions finish, Shape shape,
		 std::source_location where = std::source_location::current());

	std::string name;
	FinishOptions finish;
	Shape shape;
	std::string group; // the source file's name without its ending

	static const std::vector<const Part*>& All();
};

} // namespace Torvella::Models

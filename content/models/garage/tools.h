#pragma once

#include "painting.h"

/// Hand tools. Each is drawn as it hangs, seen from its front, with its hook at the origin.
namespace Torvella::Models {

struct Tool {
	struct Piece {
		Surface surface;
		Skin skin;
		Colour tint;
		Brush brush;
	};
	std::vector<Piece> pieces;
	Outline shape; // what it hides of the wall, for those that are ever taken from it

	/// On the wall, on a bench: `place` is `Hung` or `Laid` to somewhere.
	void AddTo(Item& item, const std::function<Skin(Skin)>& place) const;
};

Tool Spanner(float size); // a ring above, a mouth below; across flats, mm
Tool TeeSpanner(float size);
Tool Screwdriver(float length, Colour handle); // without its handle
Tool Hammer(float weight);                     // kg
Tool Mallet();
Tool Pliers(float length, Colour handles);
Tool Hacksaw();
Tool File(float length);
Tool Loops(float diameter, int count, double thick, Colour colour); // a cable or a belt
Tool Gasket(float bore, Colour colour);

/// The perforated panel behind the bench with all that hangs on it.
void AddToolWall();

} // namespace Torvella::Models

#pragma once

#include "scooter.h"

/// What the road and the rider leave on the paint. Dust and primer are paler than the paint, and the colours of points
/// can only darken: so it is a see-through film in nodes of its own, which stays when the game paints the panel anew.
namespace Torvella::Models {

/// One spot of the film, made up of layers.
struct Deposit {
	glm::dvec3 light{0}; // what it gives back, times its cover
	double cover = 0;
	Deposit& Add(Engine::Colour colour, double share); // on top of what is there
};

/// A piece of film, drawn flat in mm. Both sides of the scooter may share one.
struct Film {
	const char* panel; // without "ALD_"
	Point2 from, to;   // its corners
	double pixelMm;
	std::function<Point2(Point3)> flattened;
	std::function<bool(Point3, Engine::Vec3 normal)> reaches; // of all the places that lie flat on the same spot
	std::function<Deposit(Point2)> drawn;
};
const std::vector<Film>& Films();

} // namespace Torvella::Models

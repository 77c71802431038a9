#pragma once

#include "field.h"

/// What the coastal road is covered with. Most textures repeat; each says what one repeat measures.
namespace Torvella::Models::Coast {

using Engine::Colour;
using Engine::Random;

struct Look {
	Picture colour;
	Field heightMm;
};

// The ground
Look Asphalt();      // 3.5 m, years old and bleached
Look Limestone();    // 6.3 m, the cliffs; its v points up
Look Scrub();        // 5 m, seen from above
Picture Pebbles();   // 3.5 m
Picture WornPaint(); // 0.12 m across a line, 2.2 m along it; gone where it is transparent
Look ManholeCover(); // 0.72 m, a disc

// What was built
Look StoneWall();      // 3 m
Look Plaster();        // 3 m, nearly white: houses tint it
Look RoofTiles();      // 1.44 m along the eaves, 1.6 m up the slope
Picture Majolica();    // a third of the way round a dome
Picture RockfallNet(); // 2.5 m
Picture Facade();      // shutters, a door, railings and more, each in a cell of its own

// Leaves: four sprays each, the stems below
Picture MaquisSprays();
Picture PineSprays();
Picture CypressSprays();
Picture OliveSprays();
Picture BougainvilleaSprays();
Picture LemonCanopy(); // 2 m of leaves and fruit, without gaps

// What is read
Picture RoadSigns();
Picture Speedometer();

} // namespace Torvella::Models::Coast

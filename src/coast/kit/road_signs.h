#pragma once

#include "coast/kit/coast_kit.h"

/// Flat panels, all cut from one texture: road signs, distance boards, banners.
namespace Torvella::AllodolaSim::RoadSigns {

/// A picture's place in the texture, pixels from its upper left corner: x, y, width, height. What is unknown gives the
/// grey back of a sign.
Engine::Vec4 Cell(std::string_view name);
Engine::MaterialPtr SignMaterial();

struct Panel {
	std::string_view cell;
	Vec3 center{0}, facing; // where its picture looks; always upright
	float w = 1, h = 1;     // m
	bool mirror = false;    // the picture, left to right
	float groundY = 0;      // m, where the poles stand
	int poles = 1;
};
void Add(MeshBuilder& b, int subSign, int subPole, const Panel& panel);

} // namespace Torvella::AllodolaSim::RoadSigns

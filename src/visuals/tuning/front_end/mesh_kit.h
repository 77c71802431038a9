#pragma once

#include <array>

#include "engine/render/renderer.h"

/// Turned, milled and bent parts in millimetres: x across the scooter, y up, z forward. Every operation makes one
/// object with one mesh.
namespace Torvella::AllodolaSim::AllodolaFrontEnd {

/// A flat outline, read as (y, z), that stands square to x.
using Outline = std::vector<Engine::Vec2>;
void Circle(Outline& outline, Engine::Vec2 centre, float radius, int points); // appended
Outline Hull(Outline points);                                                 // convex, anticlockwise

class Shape;

struct Ctx {
	Engine::Node& frame;  // in its space the millimetres count
	Engine::Node& parent; // gets the parts
	Engine::Vec3 c;       // where they begin, m in the frame's space
	bool mirror = false;  // to the other side of the scooter

	/// Places along the axis, each with a radius. A radius of 0 closes an end; a repeated place makes a flat ring.
	using Profile = std::vector<Engine::Vec2>;
	static Profile Cylinder(float radius, float length) { return {{0, 0}, {0, radius}, {length, radius}, {length, 0}}; }
	void Lathe(const std::string& name, Engine::Vec3 start, Engine::Vec3 axis, const Profile& profile, int sides,
			   Engine::MaterialPtr material) const;
	/// Sheet metal cut to an outline, from x = -x0 to -x1.
	void Extrude(const std::string& name, const Outline& outline, float x0, float x1,
				 Engine::MaterialPtr material) const;
	/// Only a band inside the outline's edge.
	void Frame(const std::string& name, const Outline& outline, float band, float x0, float x1,
			   Engine::MaterialPtr material) const;
	/// Axes of any length, half the sizes along them.
	void Box(const std::string& name, Engine::Vec3 centre, const std::array<Engine::Vec3, 3>& axes, Engine::Vec3 half,
			 Engine::MaterialPtr material) const;
	/// A block with soft corners from x0 to x1. The higher the exponent, the squarer. `centre`: its x is not used.
	void SuperPrism(const std::string& name, Engine::Vec3 centre, Engine::Vec3 tangential, Engine::Vec3 radial,
					Engine::Vec2 half, float x0, float x1, float exponent, Engine::MaterialPtr material) const;
	void Knurl(const std::string& name, Engine::Vec3 start, Engine::Vec3 axis, float outer, float inner, float length,
			   int ribs, Engine::MaterialPtr material) const;
	struct Hole {
		Engine::Vec2 centre; // (y, z)
		float radius;
	};
	/// A brake disc round the x axis, from x = -x0 to -x1, with a wavy rim.
	void HoledDisc(const std::string& name, float x0, float x1, float inner, float outer, int lobes, float lobeDepth,
				   const std::vector<Hole>& holes, Engine::MaterialPtr material) const;
	void Helix(const std::string& name, Engine::Vec3 from, Engine::Vec3 to, float radius, float wire, float turns,
			   Engine::MaterialPtr material) const;
	/// A hose in a smooth curve through the points.
	void Sweep(const std::string& name, const std::vector<Engine::Vec3>& points, float radius, int sides,
			   Engine::MaterialPtr material) const;
	/// The same from corner to corner.
	void Tube(const std::string& name, const std::vector<Engine::Vec3>& path, float radius, int sides,
			  Engine::MaterialPtr material) const;

private:
	void Add(const std::string& name, const Shape& shape, Engine::MaterialPtr material) const;
};

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd

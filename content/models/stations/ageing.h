#pragma once

#include "stations.h"

/// Years of work, painted into textures of a fitting's own. Its shape says where: edges lose their paint, corners and
/// feet gather dirt, tops gather dust. What the shape can't tell is added as a `Trace`.
namespace Torvella::Models::Stations {

struct Line3 {
	Vec3 from, to;
	float Distance(Vec3 point) const;
};

/// What has happened around a line.
struct Trace {
	enum Kind { Hands, Knocks, Oil, Rust, Spatter, Filings, Kinds };
	Kind kind;
	Line3 line;
	float reachMm, strength; // strength 0..1
};
void AddTrace(const Item& item, Trace::Kind kind, Point3 from, Point3 to, float reachMm, float strength = 1);

struct Spot;
struct Look;

struct Ageing {
	std::string_view host;
	float texelMm;
	float floorY;                // mm: dirt rises from here
	float wear;                  // 1 = a machine in daily use
	float closeAbove = INFINITY; // mm: what reaches higher is seen from a hand's breadth, and painted finer
	void (*finish)(Look&, const Spot&) = nullptr; // what only this fitting has been through
};
/// Gives all that is solid on a fitting one material, which is to stand at this place in the model's list. Its prints
/// go into the texture, and its hidden triangles away.
Engine::MaterialPtr Age(Item& item, const Ageing& ageing, bool turns, int material);

/// All that is known of one place on a fitting.
struct Spot {
	Surface surface;
	Colour colour;
	Vec3 point, normal; // mm; y from the floor
	Vec2 flat;          // mm, along and across its face
	float edgeMm;       // to the nearest edge that sticks out
	float open;         // 0..1, 0 = deep in a corner
	float below;        // 0..1, 1 = just under something from which dirt runs down
	float printed;      // 0..1
	float wear;
	std::array<float, Trace::Kinds> traces; // 0..1
};
struct Look {
	Colour colour;
	float metal = 0, gloss = 0, heightMm = 0;
	void Cover(const Look& other, float share);
};
Look LookOf(const Spot& spot);

} // namespace Torvella::Models::Stations

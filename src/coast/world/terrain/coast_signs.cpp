/*
 * Puts up the road's signs, gantries and chevrons. The public methods of SignWriter choose places
 * from the layout's zones and the track's curvature; the private ones turn an arc length into a
 * panel facing back along the road and add it to the caller's mesh. The public methods share no
 * progress, so none depends on another having run.
 */
#include "coast/kit/road_signs.h"
#include "coast/world/scenery.h"

namespace Torvella::AllodolaSim {

using Engine::Up;

namespace {

constexpr float ParapetM = 0.92f; // a sign on the sea's side stands on the parapet

/// A sign's shape: width, height, and how high its middle is above its foot, m.
struct Format {
	float w, h, up;
};
constexpr Format PlaceName{1.5f, 0.75f, 1.9f}, RoadNumber{0.9f, 0.45f, 1.6f}, Limit{0.6f, 0.6f, 2}, Bend{0.9f, 0.8f, 2},
	Tunnel{0.8f, 0.8f, 2}, Bridge{2.4f, 0.6f, 2};

class SignWriter {
public:
	// Keeps references, so the layout, its track and the builder must outlive the writer.
	SignWriter(const CoastLayout& layout, MeshBuilder& mb) : layout(layout), track(*layout.track), mb(mb) {}

	void Gantries() {
		Gantry("partenza", 6);
		Gantry("arrivo", layout.finishM);
	}

	void Places() {
		Sign("fine_0", 335, PlaceName);
		Sign("ss163", 400, RoadNumber);
		const CoastLayout::Zone* amalfi = nullptr;
		for (const CoastLayout::Zone& zone : layout.zones) {
			if (zone.kind == ZoneKind::Amalfi) amalfi = &zone;
			if (zone.kind != ZoneKind::Village || zone.name == "Positano") continue;
			// Every village other than Praiano and Positano gets number 2, so another one would
			// need its own case here.
			const std::string number = zone.name == "Praiano" ? "1" : "2";
			Sign("loc_" + number, zone.from, PlaceName);
			Sign("lim50", zone.from + 12, Limit);
			Sign("fine_" + number, zone.to, PlaceName);
			Sign("ss163", zone.to + 60, RoadNumber);
		}
		if (!amalfi) return;
		Sign("loc_3", amalfi->from, PlaceName);
		Sign("lim50", amalfi->from + 12, Limit);
	}

	void Hairpins() {
		for (const CoastLayout::Zone& zone : layout.zones) {
			if (zone.kind != ZoneKind::Hairpin) continue;
			// Taken from the middle of the zone, since the curvature at its ends may not show the
			// turn yet.
			const int turn = track.CurvatureAt((zone.from + zone.to) / 2) >= 0 ? 1 : -1;
			// The first of a pair of hairpins announces both and brings the speed limit; the
			// others get a single warning, nearer by.
			if (zone.name.ends_with("_1")) {
				Sign("doppia", zone.from - 150, Bend, turn < 0);
				Sign("lim30", zone.from - 95, Limit);
			} else {
				Sign("curva", zone.from - 70, Bend, turn < 0);
			}
			// A zone from 500 to 540 m gets nine, from 496 to 544.
			for (float s = zone.from - 4; s <= zone.to + 4; s += 6) Chevron(s, turn);
		}
	}

	/// Before sharp bends, unless something else already slows the rider.
	void Bends() {
		constexpr float AheadM = 60, ApartM = 300;
		const auto sharp = [&](float s) { return track.RadiusAt(s) > 0 && track.RadiusAt(s) <= 40; };
		const auto nearHairpin = [&](float s) {
			return std::ranges::any_of(layout.zones, [&](const CoastLayout::Zone& zone) {
				return zone.kind == ZoneKind::Hairpin && s > zone.from - 220 && s < zone.to + 40;
			});
		};
		float last = -INFINITY;
		for (float s = 120; s < layout.finishM - 60; ++s) {
			// Only the metre where a bend becomes sharp counts. After a sign for a bend at 1000 m,
			// the next bend to get one starts beyond 1300 m.
			if (!sharp(s) || sharp(s - 1) || s - last <= ApartM) continue;
			const float sign = s - AheadM;
			if (layout.In(ZoneKind::Tunnel, s) || layout.In(ZoneKind::Tunnel, sign) ||
				layout.In(ZoneKind::Bridge, sign) || layout.In(ZoneKind::Amalfi, s) ||
				layout.In(ZoneKind::Village, sign) || nearHairpin(s))
				continue;
			Sign("curva", sign, Bend, track.CurvatureAt(s + 2) < 0);
			// Set only once a sign stands, so that skipped bends don't hold back later ones.
			last = s;
		}
	}

	void TunnelsAndBridge() {
		for (const CoastLayout::Zone& zone : layout.zones) {
			if (zone.kind == ZoneKind::Bridge) Sign("furore", zone.from - 200, Bridge);
			if (zone.kind != ZoneKind::Tunnel) continue;
			const auto named = [&](std::string_view part) { return zone.name.find(part) != std::string::npos; };
			Sign(named("140") ? "gall140" : "gall110", zone.from - 150, Tunnel);
			// The first even metre from the tunnel's start: 1201 becomes 1202.
			if (named("Capo di Praiano")) Portal("galleria_nome", std::ceil(zone.from / 2) * 2);
		}
	}

private:
	Vec3 Ahead(float s) const {
		const Vec3 forward = track.Forward(s);
		// Levelled, so that panels stand upright on a slope.
		return Engine::Normalise({forward.x, 0, forward.z});
	}

	void Add(const RoadSigns::Panel& panel) { RoadSigns::Add(mb, 0, 1, panel); }

	/// On one pole at the right-hand side, for who comes along.
	void Sign(std::string_view cell, float s, Format format, bool mirror = false) {
		Vec3 foot = track.Position(s, 5.4000006f);
		// Raises foot and panel together, which keeps the sign's height above whatever it stands
		// on.
		if (layout.SeaAt(s) == 1 && !layout.In(ZoneKind::Tunnel, s)) foot.y += ParapetM;
		Add({cell, foot + Up * format.up, -Ahead(s), format.w, format.h, mirror, foot.y});
	}

	/// On the outside of a bend; `turn`: +1 = to the right.
	void Chevron(float s, int turn) {
		// A right turn gives a negative offset, to the left. The parapet counts when the sea is on
		// that outer side.
		Vec3 foot = track.Position(s, -5.45f * float(turn));
		if (layout.SeaAt(s) == -turn) foot.y += ParapetM;
		// Faces the road's direction 12 m earlier, towards a rider still on the way into the bend.
		Add({"chevron", foot + Up * 1.1f, -Ahead(s - 12), 0.6f, 0.6f, turn < 0, foot.y});
	}

	/// Over a tunnel's mouth.
	void Portal(std::string_view cell, float s) {
		// 5 cm in front of the mouth, so that the panel doesn't lie in its plane.
		Add({cell, track.Position(s) + Up * 7.6f - Ahead(s) * 0.05f, -Ahead(s), 5.2f, 1.3f, false, 0, 0});
	}

	/// Across the road.
	void Gantry(std::string_view cell, float s) {
		const Vec3 road = track.Position(s), aside = layout.Right(s) * 4.9500003f;
		for (const Vec3 foot : {road - aside, road + aside})
			mb.Cylinder(1, foot, foot + Up * 5.9f, 0.09f, 0.08f, 10, true);
		mb.Cylinder(1, road - aside + Up * 5.75f, road + aside + Up * 5.75f, 0.07f, 0.07f, 8);
		// The panel spans 4.175 to 5.825 m above the road, which is the height left to pass under.
		Add({cell, road + Up * 5.f, -Ahead(s), 6.6f, 1.65f, false, 0, 0});
	}

	const CoastLayout& layout;
	const TrackPath& track;
	MeshBuilder& mb;
};

} // namespace

void CoastTerrain::Signs(const CoastShape& shape, MeshBuilder& signs) {
	SignWriter writer(shape.Layout(), signs);
	writer.Gantries();
	writer.Places();
	writer.Hairpins();
	writer.Bends();
	writer.TunnelsAndBridge();
}

} // namespace Torvella::AllodolaSim

#pragma once

#include <optional>

#include "coast/track/track_path.h"

namespace Torvella::AllodolaSim {

/// The kinds of `CoastLayout::Zone`.
namespace ZoneKind {
inline constexpr std::string_view Village = "Paese", Amalfi = "Amalfi", Lemons = "Limoni", Tunnel = "Galleria",
								  Bridge = "Ponte", Hairpin = "Tornante", Parapet = "Parapetto";
}

/// The coastal road without its scenery: 16.6 km of centre line with heights, the side of the sea, villages and
/// tunnels.
class CoastLayout {
public:
	static constexpr float HalfRoad = 4.25f, Shoulder = 0.8f, Edge = 5.05f; // of asphalt, then to the outer edge, m
	static constexpr float Grow = 1.5000002f;
	static constexpr float SideStep = 2; // m between sections
	static constexpr float NoOther = 10000;

	struct Zone {
		std::string kind, name; // `ZoneKind`; "Galleria Capo di Praiano (140 m)"
		float from = 0, to = 0; // m of arc length, both within
	};

	static std::shared_ptr<CoastLayout> Build();

	bool In(std::string_view kind, float s) const;
	std::optional<Zone> ZoneAt(std::string_view kind, float s) const; // the first one
	float Elev(float s) const;
	int SeaAt(float s) const;  // +1 = to the right of travel, -1 = to the left
	Vec3 Right(float s) const; // horizontal unit vector
	/// Horizontal distance to the next stretch of road on that side (+1 right, -1 left); `NoOther` = there is none.
	float Space(float s, int sideSign, float& otherElev, bool& otherSea) const;
	int Sections() const { return int(sideSpace.size()); }
	static int64_t Key(int x, int z);

	TrackPtr track;
	Vec3 origin{0};
	float finishM = 0, length = 0;
	std::vector<float> elev; // one a metre
	std::vector<int8_t> sea; // one a metre
	std::vector<Zone> zones;
	using Sides = std::array<float, 2>; // right, left
	std::vector<Sides> sideSpace, sideOtherElev;
	std::vector<std::array<bool, 2>> sideOtherSea; // this road lies on that other stretch's sea side
};
using CoastLayoutPtr = std::shared_ptr<CoastLayout>;

} // namespace Torvella::AllodolaSim

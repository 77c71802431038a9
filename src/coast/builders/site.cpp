#include "coast/builders/site.h"

namespace Torvella::AllodolaSim {

Site::Site(const CoastLayout& layout, float s) : place(layout.track->Position(s)) {
	const Vec3 forward = layout.track->Forward(s);
	ahead = Engine::Normalise(Vec3(forward.x, 0, forward.z));
	sea = layout.Right(s) * float(layout.SeaAt(s));
}

RoadSection SecAt(const CoastShape& shape, float s, int which) {
	constexpr float Around = 40; // m, for the reaches to come out as in the road's own sections
	const std::vector<RoadSection> sections = shape.Sections(s - Around, s + Around, 2);
	const size_t middle = sections.size() / 2;
	RoadSection c = sections[middle];
	const RoadSection& beside = sections[which < 0 ? middle - 1 : middle + 1];
	c.mode = beside.mode;
	c.white = beside.white;
	c.guard = beside.guard;
	return c;
}

} // namespace Torvella::AllodolaSim

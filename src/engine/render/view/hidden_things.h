#pragma once

#include <map>

#include "engine/render/card/gl_context.h"
#include "engine/render/view/render_world.h"

namespace Torvella::Engine {

/// For a machine that can't afford to draw what nobody sees: the card tells of each solid thing whether any of it
/// showed, and what was wholly hidden is left out of most frames. It is back within four frames of coming into sight.
class HiddenThings {
public:
	/// Of a pass before it is drawn: takes calls out, and has the others ask.
	void LeaveOut(Pass& pass, std::span<const Instance> instances);

private:
	struct Placed { // as it stands now, relative to the camera
		Placed(const Instance& instance, const DrawCall& call);
		glm::mat3 turn; // and size
		Vec3 place;
		float distance; // of its middle, m
	};
	struct Thing {
		GLuint question = 0;
		bool waits = false;  // for the answer
		bool hidden = false; // says the last answer
		Vec3 eye{0};         // where the camera stood when it was asked, as seen from the thing
		Vec3 forward{0};     // of that camera
		int shown = 0;       // in the last view

		void Ask(const Pass& pass, const Placed& at);
		void Hear();
		bool IsHiddenFrom(const Pass& pass, const Placed& at) const;
	};
	void BeginView();

	std::map<std::pair<uint64_t, uint32_t>, Thing> things; // by mesh and submesh
	uint64_t view = 0;                                     // counts them
	int scene = 0;
	uint32_t generation = 0; // of the context
};

} // namespace Torvella::Engine

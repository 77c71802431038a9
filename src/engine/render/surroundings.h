#pragma once

#include <array>

#include "engine/render/gl_context.h"
#include "engine/render/look.h"

namespace Torvella::Engine {

/// The sky as it is drawn, and as metal mirrors it: a cube whose levels are blurrier and blurrier.
class Surroundings {
public:
	static constexpr int Unit = 13; // texture unit, see lighting.glsl
	/// `rays`: towards the picture's middle, and from there to its right and upper edge.
	using Rays = std::array<Vec4, 3>;

	/// Fills what is bound with the sky; the uniform block of the view is set.
	void DrawSky(const Rays& rays);
	/// Makes the cube anew when the sky or the ambient colours have changed; the uniform block of the view is set.
	void Update();
	void Bind();

private:
	struct Source { // what the cube was made of
		Vec3 sky, side, ground;
		uint64_t material;
		uint32_t version;
	};
	void Make();
	void DrawFaces(GLuint texture, int level);

	GLuint sharp = 0, blurred = 0, framebuffer = 0;
	uint32_t generation = 0;
	Source made{};
};

} // namespace Torvella::Engine

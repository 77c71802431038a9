#pragma once

#include <array>
#include <functional>

#include "engine/render/card/picture_buffer.h"
#include "engine/render/reflection_probe.h"
#include "engine/render/view/look.h"
#include "engine/render/view/sight.h"
#include "engine/render/view/view_block.h"

namespace Torvella::Engine {

/// All that is mirrored: cubes whose levels are blurrier and blurrier, as rougher surfaces show them. The first one is
/// the sky, or a room in the ambient colours; the others are what probes have seen.
class Reflections {
public:
	static constexpr int Unit = 13; // texture unit, see lighting.glsl
	static Reflections& Get();

	std::vector<ReflectionProbe*> probes; // the running ones

	/// `rays`: towards the picture's middle, and from there to its right and upper edge.
	using Rays = std::array<Vec4, 3>;
	/// Fills what is bound with the sky; the uniform block of the view is set.
	void DrawSky(const Rays& rays);
	static uint32_t SkyFeatures(); // the `Look::Feature`s of the sky's program

	/// Makes the first cube anew when the sky or the ambient colours have changed; the uniform block of the view is
	/// set.
	void UpdateSurroundings();
	/// Takes the pictures that probes wait for.
	void UpdateProbes(const std::function<void(const Sight&, PictureBuffer&)>& draw);

	/// Which cube a thing mirrors.
	uint32_t For(const Box& bounds) const;
	bool AnyProbe() const; // running, if not ready; else all mirror the first cube
	void Write(Vec3 eye, ViewBlock& block) const;
	void Bind();

private:
	struct Source { // what the first cube was made of
		Vec3 sky, side, ground;
		uint64_t material;
		uint32_t version, features;
	};
	void Prepare();
	void DrawSides(GLuint texture, int layer, int level);
	void FillLevels(int layer);
	bool Draw(ReflectionProbe& probe, const std::function<void(const Sight&, PictureBuffer&)>& draw);

	GLuint cubes = 0;               // all of them, blurrier from level to level
	GLuint sharp = 0, captured = 0; // what a cube is made from: of the surroundings, of the probe under way
	GLuint framebuffer = 0;
	uint32_t generation = 0, checked = 0;
	int size = 0, count = 0; // pixels a side; cubes
	int side = 0;            // next one of the probe under way
	ReflectionProbe* underWay = nullptr;
	Source made{};
};

} // namespace Torvella::Engine

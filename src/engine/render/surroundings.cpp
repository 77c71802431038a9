/*
 * Paints the sky, and keeps two cube textures of it: a sharp one, and one whose levels grow
 * rougher for reflections. `Update` compares the present sky and ambient colours with `made`, what
 * the cube was last drawn from, and returns early when nothing noticeable changed. Otherwise it
 * draws the sharp cube first, since the rougher levels are computed from it. The same three ray
 * vectors at uniform 0 serve the picture and the cube sides, so one sky program does both.
 */
#include "engine/render/surroundings.h"

#include "engine/render/call_drawer.h"
#include "engine/render/environment.h"
#include "engine/render/light_colour.h"
#include "engine/render/shader_program.h"

namespace Torvella::Engine {

static constexpr int Size = 128;   // pixels, one face
static constexpr int LastBlur = 5; // level of a wholly rough surface, see lighting.glsl

/// The program of the sky's material, in use; 0 when there is none or it is no sky.
static GLuint UseMaterial() {
	const MaterialPtr& material = Environment::Current().sky;
	if (!material) return 0;
	const Look& look = Material::Values::ResolvedOf(*material).look;
	if (look.program->kind != Shader::Program::Kind::Sky) return 0;
	const auto& variant = look.program->Get(0);
	if (!variant.program) return 0;
	glUseProgram(variant.program);
	if (look.parameters) SetParameters(look, variant);
	return variant.program;
}

void Surroundings::DrawSky(const Rays& rays) {
	static GlProgram gradient("sky");
	// The gradient is tried only when the material gives no program; if neither can be used, what
	// is bound stays as it was.
	if (!UseMaterial() && !gradient.Use()) return;
	glUniform4fv(0, 3, &rays[0].x);
	DrawWholePicture();
}

static GLuint MakeCube(int levels) {
	GLuint texture;
	glGenTextures(1, &texture);
	glBindTexture(GL_TEXTURE_CUBE_MAP, texture);
	glTexStorage2D(GL_TEXTURE_CUBE_MAP, levels, GL_RGBA16F, Size, Size);
	glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
	glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
	return texture;
}

void Surroundings::Make() {
	// A new generation means a new context, where the old names mean nothing; they are
	// overwritten, not deleted.
	if (generation == Gl::Generation()) return;
	generation = Gl::Generation();
	made = {};
	// Eight levels go down to a single pixel: 128, 64, 32, 16, 8, 4, 2, 1.
	sharp = MakeCube(8);
	blurred = MakeCube(LastBlur + 1);
	glGenFramebuffers(1, &framebuffer);
	if (!Gl::Can().es) glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
}

/// Draws with the program in use into all six sides of a level.
void Surroundings::DrawFaces(GLuint texture, int level) {
	// As the card reads a cube: the middle of each side, and the ways to its right and upper edge.
	static constexpr Rays Sides[6] = {{Vec4(1, 0, 0, 0), Vec4(0, 0, -1, 0), Vec4(0, -1, 0, 0)},
									  {Vec4(-1, 0, 0, 0), Vec4(0, 0, 1, 0), Vec4(0, -1, 0, 0)},
									  {Vec4(0, 1, 0, 0), Vec4(1, 0, 0, 0), Vec4(0, 0, 1, 0)},
									  {Vec4(0, -1, 0, 0), Vec4(1, 0, 0, 0), Vec4(0, 0, -1, 0)},
									  {Vec4(0, 0, 1, 0), Vec4(1, 0, 0, 0), Vec4(0, -1, 0, 0)},
									  {Vec4(0, 0, -1, 0), Vec4(-1, 0, 0, 0), Vec4(0, -1, 0, 0)}};
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	glViewport(0, 0, Size >> level, Size >> level);
	for (GLuint side = 0; side < 6; ++side) {
		glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_CUBE_MAP_POSITIVE_X + side, texture,
							   level);
		glUniform4fv(0, 3, &Sides[side][0].x);
		DrawWholePicture();
	}
}

/// Do they differ by more than the eye sees in a reflection?
static bool Differs(Vec3 a, Vec3 b) {
	// The bound is relative: 0.50 against 0.505 stays within 0.0101, 0.50 against 0.52 exceeds
	// 0.0104. As `Update` compares with the last drawn state, slow drifts add up until they count.
	for (int i = 0; i < 3; ++i)
		if (std::abs(a[i] - b[i]) > 0.02f * std::max(a[i], b[i])) return true;
	return false;
}

void Surroundings::Update() {
	Make();
	const Environment& air = Environment::Current();
	const auto light = [&](const Colour& colour) {
		return air.reflectionColour ? Vec3(ToLight(*air.reflectionColour))
									: Vec3(ToLight(colour)) * air.ambientIntensity;
	};
	const Source now{light(air.ambientSky), light(air.ambientEquator), light(air.ambientGround),
					 air.sky ? air.sky->id : 0, air.sky ? air.sky->Get().version : 0};
	if (made.version == now.version && made.material == now.material && !Differs(made.sky, now.sky) &&
		!Differs(made.side, now.side) && !Differs(made.ground, now.ground))
		return;
	made = now;

	static GlProgram room("sky", "#define ROOM\n"), blur("blur");
	glDisable(GL_DEPTH_TEST);
	glDisable(GL_BLEND);
	const bool hasSky = UseMaterial() != 0;
	if (!hasSky && !room.Use()) return;
	const Vec4 colours[] = {Vec4(now.sky, 0), Vec4(now.side, 0), Vec4(now.ground, 0)};
	if (!hasSky) glUniform4fv(3, 3, &colours[0].x);
	DrawFaces(sharp, 0);
	// Level 0 stays unblurred, a plain second drawing of the sky.
	DrawFaces(blurred, 0);
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(GL_TEXTURE_CUBE_MAP, sharp);
	glGenerateMipmap(GL_TEXTURE_CUBE_MAP);
	if (!blur.Use()) return;
	for (int level = 1; level <= LastBlur; ++level) {
		// Roughness runs evenly from 1/5 = 0.2 at level 1 to 1 at level 5, whose sides are 128 >>
		// 5 = 4 pixels.
		glUniform1f(3, float(level) / LastBlur);
		DrawFaces(blurred, level);
	}
}

void Surroundings::Bind() {
	glActiveTexture(GL_TEXTURE0 + Unit);
	glBindTexture(GL_TEXTURE_CUBE_MAP, blurred);
}

} // namespace Torvella::Engine

/*
 * Keeps one array of cubes for reflections: layer 0 shows the sky or the ambient colours, the
 * layers above it what probes have seen. UpdateSurroundings refills layer 0 when its sources have
 * changed; UpdateProbes takes waiting probes one after another, spread over frames if they ask for
 * it. Both draw a sharp cube first, from which FillLevels makes the blurred levels. Both begin
 * with Prepare, since it may make the textures anew and then has everything filled again. For and
 * Write use the same layer numbers, so a thing's cube and its entry in the view block match.
 */
#include "engine/render/view/reflections.h"

#include "engine/render/card/scratch_picture.h"
#include "engine/render/card/shader_program.h"
#include "engine/render/environment.h"
#include "engine/render/light_colour.h"
#include "engine/render/view/call_drawer.h"
#include "engine/render/view/picture_finish.h"

namespace Torvella::Engine {

static constexpr int LastBlur = 5; // level of a wholly rough surface, see lighting.glsl

/// As the card reads a cube: the middle of each side, and the ways to its right and upper edge.
static constexpr Vec3 Sides[6][3] = {{{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
									 {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
									 {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}}};

Reflections& Reflections::Get() {
	static Reflections reflections;
	return reflections;
}

// The sky

/// Of the scene's sky; null when it has none.
static const Look* SkyLook() {
	const MaterialPtr& material = Environment::Current().sky;
	const Look* look = material ? &Material::Values::ResolvedOf(*material).look : nullptr;
	return look && look->program->kind == Shader::Program::Kind::Sky ? look : nullptr;
}

uint32_t Reflections::SkyFeatures() { return Quality::Current().hdr ? 0 : uint32_t(Look::Plain); }

/// Takes the sky's program into use; false when there is none.
static bool UseSky() {
	const Look* look = SkyLook();
	if (!look) return false;
	const auto& variant = look->program->Get(Reflections::SkyFeatures());
	if (!variant.program) return false;
	glUseProgram(variant.program);
	if (look->parameters) SetParameters(*look, variant);
	return true;
}

void Reflections::DrawSky(const Rays& rays) {
	static GlProgram gradient("sky");
	if (!UseSky() && !gradient.Use()) return;
	glUniform4fv(0, 3, &rays[0].x);
	DrawWholePicture();
}

// On the card

static GLuint MakeCubes(GLenum kind, int levels, int size, int count) {
	GLuint texture;
	glGenTextures(1, &texture);
	glBindTexture(kind, texture);
	if (kind == GL_TEXTURE_CUBE_MAP)
		glTexStorage2D(kind, levels, GL_RGBA16F, size, size);
	else
		glTexStorage3D(kind, levels, GL_RGBA16F, size, size, 6 * count);
	glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
	glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
	return texture;
}

/// Room for all running probes, of the sharpness that they ask for.
void Reflections::Prepare() {
	int neededSize = 128, neededCount = 1;
	if (Quality::Current().reflectionProbes)
		for (const ReflectionProbe* probe : probes) {
			neededSize = std::max(neededSize, probe->resolution > 128 ? 256 : 128);
			neededCount = std::min(neededCount + 1, ViewBlock::MaxMirrors);
		}
	const bool there = generation == Gl::Generation();
	if (there && size >= neededSize && count >= neededCount) return;
	if (there) {
		for (GLuint* texture : {&cubes, &sharp, &captured}) glDeleteTextures(1, texture);
		glDeleteFramebuffers(1, &framebuffer);
	}
	generation = Gl::Generation();
	size = std::max(there ? size : 0, neededSize);
	// Within a context size and count only grow. The first probe makes room for four cubes, the
	// surroundings and three probes, so that the next two do not bring another new set.
	count = std::max(there ? count : 0, neededCount > 1 ? std::max(neededCount, 4) : 1);
	int levels = 1;
	while (size >> levels) ++levels;
	sharp = MakeCubes(GL_TEXTURE_CUBE_MAP, levels, size, 1);
	captured = MakeCubes(GL_TEXTURE_CUBE_MAP, levels, size, 1);
	cubes = MakeCubes(GL_TEXTURE_CUBE_MAP_ARRAY, LastBlur + 1, size, count);
	glGenFramebuffers(1, &framebuffer);
	if (!Gl::Can().es) glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);

	// The new textures are empty: the first cube must be refilled, a half-taken probe starts
	// again, and probes that had a picture want another. Until then they are not ready, so For
	// does not choose them.
	made = {};
	underWay = nullptr;
	for (ReflectionProbe* probe : probes) {
		probe->wanted |= probe->ready;
		probe->ready = false;
	}
}

/// Draws with the program in use into all six sides of a level; `layer` -1 = of a single cube.
void Reflections::DrawSides(GLuint texture, int layer, int level) {
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	glViewport(0, 0, size >> level, size >> level);
	for (int i = 0; i < 6; ++i) {
		if (layer < 0)
			glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + i),
								   texture, level);
		else
			glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, level, layer * 6 + i);
		if (checked != generation) Gl::CheckFramebuffer("reflections");
		checked = generation;
		const Vec4 rays[3] = {Vec4(Sides[i][0], 0), Vec4(Sides[i][1], 0), Vec4(Sides[i][2], 0)};
		glUniform4fv(0, 3, &rays[0].x);
		DrawWholePicture();
	}
}

/// From the sharp cube that is bound to unit 0.
void Reflections::FillLevels(int layer) {
	static GlProgram blur("blur");
	glActiveTexture(GL_TEXTURE0);
	glGenerateMipmap(GL_TEXTURE_CUBE_MAP);
	if (!blur.Use()) return;
	for (int level = 0; level <= LastBlur; ++level) {
		// Level 2 of a cube of 128 pixels is 32 wide and gets 2 / 5 = 0.4; level 0 gets 0 and the
		// last one 1.
		glUniform1f(3, float(level) / LastBlur);
		DrawSides(cubes, layer, level);
	}
}

// The first cube

/// Do they differ by more than the eye sees in a reflection?
static bool Differs(Vec3 a, Vec3 b) {
	// Relative to the brighter value, so that dark colours count as finely: 1 and 1.01 are alike,
	// 0.1 and 0.11 are not. Two zeros are alike.
	for (int i = 0; i < 3; ++i)
		if (std::abs(a[i] - b[i]) > 0.02f * std::max(a[i], b[i])) return true;
	return false;
}

void Reflections::UpdateSurroundings() {
	Prepare();
	const Environment& air = Environment::Current();
	const auto light = [&](const Colour& colour) {
		if (SkyLook()) return Vec3(0); // then the ambient colours are not seen
		return air.reflectionColour ? Vec3(ToLight(*air.reflectionColour))
									: Vec3(ToLight(colour)) * air.ambientIntensity;
	};
	const Source now{light(air.ambientSky),
					 light(air.ambientEquator),
					 light(air.ambientGround),
					 air.sky ? air.sky->id : 0,
					 air.sky ? air.sky->Get().version : 0,
					 SkyFeatures()};
	if (made.version == now.version && made.features == now.features && made.material == now.material &&
		!Differs(made.sky, now.sky) && !Differs(made.side, now.side) && !Differs(made.ground, now.ground))
		return;
	// Set only when the cube is redrawn, so slow changes add up against the colours last drawn
	// until they pass the threshold.
	made = now;

	static GlProgram room("sky", "#define ROOM\n");
	glDisable(GL_DEPTH_TEST);
	glDisable(GL_BLEND);
	if (!UseSky()) {
		if (!room.Use()) return;
		const Vec4 colours[] = {Vec4(now.sky, 0), Vec4(now.side, 0), Vec4(now.ground, 0)};
		glUniform4fv(3, 3, &colours[0].x);
	}
	DrawSides(sharp, -1, 0);
	BindTo(0, sharp, GL_TEXTURE_CUBE_MAP);
	FillLevels(0);
}

// Probes

void ReflectionProbe::OnEnable() { Reflections::Get().probes.push_back(this); }
void ReflectionProbe::OnDisable() {
	std::erase(Reflections::Get().probes, this);
	// The layer is given up, so another probe may take its cube; a probe that had a picture must
	// therefore want a new one when it runs again.
	wanted |= ready;
	ready = false;
	layer = 0;
}

void Reflections::UpdateProbes(const std::function<void(const Sight&, PictureBuffer&)>& draw) {
	if (probes.empty() || !Quality::Current().reflectionProbes) return;
	Prepare();
	// The probe may have been switched off since the last frame. Forgetting it lets the others go
	// on, and has it start at side 0 if it returns.
	if (std::find(probes.begin(), probes.end(), underWay) == probes.end()) underWay = nullptr;
	for (ReflectionProbe* probe : std::vector(probes)) {
		if (!probe->wanted || (underWay && underWay != probe)) continue;
		if (!probe->layer) { // the first free one
			// Bit 0 belongs to the first cube. With layers 1 and 3 in use `taken` is 1011 in
			// binary, so the search stops at 2. Without a free layer the probe goes on waiting.
			uint32_t taken = 1;
			for (const ReflectionProbe* other : probes) taken |= 1u << other->layer;
			while (taken >> probe->layer & 1) ++probe->layer;
			if (probe->layer >= count) {
				probe->layer = 0;
				continue;
			}
		}
		if (!Draw(*probe, draw)) return; // goes on in the next frame
	}
}

/// False when there are sides left for later frames.
bool Reflections::Draw(ReflectionProbe& probe, const std::function<void(const Sight&, PictureBuffer&)>& draw) {
	if (underWay != &probe) side = 0;
	underWay = &probe;
	PictureBuffer& light = PictureBuffer::For({size, size, std::min(4, Gl::Can().samples), false});
	for (; side < 6; ++side) {
		Sight sight;
		sight.eye = probe.node().Position();
		sight.forward = Sides[side][0], sight.right = Sides[side][1], sight.up = Sides[side][2];
		// In Sides, right × up points against forward, so each side is a mirror image and its
		// triangles turn the other way round.
		sight.mirrored = true;
		sight.nearPlane = std::max(probe.nearPlane, 0.01f);
		const float near = sight.nearPlane, far = sight.farPlane;
		// Depth is 1 at the near plane and 0 at the far one. A near plane of 0 would make it 0
		// everywhere, hence the lower bound.
		sight.lens[2] = Vec4(0, 0, -near / (far - near), 1);
		sight.lens[3] = Vec4(0, 0, far * near / (far - near), 0);
		sight.layers = probe.layers;
		sight.clear = probe.clearColour ? Camera::Clear::Colour : Camera::Clear::Sky;
		sight.clearColour = probe.clearColour.value_or(Colour());
		sight.fog = false;
		sight.Finish();
		draw(sight, light);
		// The sides gather in `captured`, so the probe's cube in `cubes` keeps its old picture
		// until FillLevels replaces it.
		glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
		glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + side),
							   captured, 0);
		CopyLight(light, framebuffer);
		// Returning skips the loop's own step, so `side` is raised here. The sixth side goes
		// straight on to the blur, so a spread probe takes six calls.
		if (probe.spread && side < 5) return ++side, false;
	}
	BindTo(0, captured, GL_TEXTURE_CUBE_MAP);
	FillLevels(probe.layer);
	underWay = nullptr;
	probe.wanted = false;
	probe.ready = true;
	return true;
}

// For those who mirror

uint32_t Reflections::For(const Box& bounds) const {
	const ReflectionProbe* best = nullptr;
	const Vec3 size = bounds.Size(), centre = bounds.Centre();
	const auto room = [](const ReflectionProbe& probe) { return probe.boxSize.x * probe.boxSize.y * probe.boxSize.z; };
	for (const ReflectionProbe* probe : probes) {
		if (!probe->ready || !(probe->intensity > 0)) continue;
		// A wall stands on the border and belongs to its room; a floor does not belong to a small box above it.
		const Vec3 away = glm::abs(centre - probe->node().Position());
		// boxSize is the full width: in a box 10 wide a centre may lie 5.5 from the middle, a
		// little past the border, and the thing itself may be 12 wide.
		if (glm::any(glm::greaterThan(away, probe->boxSize * 0.55f)) ||
			glm::any(glm::greaterThan(size, probe->boxSize * 1.2f)))
			continue;
		// Higher importance wins, then the smaller box, so that a small room within a hall keeps
		// its own; on a full tie the earlier probe stays.
		if (!best || probe->importance > best->importance ||
			(probe->importance == best->importance && room(*probe) < room(*best)))
			best = probe;
	}
	return best ? uint32_t(best->layer) : 0;
}

bool Reflections::AnyProbe() const {
	return Quality::Current().reflectionProbes &&
		   std::any_of(probes.begin(), probes.end(), [](const ReflectionProbe* probe) { return probe->intensity > 0; });
}

void Reflections::Write(Vec3 eye, ViewBlock& block) const {
	constexpr float FarAway = 1e6f;
	block.mirrors[0] = {Vec4(0, 0, 0, Environment::Current().reflectionIntensity), Vec4(-FarAway), Vec4(FarAway)};
	for (const ReflectionProbe* probe : probes) {
		if (!probe->ready) continue;
		// Relative to the eye. A probe that is not projected gets borders as far away as those of
		// the first cube.
		const Vec3 place = probe->node().Position() - eye,
				   half = probe->projected ? probe->boxSize * 0.5f : Vec3(FarAway);
		block.mirrors[probe->layer] = {Vec4(place, probe->intensity), Vec4(place - half, 0), Vec4(place + half, 0)};
	}
}

void Reflections::Bind() { BindTo(Unit, cubes, GL_TEXTURE_CUBE_MAP_ARRAY); }

} // namespace Torvella::Engine

/*
 * Turns the light of a drawn scene into the picture on the screen through a chain of full-picture
 * draws. FinishPicture decides which steps run: distances at half size feed occlusion and focus
 * blur, Resolve brings several samples down to one, MakeGlow and BlurDistance read that result,
 * and Compose joins everything with the colour table before an optional Smooth. Results travel as
 * Scratch: an empty one tells Compose to pick a program without that effect. Steps leave their own
 * framebuffer and viewport bound, so the next draw has to bind its target first.
 */
#include "engine/render/view/picture_finish.h"

#include <functional>
#include <map>

#include "engine/core/clock.h"
#include "engine/render/card/scratch_picture.h"
#include "engine/render/card/shader_program.h"
#include "engine/render/card/texture_card.h"
#include "engine/render/light_colour.h"

namespace Torvella::Engine {

namespace {

using Scratch = std::optional<ScratchPicture>;

void Set(GLint uniform, const Vec4& value) { glUniform4fv(uniform, 1, &value.x); }
void Set(GLint uniform, const Vec3& value) { glUniform3fv(uniform, 1, &value.x); }

/// (x × depth + y) / (z × depth + w) is the distance along the camera's axis.
Vec4 ToDistance(const Mat4& lens) { return {-lens[3][3], lens[3][2], lens[2][3], -lens[2][2]}; }

void MeasureDistances(const FinishOrder& order, Scratch& distances) {
	static GlProgram one("distance"), several("distance", "#define SAMPLES\n");
	const PictureBuffer& light = *order.light;
	distances.emplace((light.kind.width + 1) / 2, (light.kind.height + 1) / 2, GL_R32F);
	distances->DrawInto();
	BindTo(0, light.Depths(), light.TextureKind());
	if (!(light.kind.samples > 1 ? several : one).Use()) return;
	// ToDistance solves depth = (lens[2][2] * z + lens[3][2]) / (lens[2][3] * z + lens[3][3]) for
	// z. A probe's lens with near 1 and far 101 gives (0, 1.01, 1, 0.01): depth 1 becomes 1.01 /
	// 1.01 = 1 and depth 0 becomes 1.01 / 0.01 = 101.
	Set(0, ToDistance(order.lens));
	DrawWholePicture();
}

/// How open each place is, and its distance.
void FindOcclusion(const FinishOrder& order, const ScratchPicture& distances, Scratch& openness) {
	static GlProgram look("occlusion"), even("occlusion", "#define EVEN\n");
	openness.emplace(distances.width, distances.height, GL_RG32F);
	openness->DrawInto();
	BindTo(0, distances.Texture());
	if (!look.Use()) return;
	const Mat4& lens = order.lens;
	// Enough to turn a place on the screen, from -1 to 1, back into x / z and y / z: the first two
	// scale, the last two are the shift of a lens that is off centre. This needs w to be z, hence
	// the test for perspective in FinishPicture.
	glUniform4f(0, 1 / lens[0][0], 1 / lens[1][1], lens[2][0] / lens[0][0], lens[2][1] / lens[1][1]);
	glUniform2f(1, 0.4f / lens[1][1], 0.9f);
	DrawWholePicture();

	// Evened twice: once would leave blocks.
	if (!even.Use()) return;
	// The second pass writes back into `openness`, where the caller looks for the result; a draw
	// must not read the texture that it writes.
	const ScratchPicture between(distances.width, distances.height, GL_RG32F);
	const auto evenOut = [](const ScratchPicture& from, const ScratchPicture& to, int first) {
		to.DrawInto();
		BindTo(0, from.Texture());
		glUniform1i(0, first);
		DrawWholePicture();
	};
	evenOut(*openness, between, -2);
	evenOut(between, *openness, -1);
}

/// One sample a pixel, with dark corners.
void Resolve(const PictureBuffer& light, const Scratch& openness, const Mat4& lens) {
	static GlProgram programs[] = {GlProgram("resolve"), GlProgram("resolve", "#define SAMPLES\n"),
								   GlProgram("resolve", "#define OCCLUSION\n"),
								   GlProgram("resolve", "#define SAMPLES\n#define OCCLUSION\n")};
	const bool several = light.kind.samples > 1;
	BindTo(0, light.Colours(), light.TextureKind());
	// Index 0 is plain, 1 has several samples, 2 has occlusion and 3 has both, so this sum fixes
	// the order of `programs`.
	if (!programs[several + 2 * openness.has_value()].Use()) return;
	if (several) glUniform1i(0, light.kind.samples);
	if (openness) {
		BindTo(1, openness->Texture());
		BindTo(2, light.Depths(), light.TextureKind());
		Set(1, ToDistance(lens));
	}
	DrawWholePicture();
}

/// The glow of what is brighter than the screen, at half the size.
void MakeGlow(const PostEffects& effects, const PictureBuffer::Kind& size, GLuint picture, Scratch& glow) {
	static GlProgram first("bloom", "#define FIRST\n"), down("bloom"), up("bloom", "#define UP\n");
	constexpr int Levels = 6, Smallest = 8; // pixels
	const GLenum format = size.packed ? GL_R11F_G11F_B10F : GL_RGBA16F;
	Scratch levels[Levels];
	int count = 0;
	// The first level is made whatever its size; the others need a shorter side of at least 8.
	// From 640 by 360 come 320 by 180, 160 by 90, 80 by 45, 40 by 22 and 20 by 11; then 10 by 5
	// ends the loop.
	for (int width = size.width / 2, height = size.height / 2;
		 count < Levels && (count == 0 || std::min(width, height) >= Smallest); width /= 2, height /= 2) {
		Scratch& level = levels[count];
		level.emplace(width, height, format);
		level->DrawInto();
		BindTo(0, count == 0 ? picture : levels[count - 1]->Texture());
		if (!(count == 0 ? first : down).Use()) return;
		if (count == 0) glUniform1f(0, std::max(*effects.bloomThreshold, 0.f));
		DrawWholePicture();
		++count;
	}
	if (!up.Use()) return;
	glUniform1f(0, Clamp01(*effects.bloomScatter));
	// Now back up: each round joins the blurrier result so far with the next finer level, at that
	// level's size. Only round 0 fills `glow`, so with a single level it stays empty and Compose
	// runs without it.
	const ScratchPicture* below = &*levels[count - 1];
	Scratch joined[Levels];
	for (int i = count - 2; i >= 0; --i) {
		Scratch& result = i == 0 ? glow : joined[i];
		result.emplace(levels[i]->width, levels[i]->height, format);
		result->DrawInto();
		BindTo(0, below->Texture());
		BindTo(1, levels[i]->Texture());
		DrawWholePicture();
		below = &*result;
	}
}

/// The distance up to which all is sharp, and how fast it gets blurry.
Vec2 FocusOf(const PostEffects& effects) {
	// An end of 10 and a blurry distance of 30 give (10, 0.05), so that (20 - 10) * 0.05 = 0.5 is
	// halfway. The lower bound keeps the division finite when both are equal.
	return {*effects.focusEnd, 1 / std::max(*effects.focusBlurry - *effects.focusEnd, 0.01f)};
}

void BlurDistance(const PostEffects& effects, const PictureBuffer::Kind& size, GLuint picture,
				  const ScratchPicture& distances, Scratch& blurred) {
	static GlProgram program("focus");
	blurred.emplace(distances.width, distances.height, GL_RGBA16F);
	blurred->DrawInto();
	BindTo(0, picture);
	BindTo(1, distances.Texture());
	if (!program.Use()) return;
	// A share of the picture's height. Across, it is scaled by height / width to keep the blur
	// round: a focusRadius of 4 gives 0.02, at 1920 by 1080 that is 0.01125 of the width, 21.6
	// pixels both ways.
	const float radius = 0.005f * std::clamp(*effects.focusRadius, 0.f, 8.f);
	const Vec2 focus = FocusOf(effects);
	glUniform4f(0, focus.x, focus.y, radius * float(size.height) / float(size.width), radius);
	DrawWholePicture();
}

/// What the white of a warmer lamp looks like: red, green and blue for one step of the scale, as powers.
Vec3 WhiteBalance(float temperature, float tint) {
	const Vec3 factor = glm::exp(temperature * Vec3(0.007f, 0, -0.0117f) + tint * Vec3(0.001f, -0.003f, 0.001f));
	// Divided by its own luminance, so that white changes its hue but not its brightness;
	// temperature and tint 0 give 1 in all three.
	return factor / glm::dot(factor, Vec3(0.2126f, 0.7152f, 0.0722f));
}

/// The colours' way to the screen as a table, made anew when the effects change.
GLuint ColourTable(const PostEffects& effects) {
	static GlProgram grade("grade");
	static const TexturePtr table = Texture::CreateTarget("Colours", 32 * 32, 32, {true, 1, false}); // see table.glsl
	static PostEffects made;
	static uint32_t generation = 0;
	if (generation == Gl::Generation() && made == effects) return table->OnCard().Use();
	generation = Gl::Generation();
	made = effects;

	glBindFramebuffer(GL_FRAMEBUFFER, table->OnCard().Framebuffer());
	glViewport(0, 0, table->Width(), table->Height());
	if (!grade.Use()) return table->OnCard().Use();
	const Vec3 factor = std::exp2(*effects.exposure) * WhiteBalance(*effects.temperature, *effects.tint) *
						Vec3(ToLight(*effects.filter));
	// The wheel's fourth value moves all three colours alike. A sum of 1 gives lift 0, gamma 1 and
	// gain 1 below.
	const auto whole = [](const Vec4& wheel) { return Vec3(wheel) + wheel.w; };
	Set(0, Vec4(factor, float(*effects.toneMapping)));
	glUniform2f(1, 1 + *effects.contrast / 100, 1 + *effects.saturation / 100);
	Set(2, 0.5f * (whole(*effects.lift) - 1.f));
	Set(3, glm::max(whole(*effects.gamma), 0.1f));
	Set(4, whole(*effects.gain));
	DrawWholePicture();
	return table->OnCard().Use();
}

/// Everything together; one program for each set of effects.
void Compose(const FinishOrder& order, GLuint picture, const Scratch& glow, const Scratch& blurred,
			 const Scratch& distances, const std::function<void()>& into) {
	static std::map<int, GlProgram> programs;
	static constexpr const char* Words[] = {"GRADED", "GLOW", "FOCUS", "VIGNETTE", "SMOOTHED"};
	const PostEffects* effects = order.effects ? &*order.effects : nullptr;
	const bool vignette = effects && *effects->vignette > 0;
	const bool smoothed = order.smoothing != Camera::Smoothing::Off && order.opaque;
	// Bit i stands for Words[i], so both must keep the same order: effects with glow give 1 | 2 =
	// 3, hence GRADED and GLOW.
	const int key =
		(effects ? 1 : 0) | glow.has_value() << 1 | blurred.has_value() << 2 | vignette << 3 | smoothed << 4;
	const auto make = [&](int one) {
		std::string defines;
		for (int i = 0; i < 5; ++i)
			if (one >> i & 1) defines += std::string("#define ") + Words[i] + "\n";
		programs.emplace(one, GlProgram("finish", defines)).first->second.Use();
	};
	if (!programs.contains(key))
		for (const int one : {key, key ^ 1 << 2}) make(one); // within a scene the focus comes and goes
	const GLuint table = effects ? ColourTable(*effects) : 0;

	// Only after ColourTable, which binds a framebuffer and viewport of its own when it redraws;
	// otherwise the picture would land in the table.
	into();
	BindTo(0, picture);
	if (table) BindTo(1, table);
	if (glow) BindTo(2, glow->Texture());
	if (blurred) BindTo(3, blurred->Texture()), BindTo(4, distances->Texture());
	if (!programs.at(key).Use()) return;
	const float frame = effects && *effects->grain > 0 ? float(Clock::FrameCount() % 64) : 0;
	glUniform4f(0, effects ? *effects->grain : 0, frame * 5.3f, frame * 7.1f, order.opaque);
	if (glow) Set(1, Vec3(ToLight(*effects->bloomTint)) * *effects->bloomIntensity);
	if (blurred) {
		const Vec2 focus = FocusOf(*effects);
		glUniform2f(4, focus.x, focus.y);
	}
	if (vignette) {
		Set(2, Vec4(Vec3(ToLight(*effects->vignetteColour)), *effects->vignette));
		glUniform1f(3, std::max(*effects->vignetteSmoothness, 0.01f));
	}
	DrawWholePicture();
}

void Smooth(const FinishOrder& order, const ScratchPicture& picture) {
	static GlProgram fast("smooth"), fastOpaque("smooth", "#define OPAQUE\n"), fine("smooth", "#define FINE\n"),
		fineOpaque("smooth", "#define FINE\n#define OPAQUE\n");
	BindTo(0, picture.Texture());
	GlProgram& program = order.smoothing == Camera::Smoothing::Fine ? order.opaque ? fineOpaque : fine
						 : order.opaque                             ? fastOpaque
																	: fast;
	if (program.Use()) DrawWholePicture();
}

} // namespace

void FinishPicture(const FinishOrder& order) {
	const PictureBuffer::Kind& size = order.light->kind;
	const PostEffects* effects = order.effects ? &*order.effects : nullptr;
	const bool perspective = order.lens[2][3] == 1;
	const bool occlusion = order.occlusion && perspective;
	const bool blurs = effects && *effects->depthOfField && perspective;

	Scratch distances, openness, resolved, glow, blurred;
	if (occlusion || blurs) MeasureDistances(order, distances);
	if (occlusion) FindOcclusion(order, *distances, openness);
	GLuint picture = order.light->Colours();
	// The later steps read one sample a pixel, so several have to be resolved first; occlusion is
	// applied in the same draw. With neither, the light's own texture is read and no copy is made.
	if (size.samples > 1 || openness) {
		resolved.emplace(size.width, size.height, size.packed ? GL_R11F_G11F_B10F : GL_RGBA16F);
		resolved->DrawInto();
		Resolve(*order.light, openness, order.lens);
		picture = resolved->Texture();
	}
	if (effects && *effects->bloomIntensity > 0) MakeGlow(*effects, size, picture, glow);
	if (blurs) BlurDistance(*effects, size, picture, *distances, blurred);

	const auto intoTarget = [&] {
		glBindFramebuffer(GL_FRAMEBUFFER, order.framebuffer);
		glViewport(0, 0, order.width, order.height);
	};
	if (order.smoothing == Camera::Smoothing::Off) return Compose(order, picture, glow, blurred, distances, intoTarget);
	const ScratchPicture seen(order.width, order.height, GL_RGBA8);
	Compose(order, picture, glow, blurred, distances, [&] { seen.DrawInto(); });
	intoTarget();
	Smooth(order, seen);
}

void CopyLight(PictureBuffer& light, GLuint framebuffer) {
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	glViewport(0, 0, light.kind.width, light.kind.height);
	// Without openness Resolve does not read the lens, so any matrix will do.
	Resolve(light, {}, Mat4(1));
}

} // namespace Torvella::Engine

/*
 * Draws each camera's picture: gathers lights, shadow maps and draw calls, renders them as light
 * into a `PictureBuffer`, and converts or copies that into the camera's target or the shared
 * screen texture. `Screen::Draw` runs the automatic cameras through `DrawCamera` in order and lays
 * the overlays on top; `ShowInWindow` copies the result to the window. `Shared` keeps the buffers
 * and lists that successive pictures reuse. Depth is reversed in the picture, 1 near and 0 far,
 * but runs the ordinary way in shadow maps, so each stage sets its own comparison and clear value.
 */
#include "engine/render/view.h"

#include "engine/core/clock.h"
#include "engine/render/call_drawer.h"
#include "engine/render/environment.h"
#include "engine/render/light_colour.h"
#include "engine/render/overlay_drawer.h"
#include "engine/render/picture_buffer.h"
#include "engine/render/shader_program.h"
#include "engine/render/surroundings.h"
#include "engine/render/view_lights.h"

namespace Torvella::Engine {

namespace {

/// What is used again for every picture.
struct Shared {
	CallDrawer drawer;
	ViewLights lights;
	Pass colours;
	std::vector<Instance> instances;
	GLuint viewBlock = 0;
	uint32_t generation = 0;
	ShadowMaps sunMaps, spotMaps;
	Surroundings surroundings;

	TexturePtr screen; // the finished picture
	Vec2 screenSize{0};
	PictureBuffer* screenBuffer = nullptr; // of the last camera without a target
};
Shared& Get() {
	static Shared shared;
	return shared;
}

void Prepare() {
	Shared& shared = Get();
	if (shared.generation != Gl::Generation()) {
		shared.generation = Gl::Generation();
		glGenBuffers(1, &shared.viewBlock);
		// Clip depth from 0 to 1 lets reversed depth keep its precision; the default range from -1
		// to 1 would spend it in the remapping.
		if (Gl::Can().clipControl)
			Gl::Can().es ? glClipControlEXT(GL_LOWER_LEFT, GL_ZERO_TO_ONE)
						 : glClipControl(GL_LOWER_LEFT, GL_ZERO_TO_ONE);
		if (Gl::Can().es && Gl::Can().srgbControl) glDisable(GL_FRAMEBUFFER_SRGB_EXT);
	}
	// Clearing heeds the scissor and the depth mask, so whatever an earlier picture left set would
	// spoil the next one.
	glDisable(GL_SCISSOR_TEST);
	glEnable(GL_CULL_FACE);
	glDepthMask(true);
}

Sight SightOf(const Camera& camera) {
	const Node& node = camera.node();
	Sight sight{node.Position(),  node.RightAxis(), node.UpAxis(), node.ForwardAxis(), {},
				camera.nearPlane, camera.farPlane,  camera.layers};
	// Holds rotation only, no position: it expects points relative to the eye, which keeps floats
	// fine far from the origin.
	sight.toClip = camera.Projection() * glm::mat4_cast(glm::conjugate(node.Rotation()));
	return sight;
}

/// Near at 1, far at 0: floating point is finest where the distances are long.
Mat4 Reversed(const Camera& camera) {
	Mat4 lens = camera.Projection();
	// Clip depth z becomes w - z, so z = 0 at the near plane gives 1 after division, and z = w at
	// the far plane gives 0.
	for (int column = 0; column < 4; ++column) lens[column][2] = lens[column][3] - lens[column][2];
	if (!camera.projection && !camera.orthographicSize) { // the same without loss
		const double near = camera.nearPlane, far = std::max(camera.farPlane, camera.nearPlane + 0.001f);
		// With near 1 and far 101 these are -0.01 and 1.01: distance 1 gives 1, distance 101 gives
		// 0.
		lens[2][2] = float(-near / (far - near));
		lens[3][2] = float(far * near / (far - near));
	}
	return lens * glm::mat4_cast(glm::conjugate(camera.node().Rotation()));
}

void FillAir(const Camera& camera, ViewBlock& block) {
	const Environment& air = Environment::Current();
	const auto light = [&](const Colour& colour) { return Vec3(ToLight(colour)) * air.ambientIntensity; };
	block.ambientSky = Vec4(light(air.ambientSky), air.reflectionIntensity);
	block.ambientSide = Vec4(light(air.ambientEquator), 0);
	block.ambientGround = Vec4(light(air.ambientGround), 0);
	const float kind = camera.fog ? float(air.fog) : 0;
	block.fogColour = Vec4(Vec3(ToLight(air.fogColour)), kind);
	// The third value is the inverse fog length, for instance 1 / (120 - 20) = 0.01; the lower
	// bound prevents a division by zero when both ends meet.
	block.fogRange = {air.fogDensity, air.fogStart, 1 / std::max(air.fogEnd - air.fogStart, 1e-3f), 0};
}

void DrawShadows(std::vector<ViewLights::ShadowMap>& maps, ShadowMaps& textures, int size, int unit) {
	if (maps.empty()) return;
	textures.Prepare(size, int(maps.size()));
	glEnable(GL_DEPTH_TEST);
	glDepthFunc(GL_LEQUAL);
	glEnable(GL_POLYGON_OFFSET_FILL);
	glPolygonOffset(1.5f, 2);
	glViewport(0, 0, size, size);
	glClearDepthf(1);
	for (const ViewLights::ShadowMap& map : maps) {
		// The key mixes lamp and content, `*` before `^`: lamp 2 with content 5 gives 62 ^ 5 = 59.
		// If the layer holds that content, drawing is skipped.
		const uint64_t content = map.lamp && map.pass.content ? map.lamp * 31 ^ map.pass.content : 0;
		if (textures.Holds(map.layer, content)) continue;
		textures.DrawInto(map.layer);
		glClear(GL_DEPTH_BUFFER_BIT);
		Get().drawer.DrawDepths(map.pass, map.toLamp);
	}
	glDisable(GL_POLYGON_OFFSET_FILL);
	textures.Bind(unit);
}

/// Where the picture's middle lies, and from there its right and upper edge; all in the world's axes.
Surroundings::Rays RaysOf(const Sight& sight) {
	const glm::dmat4 back = glm::inverse(glm::dmat4(sight.toClip));
	const auto ray = [&](double x, double y) {
		const glm::dvec4 near = back * glm::dvec4(x, y, 0, 1), far = back * glm::dvec4(x, y, 0.5, 1);
		const glm::dvec3 along = glm::dvec3(far) / far.w - glm::dvec3(near) / near.w;
		// Scaled to advance by 1 along the forward axis, so the rays of all pixels lie in one
		// plane and can be added up from three vectors. With parallel rays the last two are zero.
		return Vec4(along / glm::dot(along, glm::dvec3(sight.forward)), 0);
	};
	const Vec4 middle = ray(0, 0);
	return {middle, ray(1, 0) - middle, ray(0, 1) - middle};
}

void ClearPicture(const Camera& camera) {
	const Vec4 colour = camera.clear == Camera::Clear::Colour ? ToLight(camera.clearColour) : Vec4(0, 0, 0, 1);
	glClearColor(colour.r * colour.a, colour.g * colour.a, colour.b * colour.a, colour.a);
	glClearDepthf(0);
	// Depth is cleared even when the colours stay, so a camera that clears nothing draws over the
	// earlier picture regardless of its depths.
	glClear(GL_DEPTH_BUFFER_BIT | (camera.clear == Camera::Clear::Nothing ? 0 : GL_COLOR_BUFFER_BIT));
}

/// Lights, shadows and colours into the buffer.
void DrawScene(const Camera& camera, PictureBuffer& buffer) {
	Shared& shared = Get();
	RenderWorld& world = RenderWorld::Get();
	const Sight sight = SightOf(camera);
	ViewBlock block;
	block.toClip = Reversed(camera);
	// Wrapping at 3600 keeps the float's steps small however long the game runs.
	block.eye = Vec4(sight.eye, float(std::fmod(Clock::GameTime(), 3600)));
	block.forward = Vec4(sight.forward, Clock::FrameTime());
	FillAir(camera, block);

	world.Update();
	shared.instances.clear();
	// Chooses the lamps and fills their shadow maps' passes and the block, so it must precede both
	// collecting and the upload of the block.
	shared.lights.Choose(sight, camera.shadows, block);
	for (auto* maps : {&shared.lights.sun, &shared.lights.spots})
		for (ViewLights::ShadowMap& map : *maps) world.Collect(map.pass, shared.instances);
	Pass& pass = shared.colours;
	pass.eye = sight.eye, pass.right = sight.right, pass.up = sight.up, pass.forward = sight.forward;
	pass.frustum = FrustumOf(sight.toClip, sight.eye);
	pass.layers = sight.layers;
	pass.lampsOn = [&](const Box& box, int layer) { return shared.lights.LampsOn(box, layer); };
	world.Collect(pass, shared.instances);

	shared.drawer.Send(shared.instances);
	glBindBuffer(GL_UNIFORM_BUFFER, shared.viewBlock);
	glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
	glBindBufferBase(GL_UNIFORM_BUFFER, 0, shared.viewBlock);
	const auto isLit = [](const DrawCall& call) { return call.look->program->kind == Shader::Program::Kind::Lit; };
	// The uniform block must be bound by now, as `Update` draws the sky with it. Without a lit
	// call the cube is not needed.
	if (std::any_of(pass.calls.begin(), pass.calls.end(), isLit)) {
		shared.surroundings.Update();
		shared.surroundings.Bind();
	}
	const int resolution = std::clamp(Quality::Current().shadowResolution, 64, 8192);
	DrawShadows(shared.lights.sun, shared.sunMaps, resolution, ShadowMaps::SunUnit);
	DrawShadows(shared.lights.spots, shared.spotMaps, resolution / 2, ShadowMaps::SpotUnit);

	// Only now, because the cube and the shadow maps have bound framebuffers and viewports of
	// their own.
	buffer.DrawInto();
	ClearPicture(camera);
	glEnable(GL_DEPTH_TEST);
	glDepthFunc(GL_GEQUAL);
	uint32_t features = 0;
	if (block.lightKinds.x) features |= Look::SunShadows;
	if (block.lightKinds.y) features |= Look::SpotShadows;
	if (buffer.samples > 1) features |= Look::Samples;
	shared.drawer.DrawColours(pass, 0, pass.solidCalls, features);
	if (camera.clear == Camera::Clear::Sky) {
		// Drawn after the solid calls, so the depth test can spare covered pixels, and before the
		// rest, which goes over it. The sky itself leaves depth alone.
		glDepthMask(false);
		shared.surroundings.DrawSky(RaysOf(sight));
		glDepthMask(true);
		++StatisticsNow().colourDraws;
	}
	shared.drawer.DrawColours(pass, pass.solidCalls, pass.calls.size(), features);
	glDisable(GL_DEPTH_TEST);
}

/// From light to what is seen, into the framebuffer bound.
void Finish(const Camera& camera, PictureBuffer& buffer, GLuint framebuffer, int width, int height, bool opaque) {
	static GlProgram finish("finish");
	const GLuint light = buffer.Resolve();
	glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
	glViewport(0, 0, width, height);
	if (!finish.Use()) return;
	glUniform4f(0, camera.postEffects, opaque, 0, 0);
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(GL_TEXTURE_2D, light);
	DrawWholePicture();
}

void DrawOnTarget(const Camera& camera) {
	Texture::Card& target = camera.target->OnCard();
	if (!target.target) return;
	const int samples = camera.msaa ? std::min(target.target->samples, Gl::Can().samples) : 1;
	PictureBuffer& buffer = PictureBuffer::For(target.width, target.height, samples);
	DrawScene(camera, buffer);
	if (target.target->hdr)
		buffer.CopyTo(target.Framebuffer());
	else
		Finish(camera, buffer, target.Framebuffer(), target.width, target.height, false);
	DrawOverlaysOn(camera);
	if (target.options.mipmaps) target.MakeMipmaps();
}

void DrawOnScreen(const Camera& camera) {
	Shared& shared = Get();
	const Quality& quality = Quality::Current();
	const Vec2 size = shared.screenSize * std::clamp(quality.renderScale, 0.25f, 2.f);
	const int samples = camera.msaa ? std::clamp(quality.samples, 1, Gl::Can().samples) : 1;
	// A camera that clears nothing goes on in the buffer of the camera before it; size and sample
	// count are then that buffer's.
	if (camera.clear != Camera::Clear::Nothing || !shared.screenBuffer)
		shared.screenBuffer = &PictureBuffer::For(std::max(1, int(size.x)), std::max(1, int(size.y)), samples);
	DrawScene(camera, *shared.screenBuffer);
	Texture::Card& screen = shared.screen->OnCard();
	Finish(camera, *shared.screenBuffer, screen.Framebuffer(), screen.width, screen.height, true);
}

} // namespace

void DrawCamera(const Camera& camera) {
	if (!Gl::Generation() || (!camera.target && !Get().screen)) return;
	Prepare();
	camera.target ? DrawOnTarget(camera) : DrawOnScreen(camera);
}

// The screen

void Screen::SetSize(Vec2 pixels) {
	Shared& shared = Get();
	if (shared.screenSize == pixels) return;
	shared.screenSize = pixels;
	shared.screen =
		pixels.x >= 1 && pixels.y >= 1 ? Texture::CreateTarget("Screen", int(pixels.x), int(pixels.y), {}) : nullptr;
}

void Screen::Draw() {
	Shared& shared = Get();
	if (!Gl::Generation() || !shared.screen) return;
	Prepare();
	std::vector<Handle<Camera>> cameras;
	for (Camera* camera : RenderWorld::Get().cameras)
		if (camera->automatic) cameras.push_back(camera);
	// Cameras with a target come first, so those on the screen can show their fresh pictures; then
	// `order` decides, and equal orders keep their sequence.
	std::stable_sort(cameras.begin(), cameras.end(), [](const auto& a, const auto& b) {
		return !a->target != !b->target ? !!a->target : a->order < b->order;
	});
	bool covered = false;
	for (const Handle<Camera>& camera : cameras) {
		if (!camera) continue;
		DrawCamera(*camera);
		covered |= !camera->target;
	}
	Texture::Card& screen = shared.screen->OnCard();
	glBindFramebuffer(GL_FRAMEBUFFER, screen.Framebuffer());
	glViewport(0, 0, screen.width, screen.height);
	// No camera has painted the screen, so the last picture would remain under the overlays.
	if (!covered) {
		glClearColor(0, 0, 0, 1);
		glClear(GL_COLOR_BUFFER_BIT);
	}
	DrawOverlays(shared.screenSize);
	PictureBuffer::FreeUnused();
}

Bytes Screen::Read() {
	if (!Get().screen) return {};
	return Get().screen->Read();
}

void Screen::ShowInWindow() {
	Shared& shared = Get();
	if (!shared.screen) return;
	Texture::Card& screen = shared.screen->OnCard();
	glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.Framebuffer());
	glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
	glBlitFramebuffer(0, 0, screen.width, screen.height, 0, 0, screen.width, screen.height, GL_COLOR_BUFFER_BIT,
					  GL_NEAREST);
	Gl::Present();
}

void Screen::Forget() {
	Get().screen = nullptr;
	// Reset too, or `SetSize` with the same size would return early and make no new screen.
	Get().screenSize = Vec2(0);
	Get().screenBuffer = nullptr;
	PictureBuffer::FreeAll();
}

Graphics::Statistics& StatisticsNow() {
	static Graphics::Statistics statistics;
	return statistics;
}

} // namespace Torvella::Engine

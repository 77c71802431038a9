/*
 * Turns cameras into pictures. `Screen::Draw` sorts the running cameras, each becomes a `Sight`,
 * and `DrawScene` gathers lights, shadows and draw calls for it and draws them as light into a
 * `PictureBuffer`; a finishing step or a plain copy then carries that into the camera's target or
 * the screen's texture, which `ShowInWindow` copies to the window. The sides of reflection cubes
 * take the same way through `DrawScene`. Its lists, pass and drawer live in one `Shared`, so
 * pictures must be drawn one after another, never one inside another. Cameras' pictures keep depth
 * as 1 near and 0 far, shadow maps the other way round.
 */
#include "engine/render/view/view.h"

#include "engine/core/clock.h"
#include "engine/platform/window.h"
#include "engine/render/card/mesh_levels.h"
#include "engine/render/card/picture_buffer.h"
#include "engine/render/card/scratch_picture.h"
#include "engine/render/card/shader_program.h"
#include "engine/render/environment.h"
#include "engine/render/light_colour.h"
#include "engine/render/view/call_drawer.h"
#include "engine/render/view/hidden_things.h"
#include "engine/render/view/overlay_drawer.h"
#include "engine/render/view/picture_finish.h"
#include "engine/render/view/reflections.h"
#include "engine/render/view/rehearsal.h"
#include "engine/render/view/view_lights.h"

namespace Torvella::Engine {

namespace {

/// What is used again for every picture.
struct Shared {
	CallDrawer drawer;
	ViewLights lights;
	// Kept from frame to frame, as is the next one; `DrawOnTarget` takes a fresh `FewLamps` for
	// each picture instead.
	FewLamps fewOnScreen;
	HiddenThings hiddenOnScreen;
	Pass colours;
	std::vector<Instance> instances;
	// Belongs to the GL context that `generation` counts; `Prepare` makes it anew when that number
	// changes.
	GLuint viewBlock = 0;
	uint32_t generation = 0;
	ShadowMaps sunMaps, spotMaps;

	TexturePtr screen; // the finished picture
	Vec2 screenSize{0};
	PictureBuffer* screenBuffer = nullptr; // of the last camera without a target
};
Shared& Get() {
	static Shared shared;
	return shared;
}

// Brings GL into the state the drawing below counts on. The first part runs once for each context,
// since buffers and settings go with the old one. The rest runs before each camera, because
// `glClear` obeys the scissor and the depth mask: left over from other drawing, they would leave
// parts of the old depth or colour standing.
void Prepare() {
	Shared& shared = Get();
	if (shared.generation != Gl::Generation()) {
		shared.generation = Gl::Generation();
		glGenBuffers(1, &shared.viewBlock);
		if (Gl::Can().clipControl)
			Gl::Can().es ? glClipControlEXT(GL_LOWER_LEFT, GL_ZERO_TO_ONE)
						 : glClipControl(GL_LOWER_LEFT, GL_ZERO_TO_ONE);
		if (Gl::Can().es && Gl::Can().srgbControl) glDisable(GL_FRAMEBUFFER_SRGB_EXT);
	}
	glDisable(GL_SCISSOR_TEST);
	glEnable(GL_CULL_FACE);
	glDepthMask(true);
}

Sight SightOf(const Camera& camera) {
	const Node& node = camera.node();
	Sight sight;
	sight.eye = node.Position();
	// What rounding to float took from the place. At 100000 m floats lie about 0.008 m apart, so a
	// camera at 100000.003 has its `eye` at 100000 and 0.003 here. `Finish` puts it back into the
	// matrices; without it, a slow camera far from the origin would move in jerks.
	sight.rest = Vec3(node.ExactPosition() - DVec3(sight.eye));
	sight.right = node.RightAxis(), sight.up = node.UpAxis(), sight.forward = node.ForwardAxis();
	sight.nearPlane = camera.nearPlane, sight.farPlane = camera.farPlane;
	sight.layers = camera.layers;
	sight.clear = camera.clear, sight.clearColour = camera.clearColour;
	sight.shadows = camera.shadows, sight.fog = camera.fog, sight.detailLevels = camera.detailLevels;
	sight.lens = camera.Projection();
	// Turns depth round: the new z row is w - z, so after the division by w a depth d becomes 1 -
	// d.
	for (int column = 0; column < 4; ++column) sight.lens[column][2] = sight.lens[column][3] - sight.lens[column][2];
	// Subtracting two nearly equal floats above costs digits, so for the plain perspective both
	// numbers are worked out directly in double. With near 0.1 and far 1000, a point at 0.1 m gets
	// depth 1, one at 10 m about 0.0099 and one at 1000 m 0. `far` is kept beyond `near`, or the
	// division would be by zero. Lenses of the camera's own and parallel ones keep the result of
	// the subtraction.
	if (!camera.projection && !camera.orthographicSize) { // the same without loss
		const double near = camera.nearPlane, far = std::max(camera.farPlane, camera.nearPlane + 0.001f);
		sight.lens[2][2] = float(-near / (far - near));
		sight.lens[3][2] = float(far * near / (far - near));
	}
	sight.Finish();
	return sight;
}

void FillAir(const Sight& sight, ViewBlock& block) {
	const Environment& air = Environment::Current();
	const auto light = [&](const Colour& colour) { return Vec3(ToLight(colour)) * air.ambientIntensity; };
	block.ambientSky = Vec4(light(air.ambientSky), air.reflectionIntensity);
	block.ambientSide = Vec4(light(air.ambientEquator), 0);
	block.ambientGround = Vec4(light(air.ambientGround), 0);
	// 0 means no fog; `DrawScene` reads it back from the block to decide on `Look::Fog`.
	const float kind = sight.fog ? float(air.fog) : 0;
	block.fogColour = Vec4(Vec3(ToLight(air.fogColour)), kind);
	// The third number is the inverse length of the fog's range: from 10 to 60 m it is 0.02. The
	// lower bound keeps it finite when start and end coincide or are exchanged.
	block.fogRange = {air.fogDensity, air.fogStart, 1 / std::max(air.fogEnd - air.fogStart, 1e-3f), 0};
}

// Draws the depths of each map into its own layer of `textures`. The instances must have been sent
// already, as the passes' calls refer to them.
void DrawShadows(std::vector<ViewLights::ShadowMap>& maps, ShadowMaps& textures, int size, int unit) {
	if (maps.empty()) return textures.Rest();
	textures.Prepare(size, int(maps.size()), unit);
	glEnable(GL_DEPTH_TEST);
	glDepthFunc(GL_LEQUAL);
	glEnable(GL_POLYGON_OFFSET_FILL);
	// Pushes the depths slightly away from the lamp, so that a lit surface does not shadow itself
	// through rounding. It is switched off again below, or it would shift the picture's depths as
	// well.
	glPolygonOffset(1.5f, 2);
	glViewport(0, 0, size, size);
	glClearDepthf(1);
	for (const ViewLights::ShadowMap& map : maps) {
		// Names what the layer will show by its lamp and its things, so that an unchanged map need
		// not be drawn again. Lamp 2 with content 5 gives 62 ^ 5 = 59. If either is 0, meaning
		// unknown, the whole is 0.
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
Reflections::Rays RaysOf(const Sight& sight) {
	// In double, because the inverse of a lens with a near and a distant plane loses much in
	// float.
	const glm::dmat4 back = glm::inverse(glm::dmat4(sight.toClip));
	const auto ray = [&](double x, double y) {
		const glm::dvec4 near = back * glm::dvec4(x, y, 0, 1), far = back * glm::dvec4(x, y, 0.5, 1);
		const glm::dvec3 along = glm::dvec3(far) / far.w - glm::dvec3(near) / near.w;
		// Scaled to reach 1 m along `forward`. Rays of this length change evenly across the
		// picture, so the middle plus x times the right edge plus y times the upper edge gives the
		// ray at any point. For a parallel lens they are the same everywhere and both edges become
		// zero.
		return Vec4(along / glm::dot(along, glm::dvec3(sight.forward)), 0);
	};
	const Vec4 middle = ray(0, 0);
	return {middle, ray(1, 0) - middle, ray(0, 1) - middle};
}

// Depth is emptied even for `Clear::Nothing`, so such a camera draws over the earlier colours
// however near those things were. The colour is multiplied by its alpha, as a half-transparent
// white becomes 0.5 in all four channels. Depth 0 is the farthest here.
void ClearPicture(const Sight& sight) {
	const Vec4 colour = sight.clear == Camera::Clear::Colour ? ToLight(sight.clearColour) : Vec4(0, 0, 0, 1);
	glClearColor(colour.r * colour.a, colour.g * colour.a, colour.b * colour.a, colour.a);
	glClearDepthf(0);
	glClear(GL_DEPTH_BUFFER_BIT | (sight.clear == Camera::Clear::Nothing ? 0 : GL_COLOR_BUFFER_BIT));
}

/// Whether the processor draws, at the lowest quality: then the 3D picture is smaller and has fewer lamps.
bool Sparing() { return Gl::Can().onProcessor && !Quality::Current().hdr; }

/// Lights, shadows and colours into the buffer. `features`: of the picture, as the lights and the buffer add to them.
void DrawScene(const Sight& sight, PictureBuffer& buffer, uint32_t features, FewLamps* few = nullptr,
			   HiddenThings* hidden = nullptr) {
	// The order matters: the lights are chosen after the world's update, as the passes of their
	// shadow maps come from them, and they fill in the block before it is sent.
	Shared& shared = Get();
	RenderWorld& world = RenderWorld::Get();
	Reflections& reflections = Reflections::Get();
	ViewBlock block;
	block.toClip = sight.toPicture;
	// The time starts again each hour, 7260 s becoming 60, since a float grows coarse with large
	// numbers.
	block.eye = Vec4(sight.eye, float(std::fmod(Clock::GameTime(), 3600)));
	block.forward = Vec4(sight.forward, Clock::FrameTime());
	block.pictureSize = Vec4(buffer.kind.width, buffer.kind.height, 1.f / buffer.kind.width, 1.f / buffer.kind.height);
	FillAir(sight, block);
	reflections.Write(sight.eye, block);

	world.Update();
	shared.instances.clear();
	shared.lights.Choose(sight, block, few);
	// The shadow passes and the colours append to the same list of instances, so one `Send` after
	// the last of them serves all the calls.
	for (auto* maps : {&shared.lights.sun, &shared.lights.spots})
		for (ViewLights::ShadowMap& map : *maps) world.Collect(map.pass, shared.instances);
	Pass& pass = shared.colours;
	pass.eye = sight.eye, pass.right = sight.right, pass.up = sight.up, pass.forward = sight.forward;
	pass.frustum = FrustumOf(sight.toClip, sight.eye);
	pass.layers = sight.layers;
	pass.mirrored = sight.mirrored;
	const float errs = !sight.detailLevels ? 0 : few ? 1.5f : 1; // pixels
	// The size of a pixel at 1 m, times the error allowed. With `lens[1][1]` 1 and a height of
	// 1000 pixels it is 0.002 m, or 0.003 m with few lamps. A parallel lens, known by w not
	// depending on distance, has the same size at any distance. Without detail levels it is 0: no
	// error is allowed.
	pass.grain = {sight.eye, errs * 2 / (std::abs(sight.lens[1][1]) * float(buffer.kind.height)),
				  sight.lens[2][3] == 0};
	pass.lampsOn = [&](const Box& box, int layer) { return shared.lights.LampsOn(box, layer); };
	// The pass is used again for the next picture and would otherwise keep the last one's
	// function.
	pass.mirrorOf = nullptr;
	if (features & Look::Mirrors) pass.mirrorOf = [&](const Box& box) { return reflections.For(box); };
	world.Collect(pass, shared.instances);
	if (hidden) hidden->LeaveOut(pass, shared.instances);

	shared.drawer.Send(shared.instances);
	glBindBuffer(GL_UNIFORM_BUFFER, shared.viewBlock);
	glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
	glBindBufferBase(GL_UNIFORM_BUFFER, 0, shared.viewBlock);
	const auto isLit = [](const DrawCall& call) { return call.look->program->kind == Shader::Program::Kind::Lit; };
	if (std::any_of(pass.calls.begin(), pass.calls.end(), isLit)) {
		reflections.UpdateSurroundings();
		reflections.Bind();
	}
	// Comes before `DrawInto`, because drawing shadows changes framebuffer, viewport and depth
	// test.
	DrawShadows(shared.lights.sun, shared.sunMaps, shared.lights.sunMapSize, ShadowMaps::SunUnit);
	DrawShadows(shared.lights.spots, shared.spotMaps, shared.lights.sunMapSize / 2, ShadowMaps::SpotUnit);

	buffer.DrawInto();
	ClearPicture(sight);
	glEnable(GL_DEPTH_TEST);
	// The nearer has the greater depth, hence the reversed test.
	glDepthFunc(GL_GEQUAL);
	if (block.lightKinds.x) features |= Look::SunShadows;
	if (block.lightKinds.y) features |= Look::SpotShadows;
	if (buffer.kind.samples > 1) features |= Look::Samples;
	if (block.fogColour.w > 0) features |= Look::Fog;
	if (few) {
		features |= Look::FewLamps;
		// Lamps come into view and leave it.
		const uint32_t dark = features | Look::NoLamps;
		// Notes the variant that this picture does not use, with or without lamps; the one it does
		// use is noted below. So both are known before a lamp comes or goes.
		if (world.lights.size() > 1) Rehearsal::Note(block.lightKinds.z ? dark : features, buffer.kind);
		if (!block.lightKinds.z) features = dark;
	}
	Rehearsal::Note(features, buffer.kind);
	shared.drawer.DrawColours(pass, 0, pass.solidCalls, features);
	// The sky comes after the solid things and before those one sees through, which must blend
	// with it. It leaves the depth alone.
	if (sight.clear == Camera::Clear::Sky) {
		glDepthMask(false);
		reflections.DrawSky(RaysOf(sight));
		glDepthMask(true);
		++StatisticsNow().colourDraws;
	}
	shared.drawer.DrawColours(pass, pass.solidCalls, pass.calls.size(), features);
	glDisable(GL_DEPTH_TEST);
}

uint32_t MirrorsIfAny() { return Reflections::Get().AnyProbe() ? uint32_t(Look::Mirrors) : 0; }

/// Where the camera's picture goes from the buffer.
FinishOrder OrderFor(const Camera& camera, const Sight& sight, PictureBuffer& buffer, Texture::Card& target) {
	FinishOrder order;
	order.light = &buffer;
	order.lens = sight.lens;
	if (camera.postEffects) order.effects = PostEffects::At(sight.eye);
	if (buffer.kind.samples == 1) order.smoothing = camera.smoothing; // else its edges are smooth already
	order.framebuffer = target.Framebuffer(), order.width = target.width, order.height = target.height;
	return order;
}

// Draws into the camera's texture, or does nothing if that texture is no target. An hdr target
// receives the light itself, without effects or smoothing.
void DrawOnTarget(const Camera& camera) {
	Texture::Card& target = camera.target->OnCard();
	if (!target.target) return;
	const int samples = camera.msaa ? std::clamp(target.target->samples, 1, Gl::Can().samples) : 1;
	PictureBuffer& buffer = PictureBuffer::For({target.width, target.height, samples, false});
	const Sight sight = SightOf(camera);
	uint32_t features = MirrorsIfAny();
	const bool plain = camera.automatic && !Quality::Current().hdr; // a single picture may take its time
	if (plain) features |= Look::Plain;
	FewLamps few;
	DrawScene(sight, buffer, features, plain && Sparing() ? &few : nullptr);
	if (target.target->hdr)
		CopyLight(buffer, target.Framebuffer());
	else {
		FinishOrder order = OrderFor(camera, sight, buffer, target);
		// Unlike on the screen, the alpha of the picture counts here.
		order.opaque = false;
		FinishPicture(order);
	}
	DrawOverlaysOn(camera);
	// Last, since the smaller levels are made from the finished picture, overlays included.
	if (target.options.mipmaps) target.MakeMipmaps();
}

constexpr float SparingScale = 2 / 3.f;

/// Finishes the picture in the size in which it was drawn, and enlarges it.
void FinishSmall(FinishOrder order) {
	const PictureBuffer::Kind& size = order.light->kind;
	if (order.effects) order.effects->bloomIntensity = 0;
	const ScratchPicture small(size.width, size.height, GL_RGBA8);
	// The order is turned towards the small picture, while the true framebuffer and size are kept
	// for the enlarging. A screen of 1920 x 1080 is drawn and finished at 1280 x 720.
	const GLuint framebuffer = std::exchange(order.framebuffer, small.Framebuffer());
	const int width = std::exchange(order.width, size.width), height = std::exchange(order.height, size.height);
	FinishPicture(order);
	glBindFramebuffer(GL_READ_FRAMEBUFFER, small.Framebuffer());
	glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
	glBlitFramebuffer(0, 0, size.width, size.height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

void DrawOnScreen(const Camera& camera) {
	Shared& shared = Get();
	const Quality& quality = Quality::Current();
	const bool plain = !quality.hdr || !camera.hdr;
	// A camera that clears nothing goes on in the buffer of the one before, with its size and
	// samples, so that both end up in one picture. If it is the first of the frame, it has to
	// choose a buffer itself.
	if (camera.clear != Camera::Clear::Nothing || !shared.screenBuffer) {
		const float scale = Sparing() ? SparingScale : std::clamp(quality.renderScale, 0.25f, 2.f);
		const Vec2 size = glm::max(shared.screenSize * scale, Vec2(1));
		const int samples = camera.msaa ? std::clamp(quality.samples, 1, Gl::Can().samples) : 1;
		const bool packed = plain && !Gl::Can().onProcessor; // which would have to unpack it
		shared.screenBuffer = &PictureBuffer::For({int(size.x), int(size.y), samples, packed});
	}
	PictureBuffer& buffer = *shared.screenBuffer;
	const Sight sight = SightOf(camera);
	const bool occlusion = quality.ambientOcclusion && camera.postEffects && !plain;
	uint32_t features = MirrorsIfAny();
	if (occlusion) features |= Look::AmbientShare;
	if (plain) features |= Look::Plain;
	Sparing() ? DrawScene(sight, buffer, features, &shared.fewOnScreen, &shared.hiddenOnScreen)
			  : DrawScene(sight, buffer, features);

	FinishOrder order = OrderFor(camera, sight, buffer, shared.screen->OnCard());
	order.occlusion = occlusion;
	Sparing() ? FinishSmall(order) : FinishPicture(order);
}

} // namespace

// Does nothing without a GL context, or when the camera has no target and there is no screen.
void DrawCamera(const Camera& camera) {
	if (!Gl::Generation() || (!camera.target && !Get().screen)) return;
	Prepare();
	camera.target ? DrawOnTarget(camera) : DrawOnScreen(camera);
}

// The screen

void Screen::SetSize(Vec2 pixels) {
	// A size below one pixel leaves no texture, and drawing, reading and showing then do nothing.
	// The same size again keeps the texture and what it shows.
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
	// Handles in a list of its own, because cameras may vanish or be switched off while others are
	// drawn; those that are gone are skipped below.
	std::vector<Handle<Camera>> cameras;
	for (Camera* camera : RenderWorld::Get().cameras)
		if (camera->automatic) cameras.push_back(camera);
	std::stable_sort(cameras.begin(), cameras.end(), [](const auto& a, const auto& b) {
		// Cameras with a target go first, whatever their `order`, so that those on the screen can
		// show the new textures: order 5 with a target precedes order -1 without. Equal ones stay
		// in the order of their enabling.
		return !a->target != !b->target ? !!a->target : a->order < b->order;
	});
	bool covered = false;
	Reflections::Get().UpdateProbes([](const Sight& sight, PictureBuffer& buffer) { DrawScene(sight, buffer, 0); });
	// Makes the first camera on the screen choose its buffer anew, even if it clears nothing.
	shared.screenBuffer = nullptr;
	for (const Handle<Camera>& camera : cameras) {
		if (!camera) continue;
		DrawCamera(*camera);
		covered |= !camera->target;
	}
	Texture::Card& screen = shared.screen->OnCard();
	glBindFramebuffer(GL_FRAMEBUFFER, screen.Framebuffer());
	glViewport(0, 0, screen.width, screen.height);
	// No camera has drawn on the screen, so the last frame would still stand there beneath the
	// overlays.
	if (!covered) {
		glClearColor(0, 0, 0, 1);
		glClear(GL_COLOR_BUFFER_BIT);
	}
	DrawOverlays(shared.screenSize);
	Rehearsal::Continue();
	PictureBuffer::FreeUnused();
	ScratchPicture::FreeUnused();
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
	const Vec2 window = Window::OwnPixels();
	// With equal sizes each pixel is copied as it is; otherwise the picture is stretched to the
	// window smoothly, whatever its proportions.
	const bool same = window == Vec2(screen.width, screen.height);
	glBlitFramebuffer(0, 0, screen.width, screen.height, 0, 0, int(window.x), int(window.y), GL_COLOR_BUFFER_BIT,
					  same ? GL_NEAREST : GL_LINEAR);
	Gl::Present();
}

// Lets go of the textures and buffers. The size goes back to zero so that `SetSize` with the old
// size makes a new texture instead of returning early, and the pointer is cleared before its
// buffer is freed.
void Screen::Forget() {
	MeshLevels::Stop();
	Get().screen = nullptr;
	Get().screenSize = Vec2(0);
	Get().screenBuffer = nullptr;
	PictureBuffer::FreeAll();
	ScratchPicture::FreeAll();
}

void Sight::Finish() {
	// The axes become the rows, so the product gives a position's share along right, up and
	// forward. This relies on their being perpendicular and of length 1.
	const Mat4 toOwnAxes = glm::transpose(Mat4(Vec4(right, 0), Vec4(up, 0), Vec4(forward, 0), Vec4(0, 0, 0, 1)));
	toPicture = toClip = lens * toOwnAxes * glm::translate(Mat4(1), -rest);
	// Turns depth round once more, 1 - d, which brings it back to 0 near and 1 far; `FrustumOf`
	// and `RaysOf` work with this one.
	for (int column = 0; column < 4; ++column) toClip[column][2] = toPicture[column][3] - toPicture[column][2];
}

// One set of counts for the whole program, handed out by reference so that any drawing code can
// add to it.
Graphics::Statistics& StatisticsNow() {
	static Graphics::Statistics statistics;
	return statistics;
}

} // namespace Torvella::Engine

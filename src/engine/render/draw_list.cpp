/*
 * Draws lists of flat triangles over a picture: the framebuffer already bound, or a texture. Each
 * list keeps its own vertex array and buffers, sent again only when the list's version or the
 * graphics context has changed. Lists wait in one shared array of plain pointers, sorted by order;
 * gathering fills it, drawing walks it. Blending and the scissor test are on only between
 * BeginFlat and EndFlat.
 */
#include "engine/render/draw_list.h"

#include "engine/render/camera.h"
#include "engine/render/card/shader_program.h"
#include "engine/render/card/texture_card.h"
#include "engine/render/view/overlay_drawer.h"
#include "engine/render/view/view.h"

namespace Torvella::Engine {

void DrawList::Clear() {
	vertices.clear();
	indices.clear();
	batches.clear();
	// Use compares this number to decide whether to send the arrays again, so code that edits them
	// without calling Clear must raise it too.
	++version;
}

uint32_t DrawList::Pack(Colour colour) {
	// Adding a half before the cut rounds to the nearest step: 0.5 gives 127.5 + 0.5 = 128, and 1
	// gives 255.
	const auto byte = [](float value) { return uint32_t(Clamp01(value) * 255 + 0.5f); };
	return byte(colour.r) | byte(colour.g) << 8 | byte(colour.b) << 16 | byte(colour.a) << 24;
}

/// The list's arrays on the card.
struct DrawList::Card {
	GLuint array = 0, vertices = 0, indices = 0;
	uint32_t generation = 0;
	uint64_t version = 0;

	~Card() {
		// Names made in an earlier context may belong to other objects in the present one, so they
		// are deleted only while their own generation lasts.
		if (generation != Gl::Generation()) return;
		glDeleteVertexArrays(1, &array);
		glDeleteBuffers(1, &vertices);
		glDeleteBuffers(1, &indices);
	}

	void Make() {
		generation = Gl::Generation();
		glGenVertexArrays(1, &array);
		glGenBuffers(1, &vertices);
		glGenBuffers(1, &indices);
		glBindVertexArray(array);
		glBindBuffer(GL_ARRAY_BUFFER, vertices);
		// The vertex array remembers this binding, so binding the array alone brings the indices
		// back in Send and Draw.
		glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
		const auto at = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
		glVertexAttribPointer(0, 2, GL_FLOAT, false, sizeof(Vertex), at(offsetof(Vertex, position)));
		glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Vertex), at(offsetof(Vertex, uv)));
		// Normalised: the bytes 0..255 reach the shader as 0..1.
		glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Vertex), at(offsetof(Vertex, colour)));
		for (GLuint i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
	}

	void Send(const DrawList& list) {
		version = list.version;
		// Unlike the index buffer, this binding is not part of the vertex array and must be made
		// anew. The indices below go to whichever array is bound, so Use binds it first.
		glBindBuffer(GL_ARRAY_BUFFER, vertices);
		glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.vertices.size() * sizeof(Vertex)), list.vertices.data(),
					 GL_DYNAMIC_DRAW);
		glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(list.indices.size() * 4), list.indices.data(),
					 GL_DYNAMIC_DRAW);
	}

	static void Use(const DrawList& list) {
		std::shared_ptr<Card>& card = list.card.pointer;
		const bool fresh = !card || card->generation != Gl::Generation();
		if (fresh) {
			card = std::make_shared<Card>();
			card->Make();
		}
		glBindVertexArray(card->array);
		if (fresh || card->version != list.version) card->Send(list);
	}
};

/// Draws a list into the framebuffer bound.
static void Draw(const DrawList& list, Vec2 size) {
	static GlProgram program("overlay");
	if (list.indices.empty() || !program.Use()) return;
	DrawList::Card::Use(list);
	// Scale and offset from pixels to -1..1: at a width of 800, x = 400 becomes 400 * 2 / 800 - 1
	// = 0.
	glUniform4f(0, 2 / size.x, 2 / size.y, -1, -1);
	glActiveTexture(GL_TEXTURE0);
	const Texture::Card* bound = nullptr;
	for (const DrawList::Batch& batch : list.batches) {
		// The clip is rounded to whole pixels and cut to the picture: a left edge of -3.2 becomes
		// -3, then 0.
		const Vec2 from = glm::max(glm::round(Vec2(batch.clip.x, batch.clip.y)), Vec2(0));
		const Vec2 to = glm::min(glm::round(Vec2(batch.clip.z, batch.clip.w)), size);
		const bool fits = size_t(batch.firstIndex) + batch.indexCount <= list.indices.size();
		// An empty or inverted clip would give glScissor a negative or zero size. The negated
		// comparisons also turn away values that are not numbers.
		if (!(to.x > from.x) || !(to.y > from.y) || !batch.indexCount || !fits) continue;
		Texture::Card& texture = (batch.texture ? batch.texture : Texture::White())->OnCard();
		if (bound != &texture) {
			glBindTexture(GL_TEXTURE_2D, texture.Use());
			texture.ReadAsLight(false);
			if (!Gl::Can().srgbAsStored) glUniform1i(2, texture.IsReadAsLight());
			bound = &texture;
		}
		glScissor(int(from.x), int(from.y), int(to.x - from.x), int(to.y - from.y));
		glUniform4f(1, batch.tint.r, batch.tint.g, batch.tint.b, batch.tint.a);
		glDrawElements(GL_TRIANGLES, GLsizei(batch.indexCount), GL_UNSIGNED_INT,
					   reinterpret_cast<const void*>(uintptr_t(batch.firstIndex) * 4));
		++StatisticsNow().colourDraws;
	}
}

static void BeginFlat() {
	glDisable(GL_DEPTH_TEST);
	glDisable(GL_CULL_FACE);
	glEnable(GL_SCISSOR_TEST);
	glEnable(GL_BLEND);
	// Alpha has factors of its own so that coverage adds up in the target: half opaque over clear
	// leaves 0.5, where weighing by source alpha would leave 0.25.
	glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}
static void EndFlat() {
	glDisable(GL_SCISSOR_TEST);
	glDisable(GL_BLEND);
}

namespace {
struct Overlay {
	int order;
	const DrawList* list;
};
std::vector<Overlay> overlays;
} // namespace

void Overlays::Add(int order, const DrawList& list) {
	// The upper bound lies behind equal orders: adding another 2 to 1, 2, 3 puts it between the
	// old 2 and the 3.
	const auto after = std::upper_bound(overlays.begin(), overlays.end(), order,
										[](int order, const Overlay& known) { return order < known.order; });
	overlays.insert(after, {order, &list});
}
void Overlays::Clear() { overlays.clear(); }

void DrawOverlays(Vec2 size) {
	Overlays::Gather(nullptr);
	BeginFlat();
	for (const Overlay& overlay : overlays) Draw(*overlay.list, size);
	EndFlat();
	Overlays::Clear();
}

void DrawOverlaysOn(const Camera& camera) {
	// Lists already waiting for the screen are set aside, so that only what is gathered for this
	// camera goes into its texture. They are put back afterwards.
	const std::vector<Overlay> ofScreen = std::exchange(overlays, {});
	Overlays::Gather(&camera);
	for (const Overlay& overlay : overlays) DrawInto(camera.target, *overlay.list, false);
	overlays = ofScreen;
}

void DrawInto(const TexturePtr& target, const DrawList& list, bool clear) {
	if (!Gl::Generation() || !target || !target->OnCard().target) return;
	Texture::Card& card = target->OnCard();
	glBindFramebuffer(GL_FRAMEBUFFER, card.Framebuffer());
	glViewport(0, 0, card.width, card.height);
	if (clear) {
		// A clear obeys the scissor test, which would otherwise limit it to the last rectangle.
		glDisable(GL_SCISSOR_TEST);
		glClearColor(0, 0, 0, 0);
		glClear(GL_COLOR_BUFFER_BIT);
	}
	BeginFlat();
	Draw(list, Vec2(card.width, card.height));
	EndFlat();
	// Drawing touched the framebuffer's level alone; the smaller ones would still show the old
	// picture.
	if (card.options.mipmaps) card.MakeMipmaps();
}

} // namespace Torvella::Engine

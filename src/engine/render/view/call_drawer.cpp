/*
 * Draws passes with OpenGL, many instances at a time, either as colours or as depths seen from a
 * lamp. Send must come first in a view: it uploads the instances and leaves their buffer in
 * `instances`, which Draw reads. DrawColours and DrawDepths start by forgetting the state they
 * compare with, then go through the calls and switch what differs. Both end in Draw, which binds
 * the mesh, sets the winding and issues the call.
 */
#include "engine/render/view/call_drawer.h"

#include "engine/render/card/mesh_card.h"
#include "engine/render/card/shader_program.h"
#include "engine/render/view/view.h"

namespace Torvella::Engine {

void BindTexture(int unit, Texture::Card& texture) {
	glActiveTexture(GL_TEXTURE0 + GLenum(unit));
	glBindTexture(GL_TEXTURE_2D, texture.Use());
	texture.ReadAsLight(true);
}

/// Vertex attributes as surface.glsl numbers them: from the mesh (buffer 0) and from the instance (buffer 1).
static void DescribeAttributes() {
	using Vertex = Mesh::Card::Vertex;
	struct Attribute {
		GLint size;
		GLenum type;
		bool normalised;
		size_t offset;
		int buffer;
	};
	const size_t surface = offsetof(Instance, surface);
	// The place in this list is the attribute's number in the shader, so the order must stay as it
	// is. Entries 5 to 7 are the three rows of the instance's placement, 16 bytes apart.
	const Attribute attributes[] = {
		{3, GL_FLOAT, false, offsetof(Vertex, position), 0},
		{3, GL_SHORT, true, offsetof(Vertex, normal), 0},
		{4, GL_SHORT, true, offsetof(Vertex, tangent), 0},
		{2, GL_FLOAT, false, offsetof(Vertex, uv), 0},
		{4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, colour), 0},
		{4, GL_FLOAT, false, 0, 1},
		{4, GL_FLOAT, false, 16, 1},
		{4, GL_FLOAT, false, 32, 1},
		{4, GL_FLOAT, false, surface + offsetof(SurfaceValues, base), 1},
		{4, GL_FLOAT, false, surface + offsetof(SurfaceValues, finish), 1},
		{4, GL_FLOAT, false, surface + offsetof(SurfaceValues, emission), 1},
		{4, GL_FLOAT, false, surface + offsetof(SurfaceValues, tiling), 1},
		{2, GL_FLOAT, false, surface + offsetof(SurfaceValues, detail), 1},
		{2, GL_UNSIGNED_INT, false, offsetof(Instance, lamps), 1},
	};
	for (GLuint i = 0; i < std::size(attributes); ++i) {
		const Attribute& a = attributes[i];
		if (a.type == GL_UNSIGNED_INT)
			glVertexAttribIFormat(i, a.size, a.type, GLuint(a.offset));
		else
			glVertexAttribFormat(i, a.size, a.type, a.normalised, GLuint(a.offset));
		glVertexAttribBinding(i, GLuint(a.buffer));
		glEnableVertexAttribArray(i);
	}
	glVertexBindingDivisor(1, 1);
}

// A lost context takes its objects along, so a new generation makes new ones without deleting the
// old names. With `room` back at 0, the next Send that has instances allocates storage.
void CallDrawer::Prepare() {
	if (generation == Gl::Generation()) return;
	generation = Gl::Generation();
	glGenVertexArrays(1, &corners);
	for (InstanceBuffer& one : sent) {
		one = {};
		glGenBuffers(1, &one.buffer);
	}
	glBindVertexArray(corners);
	DescribeAttributes();
}

void CallDrawer::Send(const std::vector<Instance>& all) {
	Prepare();
	// The next buffer comes to the front and the last one goes to the back, so five other views
	// are sent before a buffer is written to again.
	std::ranges::rotate(sent, sent.begin() + 1);
	InstanceBuffer& next = sent.front();
	const size_t bytes = all.size() * sizeof(Instance);
	glBindBuffer(GL_ARRAY_BUFFER, instances = next.buffer);
	if (bytes > next.room) {
		// Half as much again spares growing at each small increase: 1000 bytes reserve 1500, and a
		// later 1400 in the same buffer fit.
		next.room = bytes * 3 / 2;
		glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(next.room), nullptr, GL_STREAM_DRAW);
	}
	glBufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(bytes), all.data());
}

void CallDrawer::Draw(const DrawCall& call) {
	const Mesh::Card& card = Mesh::Card::Of(*call.mesh);
	const auto& submeshes = card.levels[std::min<size_t>(call.level, card.levels.size() - 1)].submeshes;
	if (call.submesh >= submeshes.size() || !submeshes[call.submesh].count) return;
	// Both bindings are kept by the vertex array, so `corners` must be bound by now.
	if (mesh != &card) {
		mesh = &card;
		glBindVertexBuffer(0, card.vertices, 0, sizeof(Mesh::Card::Vertex));
		glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.indices);
	}
	// Two mirrorings cancel out: a mirrored thing in a mirrored view keeps the usual clockwise
	// front. The -1 set before a pass equals neither value, so the first call sets the winding.
	const bool turned = call.mirrored != viewMirrored;
	if (mirrored != turned) glFrontFace((mirrored = turned) ? GL_CCW : GL_CW);
	// The instances begin at the start of the binding: GL ES can't begin elsewhere.
	glBindVertexBuffer(1, instances, GLintptr(call.firstInstance * sizeof(Instance)), sizeof(Instance));
	const Mesh::Card::Range& range = submeshes[call.submesh];
	glDrawElementsInstanced(GL_TRIANGLES, range.count, card.indexType,
							reinterpret_cast<const void*>(uintptr_t(range.first)), GLsizei(call.count));
	StatisticsNow().triangles += int64_t(range.count) / 3 * call.count;
}

/// `opaque`: the picture's opacity tells something else, which fades behind what lies before it.
static void SetBlend(Look::Blend blend, bool opaque) {
	if (blend == Look::Blend::Off) return glDisable(GL_BLEND);
	// Example for a stored opacity of 0.8 under a surface of 0.25: normally 0.25 + 0.8 * 0.75 =
	// 0.85; with `opaque`, 0.8 * 0.75 = 0.6. Add leaves it alone.
	glEnable(GL_BLEND);
	// Colours come multiplied by their opacity.
	if (blend == Look::Blend::Over)
		glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, opaque ? GL_ZERO : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
	else
		glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
}

/// Where depth is coarse, what is drawn in a later queue than a solid surface lies in front of it, by a small share of
/// what the depth changes by from pixel to pixel.
static void SetLayer(int queue) {
	constexpr float Share = 0.05f;
	const int layer = std::clamp(queue - 2000, 0, 4);
	layer ? glEnable(GL_POLYGON_OFFSET_FILL) : glDisable(GL_POLYGON_OFFSET_FILL);
	glPolygonOffset(Share * float(layer), float(layer));
}

void SetParameters(const Look& look, const Shader::Program::Variant& variant) {
	using Parameter = Shader::Program::Parameter;
	// Units 0 to 4 belong to the surface maps tracked in `bound`; textures of parameters start at
	// 5 and so don't upset that record.
	int unit = Look::Maps;
	for (size_t i = 0; i < look.parameters->size(); ++i) {
		const Look::Parameter& value = (*look.parameters)[i];
		switch (look.program->parameters[i].type) {
		case Parameter::Float:
			glUniform1f(variant.locations[i], value.value.x);
			break;
		case Parameter::Vector:
			glUniform4fv(variant.locations[i], 1, &value.value.x);
			break;
		case Parameter::Texture:
			BindTexture(unit++, (value.texture ? value.texture : Texture::White())->OnCard());
			break;
		}
	}
}

uint32_t CallDrawer::FeaturesOf(const Look& look, uint32_t ofView) {
	// Blending needs the opacity for itself, so such a look can't store the ambient share there.
	if (look.blend != Look::Blend::Off) ofView &= ~uint32_t(Look::AmbientShare);
	return look.features | ofView;
}

void CallDrawer::SwitchTo(const Look& next, uint32_t features) {
	const Look* last = std::exchange(look, &next);
	// Taken from the view's features, before FeaturesOf drops the bit for a blended look: SetBlend
	// needs to know what the picture holds.
	const bool opaque = features & Look::AmbientShare;
	const Shader::Program::Variant& variant = next.program->Get(FeaturesOf(next, features));
	if (variant.program != program) glUseProgram(program = variant.program);
	for (int i = 0; i < Look::Maps; ++i)
		if (next.maps[i] && next.maps[i] != bound[i])
			BindTexture(i, *const_cast<Texture::Card*>(bound[i] = next.maps[i]));
	// Done even if the program stays, since looks that share it may differ in these values.
	if (next.parameters) SetParameters(next, variant);

	if (!last || last->twoSided != next.twoSided) next.twoSided ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
	if (!last || last->blend != next.blend) SetBlend(next.blend, opaque);
	if (!last || last->writesDepth != next.writesDepth) glDepthMask(next.writesDepth);
	if (!Gl::Can().clipControl && (!last || last->queue != next.queue)) SetLayer(next.queue);
}

void CallDrawer::DrawColours(const Pass& pass, size_t from, size_t to, uint32_t features) {
	if (from == to) return;
	lastView = features;
	Prepare();
	glBindVertexArray(corners);
	look = nullptr;
	mesh = nullptr;
	program = 0;
	mirrored = -1;
	viewMirrored = pass.mirrored;
	std::fill(std::begin(bound), std::end(bound), nullptr);
	// A processor that draws would wait for the whole picture: it begins with these while the next ones are prepared.
	constexpr int64_t AtATime = 20000; // triangles
	int64_t begun = StatisticsNow().triangles;
	for (size_t i = from; i < to; ++i) {
		const DrawCall& call = pass.calls[i];
		if (look != call.look) SwitchTo(*call.look, features);
		if (call.question) glBeginQuery(GL_ANY_SAMPLES_PASSED, call.question);
		if (program) {
			Draw(call);
			++StatisticsNow().colourDraws;
		}
		if (call.question) glEndQuery(GL_ANY_SAMPLES_PASSED);
		if (Gl::Can().onProcessor && StatisticsNow().triangles - begun > AtATime) {
			glFlush();
			begun = StatisticsNow().triangles;
		}
	}
	// Whoever draws next finds these as usual; with depth writing off, even a clear would leave
	// the depths as they were. Culling and winding stay as the last call set them.
	glDisable(GL_BLEND);
	glDisable(GL_POLYGON_OFFSET_FILL);
	glDepthMask(true);
}

void CallDrawer::DrawDepths(const Pass& pass, const Mat4& toLamp) {
	static GlProgram solid("depth"), clipped("depth", "#define CLIPPED\n");
	Prepare();
	glBindVertexArray(corners);
	mesh = nullptr;
	mirrored = -1;
	viewMirrored = false;
	int state = -1;
	for (const DrawCall& call : pass.calls) {
		const bool holes = (call.look->features & Look::Clipped) && call.look->maps[Look::Base];
		// Bit 0 is holes, bit 1 both sides: a two-sided clipped surface gives 3. The matrix goes
		// along with a change of state because a program keeps its own uniforms.
		if (const int wanted = holes | call.bothSides << 1; wanted != state) {
			state = wanted;
			(holes ? clipped : solid).Use();
			glUniformMatrix4fv(0, 1, false, &toLamp[0][0]);
			call.bothSides ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
		}
		if (holes) BindTexture(0, *call.look->maps[Look::Base]);
		Draw(call);
		++StatisticsNow().shadowDraws;
	}
}

} // namespace Torvella::Engine

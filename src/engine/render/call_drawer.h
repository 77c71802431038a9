#pragma once

#include "engine/render/render_world.h"
#include "engine/render/shader_program.h"

namespace Torvella::Engine {

/// Sends passes to the card: switches only what differs from one call to the next.
class CallDrawer {
public:
	/// Brings the instances of all passes of a view to the card at once.
	void Send(const std::vector<Instance>& instances);
	/// Compiles what is needed to draw them: not in the middle of a ride, when one of them first comes into view.
	static void MakeReady(const std::vector<const Look*>& looks, uint32_t features);
	/// `from`..`to`: of the pass's calls. `features`: the `Look::Feature`s of the view.
	void DrawColours(const Pass& pass, size_t from, size_t to, uint32_t features);
	void DrawDepths(const Pass& pass, const Mat4& toLamp);

private:
	void Prepare();
	void SwitchTo(const Look& look, uint32_t features);

	void Draw(const DrawCall& call);

	uint32_t generation = 0;
	GLuint corners = 0; // the vertex array
	/// The instances of the last few views: the card may still read some of them.
	struct InstanceBuffer {
		GLuint buffer = 0;
		size_t room = 0; // bytes
	};
	std::array<InstanceBuffer, 6> sent;
	GLuint instances = 0; // the buffer of this view
	const Look* look = nullptr;
	const void* mesh = nullptr; // bound to `corners`
	GLuint program = 0;
	const Texture::Card* bound[Look::Maps] = {};
	int mirrored = -1; // the winding as last set
	bool viewMirrored = false;
};

void BindTexture(int unit, Texture::Card& texture); // its colours read as light
/// The parameters of a shader by path, for its program in use.
void SetParameters(const Look& look, const Shader::Program::Variant& variant);

} // namespace Torvella::Engine

#pragma once

#include "engine/render/card/shader_program.h"
#include "engine/render/view/render_world.h"

namespace Torvella::Engine {

/// Sends passes to the card: switches only what differs from one call to the next.
class CallDrawer {
public:
	/// Brings the instances of all passes of a view to the card at once.
	void Send(const std::vector<Instance>& instances);
	/// `from`..`to`: of the pass's calls. `features`: the `Look::Feature`s of the view.
	void DrawColours(const Pass& pass, size_t from, size_t to, uint32_t features);
	void DrawDepths(const Pass& pass, const Mat4& toLamp);
	/// Of the program that draws a look in such a view.
	static uint32_t FeaturesOf(const Look& look, uint32_t ofView);
	static uint32_t LastView() { return lastView; } // its features

private:
	void Prepare();
	void SwitchTo(const Look& look, uint32_t features);

	void Draw(const DrawCall& call);

	static inline uint32_t lastView = 0;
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

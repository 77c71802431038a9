#pragma once

#include <map>

#include "engine/render/card/gl_context.h"
#include "engine/render/material.h"

namespace Torvella::Engine {

/// A program of our own passes: the file content/Shaders/NAME.glsl, compiled on first use and again in another context.
class GlProgram {
public:
	/// `defines`: lines that stand before its text.
	explicit GlProgram(const char* name, std::string defines = "") : name(name), defines(std::move(defines)) {}
	bool Use();                 // false when it does not compile; the log says why
	static inline int made = 0; // of all kinds, since the start

private:
	const char* name;
	std::string defines;
	GLuint program = 0;
	uint32_t generation = 0;
};

/// Draws with the program in use over all that is bound: one triangle whose corners the program makes itself.
void DrawWholePicture();

struct Shader::Program {
	enum class Kind { Lit, Unlit, Additive, Sky };
	struct Parameter {
		std::string name;
		Property property;
		enum Type { Float, Vector, Texture } type = Float;
		Vec4 initial{0};
	};
	struct Variant {
		GLuint program = 0;
		std::vector<GLint> locations; // of the parameters
	};

	std::string name;
	std::string surface; // the file of a shader by path; empty for the built-in ones
	Kind kind = Kind::Lit;
	bool blended = false, twoSided = false;
	bool setsCoat = false; // a shader by path that speaks of clear varnish
	std::vector<Parameter> parameters;
	uint64_t id = 0;

	/// The program for these `Look::Feature`s; number 0 when it does not compile.
	const Variant& Get(uint32_t features);
	bool Knows(uint32_t features) const { return generation == Gl::Generation() && variants.contains(features); }
	~Program();

private:
	std::map<uint32_t, Variant> variants;
	uint32_t generation = 0;
};

/// _Color is another name of _BaseColor, and so on; every other property is itself.
Property SameAs(Property property);

} // namespace Torvella::Engine

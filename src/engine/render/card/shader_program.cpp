/*
 * Turns GLSL files into programs and keeps them for as long as their context lasts. The text has
 * its includes filled in, gets a head with version and defines, and is compiled twice, as vertex
 * and as fragment stage. GlProgram does this for one fixed file, while Shader::Load() sorts a
 * shader's lines into settings, parameters and surface text, around which Program::Get() compiles
 * one variant per set of features. When the context's generation changes, the programs are made
 * again at their next use.
 */
#include "engine/render/card/shader_program.h"

#include <sstream>

#include "engine/core/log.h"
#include "engine/core/resources.h"
#include "engine/core/text.h"
#include "engine/render/view/call_drawer.h"
#include "engine/render/view/look.h"
#include "engine/render/view/reflections.h"

namespace Torvella::Engine {

// Text

static std::optional<std::string> FileText(std::string_view path) {
	const auto file = Resources::Find(path, {".glsl"});
	return file ? Files::TryReadText(*file) : std::nullopt;
}

/// The file with its #include lines replaced by the files' texts; "own" stands for the surface of a shader by path.
static std::string WithIncludes(const std::string& text, const std::string& own) {
	// Included files are expanded in turn, so they must not include each other in a circle. The
	// text for "own" goes in as it is, and a file that is not found leaves an empty line.
	std::istringstream lines(text);
	std::string whole, line;
	while (std::getline(lines, line)) {
		if (line.starts_with("#include \"")) {
			// 10 characters stand before the name and one quote after it: #include "fog" has 14,
			// so 14 - 11 = 3 are taken. Nothing may follow the closing quote.
			const std::string name = line.substr(10, line.size() - 11);
			whole += name == "own" ? own : WithIncludes(FileText("Shaders/" + name).value_or(""), own);
		} else
			whole += line;
		whole += '\n';
	}
	return whole;
}

// GLSL wants #version before all else, and the defines must precede the text that asks for them;
// hence the whole head goes in front of the file.
static std::string Head(const char* stage, std::string_view defines) {
	std::string head = Gl::Can().es ? "#version 320 es\n"
									  "precision highp float;\nprecision highp int;\nprecision highp sampler2D;\n"
									: "#version 450 core\n";
	if (Gl::Can().clipControl) head += "#define CLIP_CONTROL\n";
	if (!Gl::Can().srgbAsStored) head += "#define ALWAYS_AS_LIGHT\n";
	if (Gl::Can().onProcessor) head += "#define ON_PROCESSOR\n";
	return head + "#define " + stage + "\n" + std::string(defines);
}

// Programs

static GLuint CompileStage(std::string_view name, GLenum stage, const std::string& text) {
	const GLuint shader = glCreateShader(stage);
	const char* start = text.c_str();
	glShaderSource(shader, 1, &start, nullptr);
	glCompileShader(shader);
	GLint fine = 0;
	glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
	if (fine) return shader;
	char why[2000] = "";
	glGetShaderInfoLog(shader, sizeof why, nullptr, why);
	Log::Error("[Grafica] Shader '" + std::string(name) + "' does not compile: " + why);
	glDeleteShader(shader);
	return 0;
}

/// 0 when it does not compile or there is no context; the log says why.
static GLuint CompileProgram(std::string_view name, std::string_view file, const std::string& own,
							 std::string_view defines) {
	if (!Gl::Generation()) return 0;
	const auto text = FileText("Shaders/" + std::string(file));
	if (!text) {
		Log::Error("[Grafica] There is no content/Shaders/" + std::string(file) + ".glsl");
		return 0;
	}
	const std::string whole = WithIncludes(*text, own);
	const GLuint vertex = CompileStage(name, GL_VERTEX_SHADER, Head("VERTEX", defines) + whole);
	const GLuint fragment = vertex ? CompileStage(name, GL_FRAGMENT_SHADER, Head("FRAGMENT", defines) + whole) : 0;
	// Covers both stages, as the fragment stage is not tried after a failed vertex stage. Deleting
	// shader 0 does nothing.
	if (!fragment) {
		glDeleteShader(vertex);
		return 0;
	}
	++GlProgram::made;
	const GLuint program = glCreateProgram();
	glAttachShader(program, vertex);
	glAttachShader(program, fragment);
	glLinkProgram(program);
	for (const GLuint shader : {vertex, fragment}) {
		glDetachShader(program, shader); // or the driver keeps its text and all that it made of it
		glDeleteShader(shader);
	}
	GLint fine = 0;
	glGetProgramiv(program, GL_LINK_STATUS, &fine);
	if (fine) return program;
	char why[2000] = "";
	glGetProgramInfoLog(program, sizeof why, nullptr, why);
	Log::Error("[Grafica] Shader '" + std::string(name) + "' does not link: " + why);
	glDeleteProgram(program);
	return 0;
}

bool GlProgram::Use() {
	// The generation is noted even if compiling fails, so a broken program is tried, and logged,
	// once per context and not in each frame.
	if (generation != Gl::Generation()) {
		generation = Gl::Generation();
		program = CompileProgram(name, name, "", defines);
	}
	glUseProgram(program);
	return program != 0;
}

// Core OpenGL draws nothing without a vertex array, even where no corner is read from one, so an
// empty one is made per context. Culling stays off afterwards; whoever needs it must turn it on
// again.
void DrawWholePicture() {
	static GLuint noCorners = 0;
	static uint32_t generation = 0;
	if (generation != Gl::Generation()) glGenVertexArrays(1, &noCorners);
	generation = Gl::Generation();
	glBindVertexArray(noCorners);
	glDisable(GL_CULL_FACE);
	glDrawArrays(GL_TRIANGLES, 0, 3);
}

// Shaders

Shader::Shader(std::unique_ptr<Program> program) : program(std::move(program)) {
	// The parameter of the same name hides the member and has been moved from, hence `this->`.
	// Numbers start at 1, so 0 stays the mark of a program without a shader.
	static uint64_t lastId = 0;
	this->program->id = ++lastId;
}
Shader::~Shader() = default;
const std::string& Shader::Name() const { return program->name; }

static ShaderPtr BuiltIn(const char* name, Shader::Program::Kind kind) {
	auto program = std::make_unique<Shader::Program>();
	program->name = name;
	program->kind = kind;
	return std::make_shared<Shader>(std::move(program));
}
ShaderPtr Shader::Lit() {
	static const ShaderPtr shader = BuiltIn("Lit", Program::Kind::Lit);
	return shader;
}
ShaderPtr Shader::Unlit() {
	static const ShaderPtr shader = BuiltIn("Unlit", Program::Kind::Unlit);
	return shader;
}
ShaderPtr Shader::Additive() {
	static const ShaderPtr shader = BuiltIn("Additive", Program::Kind::Additive);
	return shader;
}

// Takes "vec4(1, 0.5, 0)" as well as "1": what stands up to the bracket is skipped, so that the 4
// of "vec4" is not read as a number, and commas become spaces. The first gives (1, 0.5, 0, 0), the
// second (1, 0, 0, 0).
static Vec4 ReadNumbers(std::string text) {
	Vec4 value(0);
	const size_t open = text.find('(');
	if (open != text.npos) text = text.substr(open + 1);
	std::replace(text.begin(), text.end(), ',', ' ');
	std::istringstream numbers(text);
	for (int i = 0; i < 4 && numbers >> value[i]; ++i) {
	}
	return value;
}

/// "uniform float _Name = 1;": takes note of the parameter and leaves its declaration without the value.
static std::string ReadParameter(const std::string& line, Shader::Program& program) {
	using Parameter = Shader::Program::Parameter;
	std::istringstream words(line);
	std::string uniform, type, name;
	words >> uniform >> type >> name;
	// Without spaces the word still has its value attached: "_Gloss=0.5;" becomes "_Gloss".
	name = name.substr(0, name.find_first_of(";="));
	const size_t equals = line.find('='), end = line.find(';');
	Parameter parameter{name, SameAs(std::string_view(name)), Parameter::Float, Vec4(0)};
	if (type == "vec4")
		parameter.type = Parameter::Vector;
	else if (type == "sampler2D")
		parameter.type = Parameter::Texture;
	else if (type != "float")
		Log::Warning("[Grafica] " + program.name + ": a parameter can't be a " + type);
	// An equals sign behind the semicolon belongs to a comment and sets no value.
	if (equals != line.npos && equals < end) parameter.initial = ReadNumbers(line.substr(equals + 1, end - equals - 1));
	program.parameters.push_back(parameter);
	// GLSL ES allows no initial value on a uniform, so it lives on in `parameters` alone.
	return "uniform " + type + " " + name + ";";
}

static void ReadPragma(const std::string& line, Shader::Program& program) {
	using Kind = Shader::Program::Kind;
	std::istringstream words(line);
	std::string word;
	for (words >> word; words >> word;) {
		if (word == "lit")
			program.kind = Kind::Lit;
		else if (word == "unlit")
			program.kind = Kind::Unlit;
		else if (word == "additive")
			program.kind = Kind::Additive;
		else if (word == "sky")
			program.kind = Kind::Sky;
		else if (word == "blended")
			program.blended = true;
		else if (word == "two_sided")
			program.twoSided = true;
		else if (word.starts_with("//"))
			return;
		else
			Log::Warning("[Grafica] " + program.name + ": unknown word after #pragma: " + word);
	}
}

// Null when the file is missing or its likeliest variant does not compile. Without a context
// nothing can be tried, and the shader is returned untested.
ShaderPtr Shader::Load(std::string_view path) {
	const auto text = FileText(path);
	if (!text) return nullptr;
	auto program = std::make_unique<Program>();
	program->name = path;
	std::istringstream lines(*text);
	std::string line;
	while (std::getline(lines, line)) {
		if (line.starts_with("#pragma "))
			ReadPragma(line, *program);
		else
			program->surface += line.starts_with("uniform ") ? ReadParameter(line, *program) : line;
		program->surface += '\n';
	}
	program->setsCoat = program->surface.find("coat") != std::string::npos;
	auto shader = std::make_shared<Shader>(std::move(program));
	if (!Gl::Generation()) return shader;
	// Whether it compiles shows in the variant that will most likely be drawn.
	const Material plain(shader);
	const uint32_t features =
		shader->Get().kind == Program::Kind::Sky
			? Reflections::SkyFeatures()
			: CallDrawer::FeaturesOf(Material::Values::ResolvedOf(plain).look, CallDrawer::LastView());
	// The variant compiled for this test stays in the map, ready for drawing with the same
	// features.
	return shader->Get().Get(features).program ? shader : nullptr;
}

Shader::Program::~Program() {
	if (generation == Gl::Generation())
		for (const auto& [features, variant] : variants) glDeleteProgram(variant.program);
}

// The reference stays good while further variants are added, since a map does not move its
// entries, but ends when a new context clears them. A call that compiles also changes the program
// in use.
const Shader::Program::Variant& Shader::Program::Get(uint32_t features) {
	if (generation != Gl::Generation()) {
		// No glDeleteProgram here: the names went with their context.
		variants.clear();
		generation = Gl::Generation();
	}
	const auto known = variants.find(features);
	if (known != variants.end()) return known->second;

	// The maps are given as bit positions and need the shift; the other features are masks
	// already.
	static constexpr std::pair<uint32_t, const char*> Defines[] = {{1u << Look::Base, "BASE_MAP"},
																   {1u << Look::Metal, "METAL_MAP"},
																   {1u << Look::Normal, "NORMAL_MAP"},
																   {1u << Look::Occlusion, "OCCLUSION_MAP"},
																   {1u << Look::Emission, "EMISSION_MAP"},
																   {Look::Clipped, "CLIPPED"},
																   {Look::SunShadows, "SUN_SHADOWS"},
																   {Look::SpotShadows, "SPOT_SHADOWS"},
																   {Look::Samples, "SAMPLES"},
																   {Look::Coat, "COAT"},
																   {Look::Mirrors, "MIRRORS"},
																   {Look::AmbientShare, "AMBIENT_SHARE"},
																   {Look::Plain, "PLAIN"},
																   {Look::Fog, "FOG"},
																   {Look::FewLamps, "FEW_LAMPS"},
																   {Look::NoLamps, "NO_LAMPS"}};
	std::string defines = kind == Kind::Lit ? "#define LIT\n" : kind == Kind::Additive ? "#define ADDITIVE\n" : "";
	if (!surface.empty()) defines += "#define OWN_SURFACE\n";
	for (const auto& [bit, word] : Defines)
		if (features & bit) defines += std::string("#define ") + word + "\n";

	Variant variant;
	variant.program = CompileProgram(name, kind == Kind::Sky ? "sky" : "surface", surface, defines);
	// glUniform1i writes to the program in use, so it must be this one before the texture units
	// are set.
	if (variant.program) glUseProgram(variant.program);
	int unit = Look::Maps;
	for (const Parameter& parameter : parameters) {
		const GLint location = variant.program ? glGetUniformLocation(variant.program, parameter.name.c_str()) : -1;
		if (parameter.type == Parameter::Texture && location >= 0) glUniform1i(location, unit);
		// Counted even if the compiler dropped the texture. With two textures of which the first
		// is unused, the second still reads unit Look::Maps + 1, so units are the same in each
		// variant.
		if (parameter.type == Parameter::Texture) ++unit;
		// A missing parameter is entered as -1, which keeps locations[i] in step with
		// parameters[i].
		variant.locations.push_back(location);
	}
	// A failed variant is kept as well, with program 0, so it is not compiled again in this
	// context.
	return variants.emplace(features, std::move(variant)).first->second;
}

} // namespace Torvella::Engine

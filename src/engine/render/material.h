#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/maths.h"
#include "engine/render/texture.h"

namespace Torvella::Engine {

/// The name of a material's property, turned into a number once. Make it a constant where it is used every frame.
class Property {
public:
	Property(const char* name) : Property(std::string_view(name)) {}
	Property(std::string_view name);
	bool operator==(const Property&) const = default;
	uint32_t index;
};

/// How a surface is drawn. Built in: "Lit", "Unlit", "Additive"; others by their path ("Shaders/Sea"). How such a file
/// is written stands at the top of content/Shaders/surface.glsl.
class Shader {
public:
	static std::shared_ptr<Shader> Lit();
	static std::shared_ptr<Shader> Unlit();    // texture times colour, colours above 1 glow
	static std::shared_ptr<Shader> Additive(); // light laid over what is behind
	/// None when there is no such file or it does not compile (one line in the log says why).
	static std::shared_ptr<Shader> Load(std::string_view path);

	const std::string& Name() const;
	bool Has(Property property) const;
	struct Program;
	explicit Shader(std::unique_ptr<Program> program);
	~Shader();
	Program& Get() const { return *program; }

private:
	std::unique_ptr<Program> program;
};
using ShaderPtr = std::shared_ptr<Shader>;

/// A surface's look: a shader and its properties by name. Shared by all that wear it.
///
/// "Lit" knows, with their defaults:
///   _BaseColor (white) _BaseMap · _Metallic (0) _Smoothness (0.5) _MetallicGlossMap (metal in red, smoothness in
///   alpha) _BumpMap _BumpScale (1) · _OcclusionMap _OcclusionStrength (1) · _EmissionColor (black) _EmissionMap
///   _ClearCoatMask (0) _ClearCoatSmoothness (0.95) · _Cutoff (0.5) _AlphaClip (0) · _Cull (2 = back faces hidden, 0 =
///   both sides shown) _Surface (0 = opaque, 1 = blended) _ZWrite
/// Colours are in display space, emission is linear and may exceed 1. _Color, _MainTex and _Glossiness are other names
/// of _BaseColor, _BaseMap and _Smoothness. Setting what the shader does not have does nothing.
class Material {
public:
	explicit Material(ShaderPtr shader, std::string name = "");
	static std::shared_ptr<Material> Create(std::string name, Colour base, float metallic = 0, float smoothness = 0.5f);
	std::shared_ptr<Material> Copy(std::string newName) const;
	/// From a file such as content/Materials/Ghost.json; null when there is none or it is broken:
	///     {"shader": "Unlit", "_BaseColor": [0.2, 0.6, 1, 0.4], "_Surface": 1, "_BaseMap": "Textures/Lines"}
	static std::shared_ptr<Material> Load(std::string_view path);

	std::string name;
	const uint64_t id;

	bool Has(Property property) const;
	void Set(Property property, Colour value);
	void Set(Property property, float value);
	void Set(Property property, Vec4 value);
	void Set(Property property, TexturePtr value);
	Colour GetColour(Property property) const;
	float GetFloat(Property property) const;
	Vec4 GetVector(Property property) const;
	TexturePtr GetTexture(Property property) const;
	/// Repeats and shifts every map of the material.
	void SetTiling(Vec2 scale, Vec2 offset = Vec2(0));
	Vec2 TilingScale() const;
	Vec2 TilingOffset() const;

	/// Switches that some materials ask for by word ("_EMISSION", "_ALPHATEST_ON", "_SURFACE_TYPE_TRANSPARENT").
	void Enable(std::string_view keyword, bool on = true);

	/// Drawing order: 2000 opaque, 2450 clipped, 3000 blended; what is set by hand stays. Surfaces that lie millimetres
	/// above each other need rising numbers: some phones can't tell them apart from afar.
	int Queue() const;
	void SetQueue(int queue);

	const ShaderPtr& GetShader() const { return shader; }
	void SetShader(ShaderPtr newShader); // properties with the same name stay

	struct Values; // what the renderer reads
	const Values& Get() const { return *values; }
	~Material();

private:
	ShaderPtr shader;
	std::unique_ptr<Values> values;
};
using MaterialPtr = std::shared_ptr<Material>;

/// Properties that one renderer changes for itself; the shared material stays as it is.
struct Overrides {
	struct Entry {
		Property property;
		Vec4 value{0}; // a colour in display space, a float in x
		TexturePtr texture;
	};
	std::vector<Entry> entries;

	void Set(Property property, Colour value);
	void Set(Property property, float value);
	void Set(Property property, TexturePtr value);
	void SetTiling(Vec2 scale, Vec2 offset = Vec2(0));
	const Entry* Find(Property property) const;
	void Clear() { entries.clear(); }
	bool Empty() const { return entries.empty(); }
};

} // namespace Torvella::Engine

#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>

#include "engine/render/card/texture_card.h"
#include "engine/render/material.h"

namespace Torvella::Engine {

/// The numbers of a surface, sent with every instance: surfaces that differ in these alone are drawn together.
struct SurfaceValues {
	Vec4 base{1};                   // light, opacity
	Vec4 finish{0, 0.5f, 0, 0.95f}; // metallic, smoothness, clear coat, its smoothness
	Vec4 emission{0, 0, 0, 1};      // light; w = strength of the occlusion map
	Vec4 tiling{1, 1, 0, 0};        // scale, offset
	Vec2 detail{1, 0.5f};           // strength of the normal map, opacity below which a clipped surface has holes
	bool operator==(const SurfaceValues&) const = default;
};

/// What the card has to be switched to before a surface can be drawn.
struct Look {
	enum Map { Base, Metal, Normal, Occlusion, Emission, Maps };
	/// Bits of the program's variants: first which maps it reads, then these.
	enum Feature : uint32_t {
		Clipped = 1 << Maps,
		Coat = 1 << 6, // clear varnish
		// Of the view:
		SunShadows = 1 << 8,
		SpotShadows = 1 << 9,
		Samples = 1 << 10,      // several a pixel
		Mirrors = 1 << 11,      // reflection probes
		AmbientShare = 1 << 12, // opacity tells how much of the light comes from all around
		Plain = 1 << 13,        // as cheap as can be
		Fog = 1 << 14,
		FewLamps = 1 << 15, // see the class
		NoLamps = 1 << 16,  // none of them is in view
	};
	enum class Blend : uint8_t { Off, Over, Add };
	/// Of a shader by path: its own parameters, in the order of their declaration.
	struct Parameter {
		Vec4 value{0};
		TexturePtr texture;
	};

	Shader::Program* program = nullptr;
	uint32_t features = 0;
	std::array<Texture::Card*, Maps> maps{}; // held by the material or the override
	std::shared_ptr<const std::vector<Parameter>> parameters;
	Blend blend = Blend::Off;
	bool twoSided = false, writesDepth = true, casts = true;
	int queue = 2000;

	bool operator==(const Look&) const = default;
	uint64_t Hash() const;
};

/// The properties of a material, and what comes of them.
struct Material::Values {
	struct Entry {
		Property property;
		Vec4 value{0};
		TexturePtr texture;
	};
	std::vector<Entry> entries;
	std::map<std::string, bool, std::less<>> keywords;
	std::optional<int> queue; // set by hand
	uint32_t version = 1;     // counts the changes

	const Entry* Find(Property property) const;

	/// How the surface is drawn, with a renderer's own properties if there are any.
	void Resolve(const Shader& shader, const Overrides* overrides, Look& look, SurfaceValues& values) const;

	/// The same without overrides, worked out once for all that wear the material. `hash` tells whether the look
	/// changed.
	struct Resolved {
		Look look;
		SurfaceValues surface;
		uint64_t hash = 0;
		uint32_t version = 0;
	};
	static const Resolved& ResolvedOf(const Material& material);
	static const std::set<const Material*>& All(); // that exist
	static uint64_t Changes();                     // of all materials together
	static uint64_t LookChanges(); // those that `ResolvedOf` found to need another look, not only other numbers

private:
	Resolved resolved;
};

} // namespace Torvella::Engine

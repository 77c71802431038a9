#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/maths.h"
#include "engine/core/node.h"
#include "engine/render/light.h"
#include "engine/render/material.h"

/// What engine parts are made of, seen from near, and the lamps that show it.
namespace Torvella::AllodolaSim {

enum class PbrKind {
	AluCast,
	AluMachined,
	CastIron,
	IronMachined,
	BoreHoned,
	SteelZinc,
	SteelBlack,
	SteelPolished,
	Gasket,
	RubberNBR,
	PlasticBlack,
	Ceramic,
	Nickel,
	PistonCrown,
	Brass,
	Copper,
	Cork,
	BrakeLining,
};

/// The kind's own name ("SteelZinc"); its material is called "M1_SteelZinc".
inline constexpr std::array<std::string_view, 18> PbrKindNames{
	"AluCast",    "AluMachined",   "CastIron", "IronMachined", "BoreHoned",    "SteelZinc",
	"SteelBlack", "SteelPolished", "Gasket",   "RubberNBR",    "PlasticBlack", "Ceramic",
	"Nickel",     "PistonCrown",   "Brass",    "Copper",       "Cork",         "BrakeLining"};

/// The look of every kind, made on first request from tileable patterns and kept for the life of the process; a
/// material that ships under `MatFolder` goes first.
class PBRWorkshopMaterials {
public:
	static constexpr std::string_view MatFolder = "AllodolaSim/EngineM1/Materials";
	static const std::vector<PbrKind>& All();
	static Engine::MaterialPtr Get(PbrKind kind);
	/// In the files of part models a material is only a name: "M1_" and the kind. Others stay as they are.
	static Engine::MaterialPtr InPlaceOf(const Engine::MaterialPtr& named);

	/// One surface of n × n pixels, row by row from the bottom.
	struct Maps {
		int n = 0;
		std::vector<Engine::Colour> albedo;
		std::vector<float> height;            // only for the normals
		std::vector<float> metal, smooth, ao; // 0..1
		float normalStrength = 1;

		Engine::Bytes NormalPixels() const; // RGBA, as the next two
		Engine::Bytes MetalSmoothPixels() const;
		Engine::Bytes OcclusionPixels() const;
		Engine::TexturePtr ToAlbedo(std::string name) const;
		Engine::TexturePtr ToNormal(std::string name) const;
		Engine::TexturePtr ToMetalSmooth(std::string name) const;
		Engine::TexturePtr ToOcclusion(std::string name) const;
	};
	static Maps Generate(PbrKind kind, int n);

	struct Textures {
		Engine::TexturePtr albedo, normal, metalSmooth, occlusion;
	};
	static Engine::MaterialPtr CreateMaterial(PbrKind kind, const Textures& textures);
	static void Configure(Engine::Material& material, PbrKind kind, const Textures& textures);

	// Noise, 0..1, that repeats after `period` lattice cells: every pattern tiles without a seam.
	static float Hash(int x, int y, int seed);
	static float VNoise(float x, float y, int px, int py, int seed);
	static float Fbm(float u, float v, int period, int octaves, int seed) {
		return Fbm2(u, v, period, period, octaves, seed);
	}
	static float Fbm2(float u, float v, int pu, int pv, int octaves, int seed);
	struct Cell {
		float f1, f2;  // to the nearest point and the next one, in cells
		float cellRnd; // 0..1, the nearest point's own
	};
	static Cell Voronoi(float u, float v, int cells, int seed);

	/// Lamps and reflections around the engine stand, once a scene; returns their root. `focus` (may be null) says
	/// where forward is.
	static Engine::Node& SetupStudio(const Engine::Node* focus, Engine::Vec3 centreWorld);
	static Engine::Light& StudioLight(Engine::Node& parent, std::string_view name, Engine::Vec3 position,
									  Engine::Vec3 target, Engine::Colour colour, float intensity, float angle,
									  bool shadows);
	static void SetSsao(bool on);
};

} // namespace Torvella::AllodolaSim

#pragma once

#include "engine/render/material.h"

namespace Torvella::Engine {

/// Light and air that surround the active scene; every scene starts with the defaults.
struct Environment {
	// Ambient light from above, around and below; one colour when all are equal. Display space times intensity.
	Colour ambientSky{0.21f, 0.23f, 0.26f}, ambientEquator{0.11f, 0.12f, 0.13f}, ambientGround{0.05f, 0.04f, 0.04f};
	float ambientIntensity = 1;
	void SetAmbient(Colour colour) { ambientSky = ambientEquator = ambientGround = colour; }

	enum class Fog { Off, Linear, ExponentialSquared };
	Fog fog = Fog::Off;
	Colour fogColour{0.5f, 0.5f, 0.5f};
	float fogDensity = 0.01f;         // exponential squared, 1/m
	float fogStart = 0, fogEnd = 300; // linear, m

	MaterialPtr sky; // null = the ambient colours as a gradient
	/// What metal mirrors: the sky, or without one a room with lamps and a window in the ambient colours, or in this
	/// one.
	std::optional<Colour> reflectionColour;
	float reflectionIntensity = 1;

	static Environment& Current();
};

/// How much the machine is asked to do. One record for the process.
struct Quality {
	float shadowDistance = 60; // m
	int shadowCascades = 4;    // 1..4
	int shadowResolution = 2048;
	int samples = 4; // MSAA
	/// False = the cheapest light: less memory for it, plainer shadows and highlights, no ambient occlusion.
	bool hdr = true;
	float renderScale = 1;
	int anisotropy = 8; // upper limit for all textures
	bool reflectionProbes = true;
	bool ambientOcclusion = false;
	int targetFrameRate = 60; // 0 = as fast as it goes
	bool verticalSync = true;
	float detailBias = 1;

	static Quality& Current();
};

} // namespace Torvella::Engine

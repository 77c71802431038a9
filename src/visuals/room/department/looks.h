#pragma once

#include "engine/render/material.h"

/// What the racing department's things are made of. Each material and its texture is made when it is first asked for,
/// and shared from then on.
namespace Torvella::AllodolaSim::RacingDepartmentDressing::Mats {

using Engine::TexturePtr;

// Surfaces with a pattern.
TexturePtr EpoxyTex();   // dark resin with light flecks
TexturePtr HazardTex();  // slanting stripes, yellow and black
TexturePtr StainTex();   // a ragged blot, clear at its edges
TexturePtr BrickTex();   // four bricks in each of eight courses
TexturePtr PegTex();     // four by four holes
TexturePtr PlasterTex(); // cloudy
TexturePtr WoodTex();    // grain along the second axis

struct Look {
	std::string_view key;
	Engine::Colour colour; // below full opacity it is see-through
	float metallic, smoothness;
	TexturePtr (*texture)() = nullptr;
	Engine::Colour emission{}; // in display space as all colours here; above 1 over-bright

	operator Engine::MaterialPtr() const;
};

// clang-format off
inline constexpr Look
	Epoxy         {"resina_epossidica", {1.00f, 1.00f, 1.00f}, 0.05f, 0.72f, EpoxyTex},
	Hazard        {"strisce_sicurezza", {1.00f, 1.00f, 1.00f}, 0,     0.50f, HazardTex},
	Stain         {"macchia_olio",      {0.02f, 0.02f, 0.02f, 0.55f}, 0, 0.85f, StainTex},
	Plaster       {"intonaco",          {1.00f, 1.00f, 1.00f}, 0,     0.12f, PlasterTex},
	Brick         {"mattoni",           {1.00f, 1.00f, 1.00f}, 0,     0.15f, BrickTex},
	Concrete      {"cemento",           {0.55f, 0.55f, 0.53f}, 0,     0.20f},
	Glass         {"vetro_tramonto",    {1.00f, 0.82f, 0.55f}, 0,     0.90f, nullptr, {1.6f, 1.152f, 0.672f}},
	Iron          {"ferro_nero",        {0.08f, 0.08f, 0.09f}, 0.60f, 0.40f},
	SteelGrey     {"acciaio_grigio",    {0.42f, 0.43f, 0.45f}, 0.70f, 0.45f},
	AirBlue       {"aria_blu",          {0.08f, 0.32f, 0.72f}, 0.30f, 0.60f},
	Galvanized    {"zincato",           {0.66f, 0.68f, 0.70f}, 0.80f, 0.50f},
	Brass         {"ottone",            {0.78f, 0.62f, 0.30f}, 0.90f, 0.60f},
	PlasticGrey   {"plastica_grigia",   {0.30f, 0.31f, 0.32f}, 0,     0.40f},
	ToolRed       {"rosso_utensili",    {0.72f, 0.05f, 0.04f}, 0.35f, 0.62f},
	ToolRedDark   {"rosso_cassetti",    {0.55f, 0.04f, 0.03f}, 0.35f, 0.55f},
	Alu           {"alluminio",         {0.82f, 0.83f, 0.85f}, 0.90f, 0.65f},
	Pegboard      {"pannello_forato",   {1.00f, 1.00f, 1.00f}, 0.40f, 0.40f, PegTex},
	Chrome        {"cromo_utensili",    {0.86f, 0.87f, 0.90f}, 1,     0.90f},
	HandleYellow  {"giallo_manici",     {0.95f, 0.72f, 0.05f}, 0,     0.60f},
	Rubber        {"gomma_nera",        {0.04f, 0.04f, 0.04f}, 0,     0.25f},
	CompressorBlue{"blu_compressore",   {0.05f, 0.20f, 0.55f}, 0.40f, 0.60f},
	CastGrey      {"ghisa",             {0.30f, 0.30f, 0.31f}, 0.60f, 0.30f},
	WelderBlue    {"blu_saldatrice",    {0.10f, 0.28f, 0.62f}, 0.30f, 0.55f},
	ArgonGrey     {"bombola_argon",     {0.36f, 0.42f, 0.38f}, 0.40f, 0.50f},
	CanRed        {"tanica_rossa",      {0.70f, 0.08f, 0.06f}, 0,     0.50f},
	CanBlue       {"tanica_blu",        {0.08f, 0.22f, 0.60f}, 0,     0.50f},
	BoxWhite      {"scatola_bianca",    {0.86f, 0.86f, 0.84f}, 0,     0.20f},
	Cardboard     {"cartone",           {0.60f, 0.45f, 0.28f}, 0,     0.15f},
	Wood          {"legno_banco",       {1.00f, 1.00f, 1.00f}, 0,     0.30f, WoodTex},
	CastBlue      {"ghisa_blu",         {0.12f, 0.24f, 0.45f}, 0.50f, 0.40f},
	MachineGreen  {"verde_macchina",    {0.18f, 0.36f, 0.30f}, 0.30f, 0.50f},
	PosterBlue    {"tabella_azzurra",   {0.78f, 0.86f, 0.95f}, 0,     0.30f},
	PosterCream   {"tabella_crema",     {0.95f, 0.92f, 0.82f}, 0,     0.30f},
	SignDark      {"cassonetto",        {0.05f, 0.05f, 0.06f}, 0.40f, 0.60f},
	NeonRed       {"neon_rosso",        {1.00f, 0.20f, 0.15f}, 0,     0.80f, nullptr, {3, 0.54f, 0.36f}},
	SignYellow    {"giallo_sicurezza",  {1.00f, 0.82f, 0.05f}, 0,     0.40f},
	LampGreen     {"smalto_lampada",    {0.12f, 0.30f, 0.22f}, 0.40f, 0.70f},
	Bulb          {"lampadina",         {1.00f, 0.95f, 0.85f}, 0,     0.90f, nullptr, {4, 3.68f, 3.12f}},
	HoseYellow    {"tubo_giallo",       {0.95f, 0.75f, 0.10f}, 0,     0.50f};
// clang-format on

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing::Mats

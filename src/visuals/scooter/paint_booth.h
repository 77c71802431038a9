#pragma once

#include <array>

#include "data/career/workshop_records.h"
#include "engine/core/node.h"

namespace Torvella::Engine {
class MeshRenderer;
}

/// The paint booth: what colours and finishes there are, what a job costs, and the paint on a scooter's body.
namespace Torvella::AllodolaSim::PaintBoothSystem {

inline constexpr int PaintCost = 180, SandCost = 25, PrimerCost = 35; // euros

struct Swatch {
	std::string_view name;
	Engine::Colour colour;
};
inline constexpr std::array<Swatch, 8> Colors{{
	{"Bianco Spino", {0.93f, 0.92f, 0.86f}},
	{"Rosso Corsa", {0.78f, 0.05f, 0.05f}},
	{"Azzurro Cina", {0.45f, 0.66f, 0.85f}},
	{"Verde Mela", {0.55f, 0.78f, 0.35f}},
	{"Nero", {0.04f, 0.04f, 0.05f}},
	{"Grigio Antracite", {0.22f, 0.23f, 0.25f}},
	{"Giallo Racing", {0.96f, 0.78f, 0.1f}},
	{"Arancio", {0.95f, 0.45f, 0.08f}},
}};
inline constexpr std::array<std::string_view, 4> Finishes{"Lucido", "Metallizzato", "Perlato", "Opaco"};

/// How a finish shines, 0..1; an unknown one like "Lucido".
void Finish(std::string_view finish, float& metallic, float& smoothness);

/// Paints the body panels and puts on the race number. A paint called "Originale" brings the factory's back. Returns
/// how many renderers were painted. `root` (the scooter's pitch pivot) and `paint` may be null.
int Apply(Engine::Node* root, const PaintState* paint);
/// One panel alone.
void PaintPanel(Engine::MeshRenderer& panel, Engine::Colour colour, std::string_view finish);
/// The number plates on both sides; 0 takes them off.
void RaceNumber(Engine::Node& root, int number, Engine::Colour colour);

} // namespace Torvella::AllodolaSim::PaintBoothSystem

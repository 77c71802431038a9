#pragma once

#include <array>

#include "data/catalogue/catalogue_records.h"
#include "engine/core/node.h"
#include "simulation/riding/seat_and_rims.h"

/// Tuned tyres and alloy rims in place of the model's own. What they weigh stands beside the rules of `WheelSystem`.
namespace Torvella::WheelSystem {

inline constexpr float TireOuterM = 0.203f, TireWidthM = 0.082f; // radius and width of the shop's tyre
inline constexpr std::string_view TireChild = "Gomma_3D", RimChild = "Cerchio_3D";

struct RimPaint {
	std::string_view name;
	Engine::Colour colour;
	float metallic, smooth; // 0..1
};
// clang-format off
inline constexpr std::array<RimPaint, 10> RimColors{{
	{"Diamantato",   {0.90f, 0.91f, 0.93f},  0.85f, 0.88f},
	{"Nero Lucido",  {0.02f, 0.02f, 0.025f}, 0.4f,  0.9f},
	{"Rosso Corsa",  {0.78f, 0.05f, 0.05f},  0.6f,  0.75f},
	{"Oro Ergal",    {0.83f, 0.62f, 0.18f},  0.9f,  0.7f},
	{"Azzurro Cina", {0.45f, 0.66f, 0.85f},  0.5f,  0.75f},
	{"Verde Mela",   {0.55f, 0.78f, 0.35f},  0.5f,  0.75f},
	{"Giallo Racing", {0.96f, 0.78f, 0.10f}, 0.5f,  0.75f},
	{"Arancio",      {0.95f, 0.45f, 0.08f},  0.5f,  0.75f},
	{"Bianco Spino", {0.93f, 0.92f, 0.86f},  0.2f,  0.7f},
	{"Antracite",    {0.22f, 0.23f, 0.25f},  0.6f,  0.6f},
}};
// clang-format on

/// `root` (the scooter), `tyre` and `rim` may be null: the model's own wheels show. `rimColour`: a name of `RimColors`;
/// another one leaves the rim as it was bought.
void Apply(Engine::Node* root, const PartData* tyre, const PartData* rim, std::string_view rimColour);
/// A tyre or rim for the shop's window, the rim in the colour that was applied last.
Engine::Node& BuildPreview(Engine::Node& parent, const PartData& part);

} // namespace Torvella::WheelSystem

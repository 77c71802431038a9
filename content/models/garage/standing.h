#pragma once

#include <string_view>

#include "engine/core/maths.h"

/// Where the game puts the stations' fittings in this room. Their shadows are baked into it.
namespace Torvella::Models {

struct Standing {
	std::string_view fitting;
	Engine::Vec3 at;   // m
	float degrees = 0; // about y
	float stretch = 1; // along its own x
};

// clang-format off
inline constexpr Standing Standings[] = {
	{"F_STATION_banco_prova",         {0, 0.121f, -0.05f}},
	{"F_Morsa",                       {4, 0.91f, -4.55f}},
	{"F_Tanica_miscela",              {2.7f, 0.91f, -4.75f}},
	{"F_STATION_postazione_dremel",   {3.4f, 0, -3.15f}},
	{"F_STATION_cavalletto_motore",   {1.45f, 0, -3}},
	{"F_STATION_banco_dima",          {-2.6f, 0, 0}},
	{"F_STATION_cabina_verniciatura", {-2.6f, 0, 3.4f}},
	{"F_Parete_fondo",                {-2.6f, 1.2f, 4.8f}},
	{"F_Parete_sx",                   {-4.1f, 1.2f, 3.4f}},
	{"F_Parete_dx",                   {-1.1f, 1.2f, 3.4f}},
	{"F_Filtri_soffitto",             {-2.6f, 2.42f, 3.4f}},
	{"F_Carrello_piani",              {0.35f, 0, -3},     -90, 2.6f},
	{"F_Carrello_gambe",              {0.35f, 0, -4.28f}, -90},
	{"F_Carrello_gambe",              {0.35f, 0, -3},     -90},
	{"F_Carrello_gambe",              {0.35f, 0, -1.72f}, -90},
	{"F_Carrello_testata",            {0.35f, 0, -1.7f},  -90},
	{"F_Carrello_testata",            {0.35f, 0, -4.3f},  90},
};
// clang-format on

} // namespace Torvella::Models

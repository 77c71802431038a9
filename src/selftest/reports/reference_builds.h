/*
 * Lists the tuned engines that the powertrain audit builds, each row naming a cylinder and the
 * parts to fit around it. Short constants stand for the longer catalogue ids, so that rows which
 * differ in a single part can be compared at a glance, such as the same engine with a 27/69, 29/68
 * or 30/68 primary. The rows are read in order and the report follows that order. A using
 * directive brings the short names into the enclosing namespace for every file that includes this
 * header, so a new one must not clash with names there.
 */
#pragma once

#include <string_view>

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

/// A proven set of tuned parts, by their ids. Empty = the racing level's.
struct ReferenceBuild {
	// Shown as the heading of the report and never looked up, so it can be worded freely.
	std::string_view label;
	// The rows are filled by position and all fields have the same type, so two swapped ids still
	// compile; keep the order cylinder, crank, crankcase, carburettor, exhaust, clutch, primary,
	// gearbox. The cylinder must be in the catalogue, as the audit refuses the row without it. The
	// views own no text, which is fine for the string literals used here but would not be for a
	// temporary string.
	std::string_view cylinder, crank, crankcase, carburettor, exhaust, clutch, primary, gearbox;
};

namespace ReferenceParts {
// clang-format off
inline constexpr std::string_view
	M200  = "cil_quattrinim200",
	M200S = "cil_quattrinim200s",
	E210  = "cil_egig210",
	A200  = "albero_quattrini_m200",
	A210  = "albero_egig_205_210_220",
	C200  = "carter_quattrini_quattrini_c200",
	C210  = "carter_egig_egig_one",
	V34   = "carburatore_dell_orto_dell_orto_vhsb_34",
	K35   = "carburatore_keihin_pwk_keihin_pwk_35_air_striker",
	K38   = "carburatore_keihin_pwk_keihin_pwk_38_air_striker",
	T38   = "carburatore_mikuni_mikuni_tmx_38",
	LS    = "scarico_quattrini_quattrini_la_sua",
	EU    = "scarico_egig_egig_unico",
	X200  = "scarico_calcolata_m200_racing",
	X210  = "scarico_calcolata_210_220_trofeo",
	F36   = "frizione_fabbri_racing_frizione_racing_multidisco_fabbri_racing_fb36",
	Q2    = "frizione_quattrini_frizione_racing_multidisco_quattrini_m2",
	H5    = "frizione_hartz_frizione_racing_multidisco_hartz5",
	CZ    = "frizione_crimaz_frizione_racing_multidisco_crimaz",
	P27   = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_27_69",
	P29   = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_29_68",
	P30   = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_30_68",
	P31   = "primaria_drt_fabbri_crimaz_primaria_a_denti_dritti_31_67",
	G45   = "cambio_drt_drt_cambio_completo_rinforzato_4_5_marce",
	X4    = "cambio_vari_4a_extra_lunga_23_45";
// clang-format on
} // namespace ReferenceParts

using namespace ReferenceParts;
// clang-format off
inline constexpr ReferenceBuild PowertrainConfigs[] = {
	{"Racing 144 (riferimento)", "cil_quattrinim1l60", "albero_quattrini_quattrini_albero_spalle_piene", "",
	 V34, "scarico_quattrini_quattrini_m3xc", F36, P27, "cambio_fabbri_fabbri_crociera_cambio_rinforzata"},
	{"Fabri 180 GT", "cil_fabbri180gt", "albero_fabbri_racing_fabbri_racing_albero_spalle_piene",
	 "carter_fabbri_fabbri_racing_180gt", V34, "scarico_falc_falc_racing_per_130_150_180", F36, P27, G45},
	{"Quattroni M200",                                      M200,  A200, C200, K35, LS,   Q2, P27, G45},
	{"Quattroni M200S",                                     M200S, A200, C200, K38, LS,   H5, P27, G45},
	{"Quattroni M200S + primaria 29/68",                    M200S, A200, C200, K38, LS,   H5, P29, G45},
	{"Quattroni M200 + primaria 29/68",                     M200,  A200, C200, K35, LS,   Q2, P29, G45},
	{"Quattroni M200 + primaria 30/68",                     M200,  A200, C200, K35, LS,   Q2, P30, G45},
	{"Quattroni M200S + primaria 30/68",                    M200S, A200, C200, K38, LS,   H5, P30, G45},
	{"Quattroni M200S + 30/68 + 4a 23/45",                  M200S, A200, C200, K38, LS,   H5, P30, X4},
	{"Quattroni M200S + 31/67 + 4a 23/45",                  M200S, A200, C200, K38, LS,   H5, P31, X4},
	{"Quattroni M200S + espansione calcolata M200 + 30/68", M200S, A200, C200, K38, X200, H5, P30, G45},
	{"Egik 210 + espansione calcolata 210/220 + 30/68",     E210,  A210, C210, T38, X210, CZ, P30, G45},
	{"Egik 210 + primaria 30/68",                           E210,  A210, C210, T38, EU,   CZ, P30, G45},
	{"Egik 210",                                            E210,  A210, C210, T38, EU,   CZ, P27, G45},
};
// clang-format on

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest

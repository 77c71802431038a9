/*
 * Turns the mounted chassis parts into the factors that the riding simulation uses. A fixed table
 * gives the effect of each known part, and Current walks the places on the scooter, looks up what
 * is installed there and combines the rows. The six disc brake places count only together, so
 * Current settles whether the kit is complete before it looks at single parts. Gates reports the
 * filled places and the complete kit to the assembly steps.
 */
#include "simulation/riding/chassis.h"

#include "simulation/engine/build_factory.h"

namespace Torvella::ChassisCatalog {

// clang-format off
static constexpr ChassisPartSpec Specs[] = {
	//                                                                            frame  fork   brake  precision
	{BarId,                                                          FnBar,       4,     1,     1,     0},
	{DamperId,                                                       FnDamper,    1,     1,     1,     0, true},
	{DiscConversionId,                                               FnDiscConv,  1,     1.6f,  1.7f,  0},
	{DiscHubId,                                                      FnDiscHub,   1,     1,     1.7f,  0},
	{"freni_vari_disco_freno_flottante_200_mm",                      FnDisc,      1,     1,     1.75f, 0},
	{"freni_vari_disco_freno_flottante_220_mm",                      FnDisc,      1,     1,     1.85f, 0},
	{"freni_brembo_brembo_pinza_freno_radiale_o_assiale",            FnCaliper,   1,     1,     1.9f,  0},
	{"freni_stage6_stage6_pinza_freno_radiale_o_assiale",            FnCaliper,   1,     1,     1.85f, 0},
	{"freni_sip_sip_pinza_freno_radiale_o_assiale",                  FnCaliper,   1,     1,     1.8f,  0},
	{HoseId,                                                         FnHose,      1,     1,     1.7f,  0},
	{"freni_vari_pompa_freno_al_manubrio",                           FnPump,      1,     1,     1.8f,  0},
	{"freni_newfren_newfren_ganasce_freno_intagliate_racing",        FnDrum,      1,     1,     1.1f,  0},
	{"freni_polini_polini_ganasce_freno_intagliate_racing",          FnDrum,      1,     1,     1.1f,  0},
	{"freni_malossi_malossi_ganasce_freno_intagliate_racing",        FnDrum,      1,     1,     1.1f,  0},
	{"sospensione_bitubo_ammortizzatore_bitubo_a_gas_regolabile",    FnShocks,    1,     1.1f,  1,     0.08f},
	{"sospensione_ohlins_ammortizzatore_ohlins_adattato",            FnShocks,    1,     1.12f, 1,     0.1f},
	{"sospensione_malossi_ammortizzatore_malossi_rs24",              FnShocks,    1,     1.08f, 1,     0.06f},
	{"sospensione_bgm_ammortizzatore_bgm_pro_sc",                    FnShocks,    1,     1.06f, 1,     0.05f},
	{"sospensione_sip_ammortizzatore_sip_performance",               FnShocks,    1,     1.05f, 1,     0.05f},
	{"sospensione_yss_ammortizzatore_yss",                           FnShocks,    1,     1.04f, 1,     0.04f},
	{"sospensione_carbone_ammortizzatore_carbone",                   FnShocks,    1,     1.03f, 1,     0.03f},
};
// clang-format on

const ChassisPartSpec* Spec(std::string_view partId) {
	// The result points into the static table, so it stays valid and nobody has to free it.
	const auto* found = std::ranges::find(Specs, partId, &ChassisPartSpec::id);
	return found != std::end(Specs) ? found : nullptr;
}

bool IsDiscKitFn(std::string_view function) { return std::ranges::find(DiscKit, function) != std::end(DiscKit); }
// True for a part in any of the six kit places, a pump or hose as much as the fork conversion.
bool IsDiscFork(const ChassisPartSpec* spec) { return spec && IsDiscKitFn(spec->function); }

bool NeedsReinforcement(float displacementCc, float powerCv) {
	// Power must exceed its limit, while displacement only has to reach its own: exactly 20 CV
	// passes without reinforcement, exactly 144 cc doesn't.
	return powerCv > VudazaruzoPowerLimitCv || displacementCc >= VudazaruzoBigBoreCc;
}

int DiscPartsInstalled(const SaveData& career, const OwnedVehicle* owned) {
	// The list holds at most one name per kit place, so the unsigned subtraction can't wrap
	// around.
	return int(std::size(DiscKit) - MissingDiscParts(career, owned).size());
}

std::vector<std::string> MissingDiscParts(const SaveData& career, const OwnedVehicle* owned) {
	std::vector<std::string> missing;
	// The index pairs a place with its name, so DiscKit and DiscKitNames must keep the same order
	// and length.
	for (size_t i = 0; i < std::size(DiscKit); ++i)
		if (!AllodolaBuildFactory::Installed(career, owned, DiscKit[i])) missing.emplace_back(DiscKitNames[i]);
	return missing;
}

std::vector<std::string> Gates(const SaveData& career, const OwnedVehicle* owned) {
	std::vector<std::string> gates;
	for (const std::string_view function : Functions)
		if (AllodolaBuildFactory::Installed(career, owned, function)) gates.emplace_back(function);
	if (MissingDiscParts(career, owned).empty()) gates.emplace_back(GateDiscKit);
	return gates;
}

/// Some parts count only once they are bolted on.
static bool Assembled(std::string_view function, const AllodolaVehicleState* state) {
	// Without assembly data there is nothing to check against, so what is mounted counts.
	if (!state || !state->assembly) return true;
	if (function == FnBar) return state->assembly->IsInstalled("barra_rinforzo_centrale");
	if (function == FnDamper) return state->assembly->IsInstalled("ammortizzatore_sterzo_regolabile");
	return true;
}

ChassisSetup Current(const SaveData& career, const OwnedVehicle* owned, const AllodolaVehicleState* state) {
	ChassisSetup setup;
	setup.discParts = DiscPartsInstalled(career, owned);
	// Must be known before the loop, which uses it both to admit the disc parts and to shut out
	// the drum shoes.
	setup.fork = setup.discParts == int(std::size(DiscKit));
	float discBrake = 1; // the best part of the kit decides

	for (const std::string_view function : Functions) {
		const PartPtr part = AllodolaBuildFactory::Installed(career, owned, function);
		const ChassisPartSpec* spec = part ? Spec(part->id) : nullptr;
		if (!spec) continue;
		if (IsDiscKitFn(function)) {
			// An incomplete kit leaves no trace: no braking, no fork rigidity, no disc size and no
			// caliper name.
			if (!setup.fork) continue;
			// The kit's factors aren't multiplied together. A 1.7 hose, a 1.75 disc and a 1.9
			// caliper give 1.9.
			discBrake = std::max(discBrake, spec->frontBrakeMul);
			setup.forkRigidity *= spec->forkRigidity;
			// The diameter comes from the part's id, so a disc without 220 in its id counts as 200
			// mm.
			if (function == FnDisc) setup.discDiaMm = part->id.find("220") != std::string::npos ? 220 : 200;
			if (function == FnCaliper) setup.caliperName = part->name;
			continue;
		}
		if (function == FnDrum && setup.fork) continue;
		if (function == FnShocks) setup.shockName = part->name;
		// A bar or damper that is installed but not yet bolted on stops here and changes nothing.
		if (!Assembled(function, state)) continue;
		setup.stiffness *= spec->stiffnessMul;
		setup.forkRigidity *= spec->forkRigidity;
		setup.frontBrakeMul *= spec->frontBrakeMul;
		setup.precision += spec->precision;
		setup.bar |= function == FnBar;
		setup.damper |= function == FnDamper;
		// Shock absorbers with a precision of 0.08 or more count as good. Weaker ones still add
		// their own precision and rigidity above.
		setup.shocks |= function == FnShocks && spec->precision >= 0.08f;
	}
	// Applied once after the loop, when the best factor of the whole kit is known.
	if (setup.fork) setup.frontBrakeMul *= discBrake;

	if (state && state->chassis) {
		// Without chassis state the clicks stay 0, and then even a mounted damper adds no damping.
		setup.clicks = std::clamp(state->chassis->damperClicks, 0, 16);
		if (state->chassis->barWelded) {
			setup.bar = true;
			// Takes the larger value instead of multiplying, so a bar both bolted and welded gives
			// 4 and not 16. The pointer isn't checked: the row for BarId has to stay in the table.
			setup.stiffness = std::max(setup.stiffness, Spec(BarId)->stiffnessMul);
		}
	}
	return setup;
}

} // namespace Torvella::ChassisCatalog

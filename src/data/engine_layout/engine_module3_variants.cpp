/*
 * Translates the parts fitted to the engine into the variant names that the module 3 models carry,
 * and assembles the model parts that the shop shows for one catalogue part. ExhaustVariant,
 * ClutchVariant and FlywheelVariant each turn one record into a name. ActiveVariants gathers the
 * three for VariantVisible to test model parts against, and Gates reads two of them. The previews
 * further down use the same functions, so the shop and the engine pick the same variant for a
 * part.
 */
#include "data/catalogue/part_function.h"
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"

namespace Torvella::EngineModule3Spec {

const VariantSet& DefaultVariants() {
	static const VariantSet variants{std::string(VarSiluro), std::string(VarFlyStd), std::string(VarClutchStd)};
	return variants;
}

std::string ExhaustVariant(const PartData* exhaust) {
	switch (ExhaustModelFor(exhaust)) {
	case ExhaustModel::PadellaBox:
	case ExhaustModel::SiluroTouring:
		return std::string(VarSiluro);
	case ExhaustModel::BananaSemi:
		return std::string(VarProma);
	// Models without a case above end here, so a value added to ExhaustModel shows VarQuattrini
	// until it gets its own case.
	default:
		return std::string(VarQuattrini);
	}
}

std::string ClutchVariant(const PartData* clutch) {
	// Without a clutch, or with a plate count other than exactly RacingCorkPlates, the standard
	// pack is drawn.
	const bool racing = clutch && clutch->corkPlates == RacingCorkPlates;
	return std::string(racing ? VarClutchRacing : VarClutchStd);
}

std::string FlywheelVariant(const PartData* ignition) {
	constexpr float lightBelowKg = 2;
	// A mass of 0 or less never counts as light, so such a record keeps the standard flywheel. The
	// upper bound is strict: 1.6 kg is light, 2.0 kg is not.
	const bool light = ignition && ignition->flywheelMassKg > 0 && ignition->flywheelMassKg < lightBelowKg;
	return std::string(light ? VarFlyRacing : VarFlyStd);
}

VariantSet ActiveVariants(const InstalledLookup& installed) {
	if (!installed) return DefaultVariants();
	// Each lookup result lives until the end of this full expression, so the raw pointers from
	// get() stay valid inside the calls. They must not be stored.
	return {ExhaustVariant(installed("Exhaust").get()), ClutchVariant(installed("Clutch").get()),
			FlywheelVariant(installed("Ignition").get())};
}

bool IsDefault(const M1Part* part) { return VariantVisible(part, nullptr); }

bool VariantVisible(const M1Part* part, const VariantSet* active) {
	// Parts without a variant belong to every configuration and show whatever the active set
	// holds.
	if (!part || part->variant.empty()) return true;
	// A null set means the defaults, while an empty set hides each part that names a variant.
	return (active ? *active : DefaultVariants()).contains(part->variant);
}

std::vector<std::string> Gates(const InstalledLookup& installed) {
	std::vector<std::string> gates;
	// No lookup means no gates, in line with DefaultVariants, whose clutch and exhaust open
	// neither.
	if (!installed) return gates;
	if (ClutchVariant(installed("Clutch").get()) == VarClutchRacing) gates.emplace_back(GateClutch4);
	if (ExhaustVariant(installed("Exhaust").get()) != VarSiluro) gates.emplace_back(GateExpansion);
	return gates;
}

// -------------------------------------------------------------------------------------------------- shop preview

namespace {

template <class Test>
void Take(std::vector<M1Part>& into, std::vector<M1Part> from, Test test) {
	// The parts are moved out of the function's own list, so a caller's list stays intact unless
	// it was moved in. The source order is kept, and the parts go behind what the target already
	// holds.
	for (M1Part& part : from)
		if (test(part)) into.push_back(std::move(part));
}

void Take(std::vector<M1Part>& into, std::vector<M1Part> from, std::initializer_list<std::string_view> ids) {
	Take(into, std::move(from), [&](const M1Part& part) { return IsOneOf(part.id, ids); });
}

PartPreview Cylinder() {
	PartPreview preview;
	preview.note = "gruppo termico 125 RU3 (Ø55 x 51)";
	Take(preview.parts, EngineModule1Spec::Parts(), [](const M1Part& part) {
		return IsOneOf(part.id, {"m1_cilindro", "m1_testata", "m1_pistone", "m1_spinotto"}) ||
			   part.id.starts_with("m1_fascia");
	});
	return preview;
}

PartPreview Ignition(const PartData& ignition) {
	const std::string variant = FlywheelVariant(&ignition);
	PartPreview preview;
	preview.dedicated =
		IsOneOf(ignition.id, {FlyRacingShopId, "accensione_allodola_volano_originale_elettronico_1_6_3_0_kg"});
	preview.note = variant == VarFlyRacing ? "volano alleggerito racing" : "volano originale con statore";
	// The stator is taken whatever its variant, so both flywheels are shown with it.
	Take(preview.parts, Parts(),
		 [&](const M1Part& part) { return part.variant == variant || part.id == "m3_statore"; });
	return preview;
}

PartPreview Exhaust(const PartData& exhaust) {
	const std::string variant = ExhaustVariant(&exhaust);
	PartPreview preview;
	preview.dedicated =
		IsOneOf(exhaust.id, {"scarico_allodola_siluro_ru3", "scarico_proma_proma_classica",
							 "scarico_quattrini_quattrini_m3xc", "scarico_falc_falc_racing_per_130_150_180"});
	preview.note = variant == VarSiluro  ? "Siluro RU3"
				   : variant == VarProma ? "espansione Proma"
										 : "espansione Quattroni M1L / Falk";
	Take(preview.parts, Parts(), [&](const M1Part& part) { return part.variant == variant; });
	return preview;
}

PartPreview Crankshaft() {
	PartPreview preview;
	preview.note = "albero motore RU3";
	Take(preview.parts, EngineModule2Spec::Parts(), [](const M1Part& part) {
		return part.id.starts_with("m2_semialbero") ||
			   IsOneOf(part.id, {"m2_perno_manovella", "m2_biella", "m2_gabbia_testa"});
	});
	return preview;
}

PartPreview Clutch(const PartData& clutch) {
	const bool racing = ClutchVariant(&clutch) == VarClutchRacing;
	PartPreview preview;
	preview.dedicated = racing || clutch.id == "frizione_allodola_3_dischi_originale";
	preview.note = racing ? "pacco 4 + 3 dischi" : "pacco originale 3 + 2 dischi";
	// The two packs come from different modules: the racing one is told by its variant in module
	// 3, the standard one by id prefixes in module 2. The two parts taken after this join either
	// pack.
	if (racing)
		Take(preview.parts, Parts(), [](const M1Part& part) { return part.variant == VarClutchRacing; });
	else
		Take(preview.parts, EngineModule2Spec::Parts(), [](const M1Part& part) {
			return part.id.starts_with("m2_disco_") || part.id.starts_with("m2_molla_frizione");
		});
	Take(preview.parts, EngineModule2Spec::Parts(), {"m2_mozzetto", "m2_piattello_spingidisco"});
	return preview;
}

PartPreview Carburettor(const PartData& carburettor) {
	PartPreview preview;
	preview.note = "Dell'Orta SHBC 19/19";
	preview.dedicated = carburettor.id == "carburatore_dell_orto_dell_orto_shbc_19_19";
	Take(preview.parts, Parts(),
		 {"m3_carburatore", "m3_vaschetta", "m3_coperchio_carburatore", "m3_fascetta", "m3_filtro_aria",
		  "m3_bocchettone"});
	return preview;
}

PartPreview Few(std::string_view note, std::vector<M1Part> module, std::initializer_list<std::string_view> ids) {
	PartPreview preview;
	preview.note = std::string(note);
	Take(preview.parts, std::move(module), ids);
	return preview;
}

} // namespace

PartPreview PreviewParts(const PartData* part) {
	const std::string function = PartFunction(part);
	if (function == "Cylinder") return Cylinder();
	if (function == "Ignition") return Ignition(*part);
	if (function == "Exhaust") return Exhaust(*part);
	if (function == "Clutch") return Clutch(*part);
	if (function == "Carburetor") return Carburettor(*part);
	if (function == PartFunctions::Crankshaft) return Crankshaft();
	if (function == "Gasket")
		return Few("guarnizione di base del 125 RU3", EngineModule1Spec::Parts(), {"m1_guarnizione_base"});
	if (function == PartFunctions::PrimaryDrive)
		return Few("primaria 24/61", EngineModule2Spec::Parts(), {"m2_pignone", "m2_corona"});
	if (function == PartFunctions::AirFilter)
		return Few("collettore Ø19 originale", Parts(), {"m3_collettore", "m3_guarnizione_collettore"});
	// A function without a branch above gives a preview with no parts and no note.
	return {};
}

} // namespace Torvella::EngineModule3Spec

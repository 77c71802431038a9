/*
 * Puts a paint job on the scooter by setting overrides on the panels' renderers, and builds the
 * plates of the race number. Apply goes through a fixed list of panels, picks the main or second
 * colour, lets PaintPanel write it and ends with RaceNumber, which removes or renews the plates. A
 * component on the plates then checks in each late frame whether the panels that carry them are
 * still mounted.
 */
#include "visuals/scooter/paint_booth.h"

#include <algorithm>

#include "engine/render/effects.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/tuning/tuning_part.h"

namespace Torvella::AllodolaSim::PaintBoothSystem {

using namespace Engine;

static constexpr std::string_view BodyPanels[] = {
	"ALD_scocca",         "ALD_cofano_dx",       "ALD_sportello_bauletto", "ALD_parafango_ant",  "ALD_cuffia_manubrio",
	"ALD_canotto_sterzo", "ALD_tachimetro_sede", "ALD_griglia_cofano",     "Nasello_Copristerzo"};
static constexpr std::string_view SecondColorPanels[] = {"ALD_cofano_dx", "ALD_sportello_bauletto",
														 "ALD_parafango_ant"};

void Finish(std::string_view finish, float& metallic, float& smoothness) {
	metallic = 0.05f, smoothness = 0.86f;
	if (finish == "Metallizzato") metallic = 0.65f, smoothness = 0.82f;
	if (finish == "Perlato") metallic = 0.35f, smoothness = 0.92f;
	if (finish == "Opaco") metallic = 0, smoothness = 0.12f;
}

void PaintPanel(MeshRenderer& panel, Colour colour, std::string_view finish) {
	float metallic, smoothness;
	Finish(finish, metallic, smoothness);
	const bool clearCoat = finish != "Opaco";
	// Starts from the overrides the panel has, so that others than these five stay. That is why a
	// matt finish writes its zeros: the clear coat of an earlier job would remain.
	Overrides look = panel.GetOverrides();
	look.Set("_BaseColor", colour);
	look.Set("_Metallic", metallic);
	look.Set("_Smoothness", smoothness);
	look.Set("_ClearCoatMask", clearCoat ? 1.f : 0.f);
	look.Set("_ClearCoatSmoothness", clearCoat ? 0.95f : 0.f);
	panel.SetOverrides(std::move(look));
}

int Apply(Node* root, const PaintState* paint) {
	if (!root || !paint) return 0;
	const bool painted = !paint->colorName.empty() && paint->colorName != "Originale";
	int count = 0;
	for (const std::string_view panel : BodyPanels) {
		const Node* part = root->Find(panel);
		if (!part) continue;
		const bool second =
			paint->bicolor && std::ranges::find(SecondColorPanels, panel) != std::end(SecondColorPanels);
		for (MeshRenderer* renderer : part->AllBelow<MeshRenderer>()) {
			const Node& node = renderer->node();
			// AllBelow also reaches parts nested in this one, and tuning parts. The former are
			// painted under their own name if the list has it; the latter keep their look.
			if (!AllodolaModelParts::OwnedBy(node, *part) || node.GetInParents<TuningPart>()) continue;
			if (painted) {
				PaintPanel(*renderer, second ? paint->second : paint->main, paint->finish);
				++count;
			} else {
				renderer->ClearOverrides();
			}
		}
	}
	// Both carriers of the plates are in the list for the second colour, so the number gets
	// whichever of the two colours its panel does not have.
	RaceNumber(*root, painted ? paint->raceNumber : 0, paint->bicolor ? paint->main : paint->second);
	return count;
}

namespace {

constexpr std::string_view PlateCarriers[] = {"ALD_cofano_dx", "ALD_sportello_bauletto"}; // right, left

/// Plates go with the panels that carry them: one that is off the scooter leaves no number in the air.
class RaceNumberPlates final : public Component {
public:
	void OnLateFrame() override { Show(); }
	void Show() const {
		Node* scooter = node().Parent();
		const bool hasPanels = AllodolaModelParts::Find(scooter, "ALD_scocca"); // not so when built of boxes
		for (size_t side = 0; side < std::size(PlateCarriers); ++side) {
			const std::string_view carrier = PlateCarriers[side];
			// Mounted is also true for a part the model never had, hence the search first. Without
			// a carrier, plates show only if ALD_scocca is missing too.
			const bool there =
				AllodolaModelParts::Find(scooter, carrier) ? AllodolaModelParts::Mounted(scooter, carrier) : !hasPanels;
			for (const char* piece : {"Tabella_", "Numero_"})
				if (Node* plate = node().Child(piece + std::to_string(side))) plate->SetActive(there);
		}
	}
};

} // namespace

void RaceNumber(Node& root, int number, Colour colour) {
	static constexpr std::string_view Name = "NumeroGara";
	if (number <= 0) return TuningPart::Remove(root, Name);
	// Bianco Spino adds up to 0.93 + 0.92 + 0.86 = 2.71 and turns black; Giallo Racing, at 1.84,
	// stays.
	const bool tooPale = colour.r + colour.g + colour.b > 2.6f; // on a white plate
	if (tooPale) colour = {0, 0, 0};
	Node* plates = TuningPart::Renew(root, Name, TuningPart::Plan(number, colour.r, colour.g, colour.b));
	if (!plates) return;

	const MaterialPtr white = AllodolaMaterials::Get("tabella_numero", {0.96f, 0.96f, 0.94f}, 0, 0.4f);
	for (const int side : {0, 1}) {
		// The plate, 4 mm thick and centred 4 mm off the panel, ends at 6 mm; the digits stand
		// clear of it at 8 mm.
		const float outwards = side == 0 ? 1 : -1;
		Vec3 at{outwards * 0.2f, 0.45f, 0.2f};
		Box panel;
		if (AllodolaModelParts::LocalBounds(&root, PlateCarriers[side], panel))
			at = panel.Centre() + Vec3{outwards * panel.Size().x / 2, 0, 0};
		AllodolaVisualPrim::Box(*plates, "Tabella_" + std::to_string(side), at + Vec3{outwards * 0.004f, 0, 0},
								{0.004f, 0.13f, 0.17f}, white);

		Node& digits = Node::Create("Numero_" + std::to_string(side), plates);
		digits.SetLocalPose(at + Vec3{outwards * 0.008f, 0, 0}, Euler(0, -90 * outwards, 0));
		TextMesh& text = digits.Add<TextMesh>();
		text.text = std::to_string(number);
		text.anchor = TextAnchor::MiddleCentre;
		text.align = TextMesh::Align::Centre;
		text.characterSize = 0.011f;
		text.fontSize = 120;
		text.colour = colour;
	}
	plates->Add<RaceNumberPlates>().Show();
}

} // namespace Torvella::AllodolaSim::PaintBoothSystem

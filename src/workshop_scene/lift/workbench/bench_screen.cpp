// What stands on the screen at the workbench.

#include "ui_input/kits/touch_scroll.h"
#include "workshop_scene/lift/workbench/workbench.h"

namespace Torvella {

using namespace Engine;

// Filled places over all places, such as 2/5 for a piston with two of its five components seated.
static std::string Count(const WorkbenchPart& part) {
	return std::to_string(part.Filled()) + "/" + std::to_string(part.sockets.size());
}

void WorkbenchAssemblySystem::OnGui() {
	if (!IsOpen() || !view) return;
	BeginPass();
	for (const Marker& marker : markers)
		if (marker.ball) Ring(marker.ball->Position(), {0.3f, 0.85f, 1});
	Hint("Tasto destro + trascina: ruota il pezzo  -  trascina un componente sulla sede illuminata  -  "
		 "rotellina/pizzico: zoom");
	// Nothing more is drawn once Close has run, since it clears the markers and can take parts off
	// the bench.
	if (Btn({14, 70, 260, 52}, "< TORNA AL PONTE")) return Close();
	DrawRemovedParts();
	DrawItems();
	if (active) DrawActive();
	if (Speaks()) {
		LiftCanvas::Shade({14, 520, 360, 124}, 0.65f); // clear of the buttons below
		Gui::Label({22, 526, 346, 114}, message, Lbl());
	}
	if (di) di->cross.Draw();
}

void WorkbenchAssemblySystem::DrawRemovedParts() {
	const std::vector<std::string> removed = view->BenchOrder();
	LiftCanvas::Shadowed({14, 130, 300, 28}, "PEZZI SMONTATI (portali sul banco)", OneLine());
	// A tap is only noted inside the scroll list and acted on after the list has ended, because
	// MoveToBench changes what lies where.
	std::string chosen;
	if (removed.empty()) {
		LiftCanvas::Shadowed({14, 160, 300, 60}, "Nessun pezzo smontato: smonta qualcosa dal ponte.", Lbl());
	} else {
		const Rect column{14, 160, 300, 300};
		Reserve(column);
		const auto area = Gui::Area(column);
		auto list = TouchScroll::Begin(10, listScroll);
		for (const std::string& name : removed)
			if (Gui::Button(Label(name), LiftCanvas::Big(), {.height = 38})) chosen = name;
		list.End();
	}
	if (!chosen.empty()) MoveToBench(chosen);

	// A recipe with a scooter part starts when that part is brought here, so only those without
	// one get a button. The rectangle is fixed, with room for one such recipe, the clutch.
	for (const RecipeDef& recipe : WorkbenchRecipes::All())
		if (recipe.baseVehiclePart.empty() && Btn({14, 470, 300, 44}, "NUOVO KIT: " + std::string(recipe.label)))
			NewKit(recipe);
}

void WorkbenchAssemblySystem::DrawItems() {
	const float x = canvas->width - 330;
	LiftCanvas::Shadowed({x, 130, 316, 28}, "SUL BANCO", Lbl());
	const std::vector<Handle<WorkbenchPart>> all = items;
	for (size_t i = 0; i < all.size(); ++i) {
		// The row follows the index, so a part that is gone leaves a gap. Item 2 stands at 160 +
		// 42 * 2 = 244, four units below the end of item 1.
		if (!all[i]) continue;
		const WorkbenchPart& part = *all[i];
		const std::string count = part.isSubAssembly ? " [GRUPPO]" : part.sockets.empty() ? "" : " " + Count(part);
		if (Btn({x, 160 + 42 * float(i), 316, 38}, (active == &part ? "> " : "") + part.label + count))
			return SetActive(*all[i]);
	}
}

void WorkbenchAssemblySystem::DrawActive() {
	const float middle = canvas->width / 2;
	// Install and ReturnToFloor empty `active` by way of RemoveItem. The part therefore has a
	// handle of its own here, and `active` is tested again before the last button.
	const Handle<WorkbenchPart> part = active;
	if (!part->sockets.empty() && !part->isSubAssembly) {
		LiftCanvas::Shade({middle - 170, 660, 340, 36}, 0.6f); // clear of the tray
		Gui::Label({middle - 162, 663, 330, 32}, part->label + ": " + Count(*part) + " componenti", OneLine());
	}
	// Sealing counts at once: the buttons below already see isSubAssembly set in this pass.
	if (part->Complete() && !part->isSubAssembly && Btn({middle - 170, 582, 340, 56}, "RAGGRUPPA IN UN UNICO GRUPPO"))
		Seal();
	if (part->isSubAssembly && Btn({middle - 320, 650, 140, 56}, "SCOMPONI")) Unseal();
	// A part without a recipe has nothing to complete and can go on directly. Any other must be
	// sealed first, which Install checks too.
	if ((part->isSubAssembly || !part->recipe) && Btn({middle - 170, 650, 340, 56}, "INSTALLA SUL MOTORE"))
		Install(*part);
	if (active && Btn({canvas->width - 330, 650, 150, 56}, active->vehiclePart.empty() ? "RIPONI" : "A TERRA"))
		ReturnToFloor(*active);
}

} // namespace Torvella

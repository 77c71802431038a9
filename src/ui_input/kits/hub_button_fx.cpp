/*
 * Turns four states (pointer over, selected, pressed, interactable) into colours for a button's
 * parts. The event handlers only change their flags and call Refresh, which repaints every part
 * from the flags, so no colour depends on what was painted before. Init has to run after the
 * Button is added to the node, since it looks it up once; before Init there is no background and
 * Refresh returns early.
 */
#include "ui_input/kits/hub_button_fx.h"

#include "ui_input/kits/hub_style.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

void HubButtonFx::Init(const Parts& newParts, bool isPrimary) {
	parts = newParts;
	primary = isPrimary;
	button = node().Get<Button>();
	Refresh();
}

void HubButtonFx::Refresh() {
	if (!parts.background) return;
	// A node without a Button counts as interactable.
	lastInteractable = !button || button->Interactable();
	primary ? PaintPrimary(lastInteractable) : PaintNormal(lastInteractable);
}

static void Paint(const Handle<Graphic>& part, Colour colour) {
	if (part) part->SetColour(colour);
}

void HubButtonFx::PaintNormal(bool interactable) {
	const bool lit = interactable && (hover || selected);
	Colour background = lit ? HubStyle::GlassHi : HubStyle::Glass;
	// The later line wins: switched off beats pressed, and pressed beats lit.
	if (pressed) background = {0.22f, 0.20f, 0.16f, 0.96f};
	if (!interactable) background = {0.06f, 0.06f, 0.07f, 0.55f};
	Paint(parts.background, background);
	Paint(parts.line, lit ? Colour(1, 0.76f, 0.24f, 0.55f) : Colour(1, 1, 1, 0.1f));
	constexpr Colour Off{0.55f, 0.56f, 0.58f};
	Paint(parts.text, !interactable ? Off : lit ? HubStyle::Gold : HubStyle::Text);
	Paint(parts.icon, interactable ? HubStyle::Gold : Off);
	Paint(parts.chevron, !interactable ? Off : lit ? HubStyle::Gold : HubStyle::Dim);
	if (parts.accent) parts.accent->SetEnabled(lit);
}

void HubButtonFx::PaintPrimary(bool interactable) {
	const bool lit = hover || selected;
	Colour tint = lit ? Colour(1.08f, 1.08f, 1.08f) : Colour(1, 1, 1);
	if (pressed) tint = {0.85f, 0.85f, 0.85f};
	if (!interactable) tint = {0.5f, 0.5f, 0.5f, 0.6f};
	Paint(parts.background, tint);
	Paint(parts.line, {1, 1, 1, lit ? 0.55f : 0});
	const Colour ink = interactable ? HubStyle::Ink : HubStyle::Dim; // readable on the darkened gradient
	Paint(parts.text, ink);
	Paint(parts.icon, ink);
	Paint(parts.chevron, ink);
	if (parts.accent) parts.accent->SetEnabled(false);
}

void HubButtonFx::OnEnable() {
	// The node may have been disabled with the pointer on it, with no exit or release to clear
	// these. The selection is kept.
	pressed = hover = false;
	Refresh();
}
void HubButtonFx::OnFrame() {
	// None of the handlers reports a change of Interactable, so it is compared each frame with the
	// state last painted.
	if (button && button->Interactable() != lastInteractable) Refresh();
}

void HubButtonFx::OnSelect() {
	selected = true;
	Refresh();
}
void HubButtonFx::OnDeselect() {
	selected = false;
	Refresh();
}
void HubButtonFx::OnPointerEnter(const PointerEvent&) {
	hover = true;
	Refresh();
}
void HubButtonFx::OnPointerExit(const PointerEvent&) {
	// Leaving with the press still held ends the pressed look too; coming back lights the button
	// but shows it pressed only after a new press.
	hover = pressed = false;
	Refresh();
}
void HubButtonFx::OnPress(const PointerEvent&) {
	pressed = true;
	Refresh();
}
void HubButtonFx::OnRelease(const PointerEvent&) {
	pressed = false;
	Refresh();
}

} // namespace Torvella::AllodolaSim

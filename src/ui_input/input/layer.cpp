/*
 * Keeps the list of enabled layers, finds the one that a back press belongs to, and restores the
 * selection when a layer closes. OnEnable notes the selection and subscribes LeaveByBack to the
 * input step; OnDisable ends both. Each layer works out for itself whether it is the one
 * concerned, and the press is then ignored for whoever looks later.
 */
#include "ui_input/input/layer.h"

#include "engine/core/loop.h"
#include "engine/input/devices.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "ui_input/adaptation/gamepad_focus.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static std::vector<Layer*> active; // in the order in which they were opened

Layer* Layer::Top(Takes what) {
	const auto order = [](const Layer* layer) { return layer->node().Get<UiTransform>()->GetCanvas()->order; };
	Layer* top = nullptr;
	for (Layer* layer : active)
		if (layer->takes >= what && (!top || order(layer) >= order(top))) top = layer;
	return top;
}

void Layer::OnEnable() {
	active.push_back(this);
	before = UiEvents::Selected();
	update = Subscription(Loop::Input, [this] { LeaveByBack(); }); // before all others
}

void Layer::OnDisable() {
	update.End();
	std::erase(active, this);
	const Node* selected = UiEvents::Selected();
	// If the selection has already moved out of this layer, it is left where it is.
	if (!selected || !selected->IsBelow(node())) return;
	UiEvents::Select(before && before->Active() ? before.Get() : nullptr);
	Input::Device* pad = Input::Gamepad();
	for (Input::Control* confirm : {Input::Keyboard().Find("enter"), Input::Keyboard().Find("numpadEnter"),
									pad ? pad->Find("buttonSouth") : nullptr})
		if (confirm && confirm->Pressed()) confirm->Ignore(); // it has pressed the button that closed this
}

void Layer::LeaveByBack() {
	// A layer that takes the keys wins whatever is selected. Only without one does the layer
	// around the selection answer, and failing that the top one that takes the pad.
	const Layer* whose = Top();
	if (!whose && UiEvents::NavigationOn() && !SmartGamepadFocusManager::DialogActive()) {
		const Node* selected = UiEvents::Selected();
		whose = selected ? selected->GetInParents<Layer>() : nullptr;
		if (!whose) whose = Top(Pad); // for who takes up a pad only now
	}
	if (whose != this || UiEvents::Typing()) return; // they end that first
	Input::Device* pad = Input::Gamepad();
	Input::Control* escape = takes == Keys ? Input::Keyboard().Find("escape") : nullptr;
	bool leaves = false;
	for (Input::Control* back : {escape, pad ? pad->Find("buttonEast") : nullptr}) {
		if (!back || !back->Pressed()) continue;
		back->Ignore();
		leaves = true;
	}
	if (!leaves) return;
	for (const char* name : ways) {
		Node* way = node().Find(name, Node::Which::ActiveOnly);
		if (way && way->Get<Button>()) return UiEvents::Click(*way);
	}
}

} // namespace Torvella::AllodolaSim

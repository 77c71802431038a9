#pragma once

#include "engine/ui/ui_transform.h"

/// How the parts of the canvas UI tell each other of changes.
namespace Torvella::Engine {

/// Bits of `UiTransform::Links::changed`. They stand on every rectangle from the changed one up to its canvas, which
/// clears them when it has caught up.
enum UiChange : uint8_t {
	StructureChanged = 1, // nodes, order, clips, groups: the canvas lists its graphics anew
	LayoutChanged = 2     // a layout group or fitter has to work again
};

/// Another number whenever a graphic, clip or group came, went, or became active or inactive on any canvas.
inline uint64_t structureVersion = 0;

/// The rectangle of the nearest node above that has one.
UiTransform* Above(const UiTransform& at);
/// Marks this rectangle (or, when it is inactive, the nearest active one above) and all up to the canvas.
void Mark(UiTransform& at, UiChange what);
/// Marks from below end here: the group at which the layout pass works.
inline const UiTransform* markStop = nullptr;
/// For a rectangle whose wishes in its layout group have changed.
void MarkLayout(UiTransform& at);

/// Do all canvas groups above allow it? Asked with `&CanvasGroup::interactable` or `&CanvasGroup::blocksPointer`.
bool GroupsAllow(const UiTransform& at, bool CanvasGroup::*what);

/// Lets every layout group and fitter below the canvas's rectangle work that has something to do; `all` = each of them.
void RunLayout(UiTransform& root, bool all);

} // namespace Torvella::Engine

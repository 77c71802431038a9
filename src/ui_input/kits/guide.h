#pragma once

#include "data/career/career.h"
#include "engine/ui/ui_transform.h"

namespace Torvella {

/// The step-by-step repair guide of the classic game. Each step waits for a button of the menu, or points at a part on
/// the engine until the player says that it is found.
///
///     const bool clicked = PadNav::Btn("RIPARA", UiKit::Btn(UiKit::Tone::Go));
///     Guide::Mark("ripara"); // an arrow, when it is this button's turn
///     if (clicked) Guide::Done("ripara");
namespace Guide {

void StartFor(EngineFailure failure, const std::string& cause);
void StartAdvice(const std::string& title, const std::string& explanation, const std::string& menuTarget,
				 const std::string& step);
void Stop();
void Done(std::string_view id); // the control with this id was used; "fine" = the part is found

inline bool Active = false;
inline std::string Title, Explanation;
inline int Step = 0;
int StepCount();
std::string CurrentText();
std::string MenuTarget(); // of this step; empty = none
std::string PartTarget(); // a node of the scooter's model; empty = none
std::string Describe(EngineFailure failure);

// Arrows, in the immediate GUI.
void Mark(std::string_view id); // right after the laid-out button with this id
void MarkRect(std::string_view id, Engine::Rect at);
void ArrowAt(Engine::Rect at, bool fromLeft);
void ArrowDownTo(Engine::Vec2 point, std::string_view label);

} // namespace Guide

} // namespace Torvella

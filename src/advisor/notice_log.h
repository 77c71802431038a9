#pragma once

#include <array>

#include "workshop_rules/master/advisor_hooks.h"

namespace Torvella::AllodolaSim {

/// The log of what the player should know: `Post` (advisor_hooks.h) adds a notice, which waits there. What can't wait
/// pops up: `CloudUI::Toast` shows it. A bulb in the corner glows while something is unread; it opens the panel "IL
/// MAESTRO MECCANICO", which also leafs through the master's manual. Bulb and panel stay over all scenes. Nothing of it
/// is saved.
namespace MaestroAdviceCenter {

inline constexpr int MaxHistory = 20; // older notices are dropped

void EnsureVisible(); // the bulb, as soon as there is a notice; scenes call it when they start
bool PanelOpen();
void RaiseBulb(bool on); // to the upper corner, while the scene has left it free

// The notices.
int Count();
std::string Latest(); // with its source; empty when there is none
int Unread();         // posted since the panel was last opened

// The panel, as its buttons do it.
void Open(int index); // 0 = the oldest notice; beyond either end = the one there
void Reopen();        // the newest
void Close();
void NextManual(); // posts the next topic of the manual and opens it

} // namespace MaestroAdviceCenter

void ConnectNoticeLog(); // sets `Post`

/// What the master explains when asked.
namespace MaestroKnowledgeBase {

struct Topic {
	std::string_view key, title, text; // title and text Italian
};
extern const std::array<Topic, 8> Topics;

// Empty when there is no such topic.
std::string_view Title(std::string_view key);
std::string_view Text(std::string_view key);

} // namespace MaestroKnowledgeBase

} // namespace Torvella::AllodolaSim

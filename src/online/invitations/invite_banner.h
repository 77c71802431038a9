#pragma once

#include <string>

#include "engine/core/node.h"

/// The row of online buttons on the garage hub, and what invites friends: a ready-made message, a QR code, a poster.
namespace Torvella::Cloud::InviteAndEarnBanner {

/// Adds the row once. Without an online layer there is none.
void Attach(Engine::Node* canvas);

void Share(); // opens the chat app with the message
void ShowQr();

std::string Link();    // where the game can be downloaded, else the official bot
std::string Message(); // with the player's invitation code

} // namespace Torvella::Cloud::InviteAndEarnBanner

#pragma once

/// Settings of a build. Each can be given to the compiler instead (-DCAREER_SEAL_TEXT='"…"').

/// 24 characters of the passphrase that seals careers on machines without a key store. Careers open only in builds that
/// share it.
#ifndef CAREER_SEAL_TEXT
#define CAREER_SEAL_TEXT "miscela-al-due-per-cento"
#endif

/// Account of the messaging service that invitations point to, until the back end names another.
#ifndef CLOUD_BOT_USERNAME
#define CLOUD_BOT_USERNAME "TorvellaBot"
#endif

/// The scene with which the game starts: the hub, or "Main" for the classic garage.
#ifndef FIRST_SCENE
#define FIRST_SCENE "MainMenu_And_GarageHub"
#endif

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

/// End of the host names of the public storage that serves new builds of the game, with its leading dot.
#ifndef UPDATE_STORAGE_SUFFIX
#define UPDATE_STORAGE_SUFFIX ".storage.example"
#endif

/// Where a user or group of the messaging service is found; its name follows.
#ifndef MESSAGING_LINK_PREFIX
#define MESSAGING_LINK_PREFIX "https://messaggi.example/"
#endif

/// The page of the chat app that offers a ready-made message.
#ifndef CHAT_SHARE_URL
#define CHAT_SHARE_URL "https://chat.example/send"
#endif

/// Host of the streaming service that live links must point to.
#ifndef LIVE_STREAM_DOMAIN
#define LIVE_STREAM_DOMAIN "live.example"
#endif

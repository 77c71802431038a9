#pragma once

namespace Torvella::Tests {

/// Registers scenes for looking at the engine's part models: "Part_M1_Pistone" and so on show one large; "Module_1" …
/// "Module_3" lay a module out like a parts diagram; "Engine_Front", "Engine_Back", "Engine_Left" and "Engine_Right"
/// show it assembled.
void RegisterEngineGallery();
/// Where the next of these scenes is seen from, instead of its usual side: degrees round it, and upwards.
void LookFrom(float yaw, float pitch);

} // namespace Torvella::Tests

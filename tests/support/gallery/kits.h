#pragma once

namespace Torvella::Tests {

/// Each fills the active scene with a page that shows every widget of a kit in every state.
void FillWorkshopKitGallery(); // with gauge and graph
void FillHubKitGallery();
void FillOnlineKitGallery();
void FillDialogGallery(); // a question over an online screen, and a notice
// Glyphs and prompt bars, for each kind of device.
void FillKeyboardPromptGallery();
void FillPadPromptGallery();
void FillTouchPromptGallery();

} // namespace Torvella::Tests

#include "classic/porting/dremel_screen.h"

namespace Torvella {

void DremelScreen::Draw() { app.Back(); }
void DremelScreen::DremelOpenMounted() {}

} // namespace Torvella

#pragma once

#include "ui_input/kits/ui_kit.h"

/// The shop's letters, made when first asked for.
namespace Torvella::ShopStyles {

using Engine::Gui::Style;

const Style& Heading();
const Style& Name(); // of a part on its card
const Style& Brand();
const Style& Price();
const Style& PriceOnOrange();
const Style& Note(); // small and grey, centred
const Style& Title();
const Style& RowLabel(); // of a part's data
const Style& RowValue();
const Style& Clear(); // button that empties the search

} // namespace Torvella::ShopStyles

#pragma once

#include "field.h"

/// The skins that mould, lathe and plating bath leave on engine parts, with what years of use have added. They have no
/// colour: one skin serves several metals.
namespace Torvella::Models {

struct PartSkin {
	Field height;    // mm
	Field shade;     // the colour is multiplied by 1 + this
	Field gloss;     // 0..1, times the material's smoothness
	Field dirt;      // 0..1: old oil, oxide, dust
	Field scratches; // 0..1: where the surface is worn through
};

PartSkin DieCast();
PartSkin SandCast();
PartSkin Turned(); // the tool's marks run along u
PartSkin Plated();
PartSkin Moulded(); // rubber and plastic

} // namespace Torvella::Models

#pragma once

#include <gtest/gtest.h>

#include "engine/ui/graphic.h"

namespace Torvella::Tests {

/// Every text on a canvas stands whole in its box, in letters that can be read.
inline void ExpectWholeTexts(Engine::Node& canvas) {
	constexpr float LeastLetters = 13; // canvas units to the em
	for (const Engine::Text* text : canvas.AllBelow<Engine::Text>(Engine::Node::Which::ActiveOnly)) {
		if (text->GetText().empty()) continue;
		SCOPED_TRACE(text->GetText());
		const Engine::TextLayout& layout = text->Layout();
		EXPECT_EQ(layout.lines.back().to, text->GetText().size());
		EXPECT_LE(layout.width, text->Transform().Size().x + 1);
		EXPECT_GE(layout.fittedSize * text->Style().letterScale, LeastLetters);
	}
}
inline void ExpectWholeTexts(std::string_view canvas) { ExpectWholeTexts(*Engine::Node::FindActive(canvas)); }

} // namespace Torvella::Tests

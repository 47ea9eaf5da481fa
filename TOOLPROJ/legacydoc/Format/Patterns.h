// Patterns of 8 x 8 pixels, and what the drawing modes make of their two colours.
#pragma once

#include "TOOLPROJ/kits/tools/Patterns.h"
#include "TOOLPROJ/legacydoc/Format/DocState.h"

using Pattern = BitPattern;

// From the file's own, or from 154 on one of the module's shades. A number that names none is all ones.
Pattern GetPattern(const LegacyDocState& state, uint8_t number);

enum class PatternKind { Background, Foreground, Mixed };

// Applies the mode to the pattern and the colours; answers which of them is left to be seen.
PatternKind CmykForPatternMode(Pattern pattern, uint8_t mode, CMYKColor& foreground, CMYKColor& background);

// The one colour that is left; none when the pattern stays mixed.
std::optional<RGBColor> ColorsForPatternMode(Pattern pattern, uint8_t mode, RGBColor foreground,
                                             RGBColor background);

// What a pattern looks like from afar.
RGBColor MeanColor(Pattern pattern, uint8_t mode, RGBColor foreground, RGBColor background);

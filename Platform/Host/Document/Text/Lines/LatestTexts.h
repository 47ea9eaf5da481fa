// The texts that were laid out last. Records of an object come and go, so a text is known by what it says.
#pragma once

#include "Platform/Host/Document/Text/Lines/FormerLines.h"

#include <string>
#include <utility>

struct FontMeasures;

// What a text's lines follow from, besides its runs and paragraphs, which the layout has.
struct LaidText {
    std::string characters;
    std::string settings; // of the whole text
    struct Font {
        int16_t number;
        uint8_t face;
        const FontMeasures* measures; // others when the list of fonts has changed
    };
    std::vector<Font> fonts;
    std::shared_ptr<TextLayout> layout;
};
LaidText DescribeText(const TextRecord& text, std::shared_ptr<TextLayout> layout);

class LatestTexts {
public:
    // The one that shares most of its characters with a text as it is now, and how they differ, without the
    // lines. It is taken out when it is that text before a change.
    std::pair<LaidText, FormerLines> Take(const LaidText& now);
    void Add(LaidText text);

private:
    std::vector<LaidText> texts; // the latest one behind
};

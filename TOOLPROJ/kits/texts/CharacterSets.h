// Which letters the bytes of a text stand for: from 0x80 on, its fonts' character sets tell.
#pragma once

#include "TOOLPROJ/kits/texts/Texts.h"

#include <vector>

// The character sets in a text of either kind, until it changes.
class CharacterSets {
public:
    explicit CharacterSets(ObjectRef object);
    uint8_t At(int32_t position) const;

private:
    struct Run {
        int32_t start;
        uint8_t set;
    };
    std::vector<Run> runs; // copied, since whoever asks about the text again takes the host's away
    const CurveTextData* path = nullptr;
};

bool IsLetterIn(uint8_t characterSet, char character);
// Whether it is a letter that no English word has, such as a Greek one.
bool IsForeignLetterIn(uint8_t characterSet, char character);

// A part of a text for a field that holds names, with letters of all alphabets.
std::string TextForDialog(std::string_view text, int32_t start, int32_t end, const CharacterSets& sets);

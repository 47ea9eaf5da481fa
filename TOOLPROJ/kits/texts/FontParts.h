// Text that people type into a module's fields for names, and that goes into the drawing.
#pragma once

#include "Core/API/TextRecords.h"

#include <string>
#include <vector>

// Bytes that go with a font.
struct FontPart {
    std::string characters;
    int16_t font;
};

// Whether a text has letters of other alphabets, with which it comes in UTF-8 as names do.
bool HasOtherLetters(const std::string& text);

// A correction for a text in that font: western letters come as they are kept in western fonts, whose bytes
// are others in Greek, Russian or Japanese ones. Those are answered in UTF-8.
std::string CorrectionInFont(const std::string& correction, int16_t font);

// A text in the given font, and where that lacks its letters, in others.
std::vector<FontPart> PartsInFonts(const std::string& text, int16_t font);

// In place of the selection and in its style, but in those fonts.
void ReplaceByLetters(TextRecord& text, const std::string& replacement);

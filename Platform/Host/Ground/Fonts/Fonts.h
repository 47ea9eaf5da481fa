// Fonts as the host's own code uses them: the document's numbered list, measures, and fonts to draw with.
#pragma once

#include "Core/API/Fonts.h"

#include <string>
#include <vector>

struct InstalledFace {
    std::string name;
    uint8_t characterSet;
    bool isTrueType;
};

// Sorted by name, without regard to case.
const std::vector<InstalledFace>& InstalledFaces();
const InstalledFace* FindInstalledFace(const std::string& name);

// The entry of a number in the document's list, null for an unknown one.
DocumentFont* FontEntry(int16_t font);

// The face that is drawn for a number: its own, another one's in place of a missing font, or the first there
// is.
const InstalledFace& ShownFace(int16_t font);

// The number for text that names no font.
int16_t DefaultFont();

// Measures of a face, in ems: times the size, they are points.
struct FontMeasures {
    double ascent, capitals, descent; // above and below the base line
    double lineGap;                   // between lines, besides
    double widths[256];
    double underlineTop, strikeoutTop, lineThickness; // below the base line

    // Of a double-byte font, by the two bytes less 0x8000; else empty.
    std::vector<float> doubleByteWidths;

    // The bytes and the width of the first character.
    size_t LengthOf(std::string_view text) const;
    double WidthOf(std::string_view text) const;
};
const FontMeasures& MeasuresOf(int16_t font, uint8_t face);

// A font for a device context, to be deleted with DeleteObject. The height of the em is in units of the
// context.
HFONT NewDrawingFont(int16_t font, uint8_t face, double emHeight);

// "Arial" as a length-prefixed text, cut to what fits in `size` bytes.
void CopyName(const std::string& name, uint8_t* result, size_t size);
std::string NameOf(const uint8_t* lengthPrefixed);

void BuildFontList(FontProcs& procs);
void BuildFontSelection(FontProcs& procs);
void BuildFontFiles(FontProcs& procs);

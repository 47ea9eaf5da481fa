// Fonts as the host's own code uses them: the document's numbered list, measures, and fonts to draw with.
#pragma once

#include "Core/API/Fonts.h"
#include "Platform/Windows/Gdi/NamedFonts.h"

#include <map>
#include <string>
#include <vector>

using gdi::NamedFont;

// What users choose among: each face once, whatever character sets it has. Sorted by name.
const std::vector<NamedFont>& InstalledFaces();

// The entry of a number in the document's list, null for an unknown one.
DocumentFont* FontEntry(int16_t font);

// The font that is drawn for a number: its own, another one in place of a missing font, or the first there
// is.
const NamedFont& ShownFace(int16_t font);

// Those that are there on most machines, the first one first.
constexpr const char* kUsualFaces[] = {"Arial", "Liberation Sans", "DejaVu Sans"};

// The number for text that names no font.
int16_t DefaultFont();

// Measures of a face, in ems: times the size, they are points.
struct FontMeasures {
    double ascent, capitalHeight, descent; // above and below the base line
    double lineGap;                        // between lines, besides
    double widths[256];
    char capitals[256], smalls[256];                  // of each character; itself when it has no such form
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

// ---- Unicode

// The font itself when it has a letter, else one that has it: if it can be the same face with another
// character set. Null when there is none.
const NamedFont* FontFor(char16_t letter, const NamedFont& font);

// A stretch of a text with the font in which its bytes stand for the letters that are meant.
struct FontRun {
    std::string characters;
    int16_t font;
};
// A text in one font as far as that has the letters. In place of a letter that no font has stands a question
// mark.
std::vector<FontRun> SetInFonts(std::u16string_view text, int16_t font);

// One letter. The run before it goes on when that has the same face: accents don't each begin another.
FontRun SetLetter(char16_t letter, int16_t font, int16_t before);

// With others that look the same in place of letters that are in no character set.
std::u16string InKnownLetters(std::u16string_view text);

// The first letter that no font has; empty when all can be set.
std::u16string_view LetterWithoutFont(std::u16string_view text);

std::u16string LettersOf(std::string_view characters, int16_t font);

// The fonts that characters get with a new face, so that they stay the letters that they are: that face with
// the character set that they need, and the font that they had for letters that the face lacks. The
// characters themselves stay.
// Bytes that somebody has just put in may be Japanese letters that wait for their font.
std::vector<FontRun> FontsKeepingLetters(std::string_view characters, int16_t former, int16_t wanted,
                                         bool mayBeJapanese);

// The fonts that a document lacks since this was last asked, each with the one that it is shown in.
std::map<std::string, std::string> TakeNewSubstitutes();

// ----

// "Arial" as a length-prefixed text, cut to what fits in `size` bytes.
void CopyName(const std::string& name, uint8_t* result, size_t size);
std::string NameOf(const uint8_t* lengthPrefixed);

// Operations that modules get too: Core/API/Fonts.h tells what they do.
int16_t GetFontNumber(const uint8_t* name);
int16_t AddMissingFont(const DocumentFont* font);
void GetRequestedFontName(int16_t font, uint8_t* name);
void GetPostScriptFontName(uint8_t* name, int16_t font, int32_t face);
uint8_t IsDoubleByteFont(int16_t font);
int16_t GetFontScript(int16_t font);
int16_t PickDoubleByteFont(int16_t font);
void ApplyTextFont();

void BuildFontList(FontProcs& procs);
void BuildFontSelection(FontProcs& procs);
void BuildFontFiles(FontProcs& procs);
void BuildFontLetters(FontProcs& procs);

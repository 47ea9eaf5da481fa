// Fonts: the document's list, names, kinds, and the files behind them.
//
// Texts name a font by its number in the document's font list, counted from 1. An entry stays there when its
// font isn't installed on this machine: then another one is shown in its place and the text keeps the number.
// Names are length-prefixed, except where a pointer to char stands.
#pragma once

#include "Core/API/Blocks.h"
#include "Platform/Windows/Types.h"

// DocumentFont.flags
constexpr int16_t kFontMissing = 0x1;
constexpr int16_t kFontDoubleByte = 0x8;
constexpr int16_t kFontMarked = 0x10; // for whoever walks the fonts; left clear

struct DocumentFont {
    int16_t id;
    int16_t flags;
    int16_t reserved[2];
    uint8_t name[128];
};
static_assert(sizeof(DocumentFont) == 136 && offsetof(DocumentFont, name) == 8);

// An installed font, as GetInstalledFonts has them: sorted by name, the first entry unused.
struct InstalledFont {
    uint8_t name[44];
};

struct FontNameRecord {
    uint8_t name[32];
    uint8_t characterSet; // as in LOGFONT
};

struct FontFileRequest {
    char name[32];
    int16_t style; // 1 italic, 2 bold
};

// GetFontType's results.
constexpr int16_t kFontType1 = 1;
constexpr int16_t kFontTrueType = 2;

// What of the drawing state SetTextFont changes.
struct SavedTextFont {
    HFONT font;
    int16_t number;
    uint8_t face;
    Fixed size;
};

struct FontProcs {
    // The list stays the host's; its size tells how many there are. The first call takes a while.
    Block<InstalledFont> (*GetInstalledFonts)();

    // The number of a font by its name; it is added to the document's list when it is installed but not there
    // yet. 0 for an unknown one. FindFontByName takes a PostScript name and also answers the face.
    int16_t (*GetFontNumber)(const uint8_t* name);
    uint8_t (*FindFontByName)(const char* postScriptName, int16_t* font, int16_t* face);

    // Adds an entry to the document's list for a font that isn't installed; answers its number.
    int16_t (*AddMissingFont)(const DocumentFont* font);
    void (*UpdateFontEntry)(DocumentFont* font, int32_t renamed);

    // Shows a missing font with another one, without changing the document.
    void (*MapDocumentFont)(int16_t font, const uint8_t* shownAs);
    uint8_t (*IsFontSubstituted)(int16_t font);

    // The name of the font that is shown, and the one that the text asks for. Empty for an unknown number;
    // the buffer holds 256 bytes.
    void (*GetFontName)(int16_t font, uint8_t* name);
    void (*GetRequestedFontName)(int16_t font, uint8_t* name);

    // Names with the face in them: "Arial Bold", "Arial-BoldMT", "Arial,Bold".
    void (*GetFontStyleName)(int16_t font, int32_t face, uint8_t* name);
    void (*GetPostScriptFontName)(uint8_t* name, int16_t font, int32_t face);
    void (*GetStyledFontName)(int16_t font, int32_t face, char* name);

    // Calls back for each installed font until a result isn't 0. Names that begin with @ are for vertical
    // text.
    void (*ForEachFontName)(int32_t (*procedure)(const FontNameRecord* font, void* data), void* data);

    int16_t (*GetFontType)(int16_t font);   // kFontType1, kFontTrueType or another
    int16_t (*GetFontScript)(int16_t font); // 0 single-byte, else a double-byte script
    uint8_t (*IsDoubleByteFont)(int16_t font);
    int16_t (*PickDoubleByteFont)(int16_t font); // the one for double-byte text, the same when it has that
    void (*SetKeyboardScript)(int16_t script);

    // The character set of a font, as in LOGFONT: it tells which letters the bytes of a text stand for.
    uint8_t (*GetFontCharacterSet)(int16_t font);
    // Takes letters of Unicode apart into runs of bytes, each with the font in which they stand for the
    // letters: the given one as far as it has them, else the same face with another character set, such as
    // "Arial Greek", else another face.
    void (*ForEachFontRun)(const char16_t* letters, int32_t count, int16_t font,
                           void (*take)(const char* characters, int32_t length, int16_t font, void* data),
                           void* data);

    // The font program (PFB or PFA, TrueType) and the metrics file of a font on this machine. 0 when found,
    // and the metrics path empty when the program has them itself.
    uint8_t (*FontFilesAvailable)();
    Status (*FindFontFile)(const FontFileRequest* font, char paths[2][260]);

    // Prepares FindFontByName for a file that names its fonts.
    Status (*PrepareFontLookup)();
    void (*RegisterDocumentFont)(int32_t unused, int16_t font, int32_t face); // while fonts are collected

    // Selects a font into the view's device context, for its metrics; the state before comes back with
    // RestoreTextFont. ApplyTextFont selects what the drawing state names.
    void (*SaveTextFont)(SavedTextFont* saved);
    void (*SetTextFont)(Fixed size, int16_t font, int32_t face);
    void (*RestoreTextFont)(const SavedTextFont* saved);
    void (*ApplyTextFont)();

    // Of the font of the view's drawing state, in pixels.
    void (*GetViewFontMetrics)(int32_t* ascent, int32_t* descent, int32_t* leading);

    uint8_t (*GlyphNeedsDescent)(const uint8_t* text); // whether a symbol reaches below the base line
};

struct FontGlobals {};

constexpr uint32_t kMsgFontsChanged = 270; // the installed fonts aren't those they were

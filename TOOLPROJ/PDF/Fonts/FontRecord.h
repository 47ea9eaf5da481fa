// What a PDF file says of a font, and the loaders that find it out for the font of the current view.
#pragma once

#include "Core/API/TextRecords.h"
#include "TOOLPROJ/PDF/Objects/Encodings.h"
#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"

#include <optional>

// The bits of a font descriptor's /Flags.
constexpr int32_t kFixedPitch = 1, kSerif = 2, kSymbolic = 4, kScript = 8, kNonsymbolic = 32, kItalic = 64,
                  kAllCap = 0x10000;

constexpr int32_t kLeastBold = 600; // of the weights that fonts have

struct CidWidth {
    int32_t cid, width;
};

// A file of the module's own, which goes with its owner.
struct TemporaryFileDeleter {
    void operator()(FilterFile* file) const {
        file->DeleteFileSpecFile();
        delete file;
    }
};
using TemporaryFile = std::unique_ptr<FilterFile, TemporaryFileDeleter>;

// Measures are thousandths of the text's size.
struct FontRecord {
    NameId subtype = 0;
    NameId descendantSubtype = 0; // of a /Type0 font
    std::string baseFont;
    std::string compositeName;   // of a /Type0 font over a Type 1 one
    bool isStandardFont = false; // every reader has it
    uint8_t charset = 0;
    int32_t face = 0; // which of kFaceBold and kFaceItalic its letters have

    // UserEncoding: the font's own. The CMap of a /Type0 font.
    NameId encoding = 0;
    GlyphNames glyphNames{};
    int32_t differenceCount = 0;

    int32_t firstChar = 0;
    std::vector<int32_t> widths; // from firstChar on
    std::vector<CidWidth> cidWidths;
    int32_t missingWidth = 0, avgWidth = 0, maxWidth = 0;

    int32_t flags = 0;
    std::array<int32_t, 4> fontBBox{};
    int32_t ascent = 0, descent = 0, leading = 0, capHeight = 0, xHeight = 0;
    int32_t italicAngle = 0, stemV = 0, stemH = 0;

    // What is embedded: a Type 1 program with the lengths of its parts, or later a subset of a TrueType file.
    std::string fontData;
    int64_t length1 = 0, length2 = 0, length3 = 0;
    TemporaryFile tempFontFile;
};

// Nothing when the font can't be read.
std::optional<FontRecord> LoadType1Font(bool embedType1);
std::optional<FontRecord> LoadTrueTypeFont(bool embed);
FontRecord LoadFallbackFont(bool isDoubleByte);

bool IsStandardFontName(std::string_view name);
FontRecord StandardFont(std::string name);

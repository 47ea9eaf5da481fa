// Making logical fonts and listing those there are.
#include "Platform/Windows/Gdi/Fonts.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/TextFont.h"
#include "Platform/Windows/Kernel/OwnCodePages.h"
#include <algorithm>
#include <cstring>
#include <ft2build.h>
#include <string_view>
#include FT_FREETYPE_H
#include FT_FONT_FORMATS_H
#include FT_TRUETYPE_TABLES_H

using namespace gdi;

// Copies a name, cut to the room there is, and fills the rest with zeros.
template <size_t kSize> static void SetName(char (&room)[kSize], const std::string& name) {
    std::memset(room, 0, kSize);
    std::memcpy(room, name.data(), std::min(name.size(), kSize - 1));
}

HFONT CreateFontIndirectA(const LOGFONTA* log) {
    if (!log) return {};
    auto font = std::make_unique<Font>();
    font->log = *log;
    SetName(font->log.lfFaceName, {log->lfFaceName, strnlen(log->lfFaceName, LF_FACESIZE)});
    return Add<HFONT>(std::move(font));
}

HFONT CreateFontA(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                  DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision,
                  DWORD quality, DWORD pitchAndFamily, const char* face) {
    LOGFONTA log{height,
                 width,
                 escapement,
                 orientation,
                 weight,
                 BYTE(italic != 0),
                 BYTE(underline != 0),
                 BYTE(strikeOut != 0),
                 BYTE(charSet),
                 BYTE(outPrecision),
                 BYTE(clipPrecision),
                 BYTE(quality),
                 BYTE(pitchAndFamily),
                 {}};
    if (face) SetName(log.lfFaceName, face);
    return CreateFontIndirectA(&log);
}

// ---- Listing fonts

static bool HasLetters(FT_Face face, std::u16string_view letters) {
    return std::ranges::all_of(letters,
                               [&](char16_t letter) { return FT_Get_Char_Index(face, letter) != 0; });
}

// PostScript fonts name no code pages, so a few letters tell of each.
static uint64_t CodePagesByLetters(FT_Face face) {
    constexpr struct {
        int bit;
        std::u16string_view letters;
    } kTelling[] = {{1, u"\u0142\u0151\u0159"}, {2, u"\u0436\u044F"}, {3, u"\u03B8\u03CE"},
                    {4, u"\u011F\u015F"},       {7, u"\u0117\u0173"}, {8, u"\u01A1\u01B0"}};
    uint64_t codePages = 1;
    for (const auto& [bit, letters] : kTelling)
        if (HasLetters(face, letters)) codePages |= uint64_t(1) << bit;
    return codePages;
}

// The scripts that a face has. One of signs has its own only.
static std::vector<ScriptName> ScriptsOfFace(const FaceName& face, const InstalledFont& file) {
    if (face.name == "Symbol" || SignsOf(OpenFont(file))) return {{SYMBOL_CHARSET, "Symbol"}};
    const auto* style = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(OpenFont(file), FT_SFNT_OS2));
    constexpr uint64_t kFurther = uint64_t(1) << kFurtherLettersBit;
    uint64_t codePages = style ? style->ulCodePageRange1 & 0x7FFFFFFF & ~kFurther : 0;
    if (!codePages) codePages = CodePagesByLetters(OpenFont(file));
    return ScriptsOf(HasLetters(OpenFont(file), OwnLetters(kFurtherCodePage)) ? codePages | kFurther
                                                                              : codePages);
}

// The record of an outline font, measured at the size of its design as programs expect it.
static ENUMLOGFONTEXA Describe(const FaceName& face, const InstalledFont& file, const ScriptName& script,
                               TEXTMETRICA& metrics) {
    ENUMLOGFONTEXA font{};
    LOGFONTA& log = font.elfLogFont;
    log.lfHeight = -OpenFont(file)->units_per_EM;
    log.lfWeight = file.weight;
    log.lfItalic = file.italic;
    log.lfCharSet = script.charSet;
    log.lfOutPrecision = OUT_TT_PRECIS;
    log.lfPitchAndFamily = face.pitchAndFamily;
    SetName(log.lfFaceName, face.name);
    SetName(font.elfFullName, FullNameOf(face, file));
    SetName(font.elfStyle, file.style);
    SetName(font.elfScript, script.name);
    TextFont measured(log, Matrix());
    metrics = MetricsOf(measured, log);
    log.lfHeight = metrics.tmHeight;
    log.lfWidth = metrics.tmAveCharWidth;
    return font;
}

int EnumFontFamiliesExA(HDC hdc, const LOGFONTA* asked, FONTENUMPROCA callback, LPARAM data, DWORD) {
    if (!ContextOf(hdc) || !asked || !callback) return 0;
    const std::string wanted(asked->lfFaceName, strnlen(asked->lfFaceName, LF_FACESIZE));
    int result = 1;
    for (const FaceName& face : ListFaces()) {
        if (!wanted.empty() && strcasecmp(wanted.c_str(), face.name.c_str()) != 0) continue;
        const InstalledFont& regular = FindStyle(face.family, FW_NORMAL, false);
        for (const InstalledFont& file : InstalledFonts()) {
            if (wanted.empty() ? &file != &regular : file.family != face.family) continue;
            for (const ScriptName& script : ScriptsOfFace(face, file)) {
                if (asked->lfCharSet != DEFAULT_CHARSET && asked->lfCharSet != script.charSet) continue;
                TEXTMETRICA metrics;
                const ENUMLOGFONTEXA font = Describe(face, file, script, metrics);
                const bool isTrueType = FT_Get_Font_Format(OpenFont(file)) == std::string_view("TrueType");
                const DWORD type = isTrueType ? TRUETYPE_FONTTYPE : DEVICE_FONTTYPE; // PostScript
                result = callback(&font.elfLogFont, &metrics, type, data);
                if (result == 0) return 0;
            }
        }
    }
    return result;
}

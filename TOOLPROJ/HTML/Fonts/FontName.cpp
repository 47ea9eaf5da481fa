#include "TOOLPROJ/HTML/Fonts/FontName.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/HTML/Fonts/FontFileNames.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/kits/exportfilter/Support/FontFiles.h"
#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"

#include <algorithm>
#include <fstream>
#include <optional>

namespace {
bool IsTrueType() {
    return host->GetFontType(Settings().font) == kFontTrueType;
}

LOGFONTA SelectedFont() {
    LOGFONTA font{};
    GetObjectA(GetCurrentObject(Settings().context, OBJ_FONT), sizeof font, &font);
    return font;
}

struct OutlineMetrics {
    OUTLINETEXTMETRICA metrics;
    char names[1024];

    std::string NameAt(DWORD offset) const {
        return offset > 0 && offset < sizeof *this ? reinterpret_cast<const char*>(this) + offset : "";
    }
};

std::optional<OutlineMetrics> ReadOutlineMetrics() {
    OutlineMetrics read{};
    if (!GetOutlineTextMetricsA(Settings().context, sizeof read - 1, &read.metrics)) return {};
    return read;
}

std::string TrueTypeFamilyName() {
    constexpr DWORD kNameTable = FourCC("eman"), kFailed = ~DWORD(0); // tags are given backwards
    constexpr int kFamilyName = 1;
    if (Settings().textFlags & kDoubleByteText) return "";
    if (SelectedFont().lfFaceName == std::string_view("Symbol")) return "Symbol";
    const DWORD size = GetFontData(Settings().context, kNameTable, 0, nullptr, 0);
    if (size == kFailed) return "";
    std::string table(size, 0);
    if (GetFontData(Settings().context, kNameTable, 0, table.data(), size) == kFailed) return "";
    return FindTrueTypeName(table, kFamilyName);
}

std::string Type1FamilyName() {
    FontFileRequest description = GetFontFileDescription();
    char paths[2][260]{};
    if (!host->FontFilesAvailable() || !description.name[0] || !FindFontFiles(description, paths)) return "";
    std::ifstream program(paths[0], std::ios::binary), metrics(paths[1], std::ios::binary);
    const PfmNames names = ReadPfmNames(metrics);
    if (!names.postScript.empty()) return names.postScript;
    const std::string family = ReadType1FamilyName(program);
    return family.empty() ? names.face : family;
}

std::string FallbackFamilyName() {
    if (const auto read = IsTrueType() ? ReadOutlineMetrics() : std::nullopt)
        for (const DWORD offset : {read->metrics.otmpFamilyName, read->metrics.otmpFaceName})
            if (std::string name = read->NameAt(offset); !name.empty()) return name;
    char face[128]{};
    if (GetTextFaceA(Settings().context, sizeof face, face) > 0 && face[0]) return face;
    PascalString name{};
    host->GetFontName(Settings().font, name);
    return {name + 1, name + 1 + name[0]};
}

std::string FontFamilyName() {
    const std::string name = IsTrueType() ? TrueTypeFamilyName() : Type1FamilyName();
    return name.empty() ? FallbackFamilyName() : name;
}

// Empty when nothing is known.
std::string_view GenericFontFamily() {
    if (IsTrueType()) {
        constexpr BYTE kScript = 3, kSymbols = 5, kSansSerifs[] = {11, 12, 13}, kSerifArms[] = {5, 6, 10, 11};
        constexpr BYTE kMonospaced = 9;
        const std::optional<OutlineMetrics> read = ReadOutlineMetrics();
        if (!read) return "";
        const PANOSE& panose = read->metrics.otmPanoseNumber;
        if (panose.bFamilyType == kSymbols) return "fantasy";
        if (panose.bFamilyType == kScript) return "cursive";
        if (panose.bProportion == kMonospaced) return "monospace";
        const bool hasSerifs = !std::ranges::count(kSansSerifs, panose.bSerifStyle) &&
                               std::ranges::count(kSerifArms, panose.bArmStyle);
        return hasSerifs ? "serif" : "sans-serif";
    }
    TEXTMETRICA metrics{};
    if (!GetTextMetricsA(Settings().context, &metrics)) return "";
    switch (metrics.tmPitchAndFamily & 0xf0) {
    case FF_ROMAN:
        return "serif";
    case FF_SWISS:
        return "sans-serif";
    case FF_SCRIPT:
        return "cursive";
    case FF_DECORATIVE:
        return "fantasy";
    }
    return metrics.tmPitchAndFamily & TMPF_FIXED_PITCH ? "" : "monospace"; // the bit means the opposite
}

// As a style has it; nothing in the name may end the value.
std::string Quoted(const std::string& name) {
    std::string quoted;
    for (const char c : name) {
        if (std::string_view("\";\\\r\n").find(c) != std::string_view::npos) continue;
        if (c == '\'') quoted += '\\';
        quoted += c;
    }
    return quoted.find_first_of(" '") == quoted.npos ? quoted : '\'' + quoted + '\'';
}
} // namespace

std::string FontFamilyText() {
    std::string families;
    const auto add = [&](const std::string& family) {
        if (!family.empty()) families += (families.empty() ? "" : ", ") + family;
    };
    if (const int16_t font = Settings().font; host->IsFontSubstituted(font)) {
        // A browser may have what is missing here.
        PascalString name{};
        host->GetRequestedFontName(font, name);
        add(Quoted({name + 1, name + 1 + name[0]}));
    }
    add(Quoted(FontFamilyName()));
    add(std::string(GenericFontFamily()));
    return families;
}

int32_t RaisedByBrowser(bool hasOwnLineHeight) {
    const std::optional<OutlineMetrics> read = ReadOutlineMetrics();
    if (!read) return 0;
    const OUTLINETEXTMETRICA& font = read->metrics;
    const int32_t above = font.otmTextMetrics.tmAscent - font.otmMacAscent;
    const int32_t below = font.otmTextMetrics.tmDescent + font.otmMacDescent; // which is negative
    return hasOwnLineHeight ? above - int32_t(font.otmMacLineGap) / 2 : (above - below + 1) >> 1;
}

static uint32_t FontCodePage() {
    constexpr BYTE kWithoutOwnCodePage[] = {0, 1, 77, 255}; // ANSI, default, Macintosh, OEM
    const BYTE characterSet = SelectedFont().lfCharSet;
    CHARSETINFO info{};
    const bool hasOwn = !std::ranges::count(kWithoutOwnCodePage, characterSet) &&
                        TranslateCharsetInfo(characterSet, &info, TCI_SRCCHARSET);
    return hasOwn ? info.ciACP : SystemCodePage();
}

std::string EncodeTextInFont(std::string_view characters) {
    const gdi::NamedFont* const font = gdi::FindNamedFont(SelectedFont().lfFaceName);
    return font && font->signs ? EncodePageText(ToUTF8(gdi::Decode(characters, *font)), CP_UTF8)
                               : EncodePageText(characters, FontCodePage());
}

// Names with the face in them, and the fonts of other scripts.
#include "Core/API/TextRecords.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Unbuilt.h"
#include "Platform/Windows/Gdi.h"

#include <algorithm>

static std::string FaceName(int32_t face) {
    std::string name;
    if (face & kFaceBold) name += "Bold";
    if (face & kFaceItalic) name += "Italic";
    return name;
}

static std::string WithoutBlanks(std::string name) {
    std::erase(name, ' ');
    return name;
}

static void GetFontStyleName(int16_t font, int32_t face, uint8_t* name) {
    const std::string style = FaceName(face);
    CopyName(ShownFace(font).name + (style.empty() ? "" : " " + style), name, 256);
}

void GetPostScriptFontName(uint8_t* name, int16_t font, int32_t face) {
    const std::string style = FaceName(face);
    CopyName(WithoutBlanks(ShownFace(font).name) + (style.empty() ? "" : "-" + style), name, 256);
}

static void GetStyledFontName(int16_t font, int32_t face, char* name) {
    const std::string style = FaceName(face);
    const std::string whole = WithoutBlanks(ShownFace(font).name) + (style.empty() ? "" : "," + style);
    snprintf(name, 256, "%s", whole.c_str());
}

static uint8_t FindFontByName(const char* postScriptName, int16_t* font, int16_t* face) {
    const std::string wanted = postScriptName;
    for (const NamedFont& installed : gdi::NamedFonts())
        for (int16_t style : {0, kFaceBold | 0, kFaceItalic | 0, kFaceBold | kFaceItalic}) {
            const std::string plain = WithoutBlanks(installed.name);
            const std::string styleName = FaceName(style);
            if (wanted != (styleName.empty() ? plain : plain + "-" + styleName)) continue;
            uint8_t name[256];
            CopyName(installed.name, name, sizeof name);
            *font = GetFontNumber(name);
            *face = style;
            return *font != 0;
        }
    return 0;
}

static Status PrepareFontLookup() {
    return InstalledFaces().empty() ? Status(-43) : kNoError;
}

// Japanese is the one double-byte script; its number is 1.
uint8_t IsDoubleByteFont(int16_t font) {
    return ShownFace(font).charSet == SHIFTJIS_CHARSET;
}
int16_t GetFontScript(int16_t font) {
    return IsDoubleByteFont(font);
}
int16_t PickDoubleByteFont(int16_t font) {
    const auto face = std::ranges::find(InstalledFaces(), SHIFTJIS_CHARSET, &NamedFont::charSet);
    if (IsDoubleByteFont(font) || face == InstalledFaces().end()) return font;
    uint8_t name[256];
    CopyName(face->name, name, sizeof name);
    return GetFontNumber(name);
}

// The first entry is no font.
static Block<InstalledFont> GetInstalledFonts() {
    struct InstalledFonts {
        Block<InstalledFont> list;
        ~InstalledFonts() { DisposeBlock(list); }
    };
    Block<InstalledFont>& list = State<InstalledFonts>().list;
    if (list) return list;
    const std::vector<NamedFont>& faces = InstalledFaces();
    list = AllocateBlock(int64_t(sizeof(InstalledFont) * (faces.size() + 1)), kMovableZeroed);
    for (size_t i = 0; list && i < faces.size(); i++)
        CopyName(faces[i].name, list[i + 1].name, sizeof list[0].name);
    return list;
}

void BuildFonts(HostProcs& procs) {
    BuildFontList(procs);
    BuildFontSelection(procs);
    BuildFontFiles(procs);
    BuildFontLetters(procs);
    procs.GetFontStyleName = GetFontStyleName;
    procs.GetPostScriptFontName = GetPostScriptFontName;
    procs.GetStyledFontName = GetStyledFontName;
    procs.FindFontByName = FindFontByName;
    procs.PrepareFontLookup = PrepareFontLookup;
    procs.IsDoubleByteFont = IsDoubleByteFont;
    procs.GetFontScript = GetFontScript;
    procs.PickDoubleByteFont = PickDoubleByteFont;
    DoesNothing(procs.SetKeyboardScript);
    procs.GetInstalledFonts = GetInstalledFonts;
}

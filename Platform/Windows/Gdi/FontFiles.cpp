#include "Platform/Windows/Gdi/FontFiles.h"
#include "Platform/Windows/Kernel/LateFunctions.h"
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <map>
#include <set>
#include <strings.h>
#include <tuple>
#include <unistd.h>
#include FT_FREETYPE_H

// Most work needs the usual fonts alone, which are found without it.
#define FONTCONFIG(function) LATE(FONTCONFIG_LIBRARY, function)

namespace gdi {

// ---- What is installed

// Fonts with more than a few styles have two family names, of which the last is the one for four styles.
// Names in other scripts are passed over.
static std::string LastText(const FcPattern* pattern, const char* object) {
    std::string last;
    FcChar8* text = nullptr;
    for (int i = 0; FONTCONFIG(FcPatternGetString)(pattern, object, i, &text) == FcResultMatch; i++) {
        const std::string each = reinterpret_cast<const char*>(text);
        if (i == 0 || std::ranges::all_of(each, [](uint8_t byte) { return byte < 0x80; })) last = each;
    }
    return last;
}

static int Number(const FcPattern* pattern, const char* object) {
    int number = 0;
    FONTCONFIG(FcPatternGetInteger)(pattern, object, 0, &number);
    return number;
}

// Type 1 files know fewer letters than newer ones of the same font, and other heights than browsers go by.
// But those that have signs alone tell by which codes.
static int ChoiceOf(const FcPattern* pattern) {
    if (LastText(pattern, FC_FONTFORMAT) != "Type 1") return 1;
    FcCharSet* letters = nullptr;
    const bool hasLetters =
        FONTCONFIG(FcPatternGetCharSet)(pattern, FC_CHARSET, 0, &letters) == FcResultMatch &&
        FONTCONFIG(FcCharSetHasChar)(letters, 'A');
    return hasLetters ? 2 : 0;
}

static std::vector<InstalledFont> ReadInstalledFonts() {
    std::vector<InstalledFont> fonts;
    FcPattern* all = FONTCONFIG(FcPatternBuild)(nullptr, FC_SCALABLE, FcTypeBool, FcTrue, nullptr);
    FcObjectSet* objects =
        FONTCONFIG(FcObjectSetBuild)(FC_FAMILY, FC_STYLE, FC_FILE, FC_INDEX, FC_WEIGHT, FC_SLANT, FC_SPACING,
                                     FC_VARIABLE, FC_FONTFORMAT, FC_CHARSET, nullptr);
    FcFontSet* found = FONTCONFIG(FcFontList)(nullptr, all, objects);
    for (int i = 0; found && i < found->nfont; i++) {
        const FcPattern* pattern = found->fonts[i];
        fonts.push_back({LastText(pattern, FC_FAMILY), LastText(pattern, FC_STYLE),
                         LastText(pattern, FC_FILE), Number(pattern, FC_INDEX),
                         FONTCONFIG(FcWeightToOpenType)(Number(pattern, FC_WEIGHT)),
                         Number(pattern, FC_SLANT) != FC_SLANT_ROMAN, Number(pattern, FC_SPACING) >= FC_MONO,
                         ChoiceOf(pattern)});
    }
    if (found) FONTCONFIG(FcFontSetDestroy)(found);
    FONTCONFIG(FcObjectSetDestroy)(objects);
    FONTCONFIG(FcPatternDestroy)(all);
    FONTCONFIG(FcFini)(); // nobody needs its lists any more
    std::sort(fonts.begin(), fonts.end(), [](const InstalledFont& a, const InstalledFont& b) {
        return std::tie(a.family, a.italic, a.weight, a.choice, a.path) <
               std::tie(b.family, b.italic, b.weight, b.choice, b.path);
    });
    // Another package may bring the same fonts once more.
    std::set<std::tuple<std::string, std::string, int, bool>> styles;
    std::erase_if(fonts, [&](const InstalledFont& font) {
        return !styles.emplace(font.family, font.style, font.weight, font.italic).second;
    });
    return fonts;
}

const std::vector<InstalledFont>& InstalledFonts() {
    static const std::vector<InstalledFont> fonts = ReadInstalledFonts();
    return fonts;
}

// ---- Face names

namespace {

struct WindowsFace {
    const char* name;
    const char* family;
    BYTE pitchAndFamily;
    bool listed; // has outlines on Windows too, and programs may offer it
};
constexpr WindowsFace kFaces[] = {
    {"Arial", "Liberation Sans", VARIABLE_PITCH | FF_SWISS, true},
    {"Arial Narrow", "Liberation Sans Narrow", VARIABLE_PITCH | FF_SWISS, true},
    {"Courier New", "Liberation Mono", FIXED_PITCH | FF_MODERN, true},
    {"Symbol", "DejaVu Sans", VARIABLE_PITCH | FF_ROMAN, true},
    {"Times New Roman", "Liberation Serif", VARIABLE_PITCH | FF_ROMAN, true},
    {"Courier", "Liberation Mono", FIXED_PITCH | FF_MODERN, false},
    {"Fixedsys", "Liberation Mono", FIXED_PITCH | FF_MODERN, false},
    {"MS Sans Serif", "Liberation Sans", VARIABLE_PITCH | FF_SWISS, false},
    {"MS Serif", "Liberation Serif", VARIABLE_PITCH | FF_ROMAN, false},
    {"System", "Liberation Sans", VARIABLE_PITCH | FF_SWISS, false},
    {"Terminal", "Liberation Mono", FIXED_PITCH | FF_MODERN, false},
};

// Names that stand for others.
constexpr const char* kOtherNames[][2] = {
    {"Helv", "MS Sans Serif"}, {"Helvetica", "Arial"},       {"MS Shell Dlg", "MS Sans Serif"},
    {"Tms Rmn", "MS Serif"},   {"Times", "Times New Roman"},
};

bool IsSame(const std::string& a, const char* b) {
    return strcasecmp(a.c_str(), b) == 0;
}

const WindowsFace* FindWindowsFace(std::string name) {
    for (const auto& [other, meant] : kOtherNames) {
        if (IsSame(name, other)) name = meant;
    }
    for (const WindowsFace& face : kFaces) {
        if (IsSame(name, face.name)) return &face;
    }
    return nullptr;
}

FaceName AsFaceName(const WindowsFace& face) {
    return {face.name, face.family, face.pitchAndFamily};
}

// Type 1 fonts don't say it. The feet of an H with serifs take up most of its width.
bool MeasureSerifs(FT_Face face) {
    if (FT_Load_Char(face, 'H', FT_LOAD_NO_SCALE) != 0 || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return false;
    const FT_Outline& outline = face->glyph->outline;
    const FT_Pos low = face->units_per_EM / 50;
    FT_Pos feet = 0;
    for (int contour = 0, start = 0; contour < outline.n_contours; start = outline.contours[contour++] + 1) {
        FT_Vector before = outline.points[outline.contours[contour]];
        for (int i = start; i <= outline.contours[contour]; i++) {
            const FT_Vector& point = outline.points[i];
            if (std::abs(before.y) < low && std::abs(point.y) < low) feet += std::abs(point.x - before.x);
            before = point;
        }
    }
    return feet > face->glyph->metrics.width * 2 / 3;
}

bool HasSerifs(const InstalledFont& font) {
    static std::map<std::string, bool> known;
    const auto [found, isNew] = known.try_emplace(font.family);
    if (isNew) found->second = MeasureSerifs(OpenFont(font));
    return found->second;
}

FaceName AsFaceName(const InstalledFont& font) {
    return {font.family, font.family,
            BYTE(font.fixedPitch   ? FIXED_PITCH | FF_MODERN
                 : HasSerifs(font) ? VARIABLE_PITCH | FF_ROMAN
                                   : VARIABLE_PITCH | FF_SWISS)};
}

} // namespace

FaceName FindFace(const LOGFONTA& font) {
    std::string name(font.lfFaceName, strnlen(font.lfFaceName, LF_FACESIZE));
    if (!name.empty() && name[0] == '@') name.erase(0, 1); // turned for vertical lines
    if (const WindowsFace* face = FindWindowsFace(name)) return AsFaceName(*face);
    for (const InstalledFont& installed : InstalledFonts()) {
        if (IsSame(name, installed.family.c_str())) return AsFaceName(installed);
    }
    const int family = font.lfPitchAndFamily & 0xF0;
    const bool isFixed = family == FF_MODERN || (font.lfPitchAndFamily & 3) == FIXED_PITCH;
    const char* kind = font.lfCharSet == SYMBOL_CHARSET ? "Symbol"
                       : isFixed                        ? "Courier New"
                       : family == FF_ROMAN             ? "Times New Roman"
                                                        : "Arial";
    return AsFaceName(*FindWindowsFace(kind));
}

std::vector<FaceName> ListFaces() {
    std::vector<FaceName> faces;
    for (const WindowsFace& face : kFaces) {
        if (face.listed) faces.push_back(AsFaceName(face));
    }
    for (const InstalledFont& font : InstalledFonts()) {
        if (faces.back().name != font.family) faces.push_back(AsFaceName(font));
    }
    return faces;
}

[[noreturn]] static void EndWithoutFonts(const char* reason) {
    std::fprintf(stderr, "%s; the package fonts-liberation has some.\n", reason);
    std::exit(1);
}

const InstalledFont& FindStyle(const std::string& family, int weight, bool italic) {
    const auto distance = [&](const InstalledFont& font) {
        return std::abs(font.weight - weight) + (font.italic != italic ? 1000 : 0) +
               (font.family != family ? 10000 : 0);
    };
    const std::vector<InstalledFont>& fonts = InstalledFonts();
    if (fonts.empty()) EndWithoutFonts("No fonts are installed");
    return *std::min_element(fonts.begin(), fonts.end(), [&](const InstalledFont& a, const InstalledFont& b) {
        return distance(a) < distance(b);
    });
}

const InstalledFont& FindDrawnFont(const std::string& family, int weight, bool italic) {
    if (!family.starts_with("Liberation ")) return FindStyle(family, weight, italic);
    static std::map<std::string, InstalledFont> found; // by their files
    const bool isBold = weight > (FW_NORMAL + FW_BOLD) / 2;
    const std::string style = isBold ? italic ? "Bold Italic" : "Bold" : italic ? "Italic" : "Regular";
    std::string path = "/usr/share/fonts/truetype/liberation/" + family + '-' + style + ".ttf";
    std::erase(path, ' ');
    if (!found.contains(path) && access(path.c_str(), R_OK) != 0) return FindStyle(family, weight, italic);
    const InstalledFont font{
        family, style, path, 0, isBold ? FW_BOLD : FW_NORMAL, italic, family == "Liberation Mono"};
    return found.try_emplace(path, font).first->second;
}

std::string FullNameOf(const FaceName& face, const InstalledFont& font) {
    const bool isRegular = font.style == "Regular" || font.style == "Book";
    return isRegular ? face.name : face.name + " " + font.style;
}

FT_LibraryRec_* FontLibrary() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

FT_FaceRec_* OpenFont(const InstalledFont& font) {
    static std::map<std::pair<std::string, int>, FT_Face> open;
    FT_Face& face = open[{font.path, font.index}];
    if (!face && FT_New_Face(FontLibrary(), font.path.c_str(), font.index, &face) != 0) {
        EndWithoutFonts("An installed font can't be read");
    }
    return face;
}

} // namespace gdi

#include "Core/API/TextRecords.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <set>
#include <strings.h>
#include <utility>

namespace {
struct FoundFace {
    std::string name; // that it was found for
    const NamedFont* face = nullptr;
};

struct FontList {
    ArrayRef withoutDocument; // used while no view has a list
    std::map<std::string, std::string> substitutes;
    std::map<std::string, std::string> newSubstitutes;
    ArrayRef knownIn; // the document in which these substitutes aren't new any more
    std::set<std::string> known;
    std::vector<FoundFace> found; // by number; layouts ask for each letter
};

std::string_view NameIn(const uint8_t* lengthPrefixed) {
    return {reinterpret_cast<const char*>(lengthPrefixed) + 1, lengthPrefixed[0]};
}

ArrayRef DocumentList() {
    ArrayRef& list =
        hostGlobals->currentView ? hostGlobals->currentView->fontList : State<FontList>().withoutDocument;
    if (!list) {
        list = NewArray(sizeof(DocumentFont), 8);
        if (State<FontList>().knownIn == list) State<FontList>().known.clear();
        DefaultFont(); // comes first: that is what 1 means wherever no font was chosen
    }
    return list;
}

int16_t Append(const DocumentFont& font) {
    const ArrayRef list = DocumentList();
    if (CountArrayItems(list) >= INT16_MAX || AppendArrayItem(list, &font) != kNoError) return 0;
    return int16_t(CountArrayItems(list));
}

int16_t FindByName(const std::string& name) {
    const int32_t count = CountArrayItems(DocumentList());
    for (int32_t i = 1; i <= count; i++)
        if (strcasecmp(NameOf(FontEntry(int16_t(i))->name).c_str(), name.c_str()) == 0) return int16_t(i);
    return 0;
}
} // namespace

int16_t GetFontNumber(const uint8_t* name) {
    const std::string wanted = NameOf(name);
    if (wanted.empty()) return 0;
    if (const int16_t known = FindByName(wanted)) return known;
    const NamedFont* face = gdi::FindNamedFont(wanted);
    if (!face) return 0;
    DocumentFont entry{};
    CopyName(face->name, entry.name, sizeof entry.name);
    return Append(entry);
}

int16_t AddMissingFont(const DocumentFont* font) {
    if (const int16_t known = FindByName(NameOf(font->name))) return known;
    DocumentFont entry = *font;
    if (!gdi::FindNamedFont(NameOf(font->name))) entry.flags |= kFontMissing;
    return Append(entry);
}

static void UpdateFontEntry(DocumentFont* font, int32_t) {
    const bool isInstalled = gdi::FindNamedFont(NameOf(font->name));
    font->flags = int16_t(isInstalled ? font->flags & ~kFontMissing : font->flags | kFontMissing);
}

// Each file that is placed has all fonts of the document checked once more.
static bool IsNewInDocument(const std::string& font) {
    FontList& fonts = State<FontList>();
    if (!(fonts.knownIn == DocumentList())) fonts.known.clear();
    fonts.knownIn = DocumentList();
    return fonts.known.insert(font).second;
}

static void MapDocumentFont(int16_t font, const uint8_t* shownAs) {
    const DocumentFont* entry = FontEntry(font);
    if (!entry) return;
    std::string& substitute = State<FontList>().substitutes[NameOf(entry->name)];
    substitute = shownAs ? NameOf(shownAs) : "";
    const std::string face = gdi::FaceOfName(NameOf(entry->name));
    if (shownAs && IsNewInDocument(face)) State<FontList>().newSubstitutes[face] = substitute;
    State<FontList>().found.clear();
}

std::map<std::string, std::string> TakeNewSubstitutes() {
    return std::exchange(State<FontList>().newSubstitutes, {});
}

static uint8_t IsFontSubstituted(int16_t font) {
    const DocumentFont* entry = FontEntry(font);
    return entry && ShownFace(font).name != NameOf(entry->name);
}

static void GetFontName(int16_t font, uint8_t* name) {
    CopyName(FontEntry(font) ? ShownFace(font).name : "", name, 256);
}

void GetRequestedFontName(int16_t font, uint8_t* name) {
    const DocumentFont* entry = FontEntry(font);
    CopyName(entry ? NameOf(entry->name) : "", name, 256);
}

static void ForEachFontName(int32_t (*procedure)(const FontNameRecord*, void*), void* data) {
    for (const NamedFont& face : InstalledFaces()) {
        FontNameRecord record{};
        CopyName(face.name, record.name, sizeof record.name);
        record.characterSet = face.charSet;
        if (procedure(&record, data) != 0) return;
    }
}

// Its bytes are to stay the same letters, so what lacks them doesn't do in its place.
static const NamedFont& FindShownFace(const std::string& name) {
    static const NamedFont none{"", "", ANSI_CHARSET, true};
    const std::string set = name.substr(gdi::FaceOfName(name).size());
    const bool isWestern = set.empty() || set == " (Western)"; // which most faces have without saying so
    const auto inPlace = [&](const std::string& other) -> const NamedFont* {
        const NamedFont* const found = gdi::FindNamedFont(other);
        if (!found) return nullptr;
        const NamedFont& font = gdi::InSetOf(name, *found);
        return font.IsPlain() && !isWestern ? nullptr : &font;
    };
    const auto& substitutes = State<FontList>().substitutes;
    if (const auto substitute = substitutes.find(name); substitute != substitutes.end())
        if (const NamedFont* font = inPlace(substitute->second)) return *font;
    if (const NamedFont* font = gdi::FindNamedFont(name)) return *font;
    for (const char* usual : kUsualFaces)
        if (const NamedFont* font = inPlace(usual)) return *font;
    for (const NamedFont& face : InstalledFaces())
        if (const NamedFont* font = inPlace(face.name)) return *font;
    return InstalledFaces().empty() ? none : InstalledFaces().front();
}

static int16_t GetFontType(int16_t font) {
    return ShownFace(font).isTrueType ? kFontTrueType : kFontType1;
}

const std::vector<NamedFont>& InstalledFaces() {
    static const std::vector<NamedFont> faces = [] {
        std::vector<NamedFont> plain;
        std::ranges::copy_if(gdi::NamedFonts(), std::back_inserter(plain), &NamedFont::IsPlain);
        return plain;
    }();
    return faces;
}

DocumentFont* FontEntry(int16_t font) {
    return static_cast<DocumentFont*>(GetArrayItemPtr(DocumentList(), font));
}

const NamedFont& ShownFace(int16_t font) {
    const DocumentFont* entry = FontEntry(font);
    const std::string_view name = entry ? NameIn(entry->name) : "";
    std::vector<FoundFace>& found = State<FontList>().found;
    const size_t number = entry ? size_t(font) : 0;
    if (number >= found.size()) found.resize(number + 1);
    FoundFace& known = found[number];
    // Each document has its own list, and modules change entries in place.
    if (!known.face || known.name != name) known = {std::string(name), &FindShownFace(std::string(name))};
    return *known.face;
}

int16_t DefaultFont() {
    uint8_t name[256];
    CopyName(ShownFace(0).name, name, sizeof name);
    return GetFontNumber(name);
}

void CopyName(const std::string& name, uint8_t* result, size_t size) {
    const size_t length = std::min({name.size(), size - 1, size_t(255)});
    result[0] = uint8_t(length);
    std::copy_n(name.data(), length, result + 1);
}

std::string NameOf(const uint8_t* lengthPrefixed) {
    return std::string(NameIn(lengthPrefixed));
}

void BuildFontList(FontProcs& procs) {
    procs.GetFontNumber = GetFontNumber;
    procs.AddMissingFont = AddMissingFont;
    procs.UpdateFontEntry = UpdateFontEntry;
    procs.MapDocumentFont = MapDocumentFont;
    procs.IsFontSubstituted = IsFontSubstituted;
    procs.GetFontName = GetFontName;
    procs.GetRequestedFontName = GetRequestedFontName;
    procs.ForEachFontName = ForEachFontName;
    procs.GetFontType = GetFontType;
}

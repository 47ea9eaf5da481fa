#include "TOOLPROJ/preflight/Fonts/Similarity.h"

#include "Platform/Windows/Kernel/Paths.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/preflight/Module/Checks.h"

#include <cstring>
#include <fstream>

namespace {
constexpr int32_t kFarthestProposal = 500;

struct FontMapping {
    char missing[64], substitute[64]; // padded with zeros, if there is room
};

std::string NameIn(const char (&field)[64]) {
    return {field, strnlen(field, sizeof field)};
}

const FontMapping* MappingIn(PrefResourceRef record) {
    const bool isWhole = record && host->GetPrefResourceSize(record) >= int32_t(sizeof(FontMapping));
    return isWhole ? static_cast<FontMapping*>(host->GetPrefResourcePtr(record)) : nullptr;
}

// The number of the font's record, or the first that is free.
int32_t MappingNumber(const std::string& missing) {
    int32_t number = 0;
    for (; const PrefResourceRef record = host->GetPrefResource(kToolCodePreflight, number); ++number)
        if (MappingIn(record) &&
            NameIn(MappingIn(record)->missing) == missing.substr(0, sizeof FontMapping::missing))
            break;
    return number;
}

std::string LookupFontMapping(const std::string& missing) {
    const FontMapping* const mapping =
        MappingIn(host->GetPrefResource(kToolCodePreflight, MappingNumber(missing)));
    return mapping ? NameIn(mapping->substitute) : "";
}

std::vector<KnownFont> KnownFonts() {
    char folder[260];
    host->GetHostDataFolder(folder);
    std::ifstream file(NativePath(folder + std::string("\\panose.dat")), std::ios::binary);
    return ReadKnownFonts(file);
}

// Negative when it can't be compared.
int32_t MatchCandidate(const FontName& font, const PanoseNumber& wanted, HDC display,
                       const std::vector<KnownFont>& known) {
    std::optional<PanoseNumber> panose = GetInstalledFontPanose(display, font.name, font.characterSet);
    if (!panose) panose = LookupPanose(known, font.name);
    return panose ? PanoseDistance(wanted, *panose) : -1;
}
} // namespace

std::vector<FontName> InstalledFontNames() {
    std::vector<FontName> fonts;
    const auto add = [](const FontNameRecord* font, void* list) {
        const std::string name = TextOf(font->name, sizeof font->name);
        if (!hostGlobals->doubleByteSystem || !name.starts_with('@'))
            static_cast<std::vector<FontName>*>(list)->push_back({name, font->characterSet});
        return 0;
    };
    host->ForEachFontName(add, &fonts);
    return fonts;
}

StoredPanose* StoredPanoseIn(DocResourceRef record) {
    const bool isWhole = record && host->GetDocResourceSize(record) >= int32_t(sizeof(StoredPanose));
    return isWhole ? static_cast<StoredPanose*>(host->GetDocResourcePtr(record)) : nullptr;
}

void StoreFontMapping(const std::string& missing, const std::string& substitute) {
    const int32_t number = MappingNumber(missing);
    PrefResourceRef record = host->GetPrefResource(kToolCodePreflight, number);
    if (!record) record = host->NewPrefResource(kToolCodePreflight, number);
    FontMapping mapping{};
    missing.copy(mapping.missing, sizeof mapping.missing);
    substitute.copy(mapping.substitute, sizeof mapping.substitute);
    if (record && host->SetPrefResourceSize(record, sizeof mapping) == kNoError)
        host->MoveBytes(&mapping, host->GetPrefResourcePtr(record), sizeof mapping);
}

std::optional<Proposal> FindSimilarFont(const std::string& name, int16_t number,
                                        const std::vector<FontName>& installed) {
    if (const auto mapped = std::ranges::find(installed, LookupFontMapping(name), &FontName::name);
        mapped != installed.end())
        return Proposal{size_t(mapped - installed.begin()), kScoreOfMapping};
    const std::vector<KnownFont> known = KnownFonts();
    const StoredPanose* const stored = StoredPanoseIn(host->GetDocResource(kToolCodePreflight, number));
    const std::optional<PanoseNumber> wanted =
        stored && stored->panose[0] ? stored->panose : LookupPanose(known, name);
    if (!wanted) return {};
    const HDC display = CreateDCA("DISPLAY", nullptr, nullptr, nullptr);
    const OnExit end([&] { DeleteDC(display); });
    std::optional<Proposal> best;
    for (size_t font = 0; font < installed.size(); ++font) {
        const int32_t distance = MatchCandidate(installed[font], *wanted, display, known);
        if (distance >= 0 && distance <= kFarthestProposal && (!best || distance < best->score))
            best = {font, distance};
    }
    return best;
}

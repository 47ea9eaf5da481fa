#include "TOOLPROJ/PDF/Objects/Names.h"

#include "TOOLPROJ/PDF/Objects/GlyphTables.h"

#include <cstdio>
#include <deque>
#include <unordered_map>

namespace {
constexpr NameId kFirstDynamic = 0x10000;

using NameIndex = std::unordered_map<std::string_view, NameId>;

struct DynamicNames {
    std::deque<std::string> texts;
    NameIndex ids;
} dynamicNames;

NameIndex IndexOfTables() {
    NameIndex index;
    for (size_t i = 0; i < std::size(kPdfNames); ++i)
        if (kPdfNames[i]) index.emplace(kPdfNames[i], NameId(i));
    for (size_t i = 0; i < glyphTable.size(); ++i) index.emplace(glyphTable[i].name, kFirstGlyph + NameId(i));
    return index;
}

NameId AddDynamicName(std::string_view text) {
    const NameId id = kFirstDynamic + NameId(dynamicNames.texts.size());
    dynamicNames.ids.emplace(dynamicNames.texts.emplace_back(text), id);
    return id;
}
} // namespace

std::optional<std::string_view> LookupNameText(NameId id) {
    if (size_t(id) < std::size(kPdfNames) && kPdfNames[id]) return kPdfNames[id];
    if (const auto row = size_t(id - kFirstGlyph); row < glyphTable.size()) return glyphTable[row].name;
    if (const auto row = size_t(id - kFirstDynamic); row < dynamicNames.texts.size())
        return dynamicNames.texts[row];
    return std::nullopt;
}

NameId LookupNameId(std::string_view text) {
    static const NameIndex index = IndexOfTables();
    const auto found = index.find(text);
    return found == index.end() ? 0 : found->second;
}

NameId GetNameIdForText(std::string_view text) {
    if (const NameId id = LookupNameId(text)) return id;
    const auto found = dynamicNames.ids.find(text);
    return found == dynamicNames.ids.end() ? AddDynamicName(text) : found->second;
}

NameId NewResourceName() {
    char text[24];
    std::snprintf(text, sizeof text, "Rx%02d", int(dynamicNames.texts.size()) + 1);
    return AddDynamicName(text);
}

void ReleaseDynamicNames() {
    dynamicNames = {};
}

std::string EscapeName(std::string_view text) {
    constexpr size_t kLongest = 127;
    constexpr std::string_view kDelimiters = "%()[]{}#/<>", kDigits = "0123456789ABCDEF";
    std::string escaped;
    for (const char character : text) {
        const auto byte = uint8_t(character);
        const bool isPlain =
            byte >= '!' && byte <= '~' && kDelimiters.find(character) == std::string_view::npos;
        if (escaped.size() + (isPlain ? 1 : 3) > kLongest) break;
        escaped +=
            isPlain ? std::string{character} : std::string{'#', kDigits[byte >> 4], kDigits[byte & 15]};
    }
    return escaped;
}

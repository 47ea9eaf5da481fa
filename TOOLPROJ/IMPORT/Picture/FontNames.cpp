#include "TOOLPROJ/IMPORT/Picture/FontNames.h"

#include "Core/API/TextRecords.h"

#include <algorithm>
#include <string_view>

namespace {
constexpr int16_t kBoldItalic = kFaceBold | kFaceItalic;

// The first that a key holds counts.
constexpr std::pair<std::string_view, int16_t> kStyleWords[] = {
    {"BoldOblique", kBoldItalic},
    {"BoldItalic", kBoldItalic},
    {"BOLDITALIC", kBoldItalic},
    {"Italic", kFaceItalic},
    {"ITALIC", kFaceItalic},
    {"Bold", kFaceBold},
    {"BOLD", kFaceBold},
    {"SEMILIGHT", 0},
    {"Oblique", kFaceItalic},
    {"Regular", 0},
    {"Reguital", kFaceItalic},
    {"Regu", 0},
    {"Roman", 0},
};

// What follows something that is dropped stays, whatever it is.
std::string Without(std::string_view name, std::initializer_list<std::string_view> dropped) {
    std::string key;
    while (!name.empty()) {
        const auto found = std::ranges::find_if(dropped, [&](auto part) { return name.starts_with(part); });
        if (found != dropped.end()) name.remove_prefix(found->size());
        if (name.empty()) break;
        key += name.front();
        name.remove_prefix(1);
    }
    if (key.size() > 2 && key.ends_with("MT")) key.resize(key.size() - 2);
    return key;
}

std::string KeyOfInstalled(std::string_view name) {
    if (name.starts_with("ITC")) name.remove_prefix(std::min<size_t>(4, name.size()));
    return Without(name, {"-", " (", " ", ")"});
}

std::string KeyOfForeign(std::string_view name) {
    constexpr std::string_view kTimes = "Times";
    const std::string key = Without(name, {":", " ", "-", "PS"});
    if (key.find(kTimes) == std::string::npos || key.find("TimesNew") != std::string::npos) return key;
    const std::string rest = key.substr(kTimes.size());
    return (rest.starts_with("Ro") ? "TimesNew" : "TimesNewRoman") + rest;
}

bool IsLetterOrDigit(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

void TrimTrailingSpace(std::string& name) {
    while (name.size() > 1 && name.back() == ' ') name.pop_back();
}
} // namespace

FontNameMap::FontNameMap(const std::vector<std::string>& fonts) {
    for (const std::string& font : fonts) fontEntries.push_back({font, KeyOfInstalled(font)});
}

const FontNameMap::Entry* FontNameMap::Find(const std::string& key) const {
    const auto found = std::ranges::find(fontEntries, key, &Entry::key);
    return found == fontEntries.end() ? nullptr : &*found;
}

MappedFont FontNameMap::MapPostScriptFontName(const std::string& name, int16_t style) {
    constexpr size_t kShortestName = 4;
    if (name.size() < kShortestName) return {name, style, false};
    if (name == lastInput) return lastResult;
    style = 0;
    const std::string key = KeyOfForeign(name);
    const Entry* entry = Find(key);
    for (const auto& [word, wordStyle] : kStyleWords) {
        const size_t at = key.find(word);
        if (entry || at == std::string::npos) continue;
        style = wordStyle;
        entry = Find(key.substr(0, at));
        break;
    }
    if (!entry) return {name, style, false};
    lastInput = name;
    return lastResult = {entry->fullName, style, true};
}

std::string CleanFontName(std::string name) {
    std::ranges::replace(name, '\n', ' ');
    if (const size_t colon = name.find(':'); colon != std::string::npos)
        name.erase(0, name.find_first_not_of(' ', colon + 1));
    std::erase_if(name, [](char c) { return c != ' ' && !IsLetterOrDigit(c); });
    TrimTrailingSpace(name);
    return name;
}

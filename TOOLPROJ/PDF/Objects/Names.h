// Names are held as numbers: those of the name table, those of glyphs, and those that an export adds.
#pragma once

#include "TOOLPROJ/PDF/Objects/NameTable.h"

#include <cstdint>
#include <iterator>
#include <optional>
#include <string>
#include <string_view>

using NameId = int32_t; // 0 is none
constexpr NameId kFirstGlyph = 1024, kNotDefined = kFirstGlyph;

// A name of the table: "Type"_name. Any other doesn't compile.
consteval NameId operator""_name(const char* text, size_t length) {
    for (size_t id = 0; id < std::size(kPdfNames); ++id)
        if (kPdfNames[id] && kPdfNames[id] == std::string_view(text, length)) return NameId(id);
    throw "There is no such name.";
}

// In an array it ends the line.
constexpr NameId kLineBreakName = ""_name;

std::optional<std::string_view> LookupNameText(NameId id);

// 0 for a name that neither table has; the second adds it then.
NameId LookupNameId(std::string_view text);
NameId GetNameIdForText(std::string_view text);

// Rx01, Rx02 ..., by the number of names that were added.
NameId NewResourceName();

// The ids of added names hold until then.
void ReleaseDynamicNames();

// As it is written behind the slash, cut to the length that readers take.
std::string EscapeName(std::string_view text);

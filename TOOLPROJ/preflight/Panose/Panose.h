// Fonts described by their PANOSE numbers, and how far two of them are apart.
#pragma once

#include "Platform/Windows/Gdi.h"

#include <array>
#include <cstdint>
#include <iosfwd>
#include <optional>
#include <string>
#include <vector>

// The kind of family, then nine digits. In each 0 is any and 1 no fit.
using PanoseNumber = std::array<uint8_t, 10>;

// 0 or more; negative when the two can't be compared.
constexpr int32_t kPanoseTooVague = -10001, kPanoseUnknownFamily = -10002, kPanoseUnknownClass = -10003,
                  kPanoseOtherFamily = -10004;
int32_t PanoseDistance(const PanoseNumber& first, const PanoseNumber& second);

// From the font's own table; none when that has no family.
std::optional<PanoseNumber> GetInstalledFontPanose(HDC display, const std::string& name,
                                                   uint8_t characterSet);

// The file of known fonts is four bytes and these records, sorted by name whatever its case.
struct KnownFont {
    char name[38];
    uint8_t unused[2];
    PanoseNumber panose;
};
static_assert(sizeof(KnownFont) == 50);
constexpr size_t kKnownFontsHeader = 4;

std::vector<KnownFont> ReadKnownFonts(std::istream& file);
std::optional<PanoseNumber> LookupPanose(const std::vector<KnownFont>& fonts, const std::string& name);

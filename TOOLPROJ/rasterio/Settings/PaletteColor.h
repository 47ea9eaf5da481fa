#pragma once

#include "Core/API/Colors.h"
#include "TOOLPROJ/kits/values/TypedValue.h"

#include <algorithm>

// A colour of an export's palette. It isn't stored.
class CPaletteColorValue : public CTypedValue {
public:
    CPaletteColorValue() : CTypedValue(kPaletteColorKind, kPaletteColorSignature) {}
    explicit CPaletteColorValue(const RGBColor& color) : CPaletteColorValue() {
        red = uint8_t(color.red / 257);
        green = uint8_t(color.green / 257);
        blue = uint8_t(color.blue / 257);
    }
    RGBColor ColorValueToRGB() const {
        return {uint16_t(red * 257), uint16_t(green * 257), uint16_t(blue * 257)};
    }

    // Whether it is transparent makes no difference.
    bool Equals(const CTypedValue& value) const {
        if (!IsLike(value)) return false;
        const auto& other = static_cast<const CPaletteColorValue&>(value);
        return red == other.red && green == other.green && blue == other.blue;
    }

    uint8_t red = 0, green = 0, blue = 0;
    bool isTransparent = false;
};

// A palette in the order of its indices, or the colours that are marked transparent.
class CPaletteColorList : public std::vector<CPaletteColorValue> {
public:
    // The index of the first one with the same red, green and blue; -1 when there is none.
    int32_t FindPaletteColor(const CPaletteColorValue& color) const {
        const auto found = std::find_if(begin(), end(), [&](const auto& each) { return each.Equals(color); });
        return found == end() ? -1 : int32_t(found - begin());
    }
};

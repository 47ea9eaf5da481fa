#pragma once

#include "Core/API/Colors.h"
#include "TOOLPROJ/kits/values/TypedValue.h"

// A colour of an export's palette. It isn't stored.
class CPaletteColorValue : public CTypedValue {
public:
    CPaletteColorValue() : CTypedValue(kPaletteColorKind, kPaletteColorSignature) {}
    explicit CPaletteColorValue(const RGBColor& color) : CPaletteColorValue() {
        red = uint8_t(color.red / 257);
        green = uint8_t(color.green / 257);
        blue = uint8_t(color.blue / 257);
    }
    RGBColor ToRGB() const { return {uint16_t(red * 257), uint16_t(green * 257), uint16_t(blue * 257)}; }

    // Whether it is transparent makes no difference.
    bool Equals(const CTypedValue& value) const {
        if (!IsLike(value)) return false;
        const auto& other = static_cast<const CPaletteColorValue&>(value);
        return red == other.red && green == other.green && blue == other.blue;
    }

    uint8_t red = 0, green = 0, blue = 0;
    bool isTransparent = false;
};

#pragma once

#include "Core/API/Colors.h"
#include "Platform/GraphicsFilters/Records.h"

#include <array>
#include <map>

namespace import {

// A colour as a stream gave it; black in RGB at first.
class CColorDef {
public:
    static CColorDef Gray(uint8_t level) { return CColorDef().SetGrayColor(level); }
    static CColorDef White() { return Gray(255); }
    static CColorDef Black() { return Gray(0); }

    CColorDef& SetRgbColor(uint8_t red, uint8_t green, uint8_t blue) {
        return Set(kRgb, {red, green, blue, 0});
    }
    CColorDef& SetCmykColor(uint8_t cyan, uint8_t magenta, uint8_t yellow, uint8_t black) {
        return Set(kCmyk, {cyan, magenta, yellow, black});
    }
    CColorDef& SetGrayColor(uint8_t level) { return Set(kGray, {level, level, level, 0}); }

    // A record of an unknown kind changes nothing.
    CColorDef& SetColorFromRecord(const StreamColour& colour);

    RGBColor GetRgb16() const; // of any model
    ColorSpec ToColorSpec() const;
    bool IsSameColor(const CColorDef& other) const;

private:
    enum Model { kRgb, kCmyk, kGray };

    CColorDef& Set(Model newModel, std::array<uint8_t, 4> components);
    CMYKColor GetCmyk16() const;
    uint16_t Wide(size_t component) const { return uint16_t(value[component] * 257); }

    Model model = kRgb;
    std::array<uint8_t, 4> value{};
};

using ColorTable = std::map<uint32_t, CColorDef>;

// Black for an index that has no colour.
CColorDef LookupColorDef(const ColorTable& table, uint32_t index);

} // namespace import

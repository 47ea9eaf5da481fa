#include "TOOLPROJ/IMPORT/Picture/ColorDef.h"

#include "Core/API/ZVTOOL.h"

namespace import {

CColorDef& CColorDef::Set(Model newModel, std::array<uint8_t, 4> components) {
    model = newModel;
    value = components;
    return *this;
}

CColorDef& CColorDef::SetColorFromRecord(const StreamColour& colour) {
    const auto& [first, second, third, fourth] = colour.components;
    if (colour.kind == kColourRgb) SetRgbColor(first, second, third);
    if (colour.kind == kColourCmyk) SetCmykColor(first, second, third, fourth);
    if (colour.kind == kColourGrey) SetGrayColor(first);
    return *this;
}

CMYKColor CColorDef::GetCmyk16() const {
    return {Wide(0), Wide(1), Wide(2), Wide(3)};
}

RGBColor CColorDef::GetRgb16() const {
    RGBColor color{Wide(0), Wide(1), Wide(2)};
    if (model == kCmyk) host->CMYKToRGB(GetCmyk16(), &color);
    return color;
}

ColorSpec CColorDef::ToColorSpec() const {
    ColorSpec color{};
    if (model == kRgb) host->MakeColorFromRGB(GetRgb16(), &color);
    if (model == kCmyk) host->MakeCMYKColor(GetCmyk16(), &color);
    if (model == kGray) host->MakeGrayColor(Wide(0), &color);
    return color;
}

bool CColorDef::IsSameColor(const CColorDef& other) const {
    if (model == other.model) return value == other.value;
    const RGBColor a = GetRgb16(), b = other.GetRgb16();
    return a.red == b.red && a.green == b.green && a.blue == b.blue;
}

CColorDef LookupColorDef(const ColorTable& table, uint32_t index) {
    const auto found = table.find(index);
    return found == table.end() ? CColorDef() : found->second;
}

} // namespace import

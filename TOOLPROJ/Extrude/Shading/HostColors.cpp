#include "TOOLPROJ/Extrude/Shading/HostColors.h"

#include "Core/API/ZVTOOL.h"

namespace extrude {
PackedColor FromHostColor(const ColorSpec& color, bool asCMYK) {
    const auto part = [](uint16_t component) { return (component >> 8) / 255.0; };
    CMYKColor inks;
    RGBColor lights;
    host->ColorToCMYK(&color, &inks);
    host->ColorToRGB(&color, &lights);
    const Color both[] = {{false, {part(lights.red), part(lights.green), part(lights.blue), 0}},
                          {true, {part(inks.cyan), part(inks.magenta), part(inks.yellow), part(inks.black)}}};
    PackedColor packed;
    Pack(both[!asCMYK], packed);
    Pack(both[asCMYK], packed); // the last one sets the model
    return packed;
}

PackedColor FromHostColorAuto(const ColorSpec& color) {
    return FromHostColor(color, color.model == kModelCMYK);
}

ColorSpec ToHostColor(const Color& color) {
    const auto component = [&](size_t i) { return uint16_t(LevelOf(color.channels[i]) * 257); };
    if (!color.isCMYK) return HostColorOf({component(0), component(1), component(2)});
    ColorSpec result;
    host->MakeCMYKColor({component(0), component(1), component(2), component(3)}, &result);
    return result;
}

ColorSpec HostColorOf(RGBColor color) {
    ColorSpec result;
    host->MakeColorFromRGB(color, &result);
    return result;
}

void MatchModel(PackedColor& color, const PackedColor& other) {
    const Color own = Unpack(color);
    if (own.isCMYK != Unpack(other).isCMYK) color = FromHostColor(ToHostColor(own), !own.isCMYK);
}
} // namespace extrude

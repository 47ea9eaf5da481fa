#include "TOOLPROJ/Gradient/Ramps/Coverage.h"

Gradient MakeMaskGradient(const Gradient& gradient, bool inverts, bool marksWhite) {
    Gradient mask = gradient;
    mask.Set(kGradientRampCached | kGradientHueBlend, false);
    mask.Set(kGradientTransparency);
    ColorSpec white, black;
    host->MakeColorFromRGB({0xffff, 0xffff, 0xffff}, &white);
    host->MakeColorFromRGB({0, 0, 0}, &black);
    if (marksWhite) white.flags |= kColorTransparent;
    for (ZVGradientColor& stop : mask.Stops())
        stop = {stop.position, IsTransparent(stop) != inverts ? white : black, ""};
    return mask;
}

ByteTable BuildCoverageTable(const Gradient& gradient) {
    const std::span stops = gradient.Stops();
    const auto coverage = [](const ZVGradientColor& stop) { return IsTransparent(stop) ? 0 : 255; };
    ByteTable table;
    table.fill(uint8_t(coverage(stops.back())));
    int32_t start = 0;
    for (size_t k = 1; k < stops.size(); ++k) {
        const int32_t end = std::clamp(stops[k].position * kFullRamp / kLastPosition, 0, kFullRamp - 1);
        for (int32_t i = start; i < end; ++i)
            table[size_t(i)] = uint8_t(
                Lerp8(coverage(stops[k - 1]), coverage(stops[k]), float(i - start) / float(end - start)));
        start = end;
    }
    return table;
}

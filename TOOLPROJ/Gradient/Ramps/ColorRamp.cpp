#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

#include "Core/API/Drawing.h"

namespace {

constexpr int32_t kOpaque = 0xffff;

using Components = std::array<uint16_t, 4>;

// The space in which colours are blended.
struct BlendSpace {
    Components (*Take)(const ColorSpec& color);
    ColorSpec (*Make)(const Components& components);
    Components white;
};

constexpr BlendSpace kRgb{[](const ColorSpec& color) {
                              RGBColor rgb;
                              host->ColorToRGB(&color, &rgb);
                              return Components{rgb.red, rgb.green, rgb.blue, 0};
                          },
                          [](const Components& c) {
                              ColorSpec color;
                              host->MakeColorFromRGB({c[0], c[1], c[2]}, &color);
                              return color;
                          },
                          {0xffff, 0xffff, 0xffff, 0}};

constexpr BlendSpace kCmyk{[](const ColorSpec& color) {
                               CMYKColor inks;
                               host->ColorToCMYK(&color, &inks);
                               return Components{inks.cyan, inks.magenta, inks.yellow, inks.black};
                           },
                           [](const Components& c) {
                               ColorSpec color;
                               host->MakeCMYKColor({c[0], c[1], c[2], c[3]}, &color);
                               return color;
                           },
                           {0, 0, 0, 0}};

int32_t CoverageOf(const ZVGradientColor& stop) {
    return IsTransparent(stop) ? 0 : kOpaque;
}

// A transparent stop has no colour of its own: beside an opaque one only the coverage changes.
ColorSpec ColorOf(const ZVGradientColor& stop, const ZVGradientColor& neighbour, uint32_t flags,
                  const BlendSpace& space) {
    if (!IsTransparent(stop)) return stop.color;
    ColorSpec color = flags & kGradientTransparentAsWhite ? space.Make(space.white)
                      : IsTransparent(neighbour)          ? stop.color
                                                          : neighbour.color;
    color.flags |= kColorTransparent;
    return color;
}

ColorSpec Blend(const Components& from, const Components& to, Fixed t, uint32_t flags,
                const BlendSpace& space) {
    if (flags & kGradientHueBlend) {
        const ColorSpec first = space.Make(from), second = space.Make(to);
        HSVColor firstHue, secondHue;
        host->ColorToHSV(&first, &firstHue);
        host->ColorToHSV(&second, &secondHue);
        ColorSpec color;
        host->MakeColorFromHSV(BlendHues(firstHue, secondHue, t, flags), &color);
        return color;
    }
    Components mixed;
    for (size_t i = 0; i < mixed.size(); ++i) mixed[i] = uint16_t(Lerp16(from[i], to[i], t));
    return space.Make(mixed);
}

ColorRamp BlendStops(Gradient gradient, int32_t count, const BlendSpace& space) {
    SortGradientStops(gradient);
    const std::span stops = gradient.Stops();
    const uint32_t flags = gradient->flags;
    const auto entryOf = [&](const ZVGradientColor& stop) {
        return count * std::clamp(stop.position, 0, kLastPosition) / kLastPosition;
    };
    const size_t last = stops.size() - 1;

    // Before the first stop and behind the last one; all entries have the model of the space.
    const auto edge = [&](const ZVGradientColor& stop, const ZVGradientColor& neighbour) {
        return RampEntry{space.Make(space.Take(ColorOf(stop, neighbour, flags, space))), CoverageOf(stop)};
    };
    ColorRamp ramp(size_t(entryOf(stops[0])), edge(stops[0], stops[std::min<size_t>(1, last)]));
    for (size_t k = 1; k <= last; ++k) {
        const ZVGradientColor &before = stops[k - 1], &stop = stops[k];
        const Components from = space.Take(ColorOf(before, stop, flags, space));
        const Components to = space.Take(ColorOf(stop, before, flags, space));
        const int32_t length = entryOf(stop) - entryOf(before);
        const Fixed step = host->DivideFixed(kFixedOne, (length + 1) * kFixedOne);
        for (int32_t j = 0; j < length && int32_t(ramp.size()) < count - 1; ++j)
            ramp.push_back({Blend(from, to, j * step, flags, space),
                            Lerp16(CoverageOf(before), CoverageOf(stop), j * step)});
    }
    ramp.resize(size_t(count), edge(stops[last], stops[last ? last - 1 : 0]));
    return ramp;
}

ColorRamp BuildRgbRamp(const Gradient& gradient, int32_t count) {
    return BlendStops(gradient, count, kRgb);
}

ColorRamp BuildCmykRamp(const Gradient& gradient, int32_t count) {
    return BlendStops(gradient, count, kCmyk);
}

// Of more than two stops, the second and the third make the plane.
ColorTable BuildGreyPlane(const Gradient& gradient) {
    const std::span stops = gradient.Stops();
    const bool hasMore = stops.size() > 2;
    const ZVGradientColor &first = stops[hasMore ? 1 : 0], &second = hasMore ? stops[2] : stops.back();
    const int32_t from = host->ColorToGray(&first.color), to = host->ColorToGray(&second.color);
    const int32_t start =
        hasMore ? kFullRamp * std::clamp(first.position, 0, kLastPosition) / kLastPosition : 0;
    ColorTable plane{};
    for (int32_t i = 0; i < kFullRamp; ++i)
        plane[size_t(i)] =
            uint8_t((i < start ? from : Lerp8(from, to, float(i - start) / float(kFullRamp - start))) >> 8);
    return plane;
}

} // namespace

int32_t Lerp16(int32_t a, int32_t b, Fixed t) {
    return a + int32_t(int64_t(b - a) * std::clamp(t, 0, kFixedOne) >> 16);
}

int32_t Lerp8(int32_t a, int32_t b, float t) {
    return a + ((b - a) * int32_t(t * 256) >> 8);
}

HSVColor BlendHues(HSVColor from, HSVColor to, Fixed t, uint32_t flags) {
    constexpr int32_t kTurn = 0x10000; // a hue runs over into the next turn by itself
    int32_t hue = to.hue;
    if (flags & kGradientHueBackward) {
        if (to.hue >= from.hue) hue -= kTurn;
    } else if (to.hue <= from.hue) {
        hue += kTurn;
    }
    return {uint16_t(Lerp16(from.hue, hue, t)), uint16_t(Lerp16(from.saturation, to.saturation, t)),
            uint16_t(Lerp16(from.value, to.value, t))};
}

bool NeedsRgbRamp(const Gradient& gradient) {
    return std::ranges::any_of(gradient.Stops(), [](const ZVGradientColor& stop) {
        return stop.color.model != kModelCMYK && !IsTransparent(stop);
    });
}

bool BlendsInRgb(const Gradient& gradient) {
    if (gradient.Has(kGradientTransparency)) return true;
    if (host->GetOutputMode() && hostGlobals->currentView->settings->outputFlags & kSeparations) return false;
    return NeedsRgbRamp(gradient);
}

ColorRamp BuildColorRamp(const Gradient& gradient, int32_t count) {
    return BlendsInRgb(gradient) ? BuildRgbRamp(gradient, count) : BuildCmykRamp(gradient, count);
}

ColorTable RampRgbPlanes(const ColorRamp& ramp) {
    ColorTable planes{};
    for (size_t i = 0; i < ramp.size(); ++i) {
        HSVColor hsv;
        RGBColor rgb;
        host->ColorToHSV(&ramp[i].color, &hsv);
        host->HSVToRGB(hsv, &rgb);
        planes[i] = uint8_t(rgb.red >> 8);
        planes[i + kFullRamp] = uint8_t(rgb.green >> 8);
        planes[i + size_t(2) * kFullRamp] = uint8_t(rgb.blue >> 8);
    }
    return planes;
}

ColorTable RampGreyBytes(const ColorRamp& ramp) {
    ColorTable plane{};
    for (size_t i = 0; i < ramp.size(); ++i) plane[i] = uint8_t(host->ColorToGray(&ramp[i].color) >> 8);
    return plane;
}

ColorTable RampPlanes(const Gradient& gradient) {
    if (gradient.Has(kGradientRampCached) && !host->GetOutputMode())
        return std::to_array(gradient->rampCache);
    if (gradient.Has(kGradientTransparency)) return BuildGreyPlane(gradient);
    return RampRgbPlanes(BuildColorRamp(gradient, kFullRamp));
}

void RefreshRampCache(Gradient& gradient) {
    gradient.ForgetRamp();
    std::ranges::copy(RampPlanes(gradient), gradient->rampCache);
    gradient.Set(kGradientRampCached);
}

#include "TOOLPROJ/Gradient/Records/Description.h"

#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

namespace {

// The editor counts the rings from the inside out.
double Turned(int32_t kind, double fraction) {
    return IsRingKind(kind) ? 1 - fraction : fraction;
}

ColorSpec GreyOfOpacity(Fixed percent) {
    const auto level = uint16_t(std::clamp(percent / 100, 0, 0xffff));
    ColorSpec grey;
    host->MakeColorFromRGB({level, level, level}, &grey);
    return grey;
}

} // namespace

GradientDescription EmptyDescription() {
    GradientDescription description{};
    description.startOpacity = description.endOpacity = kNoOpacity;
    return description;
}

GradientDescription Describe(const Gradient& gradient, bool isColor) {
    const std::span stops = gradient.Stops();
    GradientDescription description{};
    description.isColor = isColor;
    description.kind = gradient->kind;
    description.flags = gradient->flags;
    description.startOpacity = gradient->markBlock[0];
    description.endOpacity = gradient->markBlock[1];
    description.firstPercent = gradient->firstPercent;
    description.secondPercent = gradient->secondPercent;
    description.first = gradient->first;
    description.second = gradient->second;
    description.startColor = stops.front().color;
    if (isColor) {
        description.firstColor = stops.front().color;
        description.lastColor = stops.back().color;
    }
    const int32_t count = description.stopCount = std::clamp(gradient->stopCount - 2, 0, kMostDescribedStops);
    for (int32_t i = 0; i < count; ++i) {
        const ZVGradientColor& stop = stops[size_t(i) + 1];
        description.opacities[i] = 100 * stop.color.components[0];
        description.positions[i] = float(Turned(gradient->kind, stop.position * 0.01));
        if (isColor) description.colors[i] = stop.color;
    }
    if (gradient->kind == kGradientSpiral) description.positions[count + 1] = 1;
    return description;
}

void SetPercentPoints(Gradient& gradient, ZVFixedPoint firstPercent, ZVFixedPoint secondPercent) {
    gradient->firstPercent = firstPercent;
    gradient->secondPercent = secondPercent;
    gradient->first = ToFixed(FromFixed(firstPercent) * 0.01);
    gradient->second = ToFixed(FromFixed(secondPercent) * 0.01);
    gradient.Set(kGradientRelativePoints);
}

std::optional<Gradient> GradientOf(const GradientDescription& description) {
    if (description.kind < kGradientRadial || description.kind > kGradientSpiral) return {};
    Gradient gradient(1);
    gradient->kind = description.kind == kGradientShape ? kGradientRectangular : description.kind;
    gradient->flags = description.flags;
    SetPercentPoints(gradient, description.firstPercent, description.secondPercent);
    const bool isColor = description.isColor;
    if (!isColor) {
        gradient.Set(kGradientOpacityStops);
        gradient.StartOpacity() = std::clamp(description.startOpacity, 0, kFullOpacity);
        gradient.EndOpacity() = std::clamp(description.endOpacity, 0, kFullOpacity);
    }
    gradient->stops[0].color = isColor ? description.firstColor : GreyOfOpacity(description.startOpacity);
    for (int32_t i = 0; i < std::min(description.stopCount, kMostDescribedStops); ++i)
        AppendGradientStop(gradient, Turned(description.kind, description.positions[i]),
                           isColor ? description.colors[i] : GreyOfOpacity(description.opacities[i]));
    AppendGradientStop(gradient, 1, isColor ? description.lastColor : GreyOfOpacity(description.endOpacity));
    RefreshRampCache(gradient);
    return gradient;
}

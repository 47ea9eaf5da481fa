#include "TOOLPROJ/Gradient/Editing/StopValues.h"

#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

namespace {

template <class Description> auto& ColorOf(Description& description, GradientHandle handle) {
    if (handle >= kHandleFirstStop) return description.colors[handle - kHandleFirstStop];
    return handle == kHandleFirstPoint ? description.firstColor : description.lastColor;
}

template <class Description> auto& OpacityOf(Description& description, GradientHandle handle) {
    if (handle >= kHandleFirstStop) return description.opacities[handle - kHandleFirstStop];
    return handle == kHandleFirstPoint ? description.startOpacity : description.endOpacity;
}

// The handles on both sides of a position, and how far it lies from the lower to the upper one.
struct Neighbours {
    GradientHandle lower = kHandleFirstPoint, upper = kHandleSecondPoint;
    Fixed part = 0;
};

Neighbours NeighboursOf(const GradientDescription& description, float position) {
    Neighbours found;
    if (IsRingKind(description.kind)) std::swap(found.lower, found.upper);
    float below = 0, above = 1;
    for (int32_t i = 0; i < description.stopCount; ++i) {
        const float stop = description.positions[i];
        if (stop < position && stop >= below) {
            below = stop;
            found.lower = kHandleFirstStop + i;
        } else if (stop > position && stop <= above) {
            above = stop;
            found.upper = kHandleFirstStop + i;
        }
    }
    found.part = ToFixed(Ratio(position - below, above - below));
    return found;
}

// The colour's components in the model of the target, which keeps all else.
ColorSpec ConvertColorModel(const ColorSpec& color, ColorSpec target) {
    ColorSpec converted = color;
    if (target.model == kModelGray) {
        host->MakeGrayColor(host->ColorToGray(&color), &converted);
    } else if (host->GetColorModel(&target) == kColorModelCMYK) {
        CMYKColor inks;
        host->ColorToCMYK(&color, &inks);
        host->MakeCMYKColor(inks, &converted);
    } else {
        RGBColor rgb;
        host->ColorToRGB(&color, &rgb);
        host->MakeColorFromRGB(rgb, &converted);
    }
    if (target.model == kModelHSL || target.model == kModelLab)
        return converted; // not of red, green and blue
    std::ranges::copy(converted.components, target.components);
    return target;
}

ColorSpec BlendColors(const ColorSpec& from, const ColorSpec& to, Fixed part) {
    ColorSpec mixed = from.model == to.model ? from : ConvertColorModel(from, from);
    const ColorSpec end = from.model == to.model ? to : ConvertColorModel(to, from);
    for (size_t i = 0; i < std::size(mixed.components); ++i)
        mixed.components[i] = uint16_t(Lerp16(mixed.components[i], end.components[i], part));
    return mixed;
}

ColorSpec BlendColorsHSV(const ColorSpec& from, const ColorSpec& to, Fixed part, uint32_t flags) {
    HSVColor first, second;
    host->ColorToHSV(&from, &first);
    host->ColorToHSV(&to, &second);
    ColorSpec mixed;
    host->MakeColorFromHSV(BlendHues(first, second, part, flags), &mixed);
    return ConvertColorModel(mixed, from);
}

} // namespace

ColorSpec GradientColorAt(const GradientDescription& description, float position, GradientHandle handle) {
    if (handle != kHandleNone) return ColorOf(description, handle);
    const auto [lower, upper, part] = NeighboursOf(description, position);
    const ColorSpec &from = ColorOf(description, lower), &to = ColorOf(description, upper);
    return description.flags & kGradientHueBlend ? BlendColorsHSV(from, to, part, description.flags)
                                                 : BlendColors(from, to, part);
}

Fixed GradientOpacityAt(const GradientDescription& description, float position, GradientHandle handle) {
    if (handle != kHandleNone) return OpacityOf(description, handle);
    const auto [lower, upper, part] = NeighboursOf(description, position);
    return Lerp16(OpacityOf(description, lower), OpacityOf(description, upper), part);
}

bool SetGradientHandleValue(GradientDescription& description, float position, const HandleValue& value,
                            GradientHandle handle) {
    if (handle == kHandleNone) {
        if (description.stopCount >= kMostDescribedStops) return false;
        description.positions[description.stopCount] = position;
        handle = kHandleFirstStop + description.stopCount++;
    }
    if (description.isColor)
        ColorOf(description, handle) = value.color;
    else
        OpacityOf(description, handle) = value.opacity;
    return true;
}

void RemoveGradientStop(GradientDescription& description, GradientHandle handle) {
    if (handle < kHandleFirstStop) return;
    --description.stopCount;
    for (int32_t i = handle - kHandleFirstStop; i < description.stopCount; ++i) {
        description.positions[i] = description.positions[i + 1];
        description.opacities[i] = description.opacities[i + 1];
        description.colors[i] = description.colors[i + 1];
    }
}

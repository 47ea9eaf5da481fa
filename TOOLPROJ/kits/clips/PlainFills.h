// Fills that a module owns, such as gradients, for formats that know plain colours alone.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/Fills.h"
#include "Core/API/ZVTOOL.h"

#include <optional>

// A plain fill's colour, or the mean of those that the fill's owner names. None when nothing is filled, or
// the owner isn't there.
inline std::optional<ColorSpec> PlainColorOfFill(AttributeRef fill) {
    const uint32_t kind = host->GetFillKind(fill);
    if (kind == kFillNone) return std::nullopt;
    if (kind == kFillColor) return *static_cast<const ColorSpec*>(host->GetFillRecord(fill));
    const int16_t owner = host->FindToolIndex(kind);
    if (owner == -1) return std::nullopt;

    struct Sum {
        int32_t red = 0, green = 0, blue = 0, count = 0;
    } sum;
    const auto add = [](void* data, ColorSpec* color, const char*) -> int16_t {
        Sum& total = *static_cast<Sum*>(data);
        RGBColor rgb;
        host->ColorToRGB(color, &rgb);
        if (!(color->flags & kColorTransparent))
            total = {total.red + rgb.red, total.green + rgb.green, total.blue + rgb.blue, total.count + 1};
        return 0;
    };
    FillEnumColorsParams walk{host->GetFillRecord(fill), add, &sum};
    int32_t size = host->GetFillRecordSize(fill);
    host->CallTool(owner, &size, kMsgFillEnumColors, &walk);
    if (sum.count == 0) return std::nullopt;
    ColorSpec mean;
    host->MakeColorFromRGB(
        {uint16_t(sum.red / sum.count), uint16_t(sum.green / sum.count), uint16_t(sum.blue / sum.count)},
        &mean);
    return mean;
}

// A colour as the view draws it now: those of a faint object are what they look like on white paper.
inline ColorSpec DrawnColor(const ColorSpec& color) {
    ViewInk& fill = hostGlobals->currentView->settings->fill;
    const ViewInk before = fill;
    hostGlobals->currentView->drawProcs->SetViewFill(kFillColor, &color, sizeof color, nullptr);
    const ColorSpec drawn = fill.color;
    fill = before;
    return drawn;
}

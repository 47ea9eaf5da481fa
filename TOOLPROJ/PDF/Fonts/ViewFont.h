// The font that the host has selected into the current view's device context.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/PDF/Fonts/FontRecord.h"
#include "TOOLPROJ/kits/exportfilter/Records.h"

#include <cmath>
#include <cstdlib>
#include <optional>
#include <vector>

inline const ViewSettings& TextSettings() {
    return *hostGlobals->currentView->settings;
}

inline bool IsCompositeText() {
    return TextSettings().textFlags & kDoubleByteText;
}

inline std::optional<LOGFONTA> ViewLogFont() {
    LOGFONTA font{};
    if (!GetObjectA(GetCurrentObject(TextSettings().context, OBJ_FONT), sizeof font, &font))
        return std::nullopt;
    return font;
}

// The widths of a range of codes, as parts of the font's size; none when they can't be measured.
inline std::vector<double> MeasureCodes(UINT first, UINT last) {
    const std::optional<LOGFONTA> font = ViewLogFont();
    std::vector<float> pixels(last - first + 1);
    if (!font || !font->lfHeight || !GetCharWidthFloatA(TextSettings().context, first, last, pixels.data()))
        return {};
    std::vector<double> widths(pixels.begin(), pixels.end());
    for (double& width : widths) width /= std::abs(font->lfHeight);
    return widths;
}

// Those that it had stay when they can't be measured.
inline void MeasureWidths(FontRecord& font) {
    const std::vector<double> widths = MeasureCodes(' ', 255);
    if (widths.empty()) return;
    font.firstChar = ' ';
    font.widths.clear();
    for (const double width : widths) font.widths.push_back(int32_t(std::lround(width * 1000)));
}

// All that the look of a dimension depends on, ready for the layout.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Numbers.h"

#include <functional>
#include <string>

namespace measure {

// Ascent, descent and widths are those at a size of one point.
struct Lettering {
    double size = 12;
    double ascent = 1, descent = 0;
    bool needsDescent = false; // the unit symbol reaches below the base line
    std::string plusMinus = "\xB1";
    std::function<double(const std::string&)> widthOf;
};

constexpr double kArrowheadLength = 12, kArrowheadWidth = 8; // unless the host has its own

struct Style {
    DimSettings settings;
    NumberFormat format;
    Lettering lettering;

    // The standard, as factors and in points.
    double toleranceSpaceScale = 1, toleranceSizeScale = 1;
    double witnessExtension = 0, witnessGap = 0, textGap = 0, leadCharacterLength = 0, outsideLineLength = 0;
    double centerGap = 0, centerExtension = 0, centerLength = 0;
};

// Lines leave a gap for such a text; others stand above or below the dimension line.
inline bool LiesOnLine(const DimSettings& settings) {
    return settings.textDisplay != kDimTextAbove && settings.textDisplay != kDimTextBelow;
}

} // namespace measure

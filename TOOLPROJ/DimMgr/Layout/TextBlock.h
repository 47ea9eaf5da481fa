// The text of a dimension: symbol, value and tolerances side by side.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Geometry.h"
#include "TOOLPROJ/DimMgr/Layout/Style.h"

#include <string>
#include <vector>

namespace measure {

struct TextPiece {
    std::string text;
    double size, width;
    Point start; // on its base line, from the block's centre
};

struct TextBlock {
    std::vector<TextPiece> pieces;
    double width = 0, height = 0; // with the standard's gap all round

    // How far it reaches across and along a direction, in which it lies turned by an angle.
    Point SizeAlong(double angle) const;
};

// The value is an angle for kDimAngular, else a length in points.
TextBlock LayOutText(double value, int16_t subtype, const Style& style);

// What a text that reaches so far along the dimension line needs between the witness lines.
double RoomForText(double width, const Style& style);

// How far from the dimension line a text stands that has no such room.
double GapBeyondWitnessLines(const Style& style);

} // namespace measure

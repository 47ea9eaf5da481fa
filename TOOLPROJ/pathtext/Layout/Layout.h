// Placing the characters of a record along a curve.
#pragma once

#include "TOOLPROJ/pathtext/Layout/Paths.h"
#include "TOOLPROJ/pathtext/Record/Record.h"

namespace pathtext {

constexpr Fixed kNoHandle = INT32_MAX; // handleFoot of a text that is spread over an open path

struct LayoutEnd {
    int32_t fitting; // characters; those behind them go straight on beyond the path
    double room;     // that the last line has left, in 16.16 points
};

// Gives every character its place, and the record its bounds and its handle. It changes nothing of the text.
// `origin` is the top left of the path's bounds.
LayoutEnd LayOutCurveText(CurveText text, const CurvePath& path, ZVFixedPoint origin);

// The characters of a line without its carriage return, and the deepest and the tallest of them.
struct TextLine {
    int32_t first, end;
    Fixed descent, height;
};
std::vector<TextLine> LinesOf(CurveText text);

// Along the path, from a character to the end of its line, in 16.16 points.
double LengthOfLine(CurveText text, int32_t first);

} // namespace pathtext

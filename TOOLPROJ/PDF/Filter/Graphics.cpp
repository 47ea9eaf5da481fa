#include "TOOLPROJ/PDF/Filter/Graphics.h"

#include <cmath>
#include <limits>

namespace {
constexpr double kUsualMiterLimit = 10;

bool Same(PathPoint a, PathPoint b) {
    return a.x == b.x && a.y == b.y;
}

// What can't be told from 0 in the file is 0.
PathPoint StepBetween(PathPoint from, PathPoint to) {
    const auto rounded = [](double distance) { return std::abs(distance) < 0.00001 ? 0 : distance; };
    return {rounded(to.x - from.x), rounded(to.y - from.y)};
}

bool GoesOnStraight(PathPoint before, PathPoint step) {
    const auto slope = [](PathPoint p) { return p.x == 0 ? std::numeric_limits<double>::max() : p.y / p.x; };
    return slope(before) == slope(step) && before.x * step.x + before.y * step.y > 0;
}

const Operator& PaintOperator(int32_t mode) {
    const bool strokes = mode & kPaintStroke, closes = mode & kPaintClosed;
    if (mode & kPaintNonZero) return !strokes ? op::kFill : closes ? op::kCloseFillStroke : op::kFillStroke;
    if (mode & kPaintEvenOdd)
        return !strokes ? op::kFillOdd : closes ? op::kCloseFillOddStroke : op::kFillOddStroke;
    return !strokes ? op::kEndPath : closes ? op::kCloseStroke : op::kStroke;
}
} // namespace

void SetCachedValue(CPdfContentStream& contents, const Operator& what, std::optional<double>& cache,
                    double value) {
    if (cache == value) return;
    cache = value;
    contents.AppendOperation(what, {value});
}

void PageGraphics::SetColor(Color color, bool forStroke) {
    std::optional<Color>& cache = forStroke ? state.strokeColor : state.fillColor;
    if (cache == color) return;
    cache = color;
    const auto part = [&](int byte) { return (color.value >> 8 * byte & 0xFF) / 255.0; };
    if (color.kind == kPackedCmyk)
        contents.AppendOperation(forStroke ? op::kStrokeCmyk : op::kFillCmyk,
                                 {part(3), part(2), part(1), part(0)});
    else if (color.kind == kPackedGray || (part(2) == part(0) && part(1) == part(0)))
        contents.AppendOperation(forStroke ? op::kStrokeGray : op::kFillGray, {part(0)});
    else
        contents.AppendOperation(forStroke ? op::kStrokeRgb : op::kFillRgb, {part(2), part(1), part(0)});
}

void PageGraphics::SetLineState(const LineState* given) {
    const LineState line = given ? *given : LineState{0, 0, 0, 0, 0};
    const auto style = [](int32_t number) { return number == 1 || number == 2 ? number : 0; };
    SetCachedValue(contents, op::kLineWidth, state.lineWidth, line.width);
    if (line.join != kUnchanged) SetCachedValue(contents, op::kLineJoin, state.lineJoin, style(line.join));
    if (line.cap != kUnchanged) SetCachedValue(contents, op::kLineCap, state.lineCap, style(line.cap));
    if (line.join == 0 && line.width > 0)
        SetCachedValue(contents, op::kMiterLimit, state.miterLimit,
                       line.miterAngle == 0 ? kUsualMiterLimit : std::abs(1 / std::sin(line.miterAngle / 2)));
    SetCachedValue(contents, op::kFlatness, state.flatness, line.flatness);
    if (!given) SetCachedValue(contents, op::kMiterLimit, state.miterLimit, kUsualMiterLimit);
}

void PageGraphics::MoveTo(PathPoint point) {
    if (contents.LastOperatorIs(op::kMove)) {
        contents.LastOperation()->numbers = {point.x, point.y};
    } else {
        // The operator that paints closes the last part only; a line round the others would show a notch.
        if (hasPath && Same(currentPoint, partStart)) contents.AppendOperation(op::kClose);
        contents.AppendOperation(op::kMove, {point.x, point.y});
    }
    hasPath = true;
    currentPoint = partStart = point;
}

bool PageGraphics::LineTo(PathPoint point) {
    const PathPoint step = StepBetween(currentPoint, point);
    if (Same(step, {0, 0})) return false;
    const bool isMerged = contents.LastOperatorIs(op::kLine) && GoesOnStraight(lastStep, step);
    if (isMerged)
        contents.LastOperation()->numbers = {point.x, point.y};
    else
        contents.AppendOperation(op::kLine, {point.x, point.y});
    lastStep = step;
    currentPoint = point;
    return !isMerged;
}

bool PageGraphics::CurveTo(PathPoint control1, PathPoint control2, PathPoint end) {
    const bool startsStraight = Same(control1, currentPoint), endsStraight = Same(control2, end);
    if (startsStraight && endsStraight && Same(end, currentPoint)) return false;
    if (startsStraight && endsStraight)
        contents.AppendOperation(op::kLine, {end.x, end.y});
    else if (endsStraight)
        contents.AppendOperation(op::kCurveToEnd, {control1.x, control1.y, end.x, end.y});
    else if (startsStraight)
        contents.AppendOperation(op::kCurveFromStart, {control2.x, control2.y, end.x, end.y});
    else
        contents.AppendOperation(op::kCurve, {control1.x, control1.y, control2.x, control2.y, end.x, end.y});
    lastStep = {0, 0};
    currentPoint = end;
    return true;
}

void PageGraphics::PaintPath(int32_t mode) {
    contents.AppendOperation(PaintOperator(mode));
    hasPath = false;
}

void PageGraphics::BeginClip() {
    ++clipDepth;
    SaveState();
}

// As in the host, a clip without any shape hides nothing.
void PageGraphics::ClipPath(bool evenOdd) {
    if (hasPath) contents.AppendOperation(evenOdd ? op::kClipOdd : op::kClip);
}

void PageGraphics::EndClip() {
    if (clipDepth > 0) {
        --clipDepth;
        RestoreState();
    }
    InvalidateGraphicsState();
}

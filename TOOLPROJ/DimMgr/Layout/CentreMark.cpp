#include "TOOLPROJ/DimMgr/Layout/Radial.h"

namespace measure {

using namespace mark;

namespace {

constexpr int kArms = 4;

double AngleOfArm(double first, int arm) {
    return first - 90 * arm;
}

void DrawCentreLines(Figure& figure) {
    const Points& p = figure.points;
    for (const int arm : {0, 1}) figure.AddLine(p[kCrossEnd + arm], p[kCrossEnd + arm + 2]);
    for (int arm = 0; arm < kArms; ++arm) figure.AddLine(p[kLineStart + arm], p[kLineEnd + arm]);
}

} // namespace

Points CentreMarkPoints(const Oval& oval, Point pointer) {
    Points p{oval.centre};
    for (int arm = 0; arm < kArms; ++arm)
        p[kEdge + arm] = OvalEdgePoints(oval, AngleOfArm(AngleOf(pointer, oval.centre), arm)).first;
    return p;
}

Figure LayOutCentreMark(const Points& points, int16_t, const Style& style) {
    Figure figure{.points = points};
    Points& p = figure.points;
    p[kPlace] = p[kEdge];
    for (int arm = 0; arm < kArms; ++arm) {
        const double angle = AngleOfArm(AngleOf(p[kEdge], p[kCentre]), arm);
        p[kCrossEnd + arm] = PointAt(p[kCentre], angle, style.centerLength / 2);
        p[kLineStart + arm] = PointAt(p[kCentre], angle, style.centerLength / 2 + style.centerGap);
        p[kLineEnd + arm] =
            PointAt(p[kEdge + arm], AngleOf(p[kEdge + arm], p[kCentre]), style.centerExtension);
    }
    DrawCentreLines(figure);
    return figure;
}

Box CentreMarkBounds(const Figure& figure) {
    Box bounds;
    for (const Point point : figure.points)
        bounds.ExtendBoundsByPoint({std::floor(point.v + 0.5), std::floor(point.h + 0.5)});
    return bounds;
}

} // namespace measure

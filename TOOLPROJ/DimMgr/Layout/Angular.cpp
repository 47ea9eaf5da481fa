#include "TOOLPROJ/DimMgr/Layout/Angular.h"

#include <utility>

namespace measure {

using namespace angular;

namespace {

Segment PickedLine(const Points& p, int line) {
    return {p[kLineStart + line], p[kLineEnd + line]};
}

double DistanceAlong(const Segment& line, Point point) {
    return Dot(point - line.first, PointAt({}, AngleOf(line.second, line.first), 1));
}

bool VertexOutsideSegment(Point vertex, const Segment& line) {
    const double along = DistanceAlong(line, vertex);
    return along <= kShortest || along >= PointDistance(line.first, line.second) - kShortest;
}

void OrientArm(Points& p, int arm, Segment line, Point click) {
    const Point towards = VertexOutsideSegment(p[kVertex], line) ? Middle(line.first, line.second) : click;
    if (DistanceAlong(line, towards) <= DistanceAlong(line, p[kVertex])) std::swap(line.first, line.second);
    p[kArmEnd + arm] = line.second;
    p[kOtherEnd + arm] = line.first;
}

// After a change of quadrant the first arm may lie on the second piece.
void OrientStoredArms(Points& p) {
    const auto fromEnds = [&](int line) {
        return std::min(PointDistance(p[kArmEnd], p[kLineStart + line]),
                        PointDistance(p[kArmEnd], p[kLineEnd + line]));
    };
    const int firstLine = fromEnds(1) < fromEnds(0);
    OrientArm(p, 0, PickedLine(p, firstLine), p[kArmEnd]);
    OrientArm(p, 1, PickedLine(p, 1 - firstLine), p[kArmEnd + 1]);
}

struct Angles {
    double startAngle, sweep; // from the first arm to the second, the shorter way

    double OfArm(int arm) const { return startAngle + arm * sweep; }
};

Angles AngularAngles(const Points& p) {
    const double first = AngleOf(p[kArmEnd], p[kOtherEnd]),
                 second = AngleOf(p[kArmEnd + 1], p[kOtherEnd + 1]);
    return {first, NormalizeAngle(second - first + 180) - 180};
}

void CentreAngularText(Points& p, const Angles& angles) {
    p[kPlace] =
        PointAt(p[kVertex], angles.startAngle + angles.sweep / 2, PointDistance(p[kPlace], p[kVertex]));
}

// A text that is too long for the arc stands beyond it, in the middle of the angle.
Point TextCentre(const Points& p, const Angles& angles, double radius, const TextBlock& text,
                 const Style& style) {
    const double middle = angles.startAngle + angles.sweep / 2;
    const Point size = text.SizeAlong(middle + 90);
    const double fromMiddle = std::abs(NormalizeAngle(AngleOf(p[kPlace], p[kVertex]) - middle + 180) - 180);
    const bool isInside = fromMiddle <= std::abs(angles.sweep) / 2;
    const double arc = std::abs(angles.sweep) * kRadiansPerDegree * radius;
    if (!isInside || arc >= RoomForText(size.h, style)) return p[kPlace];
    return PointAt(p[kVertex], middle, radius + GapBeyondWitnessLines(style) + size.v / 2);
}

// Text outside the angle is reached by an arc from the nearer arm.
void DrawAngularArcs(Figure& figure, const Angles& angles, double radius, const Style& style) {
    const Point vertex = figure.points[kVertex];
    const double turn = angles.sweep < 0 ? -1 : 1;
    const double fromFirst =
        NormalizeAngle((AngleOf(figure.points[kPlace], vertex) - angles.startAngle) * turn);
    const double toText[] = {360 - fromFirst, fromFirst - std::abs(angles.sweep)};
    const int nearArm = toText[1] <= 0 ? -1 : toText[0] < toText[1] ? 0 : 1;

    const bool isInside = style.settings.arrowsInside;
    const double circle = 2 * std::numbers::pi * radius, outsideLength = std::abs(style.outsideLineLength);
    const double outside = isInside ? 0 : outsideLength < circle ? 360 * outsideLength / circle : 360;
    if (isInside) figure.DrawArcAroundText({vertex, radius, angles.startAngle, angles.sweep, kBothArrows});
    for (const int arm : {0, 1}) {
        const double length = arm == nearArm ? std::max(outside, toText[arm]) : outside;
        figure.DrawArcAroundText({vertex, radius, angles.OfArm(arm), (arm ? turn : -turn) * length,
                                  isInside ? kNoArrows : kArrowAtStart});
    }
}

// Witness lines carry a piece on to an arc that lies beyond it, or between it and the vertex.
void DrawAngularLines(Figure& figure, const Angles& angles, double radius, const Style& style) {
    Points& p = figure.points;
    for (const int arm : {0, 1}) {
        const auto onArm = [&](double distance) { return PointAt(p[kVertex], angles.OfArm(arm), distance); };
        const double outerStart = PointDistance(p[kArmEnd + arm], p[kVertex]) + style.witnessGap;
        const double innerStart = PointDistance(p[kOtherEnd + arm], p[kVertex]) - style.witnessGap;
        p[kWitness + arm] = onArm(outerStart);
        p[kArcEnd + arm] = onArm(radius);
        p[kWitnessEnd + arm] = onArm(radius + style.witnessExtension);
        if (radius >= outerStart)
            figure.DrawLineAroundText(p[kWitness + arm], p[kWitnessEnd + arm]);
        else if (radius <= innerStart &&
                 VertexOutsideSegment(p[kVertex], {p[kOtherEnd + arm], p[kArmEnd + arm]}))
            figure.DrawLineAroundText(onArm(innerStart), onArm(radius - style.witnessExtension));
    }
}

} // namespace

std::optional<Point> IntersectPickedLines(const Segment& first, const Segment& second) {
    constexpr double kSmallestSine = 1e-5; // below it the rounding of the ends decides where lines meet
    const Point a = first.second - first.first, b = second.second - second.first;
    if (std::abs(Cross(a, b)) <= kSmallestSine * std::sqrt(Dot(a, a) * Dot(b, b))) return {};
    const Point vertex = first.first + a * (Cross(second.first - first.first, b) / Cross(a, b));
    if (std::max(std::abs(vertex.v), std::abs(vertex.h)) > kLargestCoordinate) return {};
    return vertex;
}

void OrientArms(Points& points, Point firstClick, Point secondClick) {
    OrientArm(points, 0, PickedLine(points, 0), firstClick);
    OrientArm(points, 1, PickedLine(points, 1), secondClick);
}

void NextQuadrantArms(Points& p) {
    if (VertexOutsideSegment(p[kVertex], PickedLine(p, 0)) ||
        VertexOutsideSegment(p[kVertex], PickedLine(p, 1)))
        return;
    const auto end = [&](int index) {
        return p[kLineStart + index % 4];
    }; // they lie in order round the vertex
    const auto isArm = [&](int index) { return end(index) == p[kArmEnd] || end(index) == p[kArmEnd + 1]; };
    for (int i = 0; i < 4; ++i) {
        if (!isArm(i) || !isArm(i + 1)) continue;
        for (const int arm : {0, 1}) {
            p[kArmEnd + arm] = end(i + 1 + arm);
            p[kOtherEnd + arm] = end(i + 3 + arm);
        }
        return;
    }
}

Figure LayOutAngular(const Points& points, int16_t, const Style& style) {
    Figure figure{.points = points};
    Points& p = figure.points;
    OrientStoredArms(p);
    const Angles angles = AngularAngles(p);
    if (style.settings.centerText) CentreAngularText(p, angles);
    const double radius = PointDistance(p[kPlace], p[kVertex]), angleValue = std::abs(angles.sweep);
    TextBlock text = LayOutText(angleValue, kDimAngular, style);
    const Point centre = TextCentre(p, angles, radius, text, style);
    figure.PlaceText(std::move(text), centre, style);
    DrawAngularArcs(figure, angles, radius, style);
    DrawAngularLines(figure, angles, radius, style);
    return figure;
}

} // namespace measure

#include "TOOLPROJ/DimMgr/Layout/Figure.h"

#include <optional>
#include <utility>

namespace measure {

namespace {

std::array<Point, 4> TextBoxCorners(const Box& box, double angle) {
    std::array<Point, 4> corners{
        {{box.top, box.left}, {box.top, box.right}, {box.bottom, box.right}, {box.bottom, box.left}}};
    for (Point& corner : corners) corner = RotateAbout(corner, box.Centre(), angle);
    return corners;
}

// The stretch of a line that the box hides, in parts of its length.
std::optional<std::pair<double, double>> ClipSegmentAtTextBox(Point from, Point to, const Box& box,
                                                              double angle) {
    const Point start = RotateAbout(from, box.Centre(), -angle);
    const Point way = RotateAbout(to, box.Centre(), -angle) - start;
    double enters = 0, leaves = 1;
    const auto crosses = [&](double at, double step, double low, double high) {
        if (step == 0) return at >= low && at <= high;
        enters = std::max(enters, ((step > 0 ? low : high) - at) / step);
        leaves = std::min(leaves, ((step > 0 ? high : low) - at) / step);
        return enters < leaves;
    };
    if (!crosses(start.v, way.v, box.top, box.bottom) || !crosses(start.h, way.h, box.left, box.right))
        return {};
    return std::pair{enters, leaves};
}

// Where an arc meets the sides of a box, in parts of its sweep.
std::vector<double> ArcTextCrossings(const Arc& arc, const Box& box) {
    std::vector<double> parts;
    const auto add = [&](Point point) {
        const double part = NormalizeAngle(AngleOf(point, arc.centre) - arc.start) / arc.sweep;
        if (part > 0 && part < 1 && box.Grown(kRounding).Contains(point)) parts.push_back(part);
    };
    const auto meet = [&](double side, double Point::*across, double Point::*along) {
        const double square = std::pow(arc.radius, 2) - std::pow(side - arc.centre.*across, 2);
        if (square <= 0) return;
        for (const double reach : {-std::sqrt(square), std::sqrt(square)}) {
            Point point = arc.centre;
            point.*across = side;
            point.*along += reach;
            add(point);
        }
    };
    for (const double v : {box.top, box.bottom}) meet(v, &Point::v, &Point::h);
    for (const double h : {box.left, box.right}) meet(h, &Point::h, &Point::v);
    std::ranges::sort(parts);
    return parts;
}

double DistanceToLine(Point point, const Line& line) {
    const Point way = line.to - line.from;
    const double part = std::clamp(Dot(point - line.from, way) / Dot(way, way), 0.0, 1.0);
    return PointDistance(point, line.from + way * part);
}

double DistanceToArc(Point point, const Arc& arc) {
    if (NormalizeAngle(AngleOf(point, arc.centre) - arc.start) <= arc.sweep)
        return std::abs(PointDistance(point, arc.centre) - arc.radius);
    return std::min(PointDistance(point, arc.At(0)), PointDistance(point, arc.At(1)));
}

void ExtendByArc(Box& bounds, const Arc& arc) {
    bounds.ExtendBoundsByPoint(arc.At(0));
    bounds.ExtendBoundsByPoint(arc.At(1));
    for (const double axis : {0, 90, 180, 270})
        if (NormalizeAngle(axis - arc.start) <= arc.sweep)
            bounds.ExtendBoundsByPoint(PointAt(arc.centre, axis, arc.radius));
}

} // namespace

bool Arc::FitsIntoCoordinates() const {
    return std::max(std::abs(centre.v), std::abs(centre.h)) + radius < kLargestCoordinate;
}

std::vector<Point> Arc::InStraightLines() const {
    constexpr int kSteps = 8;
    std::vector<Point> points;
    for (int i = 0; i <= kSteps; ++i) points.push_back(At(double(i) / kSteps));
    return points;
}

Point Figure::BesideAnchor(const TextBlock& block, Point anchor) const {
    if (textSide == kCentredOnAnchor) return anchor;
    const Point along = PointAt({}, textAngle, 1);
    const double reach = (std::abs(along.h) * block.width + std::abs(along.v) * block.height) / 2;
    return anchor + Point{0, textSide == kEndsAtAnchor ? -reach : reach};
}

void Figure::PlaceText(TextBlock block, Point centre, const Style& style) {
    text = std::move(block);
    textFrameBox = {centre.v - text.height / 2, centre.h - text.width / 2, centre.v + text.height / 2,
                    centre.h + text.width / 2};
    textLiesOnLines = LiesOnLine(style.settings);
    if (!style.settings.frameText) return;
    const auto corners = TextBoxCorners(textFrameBox, textAngle);
    frame.assign(corners.begin(), corners.end());
    frame.push_back(corners.front());
}

// A line that all but follows an axis is put on it.
void Figure::AddLine(Point from, Point to, int arrows) {
    for (const auto axis : {&Point::h, &Point::v})
        if (std::abs(from.*axis - to.*axis) < kShortest) from.*axis = to.*axis = (from.*axis + to.*axis) / 2;
    if (from != to) lines.push_back({from, to, arrows});
}

// The arrowheads stay at the ends of the whole line; one under the text is left out.
void Figure::DrawLineAroundBox(Point from, Point to, int arrows, const Box& box) {
    const auto hidden =
        textLiesOnLines ? ClipSegmentAtTextBox(from, to, box.Grown(-kShortest), textAngle) : std::nullopt;
    if (!hidden) return AddLine(from, to, arrows);
    AddLine(from, from + (to - from) * hidden->first, arrows & kArrowAtStart);
    AddLine(from + (to - from) * hidden->second, to, arrows & kArrowAtEnd);
}

void Figure::DrawArcAroundText(Arc arc) {
    if (arc.sweep < 0) {
        arc.start += arc.sweep;
        arc.sweep = -arc.sweep;
        arc.arrows =
            (arc.arrows & kArrowAtEnd ? kArrowAtStart : 0) | (arc.arrows & kArrowAtStart ? kArrowAtEnd : 0);
    }
    if (arc.sweep * kRadiansPerDegree * arc.radius < kShortest) return;
    const Box box = textFrameBox.Grown(-kShortest);
    std::vector<double> ends = ArcTextCrossings(arc, box);
    if (ends.empty()) return arcs.push_back(arc);
    ends.push_back(1);
    double from = 0;
    for (const double to : ends) {
        const int kept = (from == 0 ? kArrowAtStart : 0) | (to == 1 ? kArrowAtEnd : 0);
        if (to > from && !box.Contains(arc.At((from + to) / 2)))
            arcs.push_back({arc.centre, arc.radius, arc.start + arc.sweep * from, arc.sweep * (to - from),
                            arc.arrows & kept});
        from = to;
    }
}

Box Figure::Bounds() const {
    Box bounds;
    if (!text.pieces.empty())
        for (const Point corner : TextBoxCorners(textFrameBox, textAngle)) bounds.ExtendBoundsByPoint(corner);
    for (const Line& line : lines)
        for (const Point end : {line.from, line.to}) bounds.ExtendBoundsByPoint(end);
    for (const Arc& arc : arcs) ExtendByArc(bounds, arc);
    if (bounds.Width() < 0) bounds.ExtendBoundsByPoint(points[0]);
    return bounds;
}

bool Figure::IsHit(Point point, double reach) const {
    const auto isNearLine = [&](const Line& line) { return DistanceToLine(point, line) <= reach; };
    const auto isNearArc = [&](const Arc& arc) { return DistanceToArc(point, arc) <= reach; };
    return (!text.pieces.empty() &&
            textFrameBox.Contains(RotateAbout(point, textFrameBox.Centre(), -textAngle))) ||
           std::ranges::any_of(lines, isNearLine) || std::ranges::any_of(arcs, isNearArc);
}

} // namespace measure

#include "TOOLPROJ/draftshapes/Editing/Callouts.h"

#include "TOOLPROJ/draftshapes/Shapes/Generators.h"

namespace draftshapes {

namespace {

// The tip stands twice at each end of the contour, and beside it a point of the base four times.
constexpr size_t kTipEntries = 2, kPointerEntries = kTipEntries + kSegment;

DoublePoint Middle(DoublePoint a, DoublePoint b) {
    return {(a.v + b.v) / 2, (a.h + b.h) / 2};
}

std::pair<DoublePoint, DoublePoint> CornersOf(std::span<const DoublePoint> points) {
    const auto [top, bottom] = std::ranges::minmax(points, {}, &DoublePoint::v);
    const auto [left, right] = std::ranges::minmax(points, {}, &DoublePoint::h);
    return {{top.v, left.h}, {bottom.v, right.h}};
}

struct PointerBase {
    DoublePoint a, b;

    bool IsFlat() const { return std::abs(a.h - b.h) >= std::abs(a.v - b.v); }

    Direction SideOf(DoublePoint centre) const {
        if (IsFlat()) return a.v < centre.v ? kUp : kDown;
        return a.h < centre.h ? kLeft : kRight;
    }

    // A quarter turn, into the gap of the next side.
    PointerBase TurnedTo(DoublePoint middle) const {
        const DoublePoint half = IsFlat() ? DoublePoint{(b.h - a.h) / 2, 0} : DoublePoint{0, (a.v - b.v) / 2};
        return {{middle.v + half.v, middle.h + half.h}, {middle.v - half.v, middle.h - half.h}};
    }
};

// The diagonals of the box part the sides.
Direction SideFacing(const FixedRect& box, ZVFixedPoint tip) {
    const ZVFixedPoint centre{(box.top >> 1) + (box.bottom >> 1), (box.left >> 1) + (box.right >> 1)};
    const int64_t height = std::max(Gap(box.top, box.bottom), 1),
                  width = std::max(Gap(box.left, box.right), 1);
    if (height * Gap(tip.h, centre.h) > width * Gap(tip.v, centre.v))
        return tip.h < centre.h ? kLeft : kRight;
    return tip.v < centre.v ? kUp : kDown;
}

} // namespace

std::vector<Contour> BubblesOf(const TechShapeRecord& shape) {
    std::vector<Contour> contours = shape.Contours();
    if (contours.empty() || contours.front().count < kSegment) return {};
    contours.erase(contours.begin());
    std::erase_if(contours, [&](const Contour& contour) {
        return contour.number == shape.TextContour() || contour.count < kSegment;
    });
    return contours;
}

void MoveBubbles(TechShapeRecord& shape, DoublePoint to) {
    const auto [topLeft, bottomRight] = CornersOf(shape.PointsOf(shape.Contours().front()));
    const DoublePoint centre = Middle(topLeft, bottomRight);
    const std::vector<Contour> bubbles = BubblesOf(shape);
    const double longest = DoubleDistance(centre, shape.PointsOf(bubbles.back()).back());
    for (const Contour& bubble : bubbles) {
        const DoublePoint last = shape.PointsOf(bubble).back();
        const double share = longest > 0 ? DoubleDistance(centre, last) / longest : 1;
        const DoublePoint way{centre.v + share * (to.v - centre.v) - last.v,
                              centre.h + share * (to.h - centre.h) - last.h};
        for (DoublePoint& point : shape.PointsOf(bubble)) point = {point.v + way.v, point.h + way.h};
    }
}

void MovePointer(TechShapeRecord& shape, const FixedRect& frame, DoublePoint tip) {
    const std::span<DoublePoint> points = shape.PointsOf(shape.Contours().front());
    std::ranges::fill(points.first(kTipEntries), tip);
    std::ranges::fill(points.last(kTipEntries), tip);
    if (points.size() < 2 * kPointerEntries + kSegment) return;

    const std::span<DoublePoint> box = points.subspan(kPointerEntries, points.size() - 2 * kPointerEntries);
    const auto [topLeft, bottomRight] = CornersOf(box);
    const Direction wanted =
        SideFacing(RectOf(PointIn(topLeft, frame), PointIn(bottomRight, frame)), PointIn(tip, frame));
    const size_t side = (box.size() / kSegment + 3) / 4 * kSegment; // its entries
    PointerBase base{points[kTipEntries], points[points.size() - kPointerEntries]};
    for (int turns = 0; turns < 4 && base.SideOf(Middle(topLeft, bottomRight)) != wanted; ++turns) {
        std::rotate(box.begin(), box.end() - ptrdiff_t(side), box.end());
        base = base.TurnedTo(Middle(box[1], box[box.size() - 2]));
    }
    std::ranges::fill(points.subspan(kTipEntries, kSegment), base.a);
    std::ranges::fill(points.last(kPointerEntries).first(kSegment), base.b);
}

} // namespace draftshapes

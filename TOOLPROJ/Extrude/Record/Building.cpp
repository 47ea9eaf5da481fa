#include "TOOLPROJ/Extrude/Record/Building.h"

#include "TOOLPROJ/Extrude/Geometry/Bounds.h"

#include <algorithm>

namespace extrude {
static Contour AllPoints(const Contours& contours) {
    Contour points;
    for (const Contour& contour : contours) points.insert(points.end(), contour.begin(), contour.end());
    return points;
}

Solid NewExtrudedRecord(const FixedRect& bounds) {
    constexpr double kDepth = 0.3;
    const Area area = FixedRectToDoubles(bounds);
    Solid solid;
    CViewTransforms& view = solid.header.view;
    view.size = {area.Width(), area.Height(), kDepth * std::min(area.Width(), area.Height())};
    view.windowWidth = view.viewportWidth = area.Width();
    view.windowHeight = view.viewportHeight = area.Height();
    ResetView(view, &bounds);
    return solid;
}

ExtrudePath NewSinglePathRecord(const Contour& points) {
    ExtrudePath path;
    for (const auto& [v, h] : points) path.points.push_back({ToPoints(h), ToPoints(v), 0});
    NormalizeToBounds3D(path.points);
    return path;
}

ExtrudePath NewMultiPathRecord(const Contours& contours) {
    ExtrudePath path = NewSinglePathRecord(AllPoints(contours));
    for (const Contour& contour : contours) path.contourLengths.push_back(int32_t(contour.size()));
    return path;
}

Solid BuildRecordFromPaths(const Contours& contours) {
    Solid solid = NewExtrudedRecord(FixedPointBounds(AllPoints(contours)));
    solid.paths = {contours.size() == 1 ? NewSinglePathRecord(contours[0]) : NewMultiPathRecord(contours)};
    return solid;
}

Solid BuildRecordFromPoints(Contour points, const RevolutionParameters& revolution) {
    Solid solid = NewExtrudedRecord(FixedPointBounds(points));
    solid.header.view.size.z = solid.header.view.size.x;
    // A profile is always turned about an axis at its left or top.
    if (revolution.axisDistance > 0) {
        MirrorPoints(revolution.axis == kVerticalAxis, points);
        ReversePoints(points);
    }
    ExtrudePathRecord& record = solid.paths.emplace_back(NewSinglePathRecord(points)).record;
    record.revolution = revolution;
    record.flags = kPathRevolved;
    record.surfaceCount = kSidesOnly;
    return solid;
}

void AddCapturedPaths(Solid& solid, const Contours& contours, const FixedRect& whole) {
    const Area own = FixedRectToDoubles(FixedPointBounds(AllPoints(contours))),
               all = FixedRectToDoubles(whole);
    const auto shift = [](double way, double extent) { return extent == 0 ? 0 : way / extent; };
    ExtrudePathRecord& record = solid.paths.emplace_back(NewMultiPathRecord(contours)).record;
    record.scale = {RatioOf(own.Width(), all.Width()), RatioOf(own.Height(), all.Height()), 1};
    record.translation = {shift(own.CentreX() - all.CentreX(), all.Width()),
                          shift(own.CentreY() - all.CentreY(), all.Height()), 0};
}
} // namespace extrude

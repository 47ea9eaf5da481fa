// Arrowheads and other line ends.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/Recording.h"
#include "Platform/Host/Document/Views/View.h"

#include <cmath>
#include <numbers>
#include <span>

namespace {

double DistanceOf(PathPoint a, PathPoint b) {
    return std::hypot(b.x - a.x, b.y - a.y);
}

// The end's place, pointing away from the line. Control points that lie on the end say nothing about its
// direction.
LineEndPlace PlaceAt(std::span<const PathPoint> points, bool atStart) {
    const PathPoint end = atStart ? points.front() : points.back();
    for (size_t i = 1; i < points.size(); i++) {
        const PathPoint other = atStart ? points[i] : points[points.size() - 1 - i];
        if (DistanceOf(other, end) > 1e-3) return {end, std::atan2(end.y - other.y, end.x - other.x)};
    }
    return {end, 0};
}

// Moves the end of a line towards its other points.
void Shorten(std::span<PathPoint> points, bool atStart, double length) {
    const LineEndPlace place = PlaceAt(points, atStart);
    PathPoint& end = atStart ? points.front() : points.back();
    const PathPoint former = end;
    end = {end.x - length * std::cos(place.angle), end.y - length * std::sin(place.angle)};
    // A control point that lay on the end goes with it.
    for (PathPoint& point : points)
        if (point.x == former.x && point.y == former.y) point = end;
}

void DrawLineEnd(const LineEndRecord& end, const LineEndPlace& place) {
    const int64_t size = end.size - int64_t(sizeof(LineEndRecord));
    View& view = CurrentView();
    const ViewSettings saved = view.settings;
    const double scale = LineEndScale(end, saved.penWidth);
    // The offsets are where the picture's zero lies from the line's end.
    const Affine toOrigin = Translation(ToPoints(end.offsetH), ToPoints(end.offsetV));
    const Affine grown = Compose({scale, 0, 0, scale}, toOrigin);
    const Affine turned = Compose(Rotation(place.angle * 180 / std::numbers::pi, {0, 0}), grown);
    const Affine placed = Compose(Translation(place.point.x, place.point.y), turned);
    view.settings.hasDash = view.settings.hasArrows = 0;
    for (PlayedShape& played : ReadPicture(end.picture, size)) {
        for (PathPoint& point : played.path.points) point = placed(point);
        // The whole line end has the colour of its line, but for the inside of a hollow one.
        const int32_t kind = played.shape.kind;
        view.settings.penWidth = view.settings.penHeight = Fixed(played.shape.penWidth * scale);
        if (kind == kDrawFrameAndFill && !end.flags[1]) {
            view.drawProcs.SetViewFill(kFillColor, &played.shape.fill, sizeof(ColorSpec), nullptr);
            LowerPath(kind, played.path);
        } else if (kind & (kDrawFill | kDrawFillWithPen)) {
            LowerPath(kDrawFillWithPen, played.path);
        } else if (kind & kDrawFrame) {
            LowerPath(kDrawFrame, played.path);
        }
    }
    view.settings = saved;
}

template <class Visit> void ForEachEnd(const ViewPath& path, const ViewSettings& settings, Visit visit) {
    if (path.counts.size() != 1 || path.points.size() < 2) return;
    if (settings.startArrow) visit(*settings.startArrow, true);
    if (settings.endArrow) visit(*settings.endArrow, false);
}

} // namespace

void DrawLineEnds(const ViewPath& path, const ViewSettings& settings) {
    ForEachEnd(path, settings, [&](const LineEndRecord& end, bool atStart) {
        DrawLineEnd(end, PlaceAt(path.points, atStart));
    });
}

ViewPath ShortenForLineEnds(const ViewPath& path, const ViewSettings& settings) {
    ViewPath shortened = path;
    ForEachEnd(path, settings, [&](const LineEndRecord& end, bool atStart) {
        Shorten(shortened.points, atStart, ToPoints(end.length) * LineEndScale(end, settings.penWidth));
    });
    return shortened;
}

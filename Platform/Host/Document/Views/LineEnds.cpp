// Arrowheads and other line ends.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/Recording.h"
#include "Platform/Host/Document/Views/View.h"

#include <algorithm>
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

// A short line has room for small ends only.
double ScaleOn(const ViewPath& path, const LineEndRecord& end, const ViewSettings& settings) {
    const double scale = LineEndScale(end, settings.penWidth);
    if (end.length <= 0) return scale;
    double length = 0;
    for (size_t i = 1; i < path.points.size(); i++) length += DistanceOf(path.points[i - 1], path.points[i]);
    const bool hasTwo = settings.startArrow && settings.endArrow;
    return std::min(scale, length / (hasTwo ? 2 : 1) / ToPoints(end.length));
}

void DrawLineEnd(const LineEndRecord& end, const LineEndPlace& place, double scale) {
    const int64_t size = end.size - int64_t(sizeof(LineEndRecord));
    View& view = CurrentView();
    const ViewSettings saved = view.settings;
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
        view.settings.penWidth = view.settings.penHeight = ToFixed(ToPoints(played.shape.penWidth) * scale);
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
        DrawLineEnd(end, PlaceAt(path.points, atStart), ScaleOn(path, end, settings));
    });
}

ViewPath ShortenForLineEnds(const ViewPath& path, const ViewSettings& settings) {
    ViewPath shortened = path;
    ForEachEnd(path, settings, [&](const LineEndRecord& end, bool atStart) {
        Shorten(shortened.points, atStart, ToPoints(end.length) * ScaleOn(path, end, settings));
    });
    return shortened;
}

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

double LengthOf(std::span<const PathPoint> points) {
    double length = 0;
    for (size_t i = 1; i < points.size(); i++) length += DistanceOf(points[i - 1], points[i]);
    return length;
}

// A short line has room for small ends only.
double ScaleOn(double length, const LineEndRecord& end, const ViewSettings& settings) {
    const double scale = LineEndScale(end, settings.penWidth);
    if (end.length <= 0) return scale;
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
        const bool isPlain = HasPlainPen();
        if (kind == kDrawFrameAndFill && !end.flags[1]) {
            view.drawProcs.SetViewFill(kFillColor, &played.shape.fill, sizeof(ColorSpec), nullptr);
            LowerPath(isPlain ? kind : kDrawFill, played.path);
            if (!isPlain) StrokeAsShape(played.path);
        } else if (kind & (kDrawFill | kDrawFillWithPen)) {
            FillWithPen(played.path);
        } else if (kind & kDrawFrame) {
            isPlain ? (void)LowerPath(kDrawFrame, played.path) : StrokeAsShape(played.path);
        }
    }
    view.settings = saved;
}

bool IsClosed(std::span<const PathPoint> part) {
    return part.front().x == part.back().x && part.front().y == part.back().y;
}

// Each open part of a combined path has its own ends.
template <class Path, class Visit> void ForEachEnd(Path& path, const ViewSettings& settings, Visit visit) {
    std::span rest(path.points);
    for (const int32_t count : path.counts) {
        const auto part = rest.first(size_t(count));
        rest = rest.subspan(size_t(count));
        if (part.size() < 2 || (path.counts.size() > 1 && IsClosed(part))) continue;
        const double length = LengthOf(part);
        if (settings.startArrow) visit(part, *settings.startArrow, true, length);
        if (settings.endArrow) visit(part, *settings.endArrow, false, length);
    }
}

} // namespace

void DrawLineEnds(const ViewPath& path, const ViewSettings& settings) {
    ForEachEnd(path, settings, [&](auto part, const LineEndRecord& end, bool atStart, double length) {
        DrawLineEnd(end, PlaceAt(part, atStart), ScaleOn(length, end, settings));
    });
}

ViewPath ShortenForLineEnds(const ViewPath& path, const ViewSettings& settings) {
    ViewPath shortened = path;
    ForEachEnd(shortened, settings, [&](auto part, const LineEndRecord& end, bool atStart, double length) {
        Shorten(part, atStart, ToPoints(end.length) * ScaleOn(length, end, settings));
    });
    return shortened;
}

std::vector<uint8_t> ScaledLineEnd(const LineEndRecord& end, double factor) {
    const auto scaled = [factor](Fixed length) { return ToFixed(ToPoints(length) * factor); };
    std::vector<PlayedShape> shapes = ReadPicture(end.picture, end.size - int64_t(sizeof end));
    for (PlayedShape& played : shapes) {
        played.shape.penWidth = scaled(played.shape.penWidth);
        for (PathPoint& point : played.path.points) point = {point.x * factor, point.y * factor};
    }
    const std::vector<uint8_t> picture = PictureOf(shapes);
    LineEndRecord record = end;
    record.size = int32_t(sizeof record + picture.size());
    record.offsetV = scaled(end.offsetV);
    record.offsetH = scaled(end.offsetH);
    record.length = scaled(end.length);
    const auto* const bytes = reinterpret_cast<const uint8_t*>(&record);
    std::vector<uint8_t> result(bytes, bytes + sizeof record);
    result.insert(result.end(), picture.begin(), picture.end());
    return result;
}

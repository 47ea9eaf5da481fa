// What lies below. A white shape is seen on what is coloured, and is paper elsewhere.
#include "Core/API/Objects.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Shapes.h"
#include "TOOLPROJ/DXF/Export/Writer.h"
#include "TOOLPROJ/kits/clips/PlainFills.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>

namespace {
constexpr Fixed kWideLine = 2 * kFixedOne; // of thinner ones nobody misses what a white shape hides

bool Meets(const ColoredLine& line, const FixedRect& place) {
    double enters = 0, leaves = 1;
    const auto runsThrough = [&](Fixed from, Fixed to, Fixed least, Fixed most) {
        const double way = double(to) - from, first = double(least) - line.width / 2.0 - from,
                     last = double(most) + line.width / 2.0 - from;
        if (way == 0) return first < 0 && 0 < last;
        enters = std::max(enters, std::min(first / way, last / way));
        leaves = std::min(leaves, std::max(first / way, last / way));
        return enters < leaves;
    };
    return runsThrough(line.from.h, line.to.h, place.left, place.right) &&
           runsThrough(line.from.v, line.to.v, place.top, place.bottom);
}

FixedRect PlaceOf(const std::vector<PagePolygon>& polygons) {
    FixedRect place{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const PagePolygon& polygon : polygons)
        for (const auto [v, h] : polygon)
            place = {std::min(place.top, v), std::min(place.left, h), std::max(place.bottom, v),
                     std::max(place.right, h)};
    return place;
}

std::optional<ColorSpec> ColorOf(AttributeRef ink) {
    const std::optional<ColorSpec> color = PlainColorOfFill(ink);
    return color && !IsWhite(*color) ? color : std::nullopt;
}
} // namespace

void NoteColoredArea(const std::vector<PagePolygon>& polygons) {
    dxfWriter.coloredPlaces.push_back(PlaceOf(polygons));
}

void NoteColoredLine(const PagePolygon& line, Fixed width) {
    for (size_t i = 1; width > kWideLine && i < line.size(); ++i)
        dxfWriter.coloredLines.push_back({line[i - 1], line[i], width});
}

void NoteColored(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    for (int32_t i = 0, count = kind == kObjKindGroup ? host->CountMembers(object) : 0; i < count; ++i)
        NoteColored(host->GetMember(object, i));
    if (kind == kObjKindGroup || kind == kObjKindText) return;
    if (host->IsRasterObject(object) || ColorOf(host->GetObjectFill(object)))
        host->GetObjectDrawnBounds(object, &dxfWriter.coloredPlaces.emplace_back());
    Fixed width, height;
    host->GetObjectPenSize(object, &width, &height);
    const OwnedBlock<PointList> outline(host->GetObjectPoints(object, true));
    if (outline && ColorOf(host->GetObjectPen(object)))
        NoteColoredLine(FlattenBezierPath({outline->points, outline->points + outline->count}), width);
}

bool IsOnColor(const std::vector<PagePolygon>& polygons) {
    const FixedRect place = PlaceOf(polygons);
    const auto isBelow = [&](const FixedRect& below) {
        return below.left < place.right && place.left < below.right && below.top < place.bottom &&
               place.top < below.bottom;
    };
    return std::ranges::any_of(dxfWriter.coloredPlaces, isBelow) ||
           std::ranges::any_of(dxfWriter.coloredLines,
                               [&](const ColoredLine& line) { return Meets(line, place); });
}

#include "TOOLPROJ/Extrude/Conversion/Outlines.h"

#include "TOOLPROJ/kits/owners/Owned.h"

#include <new>

namespace extrude {
namespace {
Contours FlatContoursOf(ObjectRef object, int32_t tenths = 1) {
    HostPathRecord path;
    if (host->GetObjectPathRecord(object, true, &path) != kNoError) return {};
    const OwnedBlock<PathPoint> points(path.points);
    const OwnedBlock<int32_t> lengths(path.pointCounts);
    return Flatten(points, lengths, path.pathCount, tenths);
}
} // namespace

Contours Flatten(const PathPoint* points, const int32_t* lengths, int16_t count, int32_t tenths) {
    constexpr Fixed kHalfPixelIsATenth = 5 * kFixedOne; // a scale of the drawing that it might be for
    FlatOutline flat;
    if (!host->FlattenCurveOutline(points, lengths, count, &flat, kHalfPixelIsATenth / tenths))
        throw std::bad_alloc();
    const OwnedBlock<ZVFixedPoint> flatPoints(flat.points);
    const OwnedBlock<int32_t> flatLengths(flat.lengths);
    const ZVFixedPoint* next = flatPoints;
    Contours contours;
    for (int16_t i = 0; i < flat.contourCount; next += flatLengths[i++])
        contours.emplace_back(next, next + flatLengths[i]);
    return contours;
}

int32_t CountContours(ObjectRef object) {
    return int32_t(FlatContoursOf(object).size());
}

Status ObjToPolyPoints(ObjectRef object, Contour& points) {
    Contours contours;
    const Status status = CompositeToPolyPoints(object, contours);
    if (status == kNoError) points = std::move(contours.front());
    return status;
}

// Coarser lines are for outlines that have too many points otherwise.
Status CompositeToPolyPoints(ObjectRef object, Contours& contours) {
    Status status = kTooManyPoints;
    for (int32_t tenths = 1; tenths <= 10 && status == kTooManyPoints; ++tenths) {
        contours = FlatContoursOf(object, tenths);
        status = contours.size() > INT16_MAX ? kTooManyContours : CloseContours(contours);
    }
    return status;
}

Contour ProfileOf(ObjectRef object) {
    Contours contours = FlatContoursOf(object);
    return contours.empty() ? Contour{} : std::move(contours.front());
}
} // namespace extrude

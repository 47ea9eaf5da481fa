#include "TOOLPROJ/Extrude/Conversion/Outlines.h"

#include "TOOLPROJ/Extrude/Conversion/Uniting.h"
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

static Status Closed(ObjectRef object, Contours& contours, bool isOne);
Status ObjToPolyPoints(ObjectRef object, Contour& points) {
    Contours contours;
    const Status status = Closed(object, contours, true);
    if (status == kNoError) points = std::move(contours.front());
    return status;
}

// Coarser lines are for outlines that have too many points otherwise.
Status CompositeToPolyPoints(ObjectRef object, Contours& contours) { return Closed(object, contours, false); }
static Status Closed(ObjectRef object, Contours& contours, bool isOne) {
    Status status = kTooManyPoints;
    for (int32_t tenths = 1; tenths <= 10 && status == kTooManyPoints; ++tenths) {
        contours = FlatContoursOf(object, tenths);
        if (!isOne && host->GetObjectKind(object) != kObjKindLine && host->GetObjectFill(object))
            for (Contour& contour : contours)
                if (contour.size() > 2 && IsOpen(contour)) contour.push_back(contour.front());
        if (!isOne && !contours.empty() && (contours.size() > 1 || !IsOpen(contours.front()))) {
            const size_t before = contours.size(), points = contours.front().size();
            contours = WithoutCrossings(contours);
            if (before != contours.size() || points != contours.front().size()) {
                status = contours.front().size() > 599 ? kTooManyPoints : kNoError;
                continue;
            }
        }
        status = contours.size() > INT16_MAX ? kTooManyContours : CloseContours(contours);
    }
    return status;
}

Contour ProfileOf(ObjectRef object) {
    Contours contours = FlatContoursOf(object);
    return contours.empty() ? Contour{} : std::move(contours.front());
}
} // namespace extrude

#include "TOOLPROJ/Extrude/Conversion/Outlines.h"

#include "TOOLPROJ/Extrude/Conversion/Uniting.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <new>
#include <set>
#include <utility>

namespace extrude {
namespace {
Contours FlatContoursOf(ObjectRef object, int32_t tenths = 1) {
    HostPathRecord path;
    if (host->GetObjectPathRecord(object, true, &path) != kNoError) return {};
    const OwnedBlock<PathPoint> points(path.points);
    const OwnedBlock<int32_t> lengths(path.pointCounts);
    return Flatten(points, lengths, path.pathCount, tenths);
}

// Coarser lines are for outlines that have too many points otherwise.
template <class Close> Status FlattenAndClose(ObjectRef object, Contours& contours, Close close) {
    Status status = kTooManyPoints;
    for (int32_t tenths = 1; tenths <= 10 && status == kTooManyPoints; ++tenths) {
        contours = FlatContoursOf(object, tenths);
        status = contours.size() > INT16_MAX ? kTooManyContours : close(contours);
    }
    return status;
}

std::set<std::set<std::pair<Fixed, Fixed>>> CornersOf(const Contours& contours) {
    std::set<std::set<std::pair<Fixed, Fixed>>> corners;
    for (const Contour& contour : contours) {
        std::set<std::pair<Fixed, Fixed>> own;
        for (const auto& [v, h] : contour) own.emplace(v, h);
        corners.insert(std::move(own));
    }
    return corners;
}

// A contour that crosses itself or another one, or shares an edge with it, can't be turned round as a whole.
Status CloseArea(Contours& contours) {
    Contours apart = WithoutCrossings(contours);
    if (apart.empty()) return CloseContours(contours); // mere lines
    if (CornersOf(apart) != CornersOf(contours)) {
        contours = std::move(apart);
        return std::ranges::any_of(contours, HasTooManyPoints) ? kTooManyPoints : kNoError;
    }
    for (Contour& contour : contours)
        if (IsOpen(contour)) contour.push_back(contour.front());
    return CloseContours(contours);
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
    const Status status = FlattenAndClose(object, contours, CloseContours);
    if (status == kNoError) points = std::move(contours.front());
    return status;
}

Status CompositeToPolyPoints(ObjectRef object, Contours& contours, bool isFilled) {
    return FlattenAndClose(object, contours, [&](Contours& outline) {
        const bool isArea = isFilled || std::ranges::none_of(outline, IsOpen);
        return isArea ? CloseArea(outline) : CloseContours(outline);
    });
}

bool IsFilled(ObjectRef object) {
    return host->GetObjectKind(object) != kObjKindLine &&
           host->IsAttributeVisible(host->GetObjectFill(object));
}

bool IsMereLine(ObjectRef object) {
    const Contours contours = FlatContoursOf(object);
    if (contours.size() != 1 || !IsOpen(contours.front())) return false;
    return !IsFilled(object) || WithoutCrossings(contours).empty();
}

Contour ProfileOf(ObjectRef object) {
    Contours contours = FlatContoursOf(object);
    return contours.empty() ? Contour{} : std::move(contours.front());
}
} // namespace extrude

#include "Platform/Host/Document/Objects/Distortion.h"

#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Objects/Saving.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr size_t kSegment = 4; // points

// The owner code of a path that has UndistortedPoints, by which they are found in a file.
constexpr OwnerCode kDistortedPath = FourCC("dist");

struct UndistortedPoints : ObjectContents {
    explicit UndistortedPoints(std::vector<ZVFixedPoint> points) : points(std::move(points)) {}
    std::unique_ptr<ObjectContents> Copy() const override {
        return std::make_unique<UndistortedPoints>(*this);
    }

    std::vector<ZVFixedPoint> points;
};

std::vector<ZVFixedPoint> UndistortedPointsOf(const Object& path) {
    if (const auto* kept = dynamic_cast<const UndistortedPoints*>(path.contents.get())) return kept->points;
    const PointList* list = PointsIn(path);
    return list ? std::vector(list->points, list->points + list->count) : std::vector<ZVFixedPoint>();
}

template <class Visit> void ForEachPath(Object& object, const Visit& visit) {
    if (PlainKind(object) == kObjKindBezier && PointsIn(object)) visit(object);
    if (!object.members) return;
    for (Object& member : *object.members) ForEachPath(member, visit);
}

// False when the owner has left a contour as it is.
bool MapContours(ObjectRef object, int16_t tool, std::vector<ZVFixedPoint>& points) {
    const auto goesOnAt = [&](size_t i) {
        return i + kSegment <= points.size() && points[i].v == points[i - 1].v &&
               points[i].h == points[i - 1].h;
    };
    for (size_t first = 0, end = 0; first + kSegment <= points.size(); first = end) {
        end = first + kSegment;
        while (goesOnAt(end)) end += kSegment;
        MapPointsParams params{object, &points[first], int32_t((end - first) / kSegment), false};
        CallTool(tool, nullptr, kMsgMapObjectPoints, &params);
        if (!params.wasMapped) return false;
    }
    return true;
}

void WriteUndistorted(const Object& path, ObjectWriter& writer) {
    const std::vector<ZVFixedPoint> points = UndistortedPointsOf(path);
    writer.Block({reinterpret_cast<const uint8_t*>(points.data()), points.size() * sizeof(ZVFixedPoint)});
}

bool ReadUndistorted(Object& path, ObjectReader& reader) {
    const auto bytes = reader.Block();
    std::vector<ZVFixedPoint> points(bytes.size() / sizeof(ZVFixedPoint));
    if (!points.empty()) std::memcpy(points.data(), bytes.data(), points.size() * sizeof(ZVFixedPoint));
    path.contents = std::make_unique<UndistortedPoints>(std::move(points));
    return reader.IsGood();
}
} // namespace

void Distort(Object& object) {
    const int16_t tool = FindToolIndex(object.extras->toolDataOwner);
    if (tool < 0) return;
    ForEachPath(object, [&](Object& path) {
        std::vector<ZVFixedPoint> undistorted = UndistortedPointsOf(path), mapped = undistorted;
        if (mapped.size() != size_t(PointsIn(path)->count) || !MapContours(object.reference, tool, mapped))
            return;
        path.contents = std::make_unique<UndistortedPoints>(std::move(undistorted));
        path.owner = kDistortedPath;
        std::ranges::copy(mapped, Block<PointList>(AnyBlock(path.data))->points);
        MeasureData(path);
    });
}

void ForgetUndistortedPoints(Object& object) {
    ForEachPath(object, [](Object& path) {
        if (path.owner != kDistortedPath) return;
        path.contents = nullptr;
        path.owner = 0;
    });
}

void BuildDistortion() {
    StoreContentsOf(kObjKindBezier, kDistortedPath, {WriteUndistorted, ReadUndistorted});
}

#include "TOOLPROJ/draftshapes/Shapes/Objects.h"

#include "TOOLPROJ/kits/drafting/Feedback.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

#include <cstring>

namespace draftshapes {

namespace {

constexpr int32_t kLengthWord = sizeof(uint32_t);

void DrawContour(int32_t kind, const std::vector<ZVFixedPoint>& points) {
    DrawProcs().DrawViewBezier(kind, points.data(), int16_t(points.size() / kSegment * kSegment));
}

void DrawShading(const std::vector<ZVFixedPoint>& points) {
    const ViewDrawing drawing;
    DrawProcs().SetViewFill(kFillColor, &hostGlobals->shadeColor, sizeof(ColorSpec), nullptr);
    DrawContour(kDrawFill, points);
}

} // namespace

std::span<uint8_t> RecordBytesOf(ObjectRef object) {
    if (!IsOwnedBy(object, kToolCodeDraftshapes)) return {};
    return {static_cast<uint8_t*>(host->GetObjectData(object)),
            size_t(host->GetObjectInfo(object, kInfoDataSize))};
}

std::optional<TechShapeRecord> ShapeOf(ObjectRef object) {
    return TechShapeRecord::Read(RecordBytesOf(object));
}

Status StoreShape(ObjectRef object, const TechShapeRecord& shape) {
    const std::vector<uint8_t> bytes = shape.Write();
    return Status(std::min(host->SetObjectPrivateData(object, bytes.data(), int32_t(bytes.size())), 0));
}

void DrawShape(const TechShapeRecord& shape, const FixedRect& frame, int32_t kind, bool drawsTextArea,
               const Matrix* matrix) {
    const int32_t text = shape.TextContour();
    for (const Contour& contour : shape.Contours()) {
        if (contour.count < kSegment || (text != 0 && (contour.number == text) != drawsTextArea)) continue;
        std::vector<ZVFixedPoint> points = shape.PointsIn(contour, frame);
        if (matrix) host->TransformPoints(points.data(), int32_t(points.size()), matrix);
        if (std::ranges::count(shape.source.Values(kChunkShading), contour.number) == 0)
            DrawContour(kind, points);
        else if (kind & kDrawFill)
            DrawShading(points);
    }
}

FixedRect BoundsOfPoints(std::span<const ZVFixedPoint> points) {
    FixedRect bounds;
    host->GetPointsBounds(points.data(), int32_t(points.size()), &bounds);
    return bounds;
}

std::optional<FixedRect> TextAreaOf(ObjectRef object) {
    const std::optional<TechShapeRecord> shape = ShapeOf(object);
    if (!shape) return {};
    for (const Contour& contour : shape->Contours())
        if (contour.number == shape->TextContour() && contour.count > 1)
            return BoundsOfPoints(shape->PointsIn(contour, LocalBoundsOf(object)));
    return {};
}

void GetShapePolygons(ObjectPolygonParams& params) {
    constexpr int16_t kBezierPaths = 3;
    const std::optional<TechShapeRecord> shape = ShapeOf(params.object);
    params.status = kFailed;
    if (!shape) return;
    std::vector<ZVFixedPoint> lists; // the header of a PointList is as large as a point
    for (const Contour& contour : shape->Contours()) {
        if (contour.count <= 1 || contour.number == shape->TextContour()) continue;
        lists.push_back({0, int32_t(contour.count)});
        std::ranges::copy(shape->PointsIn(contour, LocalBoundsOf(params.object)), std::back_inserter(lists));
    }
    const auto size = int64_t(lists.size() * sizeof(ZVFixedPoint));
    if (lists.empty() || (params.status = host->NewBlock(&params.points, size)) != kNoError) return;
    host->MoveBytes(lists.data(), params.points, size);
    params.kind = kBezierPaths;
}

void WriteShapeData(ObjectDataParams& params) {
    const Bytes record = RecordBytesOf(params.object);
    const auto length = uint32_t(record.size());
    params.status = host->WriteStreamBytes(params.stream, &length, kLengthWord);
    if (params.status == kNoError)
        params.status = host->WriteStreamBytes(params.stream, record.data(), length);
}

std::optional<TechShapeRecord> ReadShapeData(const ObjectDataParams& params) {
    if (params.size <= kLengthWord) return {};
    std::vector<uint8_t> bytes(size_t(params.size));
    if (host->ReadStreamBytes(params.stream, bytes.data(), uint32_t(bytes.size())) != kNoError) return {};
    return TechShapeRecord::Read(Bytes(bytes).subspan(kLengthWord));
}

void SwapShapeData(const SwapDataParams& params) {
    if (params.size < kLengthWord) return;
    host->SwapLongBytes(params.data);
    SwapTechShapeRecord(
        std::span(static_cast<uint8_t*>(params.data), size_t(params.size)).subspan(kLengthWord));
}

} // namespace draftshapes

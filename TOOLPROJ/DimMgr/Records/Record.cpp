#include "TOOLPROJ/DimMgr/Records/Record.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DimMgr/Layout/Angular.h"
#include "TOOLPROJ/DimMgr/Layout/Linear.h"
#include "TOOLPROJ/DimMgr/Layout/Radial.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"

#include <cstring>
#include <span>

namespace measure {

// clang-format off
const SwapTemplateEntry kDimSwapTemplate[] = {
    {kSwapShort, 1}, {kSwapShort, 1}, {kSwapFixed, 36},
    // textStyle
    {kSwapShort, 3}, {kSwapShort, 1}, {kSwapShort, 4}, {kSwapFixed, 1}, {kSwapShort, 1}, {kSwapShort, 1},
    {kSwapFixed, 2}, {kSwapShort, 1}, {kSwapByte, 1}, {kSwapByte, 1}, {kSwapLong, 1},
    // settings
    {kSwapShort, 9}, {kSwapShort, 1}, {kSwapFixed, 2}, {kSwapShort, 1}, {kSwapByte, 20}, {kSwapShort, 1},
    {kSwapFixed, 2}, {kSwapShort, 1}, {kSwapShort, 1}, {kSwapFixed, 2},
    // standard
    {kSwapFixed, 12}, {kSwapShort, 1}, {kSwapByte, 20}, {kSwapShort, 1},
    // fontName and what follows it
    {kSwapByte, 64}, {kSwapLong, 2}, {kSwapFixed, 4}, {kSwapEnd, 0},
};
// clang-format on

namespace {

struct Kind {
    int16_t firstSubtype, lastSubtype;
    size_t pointCount;
    Figure (*layOut)(const Points&, int16_t subtype, const Style&);
    Fraction DimPoint::*textSide = nullptr; // its half of the pair after the points, when it is stored
    Box (*bounds)(const Figure&) = [](const Figure& figure) { return figure.Bounds(); };
};
const Kind kKinds[] = {
    {kDimHorizontal, kDimObjectSide, linear::kCount, LayOutLinear, &DimPoint::v},
    {kDimAngular, kDimAngular, angular::kCount, LayOutAngular},
    {kDimRadial, kDimDiameter, radial::kCount, LayOutRadial, &DimPoint::h},
    {kDimCentreMark, kDimCentreMark, mark::kCount, LayOutCentreMark, nullptr, CentreMarkBounds},
};

const Kind* KindOf(const DimObjectRecord& record) {
    for (const Kind& kind : kKinds)
        if (record.subtype >= kind.firstSubtype && record.subtype <= kind.lastSubtype) return &kind;
    return nullptr;
}

Points LoadPoints(const DimObjectRecord& record, const Kind& kind, const FixedRect& frame) {
    const auto at = [](Fraction part, Fixed low, Fixed high) {
        return std::round(std::lerp(low, high, double(part) / kFractionOne)) / kFixedOne;
    };
    Points points{};
    for (size_t i = 0; i < kind.pointCount; ++i)
        points[i] = {at(record.points[i].v, frame.top, frame.bottom),
                     at(record.points[i].h, frame.left, frame.right)};
    return points;
}

// A fraction ends at 2, and the ends of an angle's arms may lie far from all that is drawn: the frame grows
// until it reaches them.
FixedRect FrameReaching(Box box, std::span<const Point> points) {
    constexpr double kReach = 1.9;
    const auto reach = [](double at, double& low, double& high) {
        low = std::min(low, (at + kReach * high) / (1 + kReach));
        high = std::max(high, low + (at - low) / kReach);
    };
    for (const Point point : points) {
        reach(point.v, box.top, box.bottom);
        reach(point.h, box.left, box.right);
    }
    return ToFixed(box);
}

Fraction FractionOf(double at, Fixed low, Fixed high) {
    const double part = low == high ? 0 : (at * kFixedOne - low) / (double(high) - low);
    return Fraction(std::clamp<double>(std::round(part * kFractionOne), INT32_MIN, INT32_MAX));
}

// For those who read the record; the text itself follows the document's unit.
void NoteUnit(DimObjectRecord& record, const Style& style) {
    const bool isDocuments = !record.settings.customUnits && record.subtype != kDimAngular;
    const double count =
        isDocuments && hostGlobals->currentDocument ? hostGlobals->currentDocument->unitCount : 1;
    record.settings.unitDivisor = ToFixed(count);
    record.settings.unitLength = ToFixed(count / style.format.unitsPerPoint);
}

} // namespace

std::optional<DimObjectRecord> RecordOf(ObjectRef object) {
    if (host->GetObjectKind(object) % kObjKindHidden != kObjKindTool ||
        OwnerCode(host->GetObjectInfo(object, kInfoOwner)) != kToolCodeMeasure)
        return {};
    DimObjectRecord record;
    host->ZeroBytes(&record, sizeof record);
    int32_t size = 0;
    if (host->GetObjectDataSize(object, &size) == kNoError && size > 0)
        std::memcpy(&record, host->GetObjectData(object), std::min(size_t(size), sizeof record));
    return record;
}

std::optional<Figure> FigureOf(const DimObjectRecord& record, const FixedRect& frame) {
    const Kind* const kind = KindOf(record);
    if (!kind) return {};
    return kind->layOut(LoadPoints(record, *kind, frame), record.subtype, StyleOf(record));
}

std::optional<Figure> FigureOf(ObjectRef dimension) {
    const std::optional<DimObjectRecord> record = RecordOf(dimension);
    FixedRect frame;
    host->GetObjectLocalBounds(dimension, &frame);
    return record ? FigureOf(*record, frame) : std::nullopt;
}

void StoreDimension(ObjectRef object, DimObjectRecord record, const Points& points) {
    const Kind* const kind = KindOf(record);
    if (!kind) return;
    const Style style = StyleOf(record);
    const Figure figure = kind->layOut(points, record.subtype, style);
    const FixedRect frame = FrameReaching(kind->bounds(figure), {figure.points.data(), kind->pointCount});
    for (size_t i = 0; i < kind->pointCount; ++i)
        record.points[i] = {FractionOf(figure.points[i].v, frame.top, frame.bottom),
                            FractionOf(figure.points[i].h, frame.left, frame.right)};
    if (kind->textSide) record.points[kind->pointCount].*kind->textSide = figure.textSide;
    NoteUnit(record, style);
    host->InvalidateObject(object, true);
    if (host->SetObjectPrivateData(object, &record, sizeof record) >= 0) host->SetObjectFrame(object, &frame);
    host->InvalidateObject(object, true);
}

void RebuildDimension(ObjectRef object, const DimObjectRecord& record) {
    FixedRect frame;
    host->GetObjectLocalBounds(object, &frame);
    if (const Kind* const kind = KindOf(record))
        StoreDimension(object, record, LoadPoints(record, *kind, frame));
}

} // namespace measure

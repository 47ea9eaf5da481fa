#include "TOOLPROJ/DXF/Import/Objects.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {
void SetData(ObjectRef object, const void* data, size_t size) {
    if (host->SetObjectPrivateData(object, data, int32_t(size)) < 0) throw DxfFailure{kOutOfMemory};
}
} // namespace

RGBColor DxfEntityColor(int16_t index) {
    if (index < 0) index = dxfDrawing.layerColor;
    return index == kDxfColorOfBlock ? dxfDrawing.blockColor : DxfColorToRgb(index);
}

ColorSpec DxfColorRecord(int16_t index) {
    ColorSpec color;
    host->MakeColorFromRGB(DxfEntityColor(index), &color);
    return color;
}

ObjectRef NewObjectOfKind(int16_t kind) {
    const ObjectRef object = host->NewObject();
    if (object == kNoObject || host->SetObjectKind(kind, object) != kNoError) throw DxfFailure{kOutOfMemory};
    return object;
}

ObjectRef NewDxfPath(int16_t kind, const std::vector<ZVFixedPoint>& points) {
    const ObjectRef object = NewObjectOfKind(kind);
    // A PointList: its head is as large as a point.
    static_assert(sizeof(PointList) == sizeof(ZVFixedPoint));
    std::vector<ZVFixedPoint> list{{0, int32_t(points.size())}};
    list.insert(list.end(), points.begin(), points.end());
    SetData(object, list.data(), list.size() * sizeof list[0]);
    return object;
}

ObjectRef NewDxfLine(const ZVFixedPoint& start, const ZVFixedPoint& end) {
    const ObjectRef object = NewObjectOfKind(kObjKindLine);
    const LineData line{start, end};
    SetData(object, &line, sizeof line);
    return object;
}

void ApplyDxfPen(ObjectRef object, int16_t color, Fixed width) {
    host->SetObjectFill(object, kFillNone, nullptr, 0, "");
    // A new object has the dashes and arrowheads that the user last chose.
    host->SetObjectLineStyle(object, kFillNone, nullptr, 0);
    if (width == 0) {
        host->SetObjectPen(object, kFillNone, nullptr, 0, "");
        return;
    }
    const ColorSpec record = DxfColorRecord(color);
    host->SetObjectPen(object, kFillColor, &record, sizeof record, "");
    PenRecord pen{};
    pen.width = pen.height = width;
    host->SetObjectLineStyle(object, 1, &pen, sizeof pen);
}

void ApplyDxfLineType(const std::vector<ObjectRef>& objects, const DxfEntity& entity) {
    const int16_t lineType = entity.LineType();
    if (lineType < 0) return;
    const std::vector<double>& elements = dxfDrawing.lineTypes[size_t(lineType)].elements;
    const double scale = dxfDrawing.header.lineTypeScale * entity.Real(48, 1);
    double whole = 0;
    for (const double element : elements) whole += std::abs(element) * scale;
    // Finer patterns show as grey lines and take for ever to draw.
    if (DxfLengthToPage(whole) < kFixedOne) return;
    const Fixed dot = std::max(kFixedOne, DxfLengthToPage(whole / 100));
    DashRecord dash{.scale = kFixedOne, .count = 0, .reserved = 0, .lengths = {}};
    for (const double element : elements) {
        if (dash.count == std::ssize(dash.lengths)) break;
        const Fixed length = DxfLengthToPage(std::abs(element) * scale);
        dash.lengths[dash.count++] = element == 0 ? dot : std::max(length, kDxfThinLine);
    }
    for (const ObjectRef object : objects) host->SetObjectDash(object, &dash);
}

void ApplyDxfFill(ObjectRef object, int16_t color) {
    const ColorSpec record = DxfColorRecord(color);
    host->SetObjectFill(object, kFillColor, &record, sizeof record, "");
}

void AddToDxfGroup(ObjectRef group, ObjectRef member) {
    const Status status = hostGlobals->hostServices->groups->InsertGroupMember(group, member, -1);
    if (status != kNoError) throw DxfFailure{status};
}

#include "TOOLPROJ/DXF/Import/Entities.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Import/Scaling.h"
#include "TOOLPROJ/DXF/Import/Tables.h"

#include <algorithm>

namespace {
constexpr DxfKind kKinds[] = {
    {"LINE", ReadDxfLine, false, 11},
    {"POINT", ReadDxfPoint, false, 10},
    {"3DFACE", ReadDxf3dFace, false, 13},
    {"SOLID", ReadDxfSolid, true, 13},
    {"TRACE", ReadDxfTrace, true, 13},
    {"TEXT", ReadDxfText, true, 10},
    {"VERTEX", nullptr, true, 10},
    {"CIRCLE", ReadDxfCircle, true, 0, ArcOfCircle},
    {"ARC", ReadDxfArc, true, 0, ArcOfArc},
    {"ELLIPSE", ReadDxfEllipse, false, 0, ArcOfEllipse},
    {"POLYLINE", ReadDxfPolyline},
    {"INSERT", ReadDxfInsert},
    {"DIMENSION", ReadDxfDimEntity},
    {"RAY", ReadDxfRay},
    {"XLINE", ReadDxfXLine},
    {"ATTDEF", nullptr},
    {"ATTRIB", nullptr},
    {"SEQEND", nullptr},
    {"VIEWPORT", nullptr},
};

void GrowDxfExtents(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    FixedRect& extents = dxfDrawing.extents;
    extents = {std::min(extents.top, bounds.top), std::min(extents.left, bounds.left),
               std::max(extents.bottom, bounds.bottom), std::max(extents.right, bounds.right)};
}

// The parts of a longer one, which follow it, make nothing by themselves.
bool SkipUnseenEntity(bool isInBlock) {
    const bool leavesOutPaper = dxfDrawing.leavesOutPaper && !isInBlock;
    if (!leavesOutPaper && !dxfDrawing.hasInvisible) return false;
    const int32_t start = DxfPosition();
    const DxfEntity entity(nullptr, false);
    if ((leavesOutPaper && IsOnDxfPaper(entity)) || IsInvisibleInDxf(entity)) return true;
    SeekDxf(start);
    return false;
}
} // namespace

bool IsOnDxfPaper(const DxfEntity& entity) {
    return entity.Integer(67, 0) == 1;
}
bool IsInvisibleInDxf(const DxfEntity& entity) {
    return entity.Integer(60, 0) == 1;
}

const DxfKind* FindDxfKind(std::string_view name) {
    const DxfKind* const kind = std::ranges::find(kKinds, name, &DxfKind::name);
    return kind == std::end(kKinds) ? nullptr : kind;
}

void ReadDxfEntity(const std::string& name, const DxfBlockTransform* transform, DxfObjects& objects) {
    if (SkipUnseenEntity(transform != nullptr)) return;
    const DxfKind* const kind = FindDxfKind(name);
    if (kind && kind->read) {
        kind->read(transform, objects);
        return;
    }
    if (!kind) dxfDrawing.unknownKinds.insert(name);
    SkipDxfEntity();
}

void ReadDxfEntitiesSection() {
    if (!dxfDrawing.scalingDone) SetUpDxfScaling();
    constexpr double kLastSteps = 25;
    const double firstStep = dxfDrawing.progressUnits, steps = 101 - kLastSteps - firstStep;
    const int32_t start = DxfPosition(), length = std::max(dxfDrawing.fileLength - start, 1);
    ExpectDxfGroup(0);
    DxfObjects objects;
    for (std::string name(ReadDxfValue()); name != "ENDSEC"; name = ReadDxfValue()) {
        objects.clear();
        ReadDxfEntity(name, nullptr, objects);
        dxfDrawing.objectCount += int32_t(objects.size());
        for (const ObjectRef object : objects) GrowDxfExtents(object);
        const double step = firstStep + steps * (DxfPosition() - start) / length;
        if (step >= dxfDrawing.progressUnits + 1) AdvanceDxfProgress(step - dxfDrawing.progressUnits);
    }
    AdvanceDxfProgress(kLastSteps);
}

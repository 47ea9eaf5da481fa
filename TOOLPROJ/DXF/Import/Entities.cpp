#include "TOOLPROJ/DXF/Import/Entities.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Import/Scaling.h"
#include "TOOLPROJ/DXF/Import/Tables.h"
#include "TOOLPROJ/DXF/Stream.h"

#include <algorithm>

namespace {
constexpr struct {
    std::string_view name;
    DxfEntityReader read;
} kReaders[] = {
    {"LINE", ReadDxfLine},
    {"POLYLINE", ReadDxfPolyline},
    {"TEXT", ReadDxfText},
    {"INSERT", ReadDxfInsert},
    {"CIRCLE", ReadDxfCircle},
    {"ELLIPSE", ReadDxfEllipse},
    {"ARC", ReadDxfArc},
    {"SOLID", ReadDxfSolid},
    {"TRACE", ReadDxfTrace},
    {"POINT", ReadDxfPoint},
    {"RAY", ReadDxfRay},
    {"XLINE", ReadDxfXLine},
    {"DIMENSION", ReadDxfDimEntity},
    {"3DFACE", ReadDxf3dFace},
};

// Unknown kinds that nobody misses.
constexpr std::string_view kUnseen[] = {"ATTDEF", "ATTRIB", "SEQEND", "VERTEX", "VIEWPORT"};

void GrowDxfExtents(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    FixedRect& extents = dxfDrawing.extents;
    extents = {std::min(extents.top, bounds.top), std::min(extents.left, bounds.left),
               std::max(extents.bottom, bounds.bottom), std::max(extents.right, bounds.right)};
}
} // namespace

void ReadDxfEntity(const std::string& name, const DxfBlockTransform* transform, DxfObjects& objects) {
    const auto reader = std::ranges::find(kReaders, name, [](const auto& each) { return each.name; });
    if (reader != std::end(kReaders)) {
        reader->read(transform, objects);
        return;
    }
    if (std::ranges::find(kUnseen, name) == std::end(kUnseen)) dxfDrawing.unknownKinds.insert(name);
    SkipDxfEntity();
}

void ReadDxfEntitiesSection() {
    if (!dxfDrawing.scalingDone) SetUpDxfScaling();
    constexpr double kLastSteps = 25;
    const double firstStep = dxfDrawing.progressUnits, steps = 101 - kLastSteps - firstStep;
    const int32_t start = DxfPosition(), length = std::max(dxfDrawing.fileLength - start, 1);
    if (ReadDxfGroupCode() != 0) throw DxfFailure{kBadDxfData};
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

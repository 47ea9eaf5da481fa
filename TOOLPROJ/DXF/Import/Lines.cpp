#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Objects.h"

namespace {
constexpr double kRayLength = 200; // times the direction

void AddLine(DxfEntity& entity, const DxfVector& start, const DxfVector& end, DxfObjects& objects) {
    entity.UseDrawingAxes();
    const ZVFixedPoint from = entity.ToPage(start), to = entity.ToPage(end);
    if (from.v == to.v && from.h == to.h) return;
    const ObjectRef line = NewDxfLine(from, to);
    ApplyDxfPen(line, entity.Color());
    objects.push_back(line);
    ApplyDxfLineType(objects, entity);
}

DxfVector AlongRay(const DxfEntity& entity, double length) {
    const DxfVector &base = entity.Point(10), &direction = entity.Point(11);
    return {base.x + length * direction.x, base.y + length * direction.y, 0};
}
} // namespace

void ReadDxfLine(const DxfBlockTransform* transform, DxfObjects& objects) {
    DxfEntity entity(transform);
    AddLine(entity, entity.Point(10), entity.Point(11), objects);
}

void ReadDxfRay(const DxfBlockTransform* transform, DxfObjects& objects) {
    DxfEntity entity(transform);
    AddLine(entity, entity.Point(10), AlongRay(entity, kRayLength), objects);
}

void ReadDxfXLine(const DxfBlockTransform* transform, DxfObjects& objects) {
    DxfEntity entity(transform);
    AddLine(entity, AlongRay(entity, -kRayLength), AlongRay(entity, kRayLength), objects);
}

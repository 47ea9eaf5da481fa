// Entities of three or four corners.
#include "Core/API/Objects.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Objects.h"

namespace {
// The order names the groups of the corners.
ObjectRef MakeFace(const DxfEntity& entity, std::initializer_list<int16_t> order) {
    std::vector<ZVFixedPoint> corners;
    for (const int16_t code : order) corners.push_back(entity.ToPage(entity.Point(code)));
    corners.push_back(corners.front());
    const ObjectRef face = NewDxfPath(kObjKindPolygon, corners);
    ApplyDxfPen(face, entity.Color());
    return face;
}

bool IsTriangle(const DxfEntity& entity) {
    const DxfVector &third = entity.Point(12), &fourth = entity.Point(13);
    return !entity.Has(13) || (third.x == fourth.x && third.y == fourth.y);
}

void AddFilled(const DxfEntity& entity, ObjectRef face, DxfObjects& objects) {
    ApplyDxfFill(face, entity.Color());
    objects.push_back(face);
}
} // namespace

// The corners of a solid and a trace come in the order of a Z.
void ReadDxfSolid(const DxfBlockTransform* transform, DxfObjects& objects) {
    const DxfEntity entity(transform);
    AddFilled(entity,
              IsTriangle(entity) ? MakeFace(entity, {10, 11, 12}) : MakeFace(entity, {10, 11, 13, 12}),
              objects);
}

void ReadDxfTrace(const DxfBlockTransform* transform, DxfObjects& objects) {
    const DxfEntity entity(transform);
    objects.push_back(entity.Has(13) ? MakeFace(entity, {10, 11, 13, 12}) : MakeFace(entity, {10, 11, 12}));
}

void ReadDxf3dFace(const DxfBlockTransform* transform, DxfObjects& objects) {
    DxfEntity entity(transform);
    entity.UseDrawingAxes();
    AddFilled(entity,
              IsTriangle(entity) ? MakeFace(entity, {10, 11, 12}) : MakeFace(entity, {10, 11, 12, 13}),
              objects);
}

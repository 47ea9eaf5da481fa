#include "TOOLPROJ/DXF/Import/Entity.h"

#include "TOOLPROJ/DXF/Import/Layers.h"

#include <cmath>

namespace {
constexpr int16_t kColorByLayer = 256;
}

DxfEntity::DxfEntity(const DxfBlockTransform* transform, bool selectsLayer) : transform(transform) {
    for (int16_t code = ReadDxfGroupCode(); code != 0; code = ReadDxfGroupCode()) Take(code, ReadDxfValue());
    if (selectsLayer) SelectLayer();
}

void DxfEntity::SelectLayer() const {
    // Layer 0 of a block is that of the insert.
    if (!(transform && Text(8) == "0")) SelectDxfLayer(Text(8));
}

void DxfEntity::Take(int16_t code, std::string_view value) {
    if (code >= 1 && code <= 8) texts[size_t(code)] = value;
    if (code >= 10 && code <= 18) points[size_t(code - 10)].x = ParseDxfReal(value);
    if (code >= 20 && code <= 28) points[size_t(code - 20)].y = ParseDxfReal(value);
    if (code >= 30 && code <= 38) points[size_t(code - 30)].z = ParseDxfReal(value);
    if (code >= 40 && code <= 59) reals[size_t(code - kFirstReal)] = ParseDxfReal(value);
    if (code >= 60 && code <= 79) integers[size_t(code - kFirstInteger)] = ParseDxfInteger(value);
    if (code == 210) extrusion.x = ParseDxfReal(value);
    if (code == 220) extrusion.y = ParseDxfReal(value);
    if (code == 230) extrusion.z = ParseDxfReal(value);
    if (code == 999) comment = value;
    if (code > 0 && code < 80) given.set(size_t(code));
}

int16_t DxfEntity::Color() const {
    const int16_t color = Integer(62, kColorByLayer);
    return color == kColorByLayer ? kDxfColorOfLayer : color;
}

int16_t DxfEntity::LineType() const {
    if (Has(6) && Text(6) != "BYLAYER" && Text(6) != "ByLayer") return FindDxfLineType(Text(6));
    return dxfDrawing.currentLayer < 0 ? int16_t(-1)
                                       : dxfDrawing.layers[size_t(dxfDrawing.currentLayer)].lineType;
}

double DxfEntity::InsertScale() const {
    return transform ? std::sqrt(std::abs(transform->m0 * transform->m4 - transform->m1 * transform->m3)) : 1;
}

DxfVector DxfEntity::ToDrawing(const DxfVector& point) const {
    const DxfVector inWorld = DxfArbitraryAxis(point, extrusion);
    return transform ? TransformDxfPoint(*transform, inWorld) : inWorld;
}

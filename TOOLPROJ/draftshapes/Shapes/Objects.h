// Easy shapes as objects of the host: their record, their drawing, their data in files.
#pragma once

#include "TOOLPROJ/draftshapes/Module.h"
#include "TOOLPROJ/draftshapes/Shapes/TechShape.h"

namespace draftshapes {

// Empty for what is no easy shape.
std::optional<TechShapeRecord> ShapeOf(ObjectRef object);
Status StoreShape(ObjectRef object, const TechShapeRecord& shape);
std::span<uint8_t> RecordBytesOf(ObjectRef object);

// `kind` is kDrawFrame, kDrawFill or both. The text contour is drawn only when nothing else is.
void DrawShape(const TechShapeRecord& shape, const FixedRect& frame, int32_t kind, bool drawsTextArea = false,
               const Matrix* matrix = nullptr);

FixedRect BoundsOfPoints(std::span<const ZVFixedPoint> points);
std::optional<FixedRect> TextAreaOf(ObjectRef object);
void GetShapePolygons(ObjectPolygonParams& params);

// In a stream the record follows its length.
void WriteShapeData(ObjectDataParams& params);
std::optional<TechShapeRecord> ReadShapeData(const ObjectDataParams& params);
void SwapShapeData(const SwapDataParams& params);

} // namespace draftshapes

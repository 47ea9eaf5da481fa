// Extruded objects in a document. What is asked of another object does nothing.
#pragma once

#include "TOOLPROJ/Extrude/Record/Parameters.h"

namespace extrude {
bool IsExtrudedObject(ObjectRef object);

// In place, until the object's data is replaced; null when it has none.
ExtrudedObjectRecord* RecordOf(ObjectRef object);
RevolutionParameters* RevolutionOf(ObjectRef object);
std::span<uint8_t> BytesOf(ObjectRef object);

// Of any object; nothing unless its fill is a plain colour.
std::optional<ColorSpec> PlainFillOf(ObjectRef object);

// With the object's fill as the solid's colour.
ExtrudeParameters ReadParameters(ObjectRef object);
void WriteParameters(ObjectRef object, const ExtrudeParameters& parameters);

FixedRect FrameOf(ObjectRef object);
// What the solid's box covers, before the object's matrix.
FixedRect GetObjectBoundsFromRecord(ObjectRef object);
void FitFrameToSolid(ObjectRef object);

// Also for moves.
void ResizeExtrudedObject(ObjectRef object, const FixedRect& before, const FixedRect& after);
} // namespace extrude

// Between a dimension's record and its figure.
#pragma once

#include "Core/API/Streams.h"
#include "TOOLPROJ/DimMgr/Layout/Figure.h"

#include <optional>

namespace measure {

extern const SwapTemplateEntry kDimSwapTemplate[];

// None for an object that is no dimension. What its data lacks is 0.
std::optional<DimObjectRecord> RecordOf(ObjectRef object);

// None for a subtype that isn't drawn.
std::optional<Figure> FigureOf(const DimObjectRecord& record, const FixedRect& frame);

// As it lies in the object, before its matrix.
std::optional<Figure> FigureOf(ObjectRef dimension);

// Lays the dimension out from its points, and gives the object the record and the frame that come of that.
void StoreDimension(ObjectRef object, DimObjectRecord record, const Points& points);

// The same from the points that the record has within the object's frame.
void RebuildDimension(ObjectRef object, const DimObjectRecord& record);

// Where a linear dimension keeps the number of the tool that made it.
inline Fraction& ToolNumberIn(DimObjectRecord& record) {
    constexpr int kAfterPoints = 12;
    return record.points[kAfterPoints].h;
}

} // namespace measure

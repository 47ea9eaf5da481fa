// Brushes in files and stored settings, one record each.
#pragma once

#include "Platform/Host/Desk/Paint/BrushShapes.h"

int32_t BrushFileSize(const BrushInfo& info);
Status WriteBrushRecord(StreamRef stream, const BrushInfo& info, const BrushShape& shape);

// Fails when a value can't be, and answers nothing then. The shape is read for sampled brushes only.
Status ReadBrushRecord(StreamRef stream, BrushInfo& info, BrushShape& shape);

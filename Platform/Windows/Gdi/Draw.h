// What the functions for lines and shapes share.
#pragma once

#include "Platform/Windows/Gdi/DeviceContext.h"
#include <functional>

namespace gdi {

// Draws figures, given in device coordinates, or adds them to the context's open path.
void DrawFigures(DeviceContext& dc, const Path& figures, bool filled);
// Adds lines from the current position on, which moves to where they end.
void ContinueFigure(DeviceContext& dc, POINT end, const std::function<void(Path&)>& addLines);
void FillAndStroke(DeviceContext& dc, const Outline& outline, bool filled, bool stroked);

// The rectangle that a shape or a copy is given, in device coordinates with its edges in order.
RECT DeviceBox(const DeviceContext& dc, const RECT& logical);

// The matrix may also turn the area.
Area Transformed(const Area& area, const Matrix& matrix);

// Combines an area, in device coordinates, with the clip region; answers the new one's complexity.
int CombineClip(DeviceContext& dc, const Area& area, int mode);

} // namespace gdi

// The marching edges of the selection in the document's window.
#pragma once

#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Windows/Types.h"

void DrawSelectionEdges(HDC context, const PaintDocument& document, const RECT& area);

// Has them drawn anew once the clock has moved them on.
void MarchSelectionEdges();

// While selected pixels are dragged, the edges are shown so many pixels of the image away; 0 and 0 end that.
void ShowDraggedEdges(DocumentRef document, int32_t down, int32_t right);

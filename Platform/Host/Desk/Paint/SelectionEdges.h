// The marching edges of the selection in the document's window.
#pragma once

#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Windows/Types.h"

void DrawSelectionEdges(HDC context, const PaintDocument& document, const RECT& area);

// Has them drawn anew once the clock has moved them on.
void MarchSelectionEdges();

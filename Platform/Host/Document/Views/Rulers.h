// The rulers of a document's window. Modules that put their own into them leave room for scroll bars, so that
// the host does too while rulers are shown.
#pragma once

#include "Core/API/DocumentWindow.h"
#include "Platform/Host/Document/Objects/Model.h"

// Pixels between the view and each edge of the window's client area.
RECT ViewMargins(const Document& document);

void MakeRulers(HWND documentWindow);
void PlaceRulers(const Document& document, const RECT& margins);
void RedrawRulers(const Document& document);

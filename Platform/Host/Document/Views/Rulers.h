// The rulers of a document's window. Modules put their own into them, and then move the window's children
// themselves, by number; they leave room for scroll bars, so that the host does too while rulers are shown.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

constexpr int kViewItem = 1, kScrollBarItem = 2, kVerticalRulerItem = 7, kHorizontalRulerItem = 8;

// Pixels between the view and each edge of the window's client area.
RECT ViewMargins(const Document& document);

void MakeRulers(HWND documentWindow);
void PlaceRulers(const Document& document, const RECT& margins);
void RedrawRulers(const Document& document);

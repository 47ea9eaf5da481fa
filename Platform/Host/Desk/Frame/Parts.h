// What the files of this folder share.
#pragma once

#include "Platform/Windows/Types.h"

#include <vector>

// ---- The main window's own parts

constexpr int kToolboxWidth = 62, kStatusLineHeight = 22;

int ToolboxHeight();
void DrawToolbox(HDC context, const RECT& area);
void DrawStatusLine(HDC context, const RECT& area);

// ---- Places.cpp

constexpr int kSpace = 8; // between windows

RECT PlaceOf(HWND window);
RECT Workspace(); // where documents and palettes lie

// Those that the main window owns, also through others, from the back to the front. Documents lie behind the
// rest.
std::vector<HWND> WindowsInFront();

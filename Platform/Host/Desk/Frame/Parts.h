// The parts of the main window's client area.
#pragma once

#include "Platform/Windows/Types.h"

constexpr int kToolboxWidth = 62, kStatusLineHeight = 22;

int ToolboxHeight();
void DrawToolbox(HDC context, const RECT& area);
void DrawStatusLine(HDC context, const RECT& area);

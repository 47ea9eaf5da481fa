// Frames and texts that a module draws in its dialogs and palettes.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// A frame of some pixels that looks raised or sunken. `color` has red, green and blue, or is null for the
// host's own colours.
void DrawBevelFrame(HDC context, ShortRect rect, int16_t width, bool sunken, const uint8_t* color);

void DrawLabelText(HDC context, const char* text, ShortRect rect, int16_t indent, bool underline,
                   bool italic);

// The dialog font in another style, which the caller deletes; 0 when there is no dialog font.
HFONT CreateUnderlineFont();
HFONT CreateUnderlineItalicFont();
HFONT CreateBoldFont();
HFONT CreateBoldItalicFont();

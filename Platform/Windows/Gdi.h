// Drawing as Windows programs do it.
//
// A device context (HDC) keeps what drawing needs: a pen, a brush, a font and a bitmap to draw on, colours,
// modes, a clip region and the way from logical to device coordinates. Objects are created, selected into a
// context with SelectObject, which answers the object that was selected before, and deleted with DeleteObject
// once the old one is selected again; an object that is deleted while a context still uses it goes when the
// context lets it go.
//
// Functions answer 0 when they fail, unless they say otherwise. Texts are in the code page of the selected
// font's character set. Nothing here is safe to call from two threads at once.
#pragma once

#include "Platform/Windows/Gdi/Bitmaps.h"
#include "Platform/Windows/Gdi/Contexts.h"
#include "Platform/Windows/Gdi/Fonts.h"
#include "Platform/Windows/Gdi/Metafiles.h"
#include "Platform/Windows/Gdi/Regions.h"
#include "Platform/Windows/Gdi/Shapes.h"

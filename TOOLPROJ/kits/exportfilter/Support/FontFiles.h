// The files of the font that the current view draws with.
#pragma once

#include "Core/API/Fonts.h"

// Its name is empty when the host gives none.
FontFileRequest GetFontFileDescription();

// The font's program, then its metrics. For a plain font that isn't there its other styles are tried; the
// description has the one that was found.
bool FindFontFiles(FontFileRequest& description, char paths[2][260]);

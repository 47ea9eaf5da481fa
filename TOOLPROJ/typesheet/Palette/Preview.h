// The example on the Styles page: a paragraph between two grey ones at half size, or the font's name.
#pragma once

#include "Core/API/Dialogs.h"

void DrawTypePreview(const DialogDrawing& item);

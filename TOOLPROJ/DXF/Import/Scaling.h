// How a drawing fits the page: chosen once, from the header, before the first object is made; and what is put
// right when all have been read.
#pragma once

#include "TOOLPROJ/DXF/Import/Drawing.h"

void SetUpDxfScaling();

constexpr double kLargestDxfPage = 430; // inches

// Brings the drawing's origin to the middle of the page.
void CentreDxfOrigin();

// Moves the drawing up when its lowest line would be cut off, as far as there is room above it.
void KeepLowestLineOnPage();

// Lets the page reach as far as the drawing does, which begins on it.
void SizeDocumentToDrawing();

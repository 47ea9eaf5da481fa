// The selection of a raster document.
#pragma once

#include "Platform/Host/Paint/PaintDocuments.h"

// The mask becomes the selection, and the document's; one that selects nothing leaves no selection.
void SelectPixels(PaintDocument& document, ChannelRef mask);
void SelectNothing(PaintDocument& document);

// The selection as it is now, to be put back later. Whoever keeps a state owns its channel.
SelectionState TakeSelection(DocumentRef document);
void ExchangeSelection(SelectionState& state);

// Lifts the selected pixels off the image, leaving the background colour unless it's a copy.
Status FloatSelection(DocumentRef document, bool copy);
// Lets an image float, with its middle at the middle of a rectangle; the image stays the caller's.
Status FloatImage(DocumentRef document, ImageRef image, const ShortRect& over);
// Puts the floating pixels down where they are, and selects them there.
Status DefloatSelection(DocumentRef document, AnyBlock* step);
// The same for good, when something else is to be done.
void PutDownFloat(DocumentRef document);
// Moves the selected pixels, as a change of its own.
Status MoveSelection(DocumentRef document, int32_t down, int32_t right);

// The selected pixels as an image of their own, which is the caller's; transparent around them.
Status GetPaintImage(DocumentRef document, ImageRef* image);

// Fills what was selected with the background colour.
void ClearPixels(const ImageDocInfo& info, const SelectionState& selected);

const PaintUtilsSuite& PaintUtils();

void BuildPaintUtils();

// Entering and leaving paint mode, where the image of one paint object is edited.
#pragma once

#include "Core/API/PaintSession.h"

// Opens the object's image for painting, as a double click on it does, and tells the chosen tool. 0 when the
// object has none or can't be edited.
DocumentRef StartPainting(ObjectRef object);

// Leaves paint mode; what still floats is put down.
void StopPainting();

// Tells the chosen tool, if it paints, that it was chosen or left, or that the image has another mode.
// Outside paint mode that is RGB, so that a user can choose a brush before the first stroke.
void TellPaintTool(uint32_t message);

// A message to the module of the paint tools, if there is one.
constexpr OwnerCode kPaintModule = FourCC("pain");
void TellPaintModule(uint32_t message, void* params);

// Runs a filter, with its dialog, as one change that can be undone.
Status RunPaintFilter(DocumentRef document, PluginRef filter);
// Without a dialog, as it was run the last time.
Status RepeatPaintFilter(DocumentRef document, PluginRef filter);

// The pixels of the view around some of the image.
ShortRect PixelsInView(const ImageDocInfo& info, const PixelRect& area);
// Those of the image that are in sight.
ShortRect PixelsInSight(const ImageDocInfo& info);

// Works out anew where the edited image lies in the view, after scrolling or zooming.
void MeasurePaintView();

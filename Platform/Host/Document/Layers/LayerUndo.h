// Changes of layers and pages that can be undone. What is recorded becomes a part of the open change.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

// The page shows a layer that was just made. Undo takes it away again, unless something is left on it.
void RecordNewLayer(const Page& page, const Layer& layer);

// Before a layer's name or switches change, or how the current page shows it.
void RecordLayerState(const Layer& layer);

// Makes a layer of the current page the one that takes new objects.
void ChooseLayerForUndo(Layer& layer);

// Takes a layer off the current page. One that no other page shows goes with its objects.
void RemoveLayerForUndo(Layer& layer);

// Takes the current page away, with the layers that no other page shows and their objects.
void RemovePageForUndo();

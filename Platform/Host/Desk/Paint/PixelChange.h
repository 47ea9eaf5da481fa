// Changed pixels in the list of changes.
#pragma once

#include "Platform/Host/Document/Images/Filters/Filters.h"

// The old pixels come back with undo. Answers whether any have changed.
bool RecordPixelChange(DocumentRef document, ReplacedPixels&& replaced);

// Runs a filter on what is selected in a raster document, where it can be undone.
Status RunFilter(PluginRef filter, DocumentRef document, const FilterOptions& options = {},
                 FilterValues* recorded = nullptr);
// On all of a picture, as a change of its own.
Status RunFilter(PluginRef filter, ObjectRef picture, const FilterOptions& options);

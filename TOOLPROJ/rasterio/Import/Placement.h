// Read images as objects of the document.
#pragma once

#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/rasterio/Import/Import.h"

#include <vector>

// The object shows a smaller image and keeps the file for the full one.
struct PlaceRequest {
    bool makes = false;
    int32_t fileNumber = 1, fileCount = 1; // of several files, from 1
    OwnerCode fileKind = 0;
};

// Places the images of a file that the user wants.
Status PlaceFile(ImportRequest& request, const PlaceRequest& proxy, std::vector<ObjectRef>& placed);

// The image and its mask go to the new object, or are freed on failure. The object lies on the current layer.
Status PlaceImageAsPaintObject(ImportRequest& request, const PlaceRequest& proxy, ObjectRef& object);

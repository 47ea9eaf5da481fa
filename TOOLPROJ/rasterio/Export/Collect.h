// What of the document an export writes: one picture as it is, or objects drawn into a new image.
#pragma once

#include "Core/API/Views.h"
#include "TOOLPROJ/rasterio/Export/Export.h"

// Tells the user, and answers kUserCanceled.
Status RefuseNothingToExport();

class CollectedImage {
public:
    CollectedImage() = default;
    ~CollectedImage();
    CollectedImage(const CollectedImage&) = delete;
    CollectedImage& operator=(const CollectedImage&) = delete;

    // The scope is one of kExport...; the layers, a count and their numbers, are those of kExportLayers.
    // kUserCanceled, after telling the user, when there is nothing to write.
    Status CollectExportImage(int32_t scope, const int32_t* layers, const ExportFormatRow& format);

    ImageRef image, mask;

private:
    bool TakePicture(ObjectRef object, const RenderRequest& request);
    Status Render(const RenderRequest& request);

    bool isOwned = false; // drawn for this export
};

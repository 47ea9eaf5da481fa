// Writing an image: a request names the image, the format and the file.
//
//     ExportRequest request{.kind = ExportKind::ForModule, .formatIndex = row, .fileSpec = file};
//     request.image = image; // stays the caller's
//     Status status = RunExportHandler(request);
//
// A file that was there before is replaced when the new one is complete, and not before.
#pragma once

#include "Core/API/Alerts.h"
#include "Core/API/Files.h"
#include "Core/API/ImageDocs.h"
#include "TOOLPROJ/rasterio/Formats.h"

enum class ExportKind {
    Host,
    Menu,
    ForModule, // asks nothing
    Append,    // to a file that is open
};

struct ExportRequest {
    ExportKind kind;
    int32_t formatIndex;
    FileSpec* fileSpec = nullptr;
    HostFile* openFile = nullptr; // instead of fileSpec, to append to
    int32_t creation = 0;         // what the save dialog said of the file
    const char* options = "";     // of a script: "compres=LZW"
    bool asksOptions = true;
    ImageRef image = {};
    ImageRef mask = {}; // grey, 255 opaque; null when the image is opaque

    const ProgressSuite* progress = nullptr; // while it is written
};

// kFailedAndShown when the user has been told of the failure.
Status RunExportHandler(ExportRequest& request);

// A row of one plane, each sample `step` bytes after the one before; of a bitmap image eight pixels a byte.
Status ReadImageRow(ImageRef image, int32_t plane, int32_t row, uint8_t* samples, int32_t step);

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

#include <memory>

enum class ExportKind {
    Host, // which tells the user of a failure by itself
    Script,
    Menu,
    ForModule,
    Append, // to a file that is open
};

struct ExportRequest {
    ExportKind kind;
    int32_t formatIndex;
    int32_t libraryFormat = 0; // RunExportHandler finds it
    FileSpec* fileSpec = nullptr;
    HostFile* openFile = nullptr; // instead of fileSpec, to append to
    int32_t creation = 0;         // what the save dialog said of the file
    const char* options = "";     // of a script: "compres=LZW"
    ImageRef image = {};
    ImageRef mask = {}; // grey, 255 opaque; null when the image is opaque

    const ProgressSuite* progress = nullptr; // while it is written
};

struct SpecDeleter {
    void operator()(FileSpec* spec) const;
};
using OwnedFileSpec = std::unique_ptr<FileSpec, SpecDeleter>;

// The host's save dialog, which offers the name with the format's extension. `creation` may be null.
Status ChooseExportFile(const FormatTexts& format, const char* name, int32_t titleId, OwnedFileSpec& file,
                        int32_t* creation);

// Tells the user why it failed, and answers kFailedAndShown then.
Status RunExportHandler(ExportRequest& request);

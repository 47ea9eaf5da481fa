#include "TOOLPROJ/rasterio/Import/Import.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/rasterio/Errors.h"

static const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

static Status CheckFormat(const ImportRequest& request) {
    const int32_t expected = ImportRow(request.formatIndex)->libraryFormat;
    if (expected == 0) return kNoError; // the entry looks for itself
    int32_t format = 0;
    const Status status = ReadLibraryError(ReadFileInfo(Files().GetHostFileHandle(request.file), 0,
                                                        request.currentImage, &format, nullptr, nullptr));
    if (status == kFailedAndShown) return kErrBadImageFormat;
    return status == kNoError && (format & 0xFF) != expected ? kErrBadImageFormat : status;
}

static Status ReadOpenFile(ImportRequest& request) {
    if (!ImportRow(request.formatIndex)->read) return kErrUnsupportedCompression;
    Status status = Files().OpenHostFile(request.fileSpec, kReadFile, &request.file);
    if (status != kNoError) return status;
    status = CheckFormat(request);
    if (status == kNoError) status = RunImportHandler(request);
    Files().CloseHostFile(request.file);
    request.file = nullptr;
    return status;
}

Status ReadImage(ImportRequest& request) {
    // The frames of a GIF are read again and again, which is slow from afar.
    const bool isGif = ImportRow(request.formatIndex)->libraryFormat == kImagingGif;
    if (!isGif || Files().IsLocalFileSpec(request.fileSpec)) return ReadOpenFile(request);
    FileSpec* const original = request.fileSpec;
    if (const Status status = Files().CopyToTemporaryFile(original, &request.fileSpec)) {
        request.fileSpec = original;
        return status;
    }
    const Status status = ReadOpenFile(request);
    Files().DeleteHostFile(request.fileSpec);
    Files().DisposeFileSpec(request.fileSpec);
    request.fileSpec = original;
    return status;
}

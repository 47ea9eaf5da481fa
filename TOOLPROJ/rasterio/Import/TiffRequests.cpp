// TIFF pictures for other modules.
#include "TOOLPROJ/rasterio/Import/Paths.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/FileBytes.h"
#include "TOOLPROJ/rasterio/Import/Placement.h"

namespace {
const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

bool IsLarger(const FileSpec* spec, ShortPoint limit) {
    HostFile* file;
    if (Files().OpenHostFile(spec, kReadFile, &file) != kNoError) return false; // reading it tells why
    int32_t format;
    BITMAPINFOHEADER header{};
    const Status status =
        ReadLibraryError(ReadFileInfo(Files().GetHostFileHandle(file), 0, 1, &format, nullptr, &header));
    Files().CloseHostFile(file);
    return status == kNoError && (header.biWidth > limit.h || header.biHeight > limit.v);
}

Status CopyRange(HostFile* source, int32_t offset, int32_t length, const FileSpec* copy) {
    HostFile* file;
    Status status = Files().CreateHostFile(copy, kKeepExistingFile);
    if (status == kNoError) status = Files().OpenHostFile(copy, kReadFile | kWriteFile, &file);
    if (status != kNoError) return status;
    status = CopyFileBytes(source, offset, length, file, 0);
    const Status closed = Files().CloseHostFile(file);
    return status == kNoError ? closed : status;
}

void CentreOnPage(ObjectRef object) {
    FixedRect page{}, bounds;
    hostGlobals->hostServices->documents->GetDocumentSize(&page.right, &page.bottom);
    host->GetObjectPlacedBounds(object, &bounds);
    FixedRect centred = bounds;
    host->CenterRect(&centred, &page);
    host->MoveObjectBy(object, centred.left - bounds.left, centred.top - bounds.top);
}
} // namespace

Status ReadTiffImage(ReadTiffParams& params) {
    constexpr Status kTooLarge = 1;
    params.status = params.limit && IsLarger(params.file, *params.limit)
                        ? kTooLarge
                        : ReadFileDirect(params.file, FindImportRowByFormat(kImagingTiff), params.image);
    params.result = params.status == kNoError ? 0 : -1;
    return params.status;
}

void ReadTiffRange(ReadTiffRangeParams& params) {
    FileSpec* copy;
    params.image = nullptr;
    params.status = Files().NewTemporaryFileSpec("t$e$m$p$", &copy);
    if (params.status != kNoError) return;
    params.status = CopyRange(params.file, params.offset, params.length, copy);
    if (params.status == kNoError)
        params.status = ReadFileDirect(copy, FindImportRowByFormat(kImagingTiff), params.image);
    Files().DeleteHostFile(copy);
    Files().DisposeFileSpec(copy);
}

void PlaceTiffFile(PlaceTiffParams& params) {
    ImportRequest request{.kind = ImportKind::Acquire,
                          .formatIndex = FindImportRowByFormat(kImagingTiff),
                          .fileSpec = params.file};
    std::vector<ObjectRef> placed;
    params.status = PlaceFile(
        request, {params.linked != 0, params.fileNumber, params.fileCount, params.fileKind}, placed);
    for (const ObjectRef object : placed) {
        CentreOnPage(object);
        hostGlobals->hostServices->selection->SelectObject(object, nullptr, object != placed.front());
        hostGlobals->hostServices->documents->NotifyObjectPlaced(object);
    }
}

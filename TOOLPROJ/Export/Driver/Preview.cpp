#include "Platform/GraphicsFilters/ElementCalls.h"
#include "TOOLPROJ/Export/Driver/CEXINSOFILT.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {
// The binary header of an EPS file; little-endian.
struct PreviewHeader {
    uint32_t magic = 0xC6D3D0C5;
    int32_t postScriptOffset = kPreviewHeaderSize, postScriptLength = 0;
    int32_t metafileOffset = 0, metafileLength = 0;
    int32_t tiffOffset = 0, tiffLength = 0;
    uint16_t checksum = 0xFFFF, padding = 0;
};
static_assert(sizeof(PreviewHeader) == kPreviewHeaderSize);

Status AppendPreview(HostFile* file) {
    Fixed width, height;
    Documents().GetDocumentSize(&width, &height);
    const FixedRect page{0, 0, height & ~0xFFFF, width & ~0xFFFF};
    PreviewHeader header;
    if (const Status status = Files().GetHostFileSize(file, &header.tiffOffset)) return status;
    host->BeginOffscreenDrawing();
    const OnExit end([] { host->EndOffscreenDrawing(0); });
    if (const Status status = host->RenderPreviewToFile(&page, file))
        return status == kNothingToShow ? kNoError : status;

    int32_t size = 0, count = sizeof header;
    if (const Status status = Files().GetHostFileSize(file, &size)) return status;
    header.postScriptLength = header.tiffOffset - kPreviewHeaderSize;
    header.tiffLength = size - header.tiffOffset;
    if (const Status status = Files().SeekHostFile(file, kFromStart, 0, nullptr)) return status;
    return Files().WriteHostFile(file, &count, &header);
}
} // namespace

Status AddPcPreview(const FileSpec* spec) {
    HostFile* file = nullptr;
    if (const Status status = Files().OpenHostFile(spec, kWriteFile, &file)) return status;
    const Status appended = AppendPreview(file), closed = Files().CloseHostFile(file);
    return appended ? appended : closed;
}

#include "TOOLPROJ/rasterio/Export/Export.h"

#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Progress.h"

Status RunExportHandler(ExportRequest& request) {
    const ExportFormatRow& row = *ExportRow(request.formatIndex);
    if (!row.write) return kErrUnsupportedCompression;
    const AcquiredSuite<ProgressSuite> progress("KT Progress Suite");
    if (!progress) return progress.status;
    request.progress = &*progress;
    const std::string title = request.kind == ExportKind::Append ? LoadResString(10001).GetResString()
                                                                 : WritingTitle(request.fileSpec);
    progress->OpenProgressWindow(title.c_str());
    const Status status = row.write(request);
    progress->HideProgress();
    request.progress = nullptr;
    if (status == kNoError && request.fileSpec)
        hostGlobals->hostServices->files->SetFileTypeCreator(request.fileSpec, FourCC("KTV7"),
                                                             FileTypeOf(row));
    return status;
}

Status ReadImageRow(ImageRef image, int32_t plane, int32_t row, uint8_t* samples, int32_t step) {
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const ChannelRef channel = hostGlobals->hostServices->imageDocs->GetImageDocChannel(image, plane);
    const PixelRect rect{row, 0, row + 1, image->width};
    return image->mode == kBitmapMode
               ? channels.ReadChannelBits(channel, &rect, samples, (image->width + 7) / 8, 0)
               : channels.ReadChannelRect(channel, &rect, samples, image->width * step, step);
}

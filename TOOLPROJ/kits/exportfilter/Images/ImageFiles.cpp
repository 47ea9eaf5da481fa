#include "TOOLPROJ/kits/exportfilter/Images/ImageFiles.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/exportfilter/Support/Errors.h"
#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"
#include "TOOLPROJ/kits/exportfilter/Support/Suites.h"

namespace {
bool Encode(DrawPrimitive& image, FileSpec* file, ImageExportRequest request) {
    const auto* suite = static_cast<const ImageIOSuite*>(GetFilterSuite(kImageIOFilterSuite));
    if (!suite) return PushError(kErrorNoSuite, "ZVRasterioSuite");
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    if (!image.CoercePrimitiveKind(kRgbMode) || files.CreateHostFile(file, kReplaceFile) != kNoError)
        return false;
    int32_t handled = 0;
    uint32_t size = 0;
    const Status status = suite->ExportImage(&image.imageBlock, &request, file, nullptr,
                                             kImageToFile | kImageFromPixelMap, &handled, &size);
    if (status != kNoError) files.DeleteHostFile(file);
    return status == kNoError;
}
} // namespace

bool ExportObjectAsGif(DrawPrimitive& image, FileSpec* file, const GifExportSettings& settings) {
    return Encode(image, file, GifRequest(settings));
}

bool ExportObjectAsJpeg(DrawPrimitive& image, FileSpec* file, const JpegExportSettings& settings) {
    return Encode(image, file, JpegRequest(settings));
}

bool WriteImageFile(const ImagePrimitive& image, FileSpec* file) {
    FilterFile output(file);
    if (!output.Create(false)) return false;
    output.Write(image.imageData);
    return output.Close();
}

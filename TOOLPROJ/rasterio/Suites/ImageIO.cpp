#include "TOOLPROJ/rasterio/Suites/Suites.h"

#include "TOOLPROJ/kits/tools/PixelMaps.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Formats.h"
#include "TOOLPROJ/rasterio/Gif/Animation.h"
#include "TOOLPROJ/rasterio/Web/Engine.h"
#include "TOOLPROJ/rasterio/Web/OwnedImage.h"
#include "TOOLPROJ/rasterio/Web/WebFile.h"

#include <cstring>

namespace {
// The name stays the caller's.
template <class Record> void HandBack(const CNamedValue& settings, const char* name, Record& record) {
    std::memcpy(&record, settings.ToExportSettings().data(), sizeof record);
    std::memcpy(record.name, name, sizeof record.name);
    std::ranges::fill(record.reserved, 0);
}

void HandBack(const CNamedValue& settings, ImageExportRequest& request) {
    const ImageExportRequest given = request;
    const char* const name = given.kind == kJpegImage ? given.jpeg.name : given.gif.name;
    request.kind = settings.GetValueKind();
    if (request.kind == kJpegImage) {
        HandBack(settings, name, request.jpeg);
    } else {
        HandBack(settings, name, request.gif);
        const GifFields& used = static_cast<const CGifSettingsValue&>(settings).fields;
        request.gif.maxColors = used.maxColors;
        request.gif.transparencyMode = used.transparencyMode;
    }
}

std::unique_ptr<CNamedValue> SettingsOf(const ImageExportRequest& request) {
    if (request.kind == kJpegImage) return std::make_unique<CJpegSettingsValue>(request.jpeg);
    auto settings = std::make_unique<CGifSettingsValue>(request.gif);
    SetGifTransparencyMode(settings->fields, request.gif.transparencyMode); // stored records have none
    return settings;
}

Status ExportImage(const void* source, ImageExportRequest* request, FileSpec* file, AnyBlock* block,
                   int32_t flags, int32_t* handled, uint32_t* size) try {
    if (!request || request->signature != kImageRequestSignature) return kNoError;
    *handled = request->kind == kJpegImage || request->kind == kGifImage;
    if (!*handled) return kFailed;
    OwnedImage made;
    if (flags & kImageFromPixelMap)
        if (const Status status = ImageDocFromPixelMap(*static_cast<const PSPixelMap*>(source), nullptr,
                                                       !(flags & kImageMapIsAbsolute), made.Place()))
            return status;
    std::unique_ptr<CNamedValue> settings = SettingsOf(*request);
    const ImageRef image = made ? made.Get() : *static_cast<const ImageRef*>(source);
    const Status status = WriteImageAsWebFormat(image, settings, file, block, flags, size);
    HandBack(*settings, *request);
    return status;
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}

Status WriteAnimatedGif(Block<ImageRef> images, Block<int32_t> delays, const AnimatedGifOptions* options,
                        StreamRef stream) try {
    if (!images || !delays || !stream) return kNoError;
    const int32_t count = host->GetBlockSize(images) / 4;
    if (count == 0 || count != host->GetBlockSize(delays) / 4) return kNoError;
    GifFrameList frames;
    for (int32_t i = 0; i < count; ++i) frames.push_back({images[i], uint16_t(delays[i])});
    std::vector<uint8_t> file;
    if (const Status status = WriteAnimatedGifFrames(frames, *options, kGifRestoreBackground, file))
        return status;
    return EncodedImage(std::move(file)).WriteToStream(stream);
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}
} // namespace

Status AddImageInOutSuite() {
    constexpr ImageIOSuite kSuite{ExportImage, RenderObjectsToImage, WriteAnimatedGif};
    return host->AddSuite(kToolCodeRasterio, kImageIOSuite, 1, &kSuite, sizeof kSuite);
}

#include "TOOLPROJ/rasterio/Web/Engine.h"

#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Gif/Quantize.h"
#include "TOOLPROJ/rasterio/Jpeg/Encoder.h"
#include "TOOLPROJ/rasterio/Web/EncodedImage.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

#include <optional>

namespace {
constexpr int32_t kCreatingPreviewText = 8002, kCompressingText = 10010;

Status CompressJpegImage(ImageRef image, ImageRef* preview, const JpegFields& settings, int32_t flags,
                         std::vector<uint8_t>& file) {
    if (image->mode == kLabMode) return kFailed;
    if (image->mode < kGrayMode || image->mode > kCmykMode) return kNoError;
    const StatusSuite& statusLine = *hostGlobals->hostServices->status;
    statusLine.SetStatusText(LoadResString(kCompressingText));
    const bool isDecoded = flags & kExportPreviewImage;
    JpegEncoder encoder(image, settings, isDecoded);
    AddToProgressTotal(encoder.CountSteps());
    const Status status = encoder.Encode(file);
    if (status != kNoError || !isDecoded) return status;
    statusLine.SetStatusText(LoadResString(kCreatingPreviewText));
    return encoder.Decode(preview);
}

GifScreen BuildGifImageObject(const ImageDoc& image, GifPixels pixels, bool isInterlaced) {
    GifScreen screen = InitGifScreen(image.width, image.height, &pixels.palette, pixels.colorCount);
    GifImageBlock& block = screen.images.emplace_back(
        InitGifImage(image, std::move(pixels.codes), pixels.colorCount, isInterlaced));
    if (pixels.transparentIndex != kNoTransparentIndex)
        block.control = InitGifControlExtension(0, 0, pixels.transparentIndex);
    return screen;
}

Status CompressGifImage(ImageRef image, ImageRef* preview, CPaletteColorList* colors, GifFields& settings,
                        const ColorHistogram* histogram, int32_t flags, std::vector<uint8_t>& file) {
    if (!HasGifMode(*image)) return kNoError;
    CPaletteColorList ownColors;
    const QuantizeRequest request{image, settings, colors ? colors : &ownColors, histogram, nullptr};
    if (!(flags & (kExportPreviewImage | kExportEstimateSize | kExportEncode | kExportUseColorList)))
        return flags & kExportUpdateColorList ? UpdateColorList(request) : Status(kNoError);
    GifPixels pixels;
    const Status status =
        flags & kExportUseColorList
            ? EncodeIndexedImage(request, *preview, pixels)
            : QuantizeImageForGif(request, flags & kExportPreviewImage ? preview : nullptr, pixels);
    if (status == kNoError)
        file = WriteGifFile(BuildGifImageObject(*image, std::move(pixels), settings.interlaced));
    return status;
}
} // namespace

Status ExportRenderedImage(ImageRef image, ImageRef* preview, CPaletteColorList* colors, uint32_t* size,
                           CTypedValue* settings, EncodedImage** encoded, const ColorHistogram* histogram,
                           int32_t flags) try {
    const int32_t kind = settings->GetValueKind();
    if (kind != kJpegSettingsKind && kind != kGifSettingsKind) return kFailed;
    if (!FitsWebFormats(*image)) return kUnsupportedImage;
    std::vector<uint8_t> file;
    const Status status =
        kind == kJpegSettingsKind
            ? CompressJpegImage(image, preview, static_cast<CJpegSettingsValue*>(settings)->fields, flags,
                                file)
            : CompressGifImage(image, preview, colors, static_cast<CGifSettingsValue*>(settings)->fields,
                               histogram, flags, file);
    if (status != kNoError || file.empty()) return status;
    if (size) *size = uint32_t(file.size());
    if (flags & kExportEncode) *encoded = new EncodedImage(std::move(file));
    return kNoError;
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}

Status RenderObjectsToImage(ImageRef image, ImageRef* preview, CPaletteColorList* colors, uint32_t* size,
                            CTypedValue* settings, EncodedImage** encoded, const ColorHistogram* histogram,
                            int32_t flags) {
    std::optional<ProgressDisplay> display;
    if (flags & kExportShowProgress) display.emplace();
    return ExportRenderedImage(image, preview, colors, size, settings, encoded, histogram, flags);
}

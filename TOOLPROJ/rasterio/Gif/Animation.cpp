#include "TOOLPROJ/rasterio/Gif/Animation.h"

#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Gif/Quantize.h"
#include "TOOLPROJ/rasterio/Web/EncodedImage.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

namespace {
constexpr int32_t kHistogramText = 9002, kPaletteText = 9003, kFrameText = 9004;

int32_t TransparencyModeOf(const ImageDoc& image) {
    return image.channelCount > host->GetModeChannelCount(image.mode)
               ? image.channels[image.channelCount - 1].id
               : 0;
}

Status BuildPaletteFromHistogram(const GifFrameList& frames, Palette& palette) {
    ShowProgressText(kHistogramText);
    SetProgressTotal(0);
    for (const AnimationFrame& frame : frames) AddToProgressTotal(frame.image->height);
    ColorHistogram histogram;
    bool isTransparent = false;
    for (const AnimationFrame& frame : frames) {
        if (const Status status = AddImageColorsToHistogram(frame.image, histogram)) return status;
        isTransparent |= TransparencyModeOf(*frame.image) != 0;
    }
    ShowProgressText(kPaletteText);
    SetProgressTotal(kMostGifColors);
    std::vector<ColorLeaf> leaves = histogram.CollectTreeLeaves();
    int32_t kind = kPaletteExact;
    return BuildPalette(leaves, kind, CountFrameColors(leaves.size(), isTransparent), palette);
}

Status EncodeFrame(ImageRef image, const AnimatedGifOptions& options, const Palette* shared,
                   GifPixels& pixels) {
    GifFields settings{.palette = kPaletteExact,
                       .interlaced = options.interlaced,
                       .transparencyMode = TransparencyModeOf(*image)};
    const SilentSteps wholeFramesCount;
    return QuantizeImageForGif({image, settings, nullptr, nullptr, shared}, nullptr, pixels);
}
} // namespace

Status WriteAnimatedGifFrames(const GifFrameList& frames, const AnimatedGifOptions& options, uint8_t disposal,
                              std::vector<uint8_t>& file) {
    int32_t width = 0, height = 0;
    for (const AnimationFrame& frame : frames) {
        if (!frame.image || !HasGifMode(*frame.image)) return kErrUnsupportedBitDepth;
        if (!FitsWebFormats(*frame.image)) return kUnsupportedImage;
        width = std::max(width, frame.image->width);
        height = std::max(height, frame.image->height);
    }
    Palette palette;
    const Palette* const shared = options.paletteEachFrame ? nullptr : &palette;
    if (shared)
        if (const Status status = BuildPaletteFromHistogram(frames, palette)) return status;

    SetProgressTotal(int64_t(frames.size()));
    std::vector<GifImageBlock> blocks;
    int32_t mostColors = 0;
    for (const auto [image, delay] : frames) {
        ShowProgressText(kFrameText, int32_t(blocks.size()) + 1);
        GifPixels pixels;
        if (const Status status = NextProgressValue()) return status;
        if (const Status status = EncodeFrame(image, options, shared, pixels)) return status;
        GifImageBlock& block = blocks.emplace_back(
            InitGifImage(*image, std::move(pixels.codes), pixels.colorCount, options.interlaced));
        block.left = image->area.left;
        block.top = image->area.top;
        block.control = InitGifControlExtension(delay, disposal, pixels.transparentIndex);
        if (!shared) {
            block.flags |= TableFlagsFor(pixels.colorCount);
            block.localTable = pixels.palette;
        }
        mostColors = std::max(mostColors, pixels.colorCount);
    }
    GifScreen screen = InitGifScreen(width, height, shared, mostColors);
    screen.loopCount = uint16_t(options.loopCount);
    screen.images = std::move(blocks);
    file = WriteGifFile(screen);
    return kNoError;
}

#include "TOOLPROJ/rasterio/Gif/Quantize.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/tools/PixelMaps.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Gif/Mapping.h"
#include "TOOLPROJ/rasterio/Gif/Rows.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

namespace {
constexpr int32_t kPaletteText = 10005, kDitheringText = 10006, kMappingText = 10008, kProcessingText = 10009;

const ImageDocSuite& Images() {
    return *hostGlobals->hostServices->imageDocs;
}

Status CopyPlane(ImageRef image, int32_t channel, Plane& plane, ChannelCopy direction) {
    plane.resize(size_t(image->height) * size_t(image->width));
    return CopyChannelRect(image->channels[channel].channel, {0, 0, image->height, image->width},
                           plane.data(), direction);
}

// -1 when the settings name none that the image has.
int32_t TransparencyChannelOf(const QuantizeRequest& request) {
    const ImageDoc& image = *request.image;
    const bool hasMore = image.channelCount > host->GetModeChannelCount(image.mode);
    return request.settings.transparencyMode && hasMore
               ? FindChannelById(image, request.settings.transparencyMode)
               : -1;
}

// Colours that stay in the palette stay transparent.
void CarryTransparentFlags(const CPaletteColorList& from, CPaletteColorList& to) {
    for (const CPaletteColorValue& color : from)
        if (const int32_t index = to.FindPaletteColor(color); color.isTransparent && index >= 0)
            to[size_t(index)].isTransparent = true;
}

void ExportPaletteToList(const Palette& palette, CPaletteColorList& colors) {
    CPaletteColorList listed;
    for (const auto [red, green, blue] : palette)
        listed.emplace_back(RGBColor{uint16_t(red * 257), uint16_t(green * 257), uint16_t(blue * 257)});
    CarryTransparentFlags(colors, listed);
    colors = std::move(listed);
}

Status CollectLeaves(const QuantizeRequest& request, std::vector<ColorLeaf>& leaves) {
    ColorHistogram counted;
    if (!request.histogram)
        if (const Status status = AddImageColorsToHistogram(request.image, counted)) return status;
    leaves = (request.histogram ? *request.histogram : counted).CollectTreeLeaves();
    return kNoError;
}

Status ChoosePalette(const QuantizeRequest& request, Palette& palette) {
    std::vector<ColorLeaf> leaves;
    AddToProgressTotal((request.histogram ? 0 : request.image->height) + request.settings.maxColors);
    if (const Status status = CollectLeaves(request, leaves)) return status;
    const int32_t maxColors = request.colors
                                  ? request.settings.maxColors
                                  : CountFrameColors(leaves.size(), TransparencyChannelOf(request) >= 0);
    ShowProgressText(kPaletteText);
    const Status status = BuildPalette(leaves, request.settings.palette, maxColors, palette);
    if (status == kNoError && request.colors) ExportPaletteToList(palette, *request.colors);
    return status;
}

Status MapImage(ImageRef image, const GifFields& settings, const Palette& palette, Plane& indices) {
    ShowProgressText(settings.dither ? kDitheringText : kMappingText);
    const size_t width = size_t(image->width);
    const float amount = settings.ditherAmount >= 0 ? std::min(settings.ditherAmount, 256.0f) : 0;
    indices.resize(width * size_t(image->height));
    FlatPalette flat(palette);
    std::vector<Rgb> row(width), below(width);
    if (const Status status = RenderImagePlanes(image, 0, row)) return status;
    for (int32_t y = 0; y < image->height; ++y, row.swap(below)) {
        if (y + 1 == image->height)
            below.clear();
        else if (const Status status = RenderImagePlanes(image, y + 1, below))
            return status;
        uint8_t* const mapped = &indices[size_t(y) * width];
        settings.dither ? DiffuseErrors(flat, row, below, amount, mapped) : MapPixels(flat, row, mapped);
        if (const Status status = NextProgressValue()) return status;
    }
    return kNoError;
}

Status NewIndexedImage(const ImageDoc& source, const Palette& palette, Plane& indices, ImageRef* image) {
    if (const Status status = Images().NewImageDoc(kIndexedMode, source.height, source.width, false, image))
        return status;
    (*image)->hResolution = source.hResolution;
    (*image)->vResolution = source.vResolution;
    uint8_t* const planar = Images().GetImageDocPalette(*image);
    if (!planar) return kOutOfMemory;
    for (size_t index = 0; index < palette.size(); ++index)
        for (size_t i = 0; i < 3; ++i) planar[i * 256 + index] = palette[index][i];
    return CopyPlane(*image, 0, indices, kToChannel);
}

// The image keeps the indices from before the transparency, so that it can be taken back.
Status WriteVisibilityMask(ImageRef image, const Plane& indices, uint16_t transparentIndex) {
    if (image->channelCount == 1) {
        if (transparentIndex == kNoTransparentIndex) return kNoError;
        ImageChannel added{.channel = {},
                           .flags = 1,
                           .name = "Visibility Mask",
                           .red = 0,
                           .green = 0,
                           .blue = 0,
                           .opacity = 0,
                           .id = 2};
        if (const Status status = hostGlobals->hostServices->channels->NewChannel(image->height, image->width,
                                                                                  8, &added.channel))
            return status;
        image->channels[image->channelCount++] = added;
        image->flags |= kImageHasMask;
    }
    Plane visible(indices.size());
    std::ranges::transform(indices, visible.begin(),
                           [&](uint8_t index) { return index == transparentIndex ? 0 : 255; });
    return CopyPlane(image, 1, visible, kToChannel);
}

Status ApplyTransparency(const QuantizeRequest& request, Plane& indices, GifPixels& pixels) {
    if (request.colors && !request.settings.transparencyMode)
        pixels.transparentIndex = ApplyTransparentColors(indices, *request.colors);
    const int32_t channel = TransparencyChannelOf(request);
    if (channel < 0) return kNoError;
    Plane mask;
    if (const Status status = CopyPlane(request.image, channel, mask, kFromChannel)) return status;
    if (!request.colors) {
        pixels.transparentIndex = TakeTransparencyFromMask(indices, mask);
    } else if (pixels.colorCount < kMostGifColors) {
        pixels.transparentIndex = uint16_t(pixels.colorCount);
        pixels.palette.push_back({255, 255, 255}); // for readers that show it
        ApplyVisibilityMask(indices, mask, uint8_t(pixels.transparentIndex));
    }
    if (pixels.transparentIndex != kNoTransparentIndex)
        pixels.colorCount = std::max(pixels.colorCount, pixels.transparentIndex + 1);
    return kNoError;
}

Status CompressIndices(const QuantizeRequest& request, Plane indices, ImageRef indexedImage,
                       GifPixels& pixels) {
    pixels.colorCount = int32_t(pixels.palette.size());
    if (const Status status = ApplyTransparency(request, indices, pixels)) return status;
    if (indexedImage)
        if (const Status status = WriteVisibilityMask(indexedImage, indices, pixels.transparentIndex))
            return status;
    if (request.settings.interlaced) indices = InterlaceRows(indices, size_t(request.image->width));
    pixels.codes = CompressLzw(indices, CodeSizeFor(pixels.colorCount));
    return kNoError;
}
} // namespace

int32_t FindChannelById(const ImageDoc& image, int32_t id) {
    for (int32_t i = 0; i < image.channelCount; ++i)
        if (image.channels[i].id == id) return i;
    return -1;
}

Status AddImageColorsToHistogram(ImageRef image, ColorHistogram& histogram) {
    std::vector<Rgb> row(size_t(image->width));
    for (int32_t y = 0; y < image->height; ++y) {
        if (const Status status = RenderImagePlanes(image, y, row)) return status;
        for (const Rgb color : row) histogram.AddColorToTree(color);
        if (const Status status = NextProgressValue()) return status;
    }
    return kNoError;
}

Status QuantizeImageForGif(const QuantizeRequest& request, ImageRef* indexedImage, GifPixels& pixels) {
    AddToProgressTotal(request.image->height);
    if (request.palette)
        pixels.palette = *request.palette;
    else if (const Status status = ChoosePalette(request, pixels.palette))
        return status;
    Plane indices;
    if (const Status status = MapImage(request.image, request.settings, pixels.palette, indices))
        return status;
    ShowProgressText(kProcessingText);
    if (request.settings.optimized) indices = OptimizeIndices(indices, size_t(request.image->width));
    if (indexedImage)
        if (const Status status = NewIndexedImage(*request.image, pixels.palette, indices, indexedImage))
            return status;
    return CompressIndices(request, std::move(indices), indexedImage ? *indexedImage : nullptr, pixels);
}

Status EncodeIndexedImage(const QuantizeRequest& request, ImageRef indexedImage, GifPixels& pixels) {
    if (!indexedImage || indexedImage->mode != kIndexedMode) return kFailed;
    for (const CPaletteColorValue& color : *request.colors)
        pixels.palette.push_back({color.red, color.green, color.blue});
    Plane indices;
    if (const Status status = CopyPlane(indexedImage, 0, indices, kFromChannel)) return status;
    return CompressIndices(request, std::move(indices), indexedImage, pixels);
}

Status UpdateColorList(const QuantizeRequest& request) {
    Palette palette;
    return ChoosePalette(request, palette);
}

// The ImageDoc suite.
#include "Core/API/ImageDocs.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <new>

constexpr int32_t kPaletteBytes = 768;
constexpr size_t kNameSize = 256;

constexpr const char* kChannelNames[][4] = {
    {"Black"},                              // bitmap
    {"Gray"},                               // grey
    {"Index"},                              // indexed
    {"Red", "Green", "Blue"},               // RGB
    {"Cyan", "Magenta", "Yellow", "Black"}, // CMYK
    {"Hue", "Saturation", "Lightness"},     // HSL
    {"Hue", "Saturation", "Brightness"},    // HSB
    {"Channel 1"},                          // multichannel
    {"Duotone"},                            // duotone
    {"Lightness", "a", "b"},                // Lab
};

static void CopyName(char* to, size_t size, const char* from) {
    std::snprintf(to, size, "%s", from);
}

// Adds a channel at the end of an image; the channel is the image's.
static void AppendChannel(ImageDoc& image, ChannelRef channel, const char* name) {
    ImageChannel& added = image.channels[image.channelCount++];
    added = {};
    added.channel = channel;
    added.flags = 1;
    CopyName(added.name, sizeof added.name, name);
    added.red = 255;
    added.opacity = 128;
    added.id = ++image.nextChannelId;
}

static Status MakeChannels(ImageDoc& image, bool withMask) {
    const int32_t colors = GetModeChannelCount(image.mode);
    try {
        for (int32_t i = 0; i < colors; ++i)
            AppendChannel(image,
                          AddChannel(std::make_unique<Channel>(image.height, image.width, image.depth)),
                          kChannelNames[image.mode][i]);
        if (withMask) {
            AppendChannel(image, AddChannel(std::make_unique<Channel>(image.height, image.width, 8)),
                          "Transparency");
            image.flags |= kImageHasMask;
        }
        return kNoError;
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}

static Status NewRecord(ImageRef* image) {
    *image = AllocateBlock(sizeof(ImageDoc), kMovableZeroed);
    return *image ? kNoError : kOutOfMemory;
}

void DisposeImageDoc(ImageRef image) {
    if (!image) return;
    for (int32_t i = 0; i < image->channelCount; ++i) DisposeChannel(image->channels[i].channel);
    DisposeBlock(image->palette);
    DisposeBlock(image->colorTable);
    DisposeBlock(image->name);
    DisposeBlock(image);
}

Status NewImageDoc(ImageMode mode, int32_t height, int32_t width, bool withMask, ImageRef* image) {
    *image = nullptr;
    if (mode < kBitmapMode || mode > kLabMode || !IsImageSize(height, width)) return kBadParameter;
    Status status = NewRecord(image);
    if (status != kNoError) return status;
    ImageDoc& made = **image;
    made.mode = mode;
    made.depth = mode == kBitmapMode ? 1 : 8;
    made.height = height;
    made.width = width;
    made.displayResolution = 72 * kFixedOne;
    status = MakeChannels(made, withMask);
    if (status != kNoError) {
        DisposeImageDoc(*image);
        *image = nullptr;
    }
    return status;
}

namespace {
// Null stays null; false when memory is short.
template <class T> bool CopyBlock(T& block) {
    if (!block) return true;
    const AnyBlock original = block;
    const int32_t size = GetBlockSize(original);
    block = AllocateBlock(size, kMovable);
    if (!block) return false;
    std::memcpy(block, original, size_t(size));
    return true;
}
} // namespace

Status DuplicateImageDoc(ImageRef image, ImageRef* copy) {
    *copy = nullptr;
    if (!image) return kBadParameter;
    const Status status = NewRecord(copy);
    if (status != kNoError) return status;
    ImageDoc& made = **copy;
    made = *image;
    made.channelCount = 0;
    bool done = CopyBlock(made.palette);
    done = CopyBlock(made.colorTable) && done;
    done = CopyBlock(made.name) && done;
    try {
        while (done && made.channelCount < image->channelCount) {
            const Channel* channel = FindChannel(image->channels[made.channelCount].channel);
            const ChannelRef copied =
                channel ? AddChannel(std::make_unique<Channel>(*channel)) : ChannelRef{};
            made.channels[made.channelCount++].channel = copied;
        }
    } catch (const std::bad_alloc&) {
        done = false;
    }
    if (done) return kNoError;
    DisposeImageDoc(*copy);
    *copy = nullptr;
    return kOutOfMemory;
}

static ImageMode GetImageDocMode(ImageRef image) {
    return image->mode;
}
static int32_t GetImageDocHeight(ImageRef image) {
    return image->height;
}
static int32_t GetImageDocWidth(ImageRef image) {
    return image->width;
}
static Fixed GetImageDocHResolution(ImageRef image) {
    return image->hResolution;
}
static Fixed GetImageDocVResolution(ImageRef image) {
    return image->vResolution;
}

void SetImageDocHResolution(ImageRef image, Fixed resolution) {
    image->hResolution = resolution;
}
void SetImageDocVResolution(ImageRef image, Fixed resolution) {
    image->vResolution = resolution;
}

static void SetImageDocDisplayResolution(ImageRef image, Fixed resolution) {
    image->displayResolution = resolution;
}

uint8_t* GetImageDocPalette(ImageRef image) {
    if (!image->palette) {
        image->palette = AllocateBlock(kPaletteBytes, kMovable);
        if (!image->palette) return nullptr;
        for (int32_t i = 0; i < kPaletteBytes; ++i) image->palette[i] = uint8_t(i);
    }
    return image->palette;
}

bool GetImageDocName(ImageRef image, char* name) {
    CopyName(name, kNameSize, image->name ? static_cast<const char*>(image->name) : "");
    return bool(image->name);
}

void SetImageDocName(ImageRef image, const char* name) {
    const Block<char> named = AllocateBlock(int64_t(std::strlen(name)) + 1, kMovable);
    if (named) std::strcpy(named, name);
    DisposeBlock(image->name);
    image->name = named;
}

static int32_t GetImageDocChannelCount(ImageRef image) {
    return image->channelCount;
}

static const ImageChannel* ChannelAt(ImageRef image, int32_t index) {
    return image && index >= 0 && index < image->channelCount ? &image->channels[index] : nullptr;
}

static ChannelRef GetImageDocChannel(ImageRef image, int32_t index) {
    const ImageChannel* channel = ChannelAt(image, index);
    return channel ? channel->channel : ChannelRef{};
}

static void GetImageDocChannelName(ImageRef image, int32_t index, char* name) {
    const ImageChannel* channel = ChannelAt(image, index);
    CopyName(name, kNameSize, channel ? channel->name : "");
}

static void GetImageDocChannelDisplay(ImageRef image, int32_t index, ChannelDisplay* display) {
    *display = {};
    const ImageChannel* channel = ChannelAt(image, index);
    if (!channel) return;
    const auto wide = [](uint8_t value) { return int16_t(uint16_t(value * 257)); };
    display->components[0] = wide(channel->red);
    display->components[1] = wide(channel->green);
    display->components[2] = wide(channel->blue);
    display->opacity = int16_t((channel->opacity * 100 + 127) / 255);
}

static ColorSpec GetImageDocPixelColor(ImageRef image, int32_t column, int32_t row) {
    ColorSpec color = {};
    uint8_t values[4] = {};
    const int32_t colors = std::min(GetModeChannelCount(image->mode), 4);
    for (int32_t i = 0; i < colors; ++i)
        if (const Channel* channel = FindChannel(GetImageDocChannel(image, i)))
            values[i] = channel->PixelAt(row, column);
    const PSPixelMap source = {1, {0, 0, 1, 1}, image->depth == 1 ? kGrayMode : image->mode, 4, 4, 1, values};
    if (image->mode == kCmykMode) {
        color.model = kModelCMYK;
        for (int32_t i = 0; i < 4; ++i) color.components[i] = uint16_t((255 - values[i]) * 257);
        return color;
    }
    uint8_t rgb[3];
    const PSPixelMap destination = {1, {0, 0, 1, 1}, kRgbMode, 3, 3, 1, rgb};
    ConvertPixelMap(&source, &destination, image->mode == kIndexedMode ? GetImageDocPalette(image) : nullptr);
    color.model = kModelRGB;
    for (int32_t i = 0; i < 3; ++i) color.components[i] = uint16_t(rgb[i] * 257);
    return color;
}

HeldImage::HeldImage(ImageRef image)
    : held(static_cast<ImageDoc*>(image), [](ImageDoc* last) { DisposeImageDoc(AnyBlock::At(last)); }) {}

size_t OwnBytesOf(ImageRef image) {
    size_t bytes = 0;
    for (int32_t i = 0; image && i < image->channelCount; ++i)
        if (const Channel* channel = FindChannel(image->channels[i].channel))
            bytes += channel->BytesApartFrom(nullptr);
    return bytes;
}

Channel* MaskChannelOf(ImageRef image) {
    if (!image || !(image->flags & kImageHasMask)) return nullptr;
    return FindChannel(GetImageDocChannel(image, GetModeChannelCount(image->mode)));
}

void LayOverWhite(uint8_t* pixels, const uint8_t* opacity, size_t count) {
    for (size_t i = 0; i < count; ++i)
        pixels[i] = uint8_t(255 - opacity[i] + (pixels[i] * opacity[i] + 254) / 255);
}

// What was hidden is gone then.
static void Matte(Channel& colors, const Channel& opacity) {
    ParallelFor(colors.CountTiles(), [&](int32_t i) {
        const int32_t tile = i + 1;
        if (opacity.TileValue(tile) == 255) return;
        const PixelRect rect = colors.TileRect(tile);
        const int32_t rows = rect.bottom - rect.top, columns = rect.right - rect.left;
        uint8_t pixels[kTileSide * kTileSide], weights[kTileSide * kTileSide];
        colors.Read(rect, pixels, columns, 1);
        opacity.Read(rect, weights, columns, 1);
        LayOverWhite(pixels, weights, size_t(rows) * size_t(columns));
        colors.Write(rect, pixels, columns, 1);
    });
}

static bool IsOpaque(const Channel& transparency) {
    std::vector<uint8_t> row(size_t(transparency.Width()));
    for (int32_t y = 0; y < transparency.Height(); ++y) {
        transparency.Read({y, 0, y + 1, transparency.Width()}, row.data(), 0, 1);
        if (std::ranges::any_of(row, [](uint8_t cover) { return cover != 255; })) return false;
    }
    return true;
}

bool TakeTransparency(ImageRef image, ImageRef mask) {
    const Channel* levels = mask ? FindChannel(mask->channels[0].channel) : nullptr;
    if (!levels || levels->Depth() != 8 || levels->Height() != image->height ||
        levels->Width() != image->width)
        return false;
    const int32_t colors = GetModeChannelCount(image->mode);
    if (Channel* own = MaskChannelOf(image)) {
        if (!IsOpaque(*own)) return false;
        *own = *levels;
    } else {
        if (image->channelCount == kMostImageChannels) return false;
        AppendChannel(*image, AddChannel(std::make_unique<Channel>(*levels)), "Transparency");
        ImageChannel* const end = image->channels + image->channelCount;
        std::rotate(image->channels + colors, end - 1, end);
        image->flags |= kImageHasMask;
    }
    for (int32_t i = 0; i < colors && HasMatte(image->mode); ++i)
        Matte(*FindChannel(image->channels[i].channel), *MaskChannelOf(image));
    return true;
}

bool HasMatte(ImageMode mode) {
    return mode != kBitmapMode && mode != kIndexedMode;
}

void BuildImageDocSuite() {
    auto& suite = HostSuite<ImageDocSuite>("ImageDoc Suite", 1);
    hostGlobals->hostServices->imageDocs = &suite;
    suite.NewImageDoc = NewImageDoc;
    suite.DisposeImageDoc = DisposeImageDoc;
    suite.DuplicateImageDoc = DuplicateImageDoc;
    suite.GetImageDocMode = GetImageDocMode;
    suite.GetImageDocHeight = GetImageDocHeight;
    suite.GetImageDocWidth = GetImageDocWidth;
    suite.GetImageDocHResolution = GetImageDocHResolution;
    suite.GetImageDocVResolution = GetImageDocVResolution;
    suite.SetImageDocHResolution = SetImageDocHResolution;
    suite.SetImageDocVResolution = SetImageDocVResolution;
    suite.SetImageDocDisplayResolution = SetImageDocDisplayResolution;
    suite.GetImageDocPalette = GetImageDocPalette;
    suite.GetImageDocName = GetImageDocName;
    suite.SetImageDocName = SetImageDocName;
    suite.GetImageDocChannelCount = GetImageDocChannelCount;
    suite.GetImageDocChannel = GetImageDocChannel;
    suite.GetImageDocChannelName = GetImageDocChannelName;
    suite.GetImageDocChannelDisplay = GetImageDocChannelDisplay;
    suite.GetImageDocPixelColor = GetImageDocPixelColor;
}

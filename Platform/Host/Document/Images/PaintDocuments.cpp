#include "Platform/Host/Document/Images/PaintDocuments.h"

#include "Platform/Host/Document/Images/ColorRows.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <array>
#include <random>

namespace {
struct PaintDocuments {
    RefTable<DocumentKind, PaintDocument> all;
    DocumentRef edited;
    PaintColors colors;
};

// Raster documents are told from the others by their references, which still fit 16 bits.
constexpr int32_t kFirstPaintDocument = 0x4000;

DocumentRef InTable(DocumentRef document) {
    return {document.value > kFirstPaintDocument ? document.value - kFirstPaintDocument : 0};
}

// Thresholds 0 to 254, each as often as the others, so that coverage 255 takes every pixel.
const uint8_t* DissolvePattern() {
    static const std::array<uint8_t, kTileSide* kTileSide> pattern = [] {
        std::array<uint8_t, kTileSide * kTileSide> thresholds;
        for (size_t i = 0; i < thresholds.size(); ++i) thresholds[i] = uint8_t(i % 255);
        std::mt19937 random(1);
        for (size_t i = thresholds.size() - 1; i > 0; --i)
            std::swap(thresholds[i], thresholds[random() % (i + 1)]);
        return thresholds;
    }();
    return pattern.data();
}

uint8_t GrayOf(const RGBColor& color) {
    return GrayFromRgb({uint8_t(color.red >> 8), uint8_t(color.green >> 8), uint8_t(color.blue >> 8)});
}

// The transparency and the selections that were kept are painted in gray.
void TakeColors(ImageDocInfo& info) {
    const PaintColors& colors = GetPaintColors();
    uint8_t foreground[4], background[4];
    ColorToChannelBytes(info.image, colors.foreground, foreground);
    ColorToChannelBytes(info.image, colors.background, background);
    for (int32_t i = 0; i < std::min<int32_t>(info.colorChannelCount, std::size(foreground)); ++i) {
        info.channels[i].paintValue = foreground[i];
        info.channels[i].backgroundValue = background[i];
    }
    for (int32_t i = info.colorChannelCount; i < info.image->channelCount; ++i) {
        info.channels[i].paintValue = GrayOf(colors.foreground);
        info.channels[i].backgroundValue = GrayOf(colors.background);
    }
}

void TakeImage(ImageDocInfo& info, ImageRef image) {
    info.image = image;
    info.mode = image->mode;
    info.colorChannelCount = int16_t(GetModeChannelCount(image->mode));
    std::ranges::fill(info.channels, ImageInfoChannel{});
    for (int32_t i = 0; i < image->channelCount; ++i) {
        const bool isColor = i < info.colorChannelCount;
        const bool isEdited = isColor || (i == info.colorChannelCount && (image->flags & kImageHasMask));
        info.channels[i].targeted = info.channels[i].visible = isEdited;
        info.channels[i].paintValue = 0;
        info.channels[i].backgroundValue = 255;
    }
    TakeColors(info);
}
} // namespace

DocumentRef OpenPaintDocument(ImageRef image, ObjectRef object) {
    // Rectangles of pixels have 16 bits in filters and tools.
    if (image->height > INT16_MAX || image->width > INT16_MAX) return {};
    auto opened = std::make_unique<PaintDocument>();
    opened->object = object;
    ImageDocInfo& info = opened->info;
    info = {};
    info.height = image->height;
    info.width = image->width;
    info.imageRect = {0, 0, int16_t(image->height), int16_t(image->width)};
    info.selectionKind = kSelectionNone;
    info.selectionBounds = info.imageRect;
    info.dissolvePattern = DissolvePattern();
    TakeImage(info, image);
    for (int i = 0; i < 9; i += 4) info.documentToView[i] = info.viewToDocument[i] = 1;
    return {State<PaintDocuments>().all.Add(std::move(opened)).value + kFirstPaintDocument};
}

void ClosePaintDocument(DocumentRef document) {
    PaintDocuments& documents = State<PaintDocuments>();
    PaintDocument* closed = FindPaintDocument(document);
    if (!closed) return;
    DisposeChannel(closed->info.selectionChannel);
    DisposeChannel(closed->info.fillChannel);
    DisposeChannel(closed->floatMask);
    for (const ImageInfoChannel& channel : closed->info.channels)
        for (const ChannelRef copy :
             {channel.workCopy, channel.floatChannel, channel.floatWorkCopy, channel.floatSecondCopy})
            DisposeChannel(copy);
    if (documents.edited == document) documents.edited = {};
    documents.all.Remove(InTable(document));
}

void ChangePaintedImage(PaintDocument& document, ImageRef image) {
    ImageDocInfo& info = document.info;
    if (image->mode != info.mode) return TakeImage(info, image);
    ImageInfoChannel *const transparency = info.channels + info.colorChannelCount, *const end = std::end(
                                                                                       info.channels);
    const bool had = MaskChannelOf(info.image), has = MaskChannelOf(image);
    if (has && !had) {
        std::copy_backward(transparency, end - 1, end);
        const bool allColors =
            std::all_of(info.channels, transparency, [](const auto& channel) { return channel.targeted; });
        *transparency = {allColors, 1, 0, 255, {}, {}, {}, {}};
    } else if (had && !has) {
        std::copy(transparency + 1, end, transparency);
        end[-1] = {};
    }
    info.image = image;
    TakeColors(info);
}

PaintDocument* FindPaintDocument(DocumentRef document) {
    return State<PaintDocuments>().all.Find(InTable(document));
}

PaintDocument* FindPaintDocumentOf(ObjectRef object) {
    auto& documents = State<PaintDocuments>().all;
    for (const DocumentRef document : documents.All())
        if (PaintDocument* found = documents.Find(document); found->object == object) return found;
    return nullptr;
}

void EditPaintDocument(DocumentRef document) {
    State<PaintDocuments>().edited = document;
}

void SetPaintColors(const PaintColors& colors) {
    PaintDocuments& documents = State<PaintDocuments>();
    documents.colors = colors;
    for (const DocumentRef document : documents.all.All()) TakeColors(documents.all.Find(document)->info);
}

const PaintColors& GetPaintColors() {
    return State<PaintDocuments>().colors;
}

void ColorToChannelBytes(ImageRef image, const RGBColor& color, uint8_t* values) {
    const Rgb rgb = {uint8_t(color.red >> 8), uint8_t(color.green >> 8), uint8_t(color.blue >> 8)};
    switch (image->mode) {
    case kRgbMode:
        values[0] = rgb.red, values[1] = rgb.green, values[2] = rgb.blue, values[3] = 0;
        break;
    case kCmykMode:
        CmykFromRgb(rgb, values);
        break;
    case kLabMode:
        LabFromRgb(rgb, values);
        values[3] = 0;
        break;
    case kIndexedMode: {
        const uint8_t* palette = GetImageDocPalette(image);
        int32_t nearest = 0, least = INT32_MAX;
        for (int32_t i = 0; palette && i < 256; ++i) {
            const int32_t red = palette[i] - rgb.red, green = palette[256 + i] - rgb.green,
                          blue = palette[512 + i] - rgb.blue;
            const int32_t distance = red * red + green * green + blue * blue;
            if (distance < least) nearest = i, least = distance;
        }
        std::fill_n(values, 4, uint8_t(nearest));
        break;
    }
    default:
        std::fill_n(values, 4, GrayFromRgb(rgb));
    }
}

DocumentRef GetPaintEditDocument() {
    return State<PaintDocuments>().edited;
}

ImageDocInfo* GetImageDocInfo(DocumentRef document) {
    PaintDocument* found = FindPaintDocument(document);
    return found ? &found->info : nullptr;
}

void BuildPaintDocuments(PaintProcs& procs) {
    procs.GetPaintEditDocument = GetPaintEditDocument;
    procs.GetImageDocInfo = GetImageDocInfo;
}

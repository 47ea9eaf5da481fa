#include "Platform/Host/Desk/Paint/PictureModes.h"

#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/WholePictures.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/LinkedPictures.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <numeric>
#include <unordered_map>

namespace {
// What follows the colours: the transparency, and selections that were kept.
void CopyOtherChannels(const ImageDoc& from, ImageDoc& to) {
    for (int32_t i = GetModeChannelCount(from.mode); i < from.channelCount; ++i) {
        if (to.channelCount == kMostImageChannels) return;
        ImageChannel& added = to.channels[to.channelCount++] = from.channels[i];
        added.channel = AddChannel(std::make_unique<Channel>(*FindChannel(from.channels[i].channel)));
        added.id = ++to.nextChannelId;
    }
    to.flags |= from.flags & kImageHasMask;
}

// A picture with so few colours that a palette holds them keeps them as they are.
void KeepFewColors(const RgbImage& pixels, ImageRef image) {
    constexpr size_t kMost = 256;
    std::unordered_map<int32_t, uint8_t> numbers;
    std::vector<uint8_t> indices;
    indices.reserve(pixels.pixels.size() / 3);
    for (size_t i = 0; i < pixels.pixels.size(); i += 3) {
        const uint8_t* const rgb = &pixels.pixels[i];
        const auto number =
            numbers.try_emplace(rgb[0] << 16 | rgb[1] << 8 | rgb[2], uint8_t(numbers.size())).first;
        if (numbers.size() > kMost) return;
        indices.push_back(number->second);
    }
    for (const int32_t color : {0, 0xFFFFFF}) // many paint with these
        if (numbers.size() < kMost) numbers.try_emplace(color, uint8_t(numbers.size()));
    // Each takes the nearest place that is left, so that the others go on covering all colours.
    uint8_t* const palette = GetImageDocPalette(image);
    std::vector<uint8_t> left(kMost), places(kMost);
    std::iota(left.begin(), left.end(), uint8_t(0));
    for (const auto& [color, number] : numbers) {
        const uint8_t rgb[] = {uint8_t(color >> 16), uint8_t(color >> 8), uint8_t(color)};
        const auto nearest = std::ranges::min_element(left, {}, [&](uint8_t place) {
            int distance = 0;
            for (size_t c = 0; c < 3; ++c) {
                const int off = palette[c * kMost + place] - rgb[c];
                distance += off * off;
            }
            return distance;
        });
        places[number] = *nearest;
        for (size_t c = 0; c < 3; ++c) palette[c * kMost + *nearest] = rgb[c];
        left.erase(nearest);
    }
    for (uint8_t& index : indices) index = places[index];
    Channel& channel = *FindChannel(image->channels[0].channel);
    channel.Write(channel.Bounds(), indices.data(), pixels.width, 1);
}

HeldImage Converted(ImageRef image, ImageMode mode) {
    ImageRef whole, made;
    if (DuplicateImageDoc(image, &whole) != kNoError) return {};
    const HeldImage copy(whole);
    copy->area = {};
    RgbImage pixels = ReadImage(copy);
    HasMatte(mode) ? pixels.LayOn(255) : pixels.opacity.clear();
    if (MakeImage(pixels, mode, 72, &made) != kNoError) return {};
    const HeldImage converted(made);
    if (mode == kIndexedMode) KeepFewColors(pixels, converted);
    CopyOtherChannels(*copy, *converted);
    converted->area = image->area;
    converted->hResolution = image->hResolution;
    converted->vResolution = image->vResolution;
    converted->displayResolution = image->displayResolution;
    char name[256];
    if (GetImageDocName(image, name)) SetImageDocName(converted, name);
    return converted;
}
} // namespace

Status ChangePictureMode(ObjectRef picture, ImageMode mode) {
    const bool isPainted = FindPaintDocumentOf(picture);
    const DocumentRef document = isPainted ? GetPaintEditDocument() : OpenPicture(picture);
    if (!document) return kBadParameter;
    Status status = BeginUndoableChange();
    if (status == kNoError) {
        SetUndoTexts("Undo Change Mode", "Redo Change Mode");
        PutDownFloat(document);
        const PaintContents& contents = *PaintContentsOf(picture);
        const bool isLinked = IsLinked(contents);
        PictureState other{Converted(isLinked ? contents.Painted() : contents.image, mode),
                           isLinked ? contents.PaintedMask() : contents.mask,
                           {},
                           {}};
        if (isPainted && other.image) MakeWhole(other);
        if (other.image)
            ChangePicture(picture, std::move(other));
        else
            status = kOutOfMemory;
        status = EndUndoableChange(status);
    }
    if (!isPainted) ClosePicture(document);
    return status;
}

// All of them work on RGB pictures.
ImageMode ModeFor(const PropertyList& plugin, ImageMode mode) {
    if (plugin.Supports(mode)) return mode;
    return mode == kBitmapMode && plugin.Supports(kGrayMode) ? kGrayMode : kRgbMode;
}

std::string ModeCommand(const PropertyList& plugin, ImageMode mode) {
    return ModeFor(plugin, mode) == kGrayMode ? "Image > Mode > Gray" : "Image > Mode > RGB";
}

#include "TOOLPROJ/pixelfx/Select/ColorRangeRun.h"

#include "Core/API/PixelOps.h"
#include "TOOLPROJ/kits/raster/Matte.h"
#include "TOOLPROJ/pixelfx/Frame/ImageQueries.h"

#include <algorithm>
#include <cstring>

ColorRangeState::ColorRangeState(DocumentRef document, const SelectionChange& change)
    : document(document), session(*change.session), imageMode(host->GetImageDocInfo(document)->mode),
      info(*host->GetImageDocInfo(document)), mask(change.mask),
      workRect(info.selectionKind == kSelectionNone ? info.imageRect : info.selectionBounds) {
    const ImageDoc& image = *info.image;
    if (imageMode == kIndexedMode)
        palette = hostGlobals->hostServices->imageDocs->GetImageDocPalette(info.image);
    const auto isTargeted = [](const ImageInfoChannel& channel) { return channel.targeted != 0; };
    const int32_t colors = host->GetModeChannelCount(imageMode);
    if (std::all_of(info.channels, info.channels + colors, isTargeted)) {
        for (int32_t i = 0; i < colors; ++i) channels.push_back(image.channels[i].channel);
        if (HasHues())
            imageMode = kRgbMode;
        else
            transparency = GetImageMaskChannel(document);
        return;
    }
    const ImageInfoChannel *first = info.channels, *end = first + image.channelCount;
    const ImageInfoChannel* edited = std::find_if(first, end, isTargeted);
    channels.push_back(image.channels[edited == end ? 0 : edited - first].channel);
    if (edited - first < colors) transparency = GetImageMaskChannel(document);
    imageMode = kGrayMode;
}

bool ColorRangeState::HasHues() const {
    return channels.size() > 1 && (info.mode == kHslMode || info.mode == kHsbMode);
}

bool ColorRangeState::IsConvertedToLab() const {
    return imageMode == kRgbMode || imageMode == kCmykMode;
}

static void ConvertToLab(ImageMode mode, int32_t rows, int32_t columns, const uint8_t* pixels, uint8_t* lab) {
    const ImageModeSuite& modes = *hostGlobals->hostServices->imageModes;
    const int32_t pixelBytes = host->GetModeChannelCount(mode);
    (mode == kRgbMode ? modes.ConvertRgbToLabRows : modes.ConvertCmykToLabRows)(
        rows, columns, pixels, columns * pixelBytes, pixelBytes, 1, lab, columns * 3, 3, 1);
}

// Interleaved; hues are turned into the colours that they stand for.
Status ColorRangeState::ReadPixels(const PixelRect& rect, std::vector<uint8_t>& pixels) const {
    const int32_t rows = rect.bottom - rect.top, columns = rect.right - rect.left;
    const int32_t count = int32_t(channels.size()), rowBytes = columns * count;
    pixels.resize(size_t(rows) * size_t(rowBytes));
    for (int32_t i = 0; i < count; ++i)
        if (const Status status = hostGlobals->hostServices->channels->ReadChannelRect(
                channels[size_t(i)], &rect, &pixels[size_t(i)], rowBytes, count))
            return status;
    if (!HasHues()) return kNoError;
    const PixelRect all{0, 0, rows, columns};
    const PSPixelMap hues{1, all, info.mode, rowBytes, count, 1, pixels.data()};
    const PSPixelMap colors{1, all, kRgbMode, rowBytes, count, 1, pixels.data()};
    return host->ConvertPixelMap(&hues, &colors, nullptr);
}

// What isn't seen at all is white.
void ColorRangeState::TakeOffWhite(std::vector<uint8_t>& pixels,
                                   const std::vector<uint8_t>& opacities) const {
    if (imageMode == kIndexedMode) return; // on a number nothing can lie
    const size_t count = channels.size();
    UnmatteRows(1, int32_t(opacities.size()), int32_t(count), pixels.data(), 0, opacities.data(), 0,
                pixels.data(), 0);
    const uint8_t lastPlanes = imageMode == kLabMode ? 128 : 255;
    for (size_t i = 0; i < opacities.size(); ++i) {
        if (opacities[i] != 0) continue;
        pixels[i * count] = 255;
        std::fill_n(&pixels[i * count + 1], count - 1, lastPlanes);
    }
}

// The mean of two hues, or of two numbers in a palette, can be any other colour.
bool ColorRangeState::HasMeans() const {
    return !HasHues() && imageMode != kIndexedMode;
}

Status ColorRangeState::ReadSinglePixels(const PixelRect& rect, int32_t factor) {
    std::vector<uint8_t> line;
    uint8_t* pixel = proxy.pixels.data();
    for (int32_t row = rect.top * factor; row < rect.bottom * factor; row += factor) {
        const int32_t left = rect.left * factor, right = std::min(rect.right * factor, info.width);
        if (const Status status = ReadPixels({row, left, row + 1, right}, line)) return status;
        for (size_t i = 0; i < line.size(); i += size_t(factor) * channels.size(), pixel += channels.size())
            std::copy_n(&line[i], channels.size(), pixel);
    }
    return kNoError;
}

// The area in pixels of the small copy, each of which stands for `factor` pixels of the image both ways.
static PixelRect ComputeProxyRect(const ShortRect& area, int32_t* factor) {
    const int32_t height = area.bottom - area.top, width = area.right - area.left;
    *factor = std::max({1, (height + kMostProxyRows - 1) / kMostProxyRows,
                        (width + kMostProxyColumns - 1) / kMostProxyColumns});
    PixelRect rect{area.top / *factor, area.left / *factor, area.bottom / *factor, area.right / *factor};
    // Of a long narrow area something has to be left.
    rect.bottom = std::max(rect.bottom, rect.top + 1);
    rect.right = std::max(rect.right, rect.left + 1);
    return rect;
}

Status ColorRangeState::ReadRangeProxy() {
    int32_t factor;
    const PixelRect rect = ComputeProxyRect(workRect, &factor);
    proxy.rows = rect.bottom - rect.top;
    proxy.columns = rect.right - rect.left;

    const int32_t count = int32_t(channels.size());
    const size_t pixelCount = size_t(proxy.rows) * size_t(proxy.columns);
    proxy.pixels.resize(pixelCount * size_t(count));
    proxy.colors.resize(pixelCount * 3);
    proxy.members.resize(pixelCount);
    Status status = HasMeans() ? kNoError : ReadSinglePixels(rect, factor);
    for (int32_t i = 0; i < count && HasMeans() && !status; ++i)
        status = hostGlobals->hostServices->channels->ReadChannelRectScaled(
            channels[size_t(i)], &rect, &proxy.pixels[size_t(i)], proxy.columns * count, count,
            factor * kFixedOne);
    if (transparency && !status) {
        proxy.opacities.resize(pixelCount);
        status = hostGlobals->hostServices->channels->ReadChannelRectScaled(
            transparency, &rect, proxy.opacities.data(), proxy.columns, 1, factor * kFixedOne);
        TakeOffWhite(proxy.pixels, proxy.opacities);
    }
    if (status) return status;
    FindColors();
    return kNoError;
}

void ColorRangeState::FindColors() {
    if (IsConvertedToLab()) {
        ConvertToLab(imageMode, proxy.rows, proxy.columns, proxy.pixels.data(), proxy.colors.data());
    } else if (imageMode == kLabMode) {
        proxy.colors = proxy.pixels;
    } else {
        for (size_t i = 0; i < proxy.colors.size(); ++i) {
            uint8_t& color = proxy.colors[i] = proxy.pixels[i / 3];
            if (imageMode != kIndexedMode) continue;
            const bool isSeen = proxy.opacities.empty() || proxy.opacities[i / 3];
            color = isSeen ? palette[i % 3 * 256 + color] : uint8_t(255);
        }
    }
}

// What isn't seen has no colour.
void ColorRangeState::Match(const RangeRows& pixels, const std::vector<uint8_t>& opacities) const {
    MatchColorRange(range, imageMode, palette, pixels);
    for (size_t i = 0; i < opacities.size(); ++i) {
        const auto row = int32_t(i) / pixels.columns, column = int32_t(i) % pixels.columns;
        if (opacities[i] == 0) pixels.members[ptrdiff_t(row) * pixels.memberRowBytes + column] = 0;
    }
}

void ColorRangeState::ComputeRangePreview() {
    // Of grey images a tone is a range like any other, from which sampling goes on.
    const bool isGray = imageMode == kGrayMode || imageMode == kDuotoneMode;
    if (isGray && IsTone(range.mode)) range.box = BoxOfTone(range.mode);
    const bool inLab = range.mode == kSelectSampledColors && IsConvertedToLab();
    const std::vector<uint8_t>& source = inLab ? proxy.colors : proxy.pixels;
    const int32_t pixelBytes = inLab ? 3 : int32_t(channels.size());
    Match({proxy.rows, proxy.columns, source.data(), proxy.columns * pixelBytes, proxy.members.data(),
           proxy.columns},
          proxy.opacities);
}

Status ColorRangeState::RestartRangeTiles() {
    nextTile = 1;
    return hostGlobals->hostServices->channels->FillChannel(mask, 0);
}

int32_t ColorRangeState::CountLeft() const {
    return nextTile ? hostGlobals->hostServices->channels->CountChannelTiles(mask) - nextTile + 1 : 0;
}

Status ColorRangeState::ComputeRangeTile() {
    if (!nextTile) return kNoError;
    const ChannelSuite& suite = *hostGlobals->hostServices->channels;
    const int32_t tile = nextTile;
    PixelRect rect;
    suite.GetChannelTileOrigin(mask, tile, &rect);
    nextTile = tile < suite.CountChannelTiles(mask) ? tile + 1 : 0;
    if (rect.top >= workRect.bottom || rect.bottom <= workRect.top || rect.left >= workRect.right ||
        rect.right <= workRect.left)
        return kNoError;

    const int32_t rows = rect.bottom - rect.top, columns = rect.right - rect.left;
    const int32_t count = int32_t(channels.size());
    Status status = ReadPixels(rect, tilePixels);
    if (transparency && !status) {
        tileOpacities.resize(size_t(rows) * size_t(columns));
        status = suite.ReadChannelRect(transparency, &rect, tileOpacities.data(), columns, 1);
        TakeOffWhite(tilePixels, tileOpacities);
    }
    TileLock members;
    if (!status) status = suite.LockChannelTile(mask, tile, kTileReadWrite, &members);
    if (status) return status;
    const bool inLab = range.mode == kSelectSampledColors && IsConvertedToLab();
    if (inLab) ConvertToLab(imageMode, rows, columns, tilePixels.data(), tilePixels.data());
    Match({rows, columns, tilePixels.data(), columns * (inLab ? 3 : count), members.data, members.rowBytes},
          tileOpacities);

    if (info.selectionKind != kSelectionNone) {
        TileLock selected;
        status = suite.LockChannelTile(info.selectionChannel, tile, kTileRead, &selected);
        if (!status) {
            hostGlobals->hostServices->imageOps->CombineMaskRows(
                rows, columns, selected.data, selected.rowBytes, members.data, members.rowBytes, members.data,
                members.rowBytes);
            suite.UnlockChannelTile(info.selectionChannel, tile);
        }
    }
    suite.UnlockChannelTile(mask, tile);
    if (previewKind != kPreviewNone) {
        const ShortRect changed{int16_t(rect.top), int16_t(rect.left), int16_t(rect.bottom),
                                int16_t(rect.right)};
        session.InvalidatePaintRect(document, &changed);
    }
    return status;
}

// ---- The mask among the document's channels

// Only what is matched; other channels would lie over it.
bool ColorRangeState::IsShown(int32_t index) const {
    const ChannelRef channel = info.image->channels[index].channel;
    const bool isMatched = std::find(channels.begin(), channels.end(), channel) != channels.end();
    return isMatched && (listedBefore[index].visible || channels.size() == 1);
}

Status ColorRangeState::ListMask() {
    constexpr int32_t kName = 18121;
    ImageDoc& image = *info.image;
    if (image.channelCount >= kMostImageChannels) return kBadParameter;
    std::copy(std::begin(info.channels), std::end(info.channels), listedBefore);
    for (int32_t i = 0; i < image.channelCount; ++i) {
        info.channels[i].targeted = 0;
        info.channels[i].visible = IsShown(i);
    }

    ImageChannel& listed = image.channels[image.channelCount];
    listed = {};
    listed.channel = mask;
    listed.flags = 1;
    std::strncpy(listed.name, LoadResString(kName), sizeof listed.name - 1);
    info.channels[image.channelCount] = {};
    info.channels[image.channelCount].targeted = 1;
    ++image.channelCount;
    isListed = true;
    session.UpdateSessionChannels(document);
    return kNoError;
}

void ColorRangeState::UnlistMask() {
    if (!isListed) return;
    ImageDoc& image = *info.image;
    --image.channelCount;
    image.channels[image.channelCount] = {};
    std::copy(std::begin(listedBefore), std::end(listedBefore), info.channels);
    isListed = false;
    session.UpdateSessionChannels(document);
    if (previewKind != kPreviewNone) session.InvalidatePaintRect(document, &info.imageRect);
}

void ColorRangeState::ShowMask(RangePreviewKind kind) {
    static constexpr uint8_t kOverlays[][4] = {
        {}, {}, {0, 0, 0, 255}, {255, 255, 255, 255}, {255, 0, 0, 128}};
    previewKind = kind;
    const int32_t last = info.image->channelCount - 1;
    for (int32_t i = 0; i < last; ++i) info.channels[i].visible = kind != kPreviewGrayscale && IsShown(i);
    info.channels[last].visible = kind != kPreviewNone;
    if (kind >= kPreviewBlackMatte) {
        ImageChannel& listed = info.image->channels[last];
        const uint8_t(&overlay)[4] = kOverlays[kind];
        listed.red = overlay[0];
        listed.green = overlay[1];
        listed.blue = overlay[2];
        listed.opacity = overlay[3];
    }
    session.UpdateSessionChannels(document);
    session.InvalidatePaintRect(document, &info.imageRect);
}

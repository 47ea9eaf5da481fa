#include "Platform/Host/Document/Images/Filters/PixelExchange.h"

#include "Core/API/PixelOps.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {
PixelRect Wide(const ShortRect& rect) {
    return {rect.top, rect.left, rect.bottom, rect.right};
}

// Calls the procedure with the parts of a rectangle that lie in one row of tiles each, at once when it's
// large.
template <class Visit> void ForEachTileRow(const PixelRect& rect, const Visit& visit) {
    const int32_t first = rect.top >> 7, count = ((rect.bottom + kTileSide - 1) >> 7) - first;
    const auto part = [&](int32_t i) {
        const int32_t top = (first + i) * kTileSide;
        visit(Intersect(rect, {top, rect.left, top + kTileSide, rect.right}));
    };
    constexpr int64_t kWorthThreads = 4 * kTileSide * kTileSide;
    if (int64_t(rect.bottom - rect.top) * (rect.right - rect.left) >= kWorthThreads) {
        ParallelFor(count, part);
    } else {
        for (int32_t i = 0; i < count; ++i) part(i);
    }
}

// The transparency and the kept selections of a one-bit image have eight. Who works on its pixels gets bits
// of them too, and what that changes is all or nothing.
void ReadAsBits(const Channel& channel, const PixelRect& rect, uint8_t* to, int32_t rowBytes,
                int32_t firstBit) {
    if (channel.Depth() == 1) return channel.ReadBits(rect, to, rowBytes, firstBit);
    Channel bits(rect.bottom - rect.top, rect.right - rect.left, 1);
    std::vector<uint8_t> levels(size_t(bits.Height()) * size_t(bits.Width()));
    channel.Read(rect, levels.data(), bits.Width(), 1);
    bits.WriteBytes(bits.Bounds(), levels.data(), bits.Width());
    bits.ReadBits(bits.Bounds(), to, rowBytes, firstBit);
}

void WriteAsBits(Channel& channel, const PixelRect& rect, const uint8_t* from, int32_t rowBytes,
                 int32_t firstBit) {
    if (channel.Depth() == 1) return channel.WriteBits(rect, from, rowBytes, firstBit);
    Channel bits(rect.bottom - rect.top, rect.right - rect.left, 1);
    bits.WriteBits(bits.Bounds(), from, rowBytes, firstBit);
    std::vector<uint8_t> levels(size_t(bits.Height()) * size_t(bits.Width())), written(levels.size());
    channel.Read(rect, levels.data(), bits.Width(), 1);
    bits.ReadBytes(bits.Bounds(), written.data(), bits.Width());
    for (size_t i = 0; i < levels.size(); ++i)
        if ((levels[i] < 128) != (written[i] < 128)) levels[i] = written[i];
    channel.Write(rect, levels.data(), bits.Width(), 1);
}

// Goes on with the pixels at the edges of what is filled, up to the edges of the rectangle.
void ReplicateEdges(const PixelRect& rect, const PixelRect& filled, uint8_t* data, int32_t rowBytes,
                    int32_t pixelBytes) {
    const int32_t columns = rect.right - rect.left, left = filled.left - rect.left,
                  right = filled.right - rect.left;
    for (int32_t y = filled.top; y < filled.bottom; ++y) {
        uint8_t* row = data + ptrdiff_t(y - rect.top) * rowBytes;
        for (int32_t x = left; x-- > 0;)
            std::memcpy(row + x * pixelBytes, row + left * pixelBytes, size_t(pixelBytes));
        for (int32_t x = right; x < columns; ++x)
            std::memcpy(row + x * pixelBytes, row + (right - 1) * pixelBytes, size_t(pixelBytes));
    }
    const auto copyRow = [&](int32_t from, int32_t to) {
        std::memcpy(data + ptrdiff_t(to - rect.top) * rowBytes, data + ptrdiff_t(from - rect.top) * rowBytes,
                    size_t(rowBytes));
    };
    for (int32_t y = rect.top; y < filled.top; ++y) copyRow(filled.top, y);
    for (int32_t y = filled.bottom; y < rect.bottom; ++y) copyRow(filled.bottom - 1, y);
}
} // namespace

uint8_t* PixelBuffer::Take(size_t size) {
    if (size > capacity) {
        data.reset();
        capacity = 0;
        data = std::make_unique_for_overwrite<uint8_t[]>(size);
        capacity = size;
    }
    return data.get();
}

bool PixelExchange::Portion::IsOf(const PixelRect& other, int32_t low, int32_t high) const {
    return data && rect.top == other.top && rect.left == other.left && rect.bottom == other.bottom &&
           rect.right == other.right && lowPlane == low && highPlane == high;
}

Channel* PixelExchange::DocumentChannel(int16_t index) const {
    const ImageDocInfo& info = document.info;
    const bool isFloating = info.selectionKind == kSelectionFloating;
    return FindChannel(isFloating ? info.channels[index].floatChannel : info.image->channels[index].channel);
}

int16_t PixelExchange::FirstExtraChannel() const {
    const ImageDocInfo& info = document.info;
    return int16_t(info.colorChannelCount + (MaskChannelOf(info.image) ? 1 : 0));
}

PixelExchange::PixelExchange(PaintDocument& document)
    : document(document), depth(document.info.image->depth), colorPlanes(0), hasTransparency(false) {
    const ImageDocInfo& info = document.info;
    const bool isFloating = info.selectionKind == kSelectionFloating;
    const auto add = [&](int16_t index) {
        Channel* channel = DocumentChannel(index);
        if (channel) planes.push_back({index, bool(info.channels[index].targeted), channel, *channel});
    };
    const auto addEdited = [&](int16_t first) {
        for (int16_t i = first; i < info.image->channelCount; ++i)
            if (info.channels[i].targeted) add(i);
    };
    const auto isTargeted = [](const ImageInfoChannel& channel) { return channel.targeted != 0; };
    const ImageInfoChannel* colors = info.channels;
    const ImageInfoChannel* extras = colors + info.colorChannelCount;
    if (std::any_of(colors, extras, isTargeted)) {
        for (int16_t i = 0; i < info.colorChannelCount; ++i) add(i);
        addEdited(FirstExtraChannel());
        colorPlanes = int32_t(planes.size());
        if (!isFloating && MaskChannelOf(info.image)) {
            add(info.colorChannelCount);
            // With a colour switched off it can be read, but stays as it is, since the others depend on it.
            hasTransparency = planes.back().isTargeted = std::all_of(colors, extras + 1, isTargeted);
        }
    } else {
        addEdited(info.colorChannelCount);
        colorPlanes = int32_t(planes.size());
    }
}

void PixelExchange::Describe(FilterRecord& record) const {
    const ImageDocInfo& info = document.info;
    record.imageMode = info.mode;
    record.imageSize = record.wholeSize = {int16_t(info.height), int16_t(info.width)};
    record.planes = int16_t(colorPlanes);
    record.isFloating = info.selectionKind == kSelectionFloating;
    record.filterRect = info.selectionKind == kSelectionMask ? info.selectionBounds : info.imageRect;
    if (record.isFloating) {
        record.imageSize = {int16_t(info.floatHeight), int16_t(info.floatWidth)};
        record.filterRect = {0, 0, record.imageSize.v, record.imageSize.h};
        record.floatCoord = info.floatPosition;
    }
    record.haveMask = record.autoMask = info.selectionKind == kSelectionMask;

    const bool isMatted = !record.isFloating && colorPlanes > 0 && planes[0].index < info.colorChannelCount &&
                          HasMatte(info.mode) && MaskChannelOf(info.image);
    record.inLayerPlanes = record.outLayerPlanes = int16_t(colorPlanes);
    record.inTransparencyMask = isMatted;
    record.outTransparencyMask = hasTransparency;

    const PaintColors& colors = GetPaintColors();
    record.background = colors.background;
    record.foreground = colors.foreground;
    for (size_t i = 0; i < 4; ++i) {
        const ImageInfoChannel& channel = info.channels[i < planes.size() ? size_t(planes[i].index) : i];
        record.backColor[i] = channel.backgroundValue;
        record.foreColor[i] = channel.paintValue;
    }
    int16_t* ids = record.hostProc->planeChannelIds;
    for (size_t i = 0; i < planes.size() && i < std::size(record.hostProc->planeChannelIds); ++i)
        ids[i] = planes[i].index;
}

PixelExchange::Portion PixelExchange::Deliver(const ShortRect& asked, int32_t lowPlane, int32_t highPlane,
                                              Source source, int32_t padding, PixelBuffer& buffer) const {
    Portion portion;
    portion.rect = Wide(asked);
    portion.lowPlane = lowPlane;
    portion.highPlane = highPlane;
    portion.padding = padding;
    if (IsEmpty(portion.rect) || lowPlane < 0 || highPlane < lowPlane || planes.empty()) return portion;
    const PixelRect& rect = portion.rect;
    const int32_t count = highPlane - lowPlane + 1, rows = rect.bottom - rect.top,
                  columns = rect.right - rect.left;
    const PixelRect image = planes[0].before->Bounds();
    portion.rowBytes = depth == 1 ? ((rect.left & 7) + columns + 7) / 8 : columns * count;
    const size_t size = size_t(rows) * size_t(portion.rowBytes);
    portion.data = buffer.Take(size);

    const auto channel = [&](int32_t plane) -> const Channel* {
        if (plane >= CountPlanes()) return nullptr;
        return source == Source::kBefore ? planes[size_t(plane)].before : &planes[size_t(plane)].present;
    };
    const PixelRect inside = Intersect(rect, image);
    const bool isWhole = inside.top == rect.top && inside.left == rect.left && inside.bottom == rect.bottom &&
                         inside.right == rect.right;
    // A plane beyond the last one, which some filters ask for, is all 0.
    if (depth == 1 || highPlane >= CountPlanes() || (!isWhole && padding != kEdgeReplication))
        std::memset(portion.data, highPlane < CountPlanes() && padding > 0 ? padding : 0, size);

    // To go on with the edges there has to be something of the image, also for a rectangle far outside.
    PixelRect read = inside, filled = inside;
    if (padding == kEdgeReplication && !isWhole && !IsEmpty(image)) {
        const auto nearest = [](int32_t from, int32_t to, int32_t end, int32_t& readFrom, int32_t& readTo,
                                int32_t& filledFrom, int32_t& filledTo) {
            readFrom = std::clamp(from, 0, end - 1);
            readTo = std::clamp(to, readFrom + 1, end);
            filledFrom = std::clamp(readFrom, from, to - 1);
            filledTo = filledFrom + readTo - readFrom;
        };
        nearest(rect.top, rect.bottom, image.bottom, read.top, read.bottom, filled.top, filled.bottom);
        nearest(rect.left, rect.right, image.right, read.left, read.right, filled.left, filled.right);
    }
    if (IsEmpty(read)) return portion;
    ForEachTileRow(read, [&](const PixelRect& part) {
        const ptrdiff_t row = part.top - read.top + filled.top - rect.top, column = filled.left - rect.left;
        uint8_t* to = portion.data + row * portion.rowBytes;
        for (int32_t plane = lowPlane; plane <= highPlane; ++plane) {
            const Channel* from = channel(plane);
            if (!from) continue;
            if (depth == 1) {
                ReadAsBits(*from, part, to, portion.rowBytes, int32_t((rect.left & 7) + column));
            } else {
                from->Read(part, to + column * count + plane - lowPlane, portion.rowBytes, count);
            }
        }
    });
    if (depth == 8 && padding == kEdgeReplication && !isWhole)
        ReplicateEdges(rect, filled, portion.data, portion.rowBytes, count);
    return portion;
}

Status PixelExchange::Advance(FilterRecord& record) {
    // A plug-in that asks again for the same output goes on with what it has there.
    if (!output.IsOf(Wide(record.outRect), record.outLoPlane, record.outHiPlane)) {
        StoreOutput();
        output =
            Deliver(record.outRect, record.outLoPlane, record.outHiPlane, Source::kPresent, 0, outBuffer);
    }
    record.outData = output.data;
    record.outRowBytes = output.rowBytes;
    record.outColumnBytes = record.outHiPlane - record.outLoPlane + 1;

    // The input of a whole run doesn't change. Some filters need all of the image for each rectangle.
    if (!input.IsOf(Wide(record.inRect), record.inLoPlane, record.inHiPlane) ||
        input.padding != record.inputPadding)
        input = Deliver(record.inRect, record.inLoPlane, record.inHiPlane, Source::kBefore,
                        record.inputPadding, inBuffer);
    record.inData = input.data;
    record.inRowBytes = input.rowBytes;

    record.maskData = nullptr;
    const Channel* selection = FindChannel(document.info.selectionChannel);
    const PixelRect mask = Wide(record.maskRect);
    if (record.haveMask && selection && !IsEmpty(mask)) {
        record.maskRowBytes = mask.right - mask.left;
        uint8_t* data = maskBuffer.Take(size_t(mask.bottom - mask.top) * size_t(record.maskRowBytes));
        selection->Read(mask, data, record.maskRowBytes, 1);
        record.maskData = data;
    }

    FilterHostExtension& extension = *record.hostProc;
    const PixelRect paint = Wide(extension.paintRect);
    if (!extension.usesCoverage) return kNoError;
    if (!coverage) coverage = std::make_unique<Channel>(record.imageSize.v, record.imageSize.h, 8);
    if (!painted.IsOf(paint, 0, 0)) {
        if (painted.data) coverage->Write(painted.rect, painted.data, painted.rowBytes, 1);
        painted = {paint};
        if (!IsEmpty(paint)) {
            painted.rowBytes = paint.right - paint.left;
            painted.data = coverageBuffer.Take(size_t(paint.bottom - paint.top) * size_t(painted.rowBytes));
            coverage->Read(paint, painted.data, painted.rowBytes, 1);
        }
    }
    extension.paintData = painted.data;
    extension.paintRowBytes = painted.rowBytes;
    return kNoError;
}

void PixelExchange::StoreOutput() {
    if (output.data) {
        const int32_t count = output.highPlane - output.lowPlane + 1;
        ForEachTileRow(output.rect, [&](const PixelRect& part) {
            uint8_t* from = output.data + ptrdiff_t(part.top - output.rect.top) * output.rowBytes;
            for (int32_t plane = output.lowPlane; plane <= output.highPlane && plane < CountPlanes();
                 ++plane) {
                Channel& to = planes[size_t(plane)].present;
                if (depth == 1) {
                    WriteAsBits(to, part, from, output.rowBytes, part.left & 7);
                } else {
                    to.Write(part, from + plane - output.lowPlane, output.rowBytes, count);
                }
            }
        });
    }
    output = {};
}

void PixelExchange::Restart() {
    output = {};
    for (Plane& plane : planes) plane.present = *plane.before;
}

void PixelExchange::KeepTile(Plane& plane, int32_t tile, const Channel* selection, const Channel* opacity) {
    Channel& present = plane.present;
    if (present.SharesTile(*plane.before, tile)) return;
    const PixelRect rect = present.TileRect(tile);
    const int32_t rows = rect.bottom - rect.top, columns = rect.right - rect.left;
    uint8_t pixels[kTileSide * kTileSide], other[kTileSide * kTileSide], weights[kTileSide * kTileSide];
    const HostImageOps& ops = *hostGlobals->hostServices->imageOps;

    const int32_t selected = selection ? selection->TileValue(tile) : 255;
    if (selected == 0 || selected == kTileUnset) {
        present.ShareTile(*plane.before, tile, tile);
        return;
    }
    if (selected != 255) {
        selection->Read(rect, weights, columns, 1);
        // Black and white, and numbers of colours in a table, can't be mixed.
        const bool isOfTable =
            document.info.mode == kIndexedMode && planes[0].index == 0 && plane.index < FirstExtraChannel();
        if (depth == 1 || isOfTable)
            for (int32_t i = 0; i < rows * columns; ++i) weights[i] = weights[i] < 128 ? 0 : 255;
        present.ReadBytes(rect, pixels, columns);
        plane.before->ReadBytes(rect, other, columns);
        ops.BlendRowsNormal(rows, columns, other, columns, weights, columns, pixels, columns, pixels,
                            columns);
        present.WriteBytes(rect, pixels, columns);
    }
    if (opacity && opacity->TileValue(tile) != 255) {
        // Colours laid over white can't be darker than their transparency lets them.
        present.Read(rect, pixels, columns, 1);
        opacity->Read(rect, weights, columns, 1);
        ops.InvertRows(rows, columns, weights, columns);
        for (int32_t i = 0; i < rows * columns; ++i) pixels[i] = std::max(pixels[i], weights[i]);
        present.Write(rect, pixels, columns, 1);
    }
}

// Colours that lie over white by one opacity, laid there by another. Where nothing is seen any more they
// stay, so that they can come back.
static void LayAnew(Channel& colors, const Channel& before, const Channel& now, int32_t tile) {
    if (now.SharesTile(before, tile)) return;
    const PixelRect rect = colors.TileRect(tile);
    const int32_t rows = rect.bottom - rect.top, columns = rect.right - rect.left;
    uint8_t pixels[kTileSide * kTileSide], laid[kTileSide * kTileSide], old[kTileSide * kTileSide],
        opacity[kTileSide * kTileSide];
    colors.Read(rect, pixels, columns, 1);
    before.Read(rect, old, columns, 1);
    now.Read(rect, opacity, columns, 1);
    hostGlobals->hostServices->imageOps->UnmatteRows(rows, columns, pixels, columns, old, columns, laid,
                                                     columns);
    for (int32_t i = 0; i < rows * columns; ++i)
        if (!old[i]) laid[i] = pixels[i];
    LayOverWhite(laid, opacity, size_t(rows) * size_t(columns));
    for (int32_t i = 0; i < rows * columns; ++i)
        if (opacity[i] && opacity[i] != old[i]) pixels[i] = laid[i];
    colors.Write(rect, pixels, columns, 1);
}

void LayColorsAnew(ImageRef image, const Channel& opacityBefore) {
    const Channel& opacity = *MaskChannelOf(image);
    for (int32_t i = 0; i < GetModeChannelCount(image->mode); ++i) {
        Channel& colors = *FindChannel(image->channels[i].channel);
        ParallelFor(colors.CountTiles(),
                    [&](int32_t tile) { LayAnew(colors, opacityBefore, opacity, tile + 1); });
    }
}

void PixelExchange::KeepColors(ReplacedPixels& replaced) {
    const ImageDocInfo& info = document.info;
    const auto transparency = std::ranges::find(replaced, info.colorChannelCount, &ReplacedChannel::index);
    if (!MaskChannelOf(info.image) || transparency == replaced.end()) return;
    const Channel before = transparency->pixels;
    for (int16_t i = 0; i < info.colorChannelCount; ++i) replaced.push_back({i, *DocumentChannel(i)});
    LayColorsAnew(info.image, before);
}

ReplacedPixels PixelExchange::Keep(bool onlySelected) {
    ReplacedPixels replaced;
    StoreOutput();
    const ImageDocInfo& info = document.info;
    const Channel* selection =
        onlySelected && info.selectionKind == kSelectionMask ? FindChannel(info.selectionChannel) : nullptr;
    const bool isMatted = info.selectionKind != kSelectionFloating && HasMatte(info.mode);
    const Channel* opacity = isMatted ? MaskChannelOf(info.image) : nullptr;
    // The transparency comes first, since the colours are measured by the new one.
    for (size_t i = planes.size(); i-- > 0;) {
        Plane& plane = planes[i];
        if (!plane.isTargeted) continue;
        const bool isColor = plane.index < info.colorChannelCount;
        ParallelFor(plane.present.CountTiles(),
                    [&](int32_t tile) { KeepTile(plane, tile + 1, selection, isColor ? opacity : nullptr); });
        replaced.push_back({plane.index, std::move(*plane.before)});
        *plane.before = plane.present;
    }
    if (isMatted && !planes.empty() && planes[0].index >= info.colorChannelCount) KeepColors(replaced);
    input = {};
    return replaced;
}

ReplacedPixels PixelExchange::Preview(bool onlySelected) {
    StoreOutput();
    const std::vector<Plane> now = planes;
    const Portion delivered = input;
    ReplacedPixels pixels = Keep(onlySelected);
    Exchange(pixels);
    planes = now;
    input = delivered;
    return pixels;
}

void PixelExchange::Exchange(ReplacedPixels& pixels) {
    for (ReplacedChannel& other : pixels) std::swap(*DocumentChannel(other.index), other.pixels);
}

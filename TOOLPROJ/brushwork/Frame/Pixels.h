// Rectangles of pixels, in buffers and in the host's channels.
#pragma once

#include "Core/API/Channels.h"
#include "Core/API/PaintSession.h"
#include "Core/API/PixelOps.h"
#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <array>
#include <utility>

constexpr uint8_t kFull = 255; // coverage, opacity or selection
using TileBuffer = std::array<uint8_t, size_t(kTileSide) * kTileSide>;

// A buffer is its first sample and the bytes from row to row.
struct Rows {
    const uint8_t* data = nullptr;
    int32_t rowBytes = 0;
    Rows At(int32_t row, int32_t column) const {
        return {data + ptrdiff_t(row) * rowBytes + column, rowBytes};
    }
};
struct OutRows {
    uint8_t* data = nullptr;
    int32_t rowBytes = 0;
    OutRows At(int32_t row, int32_t column) const {
        return {data + ptrdiff_t(row) * rowBytes + column, rowBytes};
    }
    operator Rows() const { return {data, rowBytes}; }
};

// These take a ShortRect or a PixelRect.
int32_t Height(const auto& rect) {
    return rect.bottom - rect.top;
}
int32_t Width(const auto& rect) {
    return rect.right - rect.left;
}
bool IsEmpty(const auto& rect) {
    return Height(rect) <= 0 || Width(rect) <= 0;
}
int64_t Area(const auto& rect) {
    return IsEmpty(rect) ? 0 : int64_t(Height(rect)) * Width(rect);
}
bool Contains(const auto& rect, int32_t row, int32_t column) {
    return row >= rect.top && row < rect.bottom && column >= rect.left && column < rect.right;
}
PixelRect Moved(const auto& rect, int32_t down, int32_t right) {
    return {rect.top + down, rect.left + right, rect.bottom + down, rect.right + right};
}
PixelRect Grown(const auto& rect, int32_t margin) {
    return {rect.top - margin, rect.left - margin, rect.bottom + margin, rect.right + margin};
}
PixelRect Wide(const auto& rect) {
    return Moved(rect, 0, 0);
}
ShortRect Narrow(const auto& rect) {
    return {int16_t(rect.top), int16_t(rect.left), int16_t(rect.bottom), int16_t(rect.right)};
}
// All 0 when they don't meet.
PixelRect Intersection(const auto& a, const auto& b) {
    const PixelRect both{std::max<int32_t>(a.top, b.top), std::max<int32_t>(a.left, b.left),
                         std::min<int32_t>(a.bottom, b.bottom), std::min<int32_t>(a.right, b.right)};
    return IsEmpty(both) ? PixelRect{} : both;
}
template <class Rect> Rect Union(const Rect& a, const Rect& b) {
    if (IsEmpty(a) || IsEmpty(b)) return IsEmpty(a) ? b : a;
    return {std::min(a.top, b.top), std::min(a.left, b.left), std::max(a.bottom, b.bottom),
            std::max(a.right, b.right)};
}

inline const ChannelSuite& Channels() {
    return *hostGlobals->hostServices->channels;
}
inline const HostImageOps& ImageOps() {
    return *hostGlobals->hostServices->imageOps;
}

// Calls one of the host's operations that make a buffer of two others.
inline void Combine(CombineRowsProc* operation, const ShortRect& rect, Rows a, Rows b, OutRows result) {
    operation(Height(rect), Width(rect), a.data, a.rowBytes, b.data, b.rowBytes, result.data,
              result.rowBytes);
}

class OwnedChannel {
public:
    OwnedChannel() = default;
    OwnedChannel(OwnedChannel&& other) noexcept : channel(other.Release()) {}
    ~OwnedChannel() {
        if (channel) Channels().DisposeChannel(channel);
    }

    Status New(int32_t height, int32_t width, int32_t depth = 8) {
        return Channels().NewChannel(height, width, depth, &channel);
    }
    // The copy shares the tiles until one of the two changes them.
    Status NewCopyOf(ChannelRef source);

    operator ChannelRef() const { return channel; }
    ChannelRef Release() { return std::exchange(channel, {}); }

private:
    ChannelRef channel;
};

PixelRect BoundsOf(ChannelRef channel);

// A byte a pixel also of one-bit channels, whose black is 0 and white 255; those have no step but 1.
Status ReadPixels(ChannelRef channel, const PixelRect& rect, OutRows pixels, int32_t step = 1);
Status WritePixels(ChannelRef channel, const PixelRect& rect, Rows pixels, int32_t step = 1);

// The host's tiles of an image, numbered from 1 row by row.
int32_t CountImageTiles(int32_t height, int32_t width);
PixelRect GetImageTileRect(int32_t height, int32_t width, int32_t tile);

// The image's transparency, 0 when it has none. That of a bitmap image isn't painted.
ChannelRef GetPaintMaskChannel(DocumentRef document);
bool IsMaskChannelActive(DocumentRef document);

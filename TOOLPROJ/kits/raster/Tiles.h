// Matting by the tiles of a mask channel.
#pragma once

#include "Core/API/Channels.h"
#include "Core/API/Types.h"

#include <algorithm>

// Calls part(rect) for the parts of a rectangle that lie in one tile each, until one answers a failure.
template <class Part> Status ForEachTilePart(const ShortRect& rect, Part part) {
    const auto tileEnd = [](int32_t from, int32_t end) {
        return std::min((from & -kTileSide) + kTileSide, end);
    };
    for (int32_t top = rect.top; top < rect.bottom; top = tileEnd(top, rect.bottom)) {
        for (int32_t left = rect.left; left < rect.right; left = tileEnd(left, rect.right)) {
            const ShortRect piece{int16_t(top), int16_t(left), int16_t(tileEnd(top, rect.bottom)),
                                  int16_t(tileEnd(left, rect.right))};
            if (const Status status = part(piece)) return status;
        }
    }
    return kNoError;
}

// These work on a rectangle of the image that lies in one tile of the channel; source and destination are
// buffers that begin with its first pixel, with one to four interleaved planes, and may be the same. A
// failure is that of the channel; nothing has changed then. See MatteRows and CompositePlaneRows.
Status MatteTileRect(ChannelRef mask, const ShortRect* rect, int32_t planes, const uint8_t* source,
                     int32_t sourceRowBytes, uint8_t* destination, int32_t destinationRowBytes);
Status UnmatteTileRect(ChannelRef mask, const ShortRect* rect, int32_t planes, const uint8_t* source,
                       int32_t sourceRowBytes, uint8_t* destination, int32_t destinationRowBytes);
// The colour has a byte for each plane.
Status CompositeTileRectPlanes(ChannelRef mask, const ShortRect* rect, int32_t planes, const uint8_t* source,
                               int32_t sourceRowBytes, const uint8_t* coverage, int32_t coverageRowBytes,
                               uint8_t* destination, int32_t destinationRowBytes, const uint8_t* color);

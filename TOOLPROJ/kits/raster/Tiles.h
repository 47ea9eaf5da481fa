// Matting by the tiles of a mask channel.
#pragma once

#include "Core/API/Channels.h"
#include "Core/API/Types.h"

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

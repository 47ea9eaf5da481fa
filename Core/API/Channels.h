// Channels: planes of pixels that the host keeps in tiles of 128 x 128.
//
// Tiles are numbered from 1, row by row, and aligned to the image; those at the right and lower edge are cut
// off. Channels of one size have the same tiles. A tile without data reads as 0.
#pragma once

#include "Core/API/PixelMap.h"

constexpr int32_t kTileSide = 128;

// What GetChannelTileValue answers beside the value of a tile whose pixels are all the same.
constexpr int32_t kTileUnset = -1; // without data
constexpr int32_t kTileMixed = -2;

enum TileAccess : int32_t { kTileRead = 1, kTileWrite = 2, kTileReadWrite = 3 };

struct TileLock {
    uint8_t* data;    // the tile's first pixel
    int32_t rowBytes; // its width, in bytes of eight pixels for a one-bit channel
};

// "KTR Channel Suite", version 1.
struct ChannelSuite {
    // The depth is 1 or 8. DisposeChannel is for channels that no image holds.
    Status (*NewChannel)(int32_t height, int32_t width, int32_t depth, ChannelRef* channel);
    void (*DisposeChannel)(ChannelRef channel);

    int32_t (*GetChannelHeight)(ChannelRef channel);
    int32_t (*GetChannelWidth)(ChannelRef channel);
    int32_t (*GetChannelDepth)(ChannelRef channel);

    int32_t (*CountChannelTiles)(ChannelRef channel);
    // The tile that holds a pixel.
    int32_t (*FindChannelTile)(ChannelRef channel, int32_t row, int32_t column);
    // The pixels that a tile holds, from its top left one.
    void (*GetChannelTileOrigin)(ChannelRef channel, int32_t tile, PixelRect* bounds);

    // 0 to 255, kTileUnset or kTileMixed.
    int32_t (*GetChannelTileValue)(ChannelRef channel, int32_t tile);
    // Makes all pixels of a tile the same; kTileUnset drops its data.
    Status (*SetChannelTileValue)(ChannelRef channel, int32_t tile, int32_t value);

    // Gives the memory of a tile until it is unlocked. A tile locked only to be read must not be written.
    // Locks of one tile may overlap.
    Status (*LockChannelTile)(ChannelRef channel, int32_t tile, TileAccess access, TileLock* lock);
    void (*UnlockChannelTile)(ChannelRef channel, int32_t tile);

    // Makes all pixels the same; kTileUnset drops all data.
    Status (*FillChannel)(ChannelRef channel, int32_t value);
    Status (*FillChannelRect)(ChannelRef channel, const PixelRect* rect, uint8_t value);
    // Copies an area to a place of the same size in a channel of the same depth, which may be the same one.
    Status (*CopyChannelArea)(ChannelRef source, const PixelRect* area, ChannelRef destination,
                              const PixelRect* place);
    // Exchanges the pixels of two channels of one size; the references stay.
    Status (*ExchangeChannelContents)(ChannelRef channel, ChannelRef other);

    // Moves a rectangle of an eight-bit channel to and from a buffer that begins with the rectangle's top
    // left pixel. Both steps are in bytes and may be negative; a pixel step of 3 fills one plane of
    // interleaved pixels. What lies outside the channel isn't touched.
    Status (*ReadChannelRect)(ChannelRef channel, const PixelRect* rect, void* buffer, int32_t rowBytes,
                              int32_t pixelStep);
    Status (*WriteChannelRect)(ChannelRef channel, const PixelRect* rect, const void* buffer,
                               int32_t rowBytes, int32_t pixelStep);
    // The same for one-bit channels, eight pixels a byte: the rectangle's left column is at bit (firstBit mod
    // 8), counted from the highest, of each row's first byte.
    Status (*ReadChannelBits)(ChannelRef channel, const PixelRect* rect, void* buffer, int32_t rowBytes,
                              int32_t firstBit);
    Status (*WriteChannelBits)(ChannelRef channel, const PixelRect* rect, const void* buffer,
                               int32_t rowBytes, int32_t firstBit);
    // Reads a picture of the channel that is smaller by a factor: the rectangle counts the smaller one's
    // pixels. It may reach outside, where the edge pixels go on.
    Status (*ReadChannelRectScaled)(ChannelRef channel, const PixelRect* rect, void* buffer, int32_t rowBytes,
                                    int32_t pixelStep, Fixed factor);
};

// A plane of pixels in tiles, as the host keeps it. Copies share the tiles until one of them changes.
#pragma once

#include "Core/API/Channels.h"

#include <memory>
#include <mutex>
#include <vector>

constexpr PixelRect Intersect(const PixelRect& a, const PixelRect& b) {
    return {a.top > b.top ? a.top : b.top, a.left > b.left ? a.left : b.left,
            a.bottom < b.bottom ? a.bottom : b.bottom, a.right < b.right ? a.right : b.right};
}
constexpr bool IsEmpty(const PixelRect& rect) {
    return rect.top >= rect.bottom || rect.left >= rect.right;
}

class Channel {
public:
    Channel(int32_t height, int32_t width, int32_t depth);
    Channel(const Channel& other);
    Channel& operator=(const Channel& other);

    int32_t Height() const { return height; }
    int32_t Width() const { return width; }
    int32_t Depth() const { return depth; }
    PixelRect Bounds() const { return {0, 0, height, width}; }

    int32_t CountTiles() const { return int32_t(tiles.size()); }
    int32_t TileAt(int32_t row, int32_t column) const {
        return row / kTileSide * across + column / kTileSide + 1;
    }
    PixelRect TileRect(int32_t tile) const;
    int32_t TileRowBytes(int32_t tile) const;
    size_t TileBytes(int32_t tile) const;

    // 0 to 255, kTileUnset or kTileMixed.
    int32_t TileValue(int32_t tile) const { return tiles[size_t(tile - 1)].value; }
    void SetTileValue(int32_t tile, int32_t value);
    void Fill(int32_t value);
    void FillRect(const PixelRect& rect, uint8_t value);
    // Takes the pixels of a tile of the same size. Who holds one of the two locked doesn't notice.
    void ShareTile(const Channel& source, int32_t sourceTile, int32_t tile);
    // Copies an area of another channel of the same depth that lies so many pixels above and left of `place`.
    void CopyArea(const Channel& source, const PixelRect& place, int32_t down, int32_t right);
    // Whether a tile has certainly not changed since it was shared.
    bool SharesTile(const Channel& other, int32_t tile) const;

    // Memory for pixels that the other one, a later or earlier state of the same, doesn't have. Without one,
    // for those that no channel has.
    size_t BytesApartFrom(const Channel* other) const;

    // The pixels of a tile until Unlock. Several threads may lock to read.
    const uint8_t* LockToRead(int32_t tile);
    uint8_t* LockToWrite(int32_t tile);
    void Unlock(int32_t tile);

    // Eight-bit pixels to and from a buffer that begins with the rectangle's top left pixel. What lies
    // outside the channel is left alone. Threads may work on rectangles that have no tile in common.
    void Read(const PixelRect& rect, uint8_t* buffer, ptrdiff_t rowBytes, ptrdiff_t pixelStep) const;
    void Write(const PixelRect& rect, const uint8_t* buffer, ptrdiff_t rowBytes, ptrdiff_t pixelStep);
    // One-bit pixels; the rectangle's left column is bit firstBit of each row.
    void ReadBits(const PixelRect& rect, uint8_t* buffer, ptrdiff_t rowBytes, int32_t firstBit) const;
    void WriteBits(const PixelRect& rect, const uint8_t* buffer, ptrdiff_t rowBytes, int32_t firstBit);

    // Also of one-bit channels: 255 for white, which is a clear bit, and 0 for black.
    uint8_t PixelAt(int32_t row, int32_t column) const;
    void ReadBytes(const PixelRect& rect, uint8_t* buffer, ptrdiff_t rowBytes) const;
    void WriteBytes(const PixelRect& rect, const uint8_t* buffer, ptrdiff_t rowBytes); // below 128 is black

private:
    struct Tile {
        std::shared_ptr<uint8_t[]> pixels; // may be there for a tile of one value too
        int16_t value = kTileUnset;
    };

    uint8_t ByteOf(int32_t value) const; // what the bytes of a tile of one value are
    // The pixels of a tile, which becomes a mixed one and isn't shared any more. Without `keep` their
    // contents are undefined.
    uint8_t* OwnPixels(int32_t tile, bool keep);
    template <class Visit> void ForEachTile(const PixelRect& rect, Visit visit) const;
    void CopyTilesOf(const Channel& other);

    int32_t height, width, depth, across;
    std::vector<Tile> tiles;
    std::vector<int16_t> locks;
    std::mutex locking;
};

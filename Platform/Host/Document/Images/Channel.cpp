#include "Platform/Host/Document/Images/Channel.h"

#include "Platform/Host/Document/Images/Bits.h"
#include "Platform/Host/Document/Images/TileMemory.h"
#include "Platform/Windows/Kernel/WideLoops.h"

#include <algorithm>
#include <cstring>

static bool IsSame(const PixelRect& a, const PixelRect& b) {
    return a.top == b.top && a.left == b.left && a.bottom == b.bottom && a.right == b.right;
}

Channel::Channel(int32_t height, int32_t width, int32_t depth)
    : height(height), width(width), depth(depth), across((width + kTileSide - 1) / kTileSide),
      tiles(size_t((height + kTileSide - 1) / kTileSide) * size_t(across)), locks(tiles.size()) {}

Channel::Channel(const Channel& other)
    : height(other.height), width(other.width), depth(other.depth), across(other.across) {
    CopyTilesOf(other);
}

Channel& Channel::operator=(const Channel& other) {
    if (this == &other) return *this;
    height = other.height, width = other.width, depth = other.depth, across = other.across;
    CopyTilesOf(other);
    return *this;
}

void Channel::CopyTilesOf(const Channel& other) {
    tiles = other.tiles;
    locks.assign(tiles.size(), 0);
    for (int32_t tile = 1; tile <= CountTiles(); ++tile) {
        if (other.locks[size_t(tile - 1)] == 0) continue;
        tiles[size_t(tile - 1)] = {};
        ShareTile(other, tile, tile);
    }
}

PixelRect Channel::TileRect(int32_t tile) const {
    const int32_t top = (tile - 1) / across * kTileSide, left = (tile - 1) % across * kTileSide;
    return Intersect({top, left, top + kTileSide, left + kTileSide}, Bounds());
}

int32_t Channel::TileRowBytes(int32_t tile) const {
    const PixelRect rect = TileRect(tile);
    const int32_t columns = rect.right - rect.left;
    return depth == 1 ? (columns + 7) / 8 : columns;
}

size_t Channel::TileBytes(int32_t tile) const {
    const PixelRect rect = TileRect(tile);
    return size_t(TileRowBytes(tile)) * size_t(rect.bottom - rect.top);
}

uint8_t Channel::ByteOf(int32_t value) const {
    if (value < 0) return 0;
    if (depth == 1) return value >= 128 ? 0 : 0xFF;
    return uint8_t(value);
}

uint8_t* Channel::OwnPixels(int32_t tile, bool keep) {
    Tile& owned = tiles[size_t(tile - 1)];
    const std::shared_ptr<uint8_t[]> before = owned.pixels;
    if (!before || before.use_count() > 2) {
        const size_t size = TileBytes(tile);
        owned.pixels = NewTilePixels(size);
        if (keep && before) {
            std::memcpy(owned.pixels.get(), before.get(), size);
        } else if (keep) {
            std::memset(owned.pixels.get(), ByteOf(owned.value), size);
        }
    }
    owned.value = kTileMixed;
    return owned.pixels.get();
}

void Channel::SetTileValue(int32_t tile, int32_t value) {
    if (locks[size_t(tile - 1)] > 0) { // who holds it may go on writing
        std::memset(OwnPixels(tile, false), ByteOf(value), TileBytes(tile));
    } else {
        tiles[size_t(tile - 1)] = {nullptr, int16_t(std::clamp(value, kTileUnset, 255))};
    }
}

void Channel::ShareTile(const Channel& source, int32_t sourceTile, int32_t tile) {
    const Tile& from = source.tiles[size_t(sourceTile - 1)];
    Tile& to = tiles[size_t(tile - 1)];
    if (&from == &to) return;
    if (locks[size_t(tile - 1)] == 0 && source.locks[size_t(sourceTile - 1)] == 0) {
        to = from;
    } else if (from.value != kTileMixed) {
        SetTileValue(tile, from.value);
    } else if (to.pixels != from.pixels) {
        std::memcpy(OwnPixels(tile, false), from.pixels.get(), TileBytes(tile));
    }
}

void Channel::Fill(int32_t value) {
    for (int32_t tile = 1; tile <= CountTiles(); ++tile) SetTileValue(tile, value);
}

bool Channel::SharesTile(const Channel& other, int32_t tile) const {
    const Tile &mine = tiles[size_t(tile - 1)], &theirs = other.tiles[size_t(tile - 1)];
    return mine.value == theirs.value && (mine.value != kTileMixed || mine.pixels == theirs.pixels);
}

size_t Channel::BytesApartFrom(const Channel* other) const {
    size_t bytes = 0;
    for (int32_t tile = 1; tile <= CountTiles(); ++tile) {
        const std::shared_ptr<uint8_t[]>& pixels = tiles[size_t(tile - 1)].pixels;
        const bool isShared =
            other && other->CountTiles() == CountTiles() ? SharesTile(*other, tile) : pixels.use_count() > 1;
        if (pixels && !isShared) bytes += TileBytes(tile);
    }
    return bytes;
}

const uint8_t* Channel::LockToRead(int32_t tile) {
    const std::lock_guard<std::mutex> guard(locking);
    ++locks[size_t(tile - 1)];
    Tile& locked = tiles[size_t(tile - 1)];
    if (!locked.pixels) {
        const int16_t value = locked.value;
        OwnPixels(tile, true);
        locked.value = value;
    }
    return locked.pixels.get();
}

uint8_t* Channel::LockToWrite(int32_t tile) {
    const std::lock_guard<std::mutex> guard(locking);
    ++locks[size_t(tile - 1)];
    return OwnPixels(tile, true);
}

void Channel::Unlock(int32_t tile) {
    const std::lock_guard<std::mutex> guard(locking);
    if (locks[size_t(tile - 1)] == 0) return;
    Tile& unlocked = tiles[size_t(tile - 1)];
    if (--locks[size_t(tile - 1)] == 0 && unlocked.value != kTileMixed) unlocked.pixels.reset();
}

// Calls the procedure with each tile that the rectangle touches, and the part of the rectangle in it.
template <class Visit> void Channel::ForEachTile(const PixelRect& rect, Visit visit) const {
    const PixelRect inside = Intersect(rect, Bounds());
    if (IsEmpty(inside)) return;
    for (int32_t row = inside.top / kTileSide; row * kTileSide < inside.bottom; ++row) {
        for (int32_t column = inside.left / kTileSide; column * kTileSide < inside.right; ++column) {
            const int32_t tile = row * across + column + 1;
            visit(tile, Intersect(inside, TileRect(tile)));
        }
    }
}

namespace {
// With a step that the compiler knows, it takes many pixels at once.
WIDE_LOOPS void CopyEveryThird(int32_t count, const uint8_t* __restrict source,
                               uint8_t* __restrict destination) {
    for (ptrdiff_t x = 0; x < count; ++x) destination[x] = source[x * 3];
}
WIDE_LOOPS void CopyEveryFourth(int32_t count, const uint8_t* __restrict source,
                                uint8_t* __restrict destination) {
    for (ptrdiff_t x = 0; x < count; ++x) destination[x] = source[x * 4];
}

void CopyPixels(int32_t count, const uint8_t* source, ptrdiff_t sourceStep, uint8_t* destination,
                ptrdiff_t destinationStep) {
    if (sourceStep == 1 && destinationStep == 1) {
        std::memcpy(destination, source, size_t(count));
    } else if (sourceStep == 3 && destinationStep == 1) {
        CopyEveryThird(count, source, destination);
    } else if (sourceStep == 4 && destinationStep == 1) {
        CopyEveryFourth(count, source, destination);
    } else {
        for (int32_t x = 0; x < count; ++x) destination[x * destinationStep] = source[x * sourceStep];
    }
}

// Mostly the first row tells. Paper needs no memory for its pixels then.
WIDE_LOOPS bool HasOneValue(const uint8_t* row, ptrdiff_t rowBytes, ptrdiff_t step, int32_t rows,
                            int32_t columns) {
    const uint8_t value = *row;
    for (int32_t y = 0; y < rows; ++y, row += rowBytes) {
        uint8_t difference = 0;
        for (ptrdiff_t x = 0; x < columns; ++x) difference |= row[x * step] ^ value;
        if (difference) return false;
    }
    return true;
}

// Files go through an image row by row, and so through more tiles at once than a processor follows by itself.
void AnnounceNextRow(const uint8_t* row) {
    constexpr int32_t kCacheLine = 64;
    for (int32_t at = 0; at < kTileSide; at += kCacheLine) __builtin_prefetch(row + at);
}
} // namespace

void Channel::Read(const PixelRect& rect, uint8_t* buffer, ptrdiff_t rowBytes, ptrdiff_t pixelStep) const {
    ForEachTile(rect, [&](int32_t tile, const PixelRect& part) {
        const PixelRect bounds = TileRect(tile);
        const Tile& read = tiles[size_t(tile - 1)];
        const int32_t columns = part.right - part.left, tileRowBytes = bounds.right - bounds.left;
        uint8_t* to = buffer + (part.top - rect.top) * rowBytes + (part.left - rect.left) * pixelStep;
        const uint8_t value = ByteOf(read.value);
        const uint8_t* from = &value;
        ptrdiff_t fromRowBytes = 0, fromStep = 0;
        if (read.value == kTileMixed) {
            from =
                read.pixels.get() + ptrdiff_t(part.top - bounds.top) * tileRowBytes + part.left - bounds.left;
            fromRowBytes = tileRowBytes, fromStep = 1;
        }
        for (int32_t row = part.top; row < part.bottom; ++row, from += fromRowBytes, to += rowBytes) {
            if (fromStep == 0 && pixelStep == 1) {
                std::memset(to, value, size_t(columns));
            } else {
                CopyPixels(columns, from, fromStep, to, pixelStep);
            }
        }
        if (fromRowBytes == kTileSide && part.bottom < bounds.bottom)
            AnnounceNextRow(from - (part.left - bounds.left));
    });
}

void Channel::Write(const PixelRect& rect, const uint8_t* buffer, ptrdiff_t rowBytes, ptrdiff_t pixelStep) {
    ForEachTile(rect, [&](int32_t tile, const PixelRect& part) {
        const PixelRect bounds = TileRect(tile);
        const int32_t tileRowBytes = bounds.right - bounds.left;
        const uint8_t* from = buffer + (part.top - rect.top) * rowBytes + (part.left - rect.left) * pixelStep;
        const bool isWhole = IsSame(part, bounds);
        if (isWhole && HasOneValue(from, rowBytes, pixelStep, part.bottom - part.top, tileRowBytes))
            return SetTileValue(tile, *from);
        uint8_t* to = OwnPixels(tile, !isWhole) + ptrdiff_t(part.top - bounds.top) * tileRowBytes +
                      part.left - bounds.left;
        for (int32_t row = part.top; row < part.bottom; ++row, from += rowBytes, to += tileRowBytes)
            CopyPixels(part.right - part.left, from, pixelStep, to, 1);
        if (tileRowBytes == kTileSide && part.bottom < bounds.bottom)
            AnnounceNextRow(to - (part.left - bounds.left));
    });
}

void Channel::ReadBits(const PixelRect& rect, uint8_t* buffer, ptrdiff_t rowBytes, int32_t firstBit) const {
    ForEachTile(rect, [&](int32_t tile, const PixelRect& part) {
        const PixelRect bounds = TileRect(tile);
        const Tile& read = tiles[size_t(tile - 1)];
        const int32_t tileRowBytes = TileRowBytes(tile), count = part.right - part.left;
        for (int32_t row = part.top; row < part.bottom; ++row) {
            uint8_t* to = buffer + (row - rect.top) * rowBytes;
            const int32_t bit = firstBit + part.left - rect.left;
            if (read.value == kTileMixed) {
                CopyBits(read.pixels.get() + ptrdiff_t(row - bounds.top) * tileRowBytes,
                         part.left - bounds.left, to, bit, count);
            } else {
                FillBits(to, bit, count, ByteOf(read.value) != 0);
            }
        }
    });
}

void Channel::WriteBits(const PixelRect& rect, const uint8_t* buffer, ptrdiff_t rowBytes, int32_t firstBit) {
    ForEachTile(rect, [&](int32_t tile, const PixelRect& part) {
        const PixelRect bounds = TileRect(tile);
        uint8_t* pixels = OwnPixels(tile, true);
        for (int32_t row = part.top; row < part.bottom; ++row)
            CopyBits(buffer + (row - rect.top) * rowBytes, firstBit + part.left - rect.left,
                     pixels + ptrdiff_t(row - bounds.top) * TileRowBytes(tile), part.left - bounds.left,
                     part.right - part.left);
    });
}

void Channel::FillRect(const PixelRect& rect, uint8_t value) {
    ForEachTile(rect, [&](int32_t tile, const PixelRect& part) {
        const PixelRect bounds = TileRect(tile);
        if (IsSame(part, bounds)) return SetTileValue(tile, value);
        uint8_t* row = OwnPixels(tile, true) + ptrdiff_t(part.top - bounds.top) * TileRowBytes(tile);
        for (int32_t y = part.top; y < part.bottom; ++y, row += TileRowBytes(tile)) {
            const int32_t left = part.left - bounds.left, count = part.right - part.left;
            if (depth == 1) {
                FillBits(row, left, count, ByteOf(value) != 0);
            } else {
                std::memset(row + left, value, size_t(count));
            }
        }
    });
}

void Channel::CopyArea(const Channel& source, const PixelRect& place, int32_t down, int32_t right) {
    ForEachTile(place, [&](int32_t tile, const PixelRect& part) {
        const PixelRect read = {part.top - down, part.left - right, part.bottom - down, part.right - right};
        const int32_t sourceTile = source.TileAt(read.top, read.left);
        if (IsSame(part, TileRect(tile)) && IsSame(read, source.TileRect(sourceTile)))
            return ShareTile(source, sourceTile, tile);
        uint8_t pixels[kTileSide * kTileSide];
        if (depth == 1) {
            source.ReadBits(read, pixels, kTileSide / 8, 0);
            WriteBits(part, pixels, kTileSide / 8, 0);
        } else {
            source.Read(read, pixels, kTileSide, 1);
            Write(part, pixels, kTileSide, 1);
        }
    });
}

uint8_t Channel::PixelAt(int32_t row, int32_t column) const {
    const PixelRect pixel = {row, column, row + 1, column + 1};
    uint8_t value = 0;
    if (depth == 8) {
        Read(pixel, &value, 1, 1);
        return value;
    }
    ReadBits(pixel, &value, 1, 0);
    return value & 0x80 ? 0 : 255;
}

void Channel::ReadBytes(const PixelRect& rect, uint8_t* buffer, ptrdiff_t rowBytes) const {
    if (depth == 8) return Read(rect, buffer, rowBytes, 1);
    const int32_t columns = rect.right - rect.left;
    std::vector<uint8_t> bits(size_t(columns + 7) / 8);
    for (int32_t row = rect.top; row < rect.bottom; ++row, buffer += rowBytes) {
        ReadBits({row, rect.left, row + 1, rect.right}, bits.data(), 0, 0);
        for (int32_t i = 0; i < columns; ++i) buffer[i] = bits[size_t(i / 8)] << i % 8 & 0x80 ? 0 : 255;
    }
}

void Channel::WriteBytes(const PixelRect& rect, const uint8_t* buffer, ptrdiff_t rowBytes) {
    if (depth == 8) return Write(rect, buffer, rowBytes, 1);
    const int32_t columns = rect.right - rect.left;
    std::vector<uint8_t> bits(size_t(columns + 7) / 8);
    for (int32_t row = rect.top; row < rect.bottom; ++row, buffer += rowBytes) {
        std::ranges::fill(bits, uint8_t(0));
        for (int32_t i = 0; i < columns; ++i)
            if (buffer[i] < 128) bits[size_t(i / 8)] |= uint8_t(0x80 >> i % 8);
        WriteBits({row, rect.left, row + 1, rect.right}, bits.data(), 0, 0);
    }
}

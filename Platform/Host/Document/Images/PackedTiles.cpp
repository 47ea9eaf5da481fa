#include "Platform/Host/Document/Images/PackedTiles.h"

#include "Platform/Windows/Kernel/Parallel.h"

#include <algorithm>
#include <atomic>
#include <libdeflate.h>
#include <new>

namespace {
constexpr size_t kTileBytes = size_t(kTileSide) * kTileSide;

// One for each thread that ever packs.
libdeflate_compressor* Compressor() {
    constexpr int kFastest = 1;
    using Owner = std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)>;
    thread_local const Owner owner(libdeflate_alloc_compressor(kFastest), libdeflate_free_compressor);
    if (!owner) throw std::bad_alloc();
    return owner.get();
}

libdeflate_decompressor* Decompressor() {
    using Owner = std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)>;
    thread_local const Owner owner(libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    if (!owner) throw std::bad_alloc();
    return owner.get();
}

// Photographs deflate well as the differences from row to row.
bool HasDifferences(const Channel& channel) {
    return channel.Depth() == 8;
}

bool Unpack(const PackedTile& packed, Channel& channel) {
    const size_t size = channel.TileBytes(packed.tile), rowBytes = size_t(channel.TileRowBytes(packed.tile));
    uint8_t pixels[kTileBytes];
    if (libdeflate_deflate_decompress(Decompressor(), packed.bytes.data(), packed.bytes.size(), pixels, size,
                                      nullptr) != LIBDEFLATE_SUCCESS)
        return false;
    const PixelRect rect = channel.TileRect(packed.tile);
    if (!HasDifferences(channel)) {
        channel.WriteBits(rect, pixels, ptrdiff_t(rowBytes), 0);
        return true;
    }
    for (size_t above = 0; above + rowBytes < size; above += rowBytes)
        for (size_t x = above; x < above + rowBytes; ++x) pixels[x + rowBytes] += pixels[x];
    channel.Write(rect, pixels, ptrdiff_t(rowBytes), 1);
    return true;
}
} // namespace

void PackTile(Channel& channel, int32_t tile, std::vector<uint8_t>& packed) {
    packed.clear();
    if (channel.TileValue(tile) != kTileMixed) return;
    const size_t size = channel.TileBytes(tile), rowBytes = size_t(channel.TileRowBytes(tile));
    const uint8_t* from = channel.LockToRead(tile);
    uint8_t differences[kTileBytes], to[kTileBytes];
    if (HasDifferences(channel)) {
        std::copy_n(from, rowBytes, differences);
        for (size_t i = rowBytes; i < size; ++i) differences[i] = uint8_t(from[i] - from[i - rowBytes]);
        from = differences;
    }
    const size_t packedSize = libdeflate_deflate_compress(Compressor(), from, size, to, size - size / 8);
    channel.Unlock(tile);
    packed.assign(to, to + packedSize);
}

bool UnpackTiles(std::span<const PackedTile> packed, Channel& channel) {
    std::atomic<bool> isSound = true;
    ParallelFor(int32_t(packed.size()), [&](int32_t i) {
        if (!Unpack(packed[size_t(i)], channel)) isSound = false;
    });
    return isSound;
}

// Zlib streams that are packed in pieces, so that all cores can take part. Each piece knows the bytes before
// it, so nothing of the packing is lost. Who includes this links zlib.
#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <vector>
#include <zlib.h>

constexpr size_t kZlibWindow = 1 << 15; // how far the packing looks back

struct ZlibPiece {
    std::vector<uint8_t> packed;
    unsigned long sum; // of its plain bytes; adler32_combine joins those of several
};

// Without the stream's two bytes before the first piece and the sum after the last one. `before` bytes in
// front of these are those that the piece before ended with: none, or kZlibWindow.
inline ZlibPiece PackZlibPiece(const uint8_t* bytes, size_t count, size_t before, bool isLast, int level,
                               int strategy = Z_DEFAULT_STRATEGY) {
    constexpr int kWithoutHeader = -15, kUsualMemory = 8, kEndMark = 16;
    z_stream stream{};
    if (deflateInit2(&stream, level, Z_DEFLATED, kWithoutHeader, kUsualMemory, strategy) != Z_OK)
        throw std::bad_alloc();
    if (before) deflateSetDictionary(&stream, bytes - before, uInt(before));
    ZlibPiece piece{std::vector<uint8_t>(deflateBound(&stream, count) + kEndMark),
                    adler32_z(1, bytes, count)};
    stream.next_in = const_cast<Bytef*>(bytes);
    stream.avail_in = uInt(count);
    stream.next_out = piece.packed.data();
    stream.avail_out = uInt(piece.packed.size());
    deflate(&stream, isLast ? Z_FINISH : Z_SYNC_FLUSH);
    piece.packed.resize(stream.total_out);
    deflateEnd(&stream);
    return piece;
}

// A record is its kind, the length of the rest, and:
//   computed (1): int32 0, and int16 spacing, diameter, roundness, angle, hardness
//   sampled (2):  int32 0, int16 spacing, byte anti-alias, the bounds as four int16 and again as four int32,
//                 int16 depth 8, byte compression, the pixels row by row
// Compressed pixels begin with the int16 length of each row, packed in runs.
#include "Platform/Host/Desk/Paint/BrushFiles.h"

#include "Platform/Host/Ground/Streams/Streams.h"

#include <algorithm>

namespace {
constexpr int16_t kComputed = 1, kSampled = 2;
constexpr int32_t kComputedSize = 14, kSampledHeadSize = 4 + 2 + 1 + 8 + 16 + 2 + 1;
constexpr int32_t kMostSide = 5000;

// Reads values one after the other; from the first failure on they are 0.
class Reader {
public:
    explicit Reader(StreamRef stream) : stream(stream) {}

    int16_t Short(int16_t minimum = INT16_MIN, int16_t maximum = INT16_MAX) {
        int16_t value = 0;
        if (status == kNoError) status = ReadStreamShortInRange(stream, &value, minimum, maximum);
        return status == kNoError ? value : 0;
    }
    int32_t Long(int32_t minimum = INT32_MIN, int32_t maximum = INT32_MAX) {
        int32_t value = 0;
        if (status == kNoError) status = ReadStreamLongInRange(stream, &value, minimum, maximum);
        return status == kNoError ? value : 0;
    }
    uint8_t Byte() {
        uint8_t value = 0;
        Bytes(&value, 1);
        return value;
    }
    void Bytes(uint8_t* bytes, uint32_t count) {
        if (status == kNoError) status = ReadStreamBytes(stream, bytes, count);
    }
    void Refuse() {
        if (status == kNoError) status = kBadParameter;
    }

    Status status = kNoError;

private:
    StreamRef stream;
};

// A run is a byte n and, below 128, n + 1 bytes as they are, above 128, one byte 257 - n times.
bool UnpackRow(const std::vector<uint8_t>& packed, uint8_t* row, int32_t width) {
    size_t at = 0;
    int32_t x = 0;
    while (at < packed.size() && x < width) {
        const int32_t code = packed[at++];
        if (code == 128) continue;
        const int32_t count = code < 128 ? code + 1 : 257 - code;
        const size_t used = code < 128 ? size_t(count) : 1;
        if (count > width - x || used > packed.size() - at) return false;
        if (code < 128) {
            std::copy_n(&packed[at], count, row + x);
        } else {
            std::fill_n(row + x, count, packed[at]);
        }
        at += used;
        x += count;
    }
    return x == width;
}

void ReadPixels(Reader& reader, BrushShape& shape, int32_t size) {
    const int64_t count = int64_t(shape.height) * shape.width;
    const bool isPacked = reader.Byte() != 0;
    if (reader.status != kNoError || (!isPacked && size != count)) return reader.Refuse();
    // A packed row is hardly longer than its pixels and at least a 64th of them.
    if (isPacked && count / 64 > size) return reader.Refuse();
    shape.pixels.resize(size_t(count));
    if (!isPacked) return reader.Bytes(shape.pixels.data(), uint32_t(count));
    std::vector<int16_t> lengths(size_t(shape.height));
    for (int16_t& length : lengths) length = reader.Short(0);
    for (int32_t row = 0; row < shape.height && reader.status == kNoError; ++row) {
        const uint16_t length = uint16_t(lengths[size_t(row)]);
        std::vector<uint8_t> packed(length);
        reader.Bytes(packed.data(), uint32_t(packed.size()));
        if (reader.status == kNoError &&
            !UnpackRow(packed, &shape.pixels[size_t(row * shape.width)], shape.width))
            reader.Refuse();
    }
}
} // namespace

int32_t BrushFileSize(const BrushInfo& info) {
    if (info.kind == kBrushKindComputed) return 6 + kComputedSize;
    return 6 + kSampledHeadSize + info.bounds.bottom * info.bounds.right;
}

Status WriteBrushRecord(StreamRef stream, const BrushInfo& info, const BrushShape& shape) {
    Status status = kNoError;
    const auto putShort = [&](int32_t value) {
        if (status == kNoError) status = WriteStreamShort(stream, int16_t(value));
    };
    const auto putLong = [&](int32_t value) {
        if (status == kNoError) status = WriteStreamLong(stream, value);
    };
    const auto putBytes = [&](const uint8_t* bytes, size_t count) {
        if (status == kNoError) status = WriteStreamBytes(stream, bytes, uint32_t(count));
    };
    const bool isComputed = info.kind == kBrushKindComputed;
    putShort(isComputed ? kComputed : kSampled);
    putLong(BrushFileSize(info) - 6);
    putLong(0);
    putShort(info.spacing);
    if (isComputed) {
        for (const int16_t value : {info.diameter, info.roundness, info.angle, info.hardness})
            putShort(value);
        return status;
    }
    const uint8_t antiAlias = info.antiAlias != 0, unpacked = 0;
    putBytes(&antiAlias, 1);
    for (const int32_t edge : {0, 0, shape.height, shape.width}) putShort(edge);
    for (const int32_t edge : {0, 0, shape.height, shape.width}) putLong(edge);
    putShort(8);
    putBytes(&unpacked, 1);
    putBytes(shape.pixels.data(), shape.pixels.size());
    return status;
}

Status ReadBrushRecord(StreamRef stream, BrushInfo& info, BrushShape& shape) {
    Reader reader(stream);
    const int16_t kind = reader.Short(kComputed, kSampled);
    const int32_t size = reader.Long(kComputedSize);
    reader.Long();
    info = {};
    info.kind = kind == kComputed ? kBrushKindComputed : kBrushKindSampled;
    info.spacing = reader.Short(0, 1000);
    if (kind == kComputed) {
        info.diameter = reader.Short(1, 1000);
        info.roundness = reader.Short(0, 100);
        info.angle = reader.Short(-180, 180);
        info.hardness = reader.Short(0, 100);
        return reader.status;
    }
    info.antiAlias = reader.Byte() != 0;
    for (int i = 0; i < 4; ++i) reader.Short();
    const int32_t top = reader.Long(0, kMostSide), left = reader.Long(0, kMostSide);
    shape.height = reader.Long(top + 1, top + kMostSide) - top;
    shape.width = reader.Long(left + 1, left + kMostSide) - left;
    reader.Short(8, 8);
    if (reader.status == kNoError) ReadPixels(reader, shape, size - kSampledHeadSize);
    return reader.status;
}

#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Streams/Stream.h"
#include "Platform/Host/Ground/Streams/Streams.h"

#include <algorithm>
#include <bit>

constexpr int16_t kNative = std::endian::native == std::endian::little ? kLittleEndian : kBigEndian;

static void Reverse(void* value, size_t size) {
    auto* const bytes = static_cast<uint8_t*>(value);
    std::reverse(bytes, bytes + size);
}

int16_t GetNativeByteOrder() {
    return kNative;
}

void SwapShortBytes(void* value) {
    Reverse(value, 2);
}

void SwapLongBytes(void* value) {
    Reverse(value, 4);
}

namespace {
constexpr SwapTemplateEntry kColor[] = {{kSwapLong, 1}, {kSwapShort, 8}, {kSwapLong, 1}, {kSwapEnd, 0}};

size_t SizeOfField(uint16_t kind) {
    switch (kind) {
    case kSwapLong:
    case kSwapFixed:
    case kSwapWord:
        return 4;
    case kSwapDouble:
        return 8;
    case kSwapShort:
        return 2;
    case kSwapByte:
        return 1;
    default:
        return 0;
    }
}

// Calls `visit` with the place and size of each field; answers the size of the record.
template <class Visit> size_t ForEachField(const SwapTemplateEntry* fields, Visit visit, size_t start = 0) {
    size_t place = start;
    for (; fields->kind != kSwapEnd && fields->kind != kSwapLegacyEnd; ++fields) {
        if (fields->kind == kSwapRecord && fields->count == kSwapColorSpec) {
            place = ForEachField(kColor, visit, place);
            continue;
        }
        const size_t size = SizeOfField(fields->kind);
        for (uint32_t i = 0; size && i < fields->count; ++i, place += size) visit(place, size);
    }
    return place;
}

void SwapRecordBytes(void* record, const SwapTemplateEntry* fields) {
    auto* const bytes = static_cast<uint8_t*>(record);
    ForEachField(fields, [bytes](size_t place, size_t size) { Reverse(bytes + place, size); });
}

void ConvertRecordByteOrder(const void* source, void* record, const SwapTemplateEntry* fields) {
    MoveBytes(source, record, int64_t(ForEachField(fields, [](size_t, size_t) {})));
    if (kNative != kLittleEndian) SwapRecordBytes(record, fields);
}
} // namespace

void BuildByteOrder(StreamProcs& procs) {
    procs.GetNativeByteOrder = GetNativeByteOrder;
    procs.SwapShortBytes = SwapShortBytes;
    procs.SwapLongBytes = SwapLongBytes;
    procs.SwapRecordBytes = SwapRecordBytes;
    procs.ConvertRecordByteOrder = ConvertRecordByteOrder;
}

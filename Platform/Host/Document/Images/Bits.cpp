#include "Platform/Host/Document/Images/Bits.h"

#include <algorithm>
#include <cstring>

namespace {
// Up to 8 bits, in the low end of the result.
uint8_t Take(const uint8_t* bits, int64_t bit, int count) {
    const int end = int(bit & 7) + count;
    const uint8_t* from = bits + (bit >> 3);
    const uint32_t window = uint32_t(from[0]) << 8 | (end > 8 ? from[1] : 0);
    return uint8_t(window >> (16 - end) & (0xFF >> (8 - count)));
}
} // namespace

void CopyBits(const uint8_t* source, int64_t sourceBit, uint8_t* destination, int64_t destinationBit,
              int64_t count) {
    while (count > 0) {
        const int room = 8 - int(destinationBit & 7);
        uint8_t& byte = destination[destinationBit >> 3];
        if (room == 8 && (sourceBit & 7) == 0 && count >= 8) {
            std::memmove(&byte, source + (sourceBit >> 3), size_t(count >> 3));
            const int64_t copied = count & ~int64_t(7);
            sourceBit += copied, destinationBit += copied, count -= copied;
            continue;
        }
        const int taken = int(std::min<int64_t>(room, count));
        const int shift = room - taken;
        const int mask = (0xFF >> (8 - taken)) << shift;
        byte = uint8_t((byte & ~mask) | Take(source, sourceBit, taken) << shift);
        sourceBit += taken, destinationBit += taken, count -= taken;
    }
}

void FillBits(uint8_t* destination, int64_t bit, int64_t count, bool set) {
    while (count > 0) {
        const int room = 8 - int(bit & 7);
        const int filled = int(std::min<int64_t>(room, count));
        const int mask = (0xFF >> (8 - filled)) << (room - filled);
        uint8_t& byte = destination[bit >> 3];
        byte = uint8_t(set ? byte | mask : byte & ~mask);
        bit += filled, count -= filled;
    }
}

#include "Platform/Windows/Gdi/Pixels.h"
#include <algorithm>
#include <bit>
#include <cstring>

namespace gdi {

size_t NearestColor(const std::vector<Rgb>& colors, Rgb wanted) {
    size_t best = 0;
    int bestDistance = INT32_MAX;
    for (size_t i = 0; i < colors.size() && bestDistance > 0; i++) {
        int distance = 0;
        for (int shift : {0, 8, 16}) {
            const int difference = int(colors[i] >> shift & 0xFF) - int(wanted >> shift & 0xFF);
            distance += difference * difference;
        }
        if (distance < bestDistance) {
            best = i;
            bestDistance = distance;
        }
    }
    return best;
}

bool Pixels::IsLike(const Pixels& other) const {
    return (IsPlain() && other.IsPlain()) ||
           (depth == other.depth && masks == other.masks && colors == other.colors);
}

void Pixels::Read(int x, int y, int count, uint32_t* values) const {
    const uint8_t* row = Row(y);
    switch (depth) {
    case 32:
        std::memcpy(values, row + ptrdiff_t(x) * 4, size_t(count) * 4);
        break;
    case 24:
        for (const uint8_t* from = row + ptrdiff_t(x) * 3; count > 0; count--, from += 3) {
            *values++ = uint32_t(from[0] | from[1] << 8 | from[2] << 16);
        }
        break;
    case 16:
        for (const uint8_t* from = row + ptrdiff_t(x) * 2; count > 0; count--, from += 2) {
            *values++ = uint32_t(from[0] | from[1] << 8);
        }
        break;
    case 8:
        for (int i = 0; i < count; i++) values[i] = row[x + i];
        break;
    case 4:
        for (int i = x; i < x + count; i++) *values++ = row[i / 2] >> (i % 2 ? 0 : 4) & 15;
        break;
    case 1:
        for (int i = x; i < x + count; i++) *values++ = row[i / 8] >> (7 - i % 8) & 1;
        break;
    }
}

void Pixels::Write(int x, int y, int count, const uint32_t* values) const {
    uint8_t* row = Row(y);
    switch (depth) {
    case 32:
        std::memcpy(row + ptrdiff_t(x) * 4, values, size_t(count) * 4);
        break;
    case 24:
        for (uint8_t* to = row + ptrdiff_t(x) * 3; count > 0; count--, to += 3, values++) {
            to[0] = uint8_t(*values);
            to[1] = uint8_t(*values >> 8);
            to[2] = uint8_t(*values >> 16);
        }
        break;
    case 16:
        for (uint8_t* to = row + ptrdiff_t(x) * 2; count > 0; count--, to += 2, values++) {
            to[0] = uint8_t(*values);
            to[1] = uint8_t(*values >> 8);
        }
        break;
    case 8:
        for (int i = 0; i < count; i++) row[x + i] = uint8_t(values[i]);
        break;
    case 4:
        for (int i = x; i < x + count; i++, values++) {
            const int shift = i % 2 ? 0 : 4;
            row[i / 2] = uint8_t((row[i / 2] & ~(15 << shift)) | (*values & 15) << shift);
        }
        break;
    case 1:
        for (int i = x; i < x + count; i++, values++) {
            const int shift = 7 - i % 8;
            row[i / 8] = uint8_t((row[i / 8] & ~(1 << shift)) | (*values & 1) << shift);
        }
        break;
    }
}

// Places the top bits of an 8-bit part where the mask is, and takes them back out.
static uint32_t IntoMask(uint32_t part, uint32_t mask) {
    if (mask == 0) return 0;
    const int low = std::countr_zero(mask), width = std::popcount(mask);
    return (width >= 8 ? part << (width - 8) : part >> (8 - width)) << low & mask;
}

static uint32_t OutOfMask(uint32_t value, uint32_t mask) {
    if (mask == 0) return 0;
    const uint32_t most = mask >> std::countr_zero(mask);
    return uint32_t((uint64_t((value & mask) >> std::countr_zero(mask)) * 255 + most / 2) / most);
}

uint32_t Pixels::ValueOf(Rgb rgb) const {
    if (IsPlain()) return rgb | opaque;
    if (depth <= 8) return uint32_t(NearestColor(colors, rgb));
    return IntoMask(rgb >> 16 & 0xFF, masks.red) | IntoMask(rgb >> 8 & 0xFF, masks.green) |
           IntoMask(rgb & 0xFF, masks.blue);
}

Rgb Pixels::RgbAt(uint32_t value) const {
    if (IsPlain()) return value & 0xFFFFFF;
    if (depth <= 8) return value < colors.size() ? colors[value] : 0;
    return OutOfMask(value, masks.red) << 16 | OutOfMask(value, masks.green) << 8 |
           OutOfMask(value, masks.blue);
}

OpenRun::OpenRun(const Pixels& pixels, int x, int y, int count, std::vector<uint32_t>& room)
    : pixels(pixels), x(x), y(y), count(count) {
    if (pixels.depth == 32) {
        values = reinterpret_cast<uint32_t*>(pixels.Row(y)) + x;
        return;
    }
    room.resize(size_t(count));
    values = room.data();
    pixels.Read(x, y, count, values);
}

OpenRun::~OpenRun() {
    if (pixels.depth != 32) pixels.Write(x, y, count, values);
}

void CopyRow(const Pixels& from, int yFrom, const Pixels& to, int yTo) {
    std::vector<uint32_t> values(size_t(std::min(from.width, to.width)));
    from.Read(0, yFrom, int(values.size()), values.data());
    if (!from.IsLike(to)) {
        Rgb last = ~0u;
        uint32_t converted = 0;
        for (uint32_t& value : values) {
            const Rgb rgb = from.RgbAt(value);
            if (rgb != last) converted = to.ValueOf(last = rgb);
            value = converted;
        }
    }
    to.Write(0, yTo, int(values.size()), values.data());
}

} // namespace gdi

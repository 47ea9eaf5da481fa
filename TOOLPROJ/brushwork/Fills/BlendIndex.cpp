#include "TOOLPROJ/brushwork/Fills/BlendIndex.h"

#include <cmath>

namespace {
// A way that runs to the right or straight down; its values are 16.16.
struct Ramp {
    ShortPoint from, to;
    int32_t first = 0, last = 255;
    const LevelTable& curve;

    int32_t Rise() const { return (last - first) * kFixedOne; }
    uint8_t Curved(int32_t value) const { return curve[size_t(std::clamp(value >> 16, 0, 255))]; }

    // At a distance along a way that is parallel to an edge of the image.
    uint8_t At(int32_t distance, int32_t length) const {
        if (distance < 0 || distance >= length) return uint8_t(distance < 0 ? first : last);
        return Curved(first * kFixedOne + Rise() / length * distance);
    }
};

void FillSlanted(const Ramp& ramp, const ShortRect& tile, OutRows index) {
    // The lines of equal value are row = base + slope x column.
    const double slope = double(ramp.from.h - ramp.to.h) / (ramp.to.v - ramp.from.v);
    const double base = ramp.from.v - ramp.from.h * slope;
    const double width = (base - (ramp.to.v - ramp.to.h * slope)) / slope;
    const int32_t step = int32_t(ramp.Rise() / width);
    for (int32_t row = tile.top; row < tile.bottom; ++row) {
        uint8_t *out = index.At(row - tile.top, 0).data, *const end = out + Width(tile);
        double x = tile.left - (row - base) / slope;
        for (; out < end && x <= 0; x += 1) *out++ = uint8_t(ramp.first);
        if (out < end && x <= width) {
            int32_t value = int32_t(ramp.first * kFixedOne + ramp.Rise() * x / width);
            for (; out < end && x <= width; x += 1, value += step) *out++ = ramp.Curved(value);
        }
        std::fill(out, end, uint8_t(ramp.last));
    }
}
} // namespace

LevelTable BuildSkewCurve(int32_t skew) {
    const double exponent = std::log(0.5) / std::log(skew / 100.0);
    return TableOf([=](int32_t level) { return int32_t(255 * std::pow(level / 255.0, exponent) + 0.5); });
}

void FillLinearBlendIndex(ShortPoint start, ShortPoint end, const ShortRect& tile, OutRows index,
                          const LevelTable& curve) {
    const bool isBackwards = end.h == start.h ? end.v < start.v : end.h < start.h;
    const Ramp ramp = isBackwards ? Ramp{end, start, 255, 0, curve} : Ramp{start, end, 0, 255, curve};
    if (start.v != end.v && start.h != end.h) return FillSlanted(ramp, tile, index);
    for (int32_t row = 0; row < Height(tile); ++row) {
        uint8_t* out = index.At(row, 0).data;
        if (start.h == end.h)
            std::fill_n(out, Width(tile), ramp.At(tile.top + row - ramp.from.v, ramp.to.v - ramp.from.v));
        else if (row > 0)
            std::copy_n(index.data, Width(tile), out);
        else
            for (int32_t column = 0; column < Width(tile); ++column)
                out[column] = ramp.At(tile.left + column - ramp.from.h, ramp.to.h - ramp.from.h);
    }
}

void FillRadialBlendIndex(ShortPoint start, ShortPoint end, const ShortRect& tile, OutRows index,
                          int32_t offset, const LevelTable& curve, bool estimates) {
    const auto length = [](double across, double down) { return std::sqrt(across * across + down * down); };
    const double radius = length(end.h - start.h, end.v - start.v), core = offset / 100.0 * radius;
    for (int32_t row = tile.top; row < tile.bottom; ++row) {
        uint8_t* out = index.At(row - tile.top, 0).data;
        if (std::abs(row - start.v) > std::ceil(radius)) {
            std::fill_n(out, Width(tile), kFull);
            continue;
        }
        double distance = 0;
        for (int32_t x = tile.left - start.h; x < tile.right - start.h; ++x) {
            distance = estimates && distance > 0 ? distance + x / distance : length(x, row - start.v);
            *out++ = distance >= radius ? kFull
                     : distance < core  ? 0
                                        : curve[size_t(255 * (distance - core) / (radius - core))];
        }
    }
}

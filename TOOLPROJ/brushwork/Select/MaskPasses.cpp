#include "TOOLPROJ/brushwork/Select/MaskPasses.h"

#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/Rows.h"

#include <vector>

namespace {
// An octagon is a square around each point of a diamond, so it is reached in steps of one pixel: first with
// all eight neighbours, then with the four at the sides. Each step uses up one pixel of the margin.
template <class Pick> void SpreadByOctagon(const MaskWindow& mask, OutRows result, Pick pick) {
    const int32_t radius = mask.radius, squareSteps = (3 * radius + 1) / 2 - radius;
    std::vector<uint8_t> spare(size_t(mask.rows + 2 * radius) * size_t(mask.columns + 2 * radius));
    OutRows from = mask.pixels, to = OutRows{spare.data(), mask.columns + 2 * radius}.At(radius, radius);
    for (int32_t step = 1; step <= radius; ++step, std::swap(from, to)) {
        const int32_t margin = radius - step, end = mask.columns + margin;
        for (int32_t row = -margin; row < mask.rows + margin; ++row) {
            const uint8_t *above = from.At(row - 1, 0).data, *here = from.At(row, 0).data,
                          *below = from.At(row + 1, 0).data;
            uint8_t* __restrict out = to.At(row, 0).data;
            for (int32_t x = -margin; x < end; ++x)
                out[x] = pick(pick(pick(above[x], below[x]), pick(here[x - 1], here[x + 1])), here[x]);
            if (step > squareSteps) continue;
            for (int32_t x = -margin; x < end; ++x)
                out[x] =
                    pick(pick(pick(above[x - 1], below[x - 1]), pick(above[x + 1], below[x + 1])), out[x]);
        }
    }
    CopyRows(mask.rows, mask.columns, from.data, from.rowBytes, 1, result.data, result.rowBytes, 1);
}

// One pixel wide inside the selection for an odd radius, with one more outside for an even one.
void FindEdge(const MaskWindow& mask, OutRows edge) {
    const auto isInside = [](uint8_t pixel) { return pixel >= 128; };
    const bool isWide = mask.radius % 2 == 0;
    for (int32_t row = 0; row < mask.rows; ++row) {
        const uint8_t *above = mask.pixels.At(row - 1, 0).data, *here = mask.pixels.At(row, 0).data,
                      *below = mask.pixels.At(row + 1, 0).data;
        uint8_t* out = edge.At(row, 0).data;
        for (int32_t x = 0; x < mask.columns; ++x) {
            const int32_t neighbours =
                isInside(above[x]) + isInside(below[x]) + isInside(here[x - 1]) + isInside(here[x + 1]);
            out[x] = (isInside(here[x]) ? neighbours < 4 : isWide && neighbours > 0) ? kFull : 0;
        }
    }
}

// Raises a pixel to what is carried to it, and answers what is carried on.
float Carry(uint8_t& pixel, float carried, float fall) {
    pixel = std::max(pixel, uint8_t(carried));
    return std::max(float(pixel) - fall, 0.0f);
}
} // namespace

WIDE_LOOPS void ExpandMask(const MaskWindow& mask, OutRows result) {
    SpreadByOctagon(mask, result, [](uint8_t a, uint8_t b) { return a > b ? a : b; });
}

WIDE_LOOPS void ContractMask(const MaskWindow& mask, OutRows result) {
    SpreadByOctagon(mask, result, [](uint8_t a, uint8_t b) { return a < b ? a : b; });
}

void SmoothMask(const MaskWindow& mask, OutRows result) {
    const int32_t radius = mask.radius, side = 2 * radius + 1;
    // Of each column, over the rows of the square.
    std::vector<int32_t> sums(size_t(mask.columns + 2 * radius)), counts(sums.size());
    const auto addRow = [&](int32_t row, int32_t sign) {
        const uint8_t* pixels = mask.pixels.At(row, -radius).data;
        for (size_t x = 0; x < sums.size(); ++x) {
            sums[x] += sign * pixels[x];
            counts[x] += pixels[x] ? sign : 0;
        }
    };
    for (int32_t row = -radius; row < radius; ++row) addRow(row, 1);
    for (int32_t row = 0; row < mask.rows; ++row) {
        addRow(row + radius, 1);
        uint8_t* out = result.At(row, 0).data;
        int32_t sum = 0, count = 0;
        for (size_t x = 0; x < sums.size(); ++x) {
            sum += sums[x];
            count += counts[x];
            if (x + 1 < size_t(side)) continue;
            *out++ = uint8_t(count > side * side / 2 ? sum / count : 0);
            sum -= sums[x + 1 - size_t(side)];
            count -= counts[x + 1 - size_t(side)];
        }
        addRow(row - radius, -1);
    }
}

void BorderMask(const MaskWindow& mask, OutRows result) {
    const float fall = 255.0f / float(mask.radius + 1);
    FindEdge(mask, result);
    for (int32_t row = 0; row < mask.rows; ++row) {
        uint8_t* pixels = result.At(row, 0).data;
        // To the right the fractions are carried along; in the other three directions they are dropped.
        float carried = 0;
        for (int32_t x = 0; x < mask.columns; ++x) {
            if (pixels[x]) carried = kFull;
            pixels[x] = uint8_t(carried);
            carried = std::max(carried - fall, 0.0f);
        }
        carried = 0;
        for (int32_t x = mask.columns; x-- > 0;) carried = Carry(pixels[x], carried, fall);
    }
    for (const bool isUpwards : {false, true}) {
        std::vector<float> carried(size_t(mask.columns));
        for (int32_t i = 0; i < mask.rows; ++i) {
            uint8_t* pixels = result.At(isUpwards ? mask.rows - 1 - i : i, 0).data;
            for (size_t x = 0; x < carried.size(); ++x) carried[x] = Carry(pixels[x], carried[x], fall);
        }
    }
}

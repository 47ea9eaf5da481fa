#include "Platform/Imaging/PngRows.h"

#include "Platform/Imaging/Picture.h"
#include "Platform/Windows/Kernel/Parallel.h"
#include "Platform/Windows/Kernel/WideLoops.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {
constexpr size_t kBandBytes = 1 << 20, kBandsAtOnce = 16;

// Writes the differences to what is expected, and answers how far they are from zeros in all.
template <class Expect>
uint32_t Differences(const uint8_t* row, const uint8_t* above, size_t count, size_t step, uint8_t* to,
                     Expect expect) {
    const uint8_t *const left = row - step, *const between = above - step;
    uint32_t sum = 0;
    for (size_t i = 0; i < count; ++i) {
        to[i] = uint8_t(row[i] - expect(left[i], above[i], between[i]));
        sum += to[i] < 128 ? to[i] : 256u - to[i];
    }
    return sum;
}

// Of left, above and the one between them, that which is nearest to left + above - between.
int Nearest(int left, int above, int between) {
    const int toLeft = std::abs(above - between), toAbove = std::abs(left - between),
              toBetween = std::abs(left + above - 2 * between);
    return toLeft <= toAbove && toLeft <= toBetween ? left : toAbove <= toBetween ? above : between;
}

// With the filter that leaves the least, its number first.
WIDE_LOOPS void FilterRow(const uint8_t* row, const uint8_t* above, size_t count, size_t step, uint8_t* to,
                          uint8_t* trial) {
    uint32_t least = UINT32_MAX;
    uint8_t number = 0;
    const auto tryOut = [&](auto expect) {
        const uint32_t sum = Differences(row, above, count, step, trial + 1, expect);
        trial[0] = number++;
        if (sum >= least) return;
        least = sum;
        std::copy_n(trial, count + 1, to);
    };
    tryOut([](int, int, int) { return 0; });
    tryOut([](int left, int, int) { return left; });
    tryOut([](int, int up, int) { return up; });
    tryOut([](int left, int up, int) { return (left + up) / 2; });
    tryOut(Nearest);
}
} // namespace

PngRows::PngRows(size_t rowBytes, size_t rowCount, size_t step, Write write)
    : rowBytes(rowBytes), step(step), rowsInBand(std::max<size_t>(kBandBytes / (rowBytes + 1), 1)),
      mostWaiting(std::min(rowCount, rowsInBand * kBandsAtOnce)), write(std::move(write)),
      rows((kMargin + rowBytes) * (1 + mostWaiting)), filtered(kZlibWindow + (rowBytes + 1) * mostWaiting) {}

void PngRows::Add(const uint8_t* row) {
    if (waiting == mostWaiting) PackRows(false);
    std::copy_n(row, rowBytes, Row(++waiting));
}

void PngRows::Finish() {
    PackRows(true);
}

void PngRows::Filter(const Band& band) {
    std::vector<uint8_t> trial(rowBytes + 1);
    for (size_t row = band.firstRow; row < band.firstRow + band.rowCount; ++row)
        if (step)
            FilterRow(Row(row + 1), Row(row), rowBytes, step, Filtered(row), trial.data());
        else
            std::copy_n(Row(row + 1), rowBytes, Filtered(row) + 1);
}

void PngRows::Pack(Band& band, bool isLast) {
    const size_t before = hasBegun || band.firstRow ? kZlibWindow : 0;
    band.piece = PackZlibPiece(Filtered(band.firstRow), (rowBytes + 1) * band.rowCount, before, isLast,
                               Z_DEFAULT_COMPRESSION, step ? Z_FILTERED : Z_DEFAULT_STRATEGY);
}

void PngRows::PackRows(bool isEnd) {
    std::vector<Band> bands;
    for (size_t row = 0; row < waiting; row += rowsInBand)
        bands.push_back({row, std::min(rowsInBand, waiting - row), {}});
    const auto count = int32_t(bands.size());
    ParallelFor(count, [&](int32_t i) { Filter(bands[size_t(i)]); });
    ParallelFor(count, [&](int32_t i) { Pack(bands[size_t(i)], isEnd && i == count - 1); });

    constexpr uint8_t kStreamStart[] = {0x78, 0x9c};
    for (Band& band : bands) {
        std::vector<uint8_t>& packed = band.piece.packed;
        if (!std::exchange(hasBegun, true))
            packed.insert(packed.begin(), std::begin(kStreamStart), std::end(kStreamStart));
        sum = adler32_combine(sum, band.piece.sum, z_off_t((rowBytes + 1) * band.rowCount));
        if (isEnd && &band == &bands.back())
            for (const int shift : {24, 16, 8, 0}) packed.push_back(uint8_t(sum >> shift));
        write(packed);
    }
    std::copy_n(Row(waiting), rowBytes, Row(0));
    std::copy_n(Filtered(waiting) - kZlibWindow, kZlibWindow, filtered.data());
    waiting = 0;
}

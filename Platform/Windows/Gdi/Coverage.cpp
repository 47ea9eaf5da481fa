#include "Platform/Windows/Gdi/Coverage.h"
#include "Platform/Windows/Gdi/Grid.h"
#include <algorithm>
#include <bit>
#include <utility>

namespace gdi {

// Coverage is counted in halves of the grid's squares, since edges cut them.
constexpr int kWhole = 2 * kUnit * kUnit;

static uint8_t ByteOf(int covered) {
    return uint8_t((std::clamp(covered, 0, kWhole) * 255 + kWhole / 2) / kWhole);
}

RowCoverage::RowCoverage(SmoothPainter& painter, int left, int right)
    : painter(painter), left(left), width(right - left), changes(size_t(width) + 1),
      changed(size_t(width) / 64 + 1), coverage(size_t(width)) {}

// The middle of the piece tells how much of the pixel is to the right of it; the next one has the rest.
void RowCoverage::AddInPixel(int pixel, int fromAndTo, int height) {
    Change(pixel, height * (2 * kUnit - fromAndTo));
    if (fromAndTo > 0) Change(pixel + 1, height * fromAndTo);
}

void RowCoverage::Add(int64_t from, int64_t to, int height, int direction) {
    from -= int64_t(left) * kUnit;
    to -= int64_t(left) * kUnit;
    if (from > to) std::swap(from, to);
    if (const int64_t pixel = from / kUnit; from >= 0 && to < (pixel + 1) * kUnit) {
        if (pixel < width) AddInPixel(int(pixel), int(from + to - 2 * pixel * kUnit), direction * height);
        return;
    }
    // What lies left of the row counts as if it were at its start.
    const double slope = height / double(std::max<int64_t>(to - from, 1));
    const auto heightAt = [&](int64_t place) {
        return place >= to ? height : place <= from ? 0 : int(double(place - from) * slope + 0.5);
    };
    int done = heightAt(0);
    if (done > 0) Change(0, direction * done * 2 * kUnit);
    for (int pixel = int(std::max<int64_t>(from, 0) / kUnit); done < height && pixel < width; pixel++) {
        const int64_t start = int64_t(pixel) * kUnit, end = start + kUnit;
        const int reached = heightAt(end);
        const int share = int(std::max(from, start) - start + std::min(to, end) - start);
        AddInPixel(pixel, share, direction * (reached - done));
        done = reached;
    }
}

int RowCoverage::NextChanged(int pixel) const {
    size_t word = size_t(pixel) / 64;
    uint64_t bits = changed[word] >> pixel % 64 << pixel % 64;
    while (bits == 0 && ++word < changed.size()) bits = changed[word];
    return bits == 0 ? width : std::min(width, int(word) * 64 + std::countr_zero(bits));
}

void RowCoverage::Draw(int y) {
    constexpr int kShort = 16; // not worth a run of its own
    int covered = 0;
    int start = NextChanged(0); // of what isn't drawn yet
    for (int x = start; x < width;) {
        for (; x < width && changed[size_t(x) / 64] >> x % 64 & 1; x++) {
            covered += std::exchange(changes[size_t(x)], 0);
            coverage[size_t(x)] = ByteOf(covered);
        }
        const int next = NextChanged(x);
        const uint8_t between = ByteOf(covered);
        if (next - x < kShort || (between > 0 && between < 255)) {
            for (; x < next; x++) coverage[size_t(x)] = between;
            if (x < width) continue;
        }
        painter.Draw(y, left + start, x - start, &coverage[size_t(start)]);
        if (between == 255 && x < next) painter.Fill(y, left + x, left + next);
        start = x = next;
    }
    changes[size_t(width)] = 0;
    std::fill(changed.begin(), changed.end(), 0);
}

} // namespace gdi

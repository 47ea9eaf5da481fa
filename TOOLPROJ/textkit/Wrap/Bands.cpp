// The work on a mask's pixels.
#include "TOOLPROJ/textkit/Wrap/Shape.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace textkit {

namespace {

constexpr int kRightGap = 2; // points between a line and what follows it
constexpr int kWordBits = 16;

// Along one row or column, towards the side whose stand-off it is. `pixel(i)` is a place as y and x.
template <class Pixel> void Dilate(const Mask& mask, int count, int32_t amount, Pixel pixel) {
    int32_t left = 0;
    for (int step = 0; step < count; step++) {
        // An inset begins at that side of each run.
        const auto [y, x] = pixel(amount > 0 ? step : count - 1 - step);
        const bool isSet = mask.At(y, x);
        if (isSet == (amount > 0)) {
            left = std::abs(amount);
        } else if (left > 0 || (step == 0 && amount < 0)) {
            left = (step == 0 ? -amount : left) - 1;
            mask.Set(y, x, !isSet);
        }
    }
}

void DilateRows(const Mask& mask, int32_t amount, bool towardsTop) {
    for (int x = 0; amount && x < mask.Width(); x++)
        Dilate(mask, mask.Height(), amount,
               [&](int i) { return std::pair(towardsTop ? mask.Height() - 1 - i : i, x); });
}

void DilateColumns(const Mask& mask, int32_t amount, bool towardsLeft) {
    for (int y = 0; amount && y < mask.Height(); y++)
        Dilate(mask, mask.Width(), amount,
               [&](int i) { return std::pair(y, towardsLeft ? mask.Width() - 1 - i : i); });
}

struct Run {
    int start = 0, end = 0;

    int Length() const { return end - start; }
};

// The row's longest run of free pixels, the first of equal ones. One that goes on below that of the row above
// is preferred while it is at least half as long: lines that jump from side to side can't be read.
Run FreeRun(const Mask& mask, int y, const Run& above = {}) {
    Run longest, below;
    int mostShared = 0;
    for (int x = 0, start = 0; x <= mask.Width(); x++) {
        if (x < mask.Width() && !mask.At(y, x)) continue;
        const Run run{std::exchange(start, x + 1), x};
        if (run.Length() > longest.Length()) longest = run;
        const int shared = std::min(run.end, above.end) - std::max(run.start, above.start);
        if (shared > mostShared) below = run;
        mostShared = std::max(mostShared, shared);
    }
    return 2 * below.Length() >= longest.Length() ? below : longest;
}

bool IsWordSet(const Mask& mask, int y, int x) {
    return mask.Row(y)[x / 8] || mask.Row(y)[x / 8 + 1];
}

bool EndsBlocked(const Mask& mask, int y) {
    return IsWordSet(mask, y, mask.PaddedWidth() - kWordBits);
}

bool HasContent(const Mask& mask, int y) {
    return IsWordSet(mask, y, 0) || EndsBlocked(mask, y);
}

} // namespace

void DilateByStandoffs(const Mask& mask, const StandoffRecord& standoffs) {
    const auto limited = [](int32_t amount) { return std::clamp<int32_t>(amount, -INT16_MAX, INT16_MAX); };
    DilateRows(mask, limited(standoffs.top), true);
    DilateRows(mask, limited(standoffs.bottom), false);
    DilateColumns(mask, limited(standoffs.left), true);
    DilateColumns(mask, limited(standoffs.right), false);
}

void KeepLongestRuns(const Mask& mask) {
    Run above;
    for (int y = 0; y < mask.Height(); y++) {
        host->SpinWaitCursor();
        const bool isEdge = y == 0 || y == mask.Height() - 1;
        if (!isEdge) above = FreeRun(mask, y, above);
        const Run run = isEdge ? Run{0, mask.PaddedWidth()} : above;
        for (int x = 0; x < mask.PaddedWidth(); x++) mask.Set(y, x, x < run.start || x >= run.end);
    }
}

OwnedBlock<TextExtension> BuildShapeRecord(const Mask& mask, int16_t bandHeight) {
    constexpr int kSizeBesideBands = 60; // the head, and room for a flow record
    int first = 0, last = mask.Height();
    while (first < last && !HasContent(mask, first)) first++;
    while (first < last && !HasContent(mask, last - 1)) last--;
    if (first == last) return {};
    const int count = (last - first + bandHeight - 1) / bandHeight;
    OwnedBlock<TextExtension> shape(host->AllocateBlock(
        count * int64_t(sizeof TextExtension::bands[0]) + kSizeBesideBands, kMovableZeroed));
    if (!shape) return shape;
    shape->kind = kTextWrapShape;
    shape->width = int16_t(mask.Width());
    shape->owner = kToolCodeTextkit;
    shape->bandHeight = bandHeight;
    shape->firstRow = first * kFixedOne;
    shape->endRow = last * kFixedOne;
    shape->bandCount = int16_t(count);
    for (int band = 0; band < count; band++) {
        Run free{0, mask.Width()}; // in all rows of the band
        for (int y = first + band * bandHeight; y < std::min(first + (band + 1) * bandHeight, last); y++) {
            const Run run = FreeRun(mask, y);
            free = {std::max(free.start, run.end ? run.start : mask.Width()),
                    std::min(free.end, run.end - (EndsBlocked(mask, y) ? kRightGap : 0))};
        }
        shape->bands[band] = {free.start * kFixedOne, std::max(free.end - free.start, 0) * kFixedOne};
    }
    return shape;
}

} // namespace textkit

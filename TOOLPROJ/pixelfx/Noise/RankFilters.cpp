// Maximum, Minimum, Median, Average and Dust & Scratches: each pixel becomes a statistic of the square of
// (2 radius + 1) pixels a side around it.
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

extern const Filter maximum, minimum, median, average, dustAndScratches;

namespace {
struct RankFilterParams {
    int16_t radius, threshold;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(RankFilterParams) == 20);

#define RADIUS                                                                                               \
    {                                                                                                        \
        .name = "radius", .field = SETTING(RankFilterParams, radius), .minimum = 1, .maximum = 16,           \
        .initial = 1, .key = FourCC("mmra"), .number = 101, .slider = 100, .scale = &kRadiusScale            \
    }

const SliderScale kRadiusScale = {
    [](const FilterParameter& p, double position) {
        return double(int32_t(position * (p.maximum - 1) + 1.5));
    },
    [](const FilterParameter& p, double radius) { return (radius - 1) / (p.maximum - 1); }};

// The threshold is recorded by all, though only one of them has it.
const FilterParameter kParameters[] = {
    RADIUS,
    {.name = nullptr,
     .field = SETTING(RankFilterParams, threshold),
     .minimum = 0,
     .maximum = 255,
     .initial = 0,
     .key = FourCC("mmth")},
};
const FilterParameter kDustParameters[] = {
    RADIUS,
    {.name = "threshold",
     .field = SETTING(RankFilterParams, threshold),
     .minimum = 0,
     .maximum = 255,
     .initial = 0,
     .key = FourCC("mmth"),
     .number = 105,
     .slider = 104},
};

int32_t RadiusOf(const FilterRecord& record) {
    return SettingsOf<RankFilterParams>(record).radius;
}
void InputWithRadius(FilterRecord& record) {
    GrowInput(record, RadiusOf(record));
}

struct Larger {
    static uint8_t Of(uint8_t a, uint8_t b) { return std::max(a, b); }
};
struct Smaller {
    static uint8_t Of(uint8_t a, uint8_t b) { return std::min(a, b); }
};

// First along the rows, then down the columns; both passes take many pixels at once.
template <class Extreme> void ExtremeBand(const ShortRect* band, FilterRecord* record, void*) {
    const int32_t radius = RadiusOf(*record), width = band->right - band->left,
                  height = band->bottom - band->top;
    std::vector<uint8_t> rows(size_t(width) * size_t(height + 2 * radius));
    for (int32_t row = 0; row < height + 2 * radius; ++row) {
        const uint8_t* in = InputAt(*record, band->top - radius + row, band->left - radius);
        uint8_t* out = &rows[size_t(row) * size_t(width)];
        std::copy_n(in, width, out);
        for (int32_t shift = 1; shift <= 2 * radius; ++shift)
            for (int32_t i = 0; i < width; ++i) out[i] = Extreme::Of(out[i], in[i + shift]);
    }
    for (int32_t row = 0; row < height; ++row) {
        uint8_t* out = OutputAt(*record, band->top + row, band->left);
        std::copy_n(&rows[size_t(row) * size_t(width)], width, out);
        for (int32_t shift = 1; shift <= 2 * radius; ++shift) {
            const uint8_t* in = &rows[size_t(row + shift) * size_t(width)];
            for (int32_t i = 0; i < width; ++i) out[i] = Extreme::Of(out[i], in[i]);
        }
    }
}

// Colours lie over white as far as an image is transparent: where they become lighter, less of them is there.
template <class Extreme, class Opposite>
void ExtremePlane(const ShortRect* band, FilterRecord* record, void* data) {
    const bool isTransparency = record->outLoPlane == record->planes;
    (isTransparency ? ExtremeBand<Opposite> : ExtremeBand<Extreme>)(band, record, data);
}

// The sums of the columns move down row by row, the sum of the square along them.
void AveragePlane(const ShortRect* band, FilterRecord* record, void*) {
    const int32_t radius = RadiusOf(*record), side = 2 * radius + 1, width = band->right - band->left;
    std::vector<int32_t> columns(size_t(width + 2 * radius));
    const auto add = [&](int32_t row, int32_t sign) {
        const uint8_t* in = InputAt(*record, row, band->left - radius);
        for (size_t i = 0; i < columns.size(); ++i) columns[i] += sign * in[i];
    };
    for (int32_t row = band->top - radius; row < band->top + radius; ++row) add(row, 1);
    // Multiplying by 2^32 / n, rounded up, divides sums as small as these exactly.
    const uint64_t reciprocal = ((uint64_t(1) << 32) + uint64_t(side * side) - 1) / uint64_t(side * side);
    for (int32_t row = band->top; row < band->bottom; ++row) {
        add(row + radius, 1);
        uint8_t* out = OutputAt(*record, row, band->left);
        int32_t sum = 0;
        for (int32_t i = 0; i < side - 1; ++i) sum += columns[size_t(i)];
        for (int32_t i = 0; i < width; ++i) {
            sum += columns[size_t(i + side - 1)];
            out[i] = uint8_t(uint64_t(sum) * reciprocal >> 32);
            sum -= columns[size_t(i)];
        }
        add(row - radius, -1);
    }
}

// The values of the square, with their median kept while it moves.
class Window {
public:
    explicit Window(int32_t side) : middle(side * side / 2) {}

    void Add(uint8_t value) {
        ++counts[value];
        below += value < median;
    }
    void Remove(uint8_t value) {
        --counts[value];
        below -= value < median;
    }
    uint8_t Median() {
        while (below > middle) below -= counts[--median];
        while (below + counts[median] <= middle) below += counts[median++];
        return uint8_t(median);
    }

private:
    int32_t middle; // its place among the sorted values
    int16_t counts[256] = {};
    int32_t median = 0, below = 0;
};

template <bool keepsSimilar> void MedianPlane(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<RankFilterParams>(*record);
    const int32_t radius = settings.radius, side = 2 * radius + 1, width = band->right - band->left;
    for (int32_t row = band->top; row < band->bottom; ++row) {
        const uint8_t* corner = InputAt(*record, row - radius, band->left - radius);
        const uint8_t* here = InputAt(*record, row, band->left);
        uint8_t* out = OutputAt(*record, row, band->left);
        const ptrdiff_t rowBytes = record->inRowBytes;
        Window window(side);
        for (int32_t y = 0; y < side; ++y)
            for (int32_t x = 0; x < side; ++x) window.Add(corner[y * rowBytes + x]);
        for (int32_t i = 0; i < width; ++i) {
            const uint8_t value = window.Median();
            if (!keepsSimilar || std::abs(here[i] - value) > settings.threshold) out[i] = value;
            if (i == width - 1) break;
            for (int32_t y = 0; y < side; ++y) {
                window.Remove(corner[y * rowBytes + i]);
                window.Add(corner[y * rowBytes + i + side]);
            }
        }
    }
}

// They are only kept for as long as the host repeats the filter, never stored.
constexpr SettingsLayout kNotStored = LayoutOf<RankFilterParams>(0);
} // namespace

#define RANK_FILTER(filter, propertyList, filterTexts, dialogId, table, worker)                              \
    const Filter filter = {.id = propertyList,                                                               \
                           .entry = EntryOf<filter>,                                                         \
                           .texts = filterTexts,                                                             \
                           .settings = kNotStored,                                                           \
                           .parameters = table,                                                              \
                           .dialog = dialogId,                                                               \
                           .countPlanes = CountAllPlanes,                                                    \
                           .selectInput = InputWithRadius,                                                   \
                           .work = WorkInBands<worker>}
RANK_FILTER(maximum, 16510, kMaximumTexts, 5236, kParameters, (ExtremePlane<Larger, Smaller>));
RANK_FILTER(minimum, 16520, kMinimumTexts, 5240, kParameters, (ExtremePlane<Smaller, Larger>));
RANK_FILTER(median, 16110, kMedianTexts, 5258, kParameters, MedianPlane<false>);
RANK_FILTER(average, 16030, kAverageTexts, 5262, kParameters, AveragePlane);
RANK_FILTER(dustAndScratches, 16120, kDustAndScratchesTexts, 5283, kDustParameters, MedianPlane<true>);

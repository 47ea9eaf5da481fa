#include "TOOLPROJ/pixelfx/Filters.h"

// One row for each filter, in the order in which they are registered.
#define FILTERS(ROW)                                                                                         \
    ROW(gaussianBlur)                                                                                        \
    ROW(average)                                                                                             \
    ROW(median)                                                                                              \
    ROW(dustAndScratches)                                                                                    \
    ROW(despeckle)                                                                                           \
    ROW(addNoise)                                                                                            \
    ROW(maximum)                                                                                             \
    ROW(minimum)                                                                                             \
    ROW(ripple)                                                                                              \
    ROW(spherize)                                                                                            \
    ROW(twirl)                                                                                               \
    ROW(clouds)                                                                                              \
    ROW(wheel)                                                                                               \
    ROW(emboss)                                                                                              \
    ROW(histogram)                                                                                           \
    ROW(fill)                                                                                                \
    ROW(desaturate)                                                                                          \
    ROW(hueSaturation)                                                                                       \
    ROW(levels)                                                                                              \
    ROW(curves)                                                                                              \
    ROW(brightnessContrast)                                                                                  \
    ROW(colorBalance)                                                                                        \
    ROW(colorEqualization)                                                                                   \
    ROW(invert)                                                                                              \
    ROW(threshold)                                                                                           \
    ROW(posterize)                                                                                           \
    ROW(analyzer)

#define DECLARE(filter) extern const Filter filter;
FILTERS(DECLARE)

std::span<const Filter* const> AllFilters() {
#define ADDRESS(filter) &filter,
    static constexpr const Filter* kFilters[] = {FILTERS(ADDRESS)};
    return kFilters;
}

const Filter* FindFilter(int32_t propertyListId) {
    for (const Filter* filter : AllFilters())
        if (filter->id == propertyListId) return filter;
    return nullptr;
}

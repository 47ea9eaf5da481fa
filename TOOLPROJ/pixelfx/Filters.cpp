#include "TOOLPROJ/pixelfx/Filters.h"

// One row for each filter, in the order in which they are registered.
#define FILTERS(ROW)                                                                                         \
    ROW(blur)                                                                                                \
    ROW(blurMore)                                                                                            \
    ROW(gaussianBlur)                                                                                        \
    ROW(average)                                                                                             \
    ROW(addNoise)                                                                                            \
    ROW(median)                                                                                              \
    ROW(dustAndScratches)                                                                                    \
    ROW(despeckle)                                                                                           \
    ROW(clouds)                                                                                              \
    ROW(wheel)                                                                                               \
    ROW(sharpen)                                                                                             \
    ROW(sharpenMore)                                                                                         \
    ROW(sharpenEdges)                                                                                        \
    ROW(unsharpMask)                                                                                         \
    ROW(solarize)                                                                                            \
    ROW(traceContour)                                                                                        \
    ROW(emboss)                                                                                              \
    ROW(spherize)                                                                                            \
    ROW(custom)                                                                                              \
    ROW(maximum)                                                                                             \
    ROW(minimum)                                                                                             \
    ROW(highPass)                                                                                            \
    ROW(offset)                                                                                              \
    ROW(deInterlace)                                                                                         \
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
    ROW(ripple)                                                                                              \
    ROW(twirl)                                                                                               \
    ROW(motionBlur)                                                                                          \
    ROW(radialBlur)                                                                                          \
    ROW(zoomBlur)                                                                                            \
    ROW(blurEdges)                                                                                           \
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

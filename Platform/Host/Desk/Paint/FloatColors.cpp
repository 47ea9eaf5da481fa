#include "Platform/Host/Desk/Paint/FloatColors.h"

#include "Core/API/HostServices.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <utility>

namespace {
// The colour nearest to another one that a pixel over white may have.
uint8_t NearestColor(int32_t pixel, int32_t opacity, int32_t other) {
    if (!opacity) return uint8_t(other);
    const int32_t shown = std::clamp(pixel + opacity - 255, 0, opacity);
    return uint8_t(std::clamp(other, std::max(shown - 1, 0) * 255 / opacity,
                              std::min((shown + 1) * 255 / opacity, 255)));
}

// Calls take(place, beside) for all that isn't known yet, going on from what is.
template <class Take> void Spread(std::vector<uint8_t> isKnown, size_t columns, Take take) {
    const size_t rows = isKnown.size() / columns;
    const auto spread = [&](size_t from, ptrdiff_t step, size_t count) {
        for (ptrdiff_t i = 1, at = ptrdiff_t(from) + step; i < ptrdiff_t(count); ++i, at += step) {
            const auto place = size_t(at), beside = size_t(at - step);
            if (!isKnown[place] && isKnown[beside]) isKnown[place] = 1, take(place, beside);
        }
    };
    for (size_t start = 0; start < isKnown.size(); start += columns)
        spread(start, 1, columns), spread(start + columns - 1, -1, columns);
    for (size_t column = 0; column < columns; ++column)
        spread(column, ptrdiff_t(columns), rows),
            spread(isKnown.size() - columns + column, -ptrdiff_t(columns), rows);
}
} // namespace

std::vector<uint8_t> ColorsWithoutWhite(const ImageDoc& image, int32_t channel, const PixelRect& area,
                                        const std::vector<uint8_t>& opacity) {
    constexpr uint8_t kSure = 128;
    const std::vector<uint8_t> pixels = Pixels(*FindChannel(image.channels[channel].channel), area);
    const uint8_t most = std::ranges::max(opacity);
    if (std::ranges::min(opacity) == 255 || most == 0) return pixels;
    const int32_t rows = area.bottom - area.top, columns = area.right - area.left;
    const bool isMatted = HasMatte(image.mode);
    std::vector<uint8_t> colors = pixels, isKnown(pixels.size());
    if (isMatted)
        hostGlobals->hostServices->imageOps->UnmatteRows(rows, columns, pixels.data(), columns,
                                                         opacity.data(), columns, colors.data(), columns);
    const uint8_t least = isMatted ? std::min(most, kSure) : uint8_t(1);
    std::ranges::transform(opacity, isKnown.begin(), [&](uint8_t level) { return level >= least; });
    Spread(std::move(isKnown), size_t(columns), [&](size_t place, size_t beside) {
        colors[place] = NearestColor(pixels[place], opacity[place], colors[beside]);
    });
    return colors;
}

std::vector<uint8_t> OpacityIn(ImageRef image, const PixelRect& area) {
    if (const Channel* opacity = MaskChannelOf(image)) return Pixels(*opacity, area);
    return std::vector<uint8_t>(size_t(area.bottom - area.top) * size_t(area.right - area.left), 255);
}

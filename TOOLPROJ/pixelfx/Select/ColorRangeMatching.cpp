#include "TOOLPROJ/pixelfx/Select/ColorRangeMatching.h"

#include "Core/API/ImageDocs.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/raster/Rows.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

void BuildFalloffTable(FalloffTable* table, int16_t fuzziness) {
    const int32_t reach = std::clamp<int32_t>(fuzziness, 0, kMostFuzziness);
    *table = {};
    table->values[0] = 255;
    for (int32_t i = 1; i <= reach; ++i)
        table->values[i] = uint8_t(255 * std::exp(-std::pow(2.0 * i / reach, 2)) + 0.5);
}

bool IsTone(SelectMode mode) {
    return mode >= kSelectHighlights && mode <= kSelectShadows;
}

SampleBox BoxOfTone(SelectMode mode) {
    SampleBox box;
    for (auto& component : box.components) {
        if (mode == kSelectHighlights)
            component = {190, 255};
        else if (mode == kSelectMidtones)
            component = {104, 152};
        else
            component = {0, 66};
    }
    return box;
}

namespace {
template <class Member> void ForEachPixel(const RangeRows& pixels, int32_t pixelBytes, Member member) {
    for (int32_t row = 0; row < pixels.rows; ++row) {
        const uint8_t* source = pixels.source + ptrdiff_t(row) * pixels.sourceRowBytes;
        uint8_t* members = pixels.members + ptrdiff_t(row) * pixels.memberRowBytes;
        for (int32_t column = 0; column < pixels.columns; ++column, source += pixelBytes)
            members[column] = member(source);
    }
}

// Every component counts: the one that lies farthest outside decides.
void MatchSampleBox(const RangeRows& pixels, int32_t pixelBytes, const SampleBox& box,
                    const FalloffTable& falloff) {
    uint8_t distances[3][256];
    for (int32_t component = 0; component < 3; ++component) {
        const auto [low, high] = box.components[component];
        for (int32_t value = 0; value < 256; ++value)
            distances[component][value] = uint8_t(value < low    ? low - value
                                                  : value > high ? value - high
                                                                 : 0);
    }
    ForEachPixel(pixels, pixelBytes, [&](const uint8_t* color) {
        return falloff
            .values[std::max({distances[0][color[0]], distances[1][color[1]], distances[2][color[2]]})];
    });
}

void MatchSampledColors(const ColorRange& range, const RangeRows& pixels, int32_t pixelBytes) {
    FalloffTable falloff;
    BuildFalloffTable(&falloff, range.fuzziness);
    MatchSampleBox(pixels, pixelBytes, range.box, falloff);
}

void MatchTones(SelectMode mode, const RangeRows& pixels, int32_t pixelBytes, bool byLightness) {
    constexpr int16_t kFuzziness = 38;
    SampleBox box = BoxOfTone(mode);
    if (byLightness) box.components[1] = box.components[2] = {0, 255};
    FalloffTable falloff;
    BuildFalloffTable(&falloff, kFuzziness);
    MatchSampleBox(pixels, pixelBytes, box, falloff);
}

// A colour belongs to a family by how much its own components exceed the others.
template <int32_t first, int32_t second, int32_t third>
void MatchPrimary(const RangeRows& pixels, int32_t pixelBytes) {
    ForEachPixel(pixels, pixelBytes, [](const uint8_t* color) {
        return uint8_t(std::max(color[first] - std::max(color[second], color[third]), 0));
    });
}
template <int32_t first, int32_t second, int32_t third>
void MatchSecondary(const RangeRows& pixels, int32_t pixelBytes) {
    ForEachPixel(pixels, pixelBytes, [](const uint8_t* color) {
        return uint8_t(std::max(std::min(color[first], color[second]) - color[third], 0));
    });
}

void MatchFamily(SelectMode mode, const RangeRows& pixels, int32_t pixelBytes) {
    enum { kRed, kGreen, kBlue };
    switch (mode) {
    case kSelectReds:
        return MatchPrimary<kRed, kGreen, kBlue>(pixels, pixelBytes);
    case kSelectYellows:
        return MatchSecondary<kRed, kGreen, kBlue>(pixels, pixelBytes);
    case kSelectGreens:
        return MatchPrimary<kGreen, kRed, kBlue>(pixels, pixelBytes);
    case kSelectCyans:
        return MatchSecondary<kGreen, kBlue, kRed>(pixels, pixelBytes);
    case kSelectBlues:
        return MatchPrimary<kBlue, kRed, kGreen>(pixels, pixelBytes);
    case kSelectMagentas:
        return MatchSecondary<kRed, kBlue, kGreen>(pixels, pixelBytes);
    default:
        return;
    }
}

template <class Strength> void MatchLabFamily(const RangeRows& pixels, Strength strength) {
    ForEachPixel(pixels, 3, [=](const uint8_t* color) {
        return uint8_t(std::clamp(strength(color[1] - 128, color[2] - 128) * 255 / 127, 0, 255));
    });
}

void MatchRgbColors(const ColorRange& range, const RangeRows& pixels, int32_t pixelBytes) {
    if (IsTone(range.mode))
        MatchTones(range.mode, pixels, pixelBytes, false);
    else
        MatchFamily(range.mode, pixels, pixelBytes);
}

void MatchRgbRange(const ColorRange& range, const RangeRows& pixels) {
    if (range.mode == kSelectSampledColors)
        MatchSampledColors(range, pixels, 3);
    else if (range.mode == kSelectOutOfGamut)
        hostGlobals->hostServices->imageModes->MarkOutOfGamutRgbRows(
            pixels.rows, pixels.columns, pixels.source, pixels.sourceRowBytes, 3, 1, pixels.members,
            pixels.memberRowBytes);
    else
        MatchRgbColors(range, pixels, 3);
}

void MatchCmykRange(const ColorRange& range, const RangeRows& pixels) {
    if (range.mode == kSelectSampledColors)
        MatchSampledColors(range, pixels, 3);
    else
        MatchRgbColors(range, pixels, 4);
}

void MatchLabRange(const ColorRange& range, const RangeRows& pixels) {
    switch (range.mode) {
    case kSelectSampledColors:
        return MatchSampledColors(range, pixels, 3);
    case kSelectYellows:
        return MatchLabFamily(pixels, [](int32_t a, int32_t b) { return b - std::abs(a); });
    case kSelectGreens:
        return MatchLabFamily(pixels, [](int32_t a, int32_t b) { return -a - std::abs(b); });
    case kSelectBlues:
        return MatchLabFamily(pixels, [](int32_t a, int32_t b) { return -b - std::abs(a); });
    case kSelectMagentas:
        return MatchLabFamily(pixels, [](int32_t a, int32_t b) { return a - std::abs(b); });
    case kSelectOutOfGamut:
        return hostGlobals->hostServices->imageModes->MarkOutOfGamutLabRows(
            pixels.rows, pixels.columns, pixels.source, pixels.sourceRowBytes, 3, 1, pixels.members,
            pixels.memberRowBytes);
    default:
        if (IsTone(range.mode)) MatchTones(range.mode, pixels, 3, true);
    }
}

// One byte a pixel: the 256 colours that it can stand for are matched once.
void MatchByTable(const ColorRange& range, const uint8_t (&colors)[256][3], const RangeRows& pixels) {
    uint8_t table[256] = {};
    const RangeRows entries{1, 256, colors[0], sizeof colors, table, sizeof table};
    if (range.mode == kSelectSampledColors)
        MatchSampledColors(range, entries, 3);
    else
        MatchRgbColors(range, entries, 3);
    ApplyLookupTable(pixels.rows, pixels.columns, pixels.source, pixels.sourceRowBytes, pixels.members,
                     pixels.memberRowBytes, table);
}

void MatchIndexedRange(const ColorRange& range, const uint8_t* palette, const RangeRows& pixels) {
    uint8_t colors[256][3];
    for (int32_t entry = 0; entry < 256; ++entry)
        for (int32_t component = 0; component < 3; ++component)
            colors[entry][component] = palette[component * 256 + entry];
    MatchByTable(range, colors, pixels);
}

void MatchGrayRange(const ColorRange& range, const RangeRows& pixels) {
    if (range.mode != kSelectSampledColors && !IsTone(range.mode)) return;
    uint8_t levels[256][3];
    for (int32_t level = 0; level < 256; ++level) std::fill_n(levels[level], 3, uint8_t(level));
    // Of colours that were sampled in another image the lightness counts.
    ColorRange lightness = range;
    lightness.box.components[1] = lightness.box.components[2] = range.box.components[0];
    MatchByTable(lightness, levels, pixels);
}
} // namespace

void MatchColorRange(const ColorRange& range, ImageMode imageMode, const uint8_t* palette,
                     const RangeRows& pixels) {
    switch (imageMode) {
    case kGrayMode:
    case kDuotoneMode:
        return MatchGrayRange(range, pixels);
    case kIndexedMode:
        if (range.mode != kSelectOutOfGamut) MatchIndexedRange(range, palette, pixels);
        return;
    case kRgbMode:
        return MatchRgbRange(range, pixels);
    case kCmykMode:
        if (range.mode != kSelectOutOfGamut) MatchCmykRange(range, pixels);
        return;
    case kLabMode:
        return MatchLabRange(range, pixels);
    default:
        return;
    }
}

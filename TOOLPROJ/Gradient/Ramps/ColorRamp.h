// A gradient's stops as a table of evenly spaced colours, from which all drawing takes them.
#pragma once

#include "TOOLPROJ/Gradient/Records/Gradient.h"

#include <array>

// The entries of a ramp for pixels, and of the one that a record keeps.
constexpr int32_t kFullRamp = 256;

// ViewSettings.outputFlags.
constexpr uint32_t kSeparations = 0x1, kSpotsAsProcess = 0x80;
constexpr uint32_t kOverprint = 0x8;

// 256 reds, 256 greens and 256 blues; for a transparency 256 greys, and the rest unused.
using ColorTable = std::array<uint8_t, 3 * kFullRamp>;
using ByteTable = std::array<uint8_t, kFullRamp>;

struct RampEntry {
    ColorSpec color;
    int32_t coverage; // 0 to 0xffff
};
using ColorRamp = std::vector<RampEntry>;

// `t` is a 16.16 fraction of the way from a to b.
int32_t Lerp16(int32_t a, int32_t b, Fixed t);
int32_t Lerp8(int32_t a, int32_t b, float t);

// Round the colour circle, in the direction that kGradientHueBackward gives; once round for equal hues.
HSVColor BlendHues(HSVColor from, HSVColor to, Fixed t, uint32_t flags);

// Whether a stop's colour is given other than in process inks.
bool NeedsRgbRamp(const Gradient& gradient);

// Whether the colours are blended as light; else as process inks.
bool BlendsInRgb(const Gradient& gradient);

ColorRamp BuildColorRamp(const Gradient& gradient, int32_t count);

ColorTable RampRgbPlanes(const ColorRamp& ramp);
ColorTable RampGreyBytes(const ColorRamp& ramp);

// The full ramp as planes: the record's own when that is valid.
ColorTable RampPlanes(const Gradient& gradient);
void RefreshRampCache(Gradient& gradient);

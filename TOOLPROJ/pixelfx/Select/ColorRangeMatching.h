// How far the colour of each pixel belongs to a range of colours: 255 fully, 0 not at all.
#pragma once

#include "Core/API/PixelMap.h"

enum SelectMode : int16_t {
    kSelectSampledColors = 1,
    kSelectReds = 2,
    kSelectYellows = 3,
    kSelectGreens = 4,
    kSelectCyans = 5,
    kSelectBlues = 6,
    kSelectMagentas = 7,
    kSelectHighlights = 8,
    kSelectMidtones = 9,
    kSelectShadows = 10,
    kSelectOutOfGamut = 11,
};

constexpr int16_t kMostFuzziness = 200;

// The sampled colours: from the lowest to the highest value of each component, both included.
struct SampleBox {
    struct {
        uint8_t low = 127, high = 126; // nothing sampled yet
    } components[3];
};
static_assert(sizeof(SampleBox) == 6); // written to files

struct ColorRange {
    SelectMode mode = kSelectSampledColors;
    int16_t fuzziness = 40; // how far outside of the box a sampled colour still counts
    SampleBox box;
};

// Membership by the distance from the box.
struct FalloffTable {
    uint8_t values[256];
};
void BuildFalloffTable(FalloffTable* table, int16_t fuzziness);

// Highlights, midtones and shadows are fixed boxes.
bool IsTone(SelectMode mode);
SampleBox BoxOfTone(SelectMode mode);

struct RangeRows {
    int32_t rows, columns;
    const uint8_t* source; // interleaved pixels
    int32_t sourceRowBytes;
    uint8_t* members; // a byte for each pixel
    int32_t memberRowBytes;
};

// Sampled colours are matched in Lab, three bytes a pixel, also those of RGB and CMYK images; grey levels and
// palette colours are compared as they are. An image has no modes but those of its Select menu: others leave
// the members as they were. The palette is that of an indexed image.
void MatchColorRange(const ColorRange& range, ImageMode imageMode, const uint8_t* palette,
                     const RangeRows& pixels);

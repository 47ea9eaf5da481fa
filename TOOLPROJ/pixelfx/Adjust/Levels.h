// The settings of the Levels filter, which its pixel work, its dialog and its files share.
#pragma once

#include "TOOLPROJ/kits/raster/Histogram.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter levels;

constexpr int32_t kLevelsEntries = 27;

// The adjustment of one entry of the channel menu. The input levels between black and white are spread over
// the output levels, by the gamma.
struct LevelsChannel {
    double gamma;
    uint8_t inputBlack, inputWhite, outputBlack, outputWhite;
    uint8_t map[256];
    uint8_t composedMap[256]; // followed by the map of the composite
};

struct LevelsSettings {
    int16_t currentEntry; // the one that the dialog shows
    LevelsChannel entries[kLevelsEntries];
    uint8_t showDialog;
    HistogramStats histograms[kLevelsEntries]; // of the image, counted anew for each dialog
    int32_t unused;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(LevelsSettings) == 43232);

// Of the filter's parameters: after the current entry, five for each entry.
enum LevelsValue { kGamma, kInputBlack, kInputWhite, kOutputBlack, kOutputWhite, kLevelsValues };
const FilterParameter& LevelsParameter(int32_t entry, LevelsValue value);

bool LevelsDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data);

void SaveLevelsFile(FilterDialog& dialog);
bool LoadLevelsFile(FilterDialog& dialog);

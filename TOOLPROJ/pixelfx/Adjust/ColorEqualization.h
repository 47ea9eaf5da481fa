// The settings of the Color Equalization filter, which its pixel work and its dialog share.
#pragma once

#include "TOOLPROJ/kits/raster/HueAdjustment.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter colorEqualization;

// How much the saturation changes at a hue, in percent of its whole range.
struct HueControlPoint {
    int16_t value, hue;
};
constexpr int32_t kHuePoints = 13; // the last one is the first one again, a turn later
constexpr int32_t kPointDistance = kHues / (kHuePoints - 1);

struct EqualizationSettings {
    HueControlPoint points[kHuePoints];
    int16_t hueTable[kHues + 1]; // the values in between
    uint8_t showDialog;
    int32_t previewOn;
};
static_assert(sizeof(EqualizationSettings) == 780);

bool EqualizationDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data);

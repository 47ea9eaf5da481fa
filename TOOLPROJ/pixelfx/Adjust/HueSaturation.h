// The settings of the Hue/Saturation filter, which its pixel work, its dialog and its files share.
#pragma once

#include "TOOLPROJ/kits/raster/HueAdjustment.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter hueSaturation;

enum HueRange { kMaster, kReds, kYellows, kGreens, kCyans, kBlues, kMagentas, kHueRanges };

struct HueSaturationSettings {
    int32_t colorize; // give every pixel one hue and saturation
    int32_t showDialog;
    int16_t currentRange; // the one that the dialog shows
    HueAdjustment ranges[kHueRanges];
    HueAdjustment colorizeColor; // its lightness is added to that of the pixel
    int16_t unused;
    HueAdjustment hueTable[kHues]; // the ranges together, for each degree
    int32_t previewOn;
};
static_assert(sizeof(HueSaturationSettings) == 2224);

// Pixels of three planes, Lab or RGB.
void ProcessHueSaturationPixels(PixelBlock pixels, const HueSaturationSettings& settings, bool isLab);

bool HueSaturationDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data);

void SaveHueSaturationFile(FilterDialog& dialog);
bool LoadHueSaturationFile(FilterDialog& dialog);

// What the host asks the owner of a kind of fill about its records.
#pragma once

#include "Core/API/ZVTOOL.h"

int32_t GetFillOpacity(const void* record);
void TellTransparency(FillTransparencyParams& params);
Status ListSpotColors(FillSpotColorsParams& params);
void EnumerateColors(const FillEnumColorsParams& params, const int32_t* size); // the size may be null
Status ConvertFillIn(FillConvertParams& params);
Status ConvertFillOut(FillConvertParams& params);

// A brush's stamp on the coverage of a stroke. Where the stamp is 0 nothing changes.
#pragma once

#include "Core/API/Types.h"

using StampCoverage = void(int32_t rows, int32_t columns, const uint8_t* stamp, uint8_t* coverage,
                           int32_t stampRowBytes, int32_t coverageRowBytes, uint8_t strength);
StampCoverage StampCoverageHard;    // up to the strength at once
StampCoverage StampCoverageToLevel; // towards the strength, as far as the stamp says
StampCoverage StampCoverageBuildUp; // towards full coverage, at the strength as a rate

// Moves a stamp right and down by the fraction of a position plus one half, in sixteenths of a pixel. The
// result has one more row and column, and the same sum.
void ShiftStampSubpixel(Fixed x, Fixed y, int32_t rows, int32_t columns, const uint8_t* stamp,
                        int32_t stampRowBytes, uint8_t* out, int32_t outRowBytes);

// Lengths as numbers of a unit, and back.
#pragma once

#include "Core/API/ZVTOOL.h"

inline double ComputeFixedRatio(Fixed length, Fixed unit) {
    return host->ConvertFixedToDouble(length) / host->ConvertFixedToDouble(unit);
}

inline Fixed ScaleFixed(double factor, Fixed unit) {
    return host->ConvertDoubleToFixed(host->ConvertFixedToDouble(unit) * factor);
}

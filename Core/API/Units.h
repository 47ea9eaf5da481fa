// The unit that a document's lengths are shown in.
#pragma once

#include "Core/API/Documents.h"

#include <cmath>

// Points in one unit. The record counts in 1/65536 point, which is too coarse for a metric unit: what is
// nearly a whole number of millimetres is just that.
inline double PointsPerUnit(const DocumentRecord& document) {
    constexpr double kMillimetre = 72 / 25.4, kCoarseness = 1.0 / kFixedOne;
    if (document.measuringUnit <= 0 || document.unitCount <= 0) return 1;
    const double stored = document.measuringUnit * kCoarseness;
    const double metric = std::round(stored / kMillimetre) * kMillimetre;
    return (std::abs(metric - stored) < kCoarseness ? metric : stored) / document.unitCount;
}

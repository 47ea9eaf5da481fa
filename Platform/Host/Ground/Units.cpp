#include "Platform/Host/Ground/Units.h"

#include "Core/API/Units.h"
#include "Platform/Host/Ground/Tables.h"

#include <cmath>
#include <cstdio>

static double UnitSize() {
    const DocumentRecord* document = hostGlobals->currentDocument;
    return document ? PointsPerUnit(*document) : 1;
}

double PointsToUnits(double points) {
    return points / UnitSize();
}

double UnitsToPoints(double units) {
    return units * UnitSize();
}

std::string FormatLength(double points) {
    const DocumentRecord* document = hostGlobals->currentDocument;
    const int precision = document ? document->precision : 0;
    const int decimals = precision > 0 ? int(std::lround(std::log10(precision))) : 4;
    char text[64];
    std::snprintf(text, sizeof text, "%.*f", decimals, PointsToUnits(points));
    return document ? std::string(text) + document->unitLabel : text;
}

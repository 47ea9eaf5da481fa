// Lengths and angles as text, in code page 1252.
#pragma once

#include "Core/API/Dimensions.h"

#include <string>

namespace measure {

struct NumberFormat {
    int16_t precision = 2; // as in DimSettings
    char separator = '.';
    std::string symbol{};
    double unitsPerPoint = 1;
    int16_t angleUnits = kDimDegrees;
};

// With the decimals of the precision, or in sixteenths; without a symbol.
std::string FormatNumber(double value, const NumberFormat& format);

// With the symbol, and a blank at the end. Fractions with the inch or foot mark become feet and inches.
std::string FormatLength(double points, const NumberFormat& format);
std::string FormatAngle(double degrees, const NumberFormat& format);

std::string EndWithBlank(std::string text);

} // namespace measure

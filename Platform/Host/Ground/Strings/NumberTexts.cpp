// Numbers as text and back, without regard to the locale that the program runs in.
#include "Platform/Host/Ground/Strings/Strings.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Units.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdlib>
#include <string>

namespace {
void FormatNumber(double value, uint8_t* string, int16_t decimals) {
    StoreString(WriteNumber(value, decimals), string);
}

void FixedToPascalString(Fixed value, uint8_t* string, int32_t precision) {
    precision = std::max(precision, 1);
    const int64_t size = std::abs(int64_t(value));
    const int64_t rounded = (size * precision + kFixedOne / 2) / kFixedOne;
    std::string text = value < 0 && rounded ? "-" : "";
    text += std::to_string(rounded / precision);

    std::string decimals = std::to_string(precision + rounded % precision).substr(1);
    decimals.erase(decimals.find_last_not_of('0') + 1);
    if (!decimals.empty()) text += hostGlobals->decimalSeparator + decimals;
    StoreString(text, string);
}

double LengthOfUnit(int16_t unit) {
    switch (unit) {
    case 1:
        return 72;
    case 5:
        return 72 / 2.54;
    case 8:
        return 1;
    case 10:
        return 12;
    default:
        return UnitsToPoints(1);
    }
}

void FormatMeasure(double points, int16_t decimals, int16_t unit, uint8_t* string, int32_t) {
    FormatNumber(points / LengthOfUnit(unit), string, decimals);
}

double ParseNumber(const char* text) {
    return ReadNumber(text).value_or(0);
}
} // namespace

std::string WriteNumber(double value, int decimals) {
    char text[400];
    const auto end =
        std::to_chars(text, std::end(text), value, std::chars_format::fixed, std::clamp(decimals, 0, 20));
    std::replace(text, end.ptr, '.', hostGlobals->decimalSeparator);
    return {text, end.ptr};
}

std::optional<double> ReadNumber(const std::string& text) {
    std::string number = text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
    std::replace(number.begin(), number.end(), hostGlobals->decimalSeparator, '.');
    std::replace(number.begin(), number.end(), ',', '.'); // most countries write so
    if (number.starts_with('+')) number.erase(0, 1);
    const size_t first = number.starts_with('-') ? 1 : 0;
    if (first < number.size() && std::isalpha(uint8_t(number[first]))) return {};
    double value = 0;
    const auto end =
        std::from_chars(number.data(), number.data() + number.size(), value, std::chars_format::fixed);
    if (end.ec != std::errc()) return {};
    return value;
}

void BuildNumberTexts(StringProcs& procs) {
    procs.FormatNumber = FormatNumber;
    procs.FixedToPascalString = FixedToPascalString;
    procs.FormatMeasure = FormatMeasure;
    procs.ParseNumber = ParseNumber;
}

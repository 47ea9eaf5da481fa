#include "TOOLPROJ/DimMgr/Layout/Numbers.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/DimMgr/Layout/Geometry.h"

#include <cstdio>

namespace measure {

namespace {

const std::string kFootMark = "'", kInchMark = "\"";
constexpr double kInchesPerFoot = 12, kSixteenths = 16;

// To 1/65536, so that the last bits of a measurement don't decide which way a half is rounded.
double Magnitude(double value) {
    return std::round(std::abs(value) * kFixedOne) / kFixedOne;
}

std::string SignOf(double value) {
    return value < 0 && Magnitude(value) > 0 ? "-" : "";
}

std::string Digits(double whole, int fewest = 1) {
    char text[64];
    std::snprintf(text, sizeof text, "%0*.0f", fewest, whole);
    return text;
}

std::string FormatDecimal(double magnitude, const NumberFormat& format) {
    constexpr int kUsualDecimals = 3;
    const bool isKnown = format.precision >= 1 && format.precision < kDimFractions;
    const int decimals = isKnown ? format.precision - 1 : kUsualDecimals;
    const double multiplier = std::pow(10, decimals), scaled = std::round(magnitude * multiplier);
    const std::string whole = Digits(std::floor(scaled / multiplier));
    return decimals ? whole + format.separator + Digits(std::fmod(scaled, multiplier), decimals) : whole;
}

std::string FormatFraction(double magnitude) {
    const double sixteenths = std::round(magnitude * kSixteenths);
    const double whole = std::floor(sixteenths / kSixteenths);
    int rest = int(std::fmod(sixteenths, kSixteenths)), denominator = int(kSixteenths);
    if (rest == 0) return Digits(whole);
    for (; rest % 2 == 0; rest /= 2) denominator /= 2;
    return (whole > 0 ? Digits(whole) + " " : "") + Digits(rest) + "/" + Digits(denominator);
}

std::string FormatInches(double value) {
    const double all = std::round(Magnitude(value) * kSixteenths) / kSixteenths;
    if (all == 0) return " 0" + kInchMark;
    const double feet = std::floor(all / kInchesPerFoot), inches = std::fmod(all, kInchesPerFoot);
    return (feet > 0 ? " " + SignOf(value) + Digits(feet) + kFootMark : SignOf(value)) +
           (inches > 0 ? FormatFraction(inches) + kInchMark : "");
}

std::string FormatFeet(double value) {
    const double inches = std::round(Magnitude(value) * kInchesPerFoot);
    if (inches == 0) return " 0" + kFootMark;
    const double feet = std::floor(inches / kInchesPerFoot);
    return " " + SignOf(value) + Digits(feet) + kFootMark + (feet > 0 ? "-" : " ") +
           Digits(std::fmod(inches, kInchesPerFoot)) + kInchMark;
}

// A word stands apart from its number.
std::string SymbolOf(const NumberFormat& format) {
    const char first = format.symbol[0];
    const bool isWord = (first >= 'A' && first <= 'Z') || (first >= 'a' && first <= 'z') ||
                        (uint8_t(first) >= 0x80 && IsUTF8(format.symbol) &&
                         IsLetterOrDigit(FromUTF8(format.symbol)[0])); // in another alphabet
    return (isWord ? " " : "") + format.symbol;
}

} // namespace

std::string EndWithBlank(std::string text) {
    if (!text.ends_with(' ')) text += ' ';
    return text;
}

std::string FormatNumber(double value, const NumberFormat& format) {
    return SignOf(value) + (format.precision == kDimFractions ? FormatFraction(Magnitude(value))
                                                              : FormatDecimal(Magnitude(value), format));
}

std::string FormatLength(double points, const NumberFormat& format) {
    const double value = points * format.unitsPerPoint;
    const bool hasFractions = format.precision == kDimFractions;
    if (hasFractions && format.symbol == kInchMark) return EndWithBlank(FormatInches(value));
    if (hasFractions && format.symbol == kFootMark) return EndWithBlank(FormatFeet(value));
    return EndWithBlank(FormatNumber(value, format) + SymbolOf(format));
}

std::string FormatAngle(double degrees, const NumberFormat& format) {
    if (format.angleUnits != kDimMinutes && format.angleUnits != kDimSeconds) {
        const double value = format.angleUnits == kDimRadians ? degrees * kRadiansPerDegree : degrees;
        return FormatNumber(value, format) + SymbolOf(format);
    }
    // Minutes and seconds are cut off, not rounded; still 30 degrees must not come out as 29 and 59.
    constexpr double kSlack = 0.1;
    const double seconds = std::floor(std::abs(degrees) * 3600 + kSlack);
    const std::string text = SignOf(degrees) + Digits(std::floor(seconds / 3600)) + SymbolOf(format) +
                             Digits(std::floor(std::fmod(seconds, 3600) / 60)) + kFootMark;
    return format.angleUnits == kDimSeconds ? text + Digits(std::fmod(seconds, 60)) + kInchMark : text;
}

} // namespace measure

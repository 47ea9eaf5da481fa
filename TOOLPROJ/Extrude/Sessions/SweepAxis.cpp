#include "TOOLPROJ/Extrude/Sessions/SweepAxis.h"

#include <algorithm>
#include <cmath>

namespace extrude {
namespace {
constexpr double kOverhang = 8;

double CentreOf(const SweepAxis& axis) {
    return axis.isVertical ? axis.profile.CentreX() : axis.profile.CentreY();
}

double HalfExtentOf(const SweepAxis& axis) {
    return (axis.isVertical ? axis.profile.Width() : axis.profile.Height()) / 2;
}

// From the axis to the far side of the profile.
double ReachOf(const SweepAxis& axis) {
    const double extent = HalfExtentOf(axis);
    return std::max(extent * (1 + std::abs(axis.Distance())), std::abs(axis.place - CentreOf(axis)));
}
} // namespace

SweepAxis SweepAxis::At(const Area& profile, bool isVertical, double distance) {
    SweepAxis axis{profile, isVertical, 0};
    const double extent = HalfExtentOf(axis);
    // A straight line along the axis has no width, and would be turned into nothing at its own place.
    axis.place =
        CentreOf(axis) + distance * (extent > 0 ? extent : std::max(profile.Width(), profile.Height()) / 2);
    return axis;
}

double SweepAxis::Distance() const {
    const double way = place - CentreOf(*this), extent = HalfExtentOf(*this);
    constexpr double kFarthest = 32767; // as it is for a straight line
    return ToPoints(ToFixed(extent > 0 ? way / extent : way == 0 ? 0 : std::copysign(kFarthest, way)));
}

Area SweepAxis::Line() const {
    if (isVertical) return {place, profile.top - kOverhang, place, profile.bottom + kOverhang};
    return {profile.left - kOverhang, place, profile.right + kOverhang, place};
}

void SweepAxis::Follow(ScreenPoint pointer) {
    const auto [x, y] = pointer;
    const bool isBeside = x <= profile.left || x >= profile.right;
    const double centre = isBeside ? profile.CentreX() : profile.CentreY();
    if (isBeside != isVertical)
        *this = At(profile, isBeside, (isBeside ? x : y) > centre ? 1 : -1);
    else if (isVertical && x > centre)
        place = place < centre ? profile.right : x;
    else if (isVertical)
        place = place > centre ? profile.left : x;
    else if (y > centre)
        place = place < centre || (y < profile.bottom && place > centre) ? profile.bottom : y;
    else
        place = place > centre || (y < centre && y > profile.top && place < centre) ? profile.top : y;
}

Area SweepAxis::Whole() const {
    const double reach = ReachOf(*this);
    if (isVertical) return {place - reach, profile.top, place + reach, profile.bottom};
    return {profile.left, place - reach, profile.right, place + reach};
}

Vec3 SweepAxis::SolidSize() const {
    const double across = std::floor(2 * ReachOf(*this));
    if (isVertical) return {across, std::floor(profile.Height()), across};
    return {std::floor(profile.Width()), across, across};
}
} // namespace extrude

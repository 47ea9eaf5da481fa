#include "TOOLPROJ/Gradient/Palette/Angle.h"

namespace {

Point StartOf(const Gradient& gradient) {
    const bool isCentred = gradient->kind == kGradientDirectional && !gradient.Has(kGradientRelativePoints);
    return isCentred ? Point{0.5, 0.5} : FromFixed(gradient->first);
}

bool HasAngle(const Gradient& gradient) {
    return IsSweepKind(gradient->kind) || gradient->kind == kGradientDirectional;
}

} // namespace

double GetPaletteAngle(const Gradient& gradient) {
    if (!HasAngle(gradient)) return 0;
    const Point step = FromFixed(gradient->second) - StartOf(gradient);
    return std::fmod(std::atan2(-step.x, step.y) * 180 / kPi + 180, 360);
}

void SetPaletteAngle(Gradient& gradient, double degrees) {
    if (!HasAngle(gradient)) return;
    const Point start = StartOf(gradient);
    const double distance = IsSweepKind(gradient->kind) ? Length(FromFixed(gradient->second) - start) : 0.5;
    gradient->second = ToFixed(start + Direction((degrees - 90) * kPi / 180) * distance);
}

#include "TOOLPROJ/Extrude/Shading/Shading.h"

#include <cmath>

namespace extrude {
Color ShadePolygon(const LightingParameters& material, const LightSource& light, const Vec3& normal) {
    const Color own = Unpack(material.color), shining = Unpack(light.color);
    const double facing = Dot3(normal, UnitVector(light.direction));
    Color received = ScaleColor(own, material.ambient);
    if (facing > 0) received = AddColor(received, ScaleColorAlways(shining, facing * material.intensity));
    return MultiplyColor(Interpolate(own, shining, material.intensity), received);
}

double FlatValueOf(const LightSource& light, const Vec3& normal) {
    return std::trunc(Dot3(light.direction, normal));
}

Color ShadeFlat(const LightingParameters& material, double value, double maximum, double minimum) {
    const double part = maximum > minimum ? (value - minimum) * (1 / (maximum - minimum)) : 1;
    return ScaleColorAlways(Unpack(material.color), part);
}
} // namespace extrude

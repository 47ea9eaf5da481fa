#include "TOOLPROJ/Extrude/Shading/Shading.h"

#include <cmath>

namespace extrude {
// Inks are shaded by the light that they leave. Each by itself, they would darken a face twice: the colours,
// and black once more.
static Color InModelOf(const Color& own, const Color& lights) {
    return own.isCMYK ? InksFor(lights) : lights;
}

Color ShadePolygon(const LightingParameters& material, const LightSource& light, const Vec3& normal) {
    const Color plain = Unpack(material.color), own = LightsOf(plain),
                shining = LightsOf(Unpack(light.color));
    const double facing = Dot3(normal, UnitVector(light.direction));
    Color received = ScaleColor(own, material.ambient);
    if (facing > 0) received = AddColor(received, ScaleColorAlways(shining, facing * material.intensity));
    return InModelOf(plain, MultiplyColor(Interpolate(own, shining, material.intensity), received));
}

double FlatValueOf(const LightSource& light, const Vec3& normal) {
    return std::trunc(Dot3(light.direction, normal));
}

Color ShadeFlat(const LightingParameters& material, double value, double maximum, double minimum) {
    const double part = maximum > minimum ? (value - minimum) * (1 / (maximum - minimum)) : 1;
    const Color plain = Unpack(material.color);
    return InModelOf(plain, ScaleColorAlways(LightsOf(plain), part));
}
} // namespace extrude

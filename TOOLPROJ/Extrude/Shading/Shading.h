// The one colour of each face: from what is always there, and from a light that comes from one direction.
#pragma once

#include "TOOLPROJ/Extrude/Geometry/Matrices.h"
#include "TOOLPROJ/Extrude/Shading/Colors.h"

#include <cstdint>

namespace extrude {
// Both records are stored in documents and in the preferences.
struct LightingParameters {
    PackedColor color;
    double ambient = 0.45;
    double intensity = 0.6;
    double unusedFactor = 0.5;
    int32_t unusedMode = 2;
    int32_t isFlat = 0;
    int32_t unusedSwitches[2] = {1, 1};
};

struct LightSource {
    Vec3 position;  // from 0 to 1: left to right, top to bottom, back to front
    Vec3 direction; // in which it shines
    PackedColor color;
};
static_assert(sizeof(LightingParameters) == 64 && sizeof(LightSource) == 72);

// Normals point into the solid. Both colours are of one model.
Color ShadePolygon(const LightingParameters& material, const LightSource& light, const Vec3& normal);

// Flat shading spreads the faces from black to the solid's colour, by a value of each.
double FlatValueOf(const LightSource& light, const Vec3& normal);
Color ShadeFlat(const LightingParameters& material, double value, double maximum, double minimum);
} // namespace extrude

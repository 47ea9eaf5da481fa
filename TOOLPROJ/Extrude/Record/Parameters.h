// What the palette sets of a solid.
#pragma once

#include "Core/API/Colors.h"
#include "TOOLPROJ/Extrude/Record/Record.h"

namespace extrude {
// Stored in the preferences as it is.
struct ExtrudeParameters {
    uint8_t kind = 0;
    uint8_t unused1[7] = {};
    Matrix4 rotation = IdentityMatrix();
    int16_t style = kParallel;
    uint8_t unused138[6] = {};
    double sweepAngle = kUsualSweep;
    int32_t steps = kUsualSteps;
    int32_t unused156 = 0;
    Vec3 size{1, 1, 1};
    LightingParameters material;
    LightSource light;
    ColorSpec objectColor{}, lightColor{};

    void SetObjectColor(const ColorSpec& color);
};
static_assert(sizeof(ExtrudeParameters) == 368 && offsetof(ExtrudeParameters, material) == 184);

// Makes a solid as large as what it fills of its turn, which stays in place.
void FitToSweep(CViewTransforms& view, const RevolutionParameters& before, const RevolutionParameters& after);

// The revolution is that of the first path, null for a solid that isn't one. Writing leaves the rotation, and
// the size unless the sweep changes.
ExtrudeParameters ReadParameters(const ExtrudedObjectRecord& header, const RevolutionParameters* revolution);
void WriteParameters(const ExtrudeParameters& parameters, ExtrudedObjectRecord& header,
                     RevolutionParameters* revolution);
} // namespace extrude

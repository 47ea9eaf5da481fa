// What an extruded object holds, byte for byte as documents store it: a header, then for each path its
// record, the counts of its contours beyond the tenth, and its points.
#pragma once

#include "TOOLPROJ/Extrude/Geometry/ViewTransforms.h"
#include "TOOLPROJ/Extrude/Shading/Shading.h"

#include <optional>
#include <span>
#include <vector>

namespace extrude {
enum Style : int16_t { kParallel = 1, kCircular = 2, kSweep = 3 };

constexpr int32_t kStateNormal = 1;

struct ExtrudedObjectRecord {
    CViewTransforms view;
    int32_t firstPath = 0; // its offset in the record
    int32_t reserved708 = 0;
    int32_t pathCount = 0;
    int32_t scaleAxis = 2; // along which it was stretched last
    int32_t state = kStateNormal;
    int32_t reserved724[2] = {};
    int32_t style = 0; // its low half is a Style
    LightingParameters material;
    LightSource light;
};

constexpr int32_t kVerticalAxis = 1; // any other is horizontal
constexpr int32_t kFewestSteps = 6, kMostSteps = 60, kUsualSteps = 25;
constexpr double kUsualSweep = 180, kFullTurn = 360;

struct RevolutionParameters {
    double axisDistance = 0; // from the profile's centre, in halves of its width or height
    double startAngle = 0, endAngle = kUsualSweep;
    int32_t axis = kVerticalAxis;
    int32_t steps = 0; // its low half
    int32_t isFullCircle = 1;
    int32_t reserved = 0;
};

// ExtrudePathRecord.flags
constexpr int32_t kPathParallel = 1, kPathRevolved = 2, kPathEditBox = 4, kPathOutlined = 8,
                  kPathPolyline = 0x10;
// ExtrudePathRecord.surfaceCount
constexpr int32_t kSidesOnly = 1, kSidesAndCaps = 3;
constexpr int32_t kInlineContours = 10;

struct ExtrudePathRecord {
    RevolutionParameters revolution;
    Vec3 translation, scale{1, 1, 1}; // its place in the solid, in parts of that
    int32_t flags = kPathParallel;
    int32_t surfaceCount = kSidesAndCaps;
    int32_t hasContours = 0; // its low byte
    int32_t contourCount = 0;
    int32_t contourLengths[kInlineContours] = {};
    int32_t pointCount = 0;
    int32_t reserved148[6] = {};
    int32_t nextPath = 0; // its offset in the record, 0 after the last
};
static_assert(sizeof(ExtrudedObjectRecord) == 872 && sizeof(ExtrudePathRecord) == 176);

// A path taken out of a record.
struct ExtrudePath {
    ExtrudePathRecord record;
    std::vector<int32_t> contourLengths; // empty for a plain path
    std::vector<Vec3> points;            // from -1 to 1 within their own bounds
};

struct Solid {
    ExtrudedObjectRecord header;
    std::vector<ExtrudePath> paths;
};

// Nothing when the record is damaged.
std::optional<Solid> ReadSolid(std::span<const uint8_t> record);
// Works out all counts and offsets.
std::vector<uint8_t> WriteSolid(const Solid& solid);

// To the other byte order, from either; of a damaged record as much as can be followed.
void SwapExtrudedRecord(std::span<uint8_t> record);
} // namespace extrude

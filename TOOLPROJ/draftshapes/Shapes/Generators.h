// The outlines that templates give.
#pragma once

#include "TOOLPROJ/draftshapes/Shapes/TechShape.h"

namespace draftshapes {

constexpr int32_t kGroupBlockArrows = 0x54;

enum Direction : int32_t { kDown = 1, kLeft, kUp, kRight };
constexpr bool IsVertical(Direction direction) {
    return direction == kDown || direction == kUp;
}

// Bits of a template's symmetry.
constexpr int32_t kMirrorsVertically = 1, kMirrorsHorizontally = 16;
constexpr int32_t kMirrorsBothWays = kMirrorsVertically | kMirrorsHorizontally;

// Of a block arrow. Each arm is seven straight segments: from the shaft's end (p0) to the head (p1), round
// it (p2, the tip p3, p4, p5), back along the shaft (p6), and on to the next arm.
constexpr size_t kArmPoints = 7 * kSegment;
std::vector<Direction> ArmDirections(const TemplateData& source);

// Empty when the template's outline is missing or damaged.
std::optional<TechShapeRecord> BuildShape(const TemplateData& source);

} // namespace draftshapes

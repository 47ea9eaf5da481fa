// The vertices and faces of each kind.
#include "TOOLPROJ/Extrude/Database/ObjectDB.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"

#include <algorithm>
#include <cmath>

namespace extrude {
void CExtrudedObjectDB::SetupObjVertices(const ExtrudePath& path) {
    for (const double z : {-1, 1})
        for (const Vec3& point : path.points) vertices.push_back({{point.x, point.y, z}, {}});
}

void CExtrudedObjectDB::SetupPolySurfaceInfo() {
    std::vector<bool> beginsContour(profileSize + 1);
    size_t passed = 0;
    for (const int32_t length : contourLengths) beginsContour[passed += size_t(length)] = true;
    for (size_t i = 0; i + 1 < profileSize; ++i)
        AddQuad(i, profileSize + i, profileSize + i + 1, i + 1, beginsContour[i + 1]);
    if (record.surfaceCount != kSidesAndCaps) return;
    AddProfile(kFrontCap, 0, false);
    AddProfile(kBackCap, profileSize,
               contourLengths.empty()); // contours must keep the order of their lengths
}

static RevolutionParameters Limited(RevolutionParameters turn) {
    turn.steps = std::clamp<int32_t>(int16_t(turn.steps), kFewestSteps, kMostSteps);
    if (turn.isFullCircle) {
        turn.startAngle = 0;
        turn.endAngle = kFullTurn;
    }
    return turn;
}

// The profile at each step of its way round the axis.
static std::vector<Vec3> RingsOf(std::span<const Vec3> profile, const RevolutionParameters& turn) {
    const int outwards = turn.axis == kVerticalAxis ? 0 : 1;
    const Box3D box = Bounds3D(profile);
    const double shift = std::abs(turn.axisDistance) * (box.most - box.least)[outwards] / 2;
    const double step = (turn.endAngle - turn.startAngle) / turn.steps;
    std::vector<Vec3> rings;
    double angle = turn.startAngle;
    for (int32_t ring = 0; ring < turn.steps + !turn.isFullCircle; ++ring) {
        const double cosine = std::cos(Radians(angle)), sine = std::sin(Radians(angle));
        for (Vec3 point : profile) {
            const double radius = point[outwards] + shift;
            point[outwards] = cosine * radius;
            point.z = sine * radius;
            rings.push_back(point);
        }
        angle += step;
    }
    return rings;
}

Box3D PartOfTurn(const RevolutionParameters& revolution) {
    if (revolution.isFullCircle) return {{-1, -1, -1}, {1, 1, 1}};
    constexpr Vec3 kProfile[] = {{-1, -1, 0}, {1, 1, 0}};
    Box3D part = Bounds3D(RingsOf(kProfile, Limited(revolution)));
    const double reach = 1 + std::abs(revolution.axisDistance);
    for (const int axis : {revolution.axis == kVerticalAxis ? 0 : 1, 2}) {
        part.least[axis] /= reach;
        part.most[axis] /= reach;
    }
    return part;
}

void CSurfaceRevObjectDB::SetupObjVertices(const ExtrudePath& path) {
    record.revolution = Limited(record.revolution);
    std::vector<Vec3> rings = RingsOf(path.points, record.revolution);
    NormalizeToBounds3D(rings);
    for (const Vec3& point : rings) vertices.push_back({point, {}});
}

void CSurfaceRevObjectDB::SetupPolySurfaceInfo() {
    const auto addBand = [&](size_t ring) {
        const size_t here = ring * profileSize, next = (here + profileSize) % vertices.size();
        for (size_t i = 0; i + 1 < profileSize; ++i) AddQuad(here + i, next + i, next + i + 1, here + i + 1);
    };
    const auto steps = size_t(record.revolution.steps);
    for (size_t ring = 0; ring < steps; ++ring) addBand(ring);
    if (record.revolution.isFullCircle) return;
    addBand(steps - 1); // a sweep has its last band twice
    AddProfile(kFrontCap, 0, false);
    AddProfile(kBackCap, steps * profileSize, true);
}

void CPolyLine3DDB::SetupPolySurfaceInfo() {
    AddProfile(kSides, 0, false);
}
} // namespace extrude

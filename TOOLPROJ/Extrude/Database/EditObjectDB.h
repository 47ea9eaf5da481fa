// The box that stands for a solid while it is turned and stretched, with a handle in the middle of each face.
#pragma once

#include "TOOLPROJ/Extrude/Database/ObjectDB.h"

namespace extrude {
struct CubeFace {
    Vec3 centre;
    int axis;
};
// In the order in which their handles are tried.
constexpr CubeFace kCubeFaces[] = {{{0, 0, 1}, 2}, {{0, 0, -1}, 2}, {{-1, 0, 0}, 0},
                                   {{1, 0, 0}, 0}, {{0, -1, 0}, 1}, {{0, 1, 0}, 1}};

class CEditObjectDB : public CExtrudedObjectDB {
public:
    CEditObjectDB() = default;
    explicit CEditObjectDB(const ExtrudedObjectRecord& header);

    // Each edge that is seen, once.
    void RenderTheObject(Canvas& canvas) const override;

    ZVFixedPoint ProjectCubeCentre() const { return view.ProjectToHost({}); }
    ZVFixedPoint FaceCentre(const CubeFace& face) const { return view.ProjectToHost(face.centre); }
};

// One move of the pointer. Within the circle around the solid it rolls like a ball, outside it spins.
struct EditStep {
    Vec3 direction;          // the way of the pointer, and the ball's radius as z
    double distance, radius; // of the pointer from the centre, and of the circle
    double spinDegrees;
};
void ApplyEditStep(const EditStep& step, CViewTransforms& view);
} // namespace extrude

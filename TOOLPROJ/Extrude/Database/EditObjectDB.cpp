#include "TOOLPROJ/Extrude/Database/EditObjectDB.h"

#include <algorithm>
#include <array>
#include <set>

namespace extrude {
CEditObjectDB::CEditObjectDB(const ExtrudedObjectRecord& header) {
    ExtrudePath box;
    box.record.flags = kPathEditBox | kPathParallel | kPathOutlined;
    box.points = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}, {-1, -1, 0}};
    InitFromSetup(box, header);
}

void CEditObjectDB::RenderTheObject(Canvas& canvas) const {
    constexpr size_t kEdges = 4;
    std::set<std::array<Fixed, 4>> drawn;
    for (const DBPolygon& polygon : polygons) {
        if (!polygon.isVisible) continue;
        const std::vector<ZVFixedPoint> points = PointsOf(polygon, true);
        for (size_t i = 0; i < std::min(kEdges, polygon.count); ++i) {
            const ZVFixedPoint from = points[i], to = points[i + 1];
            const std::array forth{from.v, from.h, to.v, to.h}, back{to.v, to.h, from.v, from.h};
            if (!drawn.insert(std::min(forth, back)).second) continue;
            canvas.DrawHostPolygon(record.flags & kPathOutlined ? Canvas::kFrame : Canvas::kFrameAndFill,
                                   {&points[i], 2}, {});
        }
    }
}

void ApplyEditStep(const EditStep& step, CViewTransforms& view) {
    if (step.distance > step.radius)
        PostRotate(view.orientation, {0, 0, step.spinDegrees});
    else if (step.direction.x != 0 || step.direction.y != 0)
        PostMultiply(view.orientation, AlignZMatrix(step.direction));
    view.RebuildTransforms();
}
} // namespace extrude

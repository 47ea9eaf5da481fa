#include "TOOLPROJ/Extrude/Sessions/EditDrag.h"

#include "TOOLPROJ/Extrude/Drawing/View.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Sessions/Pointer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace extrude {
namespace {
constexpr int kHandleReach = 3;     // pixels
constexpr double kSlowPress = 0.2;  // seconds; after them the solid itself follows, not only its box
constexpr double kSmallestSize = 4; // points

ScreenPoint PixelsOf(ZVFixedPoint point) {
    const ShortPoint pixel = host->DocumentToViewPoint(point);
    return {double(pixel.h), double(pixel.v)};
}

ScreenPoint PointsOf(ZVFixedPoint point) {
    return {ToPoints(point.h), ToPoints(point.v)};
}

ScreenPoint operator-(ScreenPoint a, ScreenPoint b) {
    return {a.x - b.x, a.y - b.y};
}

// Counter-clockwise on the page.
double PointsAngleDegrees(ScreenPoint point, ScreenPoint centre) {
    return Degrees(std::atan2(centre.y - point.y, point.x - centre.x));
}

// The circle around the solid as it is seen from the front, or from above when it is deeper than wide and
// high.
FixedRect ArcBallOf(CViewTransforms view) {
    const bool isDeep = view.size.z > view.size.x && view.size.z > view.size.y;
    view.orientation = RotationMatrixDegrees({isDeep ? 90.0 : 0.0, 0, 0});
    view.RebuildTransforms();
    const Area area = FixedRectToDoubles(GetProjectedSolidBounds(view));
    const double radius = std::hypot(area.Width(), area.Height()) / 2, x = area.CentreX(), y = area.CentreY();
    return DoublesToFixedRect({x - radius, y - radius, x + radius, y + radius});
}

class Drag {
public:
    Drag(ObjectRef object, ZVFixedPoint press)
        : object(object), header(*RecordOf(object)), handle(HitTestEditHandles(object, press)),
          sizeAtStart(header.view.size), ball(ArcBallOf(header.view)),
          centre(PixelsOf(header.view.ProjectToHost({}))), previous(PixelsOf(press)), start(PointsOf(press)),
          pressTime(host->GetTimeSeconds()) {
        if (!handle) return;
        header.scaleAxis = handle->axis;
        arm = PointsOf(header.view.ProjectToHost(handle->centre)) - PointsOf(header.view.ProjectToHost({}));
    }

    bool Run(EditSessionData& session) {
        ShowEditMarks(session, false);
        if (handle) session.editAxis = handle->axis;
        ToggleFeedback();
        FollowPointer(object, [&](ZVFixedPoint point) { Step(point); });
        if (!isSlow) ToggleFeedback();
        if (hasMoved) Commit();
        ShowEditMarks(session, true);
        return hasMoved;
    }

private:
    void Step(ZVFixedPoint point) {
        if (!isSlow) ToggleFeedback();
        if (!std::exchange(hasMoved, true)) isSlow = host->GetTimeSeconds() - pressTime > kSlowPress;
        handle ? Stretch(PointsOf(point)) : Turn(PixelsOf(point));
        if (!isSlow) return ToggleFeedback();
        Commit();
        host->RefreshDocumentViews(0);
    }

    void Turn(ScreenPoint point) {
        const ScreenPoint way = point - previous, out = point - centre;
        const double radius = host->DocumentUnitsToPixels(ToFixed(FixedRectToDoubles(ball).Width() / 2));
        ApplyEditStep({{way.x, way.y, radius},
                       std::hypot(out.x, out.y),
                       radius,
                       PointsAngleDegrees(previous, centre) - PointsAngleDegrees(point, centre)},
                      header.view);
        previous = point;
        ShowRotationAngles(header.view.orientation);
    }

    // The handle stays with the pointer. One of an axis that points at the viewer would have to run away for
    // that, so it is taken for a little longer than it looks.
    void Stretch(ScreenPoint point) {
        constexpr double kShortestArm = 0.1; // of its real length
        const double seen = std::hypot(arm.x, arm.y);
        const ScreenPoint way = point - start;
        const double along = seen > 0 ? (way.x * arm.x + way.y * arm.y) / seen : -way.y;
        const double length = std::max(seen, sizeAtStart[handle->axis] / 2 * kShortestArm);
        const double ratio = length > 0 ? std::abs(1 + along / length) : 1;
        for (int axis = 0; axis < 3; ++axis) {
            const bool follows = axis == handle->axis || host->IsConstrainKeyDown();
            header.view.size[axis] = std::max(sizeAtStart[axis] * (follows ? ratio : 1), kSmallestSize);
        }
        ResetView(header.view);
    }

    void ToggleFeedback() const {
        const FeedbackDrawing drawing(object);
        if (!handle) ViewProcedures().DrawViewOval(kDrawFrame, &ball);
        DrawEditFrame(CEditObjectDB(header));
    }

    void Commit() const {
        const SolidChange change(object);
        *RecordOf(object) = header;
        FitFrameToSolid(object);
    }

    const ObjectRef object;
    ExtrudedObjectRecord header;
    const CubeFace* const handle;
    Vec3 sizeAtStart;
    const FixedRect ball;
    const ScreenPoint centre; // in pixels, as is the next
    ScreenPoint previous;
    const ScreenPoint start; // in points, as is the next
    ScreenPoint arm;         // from the centre to the handle
    const double pressTime;
    bool hasMoved = false, isSlow = false;
};
} // namespace

const CubeFace* HitTestEditHandles(ObjectRef object, ZVFixedPoint point) {
    const ExtrudedObjectRecord* header = RecordOf(object);
    if (!header) return nullptr;
    const auto isNear = [](double way) { return way >= -kHandleReach && way < kHandleReach; };
    for (const CubeFace& face : kCubeFaces) {
        const ScreenPoint way = PixelsOf(point) - PixelsOf(header->view.ProjectToHost(face.centre));
        if (isNear(way.x) && isNear(way.y)) return &face;
    }
    return nullptr;
}

bool DragEditObject(EditSessionData& session, ZVFixedPoint press) {
    host->RefreshDocumentWindow(); // nothing must be painted over the feedback
    return Drag(session.object, press).Run(session);
}
} // namespace extrude

// Where the pointer counts as being while something is dragged in the view: drawn to guides and grid, and
// kept in line with where the drag began.
#include "Platform/Host/Document/Views/Tracking.h"

#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/DragMarks.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {
enum DragConstraint : int32_t { kToSquare = 2, kToDirection = 3 };

struct Tracking {
    ZVFixedPoint origin{};
};

// To a guide that is near, otherwise to the nearest line of the grid.
Fixed Snap(Fixed value, bool toGrid, Fixed spacing, double divisions, const std::vector<Fixed>& guides,
           Fixed reach) {
    for (const Fixed guide : guides)
        if (std::abs(int64_t(value) - guide) <= reach) return guide;
    const double step = spacing / std::max(divisions, 1.0);
    return toGrid && step >= 1 ? ConvertDoubleToFixed(std::round(value / step) * step / kFixedOne) : value;
}
} // namespace

void SnapClickPoint(ZVFixedPoint* point) {
    constexpr int32_t kReach = 4; // pixels
    const Document* document = CurrentDocument();
    const Page* page = document ? document->currentPage : nullptr;
    if (!page) return;
    std::vector<Fixed> horizontal, vertical;
    for (const Guide& guide : page->guides)
        if (page->guidesSnap) (guide.kind == 1 ? horizontal : vertical).push_back(guide.position);
    const PageGrid grid = page->grid.isVisible ? page->grid : PageGrid{};
    *point = {
        Snap(point->v, grid.snapsV, grid.spacingV, grid.divisionsV, horizontal,
             PixelsToDocumentHeight(kReach)),
        Snap(point->h, grid.snapsH, grid.spacingH, grid.divisionsH, vertical, PixelsToDocumentWidth(kReach))};
}

static void Constrain(ZVFixedPoint& point) {
    const ZVFixedPoint origin = State<Tracking>().origin;
    double v = double(point.v) - origin.v, h = double(point.h) - origin.h;
    const double larger = std::max(std::abs(v), std::abs(h)), smaller = std::min(std::abs(v), std::abs(h));
    const bool isStraight = smaller < larger * std::tan(M_PI / 8);
    if (hostGlobals->dragConstraint == kToDirection && isStraight) {
        (std::abs(v) < std::abs(h) ? v : h) = 0;
    } else {
        v = std::copysign(larger, v);
        h = std::copysign(larger, h);
    }
    point = {ConvertDoubleToFixed((origin.v + v) / kFixedOne),
             ConvertDoubleToFixed((origin.h + h) / kFixedOne)};
}

static void GetMouseDocumentPosition(ZVFixedPoint* point, bool isClick) {
    *point = PointerOnPage();
    SnapClickPoint(point);
    const int32_t constraint = hostGlobals->dragConstraint;
    const bool isConstrained = constraint == kToSquare || constraint == kToDirection;
    if (!isClick && isConstrained && IsConstrainKeyDown()) Constrain(*point);
}

void TrackRubberBand(FixedRect* bounds) {
    ZVFixedPoint start;
    GetMouseDocumentPosition(&start, true);
    ZVFixedPoint end = start;
    PointsToFixedRect(&start, &end, bounds);
    DragMarks marks;
    while (IsMouseStillDown()) {
        GetMouseDocumentPosition(&end, false);
        PointsToFixedRect(&start, &end, bounds);
        marks.Show({RectCurve(*bounds)});
    }
}

ZVFixedPoint PointerOnPage() {
    ShortPoint pixel;
    GetMouseViewPoint(&pixel);
    const person::Pen pen = person::PenNow();
    const Affine toPage = Inverse(PageToView()).value_or(Affine{});
    return ToFixedPoint(toPage({pixel.h + pen.fractionX, pixel.v + pen.fractionY}));
}

void SetTrackingOrigin(const ZVFixedPoint* point) {
    State<Tracking>().origin = *point;
}

void BuildTracking(InputProcs& procs) {
    procs.GetMouseDocumentPosition = GetMouseDocumentPosition;
    procs.SnapClickPoint = SnapClickPoint;
    procs.TrackRubberBand = TrackRubberBand;
    procs.SetTrackingOrigin = SetTrackingOrigin;
    DoesNothing(procs.ShowTrackingFeedback);
    DoesNothing(procs.UpdateTrackingDisplay);
    // The pointer is read anew each time: there is nothing to begin or to end.
    for (auto* bracket : {&procs.OpenDragSession, &procs.BeginTracking, &procs.HideTrackingFeedback,
                          &procs.EndTracking, &procs.CloseDragSession})
        *bracket = [] {};
}

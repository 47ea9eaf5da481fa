#include "TOOLPROJ/Knife/Tool/Stroke.h"

#include "Core/API/Drawing.h"
#include "Core/API/ObjectSelection.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace knife {

namespace {

using Samples = std::vector<ZVFixedPoint>;

constexpr DWORD kSampleInterval = 83; // milliseconds
constexpr size_t kTailPoints = 5;
constexpr int32_t kConstrainToDirections = 3;

// Inverts the piece that leads to a sample. The pieces before it are drawn twice, for the sake of the joints.
void InvertTail(const Samples& samples, size_t count) {
    const ViewDrawProcs& draw = *hostGlobals->currentView->drawProcs;
    const auto length = static_cast<int16_t>(std::min(count, kTailPoints));
    draw.DrawViewPolygon(kDrawFrame, &samples[count - length], static_cast<int16_t>(length - 1));
    draw.DrawViewPolygon(kDrawFrame, &samples[count - length], length);
}

// When the button comes up first, it is the last position.
ZVFixedPoint WaitForSample(ZVFixedPoint previous) {
    const DWORD since = GetTickCount();
    ZVFixedPoint point;
    bool isDown = true;
    for (;; isDown = host->IsMouseStillDown()) {
        host->GetMouseDocumentPosition(&point, false);
        const bool hasMoved = point.v != previous.v || point.h != previous.h;
        if (!isDown || (hasMoved && GetTickCount() - since >= kSampleInterval)) return point;
    }
}

Samples FollowMouse(ZVFixedPoint start) {
    const ReplacedValue trackingState(hostGlobals->dragConstraint, kConstrainToDirections);
    host->SetTrackingOrigin(&start);

    const ViewDrawProcs& draw = *hostGlobals->currentView->drawProcs;
    hostGlobals->currentView->objectProcs->BeginViewDrawing();
    const OnExit endDrawing(hostGlobals->currentView->objectProcs->EndViewDrawing);
    const OnExit reset(draw.ResetViewDrawing);
    draw.ResetViewDrawing();
    draw.SetViewMode(kDrawInverted);
    draw.SetDrawFill({});

    Samples samples{start};
    while (host->IsMouseStillDown()) {
        const ZVFixedPoint previous = samples.back();
        samples.push_back(WaitForSample(previous));
        InvertTail(samples, samples.size());
        if (!host->IsConstrainKeyDown()) host->SetTrackingOrigin(&previous);
    }
    // Piece by piece again: one line through all would leave specks where the stroke crosses itself.
    for (size_t count = 2; count <= samples.size(); ++count) InvertTail(samples, count);
    return samples;
}

Status FitPath(const Samples& samples, BezierPathSet& path) {
    const auto count = static_cast<int32_t>(samples.size());
    OwnedBlock<PointList> list;
    if (const Status status = list.Allocate(PointListSize(count))) return status;
    list->reserved = 0;
    list->count = count;
    std::ranges::copy(samples, list->points);

    Block<PointList> fitted = list.Release();
    const bool isFitted = host->FitCurveToPoints(&fitted);
    list.Reset(fitted);
    if (!isFitted) return kOutOfMemory;
    if (list->count <= 2) return kNoError;

    path.counts = {list->count};
    path.points.resize(list->count);
    host->FixedPointsToDoubles(list->points, path.points.data(), list->count);
    return kNoError;
}

} // namespace

Status TrackKnifeStroke(ShortPoint viewPoint, Stroke& stroke) {
    const Samples samples = FollowMouse(host->ViewToDocumentPoint(viewPoint));
    if (samples.size() > 2) hostGlobals->hostServices->selection->ShowSelectionMarks();
    host->GetPointsBounds(samples.data(), static_cast<int32_t>(samples.size()), &stroke.bounds);
    return FitPath(samples, stroke.path);
}

} // namespace knife

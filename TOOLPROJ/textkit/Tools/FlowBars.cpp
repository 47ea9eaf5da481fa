// The bar at the end of a frame whose text goes on, and placing a frame by its tab.
#include "Core/API/Drawing.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/textkit/Tools/Tools.h"

#include <initializer_list>

namespace textkit {

namespace {

constexpr int32_t kPlaceCursor = 1999;
constexpr int16_t kBarDrawing = 1;
constexpr UINT kWarningBeep = 0x30;

// In pixels. Places are given along the bar and away from the frame.
class FlowBar {
public:
    FlowBar(const ShortRect& frame, bool isVertical)
        : start(isVertical ? frame.top : frame.left), end(isVertical ? frame.bottom : frame.right),
          tab(((start + end) / 2 - start) / 2 + (start + end) / 2), frame(frame), isVertical(isVertical) {}

    ShortPoint PixelAt(int along, int away) const {
        return isVertical ? ShortPoint{int16_t(along), int16_t(frame.left - away)}
                          : ShortPoint{int16_t(frame.bottom + away), int16_t(along)};
    }

    void Draw(int32_t kind, std::initializer_list<std::pair<int, int>> places) const {
        std::vector<ZVFixedPoint> points;
        for (const auto& [along, away] : places)
            points.push_back(host->ViewToDocumentPoint(PixelAt(along, away)));
        hostGlobals->currentView->drawProcs->DrawViewPolygon(kind, points.data(), int16_t(points.size()));
    }

    const int start, end, tab;
    const int halfWidth = host->DocumentUnitsToPixels(4 * kFixedOne);
    const int depth = host->DocumentUnitsToPixels(8 * kFixedOne);

private:
    const ShortRect frame;
    const bool isVertical;
};

bool NextFrameHasText(ObjectRef frame) {
    for (ObjectRef next = NextOf(frame); next && next != frame; next = NextOf(next))
        if (StoredLengthOf(next) > 0) return true;
    return false;
}

bool IsOnTab(ObjectRef text, ShortPoint viewPoint) {
    const FrameText record(text);
    if (!record) return false;
    FixedRect bounds;
    ShortRect pixels;
    host->GetObjectLocalBounds(text, &bounds);
    host->DocumentToPixelRect(&bounds, &pixels);
    const FlowBar bar(pixels, IsVertical(record->flags));
    const ZVFixedPoint corners[] = {
        host->ViewToDocumentPoint(bar.PixelAt(bar.tab - bar.halfWidth, 0)),
        host->ViewToDocumentPoint(bar.PixelAt(bar.tab + bar.halfWidth, bar.depth))};
    host->PointsToFixedRect(&corners[0], &corners[1], &bounds);
    if (Matrix matrix; host->GetObjectMatrix(text, &matrix)) host->TransformFixedRect(&bounds, &matrix);
    host->DocumentToPixelRect(&bounds, &pixels);
    return host->PointInRect(viewPoint, &pixels);
}

// A drag gives the frame its size.
void PlaceFrame(ListenerRef tracker, ZVFixedPoint point) {
    if (Pages().IsLayerLocked(Pages().GetCurrentLayer())) {
        MessageBeep(kWarningBeep);
        return;
    }
    const ObjectRef source = *static_cast<ObjectRef*>(host->GetListenerData(tracker));
    EndTracking(tracker);
    FixedRect bounds{};
    host->TrackRubberBand(&bounds);
    if (bounds.left == bounds.right && bounds.top == bounds.bottom)
        bounds = {point.v, point.h, point.v, point.h};
    if (Pages().GetObjectLayer(source) && NextOf(source))
        host->ReportError(CreateContinuationFrame(bounds, source), LoadResString(kActionContinue), nullptr);
}

} // namespace

void DrawFlowBar(const TextObjectInfo& info) {
    const ViewRecord& view = *hostGlobals->currentView;
    const TextFlowLinks* const links = host->GetTextFlowRecord(info.extension);
    if (view.drawsForMask || hostGlobals->flowBarFlags & kWithoutFlowBars || !links ||
        !NextFrameHasText(links->frame))
        return;
    constexpr int16_t kEndsHere = 0x1, kAlwaysMarked = 0x2;
    const bool hasPlus = !(links->overflows & (kEndsHere | kAlwaysMarked));
    if (!hasPlus && !(links->overflows & kAlwaysMarked) && StoredLengthOf(links->next) == 0) return;

    host->SetOverlayDrawing(kBarDrawing);
    const FlowBar bar(info.frame, IsVertical(info.flags));
    const int x = bar.tab, a = bar.halfWidth, b = bar.depth;
    bar.Draw(kDrawFrame, {{bar.start, 0}, {bar.end, 0}});
    bar.Draw(kDrawFrame, {{x - a, 0}, {x - a, b - a / 2}, {x, b}, {x + a, b - a / 2}, {x + a, 0}});
    if (hasPlus) {
        bar.Draw(kDrawFrame, {{x, a / 2 - 1}, {x, b - a / 2 - 1}});
        bar.Draw(kDrawFrame, {{x - a / 2, a - 1}, {x + a / 2, a - 1}});
    } else {
        view.drawProcs->SetDrawFill(hostGlobals->blackFill);
        bar.Draw(kDrawFill, {{x - a / 2, a / 2}, {x + a / 2, a / 2}, {x, b - a / 2}, {x - a / 2, a / 2}});
    }
}

int32_t FlowBarHit(ObjectRef text, ShortPoint viewPoint) {
    if (!FlowBarsShown() || StoredLengthOf(NextOf(text)) == 0 || !IsOnTab(text, viewPoint)) return 0;
    if (IsFlowLocked(text)) return 0;
    host->DeselectAll();
    return bool(StartTracking(FlowBarTracker, &text, sizeof text));
}

uint8_t FlowBarTracker(ListenerRef tracker, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgTrackerMouseDown:
        PlaceFrame(tracker, static_cast<TrackerPoint*>(params)->point);
        return 1;
    case kMsgTrackerAdjustCursor:
        host->SetModuleCursor(moduleInstance, kPlaceCursor);
        return 1;
    case kMsgTrackerKey:
        if (const int16_t key = static_cast<TrackerKey*>(params)->character;
            key != kKeyEscape && key != kKeyEnter)
            return 0;
        [[fallthrough]];
    case kMsgTrackerCancel:
        EndTracking(tracker);
        return 1;
    case kMsgTrackerToolChanged: // the click is meant for that tool
        EndTracking(tracker);
        return 0;
    case kNotifyTextFlowChanged:
        if (params) RepairChainOf(*static_cast<ObjectRef*>(params));
        return 1;
    default:
        return 0;
    }
}

} // namespace textkit

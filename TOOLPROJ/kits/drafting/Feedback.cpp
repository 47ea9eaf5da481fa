#include "TOOLPROJ/kits/drafting/Feedback.h"

#include "TOOLPROJ/kits/owners/Scopes.h"

#include <utility>

namespace drafting {

ViewDrawing::ViewDrawing() {
    hostGlobals->currentView->objectProcs->BeginViewDrawing();
    DrawProcs().SaveViewDrawing(&before);
}

ViewDrawing::~ViewDrawing() {
    DrawProcs().RestoreViewDrawing(&before);
    hostGlobals->currentView->objectProcs->EndViewDrawing();
}

int16_t SetTrackingMode(int16_t mode) {
    const int16_t before = hostGlobals->currentView->settings->transferMode;
    DrawProcs().SetViewMode(mode);
    return before;
}

ModeProc LockTrackingMode() {
    return std::exchange(DrawProcs().SetViewMode, [](int16_t) {
        hostGlobals->currentView->settings->transferMode = kDrawInverted;
        return 0;
    });
}

void RestoreModeProc(ModeProc procedure) {
    DrawProcs().SetViewMode = procedure;
}

void UseThinPen() {
    DrawProcs().ResetViewPen();
    DrawProcs().SetViewPenSize(host->PixelsToDocumentWidth(1), host->PixelsToDocumentHeight(1));
}

void DrawObjectNow(ObjectRef object) {
    const SelectionSuite& selection = *hostGlobals->hostServices->selection;
    const bool showedMarks = hostGlobals->currentView->showsMarks;
    selection.HideSelectionMarks();
    {
        const ViewDrawing drawing;
        host->DrawObject(object);
    }
    if (showedMarks) selection.ShowSelectionMarks();
}

TrackingFeedback::TrackingFeedback(ZVFixedPoint origin) {
    constexpr int32_t kTrackingNewObject = 3;
    UseThinPen();
    hostGlobals->trackingKind = kTrackingNewObject;
    host->BeginTracking();
    host->SetTrackingOrigin(&origin);
    host->ShowTrackingFeedback();
    SetTrackingMode(kDrawInverted);
    modeProc = LockTrackingMode();
}

TrackingFeedback::~TrackingFeedback() {
    RestoreModeProc(modeProc);
    host->HideTrackingFeedback();
    host->EndTracking();
}

void TrackingFeedback::RedrawWithout(ObjectRef object) {
    int16_t& kind = host->GetObjectHeader(object)->kind;
    const ReplacedValue hidden(kind, int16_t(kind + kObjKindHidden));
    RestoreModeProc(modeProc);
    host->RefreshDocumentViews(1);
    modeProc = LockTrackingMode();
}

} // namespace drafting

// The drawing state of the current view.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"

namespace extrude {
inline ViewSettings& ViewState() {
    return *hostGlobals->currentView->settings;
}
inline const ViewDrawProcs& ViewProcedures() {
    return *hostGlobals->currentView->drawProcs;
}

// A plain line of one pixel.
void UseThinPen();
void UsePenColor(RGBColor color);

// Puts the drawing state back when it goes.
class [[nodiscard]] KeptViewState {
public:
    KeptViewState() { ViewProcedures().SaveViewDrawing(&before); }
    KeptViewState(const KeptViewState&) = delete;
    KeptViewState& operator=(const KeptViewState&) = delete;
    ~KeptViewState() { ViewProcedures().RestoreViewDrawing(&before); }

private:
    ViewSettings before;
};

// Meanwhile thin lines are drawn over an object, turned as it is; drawn again, they are gone.
class [[nodiscard]] FeedbackDrawing {
public:
    explicit FeedbackDrawing(ObjectRef object);
    FeedbackDrawing(const FeedbackDrawing&) = delete;
    FeedbackDrawing& operator=(const FeedbackDrawing&) = delete;
    ~FeedbackDrawing();

private:
    ObjectRef object;
    ObjectDrawState state;
};
} // namespace extrude

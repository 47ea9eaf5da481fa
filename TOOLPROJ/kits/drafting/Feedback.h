// What a tool draws while it follows the pointer: inverted, so that drawing it again takes it away.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"

namespace drafting {

inline ViewDrawProcs& DrawProcs() {
    return *hostGlobals->currentView->drawProcs;
}

// The bracket around drawing in the current view; the drawing state is put back at its end.
class [[nodiscard]] ViewDrawing {
public:
    ViewDrawing();
    ViewDrawing(const ViewDrawing&) = delete;
    ViewDrawing& operator=(const ViewDrawing&) = delete;
    ~ViewDrawing();

private:
    ViewSettings before;
};

// Answers the mode before.
int16_t SetTrackingMode(int16_t mode);

// Keeps the view inverting, whatever mode is asked for, until the procedure that comes back is restored.
using ModeProc = decltype(ViewDrawProcs::SetViewMode);
ModeProc LockTrackingMode();
void RestoreModeProc(ModeProc procedure);

// A black pen of one pixel.
void UseThinPen();

// With the drawing state's transfer mode.
void DrawObjectNow(ObjectRef object);

// The host's tracking from a point on, with the view inverting and a thin pen.
class [[nodiscard]] TrackingFeedback {
public:
    explicit TrackingFeedback(ZVFixedPoint origin);
    ~TrackingFeedback();

    // Lets the host draw what it has to, without the object that is being made.
    void RedrawWithout(ObjectRef object);

private:
    ViewDrawing drawing;
    ModeProc modeProc;
};

// A pointer that has moved less than this is at rest.
constexpr Fixed kLeastPointerMove = kFixedOne / 32;

} // namespace drafting

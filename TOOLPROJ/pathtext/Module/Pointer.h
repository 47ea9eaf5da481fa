// Small things that the tool and the trackers share.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/User.h"

namespace pathtext {

constexpr OwnerCode kArrowTool = FourCC("ARRW");

// The system's, and the host's.
constexpr int32_t kArrowCursor = 32512, kCrossCursor = 32515, kNoEntryCursor = 32648;
constexpr int32_t kHostArrowCursor = 1, kHostTextCursor = 10;

template <class Params> Params& As(void* params) {
    return *static_cast<Params*>(params);
}

inline void SetCursorOf(HINSTANCE instance, int32_t id) {
    SetCursor(LoadCursorA(instance, MAKEINTRESOURCEA(id)));
}

inline ObjectRef ObjectAt(ZVFixedPoint point) {
    return host->FindObjectAtPoint(host->DocumentToViewPoint(point));
}

inline ZVFixedPoint PointerOnPage() {
    ShortPoint point;
    host->GetMouseViewPoint(&point);
    return host->ViewToDocumentPoint(point);
}

inline void ChooseTool(OwnerCode code) {
    const ListenerRef tool = host->FindToolboxTool(code);
    if (!tool || tool == host->GetCurrentTool()) return;
    host->SelectTool(tool);
    host->UpdateToolbox();
}

inline bool IsLeavingKey(uint32_t message, void* params) {
    if (message != kMsgTrackerKey) return false;
    return As<TrackerKey>(params).character == kKeyEscape || As<TrackerKey>(params).character == kKeyEnter;
}

// Calls back for each new place of the pointer until the button is released.
template <class Step> void FollowDrag(ZVFixedPoint from, Step step) {
    for (bool isDown = true; isDown;) {
        isDown = host->IsMouseStillDown();
        const ZVFixedPoint now = PointerOnPage();
        if (now.v != from.v || now.h != from.h) step(now);
        from = now;
    }
}

} // namespace pathtext

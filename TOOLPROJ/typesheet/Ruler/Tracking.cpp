#include "TOOLPROJ/typesheet/Ruler/Tracking.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>

namespace {
bool IsOffRuler(const Strip& strip, POINT point) {
    return strip.isHorizontal ? point.y < strip.overText.top : point.x > strip.overText.right;
}

void InvertGuide(const Strip& strip, int along) {
    constexpr LONG kBefore = -100, kBeyond = 32000;
    const HWND view = ViewWindow();
    POINT place{strip.overText.left + along, strip.overText.top + along};
    MapWindowPoints(strip.window, view, &place, 1);
    const RECT line = strip.isHorizontal ? RECT{place.x, kBefore, place.x + 1, kBeyond}
                                         : RECT{kBefore, place.y, kBeyond, place.y + 1};
    const HDC context = GetDC(view);
    InvertRect(context, &line);
    ReleaseDC(view, context);
}

// A second time takes it away.
void InvertFeedback(const Strip& strip, const MarkerDrag& drag, int along) {
    const int origin = along == drag.least ? along : along - drag.width / 2;
    const HDC context = GetDC(strip.window);
    strip.DrawMarker(context, drag.picture, origin, drag.height, SRCINVERT);
    if (drag.firstLineOffset)
        strip.DrawMarker(context, kIndentPicture + kFirstLineIndent, origin + *drag.firstLineOffset,
                         kIndentHeights[kFirstLineIndent], SRCINVERT);
    ReleaseDC(strip.window, context);
    InvertGuide(strip, along);
}
} // namespace

void FollowPointer(const Strip& strip, const std::function<void(POINT)>& moved) {
    POINT last, now;
    GetCursorPos(&last);
    for (bool isDown = true; isDown;) {
        isDown = host->IsMouseStillDown();
        GetCursorPos(&now);
        if (now.x == last.x && now.y == last.y) continue;
        last = now;
        ScreenToClient(strip.window, &now);
        moved(now);
    }
}

std::optional<MarkerDrop> TrackRulerMarker(const Strip& strip, const MarkerDrag& drag) {
    std::optional<MarkerDrop> drop;
    std::optional<int> shown;
    FollowPointer(strip, [&](POINT point) {
        if (shown) InvertFeedback(strip, drag, *shown);
        const int along = std::clamp(strip.Along(point), drag.least, drag.most);
        drop = {strip.Points(along), drag.isRemovable && IsOffRuler(strip, point)};
        shown = drop->isOffRuler ? std::nullopt : std::optional(along);
        if (shown) InvertFeedback(strip, drag, *shown);
    });
    if (shown) InvertFeedback(strip, drag, *shown);
    return drop;
}

#include "TOOLPROJ/brushwork/Select/LassoPath.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/brushwork/Frame/Pointer.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstdlib>

namespace {
bool IsSame(POINT a, POINT b) {
    return a.x == b.x && a.y == b.y;
}

POINT ToPixel(ZVFixedPoint point) {
    return {point.h / kFixedOne, point.v / kFixedOne};
}

// Level or upright, unless it is very short.
POINT Constrained(POINT anchor, POINT point) {
    constexpr int32_t kShort = 4;
    const int32_t across = std::abs(point.x - anchor.x), down = std::abs(point.y - anchor.y);
    if (across < kShort && down < kShort) return point;
    return across > down ? POINT{point.x, anchor.y} : POINT{anchor.x, point.y};
}

class LassoTracker {
public:
    explicit LassoTracker(const PaintBegin& press)
        : press(press), points{ToPixel(press.point)}, bandEnd(points[0]), eventWord(press.eventWord) {}

    std::vector<POINT> Track() {
        while (isPolygon ? FollowBand() : FollowHand()) AutoScroll();
        DrawAll();
        if (!IsSame(points.back(), points[0])) points.push_back(points[0]);
        return points;
    }

private:
    POINT Pointer() {
        ZVFixedPoint point{};
        press.session->GetPaintMousePosition(press.document, &point, &eventWord);
        return ToPixel(point);
    }

    void DrawLassoSegment(POINT from, POINT to) const {
        const ImageDocInfo& info = *host->GetImageDocInfo(press.document);
        InvertingPen().DrawLine(DocumentToViewPixel(info, from.x, from.y),
                                DocumentToViewPixel(info, to.x, to.y));
    }
    void DrawAll() const {
        for (size_t i = 1; i < points.size(); ++i) DrawLassoSegment(points[i - 1], points[i]);
        DrawLassoSegment(points.back(), bandEnd);
    }

    // The view is drawn anew where it has scrolled to, without the path.
    void AutoScroll() {
        if (press.session->AutoScrollPaintView(press.document, &eventWord)) DrawAll();
    }

    void StretchBand(POINT to) {
        if (IsSame(to, bandEnd)) return;
        DrawLassoSegment(points.back(), bandEnd);
        DrawLassoSegment(points.back(), bandEnd = to);
    }
    void AddLassoPoint(POINT point) {
        StretchBand(point);
        if (!IsSame(point, points.back())) points.push_back(point);
    }

    // These two answer whether the path goes on.
    bool FollowHand() {
        const bool isDown = host->IsMouseStillDown();
        AddLassoPoint(Pointer());
        isPolygon = !isDown && host->IsOptionKeyDown();
        return isDown || isPolygon;
    }
    bool FollowBand() {
        MSG click;
        const bool hasClicked =
            PeekMessageA(&click, {}, WM_LBUTTONDOWN, WM_LBUTTONDOWN, PM_REMOVE | PM_NOYIELD);
        const int16_t keys = host->GetModifierKeys();
        StretchBand(keys & kConstrainKey ? Constrained(points.back(), Pointer()) : Pointer());
        if (keys & kOptionKey ? hasClicked : host->IsMouseButtonDown()) {
            AddLassoPoint(bandEnd);
            isPolygon = false;
            return true;
        }
        return keys & kOptionKey;
    }

    const PaintBegin& press;
    std::vector<POINT> points;
    POINT bandEnd; // a line from the last point to here is on the screen too
    bool isPolygon = false;
    int32_t eventWord;
};
} // namespace

std::vector<POINT> TrackLassoPath(const PaintBegin& press) {
    press.utils->SetPaintTracking(true);
    const OnExit stop([&] { press.utils->SetPaintTracking(false); });
    return LassoTracker(press).Track();
}

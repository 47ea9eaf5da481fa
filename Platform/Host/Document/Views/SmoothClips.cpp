#include "Platform/Host/Document/Views/SmoothClips.h"

#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/DrawnPixels.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>

namespace {
// Such as a rectangle, whose edge can't show steps.
bool HasOnlyUprightSides(const ViewPath& path, const Affine& toDevice) {
    const auto isSlanted = [](PathPoint from, PathPoint to) { return from.x != to.x && from.y != to.y; };
    return toDevice.hv == 0 && toDevice.vh == 0 &&
           std::ranges::adjacent_find(path.points, isSlanted) == path.points.end();
}

// How much of each pixel a path covers.
std::vector<uint8_t> CoverOf(const ViewPath& path, const PixelRect& place) {
    const auto picture = DrawnApart(place, true, [&] {
        CurrentView().settings.transferMode = kDrawNormal;
        LowerPath(kDrawFill, path);
    });
    std::vector<uint8_t> cover(size_t(picture->Width()) * size_t(picture->Height()));
    std::transform(picture->Row(0), picture->Row(0) + cover.size(), cover.begin(),
                   [](uint32_t pixel) { return uint8_t(pixel >> 24); });
    return cover;
}

// A clip takes whole pixels, so the path's edge is made of levels.
void DrawSmoothly(const ViewPath& path, const PixelRect& pixels, const std::function<void()>& draw) {
    if (IsEmpty(pixels)) return;
    const std::vector<uint8_t> cover = CoverOf(path, pixels);
    if (std::ranges::any_of(cover, [](uint8_t level) { return level > 0; }))
        DrawOnPixels(pixels, draw, [&](const Surface&) { return cover; });
}

} // namespace

FixedRect BoundsOf(const ViewPath& path) {
    if (path.points.empty()) return {};
    const auto [left, right] = std::ranges::minmax(path.points, {}, &PathPoint::x);
    const auto [top, bottom] = std::ranges::minmax(path.points, {}, &PathPoint::y);
    return {ToFixed(top.y), ToFixed(left.x), ToFixed(bottom.y), ToFixed(right.x)};
}

void DrawWithin(const ViewPath& path, const PixelRect& pixels, const std::function<void()>& draw) {
    const View& view = CurrentView();
    const ViewSettings& settings = view.settings;
    const bool isFeedback = settings.transferMode == kDrawInverted || settings.transferMode == kDrawFeedback;
    if (DrawsPixels(view) && IsAntialiased(settings.context) && !isFeedback &&
        !HasOnlyUprightSides(path, ToDevice(settings)))
        return DrawSmoothly(path, pixels, draw);
    const ViewDrawProcs& procs = view.drawProcs;
    procs.BeginViewClip();
    LowerPath(kDrawClip, path);
    procs.SetViewClip();
    draw();
    procs.EndViewClip();
}

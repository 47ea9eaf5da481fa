#include "Platform/Host/Document/Views/SmoothClips.h"

#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Views/Device.h"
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
    const int32_t width = place.right - place.left, height = place.bottom - place.top;
    const auto picture = std::make_shared<Surface>(width, height, Surface::kClear);
    const HDC context = NewSurfaceDC(picture, {-place.left, -place.top}, {0, 0, width, height});
    SetAntialiasing(context, true);
    PushDrawingPort(context, 1, 0);
    CurrentView().settings.transferMode = kDrawNormal;
    LowerPath(kDrawFill, path);
    PopDrawingPort(0);
    DeleteDC(context);
    std::vector<uint8_t> cover(size_t(width) * size_t(height));
    std::transform(picture->Row(0), picture->Row(0) + cover.size(), cover.begin(),
                   [](uint32_t pixel) { return uint8_t(pixel >> 24); });
    return cover;
}

std::shared_ptr<Surface> CopyPixels(HDC context, const PixelRect& place) {
    const auto pixels = std::make_shared<Surface>(place.right - place.left, place.bottom - place.top);
    const HDC copy = NewSurfaceDC(pixels);
    BitBlt(copy, 0, 0, pixels->Width(), pixels->Height(), context, place.left, place.top, SRCCOPY);
    DeleteDC(copy);
    return pixels;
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

bool DrawsPixels(const View& view) {
    return view.settings.context && view.drawProcs.DrawViewPolygons == standardDrawProcs.DrawViewPolygons &&
           view.drawProcs.DrawViewImage == standardDrawProcs.DrawViewImage;
}

PixelRect ShownPixels(const FixedRect& area, const ViewSettings& settings) {
    RECT clip{};
    GetClipBox(settings.context, &clip);
    const FixedRect box = MapRect(ToDevice(settings), area);
    return Intersect({clip.top, clip.left, clip.bottom, clip.right},
                     {box.top >> 16, box.left >> 16, (box.bottom >> 16) + 1, (box.right >> 16) + 1});
}

void DrawOnPixels(const PixelRect& place, const std::function<void()>& draw, const LevelsOfPixels& levels) {
    if (IsEmpty(place)) return;
    const HDC context = CurrentView().settings.context;
    const std::shared_ptr<Surface> below = CopyPixels(context, place);
    const int saved = SaveDC(context);
    IntersectClipRect(context, place.left, place.top, place.right, place.bottom);
    draw();
    const std::shared_ptr<Surface> drawn = CopyPixels(context, place);
    const std::vector<uint8_t> shown = levels(*drawn);
    for (size_t i = 0; i < shown.size(); i++)
        drawn->Row(0)[i] = MixPixels(below->Row(0)[i], drawn->Row(0)[i], shown[i]);
    const HDC copy = NewSurfaceDC(drawn);
    BitBlt(context, place.left, place.top, drawn->Width(), drawn->Height(), copy, 0, 0, SRCCOPY);
    DeleteDC(copy);
    RestoreDC(context, saved);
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

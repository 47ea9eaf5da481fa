#include "Platform/Host/Document/Views/SmoothClips.h"

#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>

namespace {
// Such as a rectangle, whose edge can't show steps.
bool HasOnlyUprightSides(const ViewPath& path, const Affine& toDevice) {
    const auto isSlanted = [](PathPoint from, PathPoint to) { return from.x != to.x && from.y != to.y; };
    return toDevice.hv == 0 && toDevice.vh == 0 &&
           std::ranges::adjacent_find(path.points, isSlanted) == path.points.end();
}

// The pixels that a path touches, and those among them that it covers only in part.
struct Footprint {
    struct EdgePixel {
        POINT place;
        uint32_t cover;
        COLORREF ground;
    };
    std::vector<RECT> runs;
    std::vector<EdgePixel> edge;

    // A row of the path in white on black.
    void AddRow(const uint32_t* row, int32_t width, POINT start) {
        const auto isEmpty = [](uint32_t pixel) { return (pixel & 0xff) == 0; };
        const auto isFull = [](uint32_t pixel) { return (pixel & 0xff) == 0xff; };
        const uint32_t* const end = row + width;
        const auto columnOf = [&](const uint32_t* pixel) { return start.x + LONG(pixel - row); };
        for (const uint32_t* at = row; (at = std::find_if_not(at, end, isEmpty)) != end;) {
            const LONG left = columnOf(at);
            for (; (at = std::find_if_not(at, end, isFull)) != end && !isEmpty(*at); ++at)
                edge.push_back({{columnOf(at), start.y}, *at & 0xff, 0});
            runs.push_back({left, start.y, columnOf(at), start.y + 1});
        }
    }

    HRGN MakeRegion() const {
        const RGNDATAHEADER header{sizeof header, RDH_RECTANGLES, DWORD(runs.size()), 0, {}};
        std::vector<uint8_t> data(sizeof(RGNDATA) + runs.size() * sizeof(RECT));
        MoveBytes(&header, data.data(), sizeof header);
        MoveBytes(runs.data(), data.data() + sizeof header, int64_t(runs.size() * sizeof(RECT)));
        return ExtCreateRegion(nullptr, DWORD(data.size()), reinterpret_cast<const RGNDATA*>(data.data()));
    }
};

Footprint FootprintOf(const ViewPath& path, const PixelRect& pixels) {
    constexpr int32_t kStripHeight = 256;
    Footprint footprint;
    const int32_t width = pixels.right - pixels.left,
                  height = std::min(kStripHeight, pixels.bottom - pixels.top);
    const auto strip = std::make_shared<Surface>(width, height);
    for (int32_t top = pixels.top; top < pixels.bottom; top += height) {
        std::fill_n(strip->Row(0), ptrdiff_t(width) * height, 0);
        const HDC context = NewSurfaceDC(strip, {-pixels.left, -top}, {0, 0, width, height});
        SetAntialiasing(context, true);
        PushDrawingPort(context, 1, 0);
        CurrentView().settings.fill.color = hostGlobals->whiteColorSpec;
        CurrentView().settings.transferMode = kDrawNormal;
        LowerPath(kDrawFill, path);
        PopDrawingPort(0);
        DeleteDC(context);
        for (int32_t y = 0; y < std::min(height, pixels.bottom - top); ++y)
            footprint.AddRow(strip->Row(y), width, {pixels.left, top + y});
    }
    return footprint;
}

// A clip takes whole pixels. So all that the path touches is drawn, and those at the edge get back as
// much of their former colour as the path leaves uncovered.
void DrawSmoothly(const ViewPath& path, const PixelRect& pixels, const std::function<void()>& draw) {
    if (IsEmpty(pixels)) return;
    View& view = CurrentView();
    const HDC context = view.settings.context;
    Footprint footprint = FootprintOf(path, pixels);
    if (footprint.runs.empty()) return;
    for (auto& [place, cover, ground] : footprint.edge) ground = GetPixel(context, place.x, place.y);
    view.clips.Begin(context);
    view.clips.Add(context, footprint.MakeRegion());
    view.clips.Set(context);
    draw();
    view.clips.End(context);
    for (const auto& [place, cover, ground] : footprint.edge) {
        const COLORREF filled = GetPixel(context, place.x, place.y);
        COLORREF mixed = 0;
        for (const int shift : {0, 8, 16})
            mixed |= ((filled >> shift & 0xff) * cover + (ground >> shift & 0xff) * (255 - cover) + 127) / 255
                     << shift;
        SetPixel(context, place.x, place.y, mixed);
    }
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

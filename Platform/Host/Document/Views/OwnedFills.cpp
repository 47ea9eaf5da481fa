#include "Platform/Host/Document/Views/OwnedFills.h"

#include "Core/API/GradientSuite.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int32_t kVectorMode = 3; // ViewSettings.drawMode
constexpr int32_t kFullQuality = 100;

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

// Such as a drawing format that knows neither clips nor images.
bool TakesOnlyShapes(const View& view) {
    return view.drawProcs.DrawViewPolygons != standardDrawProcs.DrawViewPolygons &&
           view.drawProcs.DrawViewImage == standardDrawProcs.DrawViewImage &&
           view.outputKind != kOutputToExporter;
}

// With the mean of the fill's colours.
void FillPlainly(const ViewPath& path, int16_t owner, AttributeRef fill) {
    struct Sum {
        int32_t red = 0, green = 0, blue = 0, count = 0;
    } sum;
    const auto add = [](void* data, ColorSpec* color, const char*) -> int16_t {
        Sum& total = *static_cast<Sum*>(data);
        RGBColor rgb;
        ColorToRGB(color, &rgb);
        if (!(color->flags & kColorTransparent))
            total = {total.red + rgb.red, total.green + rgb.green, total.blue + rgb.blue, total.count + 1};
        return 0;
    };
    FillEnumColorsParams walk{GetFillRecord(fill), add, &sum};
    int32_t size = GetFillRecordSize(fill);
    CallTool(owner, &size, kMsgFillEnumColors, &walk);
    if (sum.count == 0) return;
    ColorSpec mean;
    MakeColorFromRGB(
        {uint16_t(sum.red / sum.count), uint16_t(sum.green / sum.count), uint16_t(sum.blue / sum.count)},
        &mean);
    CurrentView().drawProcs.SetViewFill(kFillColor, &mean, sizeof mean, nullptr);
    LowerPath(kDrawFill, path);
}

// The pixels that an area touches, as far as the context shows them.
PixelRect ShownPixels(const FixedRect& area, const ViewSettings& settings) {
    RECT clip{};
    GetClipBox(settings.context, &clip);
    const FixedRect box = MapRect(ToDevice(settings), area);
    return Intersect({clip.top, clip.left, clip.bottom, clip.right},
                     {box.top >> 16, box.left >> 16, (box.bottom >> 16) + 1, (box.right >> 16) + 1});
}

bool IsUprightRectangle(const ViewPath& path, const Affine& toDevice) {
    if (path.isCurved || path.points.size() != 5 || toDevice.hv != 0 || toDevice.vh != 0) return false;
    const auto isSlanted = [](PathPoint from, PathPoint to) { return from.x != to.x && from.y != to.y; };
    return std::ranges::adjacent_find(path.points, isSlanted) == path.points.end();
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

// A clip takes whole pixels. So the owner fills all that the path touches, and those at the edge get back as
// much of their former colour as the path leaves uncovered.
void FillSmoothly(const ViewPath& path, const PixelRect& pixels, const std::function<void()>& draw) {
    View& view = CurrentView();
    const HDC context = view.settings.context;
    Footprint footprint = FootprintOf(path, pixels);
    if (footprint.runs.empty()) return;
    for (auto& [place, cover, ground] : footprint.edge) ground = GetPixel(context, place.x, place.y);
    view.clips.Begin(context);
    view.clips.Add(context, [&] { return footprint.MakeRegion(); });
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

// A fill lies in the bounds of its object, or where the object says, whatever part of it a path is: a letter,
// the outline of the pen.
BoxGeometry PlaceOfFill(ObjectRef object, const FixedRect& area, bool withPen) {
    if (!FindObject(object)) return {};
    FixedRect box;
    GetObjectFillBounds(object, &box);
    BoxGeometry own;
    if ((withPen ? GetPenBoxGeometry : GetFillBoxGeometry)(object, &own) && own.objectExtent.v > 0 &&
        own.objectExtent.h > 0)
        box = MapRect(RectToRect({0, 0, own.objectExtent.v, own.objectExtent.h}, box),
                      {own.offset.v, own.offset.h, Add(own.offset.v, own.boxExtent.v),
                       Add(own.offset.h, own.boxExtent.h)});
    if (box.bottom <= box.top || box.right <= box.left) return {};
    const ZVFixedPoint offset{Subtract(box.top, area.top), Subtract(box.left, area.left)};
    const ZVFixedPoint extent{Subtract(box.bottom, box.top), Subtract(box.right, box.left)};
    return {
        offset, {Subtract(area.bottom, area.top), Subtract(area.right, area.left)}, extent, offset, extent};
}

void FillByOwner(const ViewPath& path, bool withPen) {
    View& view = CurrentView();
    ViewSettings& settings = view.settings;
    const ViewInk& ink = withPen ? settings.pen : settings.fill;
    const int16_t owner = FindToolIndex(ink.kind);
    if (owner == -1) return;
    const FixedRect area = BoundsOf(path);
    FillDrawParams params{ink.attribute, area, kFullQuality, PlaceOfFill(view.drawnObject, area, withPen),
                          view.drawnObject};
    const auto draw = [&] { CallTool(owner, nullptr, kMsgFillDraw, &params); };

    const bool drawsPixels = DrawsPixels(view);
    const std::optional<PixelRect> exported = ExportedArea();
    const PixelRect pixels = drawsPixels ? ShownPixels(area, settings) : exported.value_or(PixelRect{});
    if (drawsPixels && IsEmpty(pixels)) return;
    const ViewDrawProcs& procs = view.drawProcs;
    ViewSettings saved;
    procs.SaveViewDrawing(&saved);
    settings.hasDeviceArea = drawsPixels || exported;
    settings.deviceArea = {ToFixed(pixels.top), ToFixed(pixels.left), ToFixed(pixels.bottom),
                           ToFixed(pixels.right)};
    settings.drawMode = !drawsPixels && view.outputKind == kOutputToExporter ? kVectorMode : 0;
    if (TakesOnlyShapes(view)) {
        FillPlainly(path, owner, params.fill);
    } else if (drawsPixels && IsAntialiased(settings.context) &&
               !IsUprightRectangle(path, ToDevice(settings))) {
        FillSmoothly(path, pixels, draw);
    } else {
        procs.BeginViewClip();
        LowerPath(kDrawClip, path);
        procs.SetViewClip();
        draw();
        procs.EndViewClip();
    }
    procs.RestoreViewDrawing(&saved);
}

// Without the gradient suite the object stays opaque.
void ApplyMask(const Object& object, const FixedRect& area, Fixed scale, RgbImage& picture) {
    const Object* mask = object.extras ? FindObject(object.extras->mask) : nullptr;
    const BasicSuite& suites = *GetBasicSuite();
    const void* suite = nullptr;
    if (!mask || suites.AcquireSuite(GradientSuite::kName, GradientSuite::kVersion, &suite) != kNoError)
        return;
    ViewSettings settings{};
    settings.scaleH = settings.scaleV = scale;
    settings.origin = {area.top, area.left};
    std::vector<uint8_t> opacities(picture.opacity.size(), 255);
    const PSPixelMap map{
        1, {0, 0, picture.height, picture.width}, kGrayMode, picture.width, 1, 1, opacities.data()};
    const FixedRect frame = LocalBounds(*mask);
    const std::optional<Matrix> matrix = PlacedMatrix(object);
    static_cast<const GradientSuite*>(suite)->DrawGradientFill(mask->reference, &map, &map.bounds, 0, &frame,
                                                               matrix ? &*matrix : nullptr, &settings);
    suites.ReleaseSuite(GradientSuite::kName, GradientSuite::kVersion);
    for (size_t i = 0; i < opacities.size(); ++i)
        picture.opacity[i] = uint8_t((picture.opacity[i] * opacities[i] + 127) / 255);
}

FixedRect OnWholePixels(const FixedRect& area, const ViewSettings& settings) {
    const auto border = [](Fixed place, Fixed origin, Fixed scale, double (*round)(double)) {
        const double factor = ToPoints(std::max(scale, 1));
        return ToFixed(ToPoints(origin) + round((ToPoints(place) - ToPoints(origin)) * factor) / factor);
    };
    const ZVFixedPoint origin = settings.origin;
    return {border(area.top, origin.v, settings.scaleV, std::floor),
            border(area.left, origin.h, settings.scaleH, std::floor),
            border(area.bottom, origin.v, settings.scaleV, std::ceil),
            border(area.right, origin.h, settings.scaleH, std::ceil)};
}

// Objects are drawn for it, and their paths measured instead of painted.
#include "Platform/Host/Document/Views/PaintedBounds.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/SmoothClips.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Gdi.h"

#include <algorithm>
#include <cmath>

namespace {
struct Painted {
    std::optional<FixedRect> bounds;
    double scale = 1;
};

void AddTo(std::optional<FixedRect>& bounds, const FixedRect& more) {
    bounds = bounds ? Union(*bounds, more) : more;
}

FixedRect ExactBoundsOf(const ViewPath& path) {
    if (!path.isCurved) return BoundsOf(path);
    ViewPath flat;
    auto point = path.points.begin();
    for (const int32_t count : path.counts) {
        flat.AddPolygon(Flatten({{point, point + count}, path.isClosed}, 0.01));
        point += count;
    }
    return BoundsOf(flat);
}

void Measure(int32_t kind, ViewPath path) {
    Painted& painted = State<Painted>();
    ViewSettings line = CurrentView().settings;
    std::ranges::transform(path.points, path.points.begin(), ToDevice(line)); // one unit is a point here
    if (kind & (kDrawFill | kDrawFillWithPen)) AddTo(painted.bounds, ExactBoundsOf(path));
    if (!(kind & kDrawFrame)) return;
    const bool isNib = CurrentView().drawProcs.NeedsStrokeShape(path.isClosed);
    const double pixels = std::max(ToPoints(line.penWidth) * painted.scale, 1.0);
    if (!isNib) line.penWidth = line.penHeight = ToFixed(pixels / painted.scale);
    const ViewPath shape = StrokeShape(path, line);
    if (shape.points.empty()) return;
    // A pen of an odd number of pixels draws half a pixel further right and down.
    const Fixed shift = !isNib && std::lround(pixels) % 2 ? ToFixed(0.5 / painted.scale) : 0;
    const auto [top, left, bottom, right] = BoundsOf(shape);
    AddTo(painted.bounds, {top + shift, left + shift, bottom + shift, right + shift});
}

// What would be painted, as PaintPath has it.
void TakePath(int32_t kind, const ViewPath& path) {
    const ViewSettings& settings = CurrentView().settings;
    if (kind & kDrawFill && settings.fill.visible) Measure(kDrawFill, path);
    if (!settings.pen.visible) return;
    if (kind & kDrawFillWithPen) Measure(kDrawFill, path);
    if (!(kind & kDrawFrame) || !settings.lineStyle) return;
    const bool hasEnds = settings.hasArrows && !path.isClosed;
    Measure(kDrawFrame, hasEnds ? ShortenForLineEnds(path, settings) : path);
    if (hasEnds) DrawLineEnds(path, settings);
}

// Line ends, and what modules draw past PaintPath.
template <bool kIsCurved>
int32_t TakeLowPath(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    ViewPath path;
    path.isCurved = kIsCurved;
    for (int16_t i = 0; i < parts; points += counts[i++]) {
        path.counts.push_back(counts[i]);
        path.points.insert(path.points.end(), points, points + counts[i]);
    }
    if (!path.points.empty() && !(kind & kDrawClip)) Measure(kind, std::move(path));
    return 0;
}

std::optional<FixedRect> MeasureDrawing(ObjectRef object, double scale) {
    State<Painted>() = {{}, scale};
    View& view = CurrentView();
    const HDC context = CreateCompatibleDC(nullptr); // for the measures of fonts
    const OwnDrawing measured(view.purpose.Picture());
    PushDrawingPort(context, 0, 1);
    view.drawProcs.DrawViewPolygons = TakeLowPath<false>;
    view.drawProcs.DrawViewCurves = TakeLowPath<true>;
    view.takesPath = TakePath;
    view.capturesLetters = true;
    ObjectDrawState state;
    if (const int32_t kind = view.objectProcs.BeginObjectDrawing(object, &state))
        DrawObjectWithFlags(kind, object);
    view.objectProcs.EndObjectDrawing(kDrawFrameAndFill, object, &state);
    PopDrawingPort(0);
    DeleteDC(context);
    return State<Painted>().bounds;
}

std::optional<FixedRect> UnclippedBounds(const Object& object, double scale) {
    std::optional<FixedRect> bounds;
    if (!IsDrawn(object)) return bounds;
    if (object.members) {
        for (const Object& member : *object.members)
            if (const auto covered = PaintedBounds(member, scale)) AddTo(bounds, *covered);
        return bounds;
    }
    if (!IsRasterObject(object.reference)) bounds = MeasureDrawing(object.reference, scale);
    // A text has its frame, and modules may draw with images.
    if (PlainKind(object) == kObjKindText || PlainKind(object) == kObjKindTool)
        AddTo(bounds, PlacedBounds(object));
    return bounds;
}
} // namespace

std::optional<FixedRect> PaintedBounds(const Object& object, double scale) {
    const std::optional<FixedRect> bounds = UnclippedBounds(object, scale);
    return bounds ? WithinClip(object, *bounds) : bounds;
}

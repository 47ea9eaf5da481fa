#include "TOOLPROJ/Extrude/Conversion/Drawn.h"

#include "TOOLPROJ/Extrude/Conversion/Outlines.h"
#include "TOOLPROJ/Extrude/Drawing/View.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace extrude {
namespace {
struct DrawnShape {
    Contours contours;
    std::optional<ColorSpec> fill;
};

// They wait here for ShapesOf, since the host's procedures take no data of ours.
std::vector<DrawnShape> drawnShapes;

int32_t Take(int32_t kind, Contours contours) {
    std::erase_if(contours, [](const Contour& contour) { return contour.size() < 2; });
    if (kind & kDrawClip || contours.empty()) return 0;
    if (const ViewSettings& state = ViewState(); state.hasMatrix) // that of vertical lines
        for (Contour& contour : contours)
            host->TransformPoints(contour.data(), int32_t(contour.size()), &state.matrix);
    drawnShapes.push_back({std::move(contours), {}});
    if (kind & kDrawFill) drawnShapes.back().fill = ViewState().fill.color;
    return 0;
}

int32_t CapturePolygonCallback(int32_t kind, const PathPoint* points, const int32_t* lengths, int16_t count) {
    Contours contours(size_t(std::max<int16_t>(count, 0)));
    for (Contour& contour : contours)
        for (const PathPoint* end = points + *lengths++; points < end; ++points)
            contour.push_back({ToFixed(points->y), ToFixed(points->x)});
    return Take(kind, std::move(contours));
}

int32_t CaptureCurveCallback(int32_t kind, const PathPoint* points, const int32_t* lengths, int16_t count) {
    return count > 0 ? Take(kind, Flatten(points, lengths, count)) : 0;
}

int32_t OutlineQueryCallback(const char*, int32_t) {
    return 1;
}

// As they would be without the object's transparency, which the solid gets, too.
std::vector<DrawnShape> ShapesOf(ObjectRef object) {
    drawnShapes.clear();
    const OnExit end([] { host->EndOffscreenDrawing(0); });
    if (host->BeginOffscreenDrawing() != kNoError) return {};
    ViewDrawProcs& procs = *host->GetDrawingProcs();
    procs.DrawViewCurves = CaptureCurveCallback;
    procs.DrawViewPolygons = CapturePolygonCallback;
    procs.NeedsTextShapes = OutlineQueryCallback;
    procs.NeedsStrokeShape = [](int32_t) { return 0; }; // the letters' outlines aren't shapes of their own
    host->PortSetCaptureMode(1);
    const OnExit release([] { host->PortSetCaptureMode(0); });
    host->SpinWaitCursor();

    const ObjectDrawProcs& objects = *host->GetViewProcs();
    ObjectDrawState state;
    const int32_t parts = objects.BeginObjectDrawing(object, &state);
    ViewState().hasMatrix = 0;
    if (host->GetObjectKind(object) == kObjKindText)
        host->DrawTextCharacters(&state, object, kDrawFrameAndFill);
    else
        host->DrawObjectWithFlags(parts, object);
    objects.EndObjectDrawing(parts, object, &state);
    return std::exchange(drawnShapes, {});
}

std::optional<ColorSpec> FirstFillOf(const std::vector<DrawnShape>& shapes) {
    const auto filled =
        std::ranges::find_if(shapes, [](const DrawnShape& shape) { return shape.fill.has_value(); });
    return filled == shapes.end() ? std::nullopt : filled->fill;
}

std::optional<ColorSpec> ColorOfLetters(ObjectRef text) {
    const std::optional<ColorSpec> color = FirstFillOf(ShapesOf(text));
    RGBColor lights{};
    if (color) host->ColorToRGB(&*color, &lights);
    return lights.red || lights.green || lights.blue ? color : std::nullopt;
}

std::optional<ColorSpec> FirstColorIn(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kObjKindText) return ColorOfLetters(object);
    if (kind != kObjKindGroup) {
        // Nobody sees the fill of a line.
        const auto plain = kind == kObjKindLine ? std::nullopt : PlainFillOf(object);
        return plain ? plain : FirstFillOf(ShapesOf(object));
    }
    std::optional<ColorSpec> color;
    const int32_t members = host->CountMembers(object);
    for (int32_t i = 0; i < members && !color; ++i) color = FirstColorIn(host->GetMember(object, i));
    return color;
}
} // namespace

std::vector<Contours> LettersOf(ObjectRef text) {
    std::vector<Contours> letters;
    for (DrawnShape& shape : ShapesOf(text)) {
        OrientLetters(shape.contours);
        letters.push_back(std::move(shape.contours));
    }
    return letters;
}

ColorSpec ColorForSolid(ObjectRef object) {
    return FirstColorIn(object).value_or(hostGlobals->whiteColorSpec);
}
} // namespace extrude

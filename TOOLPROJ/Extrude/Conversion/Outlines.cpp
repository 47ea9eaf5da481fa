#include "TOOLPROJ/Extrude/Conversion/Outlines.h"

#include "TOOLPROJ/Extrude/Drawing/View.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cmath>

namespace extrude {
namespace {
// The lines stay within half a pixel at a scale.
bool Flatten(const PathPoint* points, const int32_t* lengths, int16_t count, Fixed scale,
             Contours& contours) {
    FlatOutline flat;
    if (!host->FlattenCurveOutline(points, lengths, count, &flat, scale)) return false;
    const OwnedBlock<ZVFixedPoint> flatPoints(flat.points);
    const OwnedBlock<int32_t> flatLengths(flat.lengths);
    const ZVFixedPoint* next = flatPoints;
    for (int16_t i = 0; i < flat.contourCount; next += flatLengths[i++])
        contours.emplace_back(next, next + flatLengths[i]);
    return true;
}

Contours FlatContoursOf(ObjectRef object) {
    constexpr Fixed kWithinAPoint = kFixedOne / 2;
    Contours contours;
    HostPathRecord path;
    if (host->GetObjectPathRecord(object, true, &path) != kNoError) return contours;
    const OwnedBlock<PathPoint> points(path.points);
    const OwnedBlock<int32_t> lengths(path.pointCounts);
    Flatten(points, lengths, path.pathCount, kWithinAPoint, contours);
    return contours;
}

// While an object is drawn. Of a text only the letters are taken, not what lies behind them.
struct Capture {
    bool isOfText;
    bool drawsLetters = false, isGood = true;
    std::vector<Contours> shapes{};
    std::optional<ColorSpec> color{}; // of the first shape that is filled
    decltype(ViewDrawProcs::DrawTextRun) drawTextRun = nullptr;
};
Capture* capture;

void Keep(int32_t kind, Contours shape) {
    std::erase_if(shape, [](const Contour& contour) { return contour.size() < 2; });
    if (kind & kDrawClip || shape.empty() || capture->isOfText != capture->drawsLetters) return;
    if (kind & kDrawFill && !capture->color) capture->color = ViewState().fill.color;
    OrientLetters(shape);
    capture->shapes.push_back(std::move(shape));
}

int32_t CapturePolygonCallback(int32_t kind, const PathPoint* points, const int32_t* lengths, int16_t count) {
    Contours shape(size_t(std::max<int16_t>(count, 0)));
    for (Contour& contour : shape)
        for (const PathPoint* end = points + *lengths++; points < end; ++points)
            contour.push_back({ToFixed(std::trunc(points->y)), ToFixed(std::trunc(points->x))});
    Keep(kind, std::move(shape));
    return 0;
}

int32_t CaptureCurveCallback(int32_t kind, const PathPoint* points, const int32_t* lengths, int16_t count) {
    if (count <= 0 || !capture->isGood) return 0;
    Contours shape;
    capture->isGood = Flatten(points, lengths, count, host->ViewZoom(), shape);
    Keep(kind, std::move(shape));
    return 0;
}

int32_t OutlineQueryCallback(const char*, int32_t) {
    return 1;
}

int32_t TextRunCallback(int16_t length, const char* text, const TextRunLayout* run,
                        const TextLineLayout* line, int32_t asText) {
    const bool beginsCharacter = host->GetCharByteType(text, 0) < 1;
    const ReplacedValue now(capture->drawsLetters, true);
    return capture->isGood && beginsCharacter ? capture->drawTextRun(length, text, run, line, asText) : 0;
}

bool Draw(ObjectRef object, Capture& running) {
    constexpr int32_t kFinestCurves = 7;
    ViewDrawProcs* procs = host->BeginCustomDrawing();
    if (!procs) return false;
    const OnExit end(host->EndCustomDrawing);
    const ReplacedValue shared(capture, &running);
    running.drawTextRun = std::exchange(procs->DrawTextRun, TextRunCallback);
    procs->DrawViewCurves = CaptureCurveCallback;
    procs->DrawViewPolygons = CapturePolygonCallback;
    procs->NeedsTextShapes = OutlineQueryCallback;
    procs->NeedsStrokeShape = [](int32_t) { return 0; }; // the letters' outlines aren't shapes of their own

    FixedRect bounds;
    ShortRect port;
    host->GetObjectPlacedBounds(object, &bounds);
    host->FixedRectToRect(&bounds, &port);
    host->PortSetCaptureMode(1);
    host->PortSetCaptureLevel(kFinestCurves);
    host->SpinWaitCursor();
    host->DrawObjectIntoPort(&port, object, kDrawFrameAndFill);
    host->PortSetCaptureMode(0);
    return running.isGood;
}

std::optional<ColorSpec> FirstColorIn(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kObjKindGroup) {
        std::optional<ColorSpec> color;
        const int32_t members = host->CountMembers(object);
        for (int32_t i = 0; i < members && !color; ++i) color = FirstColorIn(host->GetMember(object, i));
        return color;
    }
    if (const auto plain = PlainFillOf(object); plain && kind != kObjKindText) return plain;
    Capture running{kind == kObjKindText};
    Draw(object, running);
    if (!running.isOfText || !running.color) return running.color;
    RGBColor color;
    host->ColorToRGB(&*running.color, &color);
    return color.red || color.green || color.blue ? running.color : std::nullopt;
}
} // namespace

int32_t CountContours(ObjectRef object) {
    return int32_t(FlatContoursOf(object).size());
}

Status ObjToPolyPoints(ObjectRef object, Contour& points) {
    Contours contours;
    const Status status = CompositeToPolyPoints(object, contours);
    if (status == kNoError) points = std::move(contours.front());
    return status;
}

Status CompositeToPolyPoints(ObjectRef object, Contours& contours) {
    contours = FlatContoursOf(object);
    return contours.size() > INT16_MAX ? kTooManyContours : CloseContours(contours);
}

Contour ProfileOf(ObjectRef object) {
    Contours contours = FlatContoursOf(object);
    return contours.empty() ? Contour{} : std::move(contours.front());
}

Status CaptureText(ObjectRef text, std::vector<Contours>& shapes) {
    Capture running{true};
    const bool isGood = Draw(text, running);
    shapes = std::move(running.shapes);
    return isGood ? kNoError : kNoOutline;
}

ColorSpec ColorForSolid(ObjectRef object) {
    return FirstColorIn(object).value_or(hostGlobals->whiteColorSpec);
}
} // namespace extrude

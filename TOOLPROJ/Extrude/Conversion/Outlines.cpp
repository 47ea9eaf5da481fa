#include "TOOLPROJ/Extrude/Conversion/Outlines.h"

#include "Core/API/Drawing.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"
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

// While a text is drawn.
struct Capture {
    std::vector<Contours> shapes;
    bool isGood = true;
    decltype(ViewDrawProcs::DrawTextRun) drawTextRun = nullptr;
};
Capture* capture;

void Keep(int32_t kind, Contours shape) {
    std::erase_if(shape, [](const Contour& contour) { return contour.size() < 2; });
    if (kind & kDrawClip || shape.empty()) return;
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
    return capture->isGood && beginsCharacter ? capture->drawTextRun(length, text, run, line, asText) : 0;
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

Status CaptureText(ObjectRef text, std::vector<Contours>& shapes) {
    constexpr int32_t kFinestCurves = 7;
    ViewDrawProcs* procs = host->BeginCustomDrawing();
    if (!procs) return kNoOutline;
    const OnExit end(host->EndCustomDrawing);
    Capture running;
    const ReplacedValue shared(capture, &running);
    running.drawTextRun = std::exchange(procs->DrawTextRun, TextRunCallback);
    procs->DrawViewCurves = CaptureCurveCallback;
    procs->DrawViewPolygons = CapturePolygonCallback;
    procs->NeedsTextShapes = OutlineQueryCallback;
    procs->NeedsStrokeShape = [](int32_t) { return 0; }; // the letters' outlines aren't shapes of their own

    FixedRect bounds;
    ShortRect port;
    host->GetObjectPlacedBounds(text, &bounds);
    host->FixedRectToRect(&bounds, &port);
    host->PortSetCaptureMode(1);
    host->PortSetCaptureLevel(kFinestCurves);
    host->SpinWaitCursor();
    host->DrawObjectIntoPort(&port, text, kDrawFrameAndFill);
    host->PortSetCaptureMode(0);
    shapes = std::move(running.shapes);
    return running.isGood ? kNoError : kNoOutline;
}
} // namespace extrude

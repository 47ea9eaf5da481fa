#include "TOOLPROJ/pathtext/Objects/Handles.h"

#include "TOOLPROJ/pathtext/Drawing/Drawing.h"
#include "TOOLPROJ/pathtext/Layout/Layout.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
constexpr int16_t kFirstFrameHandle = 200, kDistanceHandle = 300, kSlideHandle = 301, kDirectionHandle = 302;
constexpr int16_t kOwnHandles[] = {kDistanceHandle, kSlideHandle, kDirectionHandle};

// A point of the handle's line as it lies in the object.
ZVFixedPoint OnHandle(const CurveTextData& record, ZVFixedPoint point) {
    return Turned(point, record.handlePoint, double(record.handleAngle) / kFixedOne) + record.refOrigin;
}

// In the object's space; empty when the text has no handles.
Polyline HandleShape(const CurveTextData& record, int16_t handle) {
    if (record.handleFoot.v == kNoHandle || record.numOfCharacters == 0) return {};
    Polyline corners = handle == kDirectionHandle  ? Polyline{{0, 0}, {4, 0}, {4, 4}, {0, 4}}
                       : handle == kDistanceHandle ? Polyline{{6, 0}, {14, 0}, {6, 8}}
                                                   : Polyline{{0, 6}, {8, 6}, {0, 14}}; // pixels
    for (ZVFixedPoint& corner : corners)
        corner = OnHandle(record, record.handleFoot + ZVFixedPoint{host->PixelsToDocumentHeight(corner.v),
                                                                   host->PixelsToDocumentWidth(corner.h)});
    return corners;
}

bool IsInShape(ZVFixedPoint point, const Polyline& corners) {
    OwnedBlock<PointList> shape;
    if (corners.empty() || shape.Allocate(int64_t(PointListSize(int32_t(corners.size()))))) return false;
    shape->count = int32_t(corners.size());
    std::ranges::copy(corners, shape->points);
    return host->PointInShape(&point, shape);
}

// The text keeps its first line's stretch of the path.
void FlipTextDirection(ObjectRef object) {
    CurveTextData& record = *TextOf(object);
    const std::optional<CurvePath> curve = PrepareCurvePath(PathOf(object), record.settings);
    if (!curve) return;
    record.settings.reversed = !record.settings.reversed;
    Fixed& anchor = record.settings.offsetAlongPath;
    const double shift = record.alignment == kStartsAtAnchor ? -1 : record.alignment == kEndsAtAnchor;
    if (record.alignment != kSpreadOverPath)
        anchor = Sum(curve->length, -double(anchor), shift * LengthOfLine(TextOf(object), 0));
    RelayoutObject(object);
}

// Shows the text in blue as it would lie, and leaves it there at the end. `place` changes the settings for a
// point in the object's space.
template <class Place> void DragText(ObjectRef object, Place place) {
    CurveToolState& state = ToolState();
    const ObjectRef path = PathOf(object);
    CurveSettings settings = TextOf(object)->settings;
    state.draggedObject = object;
    FollowDrag(PointerOnPage(), [&](ZVFixedPoint pointer) {
        place(ToObjectSpace(object, pointer), settings);
        RedrawObject(object);
        state.draggedCopy = CopyCurveText(TextOf(object));
        if (!state.draggedCopy) return;
        const CurveText copy(state.draggedCopy);
        copy->settings = settings;
        const LayoutEnd end = LayOutCurveText(copy, *PrepareCurvePath(path, settings), GetLocalOrigin(path));
        DeleteCurveCharacters(copy, end.fitting, copy.Length());
        RedrawObject(object);
        host->RefreshDocumentViews(1);
    });
    RedrawObject(object);
    state.draggedObject = kNoObject;
    if (!std::exchange(state.draggedCopy, {})) return;
    RecordChainStateUndo(object);
    TextOf(object)->settings = settings;
    RelayoutObject(object);
}

void DragAlongPath(ObjectRef object, ZVFixedPoint start) {
    const CurveTextData record = *TextOf(object);
    const CurvePath curve = *PrepareCurvePath(PathOf(object), record.settings);
    const Fixed grab = Difference(curve.Nearest(OnHandle(record, record.handleFoot)).distance,
                                  curve.Nearest(start).distance);
    DragText(object, [&](ZVFixedPoint pointer, CurveSettings& settings) {
        const Fixed anchor = Sum(curve.Nearest(pointer).distance, grab);
        settings.offsetAlongPath = curve.isClosed
                                       ? Fixed((anchor % curve.length + int64_t(curve.length)) % curve.length)
                                       : std::clamp(anchor, 0, curve.length);
    });
}

// No further than twice the tallest character, and beyond its height only while the curve keeps its loops.
void DragFromPath(ObjectRef object, ZVFixedPoint start) {
    const CurveTextData record = *TextOf(object);
    const Polyline points = GetPathPoints(PathOf(object));
    Fixed tallest = 0;
    for (const CurveCharacter& character : TextOf(object).Characters())
        tallest = std::max(tallest, character.height);
    const ZVFixedPoint foot = OnHandle(record, record.handleFoot), head = OnHandle(record, record.handleHead);
    const ZVFixedPoint grabbed = FootOfPerpendicular(foot, head, start);
    const Fixed before = record.settings.baselineOffset;
    const int32_t crossings = CountSelfCrossings(OffsetPathPoints(points, before));
    const double side = record.settings.reversed ? -1 : 1;
    DragText(object, [&](ZVFixedPoint pointer, CurveSettings& settings) {
        const ZVFixedPoint now = FootOfPerpendicular(foot, head, pointer), below = grabbed + (foot - head);
        const double down = host->ComputeFixedDistance(&grabbed, &now) *
                            (host->PointDirectionTest(&below, &now, &grabbed) ? 1.0 : -1.0);
        const Fixed offset = Limited(std::clamp(before + side * down, -2.0 * tallest, 2.0 * tallest));
        const CurvePath curve(OffsetPathPoints(points, offset), settings.reversed);
        if (std::abs(offset) >= tallest && CountSelfCrossings(curve.points) != crossings) return;
        ZVFixedPoint anchor;
        host->PointAlongLine(&foot, &head, Limited(side * Difference(before, offset)), &anchor);
        settings.baselineOffset = offset;
        settings.offsetAlongPath = curve.Nearest(anchor).distance;
    });
}

void MoveFrameHandle(FixedRect& rect, ZVFixedPoint point, int16_t handle) {
    constexpr Fixed kSmallest = 5 * kFixedOne;
    const auto is = [&](int16_t a, int16_t b, int16_t c) {
        return handle == a || handle == b || handle == c;
    };
    if (is(kHandleTopLeft, kHandleTop, kHandleTopRight))
        rect.top = std::min(point.v, Sum(rect.bottom, -kSmallest));
    if (is(kHandleBottomLeft, kHandleBottom, kHandleBottomRight))
        rect.bottom = std::max(point.v, Sum(rect.top, kSmallest));
    if (is(kHandleTopLeft, kHandleLeft, kHandleBottomLeft))
        rect.left = std::min(point.h, Sum(rect.right, -kSmallest));
    if (is(kHandleTopRight, kHandleRight, kHandleBottomRight))
        rect.right = std::max(point.h, Sum(rect.left, kSmallest));
}

void DragFrame(ObjectRef object, int16_t handle) {
    FixedRect rect;
    host->GetObjectLocalBounds(object, &rect);
    bool isShown = false;
    const auto invertOutline = [&] {
        const InvertedDrawing drawing(object);
        if (isShown) Port().DrawViewRect(kDrawFrame, &rect);
    };
    host->RefreshDocumentViews(1);
    FollowDrag(PointerOnPage(), [&](ZVFixedPoint pointer) {
        invertOutline();
        MoveFrameHandle(rect, ToObjectSpace(object, pointer), handle);
        isShown = true;
        invertOutline();
    });
    invertOutline();
    if (!isShown) return;
    RecordChainStateUndo(object);
    FitTextToRect(object, rect);
}

void ScaleRatioBy(uint16_t& numerator, uint16_t& denominator, Fixed now, Fixed before) {
    if (before <= 0 || now <= 0 || now == before) return;
    int16_t above, below;
    host->ConvertFixedToRatio(Limited(ScaleRatio(numerator, denominator) * now / before * kFixedOne), &above,
                              &below);
    if (above <= 0 || below <= 0) return;
    numerator = uint16_t(above);
    denominator = uint16_t(below);
}
} // namespace

void DrawPathTextHandles(ObjectRef object) {
    {
        const InvertedDrawing drawing(object);
        SetFillColor({0xffff, 0, 0});
        for (const int16_t handle : kOwnHandles) DrawPolygon(kDrawFill, HandleShape(*TextOf(object), handle));
    }
    host->DrawStandardHandles(object);
}

int16_t HitTestPathTextHandles(ObjectRef object, ZVFixedPoint point) {
    for (const int16_t handle : kOwnHandles)
        if (IsInShape(ToObjectSpace(object, point), HandleShape(*TextOf(object), handle))) return handle;
    const int16_t handle = host->HitTestObjectHandles(object, host->DocumentToViewPoint(point));
    return handle < 0 ? handle : int16_t(kFirstFrameHandle + handle);
}

void TrackPathTextHandle(ObjectRef object, int16_t handle) {
    if (GetPathPoints(PathOf(object)).empty()) return;
    const CurveChange change(kTextUndoHandle);
    const ZVFixedPoint start = ToObjectSpace(object, PointerOnPage());
    Selection().HideSelectionMarks();
    if (handle == kDirectionHandle) {
        RecordChainStateUndo(object);
        FlipTextDirection(object);
    } else if (handle == kSlideHandle) {
        DragAlongPath(object, start);
    } else if (handle == kDistanceHandle) {
        DragFromPath(object, start);
    } else {
        DragFrame(object, int16_t(handle - kFirstFrameHandle));
    }
    Selection().ShowSelectionMarks();
    host->NoteDocumentChange();
}

void FitTextToRect(ObjectRef object, const FixedRect& rect) {
    FixedRect frame;
    host->GetObjectLocalBounds(object, &frame);
    const ZVFixedPoint before = SizeOf(frame), now = SizeOf(rect);
    const CurveText text = TextOf(object);
    Restyle(text, 0, text.Length(), [&](TextStyle& style, std::string_view) {
        ScaleRatioBy(style.scaleH, style.scaleHDenominator, now.h, before.h);
        ScaleRatioBy(style.scaleV, style.scaleVDenominator, now.v, before.v);
    });
    RelayoutObject(object, true);
}

} // namespace pathtext

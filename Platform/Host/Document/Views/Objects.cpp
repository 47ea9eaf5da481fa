// Drawing objects: each through the procedure that names its shape.
#include "Platform/Host/Document/Objects/Objects.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Images/Channel.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Document/Views/ClipPaths.h"
#include "Platform/Host/Document/Views/DrawnPixels.h"
#include "Platform/Host/Document/Views/ExportedInks.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Views/OwnedFills.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/PictureSource.h"
#include "Platform/Host/Document/Views/PlacedLooks.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/QuickDraw.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/WholeObjects.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <iterator>
#include <numbers>
#include <span>

// Outside of a bracket there is no device context, unless something else than the window is drawn into.
static HDC BeginViewDrawing() {
    View& view = CurrentView();
    Document* document = CurrentDocument();
    if (view.drawingDepth == 0)
        for (ViewAddition* const addition : ViewAdditions()) addition->BeforeDrawing();
    if (view.drawingDepth++ == 0 && !view.settings.context && document)
        view.settings.context = view.windowContext = GetDC(DrawingView(*document));
    return view.settings.context;
}
static void EndViewDrawing() {
    View& view = CurrentView();
    if (view.drawingDepth == 0 || --view.drawingDepth > 0 || !view.windowContext) return;
    ReleaseDC(DrawingView(*CurrentDocument()), view.windowContext);
    view.settings.context = view.windowContext = nullptr;
}

static int32_t LayerDrawing(PageRef, LayerRef) {
    return 0;
}

// The copies belong to the state, since drawing may change the settings.
static void SetLineEnds(ViewSettings& settings, ObjectRef object, ObjectDrawState& state) {
    const auto copy = [](const LineEndRecord* end) -> Block<LineEndRecord> {
        if (!end || end->size < int32_t(sizeof(LineEndRecord))) return nullptr;
        AnyBlock block = AllocateBlock(end->size, kMovable);
        if (block) MoveBytes(end, block, end->size);
        return block;
    };
    settings.startArrow = state.lineEnds[0] = copy(GetStartArrowhead(object));
    settings.endArrow = state.lineEnds[1] = copy(GetEndArrowhead(object));
    settings.hasArrows = settings.startArrow || settings.endArrow;
}

// What of an object can be seen: its fill, its outline.
static int32_t VisibleParts(const Object& object, const ViewSettings& settings) {
    const int16_t kind = PlainKind(object);
    if (DrawnSketch() == Sketch::kOutlines || kind == kObjKindText || kind == kObjKindGroup ||
        kind == kObjKindTool)
        return kDrawFrameAndFill;
    int32_t parts = 0;
    if (settings.fill.visible && kind != kObjKindLine) parts |= kDrawFill;
    if (settings.pen.visible && settings.lineStyle) parts |= kDrawFrame;
    return parts;
}

double InkStrength(const View& view) {
    double strength = 1;
    if (!view.purpose.GoesOutAsShapes()) return strength;
    for (const Object* object = FindObject(view.drawnObject); object; object = object->group)
        if (object->extras && !IsRasterObject(object->reference))
            strength *= object->extras->transparency.opacity / 255.0;
    return strength;
}

static int32_t BeginObjectDrawing(ObjectRef reference, ObjectDrawState* state) {
    View& view = CurrentView();
    state->object = view.drawnObject;
    for (Block<LineEndRecord>& end : state->lineEnds) end = nullptr;
    view.drawProcs.SaveViewDrawing(&state->settings);
    const Object* object = FindObject(reference);
    if (!object) return reference == kSelection ? kDrawFrameAndFill : 0;
    view.drawnObject = reference;
    ViewSettings& settings = view.settings;
    const std::optional<Matrix> matrix = PlacedMatrix(*object);
    settings.hasMatrix = matrix.has_value();
    if (matrix) settings.matrix = *matrix;
    view.drawProcs.SetDrawFill(object->header.fill);
    view.drawProcs.SetDrawPen(object->header.pen);
    view.drawProcs.SetDrawLineStyle(object->header.lineStyle);
    SetLineEnds(settings, reference, *state);
    settings.hasFillGeometry = GetFillBoxGeometry(reference, &settings.fillGeometry);
    return IsDrawn(*object) ? VisibleParts(*object, settings) : 0;
}

static int32_t EndObjectDrawing(int32_t, ObjectRef, ObjectDrawState* state) {
    View& view = CurrentView();
    for (const Block<LineEndRecord>& end : state->lineEnds) DisposeBlock(end);
    view.drawProcs.RestoreViewDrawing(&state->settings);
    view.drawnObject = state->object;
    return 0;
}

// Version 3.5 joins the outlines of a shape with holes, and of a line of letters, to one polygon that goes
// back to its first point behind each. The ways there and back fill nothing, but show as lines in PDF and EPS
// files.
static ViewPath OutlinesJoinedIn(std::span<const ZVFixedPoint> polygon) {
    const auto isSame = [](ZVFixedPoint a, ZVFixedPoint b) { return a.v == b.v && a.h == b.h; };
    ViewPath path;
    for (size_t first = 0, last; first + 1 < polygon.size(); first = last) {
        for (last = first + 1; last + 1 < polygon.size() && !isSame(polygon[last], polygon[0]);) last++;
        auto outline = polygon.subspan(first, last - first + 1);
        if (outline.size() > 3 && isSame(outline[1], outline[outline.size() - 2]))
            outline = outline.subspan(1, outline.size() - 2);
        if (outline.size() < 4 && isSame(outline.front(), outline.back())) continue;
        std::ranges::transform(outline, std::back_inserter(path.points), ToPathPoint);
        path.counts.push_back(int32_t(outline.size()));
    }
    return path;
}

static void DrawPolygon(int32_t kind, const Object& object) {
    const PointList* list = PointsIn(object);
    if (!list || list->count < 1) return;
    const std::span points(list->points, size_t(list->count));
    ViewPath path;
    if (!(kind & kDrawFrame)) path = OutlinesJoinedIn(points);
    if (path.counts.size() < 2) {
        path.points.clear();
        std::ranges::transform(points, std::back_inserter(path.points), ToPathPoint);
        path.counts = {list->count};
    }
    CurrentView().drawProcs.DrawPolygonPath(kind, path.points.data(), path.counts.data(),
                                            int16_t(path.counts.size()));
}

// A Bezier path has several contours too, where its points jump.
static void DrawContours(int32_t kind, const Object& object) {
    ViewPath path;
    for (const Contour& contour : OutlineOf(object)) path.Add(contour);
    CurrentView().drawProcs.DrawBezierPath(kind, path.points.data(), path.counts.data(),
                                           int16_t(path.counts.size()));
}

static void DrawArc(int32_t kind, const Object& object) {
    Fixed start, sweep;
    GetArcAngles(object.reference, &start, &sweep);
    const FixedRect oval = OvalOfArc(LocalBounds(object), ToPoints(start), ToPoints(sweep));
    constexpr double radians = std::numbers::pi / 180;
    CurrentView().drawProcs.DrawViewArc(kind, &oval, ToFixed((90 - ToPoints(start)) * radians),
                                        ToFixed(-ToPoints(sweep) * radians));
}

// Stands for what can't be drawn here.
static void DrawCrossedBox(int32_t kind, const FixedRect& bounds) {
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.DrawViewRect(kind, &bounds);
    procs.DrawViewLine({bounds.top, bounds.left}, {bounds.bottom, bounds.right});
    procs.DrawViewLine({bounds.top, bounds.right}, {bounds.bottom, bounds.left});
}

// In place of the shape; texts may have neither fill nor pen.
static void DrawBox(int32_t kind, const FixedRect& bounds) {
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    const ViewSettings& settings = CurrentView().settings;
    if (!settings.fill.visible && !settings.pen.visible) procs.ResetViewPen();
    procs.DrawViewRect(kind, &bounds);
}

static const PlacedLook* LookOf(ObjectRef object) {
    const auto& find = State<PlacedLooks>().find;
    return find ? find(object) : nullptr;
}

// In a picture for a page that is printed.
static bool DrawPlacedLook(ObjectRef object) {
    const PlacedLook* const look = CurrentView().purpose.IsPicture() ? LookOf(object) : nullptr;
    if (!look) return false;
    CurrentView().settings.hasMatrix = 0; // it is in the look already
    DrawRgbImage(InDrawnInks(look->image), look->area);
    return true;
}

// An object of a module draws itself, its interior first.
static void DrawToolObject(int32_t kind, const Object& object) {
    if (object.owner == kOwnerPaint) {
        DrawPaintObject(object.reference);
        return;
    }
    if (DrawPlacedLook(object.reference)) return;
    const int16_t owner = FindToolIndex(object.owner);
    if (owner == -1) {
        CurrentView().drawProcs.ResetViewPen(); // the object may have none
        DrawCrossedBox(kDrawFrame, LocalBounds(object));
        return;
    }
    constexpr int32_t kRectanglesOnly = 4;
    if (DrawnSketch() == Sketch::kDraft) CurrentView().settings.drawMode = kRectanglesOnly;
    DrawObjectParams params{LocalBounds(object), object.reference};
    if (kind & kDrawFill) CallTool(owner, nullptr, kMsgDrawObjectFill, &params);
    if (kind & kDrawFrame) CallTool(owner, nullptr, kMsgDrawObjectFrame, &params);
}

// Of a large drawing, a picture may show a small part.
static void DrawMembers(const Object& group) {
    const View& view = CurrentView();
    const bool isPicture = view.purpose.IsPicture() && DrawsPixels(view) && !view.purpose.IsForMask();
    const std::optional<FixedRect> seen = isPicture ? SeenArea(view) : std::nullopt;
    std::vector<ObjectRef> members; // drawing may change the group
    if (group.members)
        for (const Object& member : *group.members)
            if (!seen || MayReach(member.reference, *seen)) members.push_back(member.reference);
    for (const ObjectRef member : members) DrawObject(member);
}

void DrawObjectWithFlags(int32_t kind, ObjectRef reference) {
    if (reference == kSelection) {
        DrawSelection(0);
        return;
    }
    const Object* object = FindObject(reference);
    if (!object) return;
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    const FixedRect bounds = LocalBounds(*object), frame = object->header.localBounds;
    const int16_t shape = PlainKind(*object);
    if (DrawnSketch() == Sketch::kDraft && shape != kObjKindLine && shape != kObjKindGroup &&
        shape != kObjKindTool)
        return DrawBox(kind, bounds);
    switch (shape) {
    case kObjKindText:
        for (ViewAddition* const addition : ViewAdditions()) addition->DrawTextObject(reference);
        break;
    case kObjKindLine:
        procs.DrawViewLine({frame.top, frame.left}, {frame.bottom, frame.right});
        break;
    case kObjKindRect:
        procs.DrawViewRect(kind, &bounds);
        break;
    case kObjKindRoundRect: {
        Fixed vertical, horizontal;
        GetRoundRectRadii(reference, &vertical, &horizontal);
        procs.DrawViewRoundRect(kind, &bounds, Add(horizontal, horizontal), Add(vertical, vertical));
        break;
    }
    case kObjKindOval:
        procs.DrawViewOval(kind, &bounds);
        break;
    case kObjKindArc:
        DrawArc(kind, *object);
        break;
    case kObjKindPolygon:
        DrawPolygon(kind, *object);
        break;
    case kObjKindBezier:
    case kObjKindComposite:
        DrawContours(kind, *object);
        break;
    case kObjKindPicture:
        if (!DrawQuickDrawPicture({static_cast<const uint8_t*>(object->data), size_t(object->dataSize)},
                                  bounds))
            DrawCrossedBox(kind, bounds);
        break;
    case kObjKindTool:
        DrawToolObject(kind, *object);
        break;
    case kObjKindGroup:
        DrawMembers(*object);
        break;
    }
}

// Images bring their transparency along; a mask can be shown only in pixels.
static bool IsDrawnTransparently(ObjectRef object, ObjectTransparency& transparency) {
    const Purpose& purpose = CurrentView().purpose;
    if (!purpose.HasTransparency()) return false;
    GetObjectTransparency(object, &transparency);
    const bool isMasked = GetMaskObject(object) != kNoObject;
    if (!isMasked &&
        (IsRasterObject(object) || (transparency.opacity == 255 && transparency.transferMode <= 1)))
        return false;
    return purpose.IsPicture() || std::ranges::count(State<PlacedLooks>().objects, object) == 0 ||
           LookOf(object);
}

void DrawObject(ObjectRef object) {
    if (CurrentView().purpose.IsForExporter() && GetObjectFlags(object) & kObjectNotPrinted) return;
    NoteDrawnForExporter(object);
    const ObjectDrawProcs& procs = CurrentView().objectProcs;
    ObjectDrawState state;
    if (const int32_t kind = procs.BeginObjectDrawing(object, &state)) {
        DrawWithinClipPath(object, [&] {
            if (DrawPicturesOfLight(object)) return;
            ObjectTransparency transparency;
            if (IsDrawnTransparently(object, transparency))
                DrawAsWhole(kind, object, transparency);
            else
                DrawObjectWithFlags(kind, object);
        });
    }
    procs.EndObjectDrawing(kDrawFrameAndFill, object, &state);
}

void DrawSelection(int32_t) {
    const Document* const document = CurrentDocument();
    if (!document) return;
    if (CurrentView().purpose.GoesToExporter())
        return DrawPageForExporter(*document->currentPage, ExportedObjects::Selected, DrawObject);
    for (const Object& object : document->selection) DrawObject(object.reference);
}

void BuildObjectProcs(ObjectDrawProcs& procs) {
    procs.BeginViewDrawing = BeginViewDrawing;
    procs.EndViewDrawing = EndViewDrawing;
    procs.BeginLayerDrawing = LayerDrawing;
    procs.EndLayerDrawing = LayerDrawing;
    procs.BeginObjectDrawing = BeginObjectDrawing;
    procs.EndObjectDrawing = EndObjectDrawing;
}

void BuildObjectDrawing(HostProcs& procs) {
    procs.DrawObject = DrawObject;
    procs.DrawObjectWithFlags = DrawObjectWithFlags;
    procs.DrawSelection = DrawSelection;
}

// Turning objects into paths that look the same.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Views/OwnedFills.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <optional>

namespace {
// An object's matrix goes into the points of its paths, unless a gradient or a mask would lie otherwise then.
enum class Points { kOnPage, kAsTheyAre };

struct Line {
    AttributeRef style;
    Fixed width = 0;
    int32_t cap = 0, join = 0;
    uint8_t hasDash = 0;

    bool operator==(const Line&) const = default;
};

Line LineOf(const ViewSettings& settings, AttributeRef style) {
    return {style, settings.penWidth, settings.lineCap, settings.lineJoin, settings.hasDash};
}

// One that is drawn for an object, before the object's matrix.
struct DrawnPath {
    int32_t kind;
    ViewPath path;
    ViewInk fill, pen;
    Line line;
    bool hasStyledLine; // else a line that the drawing made up, such as that of outlined letters
};

// As the line style gave it that was chosen last.
struct ChosenLine : Line {};

void NoteLineStyle(AttributeRef lineStyle) {
    standardDrawProcs.SetDrawLineStyle(lineStyle);
    State<ChosenLine>() = {LineOf(CurrentView().settings, lineStyle)};
}

bool IsSame(PathPoint a, PathPoint b) {
    return a.x == b.x && a.y == b.y;
}

bool IsSamePath(const ViewPath& a, const ViewPath& b) {
    return a.counts == b.counts && std::ranges::equal(a.points, b.points, IsSame);
}

// A straight one, in which no fill shows.
bool IsMereLine(const ViewPath& path) {
    return std::ranges::all_of(path.points, [&](PathPoint point) {
        return IsSame(point, path.points.front()) || IsSame(point, path.points.back());
    });
}

class Drawing {
public:
    // What is drawn with images gives nothing.
    static std::vector<DrawnPath> Of(ObjectRef object) {
        Drawing drawing;
        View& view = CurrentView();
        BeginOffscreenDrawing();
        view.drawProcs.SetDrawLineStyle = NoteLineStyle;
        view.takesPath = [&](int32_t kind, const ViewPath& path) { drawing.Take(kind, path); };
        PortSetCaptureMode(1);
        ObjectDrawState state;
        view.objectProcs.BeginObjectDrawing(object, &state);
        view.settings.hasMatrix = 0;
        DrawObjectWithFlags(kDrawFrameAndFill, object);
        view.objectProcs.EndObjectDrawing(kDrawFrameAndFill, object, &state);
        PortSetCaptureMode(0);
        view.takesPath = nullptr;
        EndOffscreenDrawing(0);
        return std::move(drawing.paths);
    }

private:
    void Take(int32_t kind, const ViewPath& path) {
        const ViewSettings& settings = CurrentView().settings;
        const ViewInk none{};
        const bool isFramed = kind & kDrawFrame && settings.lineStyle && settings.pen.visible;
        const ViewInk& fill = kind & kDrawFillWithPen ? settings.pen
                              : kind & kDrawFill      ? settings.fill
                                                      : none;
        const bool isFilled = fill.visible && !IsMereLine(path);
        if (!isFramed && !isFilled) return;

        const Line chosen = State<ChosenLine>();
        DrawnPath drawn{(isFramed ? kDrawFrame : 0) | (isFilled ? kDrawFill : 0),
                        path,
                        isFilled ? fill : none,
                        isFramed ? settings.pen : none,
                        LineOf(settings, chosen.style),
                        false};
        drawn.hasStyledLine = drawn.line == chosen;
        if (settings.hasMatrix) // the drawing's own
            std::ranges::transform(path.points, drawn.path.points.begin(), ToAffine(settings.matrix));
        // Modules fill a shape first, and frame it afterwards.
        if (drawn.kind == kDrawFrame && !paths.empty() && paths.back().kind == kDrawFill &&
            IsSamePath(paths.back().path, drawn.path)) {
            drawn.kind = kDrawFrameAndFill;
            drawn.fill = paths.back().fill;
            paths.pop_back();
        }
        paths.push_back(std::move(drawn));
    }

    std::vector<DrawnPath> paths;
};

// Four points for each segment, also of a polygon.
std::vector<PathPoint> SegmentsOf(const ViewPath& path) {
    if (path.isCurved) return path.points;
    std::vector<PathPoint> segments;
    auto point = path.points.begin();
    for (const int32_t count : path.counts) {
        for (int32_t i = 1; i < count; ++i)
            segments.insert(segments.end(), {point[i - 1], point[i - 1], point[i], point[i]});
        point += count;
    }
    return segments;
}

// Listeners may change its points.
Object* MakePath(const std::vector<PathPoint>& segments) {
    Object* const made = MakeNewObject(kObjKindBezier);
    if (!made) return nullptr;
    // The header of a PointList is as large as a point.
    std::vector<ZVFixedPoint> list{{0, int32_t(segments.size())}};
    std::ranges::transform(segments, std::back_inserter(list), ToFixedPoint);
    StoreData(*made, list.data(), int32_t(list.size() * sizeof(ZVFixedPoint)));
    SendNotification(kNotifyPathConverted, &made->data);
    made->dataSize = GetBlockSize(made->data);
    MeasureData(*made);
    return made;
}

void GiveInk(ObjectRef path, const ViewInk& ink, bool isPen) {
    if (ink.attribute || !ink.visible)
        (isPen ? AssignObjectPen : AssignObjectFill)(path, ink.attribute);
    else
        (isPen ? SetObjectPen : SetObjectFill)(path, ink.kind, &ink.color, sizeof ink.color, ink.name);
}

// A gradient runs on over all paths of an object.
void PlaceInk(const Object& source, Object& path, bool isPen) {
    FixedRect covered, own;
    GetObjectFillBounds(source.reference, &covered);
    GetObjectFillBounds(path.reference, &own);
    if (source.extras) {
        ExtrasOf(path).paintMatrices[isPen] = source.extras->paintMatrices[isPen];
        ExtrasOf(path).paintBoxes[isPen] = source.extras->paintBoxes[isPen];
    }
    if (IsEqual(covered, own)) return;
    const BoxGeometry geometry = PlaceOfFill(source.reference, own, isPen);
    (isPen ? SetPenBoxGeometry : SetFillBoxGeometry)(path.reference, &geometry);
}

ObjectRef MakePath(const Object& source, const DrawnPath& drawn, const Affine& place) {
    std::vector<PathPoint> segments = SegmentsOf(drawn.path);
    std::ranges::transform(segments, segments.begin(), place);
    Object* const made = MakePath(segments);
    if (!made) return kNoObject;
    const ObjectRef path = made->reference;
    for (const bool isPen : {false, true}) {
        const ViewInk& ink = isPen ? drawn.pen : drawn.fill;
        GiveInk(path, ink, isPen);
        if (ink.visible && ink.kind != kFillColor) PlaceInk(source, *made, isPen);
    }
    AssignObjectLineStyle(path, drawn.kind & kDrawFrame ? drawn.line.style : AttributeRef{});
    if (drawn.kind & kDrawFrame && !drawn.hasStyledLine) {
        PenRecord pen{};
        pen.width = pen.height = drawn.line.width;
        pen.cap = drawn.line.cap;
        pen.join = drawn.line.join;
        AssignObjectLineStyle(path, {});
        SetObjectLineStyle(path, kFillColor, &pen, sizeof pen);
    }
    return path;
}

ObjectRef GroupOf(const std::vector<ObjectRef>& members) {
    const ObjectRef group = NewGroupObject();
    for (const ObjectRef member : members) InsertGroupMember(group, member, -1);
    return group;
}

bool IsLaidOut(const ViewInk& ink) {
    return ink.visible && ink.kind != kFillColor;
}

bool IsLaidOut(AttributeRef paint) {
    return paint && GetFillKind(paint) != kFillColor;
}

bool HasMask(const Object& object) {
    return object.extras && object.extras->mask != kNoObject;
}

ObjectRef ConvertDrawing(const Object& source, Points points) {
    const std::vector<DrawnPath> drawn = Drawing::Of(source.reference);
    const std::optional<Matrix> matrix = PlacedMatrix(source);
    const auto turns = [](const DrawnPath& path) { return IsLaidOut(path.fill) || IsLaidOut(path.pen); };
    const bool keepsMatrix =
        matrix && points == Points::kAsTheyAre && (HasMask(source) || std::ranges::any_of(drawn, turns));
    const Affine place = matrix && !keepsMatrix ? ToAffine(*matrix) : Affine{};
    std::vector<ObjectRef> paths;
    for (const DrawnPath& each : drawn)
        if (const ObjectRef path = MakePath(source, each, place); path != kNoObject) paths.push_back(path);
    if (paths.empty()) return kNoObject;
    const ObjectRef whole = paths.size() == 1 ? paths.front() : GroupOf(paths);
    if (keepsMatrix) SetObjectMatrix(whole, &*matrix);
    return whole;
}

// With all attributes, also those that don't show now.
ObjectRef ConvertShape(const Object& shape, Points points) {
    const std::optional<Matrix> matrix = PlacedMatrix(shape);
    const bool keepsMatrix = matrix && points == Points::kAsTheyAre &&
                             (HasMask(shape) || IsLaidOut(shape.header.fill) || IsLaidOut(shape.header.pen));
    std::vector<PathPoint> segments;
    for (const Contour& contour : OutlineOf(shape))
        std::ranges::copy(contour.points, std::back_inserter(segments));
    if (matrix && !keepsMatrix) std::ranges::transform(segments, segments.begin(), ToAffine(*matrix));
    const Object* const made = segments.empty() ? nullptr : MakePath(segments);
    if (!made) return kNoObject;
    CopyObjectAttributes(shape.reference, made->reference);
    if (PlainKind(shape) == kObjKindLine) AssignObjectFill(made->reference, {}); // it never showed
    if (keepsMatrix) SetObjectMatrix(made->reference, &*matrix);
    return made->reference;
}

ObjectRef Convert(const Object& object, Points points);

ObjectRef ConvertMembers(const Object& group) {
    std::vector<ObjectRef> members, paths;
    ListObjects(*group.members, false, members);
    for (const ObjectRef member : members)
        if (const ObjectRef path = Convert(*FindObject(member), Points::kOnPage); path != kNoObject)
            paths.push_back(path);
    return paths.empty() ? kNoObject : GroupOf(paths);
}

ObjectRef Convert(const Object& object, Points points) {
    const int16_t kind = PlainKind(object);
    if (kind == kObjKindPicture || kind == kObjKindMetafile) return kNoObject;
    // The fill of an arc is a sector, which its outline doesn't close.
    const bool isDrawnOtherwise = kind == kObjKindText || kind == kObjKindTool ||
                                  (kind == kObjKindArc && IsAttributeVisible(object.header.fill));
    const ObjectRef made = kind == kObjKindGroup ? ConvertMembers(object)
                           : isDrawnOtherwise    ? ConvertDrawing(object, points)
                                                 : ConvertShape(object, points);
    if (made != kNoObject) CopyWholeLook(object, *FindObject(made));
    return made;
}
} // namespace

ObjectRef ConvertToPaths(ObjectRef reference) {
    const Object* const object = FindObject(reference);
    return object ? Convert(*object, Points::kAsTheyAre) : kNoObject;
}

// An owner that answers without a result refuses; for one that says nothing, what it draws becomes paths.
Status ExpandToolObject(ObjectRef reference, ObjectRef* plain) {
    ConvertObjectParams params{reference, kNoObject, false};
    SendObjectMessage(reference, kMsgConvertObject, &params);
    *plain = params.wasAnswered ? params.result : ConvertToPaths(reference);
    return FindObject(*plain) ? kNoError : Status(-1);
}

void BuildPathConversion(ObjectProcs& procs) {
    procs.ExpandToolObject = ExpandToolObject;
    procs.ConvertToPaths = ConvertToPaths;
}

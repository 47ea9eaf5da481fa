// Turning objects into paths that look the same.
#include "Core/API/CurveText.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Views/DrawnPaths.h"
#include "Platform/Host/Document/Views/OwnedFills.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <optional>

namespace {
// An object's matrix goes into the points of its paths, unless a gradient or a mask would lie otherwise then.
enum class Points { kOnPage, kAsTheyAre };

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
    std::vector<PathPoint> segments;
    for (const Contour& part : PartsOf(drawn.path))
        std::ranges::transform(part.points, std::back_inserter(segments), place);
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
    const std::vector<DrawnPath> drawn = DrawnPathsOf(source.reference);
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

// The plain objects that the owner puts in place of its own, -1 when it refuses; nothing when it doesn't say.
std::optional<ObjectRef> AnswerOfOwner(ObjectRef object) {
    ConvertObjectParams params{object, kNoObject, false};
    SendObjectMessage(object, kMsgConvertObject, &params);
    return params.wasAnswered ? std::optional(params.result) : std::nullopt;
}

ObjectRef ConvertOwned(const Object& object, Points points) {
    // Lettering on a path would become a straight text.
    const bool isLettering = OwnerCode(GetObjectInfo(object.reference, kInfoOwner)) == kToolCodePathtext;
    const auto answer = isLettering ? std::nullopt : AnswerOfOwner(object.reference);
    if (!answer) return ConvertDrawing(object, points);
    Object* const plain = FindObject(*answer);
    if (!plain) return kNoObject;
    const ObjectRef paths = Convert(*plain, points);
    FreeObject(*plain);
    return paths;
}

ObjectRef Convert(const Object& object, Points points) {
    const int16_t kind = PlainKind(object);
    if (kind == kObjKindPicture || kind == kObjKindMetafile) return kNoObject;
    // The fill of an arc is a sector, which its outline doesn't close.
    const bool isDrawnOtherwise =
        kind == kObjKindText || (kind == kObjKindArc && IsAttributeVisible(object.header.fill));
    const ObjectRef made = kind == kObjKindGroup  ? ConvertMembers(object)
                           : kind == kObjKindTool ? ConvertOwned(object, points)
                           : isDrawnOtherwise     ? ConvertDrawing(object, points)
                                                  : ConvertShape(object, points);
    if (made != kNoObject) CopyWholeLook(object, *FindObject(made));
    return made;
}
} // namespace

ObjectRef ConvertToPaths(ObjectRef reference) {
    const Object* const object = FindObject(reference);
    return object ? Convert(*object, Points::kAsTheyAre) : kNoObject;
}

Status ExpandToolObject(ObjectRef reference, ObjectRef* plain) {
    const auto answer = AnswerOfOwner(reference);
    *plain = answer ? *answer : ConvertToPaths(reference);
    return FindObject(*plain) ? kNoError : Status(-1);
}

void BuildPathConversion(ObjectProcs& procs) {
    procs.ExpandToolObject = ExpandToolObject;
    procs.ConvertToPaths = ConvertToPaths;
}

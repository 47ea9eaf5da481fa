#include "Platform/Host/Desk/Input/Arrow.h"

#include "Core/API/CurveText.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Commands/EditPaths.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/Drags.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Owners.h"
#include "Platform/Host/Document/Objects/Saving.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Views/DragMarks.h"
#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Document/Views/ViewPress.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <set>
#include <utility>

namespace {
// The way of the pointer since it was pressed.
class Drag {
public:
    explicit Drag(const ToolPointer& press) : press(press) {}

    // Waits until the pointer has left the place of the press; false for a mere click.
    bool Begins() const {
        constexpr int kSlack = 2; // pixels
        while (IsMouseStillDown()) {
            ShortPoint now;
            GetMouseViewPoint(&now);
            if (std::abs(now.h - press.viewPoint.h) > kSlack || std::abs(now.v - press.viewPoint.v) > kSlack)
                return true;
        }
        return false;
    }

    // The first step is the way that has made it a drag.
    bool GoesOn() { return std::exchange(isFirstStep, false) || IsMouseStillDown(); }

    // Where a point is that goes along with the pointer; guides and grid draw it.
    ZVFixedPoint Carry(ZVFixedPoint point, bool keepsToAnAxis) const {
        if (IsDragGivenUp()) return point;
        const ZVFixedPoint now = PointerOnPage();
        ZVFixedPoint way{Subtract(now.v, press.v), Subtract(now.h, press.h)};
        if (keepsToAnAxis) (std::abs(int64_t(way.v)) < std::abs(int64_t(way.h)) ? way.v : way.h) = 0;
        point = {Add(point.v, way.v), Add(point.h, way.h)};
        SnapClickPoint(&point);
        return point;
    }

private:
    const ToolPointer press;
    bool isFirstStep = true;
};

// While the button is held nobody can answer an alert.
bool MayDrag(const char* action) {
    if (!IsObjectLocked(kSelection)) return MayEditSelection(action);
    MessageBeep(0);
    return false;
}

// The outlines of what is dragged, where it would be now. Of very many objects it is the rectangle around
// them.
class DraggedOutline {
public:
    DraggedOutline(const std::vector<ObjectRef>& objects, bool isMove) : isMove(isMove) {
        for (const ObjectRef object : objects) Add(*FindObject(object));
        if (lines.size() <= kMostContours) return;
        FixedRect around = PlacedBounds(*FindObject(objects.front()));
        for (const ObjectRef object : objects) around = Union(around, PlacedBounds(*FindObject(object)));
        lines = {RectCurve(around)};
    }

    void Show(const Affine& change) { marks.Show(Mapped(lines, change)); }

private:
    static constexpr size_t kMostContours = 1000;

    void Add(const Object& object) {
        if (lines.size() > kMostContours || !added.insert(object.reference.value).second) return;
        if (AddClip(object)) return;
        if (PlainKind(object) == kObjKindGroup) {
            for (const Object& member : *object.members) Add(member);
            return;
        }
        Outline own = OutlineOf(object);
        if (own.empty()) own = {RectCurve(LocalBounds(object))};
        if (const auto matrix = PlacedMatrix(object)) own = Mapped(std::move(own), ToAffine(*matrix));
        std::ranges::move(own, std::back_inserter(lines));
        if (isMove) AddPartners(object);
    }

    // The clip that an object takes along; true when it hides all edges of the object.
    bool AddClip(const Object& object) {
        const Object* const clip = object.extras ? FindObject(object.extras->clip) : nullptr;
        if (!clip) return false;
        const auto matrix = PlacedClipMatrix(object);
        const Affine toPage = matrix ? ToAffine(*matrix) : Affine();
        const FixedRect hole = MapRect(toPage, LocalBounds(*clip)), whole = PlacedBounds(object);
        const FixedRect both = Union(hole, whole);
        if (IsEqual(both, hole)) return false;
        std::ranges::move(Mapped(OutlineOf(*clip), toPage), std::back_inserter(lines));
        return IsEqual(both, whole);
    }

    // A text on a path and the path take each other along.
    void AddPartners(const Object& object) {
        const LinkRef link = FindObjectLink(object.reference, kToolCodePathtext, 0);
        if (link == kNoLink) return;
        for (int32_t i = 0; i < CountObjectLinkMembers(link); ++i)
            if (const Object* const partner = FindObject(GetObjectLinkMember(link, i));
                partner && !IsHiddenPartner(*partner))
                Add(*partner);
    }

    const bool isMove;
    std::set<int32_t> added;
    Outline lines; // on the page, as the drag begins
    DragMarks marks;
};

// Nothing to undo is left when all is where it was.
void ChangeByDrag(ObjectRef object, const char* name, int16_t operation, const std::function<void()>& work) {
    FixedRect before, after;
    GetObjectPlacedBounds(object, &before);
    BeginUndoableChange();
    ChangeObjects(name, operation, work);
    RunDeferredCalls(); // a text goes back into the shape around it
    GetObjectPlacedBounds(object, &after);
    EndUndoableChange(IsEqual(before, after) ? kBadParameter : kNoError);
}

void DragSelection(Drag drag) {
    if (!drag.Begins() || !MayDrag("move the objects")) return;
    FixedRect before;
    GetObjectPlacedBounds(kSelection, &before);
    DraggedOutline outline(SelectedObjects(), true);
    ChangeByDrag(kSelection, "Move", kOperationMove, [&] {
        MoveByDrag(kSelection, [&](FixedRect& target) {
            outline.Show(RectToRect(before, target));
            const bool goesOn = drag.GoesOn();
            const ZVFixedPoint corner = drag.Carry({before.top, before.left}, IsConstrainKeyDown());
            target = {corner.v, corner.h, Add(corner.v, Subtract(before.bottom, before.top)),
                      Add(corner.h, Subtract(before.right, before.left))};
            return goesOn;
        });
    });
}

// With Shift a corner keeps the proportions.
FixedRect Stretched(const FixedRect& before, const Affine& toPage, int16_t handle, const Drag& drag) {
    const bool top = handle == kHandleTopLeft || handle == kHandleTopRight || handle == kHandleTop;
    const bool left = handle == kHandleTopLeft || handle == kHandleBottomLeft || handle == kHandleLeft;
    const bool keepsHeight = handle == kHandleLeft || handle == kHandleRight;
    const bool keepsWidth = handle == kHandleTop || handle == kHandleBottom;
    const ZVFixedPoint fixed{top ? before.bottom : before.top, left ? before.right : before.left};
    const ZVFixedPoint held{top ? before.top : before.bottom, left ? before.left : before.right};
    ZVFixedPoint moved =
        MapPoint(Inverse(toPage).value_or(Affine{}), drag.Carry(MapPoint(toPage, held), false));
    if (keepsHeight) moved.v = held.v;
    if (keepsWidth) moved.h = held.h;
    if (!keepsHeight && !keepsWidth && held.h != fixed.h && IsConstrainKeyDown()) {
        const double scale = (double(moved.h) - fixed.h) / (double(held.h) - fixed.h);
        moved.v = ToFixed(ToPoints(fixed.v) + (ToPoints(held.v) - ToPoints(fixed.v)) * scale);
    }
    return Ordered({fixed.v, fixed.h, moved.v, moved.h});
}

// With Alt the letters are scaled, too.
void Resize(ObjectRef object, int16_t handle, Drag drag) {
    const FixedRect before = LocalBounds(*FindObject(object));
    const std::optional<Matrix> matrix = PlacedMatrix(*FindObject(object));
    const Affine toPage = matrix ? ToAffine(*matrix) : Affine{},
                 fromPage = Inverse(toPage).value_or(Affine{});
    DraggedOutline outline({object}, false);
    ChangeByDrag(object, "Resize", kOperationResize, [&] {
        const int16_t mode = hostGlobals->resizeMode;
        if (IsOptionKeyDown()) hostGlobals->resizeMode = kScalesContents;
        EditObjectParams resized{object}, done{kNoObject};
        SendObjectMessage(object, kMsgPrepareObjectResize, &resized);
        ResizeByDrag(object, [&](FixedRect& target) {
            outline.Show(Compose(toPage, Compose(RectToRect(before, target), fromPage)));
            const bool goesOn = drag.GoesOn();
            target = Stretched(before, toPage, handle, drag);
            return goesOn;
        });
        SendObjectMessage(object, kMsgPrepareObjectResize, &done);
        hostGlobals->resizeMode = mode;
    });
}

// The owner's own handles have codes above 0.
bool DragOwnersHandle(ObjectRef object, const ToolPointer& pointer) {
    HandleParams params{object, pointer.point, -1};
    const int32_t code = SendObjectMessage(object, kMsgHitTestHandle, &params);
    if (code > 0) params.handle = int16_t(code);
    if (params.handle < 0) return false;
    SendObjectMessage(object, kMsgTrackHandle, &params);
    return true;
}

// A line that isn't turned is held by its ends.
bool DragLineEnd(ObjectRef line, const ToolPointer& pointer) {
    if (GetObjectKind(line) != kObjKindLine || GetObjectMatrix(line, nullptr)) return false;
    FixedRect frame;
    GetObjectLocalBounds(line, &frame);
    ZVFixedPoint ends[] = {{frame.top, frame.left}, {frame.bottom, frame.right}};
    const auto end = std::ranges::find_if(ends, [&](ZVFixedPoint each) {
        return ViewPointsNear(DocumentToViewPoint(each), pointer.viewPoint);
    });
    if (end == std::end(ends)) return false;
    Drag drag(pointer);
    if (!drag.Begins()) return true;
    const ZVFixedPoint held = *end;
    DragMarks marks;
    while (drag.GoesOn()) {
        *end = drag.Carry(held, IsConstrainKeyDown());
        const PathPoint from = ToPathPoint(ends[0]), to = ToPathPoint(ends[1]);
        marks.Show({{{from, from, to, to}}});
    }
    *end = drag.Carry(held, IsConstrainKeyDown());
    frame = {ends[0].v, ends[0].h, ends[1].v, ends[1].h};
    ChangeByDrag(line, "Resize", kOperationGeometry, [&] {
        SetObjectFrame(line, &frame);
        MarkObjectChanged(line, kOperationGeometry);
    });
    return true;
}

bool DragHandle(ObjectRef object, const ToolPointer& pointer) {
    constexpr int16_t kPlainDrag = 0x20;
    if (IsObjectEditLocked(object)) return false;
    if (DragOwnersHandle(object, pointer) || DragLineEnd(object, pointer)) return true;
    const int16_t handle = HitTestObjectHandles(object, pointer.viewPoint);
    if (handle < 0) return false;
    DragHandleParams params{object, handle, kPlainDrag, 0, false};
    SendObjectMessage(object, kMsgDragObjectHandle, &params);
    if (params.wasAnswered) return true;
    const Drag drag(pointer);
    if (drag.Begins() && MayDrag("resize the object")) Resize(object, handle, drag);
    return true;
}

bool OwnerTakesClick(ToolPointer pointer) {
    if (GetObjectKind(pointer.object) != kObjKindTool) return false;
    const int16_t owner = FindToolIndex(OwnerCode(GetObjectInfo(pointer.object, kInfoOwner)));
    return CallTool(owner, &pointer.viewPoint, kMsgArrowClickObject, &pointer.object) == 1;
}

// What lies wholly inside the rectangle that is dragged.
void SelectByRectangle(bool adds) {
    FixedRect area;
    TrackRubberBand(&area);
    if (IsDragGivenUp()) return;
    std::vector<ObjectRef> objects = adds ? SelectedObjects() : std::vector<ObjectRef>();
    for (const ObjectRef object : SelectableObjects()) {
        FixedRect bounds;
        GetObjectPlacedBounds(object, &bounds);
        if (IsEqual(Union(area, bounds), area)) objects.push_back(object);
    }
    SelectObjects(objects);
}
} // namespace

void PressArrow(const ToolPointer& pointer) {
    StopPainting();
    const bool adds = pointer.modifiers & kConstrainKey;
    const bool isOnObject = IsWithinReach(pointer.object);
    if (isOnObject && OwnerTakesClick(pointer)) return; // also where a handle lies over its mark

    std::vector<ObjectRef> selected = SelectedObjects();
    if (std::ranges::any_of(selected, [&](ObjectRef object) { return DragHandle(object, pointer); })) return;
    if (PressFlowBar(pointer.viewPoint)) return;
    if (!isOnObject) return SelectByRectangle(adds);

    const bool wasSelected = IsMemberOf(kSelection, pointer.object);
    if (!wasSelected) {
        if (!adds) selected.clear();
        selected.push_back(pointer.object);
        SelectObjects(selected);
    }
    const EditStamp before = GetEditStamp();
    DragSelection(Drag(pointer));
    if (wasSelected && adds && GetEditStamp() == before) {
        std::erase(selected, pointer.object);
        SelectObjects(selected);
    }
}

void OpenForEditing(ToolPointer pointer) {
    const ObjectRef object = pointer.object;
    if (object == kNoObject) return;
    if (IsObjectEditLocked(object)) {
        MayEditSelection("open the object"); // tells why not
        return;
    }
    if (AskOwnerToEdit(object) || StartPainting(FindPictureAtPoint(pointer.viewPoint)) ||
        EditPointsOf(object))
        return;
    if (GetObjectKind(object) != kObjKindText) return;
    const ListenerRef textTool = FindToolboxTool(FourCC("TEXT"));
    SelectTool(textTool);
    SendToolMessage(textTool, kMsgToolMouseDown, &pointer);
}

// Grouping, locking, stacking and turning the selected objects.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Commands/Clipping.h"
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Places.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Pictures.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

bool MayArrange(const char* action) {
    EndTrackers();
    return MayEditSelection(action);
}

std::vector<ObjectRef> SelectedFromTheBottom() {
    std::vector<ObjectRef> objects = SelectedObjects();
    std::ranges::stable_sort(objects, {}, [](ObjectRef object) {
        const Place place = PlaceOf(object);
        return std::pair(place.layer.value, place.index);
    });
    return objects;
}

void GroupObjects(int16_t kind, const char* name) {
    if (!MayArrange("group the objects")) return;
    if (kind == kObjKindComposite && !CanPerformOnSelection("combine the paths")) return;
    const std::vector<ObjectRef> members = SelectedFromTheBottom();
    const Object* const made = MakeNewObject(kind);
    if (!made) return ReportError(kOutOfMemory, "group the objects", nullptr);
    const ObjectRef group = made->reference;
    if (kind == kObjKindComposite) CopyObjectAttributes(members.front(), group);
    Change(name, [&] {
        PutAbove(group, members.back());
        for (const ObjectRef member : members) Relocate(member, {group, {}, INT32_MAX});
        NoteDocumentChange();
        SelectObjects({group});
    });
}

// Its members show as they did in it, but where they lie on each other.
static void PassOnTransparency(const Object& group) {
    if (!group.extras) return;
    const ObjectTransparency whole = group.extras->transparency;
    std::vector<ObjectRef> members;
    ListObjects(*group.members, false, members);
    for (const ObjectRef reference : members) {
        Object& member = *FindObject(reference);
        ObjectExtras& extras = ExtrasOf(member);
        auto& [opacity, mode] = extras.transparency;
        opacity = uint8_t(std::max(1, (opacity * whole.opacity + 127) / 255));
        if (mode <= 1) mode = whole.transferMode;
        const auto back = Inverse(extras.matrix ? ToAffine(*extras.matrix) : Affine());
        if (!back || extras.mask != kNoObject || group.extras->mask == kNoObject) continue;
        extras.mask = CopyPart(group, &ObjectExtras::mask);
        if (Object* const mask = FindObject(extras.mask)) ApplyTransformation(*mask, *back);
    }
}

// Combined paths, such as the letters of an opened drawing, come apart only when nothing else is selected.
std::vector<ObjectRef> GroupsToUngroup() {
    std::vector<ObjectRef> groups = SelectedObjects();
    const auto isCombined = [](ObjectRef object) {
        return PlainKind(*FindObject(object)) == kObjKindComposite;
    };
    if (!std::ranges::all_of(groups, isCombined)) std::erase_if(groups, isCombined);
    std::erase_if(groups, [](ObjectRef object) { return !FindObject(object)->members; });
    return groups;
}

// The paths that a file combines have no look of their own, or at most a pen that they got since. Texts and
// pictures do, whatever their fill.
static void PassOnLook(const Object& combined) {
    const auto isEmpty = [](const Object& object) { return GetFillKind(object.header.fill) == kFillNone; };
    const ObjectOrder& paths = *combined.members;
    const bool hasTheirFill = !isEmpty(combined) && std::all_of(paths.begin(), paths.end(), isEmpty);
    for (const Object& path : paths) {
        if (PlainKind(path) == kObjKindText || PlainKind(path) == kObjKindTool) continue;
        const bool hasNoPen = GetFillKind(path.header.pen) == kFillNone || !path.header.lineStyle;
        if (hasTheirFill || (isEmpty(path) && hasNoPen))
            CopyObjectAttributes(combined.reference, path.reference);
    }
}

void UngroupObjects() {
    if (!MayArrange("ungroup the objects")) return;
    // The members take on their group's matrix, which can't be taken out again exactly.
    ChangeObjects("Ungroup", kOperationTransform, [] {
        std::vector<ObjectRef> freed;
        for (const ObjectRef group : GroupsToUngroup()) {
            PassOnClip(*FindObject(group));
            PassOnTransparency(*FindObject(group));
            if (PlainKind(*FindObject(group)) == kObjKindComposite) PassOnLook(*FindObject(group));
            PassOnStandOffToMembers(*FindObject(group));
            const size_t before = freed.size();
            while (CountMembers(group) > 0) Relocate(freed.emplace_back(GetMember(group, 0)), PlaceOf(group));
            PassOnUrl(group, {freed.begin() + ptrdiff_t(before), freed.end()});
            DeleteObject(group);
        }
        SelectObjects(freed);
    });
}

void LockObjects(bool locks) {
    EndTrackers();
    ChangeObjects(locks ? "Lock" : "Unlock", kOperationOutput, [&] {
        for (ObjectRef object : SelectedObjects()) {
            SendObjectMessage(object, locks ? kMsgLayerObjectSet : kMsgLayerObjectCleared, &object);
            if (locks) SendNotification(kNotifyLayerObjectSet, &object);
            const uint32_t others = GetObjectFlags(object) & ~kObjectLocked;
            SetObjectFlags(object, locks ? others | kObjectLocked : others);
        }
    });
}

void StackObjects(bool inFront) {
    if (!MayArrange("arrange the objects")) return;
    std::vector<ObjectRef> inOrder = SelectedFromTheBottom(); // which they keep among each other
    if (!inFront) std::ranges::reverse(inOrder);
    Change(inFront ? "Bring to Front" : "Send to Back", [&] {
        for (const ObjectRef object : inOrder) {
            const Place place = PlaceOf(object);
            Relocate(object, {place.group, place.layer, inFront ? INT32_MAX : 0});
        }
        NoteDocumentChange();
    });
}

namespace {
// A picture that fills the page of its document, when all that lies there is selected.
ObjectRef SelectedPagePicture() {
    const Document& document = *CurrentDocument();
    const FixedRect page{0, 0, document.height, document.width};
    const auto isNear = [](Fixed a, Fixed b) { return std::abs(a - b) < kFixedOne / 100; };
    ObjectRef picture = kNoObject;
    for (const PageLayer& shown : document.currentPage->layers)
        for (const Object& object : shown.layer->objects) {
            if (!object.IsSelected()) return kNoObject;
            const FixedRect bounds = PlacedBounds(object);
            if (isNear(bounds.top, 0) && isNear(bounds.left, 0) && isNear(bounds.bottom, page.bottom) &&
                isNear(bounds.right, page.right))
                picture = object.reference;
        }
    return PictureResolutionOf(document) ? picture : kNoObject;
}

// Where the page's rectangle comes to lie.
FixedRect TurnedPage(Fixed degrees, ZVFixedPoint centre) {
    const Document& document = *CurrentDocument();
    return MapRect(Rotation(-ToPoints(degrees), ToPathPoint(centre)),
                   {0, 0, document.height, document.width});
}

void FitPageTo(const FixedRect& bounds) {
    OffsetObject(kSelection, -bounds.left, -bounds.top);
    SetDocumentSize(bounds.right - bounds.left, bounds.bottom - bounds.top);
}
} // namespace

void TurnObjects(Fixed degrees) {
    if (!MayArrange("turn the objects")) return;
    FixedRect bounds;
    GetObjectPlacedBounds(kSelection, &bounds);
    const ZVFixedPoint centre{bounds.top / 2 + bounds.bottom / 2, bounds.left / 2 + bounds.right / 2};
    const ObjectRef picture = SelectedPagePicture();
    ChangeObjects("Turn", kOperationRotate, [&] {
        RotateObject(kSelection, degrees, &centre);
        if (picture != kNoObject)
            FitPageTo(PlacedBounds(*FindObject(picture)));
        else if (State<WholeFiles>().areChanged)
            FitPageTo(TurnedPage(degrees, centre));
    });
}

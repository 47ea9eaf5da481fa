// Clipping the selected objects by a path, and freeing them.
#include "Platform/Host/Desk/Commands/Clipping.h"

#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Places.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"

#include <algorithm>

namespace {
// A text has the outline of its frame, by which nobody wants to clip; its letters can be converted to paths.
bool IsPath(ObjectRef reference) {
    const Object& object = *FindObject(reference);
    constexpr int16_t kOthers[] = {kObjKindGroup, kObjKindTool, kObjKindLine, kObjKindText};
    return !std::ranges::count(kOthers, PlainKind(object)) && !OutlineOf(object).empty();
}

bool IsClipped(ObjectRef object) {
    return GetClipPathObject(object) != kNoObject;
}

// What a file has clipped comes in a group of its own.
ObjectRef WithinOwnGroup(ObjectRef object) {
    while (!IsClipped(object) && CountMembers(object) == 1) object = GetMember(object, 0);
    return object;
}

// An object that has a clip already gets a group of its own for another; answers what has the new one.
ObjectRef ClipAsWell(ObjectRef object, const Object& path, const std::optional<Matrix>& placed) {
    if (IsClipped(object)) {
        const ObjectRef around = NewGroupObject();
        if (around == kNoObject) return object;
        PutAbove(around, object);
        Relocate(object, {around, {}, 0});
        object = around;
    }
    ClipBy(*FindObject(object), path, placed);
    return object;
}

// One path may have clipped several objects, each of which has a copy.
bool LiesAmong(const std::vector<ObjectRef>& paths, ObjectRef path) {
    const Object& object = *FindObject(path);
    return std::ranges::any_of(paths, [&](ObjectRef each) {
        const Object& other = *FindObject(each);
        return PlainKind(other) == PlainKind(object) && other.header.fill == object.header.fill &&
               IsEqual(PlacedBounds(other), PlacedBounds(object));
    });
}

// Smart lines hold on to what is seen of them.
void ReportClipped(const std::vector<ObjectRef>& objects) {
    for (const ObjectRef object : objects) ReportObjectOperation(object, kOperationGeometry);
}
} // namespace

bool IsPathSelected() {
    return std::ranges::any_of(SelectedObjects(), IsPath);
}

bool IsClippedSelected() {
    return std::ranges::any_of(SelectedObjects(), IsClipped, WithinOwnGroup);
}

void ClipWithPath() {
    if (!MayArrange("clip the objects")) return;
    std::vector<ObjectRef> objects = SelectedFromTheBottom();
    const auto topmost = std::find_if(objects.rbegin(), objects.rend(), IsPath);
    const ObjectRef path = *topmost;
    objects.erase(std::next(topmost).base());
    ChangeObjects("Clip with Path", kOperationGeometry, [&] {
        const Object& clip = *FindObject(path);
        for (ObjectRef& object : objects) object = ClipAsWell(object, clip, PlacedMatrix(clip));
        DeleteObject(path);
        ReportClipped(objects);
        SelectObjects(objects);
    });
}

void PassOnClip(const Object& group) {
    const Object* const clip = FindObject(GetClipPathObject(group.reference));
    if (!clip) return;
    std::vector<ObjectRef> members;
    ListObjects(*group.members, false, members);
    for (const ObjectRef member : members) ClipAsWell(member, *clip, PlacedClipMatrix(group));
}

void ReleaseClips() {
    if (!MayArrange("release the clip")) return;
    std::vector<ObjectRef> objects = SelectedFromTheBottom(), paths;
    ChangeObjects("Release Clip", kOperationGeometry, [&] {
        for (const ObjectRef object : objects) {
            const ObjectRef path = ReleaseClip(*FindObject(WithinOwnGroup(object)));
            if (path == kNoObject) continue;
            if (LiesAmong(paths, path)) {
                FreeObject(*FindObject(path));
                continue;
            }
            PutAbove(path, objects.back());
            paths.push_back(path);
        }
        ReportClipped(objects);
        objects.insert(objects.end(), paths.begin(), paths.end());
        SelectObjects(objects);
    });
}

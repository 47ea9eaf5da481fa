// Clipping the selected objects by a path, and freeing them.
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
bool IsPath(ObjectRef reference) {
    const Object& object = *FindObject(reference);
    const int16_t kind = PlainKind(object);
    return kind != kObjKindGroup && kind != kObjKindTool && kind != kObjKindLine &&
           !OutlineOf(object).empty();
}

bool IsClipped(ObjectRef object) {
    return GetClipPathObject(object) != kNoObject;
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
} // namespace

bool IsPathSelected() {
    return std::ranges::any_of(SelectedObjects(), IsPath);
}

bool IsClippedSelected() {
    return std::ranges::any_of(SelectedObjects(), IsClipped);
}

void ClipWithPath() {
    if (!MayArrange("clip the objects")) return;
    std::vector<ObjectRef> objects = SelectedFromTheBottom();
    const auto topmost = std::find_if(objects.rbegin(), objects.rend(), IsPath);
    const ObjectRef path = *topmost;
    objects.erase(std::next(topmost).base());
    ChangeObjects("Clip with Path", kOperationGeometry, [&] {
        const Object& clip = *FindObject(path);
        for (const ObjectRef object : objects) ClipBy(*FindObject(object), clip, PlacedMatrix(clip));
        DeleteObject(path);
        SelectObjects(objects);
    });
}

void ReleaseClips() {
    if (!MayArrange("release the clip")) return;
    std::vector<ObjectRef> objects = SelectedFromTheBottom(), paths;
    ChangeObjects("Release Clip", kOperationGeometry, [&] {
        for (const ObjectRef object : objects) {
            const ObjectRef path = ReleaseClip(*FindObject(object));
            if (path == kNoObject) continue;
            if (LiesAmong(paths, path)) {
                FreeObject(*FindObject(path));
                continue;
            }
            PutAbove(path, objects.back());
            paths.push_back(path);
        }
        objects.insert(objects.end(), paths.begin(), paths.end());
        SelectObjects(objects);
    });
}

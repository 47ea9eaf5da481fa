#include "TOOLPROJ/pathtext/Objects/PathLink.h"

#include <cstring>

namespace pathtext {

namespace {
constexpr uint32_t kPathLinkFlags = 0x611078F;

ObjectRef MemberOfLink(LinkRef link, bool isText) {
    for (int32_t i = 0; i < host->CountObjectLinkMembers(link); ++i)
        if (const ObjectRef member = host->GetObjectLinkMember(link, i);
            isText ? IsPathText(member) : host->GetObjectKind(member) != kObjKindTool)
            return member;
    return kNoObject;
}

bool IsInGroup(ObjectRef object) {
    return host->GetEnclosingGroup(object) != kNoObject;
}
} // namespace

bool IsPathKind(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    return (kind >= kObjKindLine && kind <= kObjKindArc) || kind == kObjKindPolygon || kind == kObjKindBezier;
}

LinkRef FindPathLink(ObjectRef object) {
    return host->FindObjectLink(object, kToolCodePathtext, kPathLinkKey);
}

void NewPathLink(const Members& textAndPath) {
    host->NewObjectLink(2, textAndPath.data(), kToolCodePathtext, kPathLinkFlags, nullptr, kPathLinkKey);
}

void LinkTextToPath(ObjectRef text, ObjectRef path) {
    Relink(LinkKind::kPath, {}, {{text, path}});
}

void DissolvePathLink(ObjectRef text) {
    if (const ObjectRef path = PathOf(text); path != kNoObject) Relink(LinkKind::kPath, {{text, path}}, {});
}

ObjectRef PathTextOfLink(LinkRef link) {
    return MemberOfLink(link, true);
}

ObjectRef PathOfLink(LinkRef link) {
    return MemberOfLink(link, false);
}

ObjectRef PathTextOf(ObjectRef object) {
    return PathTextOfLink(FindPathLink(object));
}

ObjectRef PathOf(ObjectRef object) {
    return PathOfLink(FindPathLink(object));
}

bool IsHidden(ObjectRef object) {
    return (host->GetObjectFlags(object) & kObjectHiddenPath) == kObjectHiddenPath;
}

bool IsSetAside(ObjectRef object) {
    return IsHidden(object) && !host->GetObjectStackIndex(object);
}

void SetAside(ObjectRef object) {
    RedrawObject(object);
    host->SetObjectFlags(object, host->GetObjectFlags(object) | kObjectHiddenPath);
    const ObjectPlace place{{}, 0, object};
    if (!IsInGroup(object)) Pages().TakeObjectFromPlace(&place);
}

void SetPathShown(ObjectRef text, bool isShown) {
    const ObjectRef path = PathOf(text);
    if (path == kNoObject) return;
    TextOf(text)->pathVisible = isShown;
    if (!isShown) {
        TextOf(text)->pathStackIndex = host->GetObjectStackIndex(path);
        return SetAside(path);
    }
    if (IsSetAside(path)) {
        const ObjectPlace place{Pages().GetObjectLayer(text), std::max(TextOf(text)->pathStackIndex, 1),
                                path};
        Pages().InsertObjectAtPlace(&place, path);
        CopyObjectMatrix(text, path);
    }
    host->SetObjectFlags(path, host->GetObjectFlags(path) & ~kObjectHiddenPath);
    host->RecalculateObject(path, true);
}

ObjectRef DuplicatePathFor(ObjectRef path, ObjectRef text) {
    const ObjectRef copy = host->DuplicateObject(path);
    if (copy == kNoObject) return copy;
    SetAside(copy);
    TextOf(text)->pathVisible = 0;
    TextOf(text)->pathStackIndex = host->GetObjectStackIndex(text);
    return copy;
}

void CopyObjectMatrix(ObjectRef from, ObjectRef to) {
    Matrix wanted, present;
    const bool hasMatrix = host->GetObjectMatrix(from, &wanted);
    host->GetObjectMatrix(to, &present);
    if (!std::memcmp(wanted.m, present.m, sizeof wanted.m)) return;
    RedrawObject(to);
    host->SetObjectMatrix(to, hasMatrix ? &wanted : nullptr);
    RedrawObject(to);
}

void RedrawObject(ObjectRef object) {
    if (!IsHidden(object)) host->InvalidateObject(object, true);
}

ZVFixedPoint GetLocalOrigin(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectFillBounds(object, &bounds); // in order, also those of a line
    return TopLeft(bounds);
}

} // namespace pathtext

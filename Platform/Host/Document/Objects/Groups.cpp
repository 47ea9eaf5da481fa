// Groups and lists of objects.
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

struct ObjectList {
    std::vector<ObjectRef> objects;
};

static const ObjectOrder* MembersOf(ObjectRef reference) {
    if (reference == kSelection) {
        const Document* document = CurrentDocument();
        return document ? &document->selection : nullptr;
    }
    const Object* group = FindObject(reference);
    return group ? group->members.get() : nullptr;
}

int32_t CountMembers(ObjectRef reference) {
    const ObjectOrder* members = MembersOf(reference);
    return members ? members->Count() : 0;
}

ObjectRef GetMember(ObjectRef reference, int32_t index) {
    const ObjectOrder* members = MembersOf(reference);
    const Object* member = members ? members->At(index) : nullptr;
    return member ? member->reference : kNoObject;
}

bool IsMemberOf(ObjectRef reference, ObjectRef object) {
    const Object* member = FindObject(object);
    if (!member) return false;
    if (reference == kSelection) return member->IsSelected();
    return member->group && member->group == FindObject(reference);
}

static ObjectRef GetEnclosingGroup(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->group ? object->group->reference : kNoObject;
}

static ObjectRef GetOutermostGroup(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object || !object->group) return kNoObject;
    const Object* group = object->group;
    while (group->group) group = group->group;
    return group->reference;
}

void UpdateGroupBounds(ObjectRef reference) {
    if (reference == kSelection) {
        if (const Document* document = CurrentDocument())
            for (Object& object : document->selection) NoteBoundsChanged(object);
        return;
    }
    Object* group = FindObject(reference);
    if (!group || !group->members) return;
    group->boundsAreStale = true;
    NoteBoundsChanged(*group);
}

static bool IsOpaqueGroup(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->members && PlainKind(*object) != kObjKindGroup;
}

static int32_t ForEachGroupMember(ObjectRef reference, ObjectVisitor visit, void* data) {
    std::vector<ObjectRef> members;
    if (const ObjectOrder* order = MembersOf(reference)) ListObjects(*order, false, members);
    return VisitObjects(members, 0, visit, data);
}

static void ListNested(const Object& object, std::vector<ObjectRef>& list) {
    if (!object.members) {
        list.push_back(object.reference);
        return;
    }
    for (const Object& member : *object.members) ListNested(member, list);
}

int32_t ForEachNestedObject(ObjectRef reference, ObjectVisitor visit, void* data) {
    std::vector<ObjectRef> objects;
    if (reference == kSelection) {
        if (const Document* document = CurrentDocument())
            for (const Object& object : document->selection) ListNested(object, objects);
    } else if (const Object* object = FindObject(reference)) {
        ListNested(*object, objects);
    }
    return VisitObjects(objects, 0, visit, data);
}

ObjectList* NewObjectList() {
    return new (std::nothrow) ObjectList;
}

Status AddToObjectList(ObjectList* list, ObjectRef object) {
    list->objects.push_back(object);
    return kNoError;
}

int32_t CountObjectListItems(const ObjectList* list) {
    return int32_t(list->objects.size());
}

ObjectRef GetObjectListItem(const ObjectList* list, int32_t index) {
    return size_t(index) - 1 < list->objects.size() ? list->objects[size_t(index) - 1] : kNoObject;
}

void DisposeObjectList(ObjectList* list) {
    delete list;
}

Status InsertGroupMember(ObjectRef groupReference, ObjectRef memberReference, int32_t position) {
    Object* group = FindObject(groupReference);
    Object* member = FindObject(memberReference);
    if (!group || !group->members || !member || IsInside(*group, *member)) return kBadParameter;
    if (OrderOf(*member)) LiftObject(*member);
    PlaceObject(*member, *group->members, group, position < 1 ? group->members->Count() : position - 1);
    LinkMessageParams params{};
    params.other = groupReference;
    params.isPresent = true;
    ReportChange(memberReference, kMsgLinkedObjectRemoved, params);
    return kNoError;
}

static Status CollapseGroup(ObjectRef reference, ObjectRef* result) {
    *result = reference;
    Object* group = FindObject(reference);
    if (!group || !group->members) return group ? kNoError : kBadParameter;
    if (group->members->Count() > 1) return kNoError;
    *result = kNoObject;
    if (Object* only = group->members->At(0)) {
        *result = only->reference;
        LiftObject(*only);
        if (ObjectOrder* order = OrderOf(*group))
            PlaceObject(*only, *order, group->group, order->IndexOf(*group));
    }
    DisposeObject(reference);
    return kNoError;
}

void BuildGroups(ObjectGroupProcs& procs) {
    procs.CountMembers = CountMembers;
    procs.GetMember = GetMember;
    procs.IsMemberOf = IsMemberOf;
    procs.GetEnclosingGroup = GetEnclosingGroup;
    procs.GetOutermostGroup = GetOutermostGroup;
    procs.UpdateGroupBounds = UpdateGroupBounds;
    procs.IsOpaqueGroup = IsOpaqueGroup;
    procs.ForEachGroupMember = ForEachGroupMember;
    procs.ForEachNestedObject = ForEachNestedObject;
    procs.NewObjectList = NewObjectList;
    procs.AddToObjectList = AddToObjectList;
    procs.CountObjectListItems = CountObjectListItems;
    procs.GetObjectListItem = GetObjectListItem;
    procs.DisposeObjectList = DisposeObjectList;

    auto& suite = HostSuite<GroupSuite>("KTR ZV Group Suite", 1);
    suite.InsertGroupMember = InsertGroupMember;
    suite.CollapseGroup = CollapseGroup;
    hostGlobals->hostServices->groups = &suite;
}

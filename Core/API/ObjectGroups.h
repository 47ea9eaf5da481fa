// Groups and lists of objects.
#pragma once

#include "Core/API/Types.h"

// A list of objects that a module makes for a while. It owns none of them.
struct ObjectList;

// What a walk calls for each object. A result other than 0 ends the walk, which answers it.
using ObjectVisitor = int32_t (*)(ObjectRef object, void* data);

struct ObjectGroupProcs {
    // Members of a group, of a composite or of the selection (kSelection), in drawing order and counted from
    // 0. -1 when there is no such member.
    int32_t (*CountMembers)(ObjectRef group);
    ObjectRef (*GetMember)(ObjectRef group, int32_t index);
    bool (*IsMemberOf)(ObjectRef group, ObjectRef object);

    // The group around an object, and the outermost one; -1 when it is in none.
    ObjectRef (*GetEnclosingGroup)(ObjectRef object);
    ObjectRef (*GetOutermostGroup)(ObjectRef object);

    // The group's bounds from its members; of all groups that hold selected objects for kSelection.
    void (*UpdateGroupBounds)(ObjectRef group);

    // A group that is handled as one object, whose members aren't looked at.
    bool (*IsOpaqueGroup)(ObjectRef group);

    // Visit each direct member, or all members of members that are no groups themselves.
    int32_t (*ForEachGroupMember)(ObjectRef group, ObjectVisitor visit, void* data);
    int32_t (*ForEachNestedObject)(ObjectRef object, ObjectVisitor visit, void* data);

    // Lists count from 1. Null and a status of -108 without memory.
    ObjectList* (*NewObjectList)();
    Status (*AddToObjectList)(ObjectList* list, ObjectRef object);
    int32_t (*CountObjectListItems)(const ObjectList* list);
    ObjectRef (*GetObjectListItem)(const ObjectList* list, int32_t index);

    // Frees the list, not the objects.
    void (*DisposeObjectList)(ObjectList* list);
};

// The "KTR ZV Group Suite", version 1.
struct GroupSuite {
    // The group takes over the member, from wherever it lies. Positions count from 1; -1 is the end.
    Status (*InsertGroupMember)(ObjectRef group, ObjectRef member, int32_t position);

    // Clears up a group: an empty one is deleted (-1), one with a single member gives way to it. Answers what
    // has taken its place.
    Status (*CollapseGroup)(ObjectRef group, ObjectRef* result);
};

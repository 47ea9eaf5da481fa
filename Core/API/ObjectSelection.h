// The selected objects of the document. kSelection stands for them as one group wherever an object is taken.
#pragma once

#include "Core/API/Layers.h"
#include "Core/API/ObjectGroups.h"

struct ObjectSelectionProcs {
    // Adds an object to the selection; members of groups can be selected by themselves.
    void (*AddToSelection)(ObjectRef object);
    void (*DeselectAll)();

    // Whether the user can do something with the selection, named by a verb; tells the user why not.
    bool (*CanPerformOnSelection)(const char* action);

    // Whether single members of groups are being selected.
    bool (*IsDirectSelectActive)();

    // Bracket for a change of several selected objects: nothing is drawn until its end. The list is what is
    // about to change, null for the selection.
    int32_t (*SuspendUpdates)(ObjectList* list);
    void (*ResumeUpdates)(int32_t token, ObjectList* list);

    // Clears the selection before an object is made that will be selected.
    void (*PrepareForNewObject)();

    // The topmost object under a point of the view, -1 for none.
    ObjectRef (*FindObjectAtPoint)(ShortPoint viewPoint);
    bool (*HitTestObjectAt)(ShortPoint viewPoint, ObjectRef object);

    // The handle of an object's frame under a point of the view, kHandle..., -1 for none.
    int16_t (*HitTestObjectHandles)(ObjectRef object, ShortPoint viewPoint);
};

constexpr int16_t kHandleTopLeft = 0;
constexpr int16_t kHandleTopRight = 1;
constexpr int16_t kHandleBottomRight = 2;
constexpr int16_t kHandleBottomLeft = 3;
constexpr int16_t kHandleTop = 10;
constexpr int16_t kHandleRight = 11;
constexpr int16_t kHandleBottom = 12;
constexpr int16_t kHandleLeft = 13;

// The "KTR ZV Selection Suite", version 1.
struct SelectionSuite {
    // Selects an object, alone or beside what is selected. A place is needed only for an object on another
    // page; null otherwise.
    Status (*SelectObject)(ObjectRef object, const ObjectPlace* place, bool adds);
    Status (*DeselectObject)(ObjectRef object);

    // The handles around the selected objects.
    void (*HideSelectionMarks)();
    void (*ShowSelectionMarks)();
};

// The selection changed, of objects or of text.
constexpr uint32_t kNotifySelectionChanged = 0x2c000003;

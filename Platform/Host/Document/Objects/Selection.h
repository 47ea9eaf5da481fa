#pragma once

#include "Core/API/ObjectSelection.h"

#include <vector>

// Whether the host's own commands may move, paint or delete the selected objects; their links follow that.
// Asked when that is about to be done, since the user is told when they are locked.
// What puts other objects in their place asks CanPerformOnSelection, which the owners of links can forbid.
bool MayEditSelection(const char* action);

// While one lives, changes of the selection are told only once, at its end: a palette that reads all selected
// objects would otherwise do so for each of them.
struct [[nodiscard]] HeldSelectionNotices {
    HeldSelectionNotices();
    HeldSelectionNotices(const HeldSelectionNotices&) = delete;
    HeldSelectionNotices& operator=(const HeldSelectionNotices&) = delete;
    ~HeldSelectionNotices();
};

std::vector<ObjectRef> SelectedObjects();                 // in the order in which they were selected
std::vector<ObjectRef> ObjectsMeant(ObjectRef reference); // the selected ones by kSelection, else that one

// These and no others.
void SelectObjects(const std::vector<ObjectRef>& objects);

// Operations that modules get too: Core/API/ObjectSelection.h tells what they do.
void DeselectAll();
void AddToSelection(ObjectRef object);
Status SelectObject(ObjectRef object, const ObjectPlace* place, bool adds);
Status DeselectObject(ObjectRef object);
void HideSelectionMarks();
void ShowSelectionMarks();
bool CanPerformOnSelection(const char* action);

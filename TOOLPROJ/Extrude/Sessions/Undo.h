// The module's undo entries. Each keeps all that the user can change of an object, and exchanges it with what
// the object has.
#pragma once

#include "TOOLPROJ/Extrude/Module.h"
#include "TOOLPROJ/kits/owners/Undo.h"

namespace extrude {
enum EntryKind : int32_t {
    kUndoEnter = 0x1000065, // an edit session begins
    kUndoExit = 0x1000066,  // or ends
    kUndoParameters = 0x1000067,
    kUndoOrientation = 0x1000068,
};

// Before the object changes.
bool CommitUndoData(EntryKind kind, ObjectRef object);

inline UndoableChange ChangeNamed(Text undoText) {
    return {LoadResString(undoText), LoadResString(undoText + 1)};
}
} // namespace extrude

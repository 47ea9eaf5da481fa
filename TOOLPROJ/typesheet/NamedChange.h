#pragma once

#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Texts.h"

// Does the work as one undoable change, unless the host refuses that. The redo text follows the undo text.
template <class Work> void MakeNamedChange(TextNumber undoText, Work work) {
    UndoableChange change(LoadResString(undoText), LoadResString(undoText + 1));
    if (change.Refusal()) return;
    work();
    change.End();
}

#pragma once

#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <type_traits>

// Does the work as one undoable change, unless the host refuses that. The redo text follows the undo text.
// Work that answers a status other than 0 is taken back.
template <class Work> void MakeNamedChange(TextNumber undoText, Work work) {
    UndoableChange change(LoadResString(undoText), LoadResString(undoText + 1));
    if (change.Refusal()) return;
    if constexpr (std::is_void_v<decltype(work())>) {
        work();
        change.End();
    } else {
        change.End(work());
    }
}

#pragma once

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <type_traits>

// Does the work as one undoable change, unless the host refuses that. The redo text follows the undo text.
// Work that answers a status other than 0 is taken back.
template <class Work> void MakeNamedChange(TextNumber undoText, Work work) {
    UndoableChange change(LoadResString(undoText), LoadResString(undoText + 1));
    if (change.Refusal()) return;
    // The handles of a group stand elsewhere once its texts have another size.
    const auto redrawSelection = [] { host->InvalidateObject(kSelection, true); };
    redrawSelection();
    const OnExit redraw(redrawSelection);
    if constexpr (std::is_void_v<decltype(work())>) {
        work();
        change.End();
    } else {
        change.End(work());
    }
}

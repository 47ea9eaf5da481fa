#include "Platform/Host/Document/Views/ViewPress.h"

#include "Core/API/Views.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <utility>

namespace {
struct Presses {
    ViewPress* underWay = nullptr;
    bool isEscapeSpent = false;
};
} // namespace

ViewPress::ViewPress()
    : editSessionLevel(GetEditSessionLevel()), outer(std::exchange(State<Presses>().underWay, this)),
      tool(GetCurrentTool()) {
    State<Presses>().isEscapeSpent = false;
}

ViewPress::~ViewPress() {
    State<Presses>().underWay = outer;
    if (!isGivenUp) return;
    RunDeferredCalls(); // some tools finish in them
    TakeBackChangesAfter(*before);
    if (!(GetCurrentTool() == tool)) SelectTool(tool);
}

// What the press itself has ended, such as the editing of a text, stays.
bool ViewPress::GoesOn(bool isEscapeDown) {
    if (!before) before = NewestChange();
    if (isEscapeDown) isGivenUp = State<Presses>().isEscapeSpent = true;
    return !isGivenUp;
}

ViewPress* PressUnderWay() {
    return State<Presses>().underWay;
}

int16_t GetEditSessionLevel() {
    if (PressUnderWay()) return PressUnderWay()->editSessionLevel;
    const ViewRecord* const view = hostGlobals->currentView;
    const Object* edited = view && view->text ? FindObject(view->editedObject) : nullptr;
    int16_t level = CurrentDocument() ? 1 : 0;
    for (; edited; edited = edited->group) ++level;
    return level;
}

bool IsDragGivenUp() {
    return PressUnderWay() && PressUnderWay()->IsGivenUp();
}

bool TakeSpentEscape() {
    return std::exchange(State<Presses>().isEscapeSpent, false);
}

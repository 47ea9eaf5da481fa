#include "Platform/Host/Desk/Commands/Typing.h"

#include "Core/API/CurveText.h"
#include "Core/API/Text.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <optional>

namespace {
struct Typing {
    std::optional<std::vector<ObjectRef>> left; // what was selected when the room ended
};

bool IsTextEdited() {
    QueryTextEditorParams own{kTextTool, 0}, onPath{kToolCodePathtext, 0};
    SendToolEvent(kMsgQueryTextEditor, &own);
    SendToolEvent(kMsgQueryTextEditor, &onPath);
    return own.isActive || onPath.isActive;
}

uint8_t LookAgain(ListenerRef, void*, uint32_t message, void*) {
    if (message != kMsgDeferredCallDue) return 0;
    if (!IsTextEdited()) State<Typing>().left = SelectedObjects();
    return 1;
}
} // namespace

void WatchTyping() {
    constexpr int32_t kAfterModules = 1000; // they lead the editing on in calls of their own
    if (IsTextEdited()) PostDeferredCall(NewHandler(LookAgain), nullptr, 0, kAfterModules);
}

void ForgetTyping() {
    State<Typing>().left.reset();
}

bool HasTypingRunOut() {
    return State<Typing>().left && *State<Typing>().left == SelectedObjects() && !IsTextEdited();
}

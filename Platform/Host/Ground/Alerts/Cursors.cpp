#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

namespace {
struct WaitCursor {
    int32_t depth = 0;
    HCURSOR before{};
};

void SetModuleCursor(HINSTANCE module, int32_t id) {
    if (const HCURSOR cursor = LoadCursorA(module, MAKEINTRESOURCEA(WORD(id)))) SetCursor(cursor);
}

void SetStandardCursor() {
    SetCursor(LoadCursorA({}, IDC_ARROW));
}

void SetCursorShape(int32_t shape) {
    SetModuleCursor(hostGlobals->hostInstance, shape);
}

void SpinWaitCursor() {
    SetCursor(LoadCursorA({}, IDC_WAIT));
}

void BeginWaitCursor() {
    auto& wait = State<WaitCursor>();
    if (wait.depth++ == 0) wait.before = GetCursor();
    SpinWaitCursor();
}

void EndWaitCursor() {
    auto& wait = State<WaitCursor>();
    if (wait.depth > 0 && --wait.depth == 0) SetCursor(wait.before);
}
} // namespace

void BuildCursors(AlertProcs& procs) {
    procs.BeginWaitCursor = BeginWaitCursor;
    procs.EndWaitCursor = EndWaitCursor;
    procs.SpinWaitCursor = SpinWaitCursor;
    procs.SetStandardCursor = SetStandardCursor;
    procs.SetCursorShape = SetCursorShape;
    procs.SetModuleCursor = SetModuleCursor;
    procs.HideCursorWhileTyping = [] { SetCursor({}); }; // until the mouse moves
}

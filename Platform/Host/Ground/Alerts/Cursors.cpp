#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

namespace {
struct WaitCursor {
    int32_t depth = 0;
    HCURSOR before{};
    const HCURSOR own = LoadCursorA({}, IDC_WAIT);
};
} // namespace

void SetModuleCursor(HINSTANCE module, int32_t id) {
    if (const HCURSOR cursor = LoadCursorA(module, MAKEINTRESOURCEA(WORD(id)))) SetCursor(cursor);
}

void SetStandardCursor() {
    SetCursor(LoadCursorA({}, IDC_ARROW));
}

void SetCursorShape(int32_t shape) {
    SetModuleCursor(hostGlobals->hostInstance, shape);
}

static void ShowWaitCursor() {
    auto& wait = State<WaitCursor>();
    const HCURSOR shown = SetCursor(wait.own);
    if (shown != wait.own) wait.before = shown;
}

static void BeginWaitCursor() {
    ++State<WaitCursor>().depth;
    ShowWaitCursor();
}

static void EndWaitCursor() {
    auto& wait = State<WaitCursor>();
    if (wait.depth > 0 && --wait.depth == 0) LeaveWaitCursor();
}

void LeaveWaitCursor() {
    const auto& wait = State<WaitCursor>();
    if (wait.depth == 0 && GetCursor() == wait.own) SetCursor(wait.before);
}

void BuildCursors(AlertProcs& procs) {
    procs.BeginWaitCursor = BeginWaitCursor;
    procs.EndWaitCursor = EndWaitCursor;
    procs.SpinWaitCursor = ShowWaitCursor;
    procs.SetStandardCursor = SetStandardCursor;
    procs.SetCursorShape = SetCursorShape;
    procs.SetModuleCursor = SetModuleCursor;
    procs.HideCursorWhileTyping = [] { SetCursor({}); }; // until the mouse moves
}

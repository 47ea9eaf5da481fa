#include "Platform/Windows/Kernel/Clock.h"
#include "Platform/Windows/Kernel/Crashes.h"
#include "Platform/Windows/User/Dialog.h"
#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/MenuWindow.h"
#include "Platform/Windows/User/Person.h"
#include "Platform/Windows/User/Timers.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace user {
namespace {
person::Reaction reaction;
std::function<void()> moreActs;
int mouseLoops; // that are asking what comes next
int idlePolls;

[[noreturn]] void End(HWND window) {
    const Window* open = Find(window);
    if (open)
        std::fprintf(stderr, "The window \"%s\" stays open: nobody is there to answer it.\n",
                     open->text.c_str());
    else
        std::fprintf(stderr, "The program waits for input that never comes.\n");
    std::fflush(nullptr);
    EndAtOnce(1);
}

bool React(HWND window) {
    const person::Reaction current = reaction; // it may put another one in its place
    return current && current(window);
}

HWND WaitingWindow() {
    return OpenMenu() ? OpenMenu() : GetActiveWindow();
}

// For a loop that follows the mouse, and takes the acts itself.
bool AskForActs() {
    mouseLoops++;
    if (moreActs) moreActs();
    const bool acted = moreActs || React(WaitingWindow());
    mouseLoops--;
    return acted;
}

// Presses the default button, but only once: a dialog that stays open then has something against it.
bool Accept(HWND window) {
    const Window* dialog = Find(window);
    if (!dialog || !dialog->dialog || std::exchange(dialog->dialog->accepted, true)) return false;
    const int id = DefaultId(window);
    if (!person::Click(window, id) && !GetDlgItem(window, id))
        PostMessageA(window, WM_COMMAND, WPARAM(id), 0);
    return true;
}

// A pop-up without a title, which is no dialog, is left with Escape.
bool LeavePopUp(Window& window, HWND handle) {
    const bool isPopUp =
        (GetWindowLongA(handle, GWL_STYLE) & (WS_POPUP | WS_CAPTION)) == (WS_POPUP | WS_BORDER);
    return isPopUp && !window.dialog && window.rests++ == 0 && person::PressKey(VK_ESCAPE);
}
} // namespace

void ActOrEnd() {
    constexpr int kMostReactions = 10'000, kMostRests = 1000;
    const WindowsStay stay;
    const HWND handle = WaitingWindow();
    Window& window = Find(handle) ? *Find(handle) : Desktop();
    if (GoTowardCommand() || (++window.reactions < kMostReactions && React(handle))) return;
    if (WaitingWindow() != handle || LeaveMenus() || Accept(handle) || LeavePopUp(window, handle)) return;
    if (++window.rests > kMostRests || !SkipToNextTimer()) End(handle);
}

void ActWhilePressed() {
    if (AskForActs() && TakeAct()) return;
    POINT cursor;
    GetCursorPos(&cursor);
    for (const int button : {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON}) {
        AddAct({.kind = Act::kRelease, .key = button, .top = WaitingWindow(), .point = cursor});
        TakeAct();
    }
}

MSG NextWhilePressed() {
    MSG message;
    while (!NextInput(message, nullptr, WM_MOUSEFIRST, WM_MOUSELAST, true))
        if (!TakeAct()) ActWhilePressed();
    return message;
}

void NoteIdlePoll() {
    constexpr int kPatience = 1000, kPatienceWithMoreActs = 100, kEnd = 20'000'000;
    idlePolls++;
    if (moreActs && idlePolls % kPatienceWithMoreActs == 0) {
        if (!HasActs()) AskForActs();
        TakeAct();
    } else if (!moreActs && idlePolls == kPatience) {
        AskForActs();
    }
    if (idlePolls > kEnd) End({});
}

void NoteProgress() {
    idlePolls = 0;
    Desktop().reactions = Desktop().rests = 0; // which stands for loops without a window
}

static void Deliver(MSG& message) {
    const HWND top = GetAncestor(message.hwnd, GA_ROOT);
    const Window* window = Find(top);
    if (window && window->dialog && IsDialogMessageA(top, &message)) return;
    TranslateMessage(&message);
    DispatchMessageA(&message);
}

bool LetProgramWork() {
    if (mouseLoops > 0) return false;
    const int64_t start = kernel::Now(); // what timers bring later belongs to the time that passes next
    MSG message;
    while (true) {
        if (NextMessage(message, nullptr, 0, 0, true)) {
            if (message.message == WM_QUIT) {
                PostQuitMessage(int(message.wParam));
                return true;
            }
            Deliver(message);
        } else if (!TakeAct()) {
            if (!NextTimer(message, nullptr, start, true)) return true;
            Deliver(message);
        }
    }
}
} // namespace user

using namespace user;

person::Reaction person::SetReaction(Reaction reaction) {
    return std::exchange(user::reaction, std::move(reaction));
}

void person::SetMoreActs(std::function<void()> moreActs) {
    user::moreActs = std::move(moreActs);
}

void person::Wait(int milliseconds) {
    const int64_t end = kernel::Now() + milliseconds;
    while (LetProgramWork() && SkipToNextTimer(end)) {
    }
    kernel::SkipTime(std::max<int64_t>(end - kernel::Now(), 0));
}

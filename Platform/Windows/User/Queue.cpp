#include "Platform/Windows/Kernel/Clock.h"
#include "Platform/Windows/User/Dialog.h"
#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/Keyboard.h"
#include "Platform/Windows/User/Paint.h"
#include "Platform/Windows/User/Timers.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <strings.h>

namespace user {
namespace {
std::deque<MSG> posted;
std::optional<int> quitCode;
bool lookedInVain = true; // since the latest act

bool IsWanted(const MSG& message, const Window* window, UINT first, UINT last) {
    if (window && !IsBelow(*window, Find(message.hwnd))) return false;
    return (first == 0 && last == 0) || (message.message >= first && message.message <= last);
}

bool NextPosted(MSG& message, const Window* window, UINT first, UINT last, bool remove) {
    const auto found = std::find_if(posted.begin(), posted.end(), [&](const MSG& candidate) {
        return IsWanted(candidate, window, first, last);
    });
    if (found == posted.end()) return false;
    message = *found;
    if (remove) posted.erase(found);
    return true;
}

bool IsModal(const Window& top) {
    return top.dialog && top.dialog->isModal;
}

// A modal dialog comes and goes unseen. It is drawn when somebody takes a picture of it.
Window* FirstSeenToPaint(Window* window) {
    if (window) return IsModal(TopOf(*window)) ? nullptr : FirstToPaint(*window);
    for (Window* top : Desktop().children)
        if (Window* found = IsModal(*top) ? nullptr : FirstToPaint(*top)) return found;
    return nullptr;
}

bool NextPaint(MSG& message, Window* window, UINT first, UINT last) {
    message = {{}, WM_PAINT, 0, 0, DWORD(kernel::Now()), {}};
    if (!IsWanted(message, nullptr, first, last)) return false;
    while (Window* found = FirstSeenToPaint(window)) {
        message.hwnd = found->handle;
        if (!found->invalid.Empty()) return true;
        PaintNow(*found); // only its frame
    }
    return false;
}

bool NextDueTimer(MSG& message, const Window* window, UINT first, UINT last, bool remove) {
    return IsWanted({{}, WM_TIMER, 0, 0, 0, {}}, nullptr, first, last) &&
           NextTimer(message, window, kernel::Now(), remove);
}
} // namespace

bool NextMessage(MSG& message, Window* window, UINT first, UINT last, bool remove) {
    if (NextPosted(message, window, first, last, remove) || NextInput(message, window, first, last, remove))
        return true;
    if (quitCode && !window) {
        message = {{}, WM_QUIT, WPARAM(*quitCode), 0, DWORD(kernel::Now()), {}};
        if (remove) quitCode.reset();
        return true;
    }
    return NextPaint(message, window, first, last);
}

void ForgetMessagesOf(HWND window) {
    std::erase_if(posted, [&](const MSG& message) { return message.hwnd == window; });
    ForgetTimersOf(window);
}
} // namespace user

using namespace user;

LRESULT CallWindowProcA(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return procedure ? procedure(window, message, wParam, lParam) : 0;
}

LRESULT SendMessageA(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const WindowsStay stay;
    const Window* window = Find(handle);
    return window ? CallWindowProcA(window->procedure, handle, message, wParam, lParam) : 0;
}

BOOL PostMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (window && !IsWindow(window)) return FALSE;
    POINT cursor;
    GetCursorPos(&cursor);
    posted.push_back({window, message, wParam, lParam, DWORD(kernel::Now()), cursor});
    NoteProgress();
    return TRUE;
}

void PostQuitMessage(int exitCode) {
    quitCode = exitCode;
}

BOOL PeekMessageA(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    const WindowsStay stay;
    Window* wanted = Find(window);
    if (window && !wanted) return FALSE;
    // The person is slower than a loop that takes all there is: the next act comes when it looks again.
    if (NextMessage(*message, wanted, first, last, remove & PM_REMOVE)) return TRUE;
    if (NextDueTimer(*message, wanted, first, last, remove & PM_REMOVE)) return TRUE;
    if (lookedInVain && TakeAct()) {
        lookedInVain = false;
        if (NextMessage(*message, wanted, first, last, remove & PM_REMOVE)) return TRUE;
    }
    lookedInVain = true;
    NoteIdlePoll();
    return FALSE;
}

BOOL GetMessageA(MSG* message, HWND window, UINT first, UINT last) {
    const WindowsStay stay;
    // Timers come one at a time between what the person does, also when the program is slow to answer them.
    static bool timerCame = false;
    while (!NextMessage(*message, Find(window), first, last, true)) {
        if (window && !IsWindow(window)) return -1;
        if (TakeAct()) continue;
        timerCame = !timerCame && NextDueTimer(*message, Find(window), first, last, true);
        if (timerCame) break;
        ActOrEnd();
        // What the program did then may have ended the caller's loop, which has to look.
        if (first == 0 && last == 0) {
            *message = {{}, WM_NULL, 0, 0, DWORD(kernel::Now()), {}};
            break;
        }
    }
    return message->message != WM_QUIT;
}

BOOL TranslateMessage(const MSG* message) {
    if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN) return FALSE;
    const int key = int(message->wParam);
    const char character = key == kCharacterKey
                               ? char(message->lParam >> 16)
                               : CharacterFor(key, GetKeyState(VK_SHIFT) < 0, GetKeyState(VK_CONTROL) < 0,
                                              GetKeyState(VK_CAPITAL) & 1);
    if (!character) return FALSE;
    // Before what was typed after it.
    posted.push_front({message->hwnd, UINT(message->message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR),
                       uint8_t(character), message->lParam, message->time, message->pt});
    return TRUE;
}

LRESULT DispatchMessageA(const MSG* message) {
    const WindowsStay stay;
    if (message->message == WM_TIMER && message->lParam) {
        reinterpret_cast<TIMERPROC>(message->lParam)(message->hwnd, WM_TIMER, message->wParam, message->time);
        return 0;
    }
    Window* window = Find(message->hwnd);
    if (window && message->message == WM_PAINT) {
        PaintNow(*window);
        return 0;
    }
    return SendMessageA(message->hwnd, message->message, message->wParam, message->lParam);
}

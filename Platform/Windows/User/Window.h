// A window as this layer keeps it. Everything below User/ works on these; programs only know their handles.
#pragma once

#include "Platform/Windows/Gdi/Objects.h"
#include "Platform/Windows/Gdi/Surface.h"
#include "Platform/Windows/User.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace user {

struct WindowClass {
    std::string name;
    WNDCLASSA info;
    int windows = 0;
};

// What a scroll bar shows, at a window's edge or in a control.
struct ScrollState {
    int minimum = 0, maximum = 100, position = 0;
    int page = 0; // how much of the range is in view; 0 when that isn't known
    bool enabled = true;

    int LastPosition() const { return page > 0 ? std::max(minimum, maximum - page + 1) : maximum; }
};

// What the controls of this layer keep with their windows.
class Control {
public:
    virtual ~Control() = default;
};

struct DialogState;

struct Window {
    HWND handle;
    WindowClass* windowClass = nullptr;
    WNDPROC procedure = nullptr;
    Window* parent = nullptr; // whose client area it lies in; the desktop for a top window
    Window* owner = nullptr;
    std::vector<Window*> children; // from the front to the back
    DWORD style = 0, extendedStyle = 0;
    RECT frame{}, client{}; // all of it and its inside, both in the parent's client area

    std::string text;
    int32_t id = 0;
    HMENU menu;
    HINSTANCE instance;
    intptr_t userData = 0;
    std::vector<std::byte> extra;
    std::map<std::string, HANDLE> properties;
    ScrollState scroll[2]; // SB_HORZ and SB_VERT

    gdi::Area invalid; // of the client area, in its coordinates
    bool eraseWanted = false, frameInvalid = false;
    std::shared_ptr<Surface> surface; // what a top window and all in it look like

    // How often a loop waited with the window open, and how often only time could pass then (Reaction.cpp).
    int reactions = 0, rests = 0;

    std::shared_ptr<Control> control;
    std::shared_ptr<DialogState> dialog;
    bool ended = false;

    Window();
    ~Window();

    bool IsTop() const { return parent && !parent->parent; }
    bool Has(DWORD wanted) const { return (style & wanted) == wanted; }
    int Width() const { return frame.right - frame.left; }
    int Height() const { return frame.bottom - frame.top; }
    RECT ClientArea() const { return {0, 0, client.right - client.left, client.bottom - client.top}; }
};

// ---- Classes.cpp

// A class that the instance registered, or else any other. The name may hold the number of an ATOM.
WindowClass* FindClass(HINSTANCE instance, const char* name);

// ---- Window.cpp

// While one of these lives, the memory of windows that end stays, so that code which calls back into the
// program can go on using a window afterwards. It still has to ask whether the window ended before it does
// more for it.
class WindowsStay {
public:
    WindowsStay();
    ~WindowsStay();
    WindowsStay(const WindowsStay&) = delete;
};

Window& AddWindow();
void ForgetWindow(Window& window); // its handle is no window any more

Window* Find(HWND window);
Window& Desktop();
Window& TopOf(Window& window);
bool IsVisible(const Window& window); // its parents too, and none has its drawing switched off
bool IsBelow(const Window& ancestor, const Window* window);
std::vector<HWND> OwnedBy(const Window& window);

// Where a window's client area starts on the screen.
POINT ClientOrigin(const Window& window);
RECT OnScreen(const Window& window); // the whole window

// ---- Placement.cpp

// What WM_WINDOWPOSCHANGED's flags say besides those of SetWindowPos.
constexpr UINT kSameClientSize = 0x800, kSameClientPlace = 0x1000;

void PutBehind(Window& window, HWND sibling); // also HWND_TOP and the like
// Asks the window for its client area again (WM_NCCALCSIZE).
void UpdateClientArea(Window& window);

// ---- Handles as parameters of messages

inline WPARAM ToWord(HANDLE handle) {
    return handle.Number();
}
template <class Handle> Handle FromWord(uintptr_t word) {
    return Handle(uint32_t(word));
}

} // namespace user

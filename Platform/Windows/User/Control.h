// How the controls of this layer are written: a class for each, which keeps what the control needs and whose
// Handle gets the window's messages.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

class StandardControl : public Control {
public:
    explicit StandardControl(HWND window) : window(window), self(*Find(window)) {}

    // What all controls do with a message; theirs call it for those that they have no use for.
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

protected:
    DWORD Style() const { return self.style; }
    bool IsEnabled() const { return !self.Has(WS_DISABLED); }
    bool HasFocus() const { return GetFocus() == window; }
    RECT ClientArea() const { return self.ClientArea(); }
    void Redraw() const { InvalidateRect(window, nullptr, TRUE); }

    LRESULT Notify(int code) const; // WM_COMMAND to the parent
    LRESULT NotifyWith(NMHDR& header,
                       UINT code) const; // WM_NOTIFY, with a record that starts with the header

    const HWND window;
    const Window& self;
    HFONT font; // 0 for the system font
};

// The procedure of a control's window class. Programs may put their own in front of it, or call it from their
// own class.
template <class T> LRESULT ControlProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (!window) return 0;
    if (message == WM_NCCREATE) window->control = std::make_shared<T>(handle);
    T* control = dynamic_cast<T*>(window->control.get());
    return control ? control->Handle(message, wParam, lParam)
                   : DefWindowProcA(handle, message, wParam, lParam);
}

// The state of another window's control; null when it is none of that kind.
template <class T> T* ControlOf(HWND handle) {
    const Window* window = Find(handle);
    return window ? dynamic_cast<T*>(window->control.get()) : nullptr;
}

// The context of a control that is being painted, with its font selected and its colours set by the parent,
// which gets the message WM_CTLCOLOR...
class ControlPaint {
public:
    ControlPaint(HWND control, HFONT font, UINT colorMessage);
    ~ControlPaint();
    ControlPaint(const ControlPaint&) = delete;

    operator HDC() const { return paint.hdc; }
    HBRUSH Background() const { return background; }
    void FillBackground() const;

private:
    HWND control;
    PAINTSTRUCT paint{};
    HGDIOBJ oldFont;
    HBRUSH background;
};

inline POINT PointOf(LPARAM lParam) {
    return {int16_t(LOWORD(uintptr_t(lParam))), int16_t(HIWORD(uintptr_t(lParam)))};
}

} // namespace user

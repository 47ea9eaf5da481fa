// A window for tests, which can note the messages that it gets.
#pragma once

#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <functional>
#include <gmock/gmock.h>
#include <string>
#include <vector>

inline HMODULE TestModule() {
    static const HMODULE module = LoadLibraryA(MODULE_FOLDER "/WindowsTestModule.DLL");
    return module;
}

// The window ends with the object.
class TestWindow {
public:
    explicit TestWindow(DWORD style = WS_POPUP | WS_VISIBLE, RECT place = {100, 100, 400, 300},
                        HWND parent = {}, HMENU menuOrId = {}, DWORD extendedStyle = 0) {
        WNDCLASSA info{};
        info.style = CS_DBLCLKS;
        info.lpfnWndProc = Procedure;
        info.hbrBackground = HBRUSH(COLOR_BTNFACE + 1);
        info.lpszClassName = "TestWindow";
        RegisterClassA(&info);
        handle =
            CreateWindowExA(extendedStyle, "TestWindow", "Test", style, place.left, place.top,
                            place.right - place.left, place.bottom - place.top, parent, menuOrId, {}, this);
    }
    ~TestWindow() { DestroyWindow(handle); }
    TestWindow(const TestWindow&) = delete;
    operator HWND() const { return handle; }

    // A control in the window.
    HWND Add(const char* className, const char* text, DWORD style, int id, RECT place) const {
        return CreateWindowExA(0, className, text, style | WS_CHILD | WS_VISIBLE, place.left, place.top,
                               place.right - place.left, place.bottom - place.top, handle,
                               HMENU(uint32_t(id)), {}, nullptr);
    }

    // The codes of a control's WM_COMMAND messages since the last call.
    std::vector<int> TakeCodes(int id) {
        std::vector<int> codes;
        for (const MSG& message : messages)
            if (message.message == WM_COMMAND && LOWORD(message.wParam) == id)
                codes.push_back(int16_t(HIWORD(message.wParam)));
        messages.clear();
        return codes;
    }
    std::vector<UINT> Take(std::vector<UINT> wanted) {
        std::vector<UINT> found;
        for (const MSG& message : messages)
            if (std::find(wanted.begin(), wanted.end(), message.message) != wanted.end())
                found.push_back(message.message);
        messages.clear();
        return found;
    }

    std::vector<MSG> messages;
    // Answers a message instead of the default procedure, when it gives something.
    std::function<bool(const MSG& message, LRESULT& answer)> handler;

private:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_NCCREATE)
            SetWindowLongPtrA(window, GWLP_USERDATA,
                              intptr_t(reinterpret_cast<CREATESTRUCTA*>(lParam)->lpCreateParams));
        auto* self = reinterpret_cast<TestWindow*>(GetWindowLongPtrA(window, GWLP_USERDATA));
        const MSG full{window, message, wParam, lParam, 0, {}};
        LRESULT answer = 0;
        if (self) self->messages.push_back(full);
        if (self && self->handler && self->handler(full, answer)) return answer;
        return DefWindowProcA(window, message, wParam, lParam);
    }

    HWND handle;
};

inline std::string TextOf(HWND window) {
    std::string text(size_t(GetWindowTextLengthA(window)) + 1, 0);
    text.resize(size_t(GetWindowTextA(window, text.data(), int(text.size()))));
    return text;
}

inline COLORREF PixelOf(HWND window, int x, int y) {
    UpdateWindow(GetAncestor(window, GA_ROOT));
    const HDC dc = GetDC(window);
    const COLORREF color = GetPixel(dc, x, y);
    ReleaseDC(window, dc);
    return color;
}

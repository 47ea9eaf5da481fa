#include "Platform/Windows/User/Dialog.h"
#include "Platform/Windows/User/Window.h"

#include <cstring>

using namespace user;

BOOL SetWindowTextA(HWND window, const char* text) {
    return SendMessageA(window, WM_SETTEXT, 0, LPARAM(text)) != 0;
}

int GetWindowTextA(HWND window, char* text, int size) {
    if (size <= 0) return 0;
    text[0] = 0;
    return int(SendMessageA(window, WM_GETTEXT, WPARAM(size), LPARAM(text)));
}

int GetWindowTextLengthA(HWND window) {
    return int(SendMessageA(window, WM_GETTEXTLENGTH, 0, 0));
}

BOOL SetPropA(HWND handle, const char* name, HANDLE value) {
    Window* window = Find(handle);
    if (window) window->properties[name] = value;
    return window != nullptr;
}

HANDLE GetPropA(HWND handle, const char* name) {
    const Window* window = Find(handle);
    const auto property = window ? window->properties.find(name) : decltype(window->properties.end()){};
    return window && property != window->properties.end() ? property->second : HANDLE();
}

// ---- Words that a window keeps

namespace {
// A place among a dialog's own words; null when the index is none of them.
intptr_t* DialogWord(Window& window, int index) {
    if (!window.dialog) return nullptr;
    switch (index) {
    case DWLP_MSGRESULT:
        return &window.dialog->messageResult;
    case DWLP_USER:
        return &window.dialog->user;
    default:
        return nullptr;
    }
}

std::byte* ExtraBytes(Window& window, int index, size_t size) {
    const bool fits =
        index >= 0 && window.extra.size() >= size && size_t(index) <= window.extra.size() - size;
    return fits ? &window.extra[size_t(index)] : nullptr;
}

intptr_t GetWord(Window& window, int index, size_t size) {
    switch (index) {
    case GWLP_WNDPROC:
        return reinterpret_cast<intptr_t>(window.procedure);
    case GWLP_HINSTANCE:
        return intptr_t(window.instance.Number());
    case GWLP_HWNDPARENT:
        return intptr_t(GetParent(window.handle).Number());
    case GWLP_ID:
        return window.id;
    case GWL_STYLE:
        return LONG(window.style);
    case GWL_EXSTYLE:
        return LONG(window.extendedStyle);
    case GWLP_USERDATA:
        return window.userData;
    default:
        break;
    }
    if (window.dialog && index == DWLP_DLGPROC) return reinterpret_cast<intptr_t>(window.dialog->procedure);
    if (const intptr_t* word = DialogWord(window, index)) return *word;
    intptr_t value = 0;
    if (const std::byte* bytes = ExtraBytes(window, index, size)) std::memcpy(&value, bytes, size);
    return size == sizeof(LONG) ? LONG(value) : value;
}

void SetWord(Window& window, int index, intptr_t value, size_t size) {
    switch (index) {
    case GWLP_WNDPROC:
        window.procedure = reinterpret_cast<WNDPROC>(value);
        return;
    case GWLP_HINSTANCE:
        window.instance = FromWord<HINSTANCE>(uintptr_t(value));
        return;
    case GWLP_HWNDPARENT:
        window.owner = Find(FromWord<HWND>(uintptr_t(value)));
        return;
    case GWLP_ID:
        window.id = int32_t(value);
        return;
    case GWL_STYLE:
        window.style = DWORD(value);
        return;
    case GWL_EXSTYLE:
        window.extendedStyle = DWORD(value);
        return;
    case GWLP_USERDATA:
        window.userData = value;
        return;
    default:
        break;
    }
    if (window.dialog && index == DWLP_DLGPROC)
        window.dialog->procedure = reinterpret_cast<DLGPROC>(value);
    else if (intptr_t* word = DialogWord(window, index))
        *word = value;
    else if (std::byte* bytes = ExtraBytes(window, index, size))
        std::memcpy(bytes, &value, size);
}

intptr_t ExchangeWord(HWND handle, int index, intptr_t value, size_t size) {
    Window* window = Find(handle);
    if (!window) return 0;
    const intptr_t old = GetWord(*window, index, size);
    SetWord(*window, index, value, size);
    return old;
}
} // namespace

LONG GetWindowLongA(HWND handle, int index) {
    Window* window = Find(handle);
    return window && index != GWL_WNDPROC ? LONG(GetWord(*window, index, sizeof(LONG))) : 0;
}

LONG SetWindowLongA(HWND window, int index, LONG value) {
    return index == GWL_WNDPROC ? 0 : LONG(ExchangeWord(window, index, value, sizeof(LONG)));
}

intptr_t GetWindowLongPtrA(HWND handle, int index) {
    Window* window = Find(handle);
    return window ? GetWord(*window, index, sizeof(intptr_t)) : 0;
}

intptr_t SetWindowLongPtrA(HWND window, int index, intptr_t value) {
    return ExchangeWord(window, index, value, sizeof(intptr_t));
}

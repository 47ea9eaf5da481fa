#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/User/SystemClasses.h"
#include "Platform/Windows/User/Window.h"

#include <strings.h>

namespace user {
namespace {
constexpr ATOM kFirstAtom = 0xC000;

// An ATOM tells the place; that of a class that was taken away stays empty.
std::vector<std::unique_ptr<WindowClass>> classes;

ATOM Add(const WNDCLASSA& info) {
    auto added = std::make_unique<WindowClass>();
    added->name = info.lpszClassName;
    added->info = info;
    added->info.lpszClassName = added->name.c_str();
    classes.push_back(std::move(added));
    return ATOM(kFirstAtom + classes.size() - 1);
}

void AddSystemClasses() {
    if (!classes.empty()) return;
    for (const SystemClass& systemClass : kSystemClasses) {
        WNDCLASSA info{};
        info.style = systemClass.style | CS_GLOBALCLASS;
        info.lpfnWndProc = systemClass.procedure;
        info.cbWndExtra = systemClass.extraBytes;
        info.hCursor = LoadCursorA({}, MAKEINTRESOURCEA(systemClass.cursor));
        info.hbrBackground = HBRUSH(uint32_t(systemClass.background + 1));
        info.lpszClassName = systemClass.name;
        Add(info);
    }
}
} // namespace

WindowClass* FindClass(HINSTANCE instance, const char* name) {
    AddSystemClasses();
    if (reinterpret_cast<uintptr_t>(name) < 0x10000) {
        const size_t place = reinterpret_cast<uintptr_t>(name) - kFirstAtom;
        return place < classes.size() ? classes[place].get() : nullptr;
    }
    WindowClass* found = nullptr;
    for (const std::unique_ptr<WindowClass>& windowClass : classes) {
        if (!windowClass || strcasecmp(windowClass->name.c_str(), name) != 0) continue;
        if (windowClass->info.hInstance == instance) return windowClass.get();
        if (!found) found = windowClass.get();
    }
    return found;
}
} // namespace user

using namespace user;

ATOM RegisterClassA(const WNDCLASSA* info) {
    const WindowClass* same = FindClass(info->hInstance, info->lpszClassName);
    return same && same->info.hInstance == info->hInstance ? 0 : Add(*info);
}

BOOL GetClassInfoA(HINSTANCE instance, const char* name, WNDCLASSA* info) {
    const WindowClass* windowClass = FindClass(instance, name);
    if (windowClass) *info = windowClass->info;
    return windowClass != nullptr;
}

int GetClassNameA(HWND handle, char* name, int size) {
    const Window* window = Find(handle);
    return window && size > 0 ? int(CopyText(window->windowClass->name, name, size_t(size))) : 0;
}

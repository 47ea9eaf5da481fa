// Keys that choose commands of modules while a window has the focus.
#include "Platform/Host/Ground/Menus/Build.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <map>

namespace {
struct Shortcuts {
    struct Table {
        OwnerCode owner;
        HWND window;
        HACCEL accelerators;
    };
    std::vector<Table> tables;
    std::map<uint32_t, WNDPROC> procedures; // of the windows, before they had shortcuts
    OwnerCode pressed = 0;                  // the module whose shortcut it is
};

bool ChooseByKey(const MSG& key) {
    for (const Shortcuts::Table& table : std::vector(State<Shortcuts>().tables)) {
        State<Shortcuts>().pressed = table.owner;
        if (table.window == key.hwnd && TranslateAcceleratorA(key.hwnd, table.accelerators, &key))
            return true;
    }
    return false;
}

LRESULT WindowWithShortcuts(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    constexpr WORD kFromAccelerator = 1;
    Shortcuts& shortcuts = State<Shortcuts>();
    const auto found = shortcuts.procedures.find(window.Number());
    if (found == shortcuts.procedures.end()) return DefWindowProcA(window, message, wParam, lParam);
    const WNDPROC next = found->second;
    if (message == WM_NCDESTROY) shortcuts.procedures.erase(found);
    const bool isKey = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
    if (isKey && ChooseByKey({window, message, wParam, lParam, 0, {}})) return 1; // tells who sent it on
    if (message == WM_COMMAND && HIWORD(wParam) == kFromAccelerator && lParam == 0) {
        ChooseMenuCommand(shortcuts.pressed, LOWORD(wParam));
        return 0;
    }
    return CallWindowProcA(next, window, message, wParam, lParam);
}

void AttachAccelerators(OwnerCode owner, HWND window, HACCEL accelerators) {
    Shortcuts& shortcuts = State<Shortcuts>();
    if (!accelerators || !IsWindow(window)) return;
    shortcuts.tables.push_back({owner, window, accelerators});
    if (shortcuts.procedures.contains(window.Number())) return;
    shortcuts.procedures[window.Number()] = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrA(window, GWLP_WNDPROC, reinterpret_cast<intptr_t>(WindowWithShortcuts)));
}
} // namespace

void DropShortcutsOf(OwnerCode owner) {
    std::erase_if(State<Shortcuts>().tables,
                  [owner](const Shortcuts::Table& table) { return table.owner == owner; });
}

void BuildShortcuts(MenuProcs& procs) {
    procs.AttachAccelerators = AttachAccelerators;
}

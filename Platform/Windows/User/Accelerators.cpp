#include "Platform/Windows/HandleTable.h"
#include "Platform/Windows/Modules/ResourceReader.h"
#include "Platform/Windows/Modules/Resources.h"
#include "Platform/Windows/User/Menu.h"

using namespace user;

using Accelerators = std::vector<ACCEL>;

static HandleTable<Accelerators>& Tables() {
    static auto* tables = new HandleTable<Accelerators>(0x13);
    return *tables;
}

HACCEL LoadAcceleratorsA(HINSTANCE instance, const char* name) {
    constexpr UINT kLast = 0x80;
    const std::span<const std::byte> data = loader::FindResourceData(instance, loader::kAccelerators, name);
    loader::ResourceReader reader(data);
    Accelerators entries;
    for (UINT flags = 0; !(flags & kLast) && !reader.Damaged();) {
        flags = reader.Next();
        const WORD key = reader.Next(), command = reader.Next();
        reader.Next(); // unused
        if (!reader.Damaged()) entries.push_back({BYTE(flags & ~kLast), key, command});
    }
    return entries.empty() ? HACCEL() : CreateAcceleratorTableA(entries.data(), int(entries.size()));
}

HACCEL CreateAcceleratorTableA(const ACCEL* entries, int count) {
    return HACCEL(Tables().Add(std::make_unique<Accelerators>(entries, entries + count)));
}

static bool Fits(const ACCEL& entry, const MSG& message) {
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    const bool isCharacter = message.message == WM_CHAR || message.message == WM_SYSCHAR;
    if (entry.key != message.wParam || !(entry.fVirt & FVIRTKEY ? isKey : isCharacter)) return false;
    const auto held = [&](int key, int flag) { return (GetKeyState(key) < 0) == bool(entry.fVirt & flag); };
    return held(VK_MENU, FALT) && (isCharacter || (held(VK_SHIFT, FSHIFT) && held(VK_CONTROL, FCONTROL)));
}

int TranslateAcceleratorA(HWND window, HACCEL handle, const MSG* message) {
    const Accelerators* table = Tables().Find(handle.Number());
    if (!table || !IsWindow(window)) return 0;
    for (const ACCEL& entry : *table) {
        if (!Fits(entry, *message)) continue;
        // The program brings its menu up to date first; a disabled item's shortcut does nothing.
        const HMENU menu = GetMenu(window);
        if (menu) SendMessageA(window, WM_INITMENU, ToWord(menu), 0);
        const UINT state = GetMenuState(menu, entry.cmd, MF_BYCOMMAND);
        if (state == UINT(-1) || !(state & MFS_GRAYED))
            SendMessageA(window, WM_COMMAND, WPARAM(MAKELPARAM(entry.cmd, 1)), 0);
        return 1;
    }
    return 0;
}

#include "TOOLPROJ/kits/tools/Dialogs.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/User.h"

MenuRef AddCommandMenuItem(MenuRef menu, const char* text, OwnerCode owner, int32_t command,
                           int32_t position) {
    const MenuRef item = host->CreateMenuItem(text, owner, command);
    if (item) host->InsertMenuItem(menu, item, position);
    return item;
}

MenuRef FindMenuItemByCommand(MenuRef menu, int32_t command, int32_t* index) {
    const int32_t count = host->CountMenuItems(menu);
    for (*index = 1; *index <= count; ++*index) {
        const MenuRef item = host->GetMenuItem(menu, *index);
        if (host->GetMenuItemCommand(item) == command) return item;
    }
    *index = 0;
    return {};
}

void GetMousePointInWindow(HWND window, ShortPoint* point, int32_t item) {
    POINT mouse;
    GetCursorPos(&mouse);
    ScreenToClient(item ? host->GetDialogItemWindow(window, item) : window, &mouse);
    *point = {int16_t(mouse.y), int16_t(mouse.x)};
}

bool QueryHostFlag() {
    return host->IsControlKeyDown();
}

void GetVisibleListRows(HWND dialog, int32_t item, int32_t* first, int32_t* last) {
    *first = *last = 0;
    if (host->GetDialogListCount(dialog, item) == 0) return;
    const int32_t scroll = host->GetDialogListScroll(dialog, item);
    ShortRect cell, all;
    host->GetDialogListCellRect(dialog, item, scroll, &cell);
    host->GetDialogItemRect(dialog, item, &all);
    const int32_t rowHeight = cell.bottom - cell.top;
    if (rowHeight == 0) return;
    *first = scroll;
    *last = scroll + (all.bottom - all.top + 1) / rowHeight - 1;
}

uint8_t RunToolDialog(OwnerCode tool, int16_t dialogId, DialogProc procedure, void* userData,
                      const char* title) {
    if (host->FindToolIndex(tool) == -1) return 0;
    const DialogRecord record{moduleInstance, dialogId, procedure, userData, title};
    return uint8_t(host->RunModalDialog(&record));
}

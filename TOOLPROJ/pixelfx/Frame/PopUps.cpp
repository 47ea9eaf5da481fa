#include "TOOLPROJ/pixelfx/Frame/PopUps.h"

#include "Core/API/ZVTOOL.h"

MenuRef AddPopUp(HWND dialog, int32_t item, int32_t menuId) {
    host->AddPopUpMenuItem(dialog, item, moduleInstance, 0, 0);
    const MenuRef menu = host->LoadMenuResource(moduleInstance, menuId, 0);
    if (menu) host->SetDialogItemMenu(dialog, item, menu);
    return menu;
}

void DisposePopUpMenu(HWND dialog, int32_t item) {
    if (const MenuRef menu = host->GetDialogItemMenu(dialog, item)) host->DisposeMenu(menu);
}

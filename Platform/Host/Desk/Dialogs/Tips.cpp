#include "Platform/Host/Desk/Dialogs/Tips.h"

#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Modules.h"

std::string TipOf(HWND control) {
    const std::shared_ptr<DialogItem> item = FindItem(control);
    if (!item) return "";
    DialogItemTip answer{item->id, {}, 0, -1, 0};
    SendDialogMessage(item->dialog, item->id, kMsgDialogGetItemTip, &answer);
    if (answer.text) {
        const std::string text(static_cast<const char*>(Block<char>(answer.text)));
        host->DisposeBlock(answer.text);
        return text;
    }
    char text[256] = {};
    const auto module = HINSTANCE(uint32_t(GetWindowLongPtrA(item->dialog, GWLP_HINSTANCE)));
    if (item->record.tip) LoadStringA(module, UINT(item->record.tip), text, sizeof text);
    return text;
}

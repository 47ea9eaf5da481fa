#include "Platform/Host/Desk/Dialogs/Tips.h"

#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"

namespace {
struct Pointed {
    HWND control;     // under the mouse
    std::string text; // of its tip, which changes with what the item shows
    HWND tip;         // has it for its only tool, when it has a text
};

// Each window has a tool tip of its own, which so is in its pictures.
HWND ToolTipOf(HWND window) {
    constexpr char kToolTip[] = "ItemToolTip";
    if (const HWND made = HWND(GetPropA(window, kToolTip))) return made;
    const HWND tip =
        CreateWindowExA(0, "tooltips_class32", "", WS_POPUP, 0, 0, 0, 0, window, {}, {}, nullptr);
    SetPropA(window, kToolTip, tip);
    return tip;
}

// One that is dimmed leaves the mouse to its dialog, but may be what people wonder about.
HWND DimmedItemIn(HWND dialog) {
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(dialog, &point);
    return ChildWindowFromPoint(dialog, point);
}
} // namespace

static std::string TextFor(HWND control) {
    const std::string text = TipOf(control);
    const std::shared_ptr<DialogItem> item = text.empty() ? FindItem(control) : nullptr;
    return item ? item->Explanation() : text;
}

std::string TipOf(HWND control) {
    const std::shared_ptr<DialogItem> item = FindItem(control);
    if (!item) return "";
    DialogItemTip answer{item->id, {}, 0, -1, 0};
    SendDialogMessage(item->dialog, item->id, kMsgDialogGetItemTip, &answer);
    if (answer.text) {
        const std::string text(static_cast<const char*>(Block<char>(answer.text)));
        DisposeBlock(answer.text);
        return text;
    }
    char text[256] = {};
    const auto module = HINSTANCE(uint32_t(GetWindowLongPtrA(item->dialog, GWLP_HINSTANCE)));
    if (item->record.tip) LoadStringA(module, UINT(item->record.tip), text, sizeof text);
    return text;
}

void LetTipFollow(HWND control, UINT mouseMessage) {
    if (!FindItem(control)) control = DimmedItemIn(control);
    auto& [pointed, shownText, tip] = State<Pointed>();
    const auto tell = [&tip = tip](int message, HWND tool, char* text) {
        TOOLINFOA info{sizeof info, TTF_IDISHWND, GetParent(tool), tool.Number(), {}, {}, text, 0};
        SendMessageA(tip, UINT(message), 0, reinterpret_cast<LPARAM>(&info));
    };
    if (std::string text = TextFor(control); pointed != control || shownText != text) {
        tell(TTM_DELTOOL, pointed, nullptr);
        pointed = control;
        shownText = text;
        tip = text.empty() ? HWND() : ToolTipOf(GetAncestor(control, GA_ROOT));
        tell(TTM_ADDTOOL, control, text.data());
    }
    const MSG message{control, mouseMessage, 0, 0, 0, {}};
    SendMessageA(tip, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&message));
}

std::string ShownTip() {
    const HWND tip = State<Pointed>().tip;
    char text[256] = {};
    if (IsWindowVisible(tip)) GetWindowTextA(tip, text, sizeof text);
    return text;
}

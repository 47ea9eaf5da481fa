#include "Platform/Host/Desk/Dialogs/DialogWindow.h"

#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Desk/Dialogs/DrawnItem.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Desk/Dialogs/Tips.h"
#include "Platform/Host/Desk/Dialogs/WindowStates.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Windows/User/Sizing.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

PaletteFrames paletteFrames;

namespace {
// How an item's edges go along when the dialog changes its size.
struct LayoutItem {
    int32_t item;
    bool left, top, right, bottom;
};

struct Dialog {
    DialogProc procedure = nullptr; // null: the dialog's window procedure gets the messages
    void* userData = nullptr;
    bool isModal = false;
    WNDPROC windowProcedure = DefWindowProcA;
    AnyBlock storage;
    std::map<uint32_t, ListenerRef> subscriptions;
    std::vector<LayoutItem> layout;
    SIZE size{};
    std::map<int32_t, intptr_t> words; // by the numbers of SetWindowData
};

struct Dialogs {
    std::map<uint32_t, Dialog> open;
    std::vector<HWND> running; // modal ones, the innermost last
};

constexpr uintptr_t kIdleTimer = 1;

Dialog* FindDialog(HWND window) {
    auto& open = State<Dialogs>().open;
    const auto found = open.find(window.Number());
    return found == open.end() ? nullptr : &found->second;
}

void MoveItem(HWND dialog, const LayoutItem& item, int dx, int dy) {
    const HWND control = GetDlgItem(dialog, item.item);
    RECT place = PlaceInParent(control);
    if (item.left) place.left += dx;
    if (item.right) place.right += dx;
    if (item.top) place.top += dy;
    if (item.bottom) place.bottom += dy;
    MoveWindow(control, place.left, place.top, place.right - place.left, place.bottom - place.top, TRUE);
}

void TakeNewSize(HWND window, int width, int height) {
    Dialog* dialog = FindDialog(window);
    PaletteSizeChange change{width - dialog->size.cx, height - dialog->size.cy};
    const bool isFirst = dialog->size.cx == 0;
    const SIZE before = std::exchange(dialog->size, SIZE{width, height});
    if (isFirst || (change.width == 0 && change.height == 0)) return;
    for (const LayoutItem& item : std::vector<LayoutItem>(dialog->layout))
        MoveItem(window, item, change.width, change.height);
    DialogWindowEvent event{window, kPaletteSizeRequest, 0, reinterpret_cast<LPARAM>(&change)};
    SendDialogMessage(window, 0, kMsgDialogWindowEvent, &event);
    // A palette that has only some sizes corrects the change.
    const SIZE wanted{before.cx + change.width, before.cy + change.height};
    if (FindDialog(window) && (wanted.cx != width || wanted.cy != height)) {
        FindDialog(window)->size = wanted;
        SetWindowSize(window, wanted.cx, wanted.cy);
    }
    event = {window, WM_WINDOWPOSCHANGED, 0, 0};
    SendDialogMessage(window, 0, kMsgDialogWindowEvent, &event);
}

// A dialog keeps its limits as words of its window, without the frame.
void TellLimits(HWND window, MINMAXINFO& info) {
    constexpr int32_t kLeastWidth = 12, kLeastHeight = 16, kMostWidth = 20, kMostHeight = 24;
    const auto withFrame = [=](int32_t width, int32_t height) {
        RECT frame{0, 0, LONG(GetWindowData(window, width)), LONG(GetWindowData(window, height))};
        AdjustWindowRectEx(&frame, DWORD(GetWindowLongA(window, GWL_STYLE)), FALSE,
                           DWORD(GetWindowLongA(window, GWL_EXSTYLE)));
        return POINT{frame.right - frame.left, frame.bottom - frame.top};
    };
    if (!GetWindowData(window, kMostWidth)) return;
    info.ptMinTrackSize = withFrame(kLeastWidth, kLeastHeight);
    info.ptMaxTrackSize = withFrame(kMostWidth, kMostHeight);
}

void TakeCommand(HWND dialog, WPARAM wParam, HWND control) {
    const int32_t id = LOWORD(wParam);
    const int code = int16_t(HIWORD(wParam));
    if (const std::shared_ptr<DialogItem> item = FindItem(control ? control : GetDlgItem(dialog, id))) {
        item->TakeCommand(code);
    } else if (code == BN_CLICKED) {
        HitItem(dialog, id);
    }
}

void Close(HWND window) {
    KillTimer(window, kIdleTimer);
    SendDialogMessage(window, 0, kMsgDialogClose, nullptr);
    const Dialog* dialog = FindDialog(window);
    for (const auto& [notification, listener] : dialog->subscriptions) DisposeListener(listener);
    DisposeBlock(dialog->storage);
    std::erase(State<Dialogs>().running, window);
}

LRESULT DialogProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const Dialog* dialog = FindDialog(window);
    if (!dialog) return DefWindowProcA(window, message, wParam, lParam);
    const WNDPROC next = dialog->windowProcedure;
    switch (message) {
    case WM_COMMAND:
        TakeCommand(window, wParam, HWND(uint32_t(lParam)));
        if (dialog->procedure) return 0;
        break;
    case kPaletteNotification:
        if (!dialog->procedure) break;
        SendDialogMessage(window, 0, uint32_t(wParam), nullptr);
        return 1;
    case WM_TIMER:
        if (wParam != kIdleTimer) break;
        SendDialogMessage(window, 0, kMsgDialogIdle, nullptr);
        if (IsWindow(window)) SendDialogMessage(window, 0, kMsgDialogTick, nullptr);
        return 0;
    case WM_MOUSEMOVE:
        LeaveHoveredItem({});
        break;
    case WM_SETCURSOR:
        LetTipFollow(HWND(uint32_t(wParam)), HIWORD(uintptr_t(lParam)));
        break;
    case WM_ACTIVATE:
        if (LOWORD(wParam) != WA_INACTIVE) SendDialogMessage(window, 0, kMsgDialogActivate, nullptr);
        break;
    case WM_SIZE:
        TakeNewSize(window, LOWORD(uintptr_t(lParam)), HIWORD(uintptr_t(lParam)));
        break;
    case WM_GETMINMAXINFO:
        TellLimits(window, *reinterpret_cast<MINMAXINFO*>(lParam));
        break;
    case WM_CLOSE:
        if (!dialog->procedure) break;
        if (dialog->isModal) {
            HitItem(window, kCancelItem);
        } else {
            DestroyWindow(window);
        }
        return 0;
    case WM_DESTROY:
        if (dialog->procedure) Close(window);
        break;
    case WM_NCDESTROY:
        State<Dialogs>().open.erase(window.Number());
        break;
    }
    return CallWindowProcA(next, window, message, wParam, lParam);
}

// OK and Cancel are the host's: a module needn't declare them.
void DeclareOwnButtons(HWND dialog) {
    for (const int32_t item : {kOKItem, kCancelItem})
        if (!FindItem(dialog, item)) AddButtonItem(dialog, item);
}

struct Opening {
    const DialogRecord* record;
    bool isModal;
};

// A dialog that says who it is comes back where it was, and as large.
void RestorePlace(HWND window) {
    PaletteInfo info{};
    SendDialogMessage(window, 0, kMsgGetPaletteInfo, &info);
    if (!info.answered) return;
    WindowState state;
    LoadWindowState(info.owner, info.id, &state);
    if (state.width > 0)
        SetWindowPos(window, {}, state.left, state.top, state.width, state.height,
                     SWP_NOZORDER | SWP_NOACTIVATE);
}

// A palette has a title and can be closed, whatever its template says.
void GivePaletteFrame(HWND window) {
    RECT inside;
    GetClientRect(window, &inside);
    SetWindowLongA(window, GWL_STYLE, GetWindowLongA(window, GWL_STYLE) | LONG(WS_CAPTION | WS_SYSMENU));
    SetWindowSize(window, inside.right, inside.bottom);
}

// The keys go to the first field, or else to OK.
void FocusFirstItem(HWND dialog) {
    HWND first, ok;
    for (HWND control = GetNextDlgTabItem(dialog, {}, FALSE); control && control != first;
         control = GetNextDlgTabItem(dialog, control, FALSE)) {
        if (SendMessageA(control, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL)
            return SelectDialogItemText(dialog, GetDlgCtrlID(control), 0, -1);
        if (!first) first = control;
        if (GetDlgCtrlID(control) == kOKItem) ok = control;
    }
    SetFocus(ok ? ok : first);
}
} // namespace

void KeepKeysIn(HWND window) {
    const Dialog* dialog = FindDialog(window);
    if (dialog && dialog->isModal && !IsChild(window, GetFocus())) FocusFirstItem(window);
}

namespace {
intptr_t OpenDialog(HWND window, UINT message, WPARAM, LPARAM lParam) {
    if (message != WM_INITDIALOG) return 0;
    const auto& [record, isModal] = *reinterpret_cast<const Opening*>(lParam);
    AttachDialog(window, record->procedure, record->userData, isModal);
    if (record->title) SetWindowTextA(window, record->title);
    if (!isModal) GivePaletteFrame(window);
    RECT inside;
    GetClientRect(window, &inside);
    FindDialog(window)->size = {inside.right, inside.bottom};
    DeclareOwnButtons(window);
    SendDialogMessage(window, 0, kMsgDialogInit, nullptr);
    if (isModal)
        RestorePlace(window);
    else
        SendDialogMessage(window, 0, kMsgDialogSetup, nullptr);
    if (IsWindow(window)) SetTimer(window, kIdleTimer, 50, nullptr);
    KeepKeysIn(window); // unless the module has chosen the item that gets them
    return !IsChild(window, GetFocus());
}
} // namespace

int32_t RunModalDialog(const DialogRecord* record) try {
    const Opening opening{record, true};
    const intptr_t result =
        DialogBoxParamA(record->instance, MAKEINTRESOURCEA(WORD(record->dialogId)), hostGlobals->mainWindow,
                        OpenDialog, reinterpret_cast<LPARAM>(&opening));
    TellWhatWentUnseen();
    return int32_t(result);
} catch (...) { // such as a lack of memory
    // The module hears that its dialog closes while what it opened it with still stands.
    if (const auto& running = State<Dialogs>().running; !running.empty()) DestroyWindow(running.back());
    throw;
}

static void EndModalDialog(HWND dialog, int32_t code) {
    EndDialog(dialog, code);
}

static void EndCurrentDialog(int32_t code) {
    const auto& running = State<Dialogs>().running;
    if (!running.empty()) EndDialog(running.back(), code);
}

HWND CreateModelessDialog(const DialogRecord* record, int32_t left, int32_t top) {
    const Opening opening{record, false};
    const HWND window =
        CreateDialogParamA(record->instance, MAKEINTRESOURCEA(WORD(record->dialogId)),
                           hostGlobals->mainWindow, OpenDialog, reinterpret_cast<LPARAM>(&opening));
    SetWindowPos(window, {}, left, top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    return window;
}

void* GetDialogUserData(HWND window) {
    const Dialog* dialog = FindDialog(window);
    return dialog ? dialog->userData : nullptr;
}

static bool AllocateDialogStorage(HWND window, int32_t size) {
    Dialog* dialog = FindDialog(window);
    if (!dialog) return false;
    if (size == 0) {
        DisposeBlock(std::exchange(dialog->storage, nullptr));
        return true;
    }
    return ResizeZeroed(dialog->storage, size) == kNoError;
}

static void* GetDialogStorage(HWND window) {
    const Dialog* dialog = FindDialog(window);
    return dialog ? dialog->storage : nullptr;
}

static void SubscribeWindow(HWND window, uint32_t notification) {
    Dialog* dialog = FindDialog(window);
    if (!dialog || dialog->subscriptions.contains(notification)) return;
    const ListenerRef listener = NewWindowListener(window);
    SubscribeListener(notification, listener);
    dialog->subscriptions[notification] = listener;
}

static void UnsubscribeWindow(HWND window, uint32_t notification) {
    Dialog* dialog = FindDialog(window);
    if (!dialog || !dialog->subscriptions.contains(notification)) return;
    DisposeListener(dialog->subscriptions[notification]);
    dialog->subscriptions.erase(notification);
}

static void AddLayoutItem(HWND window, int32_t item, bool left, bool top, bool right, bool bottom) {
    if (Dialog* dialog = FindDialog(window)) dialog->layout.push_back({item, left, top, right, bottom});
}

intptr_t GetWindowData(HWND window, int32_t index) {
    if (index < 0) return GetWindowLongPtrA(window, index);
    const Dialog* dialog = FindDialog(window);
    const auto found = dialog ? dialog->words.find(index) : decltype(dialog->words.end())();
    return dialog && found != dialog->words.end() ? found->second : 0;
}

static void SetWindowData(HWND window, int32_t index, intptr_t value) {
    if (index < 0) {
        SetWindowLongPtrA(window, index, value);
        return;
    }
    ServeDialog(window);
    FindDialog(window)->words[index] = value;
}

void RegisterDialogClasses() {
    for (const char* name : {"FancyDialogBox", "FancyDialogBoxClass", kDrawnItemClass}) {
        WNDCLASSA windowClass{};
        if (GetClassInfoA({}, name, &windowClass)) continue;
        const bool isItem = name == kDrawnItemClass;
        windowClass.style = CS_DBLCLKS;
        windowClass.lpfnWndProc = isItem ? DefWindowProcA : DefDlgProcA;
        windowClass.cbWndExtra = DLGWINDOWEXTRA;
        windowClass.hCursor = LoadCursorA({}, IDC_ARROW);
        windowClass.lpszClassName = name;
        RegisterClassA(&windowClass);
    }
}

void ServeDialog(HWND window) {
    if (FindDialog(window)) return;
    Dialog& dialog = State<Dialogs>().open[window.Number()];
    dialog.windowProcedure = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrA(window, GWLP_WNDPROC, reinterpret_cast<intptr_t>(DialogProcedure)));
}

void AttachDialog(HWND window, DialogProc procedure, void* userData, bool isModal) {
    ServeDialog(window);
    Dialog& dialog = *FindDialog(window);
    dialog.procedure = procedure;
    dialog.userData = userData;
    dialog.isModal = isModal;
    if (isModal) State<Dialogs>().running.push_back(window);
}

bool SendDialogMessage(HWND window, int32_t item, uint32_t message, void* data) {
    const Dialog* dialog = FindDialog(window);
    if (!dialog) return false;
    if (dialog->procedure) return dialog->procedure(window, item, message, data);
    if (const DialogProc around = paletteFrames.procedureAround(window))
        return around(window, item, message, data);
    PaletteDialogMessage relayed{message, data, int16_t(item)};
    return SendMessageA(window, kPaletteDialogMessage, 0, reinterpret_cast<LPARAM>(&relayed)) != 0;
}

void HitItem(HWND window, int32_t item) {
    if (SendDialogMessage(window, item, kMsgDialogItemHit, nullptr)) return;
    const Dialog* dialog = FindDialog(window);
    if (!dialog || !dialog->isModal || (item != kOKItem && item != kCancelItem)) return;
    if (item == kCancelItem || ValidateDialogEntries(window)) EndDialog(window, item == kOKItem);
}

RECT PlaceInParent(HWND child) {
    RECT place{};
    GetWindowRect(child, &place);
    MapWindowPoints({}, GetParent(child), reinterpret_cast<POINT*>(&place), 2);
    return place;
}

ShortRect ToShort(const RECT& place) {
    return {int16_t(place.top), int16_t(place.left), int16_t(place.bottom), int16_t(place.right)};
}

RECT ToRect(const ShortRect& place) {
    return {place.left, place.top, place.right, place.bottom};
}

int16_t ModifiersNow() {
    int modifiers = 0;
    if (GetKeyState(VK_SHIFT) < 0) modifiers |= kConstrainKey;
    if (GetKeyState(VK_CONTROL) < 0) modifiers |= kControlKey;
    if (GetKeyState(VK_MENU) < 0) modifiers |= kOptionKey;
    return int16_t(modifiers);
}

void BuildDialogWindows(HostProcs& procs) {
    procs.CreateModelessDialog = CreateModelessDialog;
    procs.RunModalDialog = RunModalDialog;
    procs.EndDialog = EndModalDialog;
    procs.EndCurrentDialog = EndCurrentDialog;
    procs.GetDialogUserData = GetDialogUserData;
    procs.AllocateDialogStorage = AllocateDialogStorage;
    procs.GetDialogStorage = GetDialogStorage;
    procs.SubscribeWindow = SubscribeWindow;
    procs.UnsubscribeWindow = UnsubscribeWindow;
    procs.AddLayoutItem = AddLayoutItem;
    procs.GetWindowData = GetWindowData;
    procs.SetWindowData = SetWindowData;
}

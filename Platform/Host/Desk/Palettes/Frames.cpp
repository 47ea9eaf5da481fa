// Palettes that a module describes and builds with a window procedure: a frame, in it the module's content,
// often a bar of pages, and below that panels.
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Palettes/Palettes.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <string>
#include <vector>

namespace {
struct Frame {
    WindowProc procedure = nullptr;
    DialogProc itemProcedure = nullptr;
    OwnerCode owner = 0;
    HWND content;
    std::map<std::string, HWND> panels;
};
struct Bar {
    std::vector<HWND> pages;
    int current = -1;
};
struct Frames {
    std::map<uint32_t, Frame> frames;
    std::map<uint32_t, Bar> bars;
    std::map<uint32_t, WindowProc> pageProcedures; // of pages and panels
};

constexpr char kFrameClass[] = "OrvanePalette";
constexpr char kContentClass[] = "OrvanePaletteContent";

Frame* FindFrame(HWND window) {
    auto& frames = State<Frames>().frames;
    const auto found = frames.find(window.Number());
    return found == frames.end() ? nullptr : &found->second;
}

LRESULT FrameProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const Frame* frame = FindFrame(window);
    if (!frame) return DefWindowProcA(window, message, wParam, lParam);
    const WindowProc procedure = frame->procedure;
    switch (message) {
    case kPaletteNotification:
    case kPaletteDialogMessage:
    case kPaletteTakeFill:
        return procedure(window, message, wParam, lParam);
    case WM_NOTIFY:
        if (const auto& notice = *reinterpret_cast<const NMHDR*>(lParam); notice.code == TCN_SELCHANGE)
            SelectBarButton(notice.hwndFrom, int32_t(SendMessageA(notice.hwndFrom, TCM_GETCURSEL, 0, 0)));
        break;
    case WM_DESTROY:
        procedure(window, kPaletteDestroyed, 0, 0);
        break;
    case WM_NCDESTROY:
        State<Frames>().frames.erase(window.Number());
        break;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

void RegisterFrameClasses() {
    WNDCLASSA windowClass{};
    if (GetClassInfoA({}, kFrameClass, &windowClass)) return;
    windowClass.lpfnWndProc = FrameProcedure;
    windowClass.hbrBackground = HBRUSH(COLOR_BTNFACE + 1);
    windowClass.hCursor = LoadCursorA({}, IDC_ARROW);
    windowClass.lpszClassName = kFrameClass;
    RegisterClassA(&windowClass);
    windowClass.lpfnWndProc = DefWindowProcA;
    windowClass.lpszClassName = kContentClass;
    RegisterClassA(&windowClass);
}

// The frame of a palette or pop-up, after the module has described it; it isn't shown yet.
HWND MakeFrame(WindowProc procedure, DWORD style, int left, int top, HWND owner) {
    RegisterFrameClasses();
    const HWND window = CreateWindowExA(WS_EX_TOOLWINDOW, kFrameClass, "", style, left, top, 100, 100, owner,
                                        {}, {}, nullptr);
    State<Frames>().frames[window.Number()].procedure = procedure;
    char title[256] = {};
    PaletteDescription description{};
    description.title = title;
    if (!procedure(window, kPaletteDescribe, 0, reinterpret_cast<LPARAM>(&description))) {
        DestroyWindow(window);
        return {};
    }
    SetWindowTextA(window, title);
    SetWindowSize(window, description.width, description.height);
    const HWND content = CreateWindowExA(0, kContentClass, "", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 0, 0,
                                         description.width, description.height, window, {}, {}, nullptr);
    FindFrame(window)->content = content;
    FindFrame(window)->owner = description.owner;
    procedure(content, kPaletteCreate, 0, 0);
    return window;
}

HWND CreatePaletteWindow(int32_t left, int32_t top, WindowProc procedure) {
    return MakeFrame(procedure, WS_POPUP | WS_CAPTION | WS_SYSMENU, left, top, hostGlobals->mainWindow);
}

HWND CreateChildWindow(const RECT* bounds, WindowProc procedure, HWND owner) {
    return MakeFrame(procedure, WS_POPUP | WS_BORDER, bounds->left, bounds->top, GetAncestor(owner, GA_ROOT));
}

// Pages and panels are dialogs with a window procedure of the module's.
intptr_t PageProcedure(HWND page, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& procedures = State<Frames>().pageProcedures;
    if (message == WM_INITDIALOG) procedures[page.Number()] = reinterpret_cast<WindowProc>(lParam);
    const auto found = procedures.find(page.Number());
    const LRESULT answer = found == procedures.end() ? 0 : found->second(page, message, wParam, lParam);
    SetWindowLongPtrA(page, DWLP_MSGRESULT, answer);
    return answer;
}

// Pages and panels lie below each other in the order in which they were made.
int BottomOfChildren(HWND parent) {
    int bottom = 0;
    const HWND content = FindFrame(parent) ? FindFrame(parent)->content : HWND();
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (child != content && (GetWindowLongA(child, GWL_STYLE) & WS_VISIBLE))
            bottom = std::max<int>(bottom, PlaceInParent(child).bottom);
    return bottom;
}

HWND CreateButtonBar(HWND parent, const RECT* bounds, int32_t) {
    const HWND bar = CreateWindowExA(0, "SysTabControl32", "", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS,
                                     bounds->left, bounds->top, bounds->right - bounds->left,
                                     bounds->bottom - bounds->top, parent, {}, {}, nullptr);
    SetWindowPos(bar, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE); // above the content
    State<Frames>().bars[bar.Number()];
    LetModuleDrawBar(bar);
    return bar;
}

// Makes a dialog a part of its palette, however its template describes it.
void Embed(HWND dialog, HWND palette) {
    const DWORD style = DWORD(GetWindowLongA(dialog, GWL_STYLE));
    if (style & WS_CHILD) return;
    RECT area;
    GetClientRect(dialog, &area);
    SetWindowLongA(dialog, GWL_STYLE, LONG((style & ~(WS_POPUP | WS_CAPTION | WS_SYSMENU)) | WS_CHILD));
    SetParent(dialog, palette);
    SetWindowPos(dialog, {}, 0, 0, area.right, area.bottom, SWP_NOZORDER | SWP_NOACTIVATE);
}

// Where the pages of a bar lie.
void PlacePage(HWND bar, HWND page) {
    RECT area = PlaceInParent(bar);
    SendMessageA(bar, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&area));
    SetWindowPos(page, HWND_TOP, area.left, area.top, area.right - area.left, area.bottom - area.top,
                 SWP_NOACTIVATE);
}

void SizePaletteWindow(HWND bar, const RECT* bounds) {
    RECT place = PlaceInParent(bar);
    if (bounds && bounds->right > 0) place.right = bounds->right;
    if (bounds && bounds->bottom > 0) place.bottom = bounds->bottom;
    MoveWindow(bar, place.left, place.top, place.right - place.left, place.bottom - place.top, TRUE);
    for (const HWND page : State<Frames>().bars[bar.Number()].pages) PlacePage(bar, page);
}

// A palette grows with what is put into it.
void MakeRoomFor(HWND child) {
    const RECT place = PlaceInParent(child);
    RECT area;
    GetClientRect(GetParent(child), &area);
    if (FindFrame(GetParent(child)) && (place.right > area.right || place.bottom > area.bottom))
        SetWindowSize(GetParent(child), std::max(place.right, area.right),
                      std::max(place.bottom, area.bottom));
}

// Neither a tab nor a page is cut off.
void MakeRoomForPage(HWND bar, HWND page) {
    const RECT place = PlaceInParent(bar);
    RECT needed, lastTab{};
    GetClientRect(page, &needed);
    SendMessageA(bar, TCM_ADJUSTRECT, TRUE, reinterpret_cast<LPARAM>(&needed));
    SendMessageA(bar, TCM_GETITEMRECT, WPARAM(SendMessageA(bar, TCM_GETITEMCOUNT, 0, 0) - 1),
                 reinterpret_cast<LPARAM>(&lastTab));
    const LONG width = std::max(needed.right - needed.left, lastTab.right - needed.left);
    const RECT grown{0, 0, std::max(place.right, place.left + width),
                     std::max(place.bottom, place.top + needed.bottom - needed.top)};
    SizePaletteWindow(bar, &grown);
    MakeRoomFor(bar);
}

HWND AddBarButton(HWND bar, const PageRecord* page, const char* label, HICON icon, int32_t width) {
    Bar& state = State<Frames>().bars[bar.Number()];
    NoteBarButton(bar, label, icon, width);
    TCITEMA tab{};
    tab.mask = TCIF_TEXT;
    tab.pszText = const_cast<char*>(label);
    SendMessageA(bar, TCM_INSERTITEM, state.pages.size(), reinterpret_cast<LPARAM>(&tab));
    const HWND window =
        CreateDialogParamA(page->instance, MAKEINTRESOURCEA(WORD(page->dialogId)), GetParent(bar),
                           PageProcedure, reinterpret_cast<LPARAM>(page->procedure));
    ShowWindow(window, SW_HIDE);
    Embed(window, GetParent(bar));
    MakeRoomForPage(bar, window);
    PlacePage(bar, window);
    state.pages.push_back(window);
    if (state.pages.size() == 1) SelectBarButton(bar, 0);
    return window;
}
} // namespace

void SelectBarButton(HWND bar, int32_t page) {
    Bar& state = State<Frames>().bars[bar.Number()];
    if (page < 0 || size_t(page) >= state.pages.size()) return;
    if (state.current >= 0) ShowWindow(state.pages[size_t(state.current)], SW_HIDE);
    state.current = page;
    SendMessageA(bar, TCM_SETCURSEL, WPARAM(page), 0);
    const HWND shown = state.pages[size_t(page)];
    ShowWindow(shown, SW_SHOWNA);
    SendMessageA(shown, kPageActivated, 0, 0);
}

static HWND GetBarCurrentPage(HWND bar) {
    const Bar& state = State<Frames>().bars[bar.Number()];
    return state.current < 0 ? HWND() : state.pages[size_t(state.current)];
}

// Modules copy as much into a PanelRecord, and look for the whole name.
static std::string PanelName(const char* name) {
    return {name, strnlen(name, 10)};
}

static HWND KeepPanel(HWND parent, const char* name, HWND panel) {
    State<Frames>().frames[parent.Number()].panels[PanelName(name)] = panel;
    return panel;
}

static HWND CreateEmbeddedDialog(HWND parent, HINSTANCE module, int32_t dialogId, DialogProc procedure,
                                 const PanelRecord* record) {
    const int top = BottomOfChildren(parent);
    const HWND panel = CreateDialogParamA(module, MAKEINTRESOURCEA(WORD(dialogId)), parent, nullptr, 0);
    if (!panel) return {};
    Embed(panel, parent);
    AttachDialog(panel, procedure, nullptr, false);
    SendDialogMessage(panel, 0, kMsgDialogInit, nullptr);
    SetWindowPos(panel, HWND_TOP, 0, top, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    MakeRoomFor(panel);
    return KeepPanel(parent, record->name, panel);
}

static HWND FindPanelWindow(HWND parent, const char* name) {
    const Frame* frame = FindFrame(parent);
    const auto found = frame ? frame->panels.find(PanelName(name)) : decltype(frame->panels.end())();
    return frame && found != frame->panels.end() && IsWindow(found->second) ? found->second : HWND();
}

static void RemovePanel(HWND parent, const char* name) {
    DestroyWindow(FindPanelWindow(parent, name));
    if (Frame* frame = FindFrame(parent)) frame->panels.erase(PanelName(name));
}

// The one that SetPaletteProc gave the frame around a page.
static DialogProc ProcedureAround(HWND page) {
    const Frame* frame = FindFrame(GetAncestor(page, GA_ROOT));
    return frame ? frame->itemProcedure : nullptr;
}

OwnerCode OwnerOfFrame(HWND window) {
    const Frame* frame = FindFrame(window);
    return frame ? frame->owner : 0;
}

void BuildPaletteFrames(PaletteProcs& procs) {
    paletteFrames = {[](HWND window) { return OwnerOfFrame(window) != 0; }, ProcedureAround};
    procs.CreatePaletteWindow = CreatePaletteWindow;
    procs.CreateChildWindow = CreateChildWindow;
    procs.SetPaletteProc = [](HWND window, DialogProc procedure) {
        if (Frame* frame = FindFrame(window)) frame->itemProcedure = procedure;
    };
    procs.CreateButtonBar = CreateButtonBar;
    procs.AddBarButton = AddBarButton;
    procs.SelectBarButton = SelectBarButton;
    procs.SizePaletteWindow = SizePaletteWindow;
    procs.GetBarCurrentIndex = [](HWND bar) { return int32_t(State<Frames>().bars[bar.Number()].current); };
    procs.GetBarCurrentPage = GetBarCurrentPage;
    procs.CreateEmbeddedDialog = CreateEmbeddedDialog;
    procs.FindPanelWindow = FindPanelWindow;
    procs.RemovePanel = RemovePanel;
}

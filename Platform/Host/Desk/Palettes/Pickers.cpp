// Pop-ups with a grid of cells that a module draws.
#include "Core/API/Pickers.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/WindowStates.h"
#include "Platform/Host/Desk/Palettes/Palettes.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {
// One is open at a time.
struct Picker {
    HWND grid;
    PickerLayout layout{};
    int32_t columns = 1;
    int32_t highlighted = 0;
    bool isDone = false;
    std::optional<POINT> releasedOutside; // on the screen
};

bool GetControlPartRect(HWND control, int32_t cell, RECT* bounds) {
    const Picker& picker = State<Picker>();
    if (control != picker.grid || cell < 1 || cell > picker.layout.count) return false;
    const int32_t left = (cell - 1) % picker.columns * picker.layout.cellWidth;
    const int32_t top = (cell - 1) / picker.columns * picker.layout.cellHeight;
    *bounds = {left, top, left + picker.layout.cellWidth, top + picker.layout.cellHeight};
    return true;
}

int32_t CellAt(HWND grid, POINT point) {
    RECT bounds;
    for (int32_t cell = 1; GetControlPartRect(grid, cell, &bounds); ++cell)
        if (PtInRect(&bounds, point)) return cell;
    return 0;
}

void DrawCells(HWND grid) {
    PAINTSTRUCT paint;
    PickerCell cell{{}, BeginPaint(grid, &paint)};
    FillRect(cell.dc, &paint.rcPaint, HBRUSH(COLOR_WINDOW + 1));
    for (int32_t number = 1; GetControlPartRect(grid, number, &cell.bounds); ++number)
        SendMessageA(grid, kMsgPickerDrawCell, WPARAM(number), reinterpret_cast<LPARAM>(&cell));
    EndPaint(grid, &paint);
}

void Highlight(HWND grid, int32_t cell) {
    const int32_t former = std::exchange(State<Picker>().highlighted, cell);
    if (former == cell) return;
    if (former) SendMessageA(grid, kMsgPickerUnhighlightCell, WPARAM(former), 0);
    if (cell) SendMessageA(grid, kMsgPickerHighlightCell, WPARAM(cell), 0);
}

void End(HWND grid) {
    State<Picker>().isDone = true;
    PostMessageA(grid, WM_NULL, 0, 0); // the loop waits for one
}

void Release(HWND grid, POINT point) {
    ReleaseCapture();
    if (const int32_t cell = CellAt(grid, point)) SendMessageA(grid, kMsgPickerChooseCell, WPARAM(cell), 0);
    RECT popup;
    GetWindowRect(GetParent(grid), &popup);
    ClientToScreen(grid, &point);
    if (!PtInRect(&popup, point)) State<Picker>().releasedOutside = point;
    End(grid);
}

LRESULT CallDefaultControlProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (window != State<Picker>().grid) return DefWindowProcA(window, message, wParam, lParam);
    const POINT point{int16_t(lParam), int16_t(lParam >> 16)};
    if (message == WM_LBUTTONDOWN) SetCapture(window);
    if (message == WM_MOUSEMOVE) Highlight(window, CellAt(window, point));
    if (message == WM_LBUTTONUP) Release(window, point);
    // It is a system key while Alt is held.
    if ((message == WM_KEYDOWN || message == WM_SYSKEYDOWN) && wParam == VK_ESCAPE) End(window);
    if (message != WM_PAINT) return DefWindowProcA(window, message, wParam, lParam);
    DrawCells(window);
    return 0;
}

// The grid has as many rows as its cells need, and the pop-up grows with it.
HWND CreateEmbeddedWindow(HWND parent, WindowProc procedure, const PanelRecord* panel, int32_t width,
                          int32_t height) {
    const HWND grid = CreateWindowExA(0, "Static", "", WS_CHILD | WS_VISIBLE | SS_NOTIFY, panel->left,
                                      panel->top, width, height, parent, {}, {}, nullptr);
    if (!grid) return {};
    SetWindowLongPtrA(grid, GWLP_WNDPROC, reinterpret_cast<intptr_t>(procedure));
    SetWindowPos(grid, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    Picker& picker = State<Picker>() = {.grid = grid, .releasedOutside = {}};
    SendMessageA(grid, kMsgPickerGetLayout, 0, reinterpret_cast<LPARAM>(&picker.layout));
    picker.columns = std::max(width / std::max<int32_t>(picker.layout.cellWidth, 1), 1);
    const int32_t needed =
        (picker.layout.count + picker.columns - 1) / picker.columns * picker.layout.cellHeight + 1;
    if (needed <= height) return grid;
    RECT area;
    GetClientRect(parent, &area);
    SetWindowSize(parent, area.right, area.bottom + needed - height);
    MoveWindow(grid, panel->left, panel->top, width, needed, FALSE);
    return grid;
}

bool TrackPopupWindow(HWND popup, ShortPoint* point, const RECT* limits) {
    const Picker& picker = State<Picker>();
    if (!IsChild(popup, picker.grid)) return false;
    ReleaseCapture(); // whoever follows the mouse
    ShowWindow(popup, SW_SHOW);
    SetFocus(picker.grid);
    for (MSG message; !picker.isDone && GetMessageA(&message, {}, 0, 0);) DispatchMessageA(&message);
    if (!picker.releasedOutside) return false;
    *point = {int16_t(std::min(std::max(picker.releasedOutside->y, limits->top), limits->bottom)),
              int16_t(std::min(std::max(picker.releasedOutside->x, limits->left), limits->right))};
    NoteGivenPlace({point->h, point->v});
    return true;
}
} // namespace

void BuildPickers(HostProcs& procs) {
    procs.CreateEmbeddedWindow = CreateEmbeddedWindow;
    procs.TrackPopupWindow = TrackPopupWindow;
    procs.GetControlPartRect = GetControlPartRect;
    procs.CallDefaultControlProc = CallDefaultControlProc;
    // A page is a dialog, which does the usual thing when its procedure answers 0.
    procs.CallDefaultPageProc = [](HWND, UINT, WPARAM, LPARAM) { return LRESULT(0); };
}

#include "Platform/Host/Document/Views/Rulers.h"

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"

#include <cmath>

namespace {
constexpr const char* kRulerClass = "OrvaneScale";
constexpr int kThickness = 16;
constexpr int kLeastTickDistance = 4; // pixels

// A tick at each step of the grid, and a long one at each unit.
void DrawTicks(HDC context, const RECT& client, bool isHorizontal) {
    const GridRecord& grid = hostGlobals->currentDocument->grid;
    if (host->DocumentUnitsToPixels(grid.spacing) < kLeastTickDistance) return;
    const int stepsInUnit = std::max(1, int(std::lround(double(grid.unit) / grid.spacing)));
    const Fixed side = isHorizontal ? CurrentDocument()->width : CurrentDocument()->height;
    const RECT margins = ViewMargins(*CurrentDocument());
    for (int step = 0; step <= side / grid.spacing; step++) {
        const ShortPoint pixel = host->DocumentToViewPoint({step * grid.spacing, step * grid.spacing});
        const int length = step % stepsInUnit ? kThickness / 4 : kThickness * 3 / 4;
        const int x = margins.left + pixel.h, y = kThickness + pixel.v;
        const RECT tick = isHorizontal ? RECT{x, client.bottom - length, x + 1, client.bottom}
                                       : RECT{kThickness - length, y, kThickness, y + 1};
        if ((isHorizontal ? pixel.h : pixel.v) >= 0)
            FillRect(context, &tick, HBRUSH(GetStockObject(BLACK_BRUSH)));
    }
}

LRESULT RulerProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT) return DefWindowProcA(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(window, &paint);
    RECT client;
    GetClientRect(window, &client);
    const int item = GetDlgCtrlID(window);
    if (CurrentDocument() && CurrentDocument()->window == GetParent(window) && item != kScrollBarItem)
        DrawTicks(context, client, item == kHorizontalRulerItem);
    EndPaint(window, &paint);
    return 0;
}
} // namespace

RECT ViewMargins(const Document& document) {
    int16_t left = 0, top = 0;
    DocumentInsetsParams params{&left, &top};
    for (const int16_t module : LoadedModules())
        if (host->CallTool(module, nullptr, kMsgGetDocumentInsets, &params) == 1 && top) break;
    if (!document.record.rulersVisible) return {left, top, 0, 0};
    return {left + kThickness, top + kThickness, GetSystemMetrics(SM_CXVSCROLL),
            GetSystemMetrics(SM_CYHSCROLL)};
}

void MakeRulers(HWND documentWindow) {
    if (WNDCLASSA windowClass{}; !GetClassInfoA(nullptr, kRulerClass, &windowClass)) {
        windowClass.lpfnWndProc = RulerProcedure;
        windowClass.hbrBackground = HBRUSH(DWORD(COLOR_BTNFACE + 1));
        windowClass.lpszClassName = kRulerClass;
        RegisterClassA(&windowClass);
    }
    for (const int item : {kScrollBarItem, kVerticalRulerItem, kHorizontalRulerItem})
        CreateWindowExA(0, kRulerClass, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 0, 0,
                        documentWindow, HMENU(DWORD(item)), nullptr, nullptr);
}

void PlaceRulers(const Document& document, const RECT& margins) {
    RECT client;
    GetClientRect(document.window, &client);
    const int bottom = client.bottom - margins.bottom, corner = margins.top - kThickness;
    const auto place = [&](int item, int left, int top, int width, int height) {
        MoveWindow(GetDlgItem(document.window, item), left, top, width, height, true);
    };
    place(kHorizontalRulerItem, 0, 0, client.right, margins.top);
    place(kVerticalRulerItem, 0, corner, margins.left, bottom - corner);
    place(kScrollBarItem, client.right - margins.right, margins.top, margins.right, bottom - margins.top);
}

void RedrawRulers(const Document& document) {
    for (const int item : {kVerticalRulerItem, kHorizontalRulerItem})
        if (const HWND ruler = GetDlgItem(document.window, item)) InvalidateRect(ruler, nullptr, true);
}

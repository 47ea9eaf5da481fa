#include "Platform/Host/Document/Views/Rulers.h"

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Units.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"

#include <cmath>
#include <string>

namespace {
constexpr const char* kRulerClass = "OrvaneScale";

// One of the two rulers while it is drawn.
class Scale {
public:
    Scale(HWND ruler, HDC context, bool isHorizontal)
        : context(context), isHorizontal(isHorizontal),
          side(ToPoints(isHorizontal ? CurrentDocument()->width : CurrentDocument()->height)) {
        GetClientRect(ruler, &client);
        POINT origin{};
        MapWindowPoints(DrawingView(*CurrentDocument()), ruler, &origin, 1);
        start = isHorizontal ? origin.x : origin.y;
    }

    // A tick at each step of the grid.
    void DrawGrid() const {
        constexpr int kLeastDistance = 4;
        const double spacing = ToPoints(hostGlobals->currentDocument->grid.spacing);
        if (spacing <= 0 || PixelsOf(spacing) < kLeastDistance) return;
        for (int step = 0; step * spacing <= side; step++)
            DrawTick(PlaceOf(step * spacing), kRulerThickness / 4);
    }

    // A long tick and its figure at whole units, as many as there is room for.
    void DrawFigures() const {
        const double unit = UnitsToPoints(1);
        const ShortPoint zeroPoint = hostGlobals->currentDocument->rulerZeroPoint;
        const double zero = isHorizontal ? zeroPoint.h : zeroPoint.v;
        const int step = UnitsBetweenFigures(unit);
        const HFONT font = CreateFontA(-9, 0, isHorizontal ? 0 : 900, isHorizontal ? 0 : 900, FW_NORMAL, 0, 0,
                                       0, ANSI_CHARSET, 0, 0, 0, 0, "Arial");
        const HGDIOBJ former = SelectObject(context, font);
        SetBkMode(context, TRANSPARENT);
        for (int figure = int(std::ceil(-zero / unit / step)) * step; zero + figure * unit <= side;
             figure += step) {
            const int place = PlaceOf(zero + figure * unit);
            DrawTick(place, kRulerThickness);
            DrawFigure(place, std::to_string(figure));
        }
        SelectObject(context, former);
        DeleteObject(font);
    }

private:
    static int PixelsOf(double points) { return DocumentUnitsToPixels(ToFixed(points)); }

    static int UnitsBetweenFigures(double unit) {
        constexpr int kRoom = 30;
        for (int power = 1;; power *= 10)
            for (const int step : {power, 2 * power, 5 * power})
                if (PixelsOf(step * unit) >= kRoom || power >= 100000) return step;
    }

    int PlaceOf(double points) const {
        const ShortPoint pixel = DocumentToViewPoint({ToFixed(points), ToFixed(points)});
        return start + (isHorizontal ? pixel.h : pixel.v);
    }

    void DrawTick(int place, int length) const {
        const RECT tick = isHorizontal ? RECT{place, client.bottom - length, place + 1, client.bottom}
                                       : RECT{kRulerThickness - length, place, kRulerThickness, place + 1};
        if (place >= start) FillRect(context, &tick, HBRUSH(GetStockObject(BLACK_BRUSH)));
    }

    // Beside the tick; in the vertical ruler it is read from below.
    void DrawFigure(int place, const std::string& text) const {
        SIZE size;
        GetTextExtentPoint32A(context, text.data(), int(text.size()), &size);
        if (place < start) return;
        if (isHorizontal)
            TextOutA(context, place + 2, client.bottom - kRulerThickness, text.data(), int(text.size()));
        else
            TextOutA(context, 0, place + 2 + size.cx, text.data(), int(text.size()));
    }

    const HDC context;
    const bool isHorizontal;
    const double side;
    RECT client;
    int start; // of the view, in pixels of the ruler
};

LRESULT RulerProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT) return DefWindowProcA(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(window, &paint);
    const int item = GetDlgCtrlID(window);
    if (CurrentDocument() && CurrentDocument()->window == GetParent(window) && item != kScrollBarItem) {
        const Scale scale(window, context, item == kHorizontalRulerItem);
        scale.DrawGrid();
        scale.DrawFigures();
    }
    EndPaint(window, &paint);
    return 0;
}
} // namespace

RECT ViewMargins(const Document& document) {
    int16_t left = 0, top = 0;
    DocumentInsetsParams params{&left, &top};
    for (const int16_t module : LoadedModules())
        if (CallTool(module, nullptr, kMsgGetDocumentInsets, &params) == 1 && top) break;
    if (!document.record.rulersVisible) return {left, top, 0, 0};
    return {left + kRulerThickness, top + kRulerThickness, GetSystemMetrics(SM_CXVSCROLL),
            GetSystemMetrics(SM_CYHSCROLL)};
}

void MakeRulers(HWND documentWindow) {
    if (WNDCLASSA windowClass{}; !GetClassInfoA(nullptr, kRulerClass, &windowClass)) {
        windowClass.lpfnWndProc = RulerProcedure;
        windowClass.hbrBackground = HBRUSH(DWORD(COLOR_BTNFACE + 1));
        windowClass.lpszClassName = kRulerClass;
        RegisterClassA(&windowClass);
    }
    // A module may let them overlap the view and each other. Whichever was made first is seen there.
    constexpr DWORD kStyle = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS;
    for (const int item : {kScrollBarItem, kHorizontalRulerItem, kVerticalRulerItem})
        CreateWindowExA(0, kRulerClass, "", kStyle, 0, 0, 0, 0, documentWindow, HMENU(DWORD(item)), nullptr,
                        nullptr);
}

void PlaceRulers(const Document& document, const RECT& margins) {
    RECT client;
    GetClientRect(document.window, &client);
    const int bottom = client.bottom - margins.bottom, corner = margins.top - kRulerThickness;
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

#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Ground/State.h"

namespace {
struct DialogFonts {
    HFONT upright = Make(FALSE), italic = Make(TRUE);
    ~DialogFonts() {
        DeleteObject(upright);
        DeleteObject(italic);
    }
    static HFONT Make(BOOL isItalic) {
        return CreateFontA(-11, 0, 0, 0, FW_NORMAL, isItalic, FALSE, FALSE, DEFAULT_CHARSET, 0, 0, 0, 0,
                           "Arial");
    }
};

void InvertRectangle(HDC dc, const ShortRect* bounds) {
    const RECT area = ToRect(*bounds);
    InvertRect(dc, &area);
}

void FillDialogBackground(HWND window, HDC dc) {
    RECT area;
    GetClientRect(window, &area);
    FillRect(dc, &area, GetSysColorBrush(COLOR_BTNFACE));
}

SIZE SizeOf(HBITMAP bitmap) {
    BITMAP size{};
    GetObjectA(bitmap, sizeof size, &size);
    return {size.bmWidth, size.bmHeight};
}

void Draw(HDC dc, const RECT& place, HBITMAP bitmap, DWORD operation) {
    const SIZE size = SizeOf(bitmap);
    const HDC source = CreateCompatibleDC(dc);
    const HGDIOBJ old = SelectObject(source, bitmap);
    StretchBlt(dc, place.left, place.top, place.right - place.left, place.bottom - place.top, source, 0, 0,
               size.cx, size.cy, operation);
    SelectObject(source, old);
    DeleteDC(source);
}

void DrawBitmap(HDC dc, int32_t left, int32_t top, HBITMAP bitmap, DWORD operation) {
    const SIZE size = SizeOf(bitmap);
    Draw(dc, {left, top, left + size.cx, top + size.cy}, bitmap, operation);
}

HBITMAP LoadModuleBitmap(HINSTANCE module, int32_t bitmap) {
    return LoadBitmapA(module, MAKEINTRESOURCEA(WORD(bitmap)));
}
} // namespace

void DrawResourceBitmap(HDC dc, HINSTANCE module, int32_t bitmap, int32_t left, int32_t top,
                        DWORD operation) {
    const HBITMAP loaded = LoadModuleBitmap(module, bitmap);
    if (!loaded) return;
    DrawBitmap(dc, left, top, loaded, operation);
    DeleteObject(loaded);
}

static void DrawResourceBitmapInRect(HDC dc, const ShortRect* bounds, HINSTANCE module, int32_t bitmap,
                                     DWORD operation) {
    const HBITMAP loaded = LoadModuleBitmap(module, bitmap);
    if (!loaded) return;
    Draw(dc, ToRect(*bounds), loaded, operation);
    DeleteObject(loaded);
}

HFONT GetDialogFont() {
    return State<DialogFonts>().upright;
}

void BuildItemDrawing(DialogProcs& procs) {
    procs.InvertRectangle = InvertRectangle;
    procs.FillDialogBackground = FillDialogBackground;
    procs.DrawResourceBitmap = DrawResourceBitmap;
    procs.DrawResourceBitmapInRect = DrawResourceBitmapInRect;
    procs.LoadModuleBitmap = LoadModuleBitmap;
    procs.DrawBitmap = DrawBitmap;
    procs.GetDialogFont = GetDialogFont;
    procs.GetAltDialogFont = [] { return State<DialogFonts>().italic; };
}

#include "TOOLPROJ/typesheet/Bar/ToolBar.h"

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/typesheet/Ruler/Strip.h"

namespace {
constexpr int kSeparatorWidth = 8, kSwatchWidth = 5;
constexpr SIZE kButtonMargin{7, 6}; // round the picture, as the bar's template counts on

int StyleOf(char letter, int sized) {
    switch (letter) {
    case 'x':
        return sized | TBSTYLE_CHECK;
    case 'o':
        return sized | TBSTYLE_CHECKGROUP;
    case 'v':
    case 'c':
        return sized | TBSTYLE_DROPDOWN;
    case 'm':
        return TBSTYLE_BUTTON;
    case '|':
        return TBSTYLE_SEP;
    }
    return sized;
}

void PaintFill(HDC context, const RECT& area, uint32_t kind, const std::vector<uint8_t>& data) {
    if (host->BeginOffscreenDrawing() == kNoError) {
        const ViewDrawProcs& view = *hostGlobals->currentView->drawProcs;
        FixedRect rect;
        host->MakeFixedRect(&area, &rect);
        host->PushDrawingPort(context, 0, 1);
        view.SetViewFill(kind, data.data(), int32_t(data.size()), nullptr);
        view.DrawViewRect(kDrawFill, &rect);
        host->PopDrawingPort(0);
    }
    host->EndOffscreenDrawing(0);
}

void PaintQuestionMark(HDC context, const RECT& area) {
    const int saved = SaveDC(context);
    SetBkColor(context, RGB(255, 255, 255));
    SetTextColor(context, GetSysColor(COLOR_BTNTEXT));
    SelectObject(context, GetStockObject(DEFAULT_GUI_FONT));
    ExtTextOutA(context, area.left - 1, area.top, ETO_CLIPPED | ETO_OPAQUE, &area, "?", 1, nullptr);
    RestoreDC(context, saved);
}
} // namespace

void RulerToolBar::AttachToolBar(HWND dialog) {
    window = GetDlgItem(dialog, itemId);
    SetWindowLongA(window, GWL_EXSTYLE, GetWindowLongA(window, GWL_EXSTYLE) & ~WS_EX_NOPARENTNOTIFY);
    Send(TB_BUTTONSTRUCTSIZE, sizeof(TBBUTTON));
    Send(TB_SETBITMAPSIZE, 0, MAKELPARAM(imageWidth, imageHeight));
    Send(TB_SETBUTTONSIZE, 0, MAKELPARAM(imageWidth + kButtonMargin.cx, imageHeight + kButtonMargin.cy));
    Send(TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS);
    const HBITMAP bitmap = LoadBitmapA(moduleInstance, MAKEINTRESOURCEA(bitmapId));
    if (!bitmap) return;
    BITMAP size;
    GetObjectA(bitmap, sizeof size, &size);
    DeleteObject(bitmap);
    const TBADDBITMAP images{moduleInstance, bitmapId};
    Send(TB_ADDBITMAP, size.bmWidth / imageWidth, reinterpret_cast<LPARAM>(&images));
}

void RulerToolBar::LayOutButtons(HWND dialog, std::string_view layout) {
    AttachToolBar(dialog);
    const int sized = GetWindowLongA(window, GWL_STYLE) & TBSTYLE_LIST ? TBSTYLE_AUTOSIZE : 0;
    int count = 0;
    for (const char letter : layout) {
        TBBUTTON button{kSeparatorWidth, 0, TBSTATE_ENABLED, BYTE(StyleOf(letter, sized)), 0, nullptr};
        if (button.fsStyle != TBSTYLE_SEP) {
            button.iBitmap = count;
            button.idCommand = firstCommand + count++;
        }
        Send(TB_ADDBUTTONS, 1, reinterpret_cast<LPARAM>(&button));
    }
    Send(TB_SETROWS, 1);
    Send(TB_AUTOSIZE, 0);
}

RECT RulerToolBar::GetButtonRect(int32_t command) const {
    RECT place{};
    Send(TB_GETRECT, command, reinterpret_cast<LPARAM>(&place));
    return place;
}

POINT RulerToolBar::PointBelow(int32_t command) const {
    const RECT place = GetButtonRect(command);
    POINT corner{place.left, place.bottom};
    ClientToScreen(window, &corner);
    return corner;
}

TBBUTTONINFOA RulerToolBar::Exchange(UINT message, int32_t command, DWORD mask, TBBUTTONINFOA info) const {
    info.cbSize = sizeof info;
    info.dwMask = mask;
    Send(message, command, reinterpret_cast<LPARAM>(&info));
    return info;
}

// Setting what a button has already would make it flicker.
void RulerToolBar::SetButtonImage(int32_t command, int image) const {
    TBBUTTONINFOA info = Exchange(TB_GETBUTTONINFO, command, TBIF_IMAGE, {});
    if (info.iImage == image) return;
    info.iImage = image;
    Exchange(TB_SETBUTTONINFO, command, TBIF_IMAGE, info);
}

void RulerToolBar::SetButtonText(int32_t command, std::string text) const {
    char present[255] = {};
    TBBUTTONINFOA info{};
    info.pszText = present;
    info.cchText = sizeof present;
    Exchange(TB_GETBUTTONINFO, command, TBIF_TEXT, info);
    info.pszText = text.data();
    if (text != present) Exchange(TB_SETBUTTONINFO, command, TBIF_TEXT, info);
}

void RulerToolBar::SetButtonWidth(int32_t command, int pixels) const {
    TBBUTTONINFOA info{};
    info.cx = WORD(pixels);
    Exchange(TB_SETBUTTONINFO, command, TBIF_SIZE, info);
}

void RulerToolBar::RedrawButton(int32_t command) const {
    const RECT place = GetButtonRect(command);
    InvalidateRect(window, &place, TRUE);
}

void RulerToolBar::SetSwatch(int32_t command, AttributeRef fill) {
    if (CommandToIndex(command) < 0) return;
    ToolBarButtonEntry& entry = swatches[command] = {host->GetFillKind(fill), {}, fill};
    if (entry.fillKind == kFillNone && fill != kMixedFill) entry.fillRef = {};
    if (entry.fillKind == kFillNone) return;
    const auto* const data = static_cast<const uint8_t*>(host->GetFillRecord(fill));
    entry.fillData.assign(data, data + host->GetFillRecordSize(fill));
}

void RulerToolBar::DrawSwatch(HDC context, int32_t command, bool isPressed) {
    const ToolBarButtonEntry& entry = swatches[command];
    const RECT button = GetButtonRect(command);
    RECT area{0, 0, kSwatchWidth, imageHeight};
    OffsetRect(&area, button.left + imageWidth + isPressed,
               button.top + (button.bottom - button.top - imageHeight) / 2 + isPressed);
    if (entry.fillKind != kFillNone) return PaintFill(context, area, entry.fillKind, entry.fillData);
    if (entry.fillRef == kMixedFill) return PaintQuestionMark(context, area);
    FillRect(context, &area, HBRUSH(GetStockObject(WHITE_BRUSH)));
    DrawLines(context, COLOR_BTNSHADOW, {{area.left, area.top}, {area.right - 1, area.bottom}});
}

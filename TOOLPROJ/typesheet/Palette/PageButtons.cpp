#include "TOOLPROJ/typesheet/Palette/PageButtons.h"

#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Ruler/Strip.h"

#include <cstring>
#include <utility>

namespace {
constexpr int kCorner = 3, kFrameRows = 3, kIconWidth = 32; // pixels
constexpr int kShadow = COLOR_BTNSHADOW, kWhite = COLOR_BTNHIGHLIGHT, kBlack = COLOR_WINDOWFRAME;

HFONT labelFont, currentLabelFont;

HFONT CreatePaletteFont(bool isHeavy) {
    LOGFONTA font{};
    if (hostGlobals->measureSystem == 1) {
        GetObjectA(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font); // that of the icons' titles too
        font.lfHeight = -12;
        font.lfQuality = ANTIALIASED_QUALITY;
        if (isHeavy) font.lfWeight = FW_BOLD;
    } else {
        constexpr LONG kSemibold = 600;
        std::strcpy(font.lfFaceName, "Arial");
        font.lfHeight = -10;
        font.lfCharSet = ANSI_CHARSET;
        if (isHeavy) font.lfWeight = kSemibold;
    }
    return CreateFontIndirectA(&font);
}

void DrawFace(HDC context, const BarButton& button, RECT place, bool isCurrent) {
    const int saved = SaveDC(context);
    SelectObject(context, hostGlobals->paletteBrush);
    SelectObject(context, hostGlobals->palettePen);
    Rectangle(context, place.left, place.top, place.right + 1, place.bottom + 1);
    SelectObject(context, isCurrent && hostGlobals->measureSystem == 0 ? currentLabelFont : labelFont);
    SetBkColor(context, GetSysColor(COLOR_BTNFACE));
    SetTextColor(context, GetSysColor(button.isEnabled ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    DrawTextA(context, button.label, -1, &place, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    if (button.icon)
        DrawIcon(context, place.right - kIconWidth, (place.top + place.bottom - kIconWidth) / 2, button.icon);
    RestoreDC(context, saved);
}

void DrawOutline(HDC context, const RECT& place) {
    const auto [left, top, right, bottom] = place;
    DrawLines(context, kShadow,
              {{left, bottom},
               {left, top + kCorner},
               {left + kCorner, top},
               {right - 2 - kCorner, top},
               {right - 2, top + kCorner},
               {right - 2, bottom}});
    DrawLines(context, kWhite,
              {{left + 1, bottom},
               {left + 1, top + kCorner},
               {left + kCorner, top + 1},
               {right - 1 - kCorner, top + 1}});
    DrawLines(context, kBlack, {{right - 1, top + kCorner}, {right - 1, bottom}});
}

// The frame of the page is open to its button.
void JoinToPage(HDC context, const BarButton& button, const RECT& place, LONG barBottom) {
    const LONG left = button.pageLeft, right = button.pageRight, top = place.bottom - kFrameRows + 1,
               bottom = barBottom - 1;
    FillWithSystemColor(context, {left, top, place.left, place.bottom + 1}, COLOR_BTNFACE);
    FillWithSystemColor(context, {place.right, top, right, place.bottom + 1}, COLOR_BTNFACE);
    DrawLines(context, kShadow,
              {{place.left, top},
               {left, top},
               {left, bottom - 1},
               {right - 2, bottom - 1},
               {right - 2, top},
               {place.right - 2, top}});
    DrawLines(context, kWhite, {{place.left + 1, top + 1}, {left + 1, top + 1}, {left + 1, bottom - 1}});
    if (place.right < right) DrawLines(context, kWhite, {{place.right - 1, top + 1}, {right - 2, top + 1}});
    DrawLines(context, kBlack, {{left, bottom}, {right - 1, bottom}, {right - 1, top}});
}

// Of a card that lies further back, the top edge shows, and the right one behind its last button.
void DrawCardBehind(HDC context, const BarButton& button, const RECT& place, LONG barBottom) {
    const LONG top = place.bottom - kFrameRows + 1, end = place.right - 2, bottom = barBottom - kFrameRows;
    DrawLines(context, kShadow, {{place.left, top}, {end, top}});
    DrawLines(context, kWhite, {{place.left, top + 1}, {end, top + 1}});
    if (!button.endsRow) return;
    DrawLines(context, kShadow, {{end, top}, {end, bottom}});
    DrawLines(context, kBlack, {{end + 1, top}, {end + 1, bottom}});
}
} // namespace

void CreatePaletteFonts() {
    labelFont = CreatePaletteFont(false);
    currentLabelFont = CreatePaletteFont(true);
}

void DeletePaletteFonts() {
    for (HFONT* const font : {&labelFont, &currentLabelFont})
        if (*font) DeleteObject(std::exchange(*font, {}));
}

void DrawPaletteTab(HDC context, HWND bar, int32_t index, bool isCurrent) {
    BarButton button{};
    if (!SendMessageA(bar, kBarGetButton, WPARAM(index), reinterpret_cast<LPARAM>(&button))) return;
    RECT all;
    GetClientRect(bar, &all);
    const RECT place = GetPaletteTabRect(button);
    DrawFace(context, button, place, isCurrent);
    DrawOutline(context, place);
    if (isCurrent) JoinToPage(context, button, place, all.bottom);
    if (button.row != button.frontRow) DrawCardBehind(context, button, place, all.bottom);
}

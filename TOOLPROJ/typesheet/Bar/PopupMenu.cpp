#include "TOOLPROJ/typesheet/Bar/PopupMenu.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>

namespace {
constexpr COLORREF kTransparent = 0xff00ff;
constexpr int kImageLeft = 6, kImageTop = 2, kTextGap = 10;
} // namespace

BitmapPopupMenu::BitmapPopupMenu(int32_t firstCommand, std::string_view layout, WORD bitmapId, SIZE imageSize)
    : firstCommand(firstCommand), imageSize(imageSize),
      imageList(ImageList_LoadImageA(moduleInstance, MAKEINTRESOURCEA(bitmapId), imageSize.cx, 0,
                                     kTransparent, IMAGE_BITMAP, LR_SHARED | LR_LOADMAP3DCOLORS)),
      menu(CreatePopupMenu()) {
    const HDC measuring = CreateCompatibleDC({});
    SelectObject(measuring, GetStockObject(DEFAULT_GUI_FONT));
    itemTexts.reserve(layout.size()); // the items point to them
    for (const char letter : layout) {
        if (letter == 'm') AddItem(measuring);
        if (letter == '|') AppendMenuA(menu, MF_SEPARATOR, 0, nullptr);
    }
    DeleteDC(measuring);
}

BitmapPopupMenu::~BitmapPopupMenu() {
    if (menu) DestroyMenu(menu);
    if (imageList) ImageList_Destroy(imageList);
}

void BitmapPopupMenu::AddItem(HDC measuring) {
    const auto command = UINT(firstCommand) + UINT(itemTexts.size());
    CFixedString& text = itemTexts.emplace_back();
    text.LoadString(int32_t(command));
    AppendMenuA(menu, MF_STRING, command, text);
    MENUITEMINFOA info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_TYPE | MIIM_DATA;
    info.fType = MFT_OWNERDRAW;
    info.dwTypeData = text.Text();
    info.dwItemData = reinterpret_cast<uintptr_t>(text.Text());
    SetMenuItemInfoA(menu, command, FALSE, &info);
    SIZE extent{};
    GetTextExtentPoint32A(measuring, text, text.ByteLength(), &extent);
    textSize = {std::max(textSize.cx, extent.cx), std::max(textSize.cy, extent.cy)};
}

bool BitmapPopupMenu::Show(HWND owner, POINT onScreen) const {
    return menu && TrackPopupMenuEx(menu, TPM_LEFTALIGN, onScreen.x, onScreen.y, owner, nullptr);
}

void BitmapPopupMenu::MeasureItem(MEASUREITEMSTRUCT& item) const {
    item.itemWidth = UINT(imageSize.cx + textSize.cx + kTextGap);
    item.itemHeight = UINT(std::max<LONG>(textSize.cy, imageSize.cy + 2 * kImageTop));
}

void BitmapPopupMenu::DrawItem(const DRAWITEMSTRUCT& item) const {
    const bool isSelected = item.itemState & ODS_SELECTED;
    const int saved = SaveDC(item.hDC);
    RECT area = item.rcItem;
    SetBkMode(item.hDC, OPAQUE);
    SelectObject(item.hDC, GetStockObject(DEFAULT_GUI_FONT));
    SetBkColor(item.hDC, GetSysColor(isSelected ? COLOR_HIGHLIGHT : COLOR_MENU));
    ExtTextOutA(item.hDC, 0, 0, ETO_OPAQUE, &area, "", 0, nullptr);
    ImageList_Draw(imageList, int(item.itemID) - firstCommand, item.hDC, area.left + kImageLeft,
                   area.top + kImageTop, ILD_NORMAL);
    SetTextColor(item.hDC, GetSysColor(isSelected ? COLOR_HIGHLIGHTTEXT : COLOR_MENUTEXT));
    area.left += imageSize.cx + kTextGap;
    DrawTextA(item.hDC, reinterpret_cast<const char*>(item.itemData), -1, &area, DT_SINGLELINE | DT_VCENTER);
    RestoreDC(item.hDC, saved);
}

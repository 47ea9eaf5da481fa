// A pop-up menu whose items are a picture of a bitmap strip and a text of the string table.
#pragma once

#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/strings/FixedString.h"

#include <string_view>
#include <vector>

class BitmapPopupMenu {
public:
    // In the layout an m is an item and a | a separator. Commands, pictures and texts are counted on; the
    // text has the number of the command.
    BitmapPopupMenu(int32_t firstCommand, std::string_view layout, WORD bitmapId, SIZE imageSize);
    BitmapPopupMenu(const BitmapPopupMenu&) = delete;
    ~BitmapPopupMenu();

    // Until it closes. The owner gets the chosen command, and meanwhile passes on the two requests below.
    bool Show(HWND owner, POINT onScreen) const;
    void MeasureItem(MEASUREITEMSTRUCT& item) const;
    void DrawItem(const DRAWITEMSTRUCT& item) const;

private:
    void AddItem(HDC measuring);

    const int32_t firstCommand;
    const SIZE imageSize;
    SIZE textSize{};
    std::vector<CFixedString> itemTexts;
    const HIMAGELIST imageList;
    const HMENU menu;
};

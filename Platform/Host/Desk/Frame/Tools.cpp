#include "Platform/Host/Desk/Frame/Parts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/CommonControls.h"

namespace {
constexpr int kColumns = 2, kSide = 28, kMargin = 3, kGap = 5; // between sections
constexpr COLORREF kBehindPictures = RGB(192, 192, 192);

// Those of the host have no module that brings a picture, and one that nobody serves has none at all.
constexpr struct {
    OwnerCode code;
    WORD picture;
} kOwnPictures[] = {{kArrow, 1}, {kTextTool, 2}, {kPolygonTool, 3}};

HBITMAP PictureOf(ListenerRef tool) {
    const ToolHeader& header = *GetToolRecord(tool);
    for (const auto& [code, picture] : kOwnPictures)
        if (header.code == code) return LoadBitmapA(hostGlobals->hostInstance, MAKEINTRESOURCEA(picture));
    return header.toolIndex
               ? LoadBitmapA(ModuleInstance(header.toolIndex), MAKEINTRESOURCEA(WORD(header.resourceId)))
               : HBITMAP();
}

struct Button {
    ListenerRef tool;
    HBITMAP picture;
    POINT corner;
};

std::vector<Button> Buttons() {
    std::vector<Button> buttons;
    int column = 0, y = kMargin;
    OwnerCode section = 0;
    for (const ShownTool& shown : ShownTools()) {
        const HBITMAP picture = PictureOf(shown.tool);
        if (!picture) continue;
        if (shown.section != section && !buttons.empty()) {
            y += kGap + (column ? kSide : 0);
            column = 0;
        }
        section = shown.section;
        buttons.push_back({shown.tool, picture, {kMargin + column * kSide, y}});
        column = (column + 1) % kColumns;
        if (!column) y += kSide;
    }
    return buttons;
}

void DrawButton(HDC context, const Button& button, bool isChosen) {
    RECT area{button.corner.x, button.corner.y, button.corner.x + kSide, button.corner.y + kSide};
    if (isChosen) {
        FillRect(context, &area, GetSysColorBrush(COLOR_BTNHIGHLIGHT));
        DrawEdge(context, &area, BDR_SUNKENOUTER, BF_RECT);
    }
    BITMAP size{};
    GetObjectA(button.picture, sizeof size, &size);
    const HIMAGELIST list = ImageList_Create(size.bmWidth, size.bmHeight, ILC_COLOR | ILC_MASK, 1, 0);
    ImageList_AddMasked(list, button.picture, kBehindPictures);
    ImageList_Draw(list, 0, context, area.left + (kSide - size.bmWidth) / 2,
                   area.top + (kSide - size.bmHeight) / 2, ILD_TRANSPARENT);
    ImageList_Destroy(list);
}
} // namespace

int ToolboxHeight() {
    int bottom = 0;
    for (const Button& button : Buttons()) {
        bottom = button.corner.y + kSide + kMargin;
        DeleteObject(button.picture);
    }
    return bottom;
}

void DrawToolbox(HDC context, const RECT& area) {
    RECT inside = area;
    FillRect(context, &inside, GetSysColorBrush(COLOR_BTNFACE));
    DrawEdge(context, &inside, BDR_RAISEDINNER, BF_RECT);
    for (Button& button : Buttons()) {
        button.corner.x += area.left;
        button.corner.y += area.top;
        DrawButton(context, button, button.tool == GetCurrentTool());
        DeleteObject(button.picture);
    }
}

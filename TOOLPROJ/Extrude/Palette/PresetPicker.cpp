#include "TOOLPROJ/Extrude/Palette/PresetPicker.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Extrude/Module.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace extrude {
namespace {
constexpr int32_t kGridItem = 100, kBelowButton = 10, kMargin = 1, kGridEdges = 4;

struct PresetPicker {
    const PickerLook& look;
    HIMAGELIST images;
    int side; // of an image
};

void AddGrid(HWND dialog, const PresetPicker& picker) {
    const int cell = picker.side + 2 * kMargin;
    const ShortRect whole{0, 0, int16_t(picker.look.height + kGridEdges),
                          int16_t(picker.look.width + kGridEdges)};
    host->SetWindowSize(dialog, whole.right, whole.bottom);
    host->SetDialogItemRect(dialog, kGridItem, &whole);
    host->AddGridItem(dialog, kGridItem, nullptr, cell, cell, picker.look.cellCount);
    ShowScrollBar(host->GetDialogItemWindow(dialog, kGridItem), SB_VERT, FALSE);
}

uint8_t PresetPickerProc(HWND dialog, int32_t, uint32_t message, void* data) {
    const auto& picker = As<PresetPicker>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) AddGrid(dialog, picker);
    if (message == kMsgDialogDrawCell) {
        const auto& [dc, bounds, cell] = As<DialogDrawing>(data);
        const RECT area{bounds.left, bounds.top, bounds.right, bounds.bottom};
        FillRect(dc, &area, GetSysColorBrush(COLOR_BTNFACE));
        ImageList_Draw(picker.images, cell - 1, dc, bounds.left + kMargin, bounds.top + kMargin, ILD_NORMAL);
    }
    return message == kMsgDialogInit || message == kMsgDialogDrawCell;
}
} // namespace

int RunPresetPicker(const PickerLook& look, POINT buttonCorner) {
    const HBITMAP bitmap = CreateMappedBitmap(moduleInstance, look.bitmap, 0, nullptr, 0);
    BITMAP measures{};
    if (!GetObjectA(bitmap, sizeof measures, &measures)) return -1;
    const int side = measures.bmHeight;
    PresetPicker picker{look, ImageList_Create(side, side, ILC_COLOR32, measures.bmWidth / side, 0), side};
    const OnExit end([&] { ImageList_Destroy(picker.images); });
    ImageList_Add(picker.images, bitmap, {});
    DeleteObject(bitmap);
    return host->RunPopupPicker(moduleInstance, look.dialog, look.width, look.height, PresetPickerProc,
                                buttonCorner.x, buttonCorner.y + kBelowButton, &picker) -
           1;
}
} // namespace extrude

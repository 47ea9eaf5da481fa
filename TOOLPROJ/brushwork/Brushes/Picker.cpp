// The brushes in a pop-up, which becomes the palette when it is dragged off.
#include "Core/API/Pickers.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/brushwork/Brushes/BrushList.h"
#include "TOOLPROJ/brushwork/Brushes/Palette.h"
#include "TOOLPROJ/brushwork/Frame/Pixels.h"

namespace {
// Neighbours share their frame.
void DrawCell(const PickerCell& cell, int32_t number) {
    const RECT& place = cell.bounds;
    const ShortRect frame = Narrow(RECT{place.left, place.top, place.right + 1, place.bottom + 1});
    host->FrameRectangle(cell.dc, &frame, nullptr, kColorGrid);
    const RECT inside{place.left + 1, place.top + 1, place.right, place.bottom};
    if (const AcquiredBrushes brushes; brushes)
        brushes->DrawBrushShape(cell.dc, GetBrush(number), &inside, kFull);
}

void FrameCell(HWND page, int32_t number, int32_t color) {
    RECT place;
    if (!host->GetControlPartRect(page, number, &place)) return;
    const ShortRect frame = Narrow(place);
    const HDC dc = GetDC(page);
    host->FrameRectangle(dc, &frame, nullptr, color);
    ReleaseDC(page, dc);
}

LRESULT BrushPickerProc(HWND page, UINT message, WPARAM wParam, LPARAM lParam) {
    constexpr uint16_t kLayoutFlags = 0x8805;
    constexpr int16_t kCellSide = 31;
    switch (message) {
    case kMsgPickerGetLayout:
        *reinterpret_cast<PickerLayout*>(lParam) = {kLayoutFlags, int16_t(ModuleData().brushCount), kCellSide,
                                                    kCellSide};
        break;
    case kMsgPickerDrawCell:
        DrawCell(*reinterpret_cast<PickerCell*>(lParam), int32_t(wParam));
        return 0;
    case kMsgPickerChooseCell:
        host->NotifyBrushChanged();
        SelectBrush(int32_t(wParam));
        return 0;
    case kMsgPickerHighlightCell:
    case kMsgPickerUnhighlightCell:
        FrameCell(page, int32_t(wParam), message == kMsgPickerHighlightCell ? kColorFrame : kColorGround);
        return 1;
    }
    return host->CallDefaultControlProc(page, message, wParam, lParam);
}

LRESULT BrushPickerPopupProc(HWND popup, UINT message, WPARAM, LPARAM lParam) {
    constexpr int16_t kPopUp = 1, kWidth = 180, kHeight = 107, kMostHeight = 321;
    constexpr int32_t kPageWidth = 169, kPageHeight = 95;
    if (message == kPaletteDescribe) {
        PaletteDescription& description = *reinterpret_cast<PaletteDescription*>(lParam);
        description = {kPopUp, kWidth, kHeight, kWidth, kHeight, kWidth, kMostHeight, description.title, 0};
    }
    if (message == kPaletteCreate) {
        const PanelRecord page{"PALETTEWIN", 4, 4, 0};
        host->CreateEmbeddedWindow(GetParent(popup), BrushPickerProc, &page, kPageWidth, kPageHeight);
    }
    return message == kPaletteDescribe || message == kPaletteCreate;
}
} // namespace

void ShowBrushPicker(HWND control) {
    RECT over, limits;
    GetWindowRect(control, &over);
    GetWindowRect(hostGlobals->mainWindow, &limits);
    const HWND popup = host->CreateChildWindow(&over, BrushPickerPopupProc, control);
    if (!popup) return;
    UpdateWindow(popup);
    InflateRect(&limits, 2, 2);
    ShortPoint place{};
    const bool isDraggedOff = host->TrackPopupWindow(popup, &place, &limits);
    DestroyWindow(popup);
    if (!isDraggedOff) return;
    if (ModuleData().palette) DestroyWindow(ModuleData().palette);
    if (OpenBrushesPalette(place.h, place.v) == kNoError) host->ShowPaletteWindow(ModuleData().palette);
}

// What the module draws itself: the rows of the criteria list, and the type pop-up. Measures are pixels.
#include "Core/API/Drawing.h"
#include "Core/API/Pickers.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Find/Objects/Matching.h"
#include "TOOLPROJ/Find/Palette/Palette.h"
#include "TOOLPROJ/Find/TextIds.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr int32_t kBeforeFirstPicture = 199, kArrowPicture = 210;
constexpr int16_t kCellSize = 24, kInkSize = 17, kSlots = 7;
constexpr int16_t kPopupWidth = 5 * kCellSize, kPopupHeight = 2 * kCellSize;

void DrawCellPicture(HDC dc, int32_t left, int32_t top, int32_t picture) {
    host->DrawResourceBitmap(dc, moduleInstance, picture, left, top, SRCCOPY);
}

int32_t PictureOf(const ObjectCriteria& set) {
    return kBeforeFirstPicture + std::max(TypeCellOfKind(set.kind), 1);
}

FixedRect ToFixed(const RECT& area) {
    return {area.top * kFixedOne, area.left * kFixedOne, area.bottom * kFixedOne, area.right * kFixedOne};
}

RECT CentredIn(const RECT& area, LONG size) {
    const LONG left = (area.left + area.right - size) / 2, top = (area.top + area.bottom - size) / 2;
    return {left, top, left + size, top + size};
}

// The marks of a row stand side by side in its upper half.
class Marks {
public:
    Marks(HDC dc, const RECT& row) : dc(dc), row(row) {}

    void Narrow(LONG left, LONG right) {
        row.left += left;
        row.right -= right;
    }
    void Picture(int32_t picture) {
        const RECT square = CentredIn(NextSlot(), kCellSize);
        DrawCellPicture(dc, square.left + 1, square.top + 5, picture);
    }
    void Ink(TextId name, LONG indent, AttributeRef ink, LONG shift) {
        RECT slot = NextSlot();
        slot.top += 2;
        Write(slot.left + indent, slot.top + 10, LoadResString(name));
        if (!ink) return;
        RECT square = CentredIn(slot, kInkSize);
        OffsetRect(&square, shift, 7);
        const FixedRect filled = ToFixed(square);
        host->PushDrawingPort(dc, false, true);
        hostGlobals->currentView->drawProcs->SetDrawFill(ink);
        hostGlobals->currentView->drawProcs->DrawViewRect(kDrawFill, &filled);
        host->PopDrawingPort(0);
    }
    void Text(const char* text) {
        const RECT slot = NextSlot();
        Write(slot.left, slot.top + 20, text);
    }

private:
    RECT NextSlot() {
        const LONG width = (row.right - row.left) / kSlots, left = row.left + 3 + width * slotsTaken++;
        return {left, row.top, left + width, row.top + (row.bottom - row.top) / 2};
    }
    void Write(LONG left, LONG baseline, const char* text) const {
        const int saved = SaveDC(dc);
        SelectObject(dc, host->GetDialogFont());
        SetBkMode(dc, TRANSPARENT);
        SetTextAlign(dc, TA_BASELINE);
        TextOutA(dc, left, baseline, text, int(std::strlen(text)));
        RestoreDC(dc, saved);
    }

    HDC dc;
    RECT row;
    LONG slotsTaken = 0;
};

void DrawCriteriaMarks(HDC dc, const RECT& row, const ObjectCriteria& set) {
    Marks marks(dc, row);
    if (set.criteria & kByType) marks.Picture(PictureOf(set));
    if (set.criteria & kByStroke && set.stroke) {
        const FixedRect sample = ToFixed({row.left + 9, row.top + 30, row.right - 9, row.bottom});
        host->DrawLineStyleSample(dc, &sample, set.stroke);
    }
    marks.Narrow(10, 10);
    if (set.criteria & kByFill) marks.Ink(kTextFillMark, 2, set.fillInk, 0);
    if (set.criteria & kByPen) marks.Ink(kTextPenMark, 3, set.penInk, 4);
    marks.Narrow(34, 26);
    if (set.criteria & kByLiveLayers) marks.Text(" T ");
    if (set.criteria & kByLiveEffects) marks.Text(" F ");
    if (set.criteria & kByLens) marks.Text(" L ");
    marks.Narrow(4, -4);
    if (set.criteria & kByName) marks.Text(LoadResString(kTextNameMark));
}

void DrawTypeControl(HWND control, HDC dc, ShortPoint corner) {
    host->FillDialogBackground(control, dc);
    DrawCellPicture(dc, corner.h - 1, corner.v - 1, PictureOf(GetCurrentCriteria()));
    DrawCellPicture(dc, corner.h + 17, corner.v + 1, kArrowPicture);
    RECT area;
    GetClientRect(control, &area);
    FrameRect(dc, &area, HBRUSH(GetStockObject(BLACK_BRUSH)));
}

void FrameCell(HWND grid, int32_t cell, int brush) {
    RECT place;
    if (!host->GetControlPartRect(grid, cell, &place)) return;
    InflateRect(&place, 1, 1);
    const HDC dc = GetDC(grid);
    FrameRect(dc, &place, HBRUSH(GetStockObject(brush)));
    ReleaseDC(grid, dc);
}

void ChooseType(int32_t cell) {
    GetCurrentCriteria().kind = uint8_t(KindOfTypeCell(cell));
    GetCurrentCriteria().Set(kByType, true);
    RefreshObjectsPage();
}

LRESULT TypePopupWindowProc(HWND window, UINT message, WPARAM, LPARAM lParam) {
    if (message == kPaletteDescribe) {
        constexpr int16_t kPopupKind = 1;
        constexpr OwnerCode kPopupOwner = 937;
        auto& description = *reinterpret_cast<PaletteDescription*>(lParam);
        description = {kPopupKind,  kPopupWidth,  kPopupHeight,      kPopupWidth, kPopupHeight,
                       kPopupWidth, kPopupHeight, description.title, kPopupOwner};
        return 1;
    }
    const PanelRecord panel{"PALETTEWIN", 0, 0, 0};
    if (message == kPaletteCreate)
        host->CreateEmbeddedWindow(host->GetDialogWindow(window), TypePopupProc, &panel, kPopupWidth,
                                   kPopupHeight);
    return 0;
}

void OpenTypePopup(HWND control) {
    RECT place;
    GetWindowRect(control, &place);
    const HWND popup = host->CreateChildWindow(&place, TypePopupWindowProc, control);
    if (!popup) return;
    UpdateWindow(popup);
    ShortPoint draggedTo;
    host->TrackPopupWindow(popup, &draggedTo, &place);
    DestroyWindow(popup);
}
} // namespace

void DrawCriteriaCell(const DialogDrawing& row) {
    host->FillRectangle(row.dc, &row.bounds, nullptr, kColorGround);
    const ObjectCriteriaList& list = GetCriteriaList();
    if (row.cell > list.count || !hostGlobals->currentView) return;
    const auto [top, left, bottom, right] = row.bounds;
    DrawCriteriaMarks(row.dc, {left, top, right, bottom}, ObjectCriteria(list.entries[row.cell]));
    // The host's grids leave it to their owner to show the selection.
    if (row.cell == list.current) host->FrameRectangle(row.dc, &row.bounds, nullptr, kColorSelected);
}

LRESULT TypePopupProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    constexpr uint16_t kLayoutFlags = 0x8014;
    const auto cell = int32_t(wParam);
    switch (message) {
    case kMsgPickerGetLayout:
        *reinterpret_cast<PickerLayout*>(lParam) = {kLayoutFlags, kTypeCells, kCellSize, kCellSize};
        return 1;
    case kMsgPickerDrawCell: {
        const auto& [bounds, dc] = *reinterpret_cast<PickerCell*>(lParam);
        DrawCellPicture(dc, bounds.left - 1, bounds.top - 1, kBeforeFirstPicture + cell);
        return 0;
    }
    case kMsgPickerChooseCell:
        if (cell) ChooseType(cell);
        return 0;
    case kMsgPickerHighlightCell:
    case kMsgPickerUnhighlightCell:
        FrameCell(window, cell, message == kMsgPickerHighlightCell ? BLACK_BRUSH : LTGRAY_BRUSH);
        return 1;
    case kMsgPickerDrawControl:
        DrawTypeControl(window, HDC(uint32_t(wParam)), *reinterpret_cast<ShortPoint*>(lParam));
        return 0;
    case kMsgPickerOpen:
        OpenTypePopup(window);
        return 0;
    }
    return host->CallDefaultControlProc(window, message, wParam, lParam);
}

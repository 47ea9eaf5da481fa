// Pickers: grids of cells that pop up over a control, drawn by a module's window procedure.
//
// The module makes the pop-up with CreateChildWindow. Its procedure answers kPaletteDescribe, and at
// kPaletteCreate puts the grid in with CreateEmbeddedWindow. TrackPopupWindow runs it until a cell is chosen,
// it is left, or it is dragged off; then the module destroys it. The grid's procedure gets the messages below
// and passes others to CallDefaultControlProc. Cells count from 1, row by row.
#pragma once

#include "Core/API/Palettes.h"

constexpr UINT kMsgPickerGetLayout = 1044;       // lParam PickerLayout
constexpr UINT kMsgPickerDrawCell = 1046;        // wParam cell, lParam PickerCell
constexpr UINT kMsgPickerChooseCell = 1049;      // wParam cell
constexpr UINT kMsgPickerHighlightCell = 1053;   // wParam cell, which the pointer has entered
constexpr UINT kMsgPickerUnhighlightCell = 1054; // wParam cell, which it has left

// To a control of AddCustomControlItem, which shows the choice and has the pop-up open over it.
constexpr UINT kMsgPickerDrawControl = 1062; // wParam HDC, lParam ShortPoint: the corner inside its frame
constexpr UINT kMsgPickerOpen = 1072;

struct PickerLayout {
    uint16_t flags;
    int16_t count;
    int16_t cellWidth, cellHeight;
};
struct PickerCell {
    RECT bounds;
    HDC dc;
};

// What the dialog items of the palettes that work by numbers need beyond Dialogs.h.
#pragma once

#include "Core/API/Dialogs.h"

// To a number field that is used without ValidateDialogEntries. When it is left it refuses what is no number,
// and puts the nearest limit in place of a number beyond it. Enter commits it even when nothing was typed.
constexpr UINT kItemLimitItself = 1427;

// The palettes of AddAttributePaletteItem and ChooseLineStylePopup. In a page of a palette such an item shows
// and changes the selection; in a dialog of its own its value is the line style that was chosen.
constexpr int16_t kDashPalette = 2, kArrowPalette = 4, kStrokePalette = 25;

// What an item of AddObjectTypeItem shows.
enum ObjectType : int16_t {
    kTypeNone,
    kTypeText,
    kTypeLine,
    kTypeRect,
    kTypeRoundRect,
    kTypeOval,
    kTypeArc,
    kTypePolygon = 8,
    kTypeBezier,
    kTypePicture,
    kTypePaint,
    kTypeTool,
    kTypeGroup,
    kTypeComposite,
};

// NumericEntryRecord.phase and .detail.
constexpr int16_t kEntryOpen = 50, kEntryUpdate = 51, kEntryReply = 52, kEntryClose = 53;
constexpr int32_t kEntryFirstButton = 14, kEntrySecondButton = 19, kEntryValuesChanged = 30;

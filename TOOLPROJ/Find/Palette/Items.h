// The items of the palette, wherever in it they lie.
#pragma once

#include "TOOLPROJ/Find/Records.h"

#include <initializer_list>

enum Item : int16_t {
    kFindField = 1020,
    kChangeField,
    kWholeWordBox,
    kMatchCaseBox,
    kInkFrame = 1026,
    kTypeBox = 1030,
    kTypePopup,
    kFillBox,
    kFillPopup,
    kPenBox,
    kPenPopup,
    kStrokeBox,
    kStrokePopup,
    kNameBox,
    kNameField,
    kAllLayersBox,
    kOptionsToggle = 1050,
    kAddBox,
    kSelectButton,
    kNextPageButton,
    kLiveLayersBox,
    kLiveEffectsBox,
    kLensBox,
    kNumberBox,
    kNumberField,
    kUseSelectedBox,
    kChangeButton = 1061,
    kChangeAllButton,
    kFindButton,
    kCriteriaGrid = 1070,
    kOrButton,
    kCopyButton,
    kClearButton,
    kFindLabel = 1075,
    kFindFont,
    kFindSize,
    kChangeLabel,
    kChangeFont,
    kChangeSize,
    kFirstFindStyle,
    kFirstChangeStyle = 1087,
    kLastChangeStyle = 1092,
    kRelayoutItem = 1500,
};

inline HWND Palette() {
    return GetPaletteState().paletteWindow;
}

inline double ValueOf(int32_t item) {
    return host->GetDialogItemValue(Palette(), item);
}
inline void SetValue(int32_t item, double value) {
    host->SetDialogItemValue(Palette(), item, value);
}
inline void Enable(int32_t item, bool isEnabled) {
    (isEnabled ? host->EnableDialogItem : host->DisableDialogItem)(Palette(), item);
}
inline void Show(std::initializer_list<int32_t> items, bool isShown) {
    for (const int32_t item : items) (isShown ? host->ShowDialogItem : host->HideDialogItem)(Palette(), item);
}
inline void EnableChangeButtons(bool areEnabled) {
    for (const int32_t item : {kChangeButton, kChangeAllButton}) Enable(item, areEnabled);
}

inline void AddField(HWND page, int16_t item, NumberItemKind kind) {
    const DialogItemSpec field{.item = item, .kind = kind};
    host->AddNumberItem(page, &field);
}

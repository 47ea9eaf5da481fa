// What the parts of the ruler bar share.
#pragma once

#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"
#include "TOOLPROJ/typesheet/Bar/PopupMenu.h"
#include "TOOLPROJ/typesheet/Bar/ToolBar.h"

// Items of the bar, and the commands of its buttons.
enum BarItem : int32_t {
    kFirstTabKind = 1101,
    kLastTabKind = 1105,
    kTypeRowButton = 1111,
    kStylesRowButton = 1112,
    kFirstAlignment = 1113,
    kLastAlignment = 1116,
    kFontField = 1117,
    kSizeField = 1118,
    kPlainButton = 1119,
    kAllCapsButton = 1126,
    kSmallCapsButton = 1127,
    kSuperscriptButton = 1128,
    kSubscriptButton = 1129,
    kBaselineButton = 1130,
    kLeadingField = 1131,
    kKerningField = 1132,
    kParagraphStyleLabel = 1138,
    kParagraphStyleList = 1139,
    kTypeStyleLabel = 1140,
    kTypeStyleList = 1141,
    kTextColourButton = 1150,
    kBackgroundButton = 1151,
    kFrameColourButton = 1152,
    kFrameLineButton = 1153,
    kColourBar = 2302,
    kTabKindButton = 2323,
    kTabListButton = 2324,
};

constexpr struct FaceButton {
    int32_t command;
    AttributeBits bits;
    uint8_t TypeAttributes::*field;
} kFaceButtons[] = {
    {1120, bit::kBold, &TypeAttributes::bold},           {1121, bit::kItalic, &TypeAttributes::italic},
    {1122, bit::kUnderline, &TypeAttributes::underline}, {1123, bit::kOutline, &TypeAttributes::outline},
    {1124, bit::kStrikeout, &TypeAttributes::strikeout}, {1125, bit::kShadow, &TypeAttributes::shadow}};

struct RulerToolBarSet {
    RulerToolBar rowBar{2306, kTypeRowButton, 2307, 10, 12};
    RulerToolBar alignmentBar{2304, kFirstAlignment, 2305, 13, 12};
    RulerToolBar styleBar{2300, kPlainButton, 2301, 7, 12};
    RulerToolBar colourBar{kColourBar, kTextColourButton, 2303, 19, 12};
    RulerToolBar tabsBar{2321, kTabKindButton, 2322, 11, 12};
    const BitmapPopupMenu* tabKindMenu = nullptr; // while it is shown
    ShortRect colourBarHome{};                    // in the type row
    bool showsStyles = false;
};
RulerToolBarSet& ToolBarsOf(HWND bar);

// The leading that follows the size.
inline bool HasAutoLeading(const TypeAttributes& attributes) {
    return attributes.leading == 0 ||
           (attributes.leadingMode == kLeadingPercent && attributes.leading == 100);
}

void FillFontCombo(HWND bar);

// Colours.cpp
void UpdateColourButtons(HWND bar, const TypeAttributes& attributes);
void ChooseTextColour(HWND bar, BarItem button);
void ChooseTextFrameLine(HWND bar);

// TabLists.cpp
void ShowTabKindMenu(HWND bar);
void ShowTabListPopup(HWND bar);

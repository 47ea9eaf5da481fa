// The Data page: an object's kind, place and size as numbers.
#pragma once

#include "TOOLPROJ/objectpanel/Module.h"

namespace objectspecs {

enum DataItem : int32_t {
    kTypeLabel = 210,
    kTypeItem,
    kFirstLabel = 230,
    kTop,
    kSecondLabel,
    kLeft,
    kThirdLabel,
    kBottom,
    kFourthLabel,
    kRight,
    kHeight,
    kWidth,
    kStartLabel,
    kStart,
    kDeltaLabel,
    kDelta,
    kAreaLabel,
    kArea,
    kPerimeter = 247,
    kNameLabel,
    kModePopup = 264,
    kLineAngle = 303,
    kLineLength,
    kCaption,
    kNumber = 375,
    kNumberLabel,
    kLineModePopup = 506,
    kSelectionInfo = 543,
    kEntryTitle = 765,
    kInsetVertical = 925,
    kInsetHorizontal,
    kInsetHorizontalSign = 929,
    kInsetVerticalSign,
    kInsetsLabel,
    kShapePopup,
    kPerimeterLabel = 1012,
    kName = 2075,
};

// Those that can be changed into each other.
constexpr bool IsPlainShape(int16_t type) {
    return type == kTypeRect || type == kTypeRoundRect || type == kTypeOval;
}

// Objects.cpp
Status ReadObject(ObjectRef object);
Status CreateObjectFromValues();
void ModifyObjectFromValues();

// Display.cpp
void DeclareDataItems(HWND page);
void ShowValues();
void RefreshFields(); // which are shown, their labels and limits, and the command strip
void SetLimits();
void ShowMeasures();

// Page.cpp. The source is the field that was typed into, or 0.
void KeepProportions(int32_t source);
void FollowSelection();

// Entry.cpp: the fields that a tool borrows.
void TakeNumericEntry(const NumericEntryRecord& entry);
void ShowEntry();
void ShowEntryButtons();
void ReplyToEntry(int32_t button);
void StartPolygonEntry();
void EndPolygonEntry();
void DeselectForPolygon(); // without ending that entry

} // namespace objectspecs

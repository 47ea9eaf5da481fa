// The Data page: an object's kind, place and size as numbers.
#pragma once

#include "TOOLPROJ/objectpanel/Module.h"

#include <optional>

namespace objectspecs {

enum Mode : int16_t { kModeEdges = 1, kModeSize, kModeLengthAngle };

struct ObjectSpecsRecord {
    int16_t objectType = kTypeNone;
    int16_t mode = kModeSize;
    Fixed top = 0, left = 0, bottom = 0, right = 0; // from the origin; a line's start and end
    Fixed width = 0, height = 0;
    Fixed angleStart = 0, angleDelta = 0; // the first is also the corner of a rounded rectangle
    Fixed lineLength = 0, lineAngle = 0;
    bool sizeEdited = false; // more than the place was typed, so that Apply resizes the object
    ObjectRef objectId = kNoObject;
    ZVFixedPoint origin{}; // of the rulers, as it was taken off
    bool pageOriginFlag = false;
    std::string name;
    bool captionFlag = false;
    Fixed insetLeft = 0, insetTop = 0, insetRight = 0, insetBottom = 0;
    int16_t textShape = 0;
};

// What the page shows. The host writes into it what is typed into the fields.
extern ObjectSpecsRecord specs;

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
std::optional<ObjectSpecsRecord> ReadObject(ObjectRef object);
void CreateObjectFromValues(const ObjectSpecsRecord& wanted);
void ModifyObjectFromValues(const ObjectSpecsRecord& before, const ObjectSpecsRecord& wanted);

// Display.cpp
void DeclareDataItems(HWND page);
void ShowValues();
void RefreshFields(); // which are shown, their labels and limits, and the command strip
void SetLimits();
void ShowMeasures();

// Page.cpp
void FollowSelection();
bool IsDataUpToDate();
bool IsObjectNew(); // Create is offered, not Apply
bool HasObjectType();
bool HasSizeFields();
void KeepProportions(int32_t source); // the field that was typed into, or 0

// Entry.cpp: the fields that a tool borrows.
void TakeNumericEntry(const NumericEntryRecord& entry);
bool IsEntryActive();
void HideEntry(); // until the tool opens it again
void ShowEntry();
void ShowEntryButtons();
void ReplyToEntry(int32_t button);
void StartPolygonEntry();
void EndPolygonEntry();
void DeselectForPolygon(); // before its first point, if one is typed; the entry goes on

} // namespace objectspecs

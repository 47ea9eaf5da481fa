// The palette's window.
#pragma once

#include "TOOLPROJ/transformpanel/Module.h"

namespace transform {

enum Item : int32_t {
    kProxy = 96,
    kChangeMarkX,
    kChangeMarkY,
    kFieldX = 101,
    kFieldY,
    kLabelWidth,
    kLabelHeight,
    kFieldEndX,
    kFieldEndY,
    kFieldWidth,
    kFieldHeight,
    kFieldAngle,
    kFieldDistance,
    kModeMenu,
    kProportionalToggle,
    kLabelScaleH,
    kLabelScaleV,
    kFieldScaleH,
    kFieldScaleV,
    kSkewToggle,
    kRotationToggle,
    kFieldRotation,
    kFieldSkew,
    kLabelX,
    kLabelY,
    kDegreesOfRotation,
    kDegreesOfSkew,
    kDegreesOfAngle,
    kPercentH,
    kPercentV,
    kGroupToggle,
};

// At its saved place; one that is open comes to the front.
void OpenPalette();
Status CreatePalette(int32_t left, int32_t top);
WindowState SavedWindowState();
void SaveWindowState();

void FollowSelection(HWND dialog);

// Layouts.cpp
SIZE SizeOfLayout(Layout layout);
void LayoutTransformPalette(HWND dialog);

// Chooses the layout for a change of size that the user wants, and makes the change lead to its size.
void SnapPaletteSize(PaletteSizeChange& change);

// Fields.cpp
void DeclareFields(HWND dialog);
ChangeKind KindOfField(int32_t item); // kChangeNone for other items
void ShowStateValues(HWND dialog);
void ShowModeFields(HWND dialog);

// Takes the field's value into the state; false when the state had it already.
bool ReadCommittedField(HWND dialog, int32_t item);

} // namespace transform

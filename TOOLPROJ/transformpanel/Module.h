// The values that the Transform palette shows, and what the module keeps.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <vector>

namespace transform {

constexpr OwnerCode kToolCode = FourCC("Xfrm"), kPaletteCode = FourCC("XfrP");

enum ChangeKind : int16_t {
    kChangeNone = 0,
    kChangeWidth = 1,
    kChangeHeight = 2,
    kChangeX = 4,
    kChangeY = 8,
    kChangeScale = 16,
    kChangeSkew = 32,
    kChangeRotation = 64,
};

enum Mode : uint8_t { kModeRelative = 1, kModeAbsolute, kModeStartEnd, kModeDistanceAngle };
enum Layout : uint8_t { kLayoutRow, kLayoutTwoRows, kLayoutColumn };

// The nine points of a box. The corners are the odd ones.
enum Anchor : int16_t {
    kNoAnchor = -1,
    kCentre,
    kTopLeft,
    kTop,
    kTopRight,
    kRight,
    kBottomRight,
    kBottom,
    kBottomLeft,
    kLeft
};
constexpr int16_t kAnchorCount = 9;
constexpr bool IsAnchor(int index) {
    return index >= 0 && index < kAnchorCount;
}
constexpr bool IsCorner(int index) {
    return IsAnchor(index) && index % 2 == 1;
}
constexpr int16_t OppositeOf(int corner) {
    return int16_t((corner + 4) % 8);
}

constexpr int16_t kClockwise = 1, kCounterClockwise = 2;
constexpr int16_t kSkewHorizontal = 1, kSkewVertical = 2;

struct TransformState {
    bool asGroup = false;
    bool rightPageOrigin = false;
    int16_t rotationIndex = 0, referenceIndex = kTopLeft;
    Mode mode = kModeRelative;
    double x = 0, y = 0; // points: a change of place in relative mode, else a place of the document
    bool proportional = false;
    double scaleH = 100, scaleV = 100; // percent
    double width = 0, height = 0;      // or the end point, or distance and angle
    int16_t rotationDirection = kClockwise, skewDirection = kSkewHorizontal;
    double rotationAngle = 0, skewAngle = 0; // degrees
    int16_t objectKind = 0;                  // kObjKindGroup when they differ, 0 without a selection
};

struct TransformToolData {
    HWND window;
    Layout layout = kLayoutRow;
    TransformState state;
    std::vector<ObjectRef> selection; // as it was last seen
    EditStamp shownStamp{};           // of the document whose values are shown

    // Chosen for a selection that is transformed as a group.
    bool groupRotationSet = false;
    int16_t groupRotationIndex = kNoAnchor;
    ZVFixedPoint groupRotationPoint{};
};
extern TransformToolData toolData;

enum Text : int32_t {
    kTextTitle = 2001,
    kTextCommand,
    kTextRelative,
    kTextAbsolute,
    kTextDistanceAngle,
    kTextWidthLabel, // each with the label below it behind it
    kTextDistanceLabel = 2008,
    kTextEndLabel = 2010,
    kTextUndo = 2012,
    kTextRedo,
    kTextHelp,
    kTextStartEnd,
    kTextNoWidth,
    kTextNoHeight,
    kTextNoSize,
    kTextNoRotationPoint,
    kTextSkewTooFar = 2038,
    kTextShortTitle,
    kTextNoReference,
    kTextNotTransformable,
    kTextHostOK = 10004,
    kTextHostLocked = 10040,
};

// Shows why the transformation stops, and answers false.
inline bool Refuse(Text why) {
    host->ShowAlert(LoadResString(why), LoadResString(kTextHostOK), "", "");
    return false;
}

} // namespace transform

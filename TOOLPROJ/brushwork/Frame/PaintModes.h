// How paint is combined with what is there, and the menus from which a user chooses that.
#pragma once

#include "Core/API/PixelMap.h"

#include <span>

enum PaintModeEngine : int16_t {
    kNoMode, // a separator of a menu
    kNormal,
    kThreshold,
    kDissolve,
    kMultiply,
    kScreen,
    kOverlay,
    kSoftLight,
    kHardLight,
    kDarken,
    kLighten,
    kDifference,
    kHue, // from here on they need the planes of a colour together
    kSaturation,
    kColor,
    kLuminosity,
};

// Pixels that can't be mixed are painted whole or not at all.
constexpr bool HasFixedColors(ImageMode mode) {
    return mode == kBitmapMode || mode == kIndexedMode;
}
bool SuitsImage(PaintModeEngine mode, ImageMode imageMode);

constexpr int16_t kNoItem = -1; // the palette shows the first one, and the tool keeps its own for later

struct ModesMenu {
    // The mode of each item. Empty when the items are the tool's own choices, whatever the image.
    std::span<const PaintModeEngine> modes = {};
    bool namesThreshold = false;           // the first item says so where it paints so
    PaintModeEngine firstDimmed = kNoMode; // this one and those after it are never offered
    bool dropsDimmed = false;              // nor are they painted in when stored options name them

    bool IsOffered(PaintModeEngine mode, ImageMode imageMode) const;
};

extern const ModesMenu kPaintModes, kBlendModes, kStampModes, kFilterModes, kSmudgeModes, kOwnModes;

// A tool without a menu paints as the first item does.
PaintModeEngine MapPaintModeToEngine(const ModesMenu* menu, int32_t item, ImageMode imageMode);
int16_t MapEngineModeToMenuItem(const ModesMenu& menu, int32_t mode); // 0 when there is none

// Dims the items that the image doesn't suit, and answers the one that the palette is to show.
int16_t BuildModesMenu(const ModesMenu& modes, MenuRef menu, int32_t chosenItem, ImageMode imageMode);
void NameFirstMode(MenuRef menu, ImageMode imageMode);

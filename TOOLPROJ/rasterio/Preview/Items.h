// The items of the preview's dialog.
#pragma once

#include <cstdint>

constexpr int32_t kFormatStaticTextID = 130, kFormatPopUpMenuID = 120, kMiscFrameAID = 2100;

// JPEG
constexpr int32_t kQualityStaticTextID = 150, kQualityEditTextID = 140;
constexpr int32_t kSmoothingStaticTextID = 330, kSmoothingEditTextID = 340;
constexpr int32_t kProgressiveCheckBoxID = 290, kDownSamplingCheckBoxID = 300, kOptimizedJPEGCheckBoxID = 320;

// GIF
constexpr int32_t kMaxColorsStaticTextID = 270, kMaxColorsComboBoxID = 220;
constexpr int32_t kPaletteStaticTextID = 230, kPalettePopUpMenuID = 240;
constexpr int32_t kDitherCheckBoxID = 250, kDitherAmountEditTextID = 260;
constexpr int32_t kOptimizedCheckBoxID = 160, kInterlacedCheckBoxID = 280;
constexpr int32_t kColorTableGridItemID = 2000, kTransparencyModePopUpMenuID = 370;
constexpr int32_t kDropperToggleButtonID = 2110, kDropperOverrideButtonID = 2120;

// Viewing
constexpr int32_t kTileModeSingleButtonID = 2050, kTileModeVerticalButtonID = 2060;
constexpr int32_t kTileModeHorizontalButtonID = 2070, kTileModeFourTiledButtonID = 2080;
constexpr int32_t kMagnifyButtonID = 2090, kMagnificationPopUpMenuID = 210;
constexpr int32_t kPixelColorOwnerDrawID = 170, kPreviewMouseStaticBoxID = 200;
constexpr int32_t kPreviewOriginOwnerDrawID = 360, kPreviewOriginStaticBoxID = 190;

// A tile's id is that of its frame; its other items have the id plus one of these.
constexpr int32_t kTopLeftTile = 500, kTopRightTile = 600, kBottomLeftTile = 700, kBottomRightTile = 800;
enum TilePart : int32_t {
    kTileFrame = 0,
    kTileImage = 10,
    kTileSizeText = 20,
    kTileSettingsPopUp = 30,
    kTileShowPreviewBox = 40,
    kTileSettingButton = 50,
    kTileColorCount = 60,
    kTileBorder = 70,
    kTileColorsLabel = 80,
};

constexpr bool IsTileItem(int32_t item, TilePart part) {
    return item >= kTopLeftTile && item < kBottomRightTile + 100 && item % 100 == part;
}

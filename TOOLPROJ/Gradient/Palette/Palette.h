// The gradient palette, in which the user builds one working gradient and gives it to objects.
#pragma once

#include "TOOLPROJ/Gradient/Records/Gradient.h"

constexpr int16_t kPaletteDialog = 100;

enum PaletteItem : int32_t {
    kApplyItem = 3,
    kNameItem = 22,
    kRampItem = 24,
    kPreviewItem = 25,
    kGeometryItem = 26,
    kColorItem = 28,
    kRainbowItem = 29,
    kHueForwardItem = 31,
    kHueBackwardItem = 33,
    kDegreeSignItem = 35,
    kAngleItem = 38,
    kKindItem = 39,
    kFullSweepItem = 40,
    kReverseSweepItem = 41,
    kEditItem = 43,
};

constexpr uint32_t kMsgRampRightClick = 0xa001001;   // DialogMouse
constexpr uint32_t kMsgPreviewDragStart = 0xa001002; // DialogMouse

// It is there as long as the module, also while the window is closed.
struct PaletteState {
    Gradient working;
    std::string name;
    HWND window; // null while it is closed
    int32_t selectedStop = 0;
    ColorSpec currentColor{}; // what the swatch edits

    // The index may have outlived its stop.
    ZVGradientColor& SelectedStop() {
        if (selectedStop < 0 || selectedStop >= working->stopCount) selectedStop = 0;
        return working->stops[selectedStop];
    }
};
PaletteState& Palette();
void ReleasePalette();

LRESULT GradientPaletteProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Makes a gradient the working one.
void LoadPaletteGradient(const Gradient& gradient, const std::string& name);

// These bring the open window up to date with the working gradient, whose ramp is made anew.
void ShowStopColor();
void RefreshPaletteItems();    // the pictures, and the options that come and go
void RefreshPaletteControls(); // all but the name
void RefreshEditItem();

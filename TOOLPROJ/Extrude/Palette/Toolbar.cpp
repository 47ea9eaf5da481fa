#include "TOOLPROJ/Extrude/Palette/Toolbar.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/Extrude/Conversion/Apply.h"
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Palette/PresetPicker.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Sessions/EditSession.h"

namespace extrude {
namespace {
// Two for each axis, then the presets.
enum Button : int32_t { kFirstButton = 500, kParallelButton = 506, kCircularButton, kLightButton };
constexpr int kButtonCount = 9, kButtonPictures = 109;
constexpr double kStepDegrees = 10;

constexpr Vec3 kParallelPresets[] = {{12, 12, 1},  {12, -12, -1}, {-12, -12, 1}, {-12, 12, -1},
                                     {-30, 30, 0}, {-30, -30, 0}, {30, 30, 0},   {30, -30, 0}};
constexpr Vec3 kCircularPresets[] = {{10, 0, 0},    {0, -30, 90},   {45, 0, 45},
                                     {-45, 0, -45}, {-90, 30, -30}, {-90, -30, 30}};
constexpr PickerLook kPickers[] = {{118, 50, 100, 1100, 8}, {120, 62, 93, 1200, 6}, {119, 78, 78, 1300, 9}};

HWND Toolbar() {
    return GetDlgItem(moduleState.paletteDialog, kToolbarItem);
}

POINT GetToolbarButtonCorner(int32_t button) {
    RECT place{};
    SendMessageA(Toolbar(), TB_GETRECT, WPARAM(button), reinterpret_cast<LPARAM>(&place));
    POINT corner{place.left, place.bottom};
    ClientToScreen(Toolbar(), &corner);
    return corner;
}

void StepRotateObject(int axis, bool isPositive) {
    Vec3 angles;
    angles[axis] = isPositive ? kStepDegrees : -kStepDegrees;
    ApplyRotationGuarded(moduleState.paletteObject, EulerDegreesToMatrix(angles), true);
}

void ApplyRotationPreset(ObjectRef object, const Vec3& angles, Style style) {
    const Matrix4 rotation = EulerDegreesToMatrix(angles);
    if (IsExtrudedObject(object)) {
        ApplyRotationGuarded(object, rotation, false);
        return;
    }
    moduleState.parameters.rotation = rotation;
    moduleState.parameters.style = style;
    SetPaletteControls();
    if (!host->IsObjectLocked(object))
        ReportApplyFailure(ApplyParametersToSelection(moduleState.parameters, false));
}

void ApplyLightPreset(ObjectRef object, int cell) {
    const int column = cell % 3, row = cell / 3;
    moduleState.parameters.light.position = {column / 2.0, row / 2.0, 1};
    SetPaletteControls();
    if (IsExtrudedObject(object) && !host->IsObjectLocked(object))
        ReportApplyFailure(ApplyParametersToSelection(moduleState.parameters, true));
}
} // namespace

void BuildToolbar(HWND page) {
    const HWND bar = GetDlgItem(page, kToolbarItem);
    const TBADDBITMAP pictures{moduleInstance, kButtonPictures};
    SendMessageA(bar, TB_BUTTONSTRUCTSIZE, sizeof(TBBUTTON), 0);
    SendMessageA(bar, TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS);
    const auto first =
        int(SendMessageA(bar, TB_ADDBITMAP, kButtonCount, reinterpret_cast<LPARAM>(&pictures)));
    TBBUTTON buttons[kButtonCount];
    for (int i = 0; i < kButtonCount; ++i) {
        const int command = kFirstButton + i;
        const auto state = BYTE(TBSTATE_ENABLED | (command == kParallelButton ? TBSTATE_WRAP : 0));
        buttons[i] = {first + i, command, state, BYTE(command >= kParallelButton ? TBSTYLE_DROPDOWN : 0),
                      0,         nullptr};
    }
    SendMessageA(bar, TB_ADDBUTTONS, kButtonCount, reinterpret_cast<LPARAM>(buttons));
    SendMessageA(bar, TB_AUTOSIZE, 0, 0);
    SendMessageA(bar, TB_SETROWS, 2, 0);
}

void EnablePaletteToolbar(bool parallel, bool revolved, bool turns) {
    const bool presets[] = {parallel, revolved, parallel || revolved};
    for (int32_t button = kFirstButton; button <= kLightButton; ++button)
        SendMessageA(Toolbar(), TB_ENABLEBUTTON, WPARAM(button),
                     button < kParallelButton ? turns : presets[button - kParallelButton]);
}

bool TakeToolbarButton(int32_t button) {
    if (button < kFirstButton || button > kLightButton) return false;
    if (button < kParallelButton) {
        StepRotateObject((button - kFirstButton) / 2, (button - kFirstButton) % 2 == 0);
        return true;
    }
    const int cell = RunPresetPicker(kPickers[button - kParallelButton], GetToolbarButtonCorner(button));
    const ObjectRef object = moduleState.paletteObject;
    if (cell < 0) return true;
    if (button == kParallelButton) ApplyRotationPreset(object, kParallelPresets[cell], kParallel);
    if (button == kCircularButton) ApplyRotationPreset(object, kCircularPresets[cell], kCircular);
    if (button == kLightButton) ApplyLightPreset(object, cell);
    return true;
}
} // namespace extrude

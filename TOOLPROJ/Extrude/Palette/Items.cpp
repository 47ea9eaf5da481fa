#include "TOOLPROJ/Extrude/Palette/Items.h"

#include "TOOLPROJ/Extrude/Conversion/Apply.h"
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Palette/Toolbar.h"
#include "TOOLPROJ/Extrude/Sessions/EditSession.h"

#include <algorithm>
#include <cmath>

namespace extrude {
namespace {
constexpr Vec3 kAnglesOfNewSolids{12, 13, 2};

// Nothing unless all three are given and within their limits.
std::optional<Matrix4> ReadRotationAngles(HWND dialog) {
    Vec3 angles;
    for (int axis = 0; axis < 3; ++axis) {
        char text[64] = {};
        host->GetDialogItemText(dialog, kFirstAngleItem + axis, text, sizeof text);
        angles[axis] = host->GetDialogItemValue(dialog, kFirstAngleItem + axis);
        if (!text[0] || std::abs(angles[axis]) > (axis == 1 ? 90 : 180)) return std::nullopt;
    }
    return EulerDegreesToMatrix(angles);
}

void Apply(HWND dialog) {
    const ObjectRef object = moduleState.paletteObject;
    if (object == kNoObject) return;
    // An object that is being edited isn't selected.
    const auto isAllowed = HasEditDatabase(object) ? host->CanModifyDocument : host->CanPerformOnSelection;
    if (!isAllowed(LoadResString(kTextExtrudeAction)) || !host->ValidateDialogEntries(dialog)) return;
    if (host->IsObjectLocked(object))
        return host->ReportError(-1, LoadResString(kTextApplyAction), LoadResString(kTextSelectionLocked));
    ExtrudeParameters parameters = moduleState.parameters;
    const std::optional<Matrix4> rotation = ReadRotationAngles(dialog);
    parameters.rotation = rotation.value_or(EulerDegreesToMatrix(kAnglesOfNewSolids));
    const Status status = ApplyParametersToSelection(parameters, true);
    if (status == kNoError && rotation) ApplyRotationGuarded(moduleState.paletteObject, *rotation, false);
    ReportApplyFailure(status);
}

// False for the other items.
bool TakeLight(HWND dialog, int32_t item, double value) {
    ExtrudeParameters& parameters = moduleState.parameters;
    Vec3& position = parameters.light.position;
    switch (item) {
    case kLightDepthItem:
        position.z = value;
        ShowLightFields();
        return true;
    case kIntensityItem:
        parameters.material.intensity = value;
        return true;
    case kAmbientItem:
        parameters.material.ambient = value;
        return true;
    case kFirstLightItem:
    case kFirstLightItem + 1:
    case kFirstLightItem + 2:
        position[item - kFirstLightItem] =
            std::trunc(std::clamp(value, 0.0, 100.0) * kFixedOne) / kFixedOne / 100;
        host->SetDialogItemValue(dialog, kLightDepthItem, position.z);
        return true;
    }
    return item == kLightColorItem; // the swatch has written the colour itself
}
} // namespace

bool TakeItemHit(int32_t item) {
    const HWND dialog = moduleState.paletteDialog;
    if (TakeToolbarButton(item)) return true;
    const double value = host->GetDialogItemValue(dialog, item);
    switch (item) {
    case kApplyItem:
        Apply(dialog);
        return true;
    case kExpandItem:
        SetPaletteExpanded(value != 0);
        return true;
    case kStyleItem:
        moduleState.parameters.style = int16_t(value);
        ShowStyleFields(false);
        RefreshExtrudePalette(false);
        return true;
    case kAngleItem:
        moduleState.parameters.sweepAngle = std::min(value, kFullTurn);
        return true;
    case kStepsItem:
        moduleState.parameters.steps = int32_t(std::clamp<double>(value, kFewestSteps, kMostSteps));
        return true;
    }
    if (!TakeLight(dialog, item, value)) return false;
    RedrawLightingPreview();
    return true;
}
} // namespace extrude

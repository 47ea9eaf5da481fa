// What the palette shows.
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Palette/Toolbar.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Sessions/EditSession.h"

#include <algorithm>

namespace extrude {
namespace {
void ClearRotationAngles() {
    for (int axis = 0; axis < 3; ++axis)
        host->SetDialogItemText(moduleState.paletteDialog, kFirstAngleItem + axis, "");
}

void ShowItems(bool areShown, std::initializer_list<int32_t> items) {
    for (const int32_t item : items)
        (areShown ? host->ShowDialogItem : host->HideDialogItem)(moduleState.paletteDialog, item);
}

ObjectRef ObjectToShow(bool isFromNotification) {
    if (!host->HasActiveDocument()) return kNoObject;
    uint8_t hasAxes = 0;
    host->GetDrawingAxesMatrix(&hasAxes, nullptr);
    const int32_t selected = host->CountMembers(kSelection);
    if (hasAxes || host->IsDirectSelectActive() || selected > 1) return kNoObject;
    if (selected == 1) {
        const ObjectRef object = host->GetMember(kSelection, 0);
        return host->IsRasterObject(object) ? kNoObject : object;
    }
    const bool isEditing = ValueOf(kEditSessionVariable) && !ValueOf(kSweepIsOpenVariable);
    return isEditing && !isFromNotification ? CurrentEditSession()->object : kNoObject;
}

void LoadParametersForObject(ObjectRef object) {
    if (IsExtrudedObject(object)) {
        moduleState.parameters = ReadParameters(object);
        SetPaletteControls();
    } else if (object != kNoObject && host->GetObjectKind(object) != kObjKindText) {
        if (const auto color = PlainFillOf(object)) moduleState.parameters.SetObjectColor(*color);
    }
}
} // namespace

void RefreshExtrudePalette(bool isFromNotification) {
    ShowObjectInPalette(ObjectToShow(isFromNotification));
}

void ShowObjectInPalette(ObjectRef object) {
    moduleState.paletteObject = object;
    if (!moduleState.paletteDialog) return;
    LoadParametersForObject(object);
    UpdatePaletteEnabling();
}

void UpdatePaletteEnabling() {
    const HWND dialog = moduleState.paletteDialog;
    const ObjectRef object = moduleState.paletteObject;
    if (!dialog) return;
    if (object == kNoObject || ValueOf(kSweepIsOpenVariable)) {
        if (ValueOf(kEditSessionVariable)) return;
        host->DisableDialogItem(dialog, kApplyItem);
        EnablePaletteToolbar(false, false, false);
        ClearRotationAngles();
        return;
    }
    const bool isFree = !host->IsObjectLocked(object),
               isExpanded = host->GetDialogItemValue(dialog, kExpandItem) != 0;
    (isFree && isExpanded ? host->EnableDialogItem : host->DisableDialogItem)(dialog, kApplyItem);
    if (const ExtrudedObjectRecord* header = RecordOf(object)) {
        const bool isParallel = int16_t(header->style) == kParallel;
        ShowRotationAngles(header->view.orientation);
        EnablePaletteToolbar(isFree && isParallel, isFree && !isParallel, isFree);
    } else {
        const int16_t kind = host->GetObjectKind(object);
        ClearRotationAngles();
        EnablePaletteToolbar(true, kind != kObjKindComposite && kind != kObjKindText, false);
    }
}

void ShowRotationAngles(const Matrix4& orientation) {
    if (!moduleState.paletteDialog) return;
    Vec3 angles = MatrixToEuler(orientation);
    for (int axis = 0; axis < 3; ++axis)
        host->SetDialogItemValue(moduleState.paletteDialog, kFirstAngleItem + axis, Degrees(angles[axis]));
}

void ShowLightFields() {
    if (!moduleState.paletteDialog) return;
    for (int axis = 0; axis < 3; ++axis)
        host->SetDialogItemValue(moduleState.paletteDialog, kFirstLightItem + axis,
                                 std::clamp(100 * moduleState.parameters.light.position[axis], 0.0, 100.0));
}

void RedrawLightingPreview() {
    if (moduleState.paletteDialog) host->InvalidateDialogItem(moduleState.paletteDialog, kPreviewItem);
}

void ShowStyleFields(bool areFromRecord) {
    const HWND dialog = moduleState.paletteDialog;
    ExtrudeParameters& parameters = moduleState.parameters;
    if (!dialog) return;
    const bool isSweep = parameters.style == kSweep, isRevolved = isSweep || parameters.style == kCircular;
    ShowItems(isRevolved, {kStepsItem, kStepsLabel});
    ShowItems(isSweep, {kAngleItem, kAngleLabel, kDegreeSign});
    if (isRevolved) {
        if (!areFromRecord) parameters.steps = int32_t(host->GetDialogItemValue(dialog, kStepsItem));
        parameters.steps = std::clamp(parameters.steps, kFewestSteps, kMostSteps);
        host->SetDialogItemValue(dialog, kStepsItem, parameters.steps);
    }
    if (isSweep) {
        if (!areFromRecord) parameters.sweepAngle = host->GetDialogItemValue(dialog, kAngleItem);
        parameters.sweepAngle = std::min(parameters.sweepAngle, kFullTurn);
        host->SetDialogItemValue(dialog, kAngleItem, parameters.sweepAngle);
    }
    host->InvalidateDialogItem(dialog, kStylePictureItem);
}

void SetPaletteControls() {
    const HWND dialog = moduleState.paletteDialog;
    const ExtrudeParameters& parameters = moduleState.parameters;
    if (!dialog) return;
    ShowLightFields();
    host->SetDialogItemValue(dialog, kLightDepthItem, parameters.light.position.z);
    host->SetDialogItemValue(dialog, kIntensityItem, parameters.material.intensity);
    host->SetDialogItemValue(dialog, kAmbientItem, parameters.material.ambient);
    host->SetColorItem(dialog, kLightColorItem, &parameters.lightColor);
    RedrawLightingPreview();
    host->SetDialogItemValue(dialog, kStyleItem, parameters.style);
    ShowStyleFields(true);
}
} // namespace extrude

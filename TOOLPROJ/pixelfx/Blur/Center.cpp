#include "TOOLPROJ/pixelfx/Blur/Center.h"

#include "Core/API/PaintSession.h"

#include <algorithm>

ShortPoint FindCenter(const FilterRecord& record, int32_t imageRows, int32_t imageColumns, bool inImage,
                      int32_t verticalOffset, int32_t horizontalOffset) {
    const ShortRect& area = record.filterRect;
    if (inImage)
        return {int16_t(std::clamp(imageRows / 2 + verticalOffset, 0, imageRows - 1)),
                int16_t(std::clamp(imageColumns / 2 + horizontalOffset, 0, imageColumns - 1))};
    return {
        int16_t(std::clamp<int32_t>((area.top + area.bottom) / 2 + verticalOffset, area.top, area.bottom)),
        int16_t(std::clamp<int32_t>((area.left + area.right) / 2 + horizontalOffset, area.left, area.right))};
}

static void ShowButtons(FilterDialog& dialog, CenterButtons buttons, bool inImage) {
    host->SetDialogItemValue(dialog.window, buttons.image, inImage);
    host->SetDialogItemValue(dialog.window, buttons.selection, !inImage);
}

bool HandleCenterButtons(FilterDialog& dialog, int32_t item, uint32_t message, CenterButtons buttons,
                         uint8_t& centerInImage) {
    if (message == kMsgDialogInit) {
        host->AddRadioButtonItem(dialog.window, buttons.image);
        host->AddRadioButtonItem(dialog.window, buttons.selection);
        const SelectionKind kind = host->GetImageDocInfo(dialog.record.hostProc->documentRef)->selectionKind;
        if (kind == kSelectionNone || kind == kSelectionFloating) {
            BeginChange(dialog);
            centerInImage = kind == kSelectionNone;
            host->DisableDialogItem(dialog.window, centerInImage ? buttons.selection : buttons.image);
            EndChange(dialog);
        }
        ShowButtons(dialog, buttons, centerInImage);
        return true;
    }
    if (message != kMsgDialogItemHit || (item != buttons.image && item != buttons.selection)) return false;
    BeginChange(dialog);
    centerInImage = item == buttons.image;
    ShowButtons(dialog, buttons, centerInImage);
    EndChange(dialog);
    return true;
}

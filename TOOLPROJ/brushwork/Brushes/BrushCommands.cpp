#include "TOOLPROJ/brushwork/Brushes/BrushCommands.h"

#include "TOOLPROJ/brushwork/Brushes/BrushDialogs.h"
#include "TOOLPROJ/brushwork/Brushes/BrushList.h"
#include "TOOLPROJ/brushwork/Brushes/Palette.h"

void NewBrushCommand() {
    constexpr int32_t kMakeBrushText = 14436;
    NewBrushes made;
    Status status = RunNewBrushDialog(made.Receive());
    if (!status) status = AppendBrushList(made);
    if (!status && ModuleData().currentBrush) SelectBrush(ModuleData().brushCount);
    host->ReportError(status, LoadResString(kMakeBrushText), nullptr);
}

void DeleteBrush(int32_t number) {
    const int32_t selected = ModuleData().currentBrush, count = ModuleData().brushCount;
    if (count <= 1 || number < 1 || number > count) return;
    RemoveBrush(number);
    SelectBrush(number < selected ? selected - 1 : selected);
}

void EditBrushAt(int32_t number) {
    constexpr int32_t kChangeBrushText = 14437;
    BrushRef brush = GetBrush(number);
    if (number < 1 || number > ModuleData().brushCount) return;
    const Status status = EditBrush(&brush);
    ModuleData().brushes[number - 1] = brush;
    ShowBrushList();
    if (!status) host->NotifyBrushChanged();
    host->ReportError(status, LoadResString(kChangeBrushText), nullptr);
}

void ResetBrushes() {
    constexpr int32_t kQuestion = 14438, kReplace = 14439, kCancel = 10003, kAppend = 14440,
                      kResetText = 14441;
    constexpr int16_t kReplaceButton = 1, kCancelButton = 2;
    const int16_t button = host->ShowAlert(LoadResString(kQuestion), LoadResString(kReplace),
                                           LoadResString(kCancel), LoadResString(kAppend));
    if (button == kCancelButton) return;
    NewBrushes defaults;
    Status status = MakeDefaultBrushes(defaults);
    if (!status) status = button == kReplaceButton ? ReplaceBrushList(defaults) : AppendBrushList(defaults);
    if (!status && button == kReplaceButton) host->NotifyBrushChanged();
    host->ReportError(status, LoadResString(kResetText), nullptr);
}

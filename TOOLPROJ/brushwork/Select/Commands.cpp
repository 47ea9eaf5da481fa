#include "TOOLPROJ/brushwork/Select/Commands.h"

#include "TOOLPROJ/brushwork/Brushes/Palette.h"
#include "TOOLPROJ/brushwork/Frame/Options.h"
#include "TOOLPROJ/brushwork/Select/MaskPasses.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/NumberFields.h"

namespace {
constexpr int32_t kBorderCommand = 111, kContractCommand = 114, kGrowCommand = 115, kSimilarCommand = 116;
constexpr int32_t kModifyMenu = 8100;

struct Modification {
    MaskPass* pass;
    int16_t dialog, mostRadius;
    int32_t title, action, undoText, redoText;
    int32_t rowsAtOnce;
    bool tellsWhenDone;
};
// By command, from Border on.
constexpr Modification kModifications[] = {
    {BorderMask, 8200, 64, 5101, 5107, 5119, 5123, INT16_MAX, true},
    {SmoothMask, 8201, 16, 5102, 5108, 5120, 5124, 2 * kTileSide, true},
    {ExpandMask, 8202, 16, 5103, 5109, 5121, 5125, 2 * kTileSide, false},
    {ContractMask, 8203, 16, 5104, 5110, 5122, 5126, 2 * kTileSide, true},
};

struct RadiusChoice {
    int32_t maximum, radius;
};

uint8_t ModifyDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    constexpr int32_t kRadiusItem = 10;
    RadiusChoice& choice = *static_cast<RadiusChoice*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) AddWholeNumberItem(dialog, kRadiusItem, 1, choice.maximum, choice.radius);
    if (message != kMsgDialogItemHit || item != kOKItem) return message == kMsgDialogInit;
    choice.radius =
        int32_t(std::clamp<double>(host->GetDialogItemValue(dialog, kRadiusItem), 1, choice.maximum));
    return !ValidateNumbers(dialog, {{kRadiusItem}}); // the host ends the dialog
}

// Beyond the image nothing is selected.
Status RunPass(const ImageDocInfo& info, const Modification& modification, int32_t radius, ChannelRef mask) {
    const PixelRect window = Intersection(Grown(info.selectionBounds, radius), info.imageRect);
    host->BeginProgress(LoadResString(modification.title), Height(window));
    const OnExit end(host->EndProgress);
    std::vector<uint8_t> source, result;
    for (int32_t top = window.top; top < window.bottom; top += modification.rowsAtOnce) {
        const PixelRect strip{top, window.left, std::min(top + modification.rowsAtOnce, window.bottom),
                              window.right};
        const PixelRect around = Grown(strip, radius);
        source.assign(size_t(Area(around)), 0);
        result.resize(size_t(Area(strip)));
        const OutRows from{source.data(), Width(around)}, to{result.data(), Width(strip)};
        if (const Status status = ReadPixels(info.selectionChannel, around, from)) return status;
        modification.pass({Height(strip), Width(strip), radius, from.At(radius, radius)}, to);
        if (const Status status = WritePixels(mask, strip, to)) return status;
        if (host->AdvanceProgressBy(Height(strip))) return kUserCanceled;
    }
    return kNoError;
}

Status ModifySelection(const PaintContext& paint, const Modification& modification) {
    constexpr int32_t kSelectionChangedText = 6020;
    RadiusChoice choice{modification.mostRadius, 1};
    if (RunDialog(modification.dialog, ModifyDialogProc, &choice, modification.title) != kOKItem)
        return kUserCanceled;
    const Status status = RunPaintChange(paint, [&](AnyBlock* step) {
        host->SetUndoTexts(LoadResString(modification.undoText), LoadResString(modification.redoText));
        return CommitNewMask(paint, kNewSelection, step, [&](ChannelRef mask) {
            // What floated outside the image has left no selection.
            return paint.Info().selectionChannel ? RunPass(paint.Info(), modification, choice.radius, mask)
                                                 : kNoError;
        });
    });
    if (!status && modification.tellsWhenDone)
        host->ShowHelpText(LoadResString(kSelectionChangedText), kToolPrompt);
    paint.session->RefreshSelectionEdges(paint.document);
    return status;
}

void UpdateModifyCommandItem(MenuRef item) {
    const ImageDocInfo* info = host->HasActiveDocument() && HasPixelSelection() ? EditedImageInfo() : nullptr;
    host->SetMenuItemEnabled(item, info && !info->selectionLocked && info->mode != kBitmapMode);
}

void UpdateChannelMaskItem(MenuRef item) {
    host->SetMenuItemEnabled(item, host->HasActiveDocument() && HasPixelSelection());
}

bool ChangesSelection(int32_t command) {
    return command >= kBorderCommand && command <= kSimilarCommand;
}
} // namespace

Status InstallSelectionCommands() {
    constexpr Status kMenuMissing = 10432, kMenuRefused = 1;
    constexpr int32_t kSelectGroup = 1232, kGrowGroup = 1251, kGrowText = 5105, kGrowHelp = 17104;
    const MenuRef modify = host->LoadMenuResource(moduleInstance, kModifyMenu, kPaintModuleCode);
    if (!modify) return kMenuMissing;
    if (!host->AddCommandToMenu(kSelectGroup, modify)) {
        host->DisposeMenu(modify);
        return kMenuRefused;
    }
    for (const int32_t i : {0, 1}) {
        const MenuCommandRecord record{LoadResString(kGrowText + i), kPaintModuleCode, kGrowCommand + i,
                                       kGrowHelp + i};
        host->AddCommandToMenu(kGrowGroup, host->CreateMenuCommand(&record));
    }
    return kNoError;
}

void RunPaintCommand(int32_t command) {
    constexpr int32_t kGrowAction = 5131, kChannelMaskAction = 5133;
    if (command == kBrushesPaletteCommand) return ToggleBrushesPalette();
    int32_t action = kChannelMaskAction;
    const Status status = WithEditedDocument([&](const PaintContext& paint) {
        if (command == kChannelMaskCommand) return ChannelMaskFromSelection(paint);
        if (!ChangesSelection(command)) return kNoError;
        if (command > kContractCommand) {
            action = kGrowAction + command - kGrowCommand;
            return GrowSimilarSelection(paint, command == kSimilarCommand);
        }
        action = kModifications[command - kBorderCommand].action;
        return ModifySelection(paint, kModifications[command - kBorderCommand]);
    });
    host->ReportError(status, LoadResString(action), nullptr);
}

void UpdatePaintCommand(MenuRef item, int32_t command) {
    constexpr int32_t kShowBrushes = 14448, kHideBrushes = 14449;
    if (command == kBrushesPaletteCommand) {
        host->SetMenuItemText(item, LoadResString(IsBrushesPaletteShown() ? kHideBrushes : kShowBrushes));
        host->SetMenuItemEnabled(item, true);
    }
    if (ChangesSelection(command) || command == kModifyMenu) UpdateModifyCommandItem(item);
    if (command == kChannelMaskCommand) UpdateChannelMaskItem(item);
}

void ShowPaintCommandHelp(int32_t command) {
    constexpr int32_t kShowBrushes = 14446, kHideBrushes = 14447, kBorder = 5111, kModify = 5117,
                      kChannelMask = 5118;
    const auto show = [](int32_t text, HelpArea area) { host->ShowHelpText(LoadResString(text), area); };
    if (command == kBrushesPaletteCommand)
        return show(IsBrushesPaletteShown() ? kHideBrushes : kShowBrushes, kToolPrompt);
    if (ChangesSelection(command)) return show(kBorder + command - kBorderCommand, kHelpLine);
    if (command == kModifyMenu) return show(kModify, kHelpLine);
    if (command == kChannelMaskCommand) return show(kChannelMask, kToolPrompt);
    host->ShowHelpText("", kToolPrompt);
}

#include "TOOLPROJ/brushwork/Select/SelectionTool.h"

#include "TOOLPROJ/brushwork/Brushes/Palette.h"

namespace {
SelectionMode ModeOfKeys(int16_t modifiers) {
    if (modifiers & kConstrainKey) return modifiers & kControlKey ? kIntersectSelection : kAddToSelection;
    return modifiers & kControlKey ? kSubtractFromSelection : kNewSelection;
}

// False where a press would drag the selection, whose cursor is the host's.
bool ShowMode(ListenerRef tool, SelectionMode mode, bool keepsSelection, int32_t addText) {
    if (mode == kNewSelection && keepsSelection) return false;
    host->ShowHelpText(mode == kNewSelection ? ""
                                             : LoadResString(addText + mode - kAddToSelection).GetResString(),
                       kToolPrompt);
    host->SetModuleCursor(moduleInstance, ToolData(tool).Row().resource + mode - kNewSelection);
    return true;
}
} // namespace

SelectionMode SelectionModeOf(const PaintPointer& pointer) {
    return pointer.modifiersValid ? ModeOfKeys(pointer.modifiers) : kNewSelection;
}

uint8_t HandleSelectionEvent(ListenerRef tool, uint32_t message, void* params, int32_t addText) {
    switch (message) {
    case kMsgToolSelect:
        ClearBrushesPalette();
        return 0;
    case kMsgPaintSetCursor: {
        const PaintPointer& pointer = *static_cast<PaintPointer*>(params);
        return ShowMode(tool, SelectionModeOf(pointer), pointer.keepsSelection, addText);
    }
    case kMsgPaintModifierDown:
    case kMsgPaintModifierUp: {
        const PaintModifier& change = *static_cast<PaintModifier*>(params);
        if (change.key != kCodeShift && change.key != kCodeControl) return 0;
        return !change.modifiersValid ||
               ShowMode(tool, ModeOfKeys(change.modifiers), change.keepsSelection, addText);
    }
    case kMsgPaintBegin: {
        const PaintBegin& press = *static_cast<PaintBegin*>(params);
        if (SelectionModeOf(press) == kNewSelection && press.keepsSelection) return 0;
        break;
    }
    }
    return HandleCommonEvent(tool, message, params);
}

HiddenEdges::HiddenEdges(const PaintBegin& press)
    : paint(press),
      wereShown(press.modifiersValid && SelectionModeOf(press) == kNewSelection && paint.Info().edgesShown) {
    if (!wereShown) return;
    paint.Info().edgesShown = false;
    paint.session->EraseSelectionEdges(paint.document);
    paint.session->StopSelectionEdges(paint.document);
}

Status HiddenEdges::Finish(Status status) {
    if (status && wereShown) paint.Info().edgesShown = paint.Info().edgesPending = true;
    paint.session->RefreshSelectionEdges(paint.document);
    return status;
}

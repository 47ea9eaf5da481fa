#include "TOOLPROJ/brushwork/Frame/ContextCommands.h"

#include "TOOLPROJ/brushwork/Frame/ContextMenu.rch"
#include "TOOLPROJ/brushwork/Select/SelectionChange.h"
#include "TOOLPROJ/kits/owners/Undo.h"

namespace {
Status ChangeSelection(const PaintContext& paint, Status (*change)(DocumentRef, AnyBlock*)) {
    constexpr int32_t kUndoSelect = 18100;
    return RunPaintChange(paint, [&](AnyBlock* step) {
        host->SetUndoTexts(LoadResString(kUndoSelect), LoadResString(kUndoSelect + 1));
        return change(paint.document, step);
    });
}
Status SelectAllCommand(const PaintContext& paint) {
    return ChangeSelection(paint, paint.session->SelectAllPixels);
}
Status SelectNoneCommand(const PaintContext& paint) {
    return ChangeSelection(paint, paint.session->CommitEmptySelection);
}
Status SelectInverseCommand(const PaintContext& paint) {
    return ChangeSelection(paint, paint.session->InvertPixelSelection);
}

// With Control a copy is lifted off.
Status FloatCommand(const PaintContext& paint) {
    if (paint.session->IsSelectionFloating(paint.document)) return PutDownFloat(paint);
    return paint.session->FloatSelection(paint.document, host->GetModifierKeys() & kControlKey);
}

Status FreeformCommand(const PaintContext& paint) {
    if (paint.session->IsSelectionFloating(paint.document)) return host->RunFreeformTransform();
    constexpr int32_t kUndoFreeform = 18094;
    UndoableChange change(LoadResString(kUndoFreeform), LoadResString(kUndoFreeform + 1));
    if (change.Refusal()) return change.Refusal();
    Status status = FloatCommand(paint);
    if (!status) status = host->RunFreeformTransform();
    if (!status) status = paint.session->FinishFreeformFloat(paint.document);
    return change.End(status);
}

Status AskFilterModule(uint32_t message) {
    return Status(host->CallTool(host->FindToolIndex(kFilterModuleCode), nullptr, message, nullptr));
}
Status ColorRangeCommand(const PaintContext&) {
    return AskFilterModule(kMsgRunColorRange);
}
Status FeatherCommand(const PaintContext& paint) {
    const Status status = PutDownFloat(paint);
    return status ? status : AskFilterModule(kMsgRunFeather);
}
Status FillCommand(const PaintContext& paint) {
    const PluginRef filter = host->FindPluginById(kFillFilterId);
    return filter ? paint.session->RunPaintFilter(paint.document, filter) : kNotAvailable;
}

Status EdgesCommand(const PaintContext& paint) {
    paint.session->ToggleSelectionEdges(paint.document);
    return kNoError;
}
Status FatBitsCommand(const PaintContext& paint) {
    paint.Info().fatBits = !paint.Info().fatBits;
    paint.session->RefreshSelectionEdges(paint.document);
    return kNoError;
}
Status TransparencyPreviewCommand(const PaintContext& paint) {
    host->ToggleTransparencyPreview(paint.document);
    return kNoError;
}

Status CopyCommand(const PaintContext&) {
    constexpr Fixed kResolution = 72 * kFixedOne;
    return host->CopySelection(kResolution);
}

template <auto operation> Status LeaveToHost(const PaintContext&) {
    return (host->*operation)();
}

constexpr struct {
    int32_t command;
    Status (*run)(const PaintContext& paint);
} kCommands[] = {
    {kSelectAll, SelectAllCommand},
    {kSelectNone, SelectNoneCommand},
    {kSelectInverse, SelectInverseCommand},
    {kFloat, FloatCommand},
    {kEdges, EdgesCommand},
    {kLoadSelection, LeaveToHost<&HostProcs::LoadSelectionFromChannel>},
    {kSaveSelection, LeaveToHost<&HostProcs::SaveSelectionToChannel>},
    {kColorRange, ColorRangeCommand},
    {kFeather, FeatherCommand},
    {kFill, FillCommand},
    {kFreeform, FreeformCommand},
    {kAgain, LeaveToHost<&HostProcs::RepeatLastCommand>},
    {kFatBits, FatBitsCommand},
    {kTransparencyPreview, TransparencyPreviewCommand},
    {kCut, LeaveToHost<&HostProcs::CutSelection>},
    {kCopy, CopyCommand},
    {kPaste, LeaveToHost<&HostProcs::PasteClipboard>},
    {kPasteInto, LeaveToHost<&HostProcs::PasteIntoSelection>},
    {kNewImage, [](const PaintContext&) { return NewImageFromSelection(); }},
};
} // namespace

void RunContextCommand(int32_t command) {
    constexpr int32_t kCarryOutTheCommand = 18096;
    for (const auto& [number, run] : kCommands)
        if (number == command)
            host->ReportError(WithEditedDocument(run), LoadResString(kCarryOutTheCommand), nullptr);
}

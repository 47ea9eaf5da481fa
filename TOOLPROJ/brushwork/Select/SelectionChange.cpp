#include "TOOLPROJ/brushwork/Select/SelectionChange.h"

Status WithEditedDocument(const std::function<Status(const PaintContext&)>& work) {
    const AcquiredSession session;
    const AcquiredUtils utils;
    if (!session || !utils || !EditedImageInfo()) return kNoError;
    return WithMemory([&] { return work({host->GetPaintEditDocument(), &*utils, &*session}); });
}

Status RunPaintChange(const PaintContext& paint, const std::function<Status(AnyBlock* step)>& work) {
    PaintChangeRef change;
    Status status = paint.utils->BeginPaintChange(&change);
    if (status) return status;
    AnyBlock step;
    status = WithMemory([&] { return work(&step); });
    if (!status) return paint.utils->CommitPaintChange(change, step);
    paint.utils->DisposePaintUndoStep(step);
    paint.utils->CancelPaintChange(change);
    return status;
}

Status PutDownFloat(const PaintContext& paint) {
    if (!paint.session->IsSelectionFloating(paint.document)) return kNoError;
    return RunPaintChange(
        paint, [&](AnyBlock* step) { return paint.session->DefloatSelection(paint.document, step); });
}

Status CommitNewMask(const PaintContext& paint, SelectionMode mode, AnyBlock* step,
                     const std::function<Status(ChannelRef mask)>& build) {
    const ImageDocInfo& info = paint.Info();
    OwnedChannel mask;
    Status status = PutDownFloat(paint);
    if (!status)
        status =
            paint.utils->NewPaintUndoStep(paint.utils->undoSelection, paint.utils->selectionStepSize, step);
    if (!status) status = mask.New(info.height, info.width);
    if (!status) status = Channels().FillChannel(mask, 0);
    if (!status) status = build(mask);

    const SelectionCombination operation = mode == kAddToSelection ? kCombineAdd : kCombineIntersect;
    const SelectionCombineRecord record{operation, mode == kSubtractFromSelection, mask,
                                        info.selectionChannel};
    const int32_t tiles = mode == kNewSelection ? 0 : CountImageTiles(info.height, info.width);
    for (int32_t tile = 1; tile <= tiles && !status; ++tile)
        status = paint.utils->CombineSelectionTile(&record, tile);

    if (!status) status = paint.session->CommitSelectionMask(paint.document, *step, mask);
    if (!status) mask.Release();
    return status;
}

Status CommitEmptyShape(const PaintContext& paint, SelectionMode mode, AnyBlock* step) {
    if (mode == kAddToSelection || mode == kSubtractFromSelection) return kUserCanceled;
    return paint.session->CommitEmptySelection(paint.document, step);
}

std::vector<ChannelRef> TargetedChannels(const ImageDocInfo& info) {
    std::vector<ChannelRef> channels;
    for (int32_t i = 0; i < info.image->channelCount; ++i)
        if (info.channels[i].targeted) channels.push_back(info.image->channels[i].channel);
    return channels;
}

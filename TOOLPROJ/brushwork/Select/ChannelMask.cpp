// A new channel from the selection, and the undo step that takes it out again.
#include "TOOLPROJ/brushwork/Select/Commands.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstdio>
#include <cstring>

namespace {
struct AcquiredChannelPalette : AcquiredSuite<ChannelPaletteSuite> {
    AcquiredChannelPalette() : AcquiredSuite("KTR ChanPal Suite") {}
};

// The step names the image, not the document: it is undone also after paint mode was left.
struct ChannelMaskUndoData {
    ImageRef image;
    int16_t index;
    ImageChannel saved; // without a channel while that is in the image
    ChannelRef savedWorkCopy;
};

template <class Entry> Entry TakeOut(Entry* entries, int32_t count, int32_t index) {
    std::rotate(entries + index, entries + index + 1, entries + count);
    return std::exchange(entries[count - 1], {});
}
template <class Entry> void PutIn(Entry* entries, int32_t count, int32_t index, const Entry& entry) {
    entries[count] = entry;
    std::rotate(entries + index, entries + count, entries + count + 1);
}

// Something has to be edited.
void TargetColorsIfNothingIs(ImageDocInfo& info, const ChannelPaletteSuite& rows) {
    const int32_t count = info.mode == kMultichannelMode ? 1 : info.colorChannelCount;
    if (std::any_of(info.channels, info.channels + count,
                    [](const ImageInfoChannel& channel) { return channel.targeted || channel.visible; }))
        return;
    for (int32_t i = 0; i < count; ++i) {
        info.channels[i].targeted = info.channels[i].visible = 1;
        rows.UpdateChannelRow(rows.GetChannelPalette(), i);
    }
}

void ToggleChannel(ChannelMaskUndoData& undo) {
    const AcquiredChannelPalette rows;
    const AcquiredSession session;
    ImageDoc& image = *undo.image;
    ImageDocInfo* info = rows && session ? EditedImageInfo() : nullptr;
    if (info && info->image != undo.image) info = nullptr;
    if (undo.saved.channel) {
        if (info)
            PutIn(info->channels, image.channelCount, undo.index,
                  {0, 0, 0, kFull, std::exchange(undo.savedWorkCopy, {}), {}, {}, {}});
        PutIn(image.channels, image.channelCount++, undo.index, std::exchange(undo.saved, {}));
        if (info) rows->InsertChannelRow(rows->GetChannelPalette(), undo.index);
    } else {
        if (info) undo.savedWorkCopy = TakeOut(info->channels, image.channelCount, undo.index).workCopy;
        undo.saved = TakeOut(image.channels, image.channelCount--, undo.index);
        if (info) rows->RemoveChannelRow(rows->GetChannelPalette(), undo.index);
        if (info) TargetColorsIfNothingIs(*info, *rows);
    }
    if (info) session->RefreshSelectionEdges(host->GetPaintEditDocument());
}

bool ChannelMaskUndoHandler(AnyBlock step, PaintUndoMessage message) {
    ChannelMaskUndoData& undo = *Block<ChannelMaskUndoData>(step);
    if (message == kPaintUndo || message == kPaintRedo) {
        ToggleChannel(undo);
        return true;
    }
    for (const ChannelRef channel : {undo.saved.channel, undo.savedWorkCopy})
        if (channel) Channels().DisposeChannel(channel);
    return true;
}

// By its place, unless a change of the colour mode has brought another one there with its name.
void NameChannel(const ImageDoc& image, ImageChannel& added) {
    const auto hasItsName = [&](const ImageChannel& channel) {
        return std::strcmp(channel.name, added.name) == 0;
    };
    int32_t number = image.channelCount;
    do std::snprintf(added.name, sizeof added.name, "#%d", ++number);
    while (std::any_of(image.channels, image.channels + image.channelCount, hasItsName));
}

Status CopySelectionMask(const ImageDocInfo& info, OwnedChannel& copy) {
    constexpr int32_t kMakingChannelText = 18051;
    const StatusSuite& display = *hostGlobals->hostServices->status;
    display.BeginStatusText(LoadResString(kMakingChannelText));
    const OnExit end(display.EndStatusProgress);
    const Status status =
        info.selectionChannel ? copy.NewCopyOf(info.selectionChannel) : copy.New(info.height, info.width);
    return status || !host->IsUserCancel() ? status : kUserCanceled;
}
} // namespace

Status ChannelMaskFromSelection(const PaintContext& paint) {
    constexpr int32_t kMostChannels = 24, kUndoText = 5134;
    const ImageDocInfo& info = paint.Info();
    if (info.mode == kBitmapMode || info.image->channelCount >= kMostChannels) return kNoError;
    return RunPaintChange(paint, [&](AnyBlock* step) {
        host->SetUndoTexts(LoadResString(kUndoText), LoadResString(kUndoText + 1));
        OwnedChannel pixels;
        Status status = PutDownFloat(paint);
        if (!status) status = CopySelectionMask(info, pixels);
        if (!status)
            status = paint.utils->NewPaintUndoStep(ChannelMaskUndoHandler, sizeof(ChannelMaskUndoData), step);
        if (status) return status;
        paint.utils->PreparePixelChange(paint.document);

        ChannelMaskUndoData& undo = *Block<ChannelMaskUndoData>(*step);
        undo.image = info.image;
        undo.index = info.image->channelCount;
        undo.saved = {pixels.Release(), 1, {}, 255, 0, 0, 128, ++info.image->nextChannelId};
        NameChannel(*undo.image, undo.saved);
        ToggleChannel(undo);
        return kNoError;
    });
}

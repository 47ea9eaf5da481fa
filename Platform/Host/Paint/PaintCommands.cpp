// The commands of paint mode: the pixel clipboard, selections kept in channels, and what the user prefers.
#include "Core/API/Alerts.h"
#include "Core/API/HostServices.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/Images/Images.h"
#include "Platform/Host/Paint/PixelChange.h"
#include "Platform/Host/Paint/Selection.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"

#include <cstdio>
#include <cstring>

namespace {
struct PaintCommands {
    ImageRef clipboard;
    PaintCursor cursor = kPaintCursorTool;
};

PaintDocument* Edited() {
    return FindPaintDocument(host->GetPaintEditDocument());
}

Status CopySelection(Fixed resolution) {
    ImageRef copy;
    const Status status = GetPaintImage(host->GetPaintEditDocument(), &copy);
    if (status != kNoError) return status;
    copy->hResolution = copy->vResolution = resolution;
    ImageRef& clipboard = State<PaintCommands>().clipboard;
    hostGlobals->hostServices->imageDocs->DisposeImageDoc(clipboard);
    clipboard = copy;
    return kNoError;
}

Status CutSelection() {
    PaintDocument* edited = Edited();
    if (!edited) return kBadParameter;
    const DocumentRef document = host->GetPaintEditDocument();
    const Status status = CopySelection(edited->info.image->hResolution);
    if (status != kNoError) return status;
    PutDownFloat(document);
    ReplacedPixels replaced;
    const ImageDocInfo& info = edited->info;
    for (int16_t i = 0; i < info.image->channelCount; ++i)
        replaced.push_back({i, *FindChannel(info.image->channels[i].channel)});
    host->BeginUndoableChange();
    host->SetUndoTexts("Undo Cut", "Redo Cut");
    ClearPixels(info, TakeSelection(document));
    RecordPixelChange(document, std::move(replaced));
    return host->EndUndoableChange(kNoError);
}

ShortRect PastePlace(const PaintDocument& document) {
    return document.info.selectionKind == kSelectionMask ? document.info.selectionBounds
                                                         : document.info.imageRect;
}

Status PasteClipboard() {
    const PaintDocument* edited = Edited();
    if (!edited) return kBadParameter;
    return FloatImage(host->GetPaintEditDocument(), State<PaintCommands>().clipboard, PastePlace(*edited));
}

// Only what lies over the selection is pasted.
Status PasteIntoSelection() {
    const Status status = PasteClipboard();
    const PaintDocument* edited = Edited();
    if (status != kNoError || edited->selectionBefore.kind != kSelectionMask) return status;
    const Channel& selection = *FindChannel(edited->selectionBefore.channel);
    Channel& mask = *FindChannel(edited->floatMask);
    const int32_t rows = mask.Height(), columns = mask.Width();
    const ShortPoint place = edited->info.floatPosition;
    std::vector<uint8_t> pasted(size_t(rows) * size_t(columns)), selected(pasted.size());
    mask.Read(mask.Bounds(), pasted.data(), columns, 1);
    selection.Read({place.v, place.h, place.v + rows, place.h + columns}, selected.data(), columns, 1);
    hostGlobals->hostServices->imageOps->CombineMaskRows(rows, columns, pasted.data(), columns,
                                                         selected.data(), columns, pasted.data(), columns);
    mask.Write(mask.Bounds(), pasted.data(), columns, 1);
    return kNoError;
}

Status SaveSelectionToChannel() {
    PaintDocument* edited = Edited();
    const Channel* selection = edited ? FindChannel(edited->info.selectionChannel) : nullptr;
    if (!selection || edited->info.image->channelCount >= kMostImageChannels) return kBadParameter;
    ImageDoc& image = *edited->info.image;
    ImageChannel& added = image.channels[image.channelCount++];
    added = {AddChannel(std::make_unique<Channel>(*selection)), 1, {}, 255, 0, 0, 128, ++image.nextChannelId};
    std::snprintf(added.name, sizeof added.name, "#%d", image.channelCount);
    edited->info.channels[image.channelCount - 1] = {};
    return kNoError;
}

// The user names the channel; the newest one is offered.
Status LoadSelectionFromChannel() {
    PaintDocument* edited = Edited();
    if (!edited || edited->info.image->channelCount <= edited->info.colorChannelCount) return kBadParameter;
    const ImageDoc& image = *edited->info.image;
    char name[64];
    std::snprintf(name, sizeof name, "%s", image.channels[image.channelCount - 1].name);
    if (!host->AskForText("Take the selection from the channel:", "OK", "Cancel", name, sizeof name,
                          "Load Selection"))
        return kUserCanceled;
    for (int32_t i = edited->info.colorChannelCount; i < image.channelCount; ++i) {
        if (std::strcmp(image.channels[i].name, name) != 0) continue;
        const DocumentRef document = host->GetPaintEditDocument();
        const PaintUtilsSuite& utils = PaintUtils();
        PaintChangeRef change;
        AnyBlock step;
        Status status = utils.BeginPaintChange(&change);
        if (status != kNoError) return status;
        PutDownFloat(document);
        status = utils.NewPaintUndoStep(utils.undoSelection, utils.selectionStepSize, &step);
        if (status != kNoError) {
            utils.CancelPaintChange(change);
            return status;
        }
        *static_cast<SelectionState*>(static_cast<void*>(step)) = TakeSelection(document);
        SelectPixels(*edited, AddChannel(std::make_unique<Channel>(*FindChannel(image.channels[i].channel))));
        return utils.CommitPaintChange(change, step);
    }
    return kBadParameter;
}

// Painting may change the transparency when its channel is being edited.
bool GetTransparencyFillFlag(DocumentRef document) {
    const PaintDocument* painted = FindPaintDocument(document);
    return painted && MaskChannelOf(painted->info.image) &&
           painted->info.channels[painted->info.colorChannelCount].targeted;
}
} // namespace

void BuildPaintCommands(PaintProcs& procs) {
    procs.CutSelection = CutSelection;
    procs.CopySelection = CopySelection;
    procs.PasteClipboard = PasteClipboard;
    procs.PasteIntoSelection = PasteIntoSelection;
    procs.LoadSelectionFromChannel = LoadSelectionFromChannel;
    procs.SaveSelectionToChannel = SaveSelectionToChannel;
    procs.GetTransparencyFillFlag = GetTransparencyFillFlag;
    // What is painted goes into the channels at once, and each stroke asks for its brush.
    procs.SyncSessionPixels = [](DocumentRef) {};
    procs.NotifyBrushChanged = [] {};
    procs.PrepareNewPaintObject = [] { PutDownFloat(host->GetPaintEditDocument()); };
    procs.GetPaintCursorPreference = [] { return State<PaintCommands>().cursor; };
    procs.SetPaintCursorPreference = [](PaintCursor cursor) { State<PaintCommands>().cursor = cursor; };
}

// The commands of paint mode: selections kept in channels, and what the user prefers.
#include "Core/API/Alerts.h"
#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/ChannelsPalette.h"
#include "Platform/Host/Desk/Paint/Paint.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/WholePictures.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <utility>

namespace {
struct PaintCommands {
    PaintCursor cursor = kPaintCursorTool;
};

PaintDocument* Edited() {
    return FindPaintDocument(GetPaintEditDocument());
}

// The last channel of an image, which undo takes away.
class AddedChannel : public UndoRecord {
public:
    AddedChannel(ImageRef image, const ImageChannel& channel) : image(image), channel(channel) { Add(); }
    ~AddedChannel() override {
        if (!isAdded) DisposeChannel(channel.channel);
    }
    void Undo() override {
        channel = std::exchange(image->channels[--image->channelCount], {});
        isAdded = false;
        if (Edited() && Edited()->info.image == image)
            RemoveChannelState(Edited()->info, image->channelCount);
    }
    void Redo() override { Add(); }

private:
    void Add() {
        image->channels[image->channelCount++] = channel;
        isAdded = true;
        if (Edited() && Edited()->info.image == image)
            AddChannelState(Edited()->info, image->channelCount - 1);
    }

    ImageRef image;
    ImageChannel channel;
    bool isAdded = false;
};

// Tells why itself, so that whoever asked has nothing left to report.
Status Refuse(const char* action, const std::string& reason) {
    ReportError(kBadParameter, action, reason.c_str());
    return kUserCanceled;
}

bool HasChannel(const ImageDoc& image, const char* name) {
    return std::any_of(image.channels, image.channels + image.channelCount,
                       [name](const ImageChannel& channel) { return std::strcmp(channel.name, name) == 0; });
}

Status SaveSelectionToChannel() {
    PaintDocument* edited = Edited();
    if (!edited || edited->info.selectionKind == kSelectionNone) return kBadParameter;
    if (edited->info.image->channelCount >= kMostImageChannels)
        return Refuse("save the selection", "the image can't have more channels");
    return ChangePaint("Save Selection", [&](AnyBlock*) {
        PutDownFloat(GetPaintEditDocument());
        const Channel* selection = FindChannel(edited->info.selectionChannel);
        if (!selection) return kBadParameter;
        PreparePixelChange(GetPaintEditDocument());
        ImageDoc& image = *edited->info.image;
        ImageChannel added = {
            AddChannel(std::make_unique<Channel>(*selection)), 1, {}, 255, 0, 0, 128, ++image.nextChannelId};
        // A change of the colour mode may have moved the others away from their numbers.
        int32_t number = image.channelCount;
        do std::snprintf(added.name, sizeof added.name, "#%d", ++number);
        while (HasChannel(image, added.name));
        RecordUndo(std::make_unique<AddedChannel>(edited->info.image, added));
        return kNoError;
    });
}

// The user names the channel; the newest one is offered.
Status LoadSelectionFromChannel() {
    PaintDocument* edited = Edited();
    if (!edited || edited->info.image->channelCount <= edited->info.colorChannelCount) return kBadParameter;
    const ImageDoc& image = *edited->info.image;
    char name[64];
    std::snprintf(name, sizeof name, "%s", image.channels[image.channelCount - 1].name);
    if (!AskForText("Take the selection from the channel:", "OK", "Cancel", name, sizeof name,
                    "Load Selection"))
        return kUserCanceled;
    std::string names;
    for (int32_t i = edited->info.colorChannelCount; i < image.channelCount; ++i) {
        names += (names.empty() ? "" : ", ") + std::string(image.channels[i].name);
        if (std::strcmp(image.channels[i].name, name) != 0) continue;
        const DocumentRef document = GetPaintEditDocument();
        return ChangePaint("Load Selection", [&](AnyBlock* step) {
            PutDownFloat(document);
            const Status status = NewSelectionStep(document, step);
            if (status == kNoError)
                SelectPixels(*edited,
                             AddChannel(std::make_unique<Channel>(*FindChannel(image.channels[i].channel))));
            return status;
        });
    }
    return Refuse("load the selection",
                  "there is no channel \"" + std::string(name) + "\"; there are: " + names);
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
    DoesNothing(procs.SyncSessionPixels);
    procs.NotifyBrushChanged = [] {};
    procs.PrepareNewPaintObject = StopPainting;
    procs.ToggleTransparencyPreview = [](DocumentRef document) {
        if (ImageDocInfo* info = GetImageDocInfo(document))
            info->transparencyPreview = !info->transparencyPreview;
        RedrawPaintDocument(document);
    };
    procs.GetPaintCursorPreference = [] { return State<PaintCommands>().cursor; };
    procs.SetPaintCursorPreference = [](PaintCursor cursor) {
        State<PaintCommands>().cursor = cursor;
        TellPaintModule(kMsgPaintSetCursorKind, &cursor);
    };
}

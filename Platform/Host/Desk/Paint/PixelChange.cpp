#include "Platform/Host/Desk/Paint/PixelChange.h"

#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/WholePictures.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

namespace {
PixelRect ChangedTiles(const Channel& now, const Channel& before) {
    PixelRect all{now.Height(), now.Width(), 0, 0};
    for (int32_t tile = 1; tile <= now.CountTiles(); ++tile) {
        if (now.SharesTile(before, tile)) continue;
        const PixelRect rect = now.TileRect(tile);
        all = {std::min(all.top, rect.top), std::min(all.left, rect.left), std::max(all.bottom, rect.bottom),
               std::max(all.right, rect.right)};
    }
    return all;
}

class PixelChange : public UndoRecord {
public:
    PixelChange(DocumentRef document, ReplacedPixels&& replaced)
        : object(FindPaintDocument(document)->object) {
        const ImageDocInfo& info = FindPaintDocument(document)->info;
        const bool isFloating = info.selectionKind == kSelectionFloating;
        for (ReplacedChannel& channel : replaced)
            others.push_back({isFloating ? info.channels[channel.index].floatChannel
                                         : info.image->channels[channel.index].channel,
                              channel.pixels});
        NoteNewLook(object);
        if (isFloating) RedrawPaintDocument(document);
        for (const auto& [reference, pixels] : others)
            if (!isFloating) RedrawPaintArea(document, ChangedTiles(*FindChannel(reference), pixels));
    }

    // A stroke beside the image touches none of its pixels.
    bool IsAny() const {
        return std::ranges::any_of(others, [](const auto& other) {
            return !IsEmpty(ChangedTiles(*FindChannel(other.first), other.second));
        });
    }

    // Undo and redo are the same exchange. A channel may be gone with its image.
    void Undo() override {
        for (auto& [reference, pixels] : others) {
            Channel* channel = FindChannel(reference);
            if (!channel) continue;
            const Channel present = *channel;
            *channel = pixels;
            pixels = present;
        }
        InvalidateObject(object, false);
    }
    void Redo() override { Undo(); }
    size_t Size() const override {
        size_t bytes = 0;
        for (const auto& [reference, pixels] : others) bytes += pixels.BytesApartFrom(FindChannel(reference));
        return bytes;
    }

private:
    ObjectRef object; // that shows the pixels, if any
    std::vector<std::pair<ChannelRef, Channel>> others;
};
} // namespace

bool RecordPixelChange(DocumentRef document, ReplacedPixels&& replaced) {
    auto change = std::make_unique<PixelChange>(document, std::move(replaced));
    const bool isAny = change->IsAny();
    if (isAny) RecordUndo(std::move(change));
    return isAny;
}

Status RunFilter(PluginRef filter, DocumentRef document, const FilterOptions& options,
                 FilterValues* recorded) {
    PreparePixelChange(document);
    ReplacedPixels replaced;
    const Status status = RunFilter(filter, document, options, recorded, replaced);
    if (status == kNoError) RecordPixelChange(document, std::move(replaced));
    return status;
}

Status RunFilter(PluginRef filter, ObjectRef picture, const FilterOptions& options) {
    if (const Status status = BeginUndoableChange()) return status;
    const DocumentRef document = OpenPicture(picture);
    const Status status = EndUndoableChange(RunFilter(filter, document, options));
    ClosePicture(document);
    return status;
}

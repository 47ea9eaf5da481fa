#include "Platform/Host/Paint/PixelChange.h"

#include "Platform/Host/Tables.h"
#include "Platform/Host/Undo/Undo.h"

#include <utility>

namespace {
class PixelChange : public UndoRecord {
public:
    PixelChange(const PaintDocument& document, ReplacedPixels&& replaced) : object(document.object) {
        const ImageDocInfo& info = document.info;
        host->InvalidateObject(object, false);
        const bool isFloating = info.selectionKind == kSelectionFloating;
        for (ReplacedChannel& channel : replaced)
            others.push_back({isFloating ? info.channels[channel.index].floatChannel
                                         : info.image->channels[channel.index].channel,
                              channel.pixels});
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
        host->InvalidateObject(object, false);
    }
    void Redo() override { Undo(); }

private:
    ObjectRef object; // that shows the pixels, if any
    std::vector<std::pair<ChannelRef, Channel>> others;
};
} // namespace

void RecordPixelChange(DocumentRef document, ReplacedPixels&& replaced) {
    RecordUndo(std::make_unique<PixelChange>(*FindPaintDocument(document), std::move(replaced)));
}

// Changes of a raster document that can be undone, and new selections among them.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Pixels.h"
#include "TOOLPROJ/brushwork/Module.h"

#include <functional>
#include <vector>

struct PaintContext {
    PaintContext(DocumentRef document, const PaintUtilsSuite* utils, const PaintSessionSuite* session)
        : document(document), utils(utils), session(session) {}
    explicit PaintContext(const PaintBegin& press)
        : PaintContext(press.document, press.utils, press.session) {}

    ImageDocInfo& Info() const { return *host->GetImageDocInfo(document); }

    DocumentRef document;
    const PaintUtilsSuite* utils;
    const PaintSessionSuite* session;
};

// For commands. Outside paint mode nothing happens.
Status WithEditedDocument(const std::function<Status(const PaintContext&)>& work);

// The work leaves its undo step, if it has one; after a failure all that it recorded is taken back.
Status RunPaintChange(const PaintContext& paint, const std::function<Status(AnyBlock* step)>& work);

// A change of its own, when the selection floats.
Status PutDownFloat(const PaintContext& paint);

class PaintProgress {
public:
    PaintProgress(const PaintContext& paint, int32_t title) : paint(paint) {
        paint.session->BeginPaintProgress(paint.document, LoadResString(title));
    }
    ~PaintProgress() { paint.session->EndPaintProgress(paint.document); }
    PaintProgress(const PaintProgress&) = delete;
    PaintProgress& operator=(const PaintProgress&) = delete;

    // Not 0 when the work is to stop.
    Status Tell(int32_t done, int32_t total) const {
        paint.session->UpdatePaintProgress(paint.document, done, total);
        return paint.session->CheckPaintContinue(paint.document);
    }

private:
    const PaintContext& paint;
};

enum SelectionMode { kNewSelection = 1, kAddToSelection, kSubtractFromSelection, kIntersectSelection };

// Has a mask built in a new channel that is all 0, and merges it with the selection.
Status CommitNewMask(const PaintContext& paint, SelectionMode mode, AnyBlock* step,
                     const std::function<Status(ChannelRef mask)>& build);
// A shape without area leaves nothing selected, or when it was to be added or taken away, changes nothing.
Status CommitEmptyShape(const PaintContext& paint, SelectionMode mode, AnyBlock* step);

std::vector<ChannelRef> TargetedChannels(const ImageDocInfo& info);

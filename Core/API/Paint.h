// Paint mode: what the host offers beside the suites of PaintSession.h and Brushes.h.
#pragma once

#include "Core/API/Types.h"

struct ImageDocInfo;

// What the pointer shows while a paint tool is chosen.
enum PaintCursor : int16_t { kPaintCursorTool = 1, kPaintCursorPrecise = 2, kPaintCursorBrush = 3 };

struct PaintProcs {
    // The raster document that is being edited, 0 when none is.
    DocumentRef (*GetPaintEditDocument)();
    // Its description, which may be written; null when the document has none.
    ImageDocInfo* (*GetImageDocInfo)(DocumentRef document);
    // Stores what is still in work copies, so that the channels hold the present pixels.
    void (*SyncSessionPixels)(DocumentRef document);
    // Whether painting may change the transparency, which then bounds a fill as a colour does.
    bool (*GetTransparencyFillFlag)(DocumentRef document);
    void (*ToggleTransparencyPreview)(DocumentRef document);

    PaintCursor (*GetPaintCursorPreference)();
    void (*SetPaintCursorPreference)(PaintCursor cursor);
    // Another brush is about to become the current one, or has been changed.
    void (*NotifyBrushChanged)();

    // The pixel clipboard. A copy is kept at a resolution in pixels an inch.
    Status (*CutSelection)();
    Status (*CopySelection)(Fixed resolution);
    Status (*PasteClipboard)();
    Status (*PasteIntoSelection)();

    // Dialogs of the host's own.
    Status (*LoadSelectionFromChannel)();
    Status (*SaveSelectionToChannel)();
    Status (*RunFreeformTransform)(); // of the floating selection

    // Before an object is made from pixels: ends what is being done with the selection.
    void (*PrepareNewPaintObject)();
};

struct PaintGlobals {};

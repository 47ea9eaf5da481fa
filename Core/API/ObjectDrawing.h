// Drawing single objects, and recording what is drawn.
//
// Everything is drawn through the view's replaceable tables, so that a module that puts its own procedures
// there sees each line, fill and run of text.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// Drawing that is kept to be played back: as a picture in a line end, or turned into objects.
using RecordingRef = Reference<struct RecordingKind>; // 0 for none

struct ObjectDrawingProcs {
    // Draws one object with its members inside the open drawing bracket.
    void (*DrawObject)(ObjectRef object);

    // The host's handles around an object.
    void (*DrawStandardHandles)(ObjectRef object);

    // Between the two, drawing in the current view builds a new object, which comes back with the drawing's
    // attributes and lies on the current layer; -1 when nothing was drawn.
    void (*BeginShapeRecording)();
    ObjectRef (*EndShapeRecording)();

    // A recording of its own: make it, start it, draw, end it; then take it as a block with CloseRecording,
    // or as objects. 0 without memory.
    RecordingRef (*NewRecording)();
    Status (*StartRecording)(RecordingRef recording);
    Status (*EndRecording)(RecordingRef recording);

    // The recorded drawing; the caller frees the block. The recording is gone.
    AnyBlock (*CloseRecording)(RecordingRef recording);

    // Makes the drawing into objects of the document and answers their count and references; the caller frees
    // the block. The recording is gone.
    Block<ObjectRef> (*RecordingToObjects)(RecordingRef recording, int32_t* count);

    // Plays a metafile into an open recording, its frame at the zero point of the page. Bitmaps are left out.
    Status (*PlayEnhancedMetafile)(HENHMETAFILE metafile, RecordingRef recording);

    // An object that shows a QuickDraw picture; -1 when the data is none.
    ObjectRef (*NewPictureObject)(const void* picture, int32_t size);
};

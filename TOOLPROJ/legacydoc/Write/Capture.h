#pragma once

#include "Core/API/Drawing.h"
#include "TOOLPROJ/kits/clips/ShapeClips.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

// As long as it lives, each shape that the current view draws becomes a record. One at a time.
class DrawingCapture {
public:
    explicit DrawingCapture(Writer& writer);
    ~DrawingCapture();
    DrawingCapture(const DrawingCapture&) = delete;
    DrawingCapture& operator=(const DrawingCapture&) = delete;

    // False when somebody else has taken the view over.
    explicit operator bool() const;

    Writer& writer;
    const ViewDrawProcs savedProcs;
    ShapeClips clips;

private:
    Fixed scaleH = kFixedOne, scaleV = kFixedOne;
};

#pragma once

#include "TOOLPROJ/kits/clips/ShapeCatcher.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

// As long as it lives, each shape that the current view draws becomes a record.
struct DrawingCapture : ShapeCatcher {
    explicit DrawingCapture(Writer& writer);

    Writer& writer;
};

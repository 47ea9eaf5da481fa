// Turns the coverage of a stroke into pixels of the foreground colour.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Exchange.h"

struct StrokePaint {
    PaintModeEngine mode;
    DissolvePattern dissolve;
    bool erases; // where the image has transparency, that is lowered instead of raised
};

// The tile is the record's paintRect. It sees to the selection itself.
Status CompositeStrokeTile(FilterRecord& record, const StrokePaint& paint, const ShortRect& tile);

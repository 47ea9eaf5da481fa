// Turns the coverage of a stroke into pixels from another place of the image.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Exchange.h"

struct ClonePaint {
    PaintModeEngine mode;
    DissolvePattern dissolve;
    int32_t down, right; // from a pixel to its source
};

// What has no source in the image stays as it is. A floating selection takes the image beneath it.
Status CloneApplyTile(FilterRecord& record, const ClonePaint& paint, const ShortRect& tile);

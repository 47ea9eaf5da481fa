// All tools of the module.
#pragma once

#include "TOOLPROJ/brushwork/Frame/PaintTool.h"

extern const PaintTool kWand, kRectangleMarquee, kOvalMarquee, kRowMarquee, kColumnMarquee, kLasso,
    kRemoteMover, kPencil, kEraser, kMarker, kPaintbrush, kAirbrush, kNeon, kBucket, kBlend, kBlur, kSharpen,
    kRubberStamp, kSmudge, kDodge, kBurn, kSponge;

Status RegisterPaintTools();
void SavePaintToolOptions();
void GetPaintToolEntry(PluginEntryRequest& request);

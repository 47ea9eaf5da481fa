// What a filter asks about the raster document that it works on.
#pragma once

#include "Core/API/Channels.h"

// The transparency channel, 0 when the image has none.
ChannelRef GetImageMaskChannel(DocumentRef document);

// How many channels are switched on for editing.
struct TargetChannels {
    int16_t colors = 0;
    int16_t extra = 0;
};
TargetChannels CountTargetChannels(DocumentRef document);

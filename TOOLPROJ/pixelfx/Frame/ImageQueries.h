// What a filter asks about the raster document that it works on.
#pragma once

#include "Core/API/Channels.h"
#include "Core/API/FilterRecord.h"

#include <vector>

// The transparency channel, 0 when the image has none.
ChannelRef GetImageMaskChannel(DocumentRef document);

// The filtered planes whose channel is switched on for editing. The host hands over the other colours too,
// since some filters read them all, but changes of those are lost.
std::vector<int32_t> EditedPlanes(const FilterRecord& record);

// The palette that says which channels of the painted image are edited, and which are shown.
#pragma once

#include "Core/API/PaintSession.h"

void ShowChannelsPalette();
void UpdateChannelsPalette(); // if it is open

// The image has got, or lost, its last channel.
void AddChannelState(ImageDocInfo& info, int32_t index);
void RemoveChannelState(ImageDocInfo& info, int32_t index);

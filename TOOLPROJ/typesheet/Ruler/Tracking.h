// Dragging along a strip while the button is held.
#pragma once

#include "TOOLPROJ/typesheet/Ruler/Strip.h"

#include <functional>

// Calls back with each new place of the pointer, in the strip's pixels.
void FollowPointer(const Strip& strip, const std::function<void(POINT)>& moved);

struct MarkerDrag {
    int32_t picture;
    int width, height;
    int least, most; // pixels along the strip
    bool isRemovable = false;
    std::optional<int> firstLineOffset = {}; // that marker moves along, at this distance
};

struct MarkerDrop {
    Fixed position;
    bool isOffRuler;
};

// Shows the marker and a line across the document meanwhile. Nothing comes back when the pointer didn't move.
std::optional<MarkerDrop> TrackRulerMarker(const Strip& strip, const MarkerDrag& drag);

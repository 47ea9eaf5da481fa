// The round control of the Emboss dialog: its handle lies in the direction of the light, the farther from the
// middle the higher the relief.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Dialog.h"

struct DialogDrawing;

struct Light {
    double angle;  // degrees, counter-clockwise from the right
    double height; // 1 to 32
};

void DrawEmbossDial(const DialogDrawing& drawing, const Light& light);

// What happens while the light is dragged: Change with each new light, Restart of the preview now and then,
// and PreviewIdle in between. A status other than 0 ends the drag.
class DialTracker {
public:
    virtual ~DialTracker() = default;
    virtual void Change(const Light& light) = 0;
    virtual Status Restart() = 0;
    virtual Status PreviewIdle() = 0;
};

// Follows the pointer until its button is released.
Status TrackEmbossDial(HWND dialog, int32_t item, const Light& start, DialTracker& tracker);

enum { kOverDialCursor = 5008, kDragHandleCursor = 5009, kTurnLightCursor = 5010 };

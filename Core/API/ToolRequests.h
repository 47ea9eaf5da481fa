// What one module asks of another, through CallTool with the index of the tool code that stands above each
// group, and what modules tell each other with SendNotification. A missing module answers -1 and leaves the
// record as it was.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// 'filt', raster filters: run a command on the image being painted. No record.
constexpr uint32_t kMsgRunColorRange = 0xb00000d;
constexpr uint32_t kMsgRunFeather = 0xb00000e;

// 'Xfrm', transformation palette: an object's or rectangle's box as the palette would show it. Answers 1 when
// it did.
constexpr uint32_t kMsgQueryObjectBox = 0xb000039;
struct ObjectBoxRequest {
    ObjectRef object;
    int16_t anchor, mode;
    FixedRect* box;
};
constexpr uint32_t kMsgQueryRectBox = 0xb00003a;
struct RectBoxRequest {
    FixedRect bounds;
    const Matrix* matrix; // null for none
    int16_t anchor, mode;
    FixedRect* box;
};

// 'DIMN', dimensions: computes one anew after its record was changed; another result than 0 is a failure.
constexpr uint32_t kMsgRecalculateDimension = 0xb00001f;
struct DimensionRequest {
    ObjectRef object;
    int32_t result;
};

// 'DROP', an eyedropper that may be loaded: the tool that others forward their events to.
constexpr uint32_t kMsgGetForwardTool = 0xb000009;
struct ForwardToolRequest {
    ListenerRef tool;
    int32_t kind; // 1
};

// 'pain', the brushes palette.
constexpr uint32_t kMsgShowBrushesPalette = 0x3000003;
constexpr uint32_t kMsgGetBrushPaletteState = 0x5000065;
constexpr uint32_t kMsgSetBrushPopupMenu = 0x5000066;  // params MenuRef
constexpr uint32_t kMsgSetBrushPopupValue = 0x5000067; // params int32_t
constexpr uint32_t kMsgSetBrushSlider = 0x5000068;     // params int32_t
constexpr uint32_t kMsgSetBrushSliderName = 0x5000069; // params char
constexpr uint32_t kMsgSelectBrush = 0x500006a;        // params int16_t, which comes back within the list
constexpr uint32_t kMsgShowBrushPicker = 0x500006b;    // params HWND of the control that shows the brush
struct BrushPaletteState {
    int16_t slider, popupValue, brush;
};

// 'pain', commands that the host has in its own menus and sends with kMsgRunMenuCommand.
constexpr int32_t kBrushesPaletteCommand = 1;
constexpr int32_t kChannelMaskCommand = 7247; // a new channel from the selection

// The host's module variable with this code and the key 0 has the paint object being edited as its value.
constexpr OwnerCode kPaintObjectVariable = FourCC("pobj");

// Notifications between modules.
constexpr uint32_t kNotifyGradientEdited = 0x2c000040; // params ObjectRef

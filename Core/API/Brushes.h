// Brushes of the paint tools: the host computes, draws and stores them, the paint module keeps the list.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

using BrushRef = Reference<struct BrushKind>; // 0 is none

constexpr int16_t kBrushKindSampled = 0;  // has the shape of a channel
constexpr int16_t kBrushKindComputed = 1; // an ellipse

struct BrushInfo {
    int16_t kind;
    ShortRect bounds; // in pixels, from 0, 0; set by the host
    int16_t unused[2];
    int16_t spacing;   // from dab to dab in percent of the diameter, 0 for none
    int16_t angle;     // degrees
    int16_t diameter;  // pixels
    int16_t hardness;  // percent
    int16_t roundness; // percent
    int16_t antiAlias; // of a sampled brush
};
static_assert(sizeof(BrushInfo) == 26);

// Asks the paint module for a brush of its list.
constexpr uint32_t kMsgGetBrush = 0x20000009;
struct BrushRequest {
    int32_t number; // from 1
    BrushRef brush; // answered; the module's
};

// "ZV Brush Suite", version 1.
struct BrushSuite {
    Status (*NewBrush)(BrushRef* brush, const BrushInfo* info);
    // Takes the eight-bit channel over when it succeeds.
    Status (*NewBrushFromChannel)(BrushRef* brush, ChannelRef shape);
    void (*DisposeBrush)(BrushRef brush);

    void (*GetBrushInfo)(BrushRef brush, BrushInfo* info);
    // A computed brush is computed anew; a sampled one takes the spacing and anti-alias.
    Status (*SetBrushInfo)(BrushRef brush, const BrushInfo* info);
    ChannelRef (*GetBrushChannel)(BrushRef brush); // the brush's shape; stays its own

    // Draw a brush into the middle of a rectangle, black at 255.
    void (*DrawBrushShape)(HDC context, BrushRef brush, const RECT* rect, int32_t strength);
    void (*DrawBrushInfoShape)(HDC context, const BrushInfo* info, const RECT* rect, int32_t strength);

    int32_t (*GetBrushWriteSize)(BrushRef brush);
    Status (*WriteBrush)(StreamRef stream, BrushRef brush);
    Status (*ReadBrush)(StreamRef stream, BrushRef* brush);
};

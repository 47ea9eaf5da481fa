// What the host and the module that owns chains and wraps agree on beyond Text.h.
//
// A chain is frames that share one story, each holding its own stretch of it. It ends in an overflow frame,
// which lies nowhere and keeps what fits in no other; GetNextObject of the first frame names it.
#pragma once

#include "Core/API/Links.h"
#include "Core/API/TextRecords.h"

constexpr OwnerCode kToolCodeTextkit = FourCC("TexU");

// TextRecord.flags.
constexpr uint32_t kTextBeginsInParagraph = 0x10000; // the frame's first line isn't its paragraph's first
constexpr uint32_t kTextGoesOn = 0x20000;            // later frames of the chain hold characters
constexpr uint32_t kTextInsideShape = 0x40000;       // its wrap shape is the inside of a shape
constexpr uint32_t kTextKeepsFrame = 0x80000;        // it stays a flow text even when all of it fits

constexpr int16_t kOverflowExtent = 30000; // TextFlowLinks.extent of an overflow frame

// Keys of the module's object links.
constexpr int16_t kWrapLinkKey = 0;
constexpr int16_t kFlowLinkKey = 1;

// RewrapObjectsParams.mode
constexpr int16_t kWrapInside = 0;
constexpr int16_t kWrapAround = 1;

// The mask of RelayoutTextObject: the frame grows with its words from now on, or doesn't, as kInfoFirst says.
constexpr uint32_t kLayoutOfFrame = 0x40;

// What GetTextWrapState answers. SetTextWrapState keeps nothing: it has the host look again at which texts
// keep away from which objects.
constexpr int16_t kWrapStateNone = 0;
constexpr int16_t kWrapStateAround = 1;
constexpr int16_t kWrapStateInside = 2;
constexpr int16_t kWrapStateSlanted = 3;

// The modes of kMsgFlowTextObject. Any other takes the extent of a flow text from its bounds.
constexpr int16_t kFlowFromEditedFrame = 2;
constexpr int16_t kFlowResized = 4; // a text flows as long as it doesn't fit its bounds
constexpr int16_t kFlowNothing = 6;
constexpr int16_t kFlowAlways = 7;

constexpr intptr_t kCheckAndRepairChain = 2; // params of kMsgCheckTextChain

// HostGlobals.textToolMode while TextToolClick is to make a frame that keeps its size and may stay empty.
constexpr int16_t kTextToolMakesFrames = 2;

// HostGlobals.flowBarFlags
constexpr uint32_t kFindsTextFrames = 0x1; // FindObjectAtPoint is asked for a frame
constexpr uint32_t kWithoutFlowBars = 0x40000000;

// An object that repels text has a link of its own with this record. Distances are whole points; negative
// ones let the text come closer.
constexpr OwnerCode kRepelOwner = FourCC("TEXT");
constexpr int16_t kStandOffKey = 3;
struct StandoffRecord {
    int32_t top, bottom, left, right;
    int32_t byteOrder; // kNativeStandoffs once the record has the machine's order
    int32_t reserved[5];
};
static_assert(sizeof(StandoffRecord) == 40);
constexpr int32_t kNativeStandoffs = 2;

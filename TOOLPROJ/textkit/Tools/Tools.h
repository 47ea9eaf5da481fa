// The toolbox tools and the flow bars.
#pragma once

#include "Core/API/CurveFlowSuite.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/textkit/Chains/Chains.h"

namespace textkit {

void InstallTools();

// What the tools answer alike: their names and their help. False for other events.
bool TellToolName(uint32_t event, void* params, TextId name, TextId statusText);

// -1 when there is none, or no document.
ObjectRef FrameUnder(const ToolPointer& pointer);

// Texts on paths have chains of their own module's.
bool IsPathText(ObjectRef object);
struct CurveFlow : AcquiredSuite<CurveFlowSuite> {
    CurveFlow() : AcquiredSuite(CurveFlowSuite::kName, CurveFlowSuite::kVersion) {}
};

// The neighbours of a frame or of a path text; empty when it is in no chain.
struct Neighbours {
    ObjectRef previous, next;
};
std::optional<Neighbours> FlowRecordOf(ObjectRef object);

// All of its chain from the first on, with what takes the overflow; or the object alone.
std::vector<ObjectRef> FlowOf(ObjectRef object);

// Whether a frame of the chain may not be changed: linking and unlinking move text through all of them.
bool IsFlowLocked(ObjectRef object);

// Whether lines run down, the first one at the right.
bool IsVertical(uint32_t textFlags);

// Until the button is released: arrows along a chain, and an outline round an object. Either may be -1.
void ShowLinksWhilePressed(ObjectRef chained, ObjectRef outlined);

uint8_t TextObjectTool(ListenerRef tool, void* auxData, uint32_t event, void* params);
uint8_t VerticalTextObjectTool(ListenerRef tool, void* auxData, uint32_t event, void* params);
uint8_t TextLinkTool(ListenerRef tool, void* auxData, uint32_t event, void* params);
uint8_t TextUnlinkTool(ListenerRef tool, void* auxData, uint32_t event, void* params);
uint8_t LinkInfoTool(ListenerRef tool, void* auxData, uint32_t event, void* params);

constexpr uint32_t kMsgToolCursorMoved = 0x300000e;
constexpr uint32_t kNotifyTextFlowChanged = 0x1d00000e; // ObjectRef*, or null
constexpr uint32_t kNotifyTextToolEvent = 0x2c000031;

void NewLinkToolState();
void LinkFrameCommand(const ObjectList& list);

// The frame of the information is in pixels.
void DrawFlowBar(const TextObjectInfo& info);

// 1 when the point is on the tab of the text's bar: the next click then places a frame for it to go on in.
int32_t FlowBarHit(ObjectRef text, ShortPoint viewPoint);
uint8_t FlowBarTracker(ListenerRef tracker, void* auxData, uint32_t message, void* params);

} // namespace textkit

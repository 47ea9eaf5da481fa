// The Text Object tools: the host's text tool makes the frame, which becomes a flow text at once.
#include "Core/API/Drawing.h"
#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/textkit/Tools/Tools.h"

#include <algorithm>

namespace textkit {

namespace {

constexpr OwnerCode kHostTextTool = FourCC("TEXT");
constexpr uint32_t kForwardedEvents[] = {
    kMsgToolAdjustCursor, kMsgToolDeselect, kMsgToolKey,        kMsgEditObject,         kMsgToolCursorMoved,
    kMsgTrackerEnd,       kMsgIdle,         kMsgSwapObjectData, kNotifyTextFlowChanged,
};

// params of kNotifyTextToolEvent
struct FlowMarks {
    PageRef page;
    LayerRef layer; // counts when there is no page
    int16_t isSet;
};

ListenerRef FindHostTextTool() {
    return host->FindToolboxTool(kHostTextTool);
}

void SetChainObjectFlag(ObjectRef object, bool isSet) {
    constexpr uint32_t kMark = 0x1;
    Chain chain = ChainOf(object);
    chain.pop_back();
    for (const ObjectRef frame : chain)
        host->SetObjectFlags(frame, (host->GetObjectFlags(frame) & ~kMark) | (isSet ? kMark : 0));
}

void MarkFlowsOnLayer(LayerRef layer, bool isSet) {
    for (int32_t i = 1; i <= Pages().CountLayerObjects(layer); i++)
        if (const ObjectRef object = Pages().GetNthLayerObject(layer, i); IsFlowText(object))
            SetChainObjectFlag(object, isSet);
}

void MarkFlowsOnPage(const FlowMarks& marks) {
    if (!marks.page && marks.layer) MarkFlowsOnLayer(marks.layer, marks.isSet);
    for (int32_t i = 1; marks.page && i <= Pages().CountPageLayers(marks.page); i++)
        MarkFlowsOnLayer(Pages().GetNthPageLayer(marks.page, i), marks.isSet);
}

void KeepFrame(ObjectRef object) {
    ChainChange change({object});
    if (const FrameText text(object); text) {
        text->flags |= kTextKeepsFrame;
        text.Store();
    }
    FlowTextObject(object, 1, change);
}

void TextObjectClick(const ToolPointer& pointer, bool isVertical) {
    OwnerCode code = kHostTextTool;
    host->SendToolEvent(kMsgTrackerCancel, &code);
    const UndoGroup oneStep;
    {
        const ReplacedValue mode(hostGlobals->textToolMode, kTextToolMakesFrames);
        if (isVertical) host->SetVerticalTextMode(1);
        host->TextToolClick(host->DocumentToViewPoint(pointer.point), pointer.modifiers);
        if (isVertical) host->SetVerticalTextMode(0);
    }
    const ObjectRef object = hostGlobals->currentView->editedObject;
    if (object == kNoObject) return;
    host->DeselectAll();
    host->LeaveTextEditing();
    if (!IsFlowText(object)) KeepFrame(object);
    host->AddToSelection(object); // nothing else shows an empty frame
}

bool TakeEvent(uint32_t event, void* params, bool isVertical) {
    if (event == kMsgToolMouseDown || event == kMsgToolDoubleClick) {
        TextObjectClick(*static_cast<ToolPointer*>(params), isVertical);
        return true;
    }
    if (event == kMsgToolAdjustCursor && isVertical) {
        host->AdjustVerticalTextCursor(static_cast<ToolPointer*>(params), true);
        return true;
    }
    if (std::ranges::count(kForwardedEvents, event) == 0) return false;
    const bool isTaken = host->SendToolMessage(FindHostTextTool(), event, params);
    return isTaken || event != kMsgToolKey; // a key that no text takes is for the selected objects
}

} // namespace

uint8_t TextObjectTool(ListenerRef, void*, uint32_t event, void* params) {
    if (event != kNotifyTextToolEvent)
        return TakeEvent(event, params, false) ||
               TellToolName(event, params, kTextObjectTool, kTextObjectStatus);
    MarkFlowsOnPage(*static_cast<FlowMarks*>(params));
    return 1;
}

uint8_t VerticalTextObjectTool(ListenerRef, void*, uint32_t event, void* params) {
    return TakeEvent(event, params, true) ||
           TellToolName(event, params, kTextVerticalTool, kTextVerticalStatus);
}

} // namespace textkit

// The module's entry.
#include "TOOLPROJ/textkit/Chains/Chains.h"
#include "TOOLPROJ/textkit/Flow/Flow.h"
#include "TOOLPROJ/textkit/Tools/Tools.h"
#include "TOOLPROJ/textkit/Wrap/Wrap.h"
#include "TOOLPROJ/textkit/Wrap/WrapLink.h"

#include <new>

namespace textkit {

namespace {

constexpr uint32_t kMsgSelectLinkMembers = 0x6008000;

// Several messages carry numbers in place of addresses.
int32_t NumberIn(const void* parameter) {
    return int32_t(reinterpret_cast<intptr_t>(parameter));
}

void Install() {
    state = {};
    InstallTools();
    InstallMenus();
}

void TakeWrapLinkMessage(uint32_t message, const LinkMessageParams& params) {
    switch (message) {
    case kMsgObjectChangeBegin:
        return BeginMovingAlong(params);
    case kMsgObjectChangeEnd:
        return MoveAlong(params);
    case kMsgObjectsDuplicated:
        return WrapLinksForDuplicates(params);
    case kMsgLinkedObjectEdited:
    case kMsgLinkedObjectOperation:
    case kMsgLinkedObjectChanged:
        if (!hostGlobals->changeTrackingOff) ScheduleRewrap(ReadWrapLink(params.link).Text());
        return;
    case kMsgLinkedObjectRemoved:
        LinkObjectsShownOrRemoved(params, false);
        if (!params.isPresent) SuspendLinksOfObject(params.object);
        return;
    case kMsgLinkedObjectDisposed:
        return LinkObjectsShownOrRemoved(params, true);
    case kMsgSelectLinkMembers:
        return SelectLinkMembers(params);
    case kMsgLinkedObjectsExchanged:
        return ReplaceLinkMember(params);
    }
}

void TakeLinkMessage(uint32_t message, const LinkMessageParams& params) {
    if (message == kMsgLinkedObjectsExchanged && params.pairCount > 0) return; // a text follows no pieces
    if (params.key == kWrapLinkKey) return TakeWrapLinkMessage(message, params);
    if (message == kMsgLinkedObjectRemoved) ChainObjectsShown(params);
    if (message == kMsgLinkedObjectsExchanged) ReplaceFrame(params.object, params.other);
}

// The messages without an answer.
void TakeMessage(uint32_t message, void* auxData, void* params) {
    switch (message) {
    case kMsgInstall:
        return Install();
    case kMsgCheckTextChain:
        if (NumberIn(params) == kCheckAndRepairChain) RepairChainOf({NumberIn(auxData)});
        return;
    case kMsgTextObjectRestored:
        return hostGlobals->internalTextChange ? RepairChainOf({NumberIn(params)})
                                               : QueueChainRepair({NumberIn(params)});
    case kMsgRebuildTextChains:
        return RebuildChains(0);
    case kMsgRebuildTextChainsFrom:
        return RebuildChains(int16_t(NumberIn(params)));
    case kMsgRebuildTextChainsAfterLoad:
        return RebuildChains(1);
    case kMsgLayoutLinkedText:
        return LayoutLinkedText(*static_cast<TextLayoutRequest*>(params)->text);
    case kMsgReflowChainTo: {
        const auto& request = *static_cast<ReflowChainParams*>(params);
        ReflowChainTo(hostGlobals->currentView->editedObject, request.position,
                      request.oldLength ? request.newLength - request.oldLength : 0);
        return;
    }
    case kMsgFlowTextObject:
        HandleFlowText({NumberIn(params)}, int16_t(NumberIn(auxData)));
        return;
    case kMsgFlowTextObjectQuiet: {
        const QuietChange quiet;
        HandleFlowText({NumberIn(params)}, int16_t(NumberIn(auxData)));
        return;
    }
    case kMsgSetTextFlowMode:
        state.textFlowMode = int16_t(NumberIn(params));
        return;
    case kMsgLinkFrameCommand:
        return LinkFrameCommand(*static_cast<ObjectList*>(params));
    case kMsgDrawTextFlowBar:
        if (FlowBarsShown()) DrawFlowBar(*static_cast<TextObjectInfo*>(params));
        return;
    case kMsgWrapObject:
        return WrapObject(*static_cast<WrapObjectParams*>(params));
    case kMsgRewrapObjects:
        return RewrapObjects(*static_cast<RewrapObjectsParams*>(params));
    case kMsgTextFrameResized:
        return RescaleSlant(static_cast<TextFrameResizedParams*>(params)->oldFrame);
    case kMsgSwapLinkData:
        return SwapWrapLinkRecord(params, *static_cast<int32_t*>(auxData));
    case kMsgObjectLinkRead:
        return RemapLinkData(*static_cast<ObjectLinkReadParams*>(params));
    case kMsgRunMenuCommand:
        return RunMenuCommand(static_cast<MenuCommand*>(params)->command);
    case kMsgUpdateMenuCommand:
        return UpdateMenuCommand(static_cast<MenuCommand*>(params)->command,
                                 static_cast<MenuCommand*>(params)->item);
    case kMsgShowMenuCommandHelp:
        return ShowMenuCommandHelp(static_cast<MenuCommand*>(params)->command);
    }
    constexpr uint32_t kFamily = 0xff000000;
    if ((message & kFamily) == kLinkMessages && params)
        TakeLinkMessage(message, *static_cast<LinkMessageParams*>(params));
}

} // namespace

} // namespace textkit

int32_t DispatchToolCall() try {
    using namespace textkit;
    void* const auxData = currentCall->auxData;
    void* const params = currentCall->params;
    if (currentCall->message == kMsgGetTextSlantOffset)
        return SlantLineOffset(*static_cast<TextExtension*>(auxData), *static_cast<SlantLineParams*>(params));
    if (currentCall->message == kMsgTextFlowBarHit)
        return FlowBarHit({NumberIn(params)}, *static_cast<ShortPoint*>(auxData));
    TakeMessage(currentCall->message, auxData, params);
    return 0;
} catch (const std::bad_alloc&) {
    host->ReportError(kOutOfMemory, LoadResString(textkit::kActionContinue), nullptr);
    return 0;
}

// The module's entry: what it installs, and who serves which message.
#include "Core/API/ObjectPass.h"
#include "Core/API/TextEvents.h"
#include "TOOLPROJ/pathtext/Drawing/Drawing.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Editing/Styling.h"
#include "TOOLPROJ/pathtext/Module/Commands.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/Following.h"
#include "TOOLPROJ/pathtext/Objects/Handles.h"
#include "TOOLPROJ/pathtext/Objects/Making.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"
#include "TOOLPROJ/pathtext/Record/Stream.h"

#include <cstdio>

namespace pathtext {

namespace {
constexpr uint32_t kNotifications[] = {
    kNotifyDocumentReadEnd,     kNotifyDocumentClosing, kNotifyObjectPassBegin,  kNotifyMayChangeObject,
    kNotifyObjectListOperation, kNotifyLayerObjectSet,  kNotifyTextStyleApplied, kNotifyCountAttributeRefs};

void CheckAllChains() {
    const QuietChange quiet;
    EndPendingPaths();
    const auto repair = [](ObjectRef object, void*) {
        if (IsPathText(object)) RepairChain(object);
        return 0;
    };
    host->ForEachObject(repair, nullptr, kObjKindTool);
}

uint8_t TakeNotification(ListenerRef, void*, uint32_t notification, void* params) {
    switch (notification) {
    case kNotifyDocumentReadEnd:
        EndPendingPaths();
        return 1;
    case kNotifyDocumentClosing:
        AbortCurveTextEditing();
        ForgetToolState();
        return 1;
    case kNotifyObjectPassBegin:
        CheckAllChains();
        return 1;
    case kNotifyMayChangeObject:
        if (ContainsLinkedObject(As<MayChangeParams>(params).object)) *As<MayChangeParams>(params).answer = 0;
        return 1;
    case kNotifyObjectListOperation:
        OnObjectListOperation(As<ObjectListOperationParams>(params));
        return 1;
    case kNotifyLayerObjectSet:
        PassLayerToggle(As<ObjectRef>(params));
        return 1;
    case kNotifyTextStyleApplied: // to all selected objects, and the change is still open
        if (!IsUndoRunning()) RunRelayoutQueue();
        return 1;
    case kNotifyCountAttributeRefs:
        CountAttributes(As<AttributeCensus>(params));
        return 0; // others count, too
    default:
        return 0;
    }
}

void Install() {
    constexpr int32_t kToolBitmap = 226;
    constexpr int32_t kDebugHost = -1;
    if (host->DebugValueCheck(kDebugHost, 0, 10000, 0, 0) == kDebugHost)
        host->ShowAlert("Core is Debug Tool are Release", "ok", "", "");
    InstallMenuCommand();
    host->AddToolboxTool(toolIndex, kToolCodePathtext, FourCC("text"), kToolBitmap, 0, CurveTextToolProc);
    if (const ListenerRef listener = host->NewTracker(TakeNotification, 0))
        for (const uint32_t notification : kNotifications) host->SubscribeListener(notification, listener);
}

// Where the record of a message names the object that it is about; -1 for other messages.
ObjectRef ObjectOf(uint32_t message, void* params) {
    constexpr uint32_t kObjectFirst[] = {
        kMsgResizeObject,        kMsgHitTestHandle,        kMsgTrackHandle,
        kMsgDrawObjectHandles,   kMsgApplyTextStyle,       kMsgArrowClickObject,
        kMsgAttributePenChanged, kMsgAttributeFillChanged, kMsgAttributeLineStyleChanged,
        kMsgDumpObject,          kMsgLayerObjectSet,       kMsgLayerObjectCleared,
        kMsgObjectText,          kMsgEditObject,           kMsgWriteObjectData,
        kMsgObjectCopied,        kMsgGetObjectBounds,      kMsgGetObjectTypeName,
        kMsgConvertObject,       kMsgCanConvertObject,     kMsgGetTextSelectionStyle};
    if (!params) return kNoObject;
    if (message == kMsgDrawObjectFill) return As<DrawObjectParams>(params).object;
    if (message == kMsgHitTestObject) return As<HitTestObjectParams>(params).object;
    if (message == kMsgObjectContextClick) return As<ObjectContextClick>(params).object;
    if (message == kMsgAddObjectMenuItems) return As<ObjectMenu>(params).object;
    return std::ranges::count(kObjectFirst, message) ? As<ObjectRef>(params) : kNoObject;
}

int32_t TakeObjectMessage(ObjectRef object, uint32_t message, void* params, void* auxData) {
    const bool isBusy = hostGlobals->internalChangeFlag;
    switch (message) {
    case kMsgDrawObjectFill: // all of it, so that nothing is left for the message about the frame
        DrawPathText(object);
        return 0;
    case kMsgResizeObject:
        FollowNewFrame(As<ResizeObjectParams>(params));
        return 0;
    case kMsgHitTestHandle:
        return HitTestPathTextHandles(object, As<HandleParams>(params).point);
    case kMsgTrackHandle:
        TrackPathTextHandle(object, As<HandleParams>(params).handle);
        host->RefreshAfterEdit();
        return 0;
    case kMsgDrawObjectHandles:
        DrawPathTextHandles(object);
        return 0;
    case kMsgApplyTextStyle:
        if (!isBusy) ApplyCurveTextAttributes(As<ApplyTextStyleParams>(params));
        return 0;
    case kMsgArrowClickObject:
        return ClickOnOverflowMark(object, host->ViewToDocumentPoint(As<ShortPoint>(auxData)));
    case kMsgAttributePenChanged:
    case kMsgAttributeFillChanged:
    case kMsgAttributeLineStyleChanged:
        if (!isBusy) TakeObjectAttribute(object, message, As<AttributeRef>(auxData));
        return 0;
    case kMsgDumpObject:
        DumpObject(As<DumpObjectParams>(params));
        return 0;
    case kMsgLayerObjectSet:
    case kMsgLayerObjectCleared:
        ToggleLayerFlagOfPath(object, message == kMsgLayerObjectSet);
        return 0;
    case kMsgObjectText:
        ExchangeObjectText(As<ObjectTextParams>(params));
        return 0;
    case kMsgEditObject:
        return DoubleClick(PointerOnPage(), object);
    case kMsgHitTestObject:
        As<HitTestObjectParams>(params).wasAnswered = true;
        As<HitTestObjectParams>(params).isHit = HitTestText(object, As<HitTestObjectParams>(params).point);
        return 0;
    case kMsgWriteObjectData:
        WriteCurveObjectData(As<ObjectDataParams>(params));
        return 1;
    case kMsgObjectCopied:
        As<ObjectCopiedParams>(params).wasAnswered =
            OnObjectDuplicated(object, As<ObjectCopiedParams>(params).copy);
        return 0;
    case kMsgGetObjectBounds:
        As<ObjectBoundsParams>(params).bounds = DrawnBoundsOf(object);
        return 1;
    case kMsgGetObjectTypeName: {
        auto& request = As<ObjectTypeNameParams>(params);
        std::snprintf(request.name, sizeof request.name, "%s", LoadResString(kTextKindName).GetResString());
        return request.wasAnswered = true;
    }
    case kMsgConvertObject:
        As<ConvertObjectParams>(params).result = ConvertPathText(object);
        As<ConvertObjectParams>(params).wasAnswered = As<ConvertObjectParams>(params).result != kNoObject;
        return 0;
    case kMsgCanConvertObject:
        if (CanConvertPathText(object)) As<ConvertObjectParams>(params).wasAnswered = true;
        return 0;
    case kMsgGetTextSelectionStyle:
        ReportObjectStyle(As<TextSelectionStyleParams>(params));
        return 1;
    case kMsgObjectContextClick:
        OfferSpellingAtPoint(As<ObjectContextClick>(params));
        return 0;
    case kMsgAddObjectMenuItems:
        AddObjectMenuItems(As<ObjectMenu>(params));
        return 0;
    default:
        return 0;
    }
}

int32_t TakeMessage(uint32_t message, void* params) {
    switch (message) {
    case kMsgAddSuites:
        AddCurveFlowSuite();
        return 0;
    case kMsgInstall:
        Install();
        return 0;
    case kMsgUninstall:
        ForgetAllToolStates();
        return 0;
    case kMsgUnloadSuites:
        ClearCurveFlowSuite();
        return 0;
    case kMsgReloadSuites:
        RestoreCurveFlowSuite();
        return 0;
    case kMsgRunMenuCommand:
        RunMenuCommand(As<MenuCommand>(params).command);
        return 0;
    case kMsgUpdateMenuCommand:
        UpdateMenuCommand(As<MenuCommand>(params));
        return 0;
    case kMsgShowMenuCommandHelp:
        host->ShowHelpText(LoadResString(kTextHelp), kHelpLine);
        return 0;
    case kMsgBindTextToPath:
        BindTextToPath(As<BindTextParams>(params));
        return 0;
    case kMsgReadObjectData:
        ReadCurveObjectData(As<ObjectDataParams>(params));
        return 1;
    case kMsgDrawObjectData:
        DrawCurveObjectData(As<ObjectDataParams>(params));
        return 1;
    case kMsgSwapObjectData:
        SwapCurveObjectData(As<SwapDataParams>(params));
        return 1;
    case kMsgSwapObjectBytes:
        SwapCurveText(host->GetObjectData(As<ObjectRef>(params)),
                      host->GetObjectInfo(As<ObjectRef>(params), kInfoDataSize));
        return 0;
    case kMsgObjectLinkRead:
        OnObjectLinkRead(As<ObjectLinkReadParams>(params));
        return 1;
    default:
        if (params && message >> 24 == kLinkMessages >> 24)
            TakeLinkMessage(message, As<LinkMessageParams>(params));
        return 0;
    }
}
} // namespace

} // namespace pathtext

int32_t DispatchToolCall() {
    using namespace pathtext;
    const ToolCall& call = *currentCall;
    FollowUndo();
    const ObjectRef object = ObjectOf(call.message, call.params);
    return IsPathText(object) ? TakeObjectMessage(object, call.message, call.params, call.auxData)
                              : TakeMessage(call.message, call.params);
}

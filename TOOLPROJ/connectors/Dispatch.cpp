// The module's entry, its tools and its listeners.
#include "TOOLPROJ/connectors/Records/Copies.h"
#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/connectors/Records/Streams.h"
#include "TOOLPROJ/connectors/Records/Undo.h"
#include "TOOLPROJ/connectors/Tool/Drawing.h"
#include "TOOLPROJ/connectors/Tool/Ends.h"
#include "TOOLPROJ/connectors/Tool/LinkTypes.h"
#include "TOOLPROJ/connectors/Upkeep/LinkChange.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

#include <utility>

namespace connectors {

namespace {

ConnectorModuleState state;

uint8_t ConnectorToolEvent(ListenerRef tool, void*, uint32_t event, void* params) {
    if (event == kMsgToolMouseDown) {
        if (params) CreateConnector(static_cast<const ToolPointer*>(params)->point);
        return 1;
    }
    const int32_t type = ToolVariant(tool);
    const bool isKnown = type >= kLinkBasic && type <= kLinkInvisible;
    return ServeToolEvent(tool, event, params,
                          isKnown ? kTextFirstStatus + type - kLinkBasic : kTextSmartLines);
}

void RegisterTools() {
    const ListenerRef toolGroup = host->NewToolGroup(kToolCodeConnectors, LoadResString(kTextSmartLines));
    if (!host->AddSubgroup(host->FindToolGroup(FourCC("line")), toolGroup))
        return host->DisposeListener(toolGroup);
    for (int32_t type = kLinkBasic; type <= kLinkKinked; ++type)
        AddDraftingTool(
            toolGroup, type, ConnectorToolEvent,
            DescribeTool(kToolCodeConnectors, kObjKindTool, kTextFirstToolName + type - kLinkBasic, type));
}

uint8_t ModuleHandler(ListenerRef listener, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgDeferredCallDue: // the link that pasted objects brought along
        host->RemoveObjectLink(*static_cast<const LinkRef*>(host->GetListenerData(listener)));
        return 1;
    case kNotifyObjectLinkDisposed:
        if (*static_cast<const LinkRef*>(params) != ConnectorObjectLink()) return 0;
        SetConnectorObjectLink({});
        [[fallthrough]];
    case kNotifyDocumentClosing:
        ClearLinkStore();
        return 1;
    default:
        return 0;
    }
}

void Relink(RelinkConnectorParams& request) {
    if (!IsConnector(request.connector)) return;
    const auto objectOrNone = [](ObjectRef object) {
        return object.value > kSelection.value ? object : ObjectRef();
    };
    ConnectorRecord& record = RecordOf(request.connector);
    record.lineObject = request.connector;
    record.startObject = objectOrNone(request.start);
    record.endObject = objectOrNone(request.end);
    request.succeeded = RegisterConnectorLinks(request.connector);
    if (request.succeeded) UpdateConnectorBounds(request.connector);
}

uint8_t RelinkListener(ListenerRef, void*, uint32_t message, void* params) {
    if (message == kNotifyRelinkConnector) {
        Relink(*static_cast<RelinkConnectorParams*>(params));
    } else if (message == kNotifyMayChangeObject) {
        const auto& question = *static_cast<const MayChangeParams*>(params);
        if (std::ranges::any_of(ObjectsWithin(question.object), HasLinks)) *question.answer = 0;
    }
    return message == kNotifyRelinkConnector || message == kNotifyMayChangeObject;
}

void Install() {
    state = {kIdle, host->NewHandler(ModuleHandler), host->NewListener(),
             host->NewTracker(RelinkListener, 0)};
    host->SetListenerHandler(state.linkWatcher, state.moduleHandler);
    for (const uint32_t notification : {kNotifyObjectLinkDisposed, kNotifyDocumentClosing})
        host->SubscribeListener(notification, state.linkWatcher);
    for (const uint32_t notification : {kNotifyRelinkConnector, kNotifyMayChangeObject})
        host->SubscribeListener(notification, state.relinkListener);
    RegisterTools();
}

void Uninstall() {
    if (host->HasActiveDocument()) ClearLinkStore();
    host->DisposeListener(state.relinkListener);
    host->DisposeListener(state.linkWatcher);
    state = {};
}

void Resize(const ResizeObjectParams& params) {
    if (state.trackingMode == kPlacing || !IsConnector(params.object)) return;
    FitConnectorToBox(*params.bounds, params.object);
    UpdateConnectorBounds(params.object);
    *params.bounds = RecordOf(params.object).bounds;
}

void DragHandle(DragHandleParams& params) {
    constexpr int16_t kPlainDrag = 0x20;
    if (!(params.flags & kPlainDrag) || params.state != 0 || !IsConnector(params.object)) return;
    const std::optional<ConnectorAnchor> end = EndAtCorner(params.object, params.handle);
    if (!end) return;
    DragConnectorEnd(params.object, *end);
    params.wasAnswered = true;
}

void FollowOperation(const LinkMessageParams& params) {
    // Stretching a turned group gives the lines in it a matrix, and so does turning by numbers.
    for (const ObjectRef object : ObjectsWithin(params.object))
        if (IsConnector(object)) BakeConnectorTransform(object);
    SettleLinks(params.object);
}

// What the host tells about the members of the module's object link.
int32_t ServeLink(uint32_t message, const LinkMessageParams& params) {
    if (params.link != ConnectorObjectLink()) return 0;
    switch (message) {
    case kMsgObjectChangeBegin:
    case kMsgObjectChangeTrack:
    case kMsgObjectChangeEnd:
    case kMsgObjectReshapeBegin:
    case kMsgObjectReshapeTrack:
    case kMsgObjectReshapeEnd:
        TrackLinkedObjectChange(message, params);
        return 0;
    case kMsgLinkedObjectOperation:
    case kMsgLinkedObjectEdited:
        FollowOperation(params);
        return 0;
    case kMsgObjectsDuplicated:
        RelinkDuplicates({params.pairs, size_t(params.pairCount)});
        return 1;
    case kMsgLinkedObjectRemoved:
        return DetachLinksOf(params.object, !params.isPresent);
    case kMsgLinkedObjectDisposed:
        return DropLinksOf(params.object);
    case kMsgLinkedObjectsExchanged:
        if (params.pairCount > 0)
            HoldOnToPieces(params.object, {params.pairs, size_t(params.pairCount)});
        else if (params.isReal)
            ExchangeConnectorReferences(params.object, params.other);
        return 0;
    default:
        return 0;
    }
}

int32_t Dispatch(uint32_t message) {
    constexpr uint32_t kFamily = 0xff000000;
    if ((message & kFamily) == kLinkMessages) return ServeLink(message, ParamsAs<LinkMessageParams>());
    switch (message) {
    case kMsgInstall:
        Install();
        return 0;
    case kMsgUninstall:
        Uninstall();
        return 1;
    case kMsgDrawObjectFrame:
        DrawConnector(ParamsAs<DrawObjectParams>());
        return 1;
    case kMsgResizeObject:
        Resize(ParamsAs<ResizeObjectParams>());
        return 1;
    case kMsgSetObjectCursor:
        SetHostCursor(kCrossCursor);
        return 1;
    case kMsgGetObjectPolygon:
        GetConnectorPolygon(ParamsAs<ObjectPolygonParams>());
        return 0;
    case kMsgDrawObjectHandles:
        DrawConnectorHandles(ParamsAs<HandleParams>().object);
        return 1;
    case kMsgDragObjectHandle:
        DragHandle(ParamsAs<DragHandleParams>());
        return 0;
    case kMsgEditObject:
        if (const ObjectRef line = ParamsAs<EditObjectParams>().object;
            !host->HandleHelpMode(LoadResString(kTextManagerHelp)) && IsConnector(line))
            RunSmartLineManager(line);
        return 0;
    case kMsgTransformObject:
        if (const ObjectRef line = ParamsAs<TransformObjectParams>().object; IsConnector(line))
            BakeConnectorTransform(line);
        return 0;
    case kMsgObjectCopied:
        if (const ObjectRef copy = ParamsAs<ObjectCopiedParams>().copy; IsConnector(copy))
            RecordOf(copy).lineObject = copy;
        return 0;
    case kMsgObjectLinkRead:
        RelinkPasted(ParamsAs<ObjectLinkReadParams>());
        return 0;
    case kMsgGetObjectTypeName:
        if (IsConnector(ParamsAs<ObjectTypeNameParams>().object))
            GiveTypeName(currentCall->params, kTextSmartLine);
        return 0;
    case kMsgWriteObjectData:
        WriteConnectorData(ParamsAs<ObjectDataParams>());
        return 1;
    case kMsgReadObjectData:
        ReadConnectorData(ParamsAs<ObjectDataParams>());
        return 1;
    case kMsgDrawObjectData:
        return DrawConnectorData(ParamsAs<ObjectDataParams>());
    case kMsgSwapObjectData:
        if (ParamsAs<SwapDataParams>().size != int32_t(sizeof(ConnectorRecord))) return 0;
        SwapConnectorRecord(*static_cast<ConnectorRecord*>(ParamsAs<SwapDataParams>().data));
        return 1;
    case kMsgSwapObjectBytes:
        if (IsConnector(ParamsAs<ObjectRef>())) SwapConnectorRecord(RecordOf(ParamsAs<ObjectRef>()));
        return 0;
    case kMsgGetDocumentDataSize:
    case kMsgWriteDocumentData:
    case kMsgReadDocumentData:
    case kMsgSwapDocumentData:
        ServeDocumentData(message, ParamsAs<DocumentDataParams>());
        return 0;
    default:
        return 0;
    }
}

} // namespace

ConnectorModuleState& ModuleState() {
    return state;
}

} // namespace connectors

int32_t DispatchToolCall() {
    return connectors::Dispatch(currentCall->message);
}

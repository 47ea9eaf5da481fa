#include "TOOLPROJ/kits/drafting/Tools.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/TextFlow.h"
#include "Platform/Windows/User.h"

#include <cstdio>
#include <cstring>
#include <utility>

namespace drafting {

ListenerRef AddDraftingTool(ListenerRef group, int32_t picture, ListenerProc procedure,
                            const DraftingTool& data, int32_t size) {
    const ListenerRef tool = group ? host->NewTool(toolIndex, picture, procedure, size) : ListenerRef();
    if (!tool) return {};
    auto& made = *static_cast<DraftingTool*>(host->GetListenerData(tool));
    made.header.code = data.header.code;
    made.header.objectKind = data.header.objectKind;
    made.header.value = data.header.value;
    made.variant = data.variant;
    host->AddToolToGroup(group, tool);
    return tool;
}

DraftingTool DescribeTool(OwnerCode code, int16_t objectKind, int32_t name, int32_t variant) {
    DraftingTool tool{};
    tool.header.code = code;
    tool.header.objectKind = objectKind;
    tool.header.value = name;
    tool.variant = variant;
    return tool;
}

int32_t ToolVariant(ListenerRef tool) {
    if (!tool || host->GetListenerDataSize(tool) < int32_t(sizeof(DraftingTool))) return 0;
    return static_cast<const DraftingTool*>(host->GetListenerData(tool))->variant;
}

int32_t GetCurrentToolVariant() {
    return ToolVariant(host->GetCurrentTool());
}

uint8_t ServeToolEvent(ListenerRef tool, uint32_t event, void* params, int32_t statusText) {
    switch (event) {
    case kMsgShowToolHelp:
        host->ShowHelpText(LoadResString(host->GetToolRecord(tool)->value), kToolPrompt);
        return 1;
    case kMsgToolShowName:
        host->ShowHelpText(LoadResString(host->GetToolRecord(tool)->value), kHelpLine);
        host->ShowHelpText("", kSecondLine);
        return 1;
    case kMsgToolAdjustCursor:
        SetHostCursor(kCrossCursor);
        return 1;
    case kMsgGetToolStatusText: {
        auto& request = *static_cast<ToolStatusText*>(params);
        const char* const text = LoadResString(statusText);
        if (std::cmp_greater_equal(std::strlen(text), request.size)) return 1;
        std::memcpy(request.text, text, std::strlen(text) + 1);
        request.written = 1;
        return 1;
    }
    default:
        return 0;
    }
}

void SetHostCursor(int32_t cursor) {
    SetCursor(LoadCursorA(hostGlobals->hostInstance, MAKEINTRESOURCEA(WORD(cursor))));
}

bool IsCurrentLayerEditable() {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    if (pages.IsLayerEditable(pages.GetCurrentLayer())) return true;
    MessageBeep(0);
    return false;
}

bool AnnounceNewObject(ObjectRef object) {
    ToolObjectCreated created{object, {}, 1};
    host->SendToolEvent(kMsgToolObjectCreated, &created);
    if (created.object == kNoObject) return false;
    host->InvalidateObject(object, true);
    host->AddToSelection(object);
    host->ApplyObjectOperation(kOperationNew, nullptr);
    host->NoteDocumentChange();
    return true;
}

bool IsOwnedBy(ObjectRef object, OwnerCode owner) {
    return host->GetObjectKind(object) % kObjKindHidden == kObjKindTool &&
           OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == owner;
}

bool IsPlainText(ObjectRef object) {
    return host->IsTextObject(object) && host->GetTextWrapState(object) == kWrapStateNone &&
           OwnerCode(host->GetObjectInfo(object, kInfoOwner)) != kToolCodeTextkit;
}

bool IsWholeText(ObjectRef object) {
    constexpr int32_t kFrameAndOverflow = 2;
    const LinkRef chain = host->FindObjectLink(object, kToolCodeTextkit, kFlowLinkKey);
    return host->IsTextObject(object) && host->GetTextWrapState(object) == kWrapStateNone &&
           host->CountObjectLinkMembers(chain) <= kFrameAndOverflow;
}

FixedRect LocalBoundsOf(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectLocalBounds(object, &bounds);
    return bounds;
}

FixedRect PlacedBoundsOf(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    return bounds;
}

void GiveTypeName(void* params, int32_t text) {
    auto& request = *static_cast<ObjectTypeNameParams*>(params);
    std::snprintf(request.name, sizeof request.name, "%s", LoadResString(text).GetResString());
    request.wasAnswered = true;
}

} // namespace drafting

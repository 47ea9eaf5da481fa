#include "TOOLPROJ/textkit/Tools/Tools.h"

#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace textkit {

namespace {

constexpr OwnerCode kTextToolGroup = FourCC("text");

void AddTool(int32_t bitmap, ListenerProc procedure) {
    host->AddToolboxTool(host->FindToolIndex(kToolCodeTextkit), kToolCodeTextkit, kTextToolGroup, bitmap, 0,
                         procedure);
}

void Listen(uint32_t notification, ListenerProc procedure) {
    if (const ListenerRef listener = host->NewTracker(procedure, 0))
        host->SubscribeListener(notification, listener);
}

} // namespace

void InstallTools() {
    AddTool(2000, TextObjectTool);
    if (hostGlobals->doubleByteSystem) AddTool(1998, VerticalTextObjectTool);
    AddTool(2001, TextLinkTool);
    NewLinkToolState();
    AddTool(2004, TextUnlinkTool);
    AddTool(2013, LinkInfoTool);
    Listen(kNotifyTextFlowChanged, FlowBarTracker);
    Listen(kNotifyTextToolEvent, TextObjectTool);
}

bool TellToolName(uint32_t event, void* params, TextId name, TextId statusText) {
    if (event == kMsgShowToolHelp) {
        host->ShowHelpText(LoadResString(name), kToolPrompt);
    } else if (event == kMsgToolShowName) {
        host->ShowHelpText(LoadResString(name), kHelpLine);
        host->ShowHelpText("", kSecondLine);
    } else if (event == kMsgGetToolStatusText) {
        auto& request = *static_cast<ToolStatusText*>(params);
        const char* const text = LoadResString(statusText);
        const size_t length = std::strlen(text);
        if (std::cmp_greater_equal(length, request.size)) return true;
        std::memcpy(request.text, text, length + 1);
        request.written = 1;
    } else {
        return false;
    }
    return true;
}

ObjectRef FrameUnder(const ToolPointer& pointer) {
    if (!host->HasActiveDocument()) return kNoObject;
    const ReplacedValue finds(hostGlobals->flowBarFlags, hostGlobals->flowBarFlags | kFindsTextFrames);
    return host->FindObjectAtPoint(host->DocumentToViewPoint(pointer.point));
}

bool IsPathText(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindTool &&
           OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext;
}

std::optional<Neighbours> FlowRecordOf(ObjectRef object) {
    if (IsFlowText(object)) return Neighbours{PreviousOf(object), NextOf(object)};
    if (!IsPathText(object)) return std::nullopt;
    const CurveFlow suite;
    CurveFlowInfo info{};
    if (!suite || !suite->GetCurveFlowInfo(object, &info)) return std::nullopt;
    return Neighbours{info.previous, info.next};
}

std::vector<ObjectRef> FlowOf(ObjectRef object) {
    // A damaged chain may be a ring.
    const auto follow = [](ObjectRef start, ObjectRef Neighbours::*neighbour) {
        std::vector<ObjectRef> way{start};
        for (auto record = FlowRecordOf(start);
             record && (*record).*neighbour && !std::ranges::count(way, (*record).*neighbour);
             record = FlowRecordOf(way.back()))
            way.push_back((*record).*neighbour);
        return way;
    };
    return follow(follow(object, &Neighbours::previous).back(), &Neighbours::next);
}

bool IsFlowLocked(ObjectRef object) {
    return std::ranges::any_of(FlowOf(object), host->IsObjectEditLocked);
}

bool IsVertical(uint32_t textFlags) {
    return textFlags & kTextVertical && hostGlobals->doubleByteSystem;
}

} // namespace textkit

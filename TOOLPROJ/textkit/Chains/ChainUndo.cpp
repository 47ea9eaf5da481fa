// The host keeps the frames; an entry of the module keeps which of them belong together.
#include "TOOLPROJ/textkit/Chains/Chains.h"

#include <map>
#include <span>
#include <utility>

namespace textkit {

namespace {

using Members = std::span<ChainChange::Member>;

LinkRef FlowLinkOf(ObjectRef frame) {
    return host->FindObjectLink(frame, kToolCodeTextkit, kFlowLinkKey);
}

void ExchangeFlowLinks(Members members) {
    std::map<int32_t, Chain> chains;
    for (ChainChange::Member& member : members)
        if (const LinkRef kept = std::exchange(member.link, FlowLinkOf(member.frame)); kept != kNoLink)
            chains[kept.value].push_back(member.frame);
    for (const ChainChange::Member& member : members) host->RemoveObjectLink(member.link);
    for (const auto& [link, chain] : chains) BuildFlowLink(chain);
}

// The overflow frames that can't come back.
void DisposeUnused(Members members, bool isUndone) {
    for (const ChainChange::Member& member : members)
        if (isUndone ? member.isMade : member.isRetired) host->DisposeObject(member.frame);
}

uint8_t ChainUndoHandler(ListenerRef entry, void*, uint32_t message, void*) {
    const Members members(static_cast<ChainChange::Member*>(host->GetListenerData(entry)),
                          size_t(host->GetListenerDataSize(entry)) / sizeof(ChainChange::Member));
    if (message == kMsgUndo || message == kMsgRedo) {
        host->BeginFlowUndo();
        ExchangeFlowLinks(members);
    } else if (message == kMsgDropUndone || message == kMsgDropDone) {
        DisposeUnused(members, message == kMsgDropUndone);
    } else {
        return 0;
    }
    return 1;
}

} // namespace

ChainChange::ChainChange(const std::vector<ObjectRef>& texts) {
    std::vector<ObjectRef> frames;
    for (const ObjectRef text : texts)
        for (const ObjectRef frame : ChainOf(text)) {
            frames.push_back(frame);
            Add(frame);
        }
    KeepObjects(kOperationText, frames);
}

ChainChange::~ChainChange() {
    host->NoteDocumentChange();
    const auto size = int32_t(members.size() * sizeof(Member));
    const ListenerRef entry = host->AddUndoEntry(host->NewHandler(ChainUndoHandler), kToolCodeTextkit);
    if (!entry) return;
    if (host->ResizeListenerData(entry, size) == kNoError) {
        host->MoveBytes(members.data(), host->GetListenerData(entry), size);
        if (host->CommitUndoEntry(entry, kToolCodeTextkit) == kNoError) return;
        DisposeUnused(members, false); // nothing is recorded now
    }
    host->DisposeListener(entry);
}

void ChainChange::Add(ObjectRef frame) {
    members.push_back({frame, FlowLinkOf(frame), false, false});
}

ObjectRef ChainChange::NewOverflowFrame() {
    const ObjectRef frame = MakeOverflowFrame();
    if (frame != kNoObject) members.push_back({frame, kNoLink, true, false});
    return frame;
}

void ChainChange::Retire(ObjectRef overflowFrame) {
    host->RemoveFromObjectLink(FlowLinkOf(overflowFrame), 1, &overflowFrame);
    for (Member& member : members) member.isRetired = member.isRetired || member.frame == overflowFrame;
}

} // namespace textkit

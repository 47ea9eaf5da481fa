// Walking along chains, writing their links, and mending them.
#include "TOOLPROJ/textkit/Chains/Chains.h"

#include "TOOLPROJ/textkit/Flow/Flow.h"

#include <algorithm>
#include <unordered_set>

namespace textkit {

namespace {

constexpr uint32_t kFlowLinkFlags = kMsgLinkedObjectsExchanged | kMsgLinkedObjectRemoved;

using Direction = ObjectRef TextFlowLinks::*;

ObjectRef Neighbour(ObjectRef frame, Direction there, Direction back) {
    const auto links = StoredFlowRecordOf(frame);
    const auto other = links ? StoredFlowRecordOf(*links.*there) : std::nullopt;
    return other && *other.*back == frame ? *links.*there : ObjectRef{};
}

// The frames of a ring, and a frame alone, become plain texts.
void RepairChain(Chain chain) {
    const bool isRing = bool(PreviousOf(chain.front()));
    if (isRing || chain.size() == 1) {
        for (const ObjectRef frame : chain) ClearFlowRecord(frame);
        return;
    }
    if (!IsOverflowFrame(chain.back())) {
        const ObjectRef overflow = MakeOverflowFrame();
        if (overflow == kNoObject) return;
        chain.push_back(overflow);
    }
    SetChainLinks(chain);
    Reflow(chain.front(), chain.back());
}

uint8_t DeferredChainRepair(ListenerRef call, void*, uint32_t message, void*) {
    if (message != kMsgDeferredCallDue) return 0;
    for (const ObjectRef frame : state.chainRepairs.Take(call)) RepairChainOf(frame);
    return 1;
}

} // namespace

ObjectRef NextOf(ObjectRef frame) {
    return Neighbour(frame, &TextFlowLinks::next, &TextFlowLinks::previous);
}

ObjectRef PreviousOf(ObjectRef frame) {
    return Neighbour(frame, &TextFlowLinks::previous, &TextFlowLinks::next);
}

// Neighbours name each other, so a walk can only come back to where it began.
Chain ChainOf(ObjectRef frame) {
    ObjectRef head = frame;
    for (ObjectRef before = PreviousOf(head); before && before != frame; before = PreviousOf(head))
        head = before;
    Chain chain{head};
    for (ObjectRef next = NextOf(head); next && next != head; next = NextOf(next)) chain.push_back(next);
    return chain;
}

void SetChainLinks(const Chain& chain) {
    for (size_t i = 0; i < chain.size(); i++) {
        const ObjectRef frame = chain[i], previous = i > 0 ? chain[i - 1] : ObjectRef{},
                        next = i + 1 < chain.size() ? chain[i + 1] : ObjectRef{};
        const int16_t overflows = i + 2 == chain.size();
        host->SetObjectInfo(frame, int32_t(kToolCodeTextkit), kInfoOwner);
        host->SetNextObject(frame, i == 0 ? chain.back() : kNoObject);
        const auto stored = StoredFlowRecordOf(frame);
        if (stored && stored->previous == previous && stored->next == next &&
            stored->overflows == overflows && stored->frame == frame)
            continue;
        const FrameText text(frame);
        TextFlowLinks* const links = text ? FlowRecordIn(*text) : nullptr;
        if (!links) continue;
        links->previous = previous;
        links->next = next;
        links->overflows = overflows;
        links->frame = frame;
        text.Store();
    }
    BuildFlowLink(chain);
}

void BuildFlowLink(const Chain& chain) {
    for (const ObjectRef frame : chain)
        host->RemoveObjectLink(host->FindObjectLink(frame, kToolCodeTextkit, kFlowLinkKey));
    host->NewObjectLink(int32_t(chain.size()), chain.data(), kToolCodeTextkit, kFlowLinkFlags, nullptr,
                        kFlowLinkKey);
}

ObjectRef MakeOverflowFrame() {
    constexpr FixedRect kOffThePage{-1000 * kFixedOne, -1000 * kFixedOne, -800 * kFixedOne, -800 * kFixedOne};
    constexpr int32_t kOverflowMark = 400;
    OwnedObject frame(
        hostGlobals->hostServices->objects->NewShapeObject(kObjKindText, &kOffThePage, nullptr));
    const FrameText text(frame.Get());
    if (!text || InstallFlowRecord(*text, frame.Get(), {kOverflowExtent, 0, {}, {}, 0, 0, kOverflowMark, {}}))
        return kNoObject;
    text.Store();
    return frame.Release();
}

void RepairChainOf(ObjectRef frame) {
    if (IsFlowText(frame)) RepairChain(ChainOf(frame));
}

void QueueChainRepair(ObjectRef frame) {
    if (frame != kNoObject) state.chainRepairs.Add(frame, DeferredChainRepair, kRepairPriority);
}

void RebuildChains(int16_t fromLayer) {
    std::vector<ObjectRef> frames;
    const auto collect = [](ObjectRef object, void* list) {
        if (IsFlowText(object)) static_cast<std::vector<ObjectRef>*>(list)->push_back(object);
        return 0;
    };
    host->ForEachObject(collect, &frames, kObjKindText);
    std::unordered_set<int32_t> repaired;
    for (const ObjectRef frame : frames) {
        if (repaired.contains(frame.value) || Pages().GetObjectLayer(frame).value < fromLayer) continue;
        const Chain chain = ChainOf(frame);
        for (const ObjectRef member : chain) repaired.insert(member.value);
        RepairChain(chain);
    }
}

void ReplaceFrame(ObjectRef former, ObjectRef frame) {
    const auto links = StoredFlowRecordOf(frame);
    if (!links || former == frame) return;
    for (const auto& [neighbour, direction] :
         {std::pair(links->previous, &TextFlowLinks::next), std::pair(links->next, &TextFlowLinks::previous)})
        if (const FrameText text(neighbour); text && FlowRecordIn(*text)) {
            FlowRecordIn(*text)->*direction = frame;
            text.Store();
        }
    RepairChainOf(frame);
}

} // namespace textkit

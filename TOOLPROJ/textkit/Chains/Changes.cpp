// Frames join chains and leave them.
#include "TOOLPROJ/textkit/Chains/Chains.h"
#include "TOOLPROJ/textkit/Flow/Flow.h"

#include <algorithm>

namespace textkit {

namespace {

// The edited text may have grown or shrunk since its object got its bounds.
void TakeFrameOfObject(TextRecord& text, ObjectRef object) {
    if (const ScratchText stored(object); stored.Get()) SetFrame(text, FrameOf(*stored.Get()));
}

bool FitsItsBounds(ObjectRef object) {
    const ScratchText text(object);
    if (!text.Get()) return true;
    const int16_t extent = ExtentOf(*text.Get());
    text.Get()->fitsWidth = 0;
    host->RelayoutScratchText(text.Get());
    return LinesThatFit(*text.Get(), extent) == text.Get()->lineCount;
}

// A frame alone whose text fits is a plain text again, unless it is meant to keep its size.
void RemoveEmptyOverflow(ObjectRef frame, uint32_t flags) {
    const ObjectRef next = NextOf(frame);
    if (PreviousOf(frame) || !IsOverflowFrame(next) || StoredLengthOf(next) > 0 ||
        flags & (kTextKeepsFrame | kTextInsideShape))
        return;
    UndoableChange step = NamedChange(kUndoRemoveFlowText);
    {
        ChainChange change({frame});
        change.Retire(next);
        host->RemoveObjectLink(host->FindObjectLink(frame, kToolCodeTextkit, kFlowLinkKey));
        ClearFlowRecord(frame);
    }
    step.End();
}

void UpdateExtent(ObjectRef frame, int16_t mode) {
    const FrameText text(frame);
    TextFlowLinks* const links = text ? FlowRecordIn(*text) : nullptr;
    if (!links || links->extent == kOverflowExtent) return;
    if (mode != kFlowFromEditedFrame) TakeFrameOfObject(*text, frame);
    links->extent = ExtentOf(*text);
    text.LayOutAndStore();
    if (mode == kFlowResized) RemoveEmptyOverflow(frame, text->flags);
}

// Its characters go to the start of the next frame.
bool TakeOutOfChain(ObjectRef frame, Chain& chain) {
    const auto place = std::ranges::find(chain, frame);
    if (!MoveTextOn(frame, place[1])) return false;
    chain.erase(place);
    SetChainLinks(chain);
    return true;
}

FixedRect SizedLike(ObjectRef source, ZVFixedPoint topLeft) {
    constexpr Fixed kExtraHeight = 32 * kFixedOne;
    FixedRect bounds;
    host->GetObjectLocalBounds(source, &bounds);
    host->OffsetFixedRect(&bounds, topLeft.h - bounds.left, topLeft.v - bounds.top);
    if (StoredLengthOf(source) == 0) bounds.bottom += bounds.bottom - bounds.top + kExtraHeight;
    return bounds;
}

ObjectRef NewFrame(FixedRect bounds, ObjectRef source) {
    constexpr Fixed kLeastWidth = 10 * kFixedOne, kLeastHeight = 9 * kFixedOne;
    const ScratchText sourceText(source);
    const uint32_t vertical = sourceText.Get() ? sourceText.Get()->flags & kTextVertical : 0;
    if (bounds.right - bounds.left < kLeastWidth || bounds.bottom - bounds.top < kLeastHeight) {
        bounds = SizedLike(source, {bounds.top, bounds.left});
        if (vertical) host->OffsetFixedRect(&bounds, bounds.left - bounds.right, 0);
    }
    OwnedObject frame(host->NewObject());
    if (!frame || host->SetObjectKind(kObjKindText, frame.Get()) != kNoError) return kNoObject;
    host->SetObjectFrame(frame.Get(), &bounds);
    host->AssignObjectPen(frame.Get(), {});
    host->AssignObjectLineStyle(frame.Get(), {});
    host->AssignObjectFill(frame.Get(), {});
    const FrameText text(frame.Get());
    if (!text) return kNoObject;
    text->flags |= vertical;
    if (InstallFlowRecord(*text, frame.Get(), {ExtentOf(*text), 0, {}, {}, 0, 0, 0, {}})) return kNoObject;
    text.Store();
    return frame.Release();
}

bool LiesIn(ObjectRef object, ObjectRef around) {
    while (object != kNoObject && object != around) object = host->GetEnclosingGroup(object);
    return object == around;
}

} // namespace

Status FlowTextObject(ObjectRef object, int16_t slack, ChainChange& change) {
    if (IsFlowText(object)) return kNoError;
    const FrameText text(object);
    const ObjectRef overflow = text ? change.NewOverflowFrame() : kNoObject;
    if (overflow == kNoObject) return kOutOfMemory;
    TakeFrameOfObject(*text, object);
    const auto extent = int16_t(ExtentOf(*text) + slack);
    if (const Status status = InstallFlowRecord(*text, object, {extent, 0, {}, {}, 0, 0, 0, {}})) {
        change.Retire(overflow);
        return status;
    }
    text.Store();
    SetChainLinks({object, overflow});
    Reflow(object, overflow);
    return kNoError;
}

Status HandleFlowText(ObjectRef text, int16_t mode) {
    if (mode == kFlowNothing || !IsText(text)) return kNoError;
    if (IsFlowText(text)) {
        UpdateExtent(text, mode);
        return kNoError;
    }
    if (mode == kFlowResized && FitsItsBounds(text)) {
        host->RelayoutTextObject(text, 0);
        return kNoError;
    }
    if (mode != kFlowResized && mode != kFlowAlways) return kNoError;
    UndoableChange step = NamedChange(kUndoCreateFlowText);
    const Status status = [&] {
        ChainChange change({text});
        return FlowTextObject(text, mode == kFlowAlways, change);
    }();
    return step.End(status);
}

bool LinkTwo(ObjectRef first, ObjectRef second) {
    if (!IsText(first) || !IsText(second) || std::ranges::count(ChainOf(first), second) > 0) return false;
    host->DrawActiveText();
    ChainChange change({first, second});
    if (FlowTextObject(first, 1, change) || FlowTextObject(second, 1, change)) return false;
    Chain chain = ChainOf(first);
    const Chain added = ChainOf(second);
    if (chain.size() < 2 || added.size() < 2 || !SeparateStory(added)) return false;
    const ObjectRef overflow = chain.back(), last = chain[chain.size() - 2];
    chain.insert(chain.end(), added.begin(), added.end());
    if (!TakeOutOfChain(overflow, chain)) return false;
    change.Retire(overflow);
    Reflow(last, chain.back());
    return true;
}

Status UnlinkAfter(ObjectRef frame) {
    host->DrawActiveText();
    ChainChange change({frame});
    Chain kept = ChainOf(frame);
    const auto cut = std::ranges::find(kept, frame) + 1;
    const Chain others(cut, kept.end());
    const ObjectRef overflow = change.NewOverflowFrame();
    if (overflow == kNoObject) return kOutOfMemory;
    const auto count = size_t(cut - kept.begin());
    kept.insert(cut, overflow);
    SetChainLinks(kept);
    if (!ReflowChainTo(overflow, INT32_MAX, 0)) return kOutOfMemory;
    kept.resize(count + 1);
    SetChainLinks(kept);
    SetChainLinks(others);
    Reflow(frame, overflow);
    Reflow(others.front(), others.back());
    return kNoError;
}

Status CreateContinuationFrame(FixedRect bounds, ObjectRef source) {
    const ObjectRef next = NextOf(source);
    if (!next) return kBadParameter;
    host->DrawActiveText();
    UndoableChange step = NamedChange(kUndoCreateFlowText);
    const ObjectRef frame = NewFrame(bounds, source);
    if (frame == kNoObject) {
        host->CancelContinuationFrame();
        return kOutOfMemory;
    }
    host->RecordObjectCreation(frame);
    {
        ChainChange change({source});
        change.Add(frame);
        Chain chain = ChainOf(source);
        chain.insert(std::ranges::find(chain, next), frame);
        SetChainLinks(chain);
        Reflow(source, next);
    }
    host->SetTextWrapState(frame, kWrapStateAround);
    return step.End();
}

void ChainObjectsShown(const LinkMessageParams& params) {
    // Undo and redo bring the chain along themselves.
    if (params.isPresent || hostGlobals->internalTextChange) return;
    std::vector<ObjectRef> deleted;
    for (int32_t i = 0; i < host->CountObjectLinkMembers(params.link); i++)
        if (const ObjectRef frame = host->GetObjectLinkMember(params.link, i); LiesIn(frame, params.object))
            deleted.push_back(frame);
    if (deleted.empty()) return;
    Chain chain = ChainOf(deleted.front());
    if (deleted.size() + 1 >= chain.size()) return; // the story goes with its last frames
    host->DrawActiveText();
    ChainChange change({deleted.front()});
    for (const ObjectRef frame : deleted)
        if (frame != chain.back() && std::ranges::count(chain, frame) > 0) TakeOutOfChain(frame, chain);
    Reflow(chain.front(), chain.back());
}

} // namespace textkit

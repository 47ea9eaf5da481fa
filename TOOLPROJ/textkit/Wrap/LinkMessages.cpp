// Keeping wrap links true while their objects are moved, copied, deleted and read.
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/textkit/Wrap/Wrap.h"
#include "TOOLPROJ/textkit/Wrap/WrapLink.h"

#include <algorithm>
#include <span>

namespace textkit {

namespace {

void WriteWrapLink(LinkRef link, const WrapLink& wrap) {
    const std::vector<uint8_t> record = wrap.Record();
    if (host->ResizeObjectLinkData(link, int32_t(record.size())) == kNoError)
        host->MoveBytes(record.data(), host->GetObjectLinkData(link), int64_t(record.size()));
}

// The links of a deleted text rest until it is back. Undo may have made them anew, so they are looked for.
int32_t LinkDeleteUndo(UndoRef step, UndoAction action, void*) {
    const LinkRef link = FindWrapLink(*static_cast<ObjectRef*>(host->GetUndoStepData(step)));
    if (action == kUndoStep) host->ActivateObjectLink(link);
    if (action == kRedoStep) host->DeactivateObjectLink(link);
    if (action == kDiscardDoneStep && !host->IsObjectLinkActive(link)) host->RemoveObjectLink(link);
    return 0;
}

bool IsFollowing() {
    return state.flowTrackingEnabled && !hostGlobals->changeTrackingOff;
}

// The partner or the group around it, when that has stayed behind; -1 otherwise.
ObjectRef LeftBehind(ObjectRef changed, ObjectRef partner) {
    const ObjectRef outermost = host->GetOutermostGroup(partner);
    const ObjectRef whole = outermost == kNoObject ? partner : outermost;
    if (changed == partner && host->IsMemberOf(kSelection, whole)) changed = kSelection;
    const bool hasMoved =
        host->GetObjectKind(changed) == kObjKindGroup
            ? whole == changed || host->IsMemberOf(changed, whole) || host->IsMemberOf(changed, partner)
            : changed == partner ||
                  (host->IsMemberOf(kSelection, changed) && host->IsMemberOf(kSelection, partner));
    return hasMoved ? kNoObject : whole;
}

} // namespace

void RemapLinkData(const ObjectLinkReadParams& params) {
    if (host->GetObjectLinkKey(params.link) != kWrapLinkKey) return;
    WrapLink wrap = ReadWrapLink(params.link);
    for (auto& [object, isActive] : wrap.members) {
        object = isActive ? host->MapObjectReference(params.map, object) : kNoObject;
        isActive = object != kNoObject;
    }
    wrap.Text() == kNoObject ? host->RemoveObjectLink(params.link) : WriteWrapLink(params.link, wrap);
}

void LinkObjectsShownOrRemoved(const LinkMessageParams& params, bool removes) {
    WrapLink wrap = ReadWrapLink(params.link);
    const ObjectRef text = wrap.Text();
    if (removes && params.object == text) return host->RemoveObjectLink(params.link);
    // A text whose shape is deleted is as any other, and keeps away from what repels it.
    const bool isDeleted = !removes && !params.isPresent && !hostGlobals->internalTextChange;
    const bool goesAlong = params.object == text || host->GetOutermostGroup(text) == params.object;
    if (isDeleted && !goesAlong && wrap.mode == kWrapInside) return RemoveTextWrap(text, true);
    if (removes)
        std::erase_if(wrap.members,
                      [&](const WrapLink::Member& member) { return member.object == params.object; });
    // The message may be about a group that holds them.
    for (auto& [object, isActive] : wrap.members)
        if (object == params.object || host->GetOutermostGroup(object) == params.object)
            isActive = removes ? isActive : params.isPresent;
    WriteWrapLink(params.link, wrap);
    ScheduleRewrap(text);
}

void SuspendLinksOfObject(ObjectRef object) {
    const LinkRef link = FindWrapLink(object);
    UndoRef step;
    if (hostGlobals->internalTextChange || !host->IsObjectLinkActive(link) ||
        host->NewUndoStep(&step, LinkDeleteUndo, sizeof object, kToolCodeTextkit) != kNoError)
        return;
    *static_cast<ObjectRef*>(host->GetUndoStepData(step)) = object;
    host->PerformUndoStep(step, kNoError);
}

void WrapLinksForDuplicates(const LinkMessageParams& params) {
    const std::span pairs(params.pairs, size_t(params.pairCount));
    WrapLink wrap = ReadWrapLink(params.link);
    for (auto& [object, isActive] : wrap.members) {
        const auto pair = std::ranges::find(pairs, object, &ObjectPair::original);
        object = isActive && pair != pairs.end() ? pair->copy : kNoObject;
    }
    const ObjectRef text = wrap.Text();
    if (!IsText(text) || FindWrapLink(text) != kNoLink) return;
    std::erase_if(wrap.members, [](const WrapLink::Member& member) { return member.object == kNoObject; });
    if (wrap.members.size() > 1)
        RewrapFromLink(NewWrapLink(wrap));
    else
        RemoveTextWrap(text, false);
}

void SelectLinkMembers(const LinkMessageParams& params) {
    for (const auto& [object, isActive] : ReadWrapLink(params.link).members)
        if (params.isSelected)
            host->AddToSelection(object);
        else
            hostGlobals->hostServices->selection->DeselectObject(object);
}

void ReplaceLinkMember(const LinkMessageParams& params) {
    WrapLink wrap = ReadWrapLink(params.link);
    for (WrapLink::Member& member : wrap.members)
        if (member.object == params.object) member.object = params.other;
    WriteWrapLink(params.link, wrap);
}

void BeginMovingAlong(const LinkMessageParams& params) {
    if (!IsFollowing() || std::exchange(state.isMoveStarted, true)) return;
    state.moveOffset = {};
    state.moveStart = {params.bounds->top, params.bounds->left};
}

void MoveAlong(const LinkMessageParams& params) {
    if (!IsFollowing()) return;
    if (std::exchange(state.isMoveStarted, false))
        state.moveOffset = {params.bounds->top - state.moveStart.v, params.bounds->left - state.moveStart.h};
    const WrapLink wrap = ReadWrapLink(params.link);
    if (wrap.members.size() != 2 || !wrap.members[1].isActive) return;
    const ObjectRef partner = LeftBehind(params.object, wrap.members[1].object);
    if (partner == kNoObject || host->IsObjectEditLocked(partner) ||
        KeepObjects(kOperationMove, {partner}) != kNoError)
        return;
    const ReplacedValue ownMove(state.flowTrackingEnabled, false);
    host->InvalidateObject(partner, true);
    host->MoveObjectBy(partner, state.moveOffset.h, state.moveOffset.v);
    host->InvalidateObject(partner, true);
}

} // namespace textkit

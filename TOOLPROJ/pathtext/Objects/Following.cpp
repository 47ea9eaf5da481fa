#include "TOOLPROJ/pathtext/Objects/Following.h"

#include "TOOLPROJ/pathtext/Chains/Chain.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Objects/Handles.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

bool reactsToLinks = true;

namespace {
constexpr uint32_t kLayerFlag = 0x1;

// Whether an object is part of another one, or of the selection.
bool IsInsideContainer(ObjectRef object, ObjectRef container) {
    for (; object != kNoObject; object = host->GetEnclosingGroup(object))
        if (object == container || (container == kSelection && host->IsMemberOf(kSelection, object)))
            return true;
    return false;
}

// Without groups themselves.
Members NestedObjects(ObjectRef object) {
    const int32_t count = host->CountMembers(object);
    if (count <= 0) return {object};
    Members all;
    for (int32_t i = 0; i < count; ++i)
        std::ranges::copy(NestedObjects(host->GetMember(object, i)), std::back_inserter(all));
    return all;
}

ObjectRef PartnerOf(ObjectRef object) {
    return IsPathText(object) ? PathOf(object) : PathTextOf(object);
}

// What the host moves itself is left alone, and a path that lies nowhere follows the text's frame.
void MovePartner(ObjectRef mover, ObjectRef object, ZVFixedPoint way) {
    if (IsInsideContainer(object, mover) || IsSetAside(object)) return;
    RedrawObject(object);
    host->OffsetObject(object, way.h, way.v);
    RedrawObject(object);
}

void MoveLinkedPair(ObjectRef mover, ObjectRef object, ObjectRef path, ZVFixedPoint way) {
    const CurveText text = TextOf(object);
    if (text->ObjectMoved != kMoveMayStart) return;
    text->ObjectMoved = kMovingText;
    MovePartner(mover, object, way);
    text->ObjectMoved = kMovingPath;
    MovePartner(mover, path, way);
    text->ObjectMoved = kMovingText;
    for (ZVFixedPoint& point : text->anchorSegment) point = point + way;
}

void RefitTextToPath(ObjectRef text) {
    const CurveChange change;
    TextOf(text)->removePoint = 0;
    RescaleAnchorToPath(text);
    RelayoutObject(text);
}

void OnLinkedObjectOperation(const LinkMessageParams& params, ObjectRef text, ObjectRef path) {
    if (params.operation == kOperationMove) {
        TextOf(text)->ObjectMoved = kAtRest;
    } else if (params.operation == kOperationRotate || params.operation == kOperationTransform) {
        const bool tookText = IsInsideContainer(text, params.object),
                   tookPath = IsInsideContainer(path, params.object);
        if (tookText != tookPath) tookText ? CopyObjectMatrix(text, path) : CopyObjectMatrix(path, text);
    } else {
        RefitTextToPath(text);
    }
}

void RelinkCopiedPaths(std::span<const ObjectPair> pairs, ObjectRef text, ObjectRef path) {
    const auto textPair = std::ranges::find(pairs, text, &ObjectPair::original);
    const auto pathPair = std::ranges::find(pairs, path, &ObjectPair::original);
    if (textPair == pairs.end() || pathPair == pairs.end()) return;
    const QuietChange quiet;
    DissolvePathLink(textPair->copy);
    NewPathLink({textPair->copy, pathPair->copy});
    TextOf(textPair->copy)->pathVisible = !IsHidden(pathPair->copy);
}

void GiveHiddenCopy(ObjectRef text, ObjectRef path) {
    const ObjectRef copy = DuplicatePathFor(path, text);
    if (copy != kNoObject) Relink(LinkKind::kPath, {{text, path}}, {{text, copy}});
}

// A text keeps a hidden copy of a path that is deleted; a path that is seen is free again without its text.
void OnObjectDeleted(ObjectRef deleted, ObjectRef text, ObjectRef path) {
    const CurveChange change;
    if (!IsInsideContainer(text, deleted)) {
        RecordObjectStateUndo(text);
        return GiveHiddenCopy(text, path);
    }
    if (IsEdited(text)) AbortCurveTextEditing();
    if (IsInsideContainer(path, deleted) || IsSetAside(path)) return;
    DissolvePathLink(text);
    if (IsHidden(path)) host->DeleteObject(path);
}

void OnObjectDisposed(const LinkMessageParams& params, ObjectRef text, ObjectRef path) {
    const QuietChange quiet;
    if (params.object == path) return GiveHiddenCopy(text, path);
    if (IsEdited(text)) AbortCurveTextEditing();
    host->RemoveObjectLink(params.link);
    if (IsSetAside(path)) host->DisposeObject(path);
    if (const Members chain = FlowChainOf(text); chain.size() == 2 && !IsOverflowObject(text))
        Rechain({chain}, {});
}

// With Alt a click selects both, and brings back a hidden path without its paint.
void SelectLinkedPartner(ObjectRef text, ObjectRef path) {
    if (IsHidden(path)) {
        const CurveChange change(kTextUndoShowPath);
        RecordObjectStateUndo(path);
        host->AssignObjectFill(path, {});
        host->AssignObjectPen(path, {});
        SetPathShown(text, true);
        RecordUndoEntry([text](bool undoes) { SetPathShown(text, !undoes); });
    }
    for (const ObjectRef object : {path, text})
        if (!IsInsideContainer(object, kSelection)) host->AddToSelection(object);
}
} // namespace

void TakeLinkMessage(uint32_t message, const LinkMessageParams& params) {
    const ObjectRef text = PathTextOfLink(params.link), path = PathOfLink(params.link);
    if (text == kNoObject || path == kNoObject) return;
    const CurveText record = TextOf(text);
    switch (message) {
    case kMsgObjectChangeBegin:
        record->lastBounds = *params.bounds;
        record->ObjectMoved = kMoveMayStart;
        break;
    case kMsgObjectChangeEnd:
        MoveLinkedPair(params.object, text, path, TopLeft(*params.bounds) - TopLeft(record->lastBounds));
        break;
    case kMsgObjectsDuplicated:
        RelinkCopiedPaths({params.pairs, size_t(params.pairCount)}, text, path);
        break;
    case kMsgLinkedObjectChanged:
        RefitTextToPath(text);
        break;
    case kMsgLinkedObjectEdited:
        if (reactsToLinks && record->ObjectMoved != kMovingPath) {
            const CurveChange change;
            record->ObjectMoved = kAtRest;
            QueueRelayout(text);
        }
        break;
    case kMsgLinkedObjectRemoved:
        if (!params.isPresent && !hostGlobals->internalChangeFlag && !IsUndoRunning())
            OnObjectDeleted(params.object, text, path);
        break;
    case kMsgLinkedObjectDisposed:
        OnObjectDisposed(params, text, path);
        break;
    case kMsgLinkedObjectOperation:
        if (reactsToLinks) OnLinkedObjectOperation(params, text, path);
        break;
    case kMsgLinkedObjectSelected:
        if (params.isSelected && host->IsOptionKeyDown()) SelectLinkedPartner(text, path);
        break;
    }
}

void FollowNewFrame(ResizeObjectParams& params) {
    const ObjectRef object = params.object, path = PathOf(object);
    const CurveText text = TextOf(object);
    FixedRect before, pathFrame;
    host->GetObjectLocalBounds(object, &before);
    host->GetObjectLocalBounds(path, &pathFrame);
    if (SizeOf(before) == SizeOf(*params.bounds)) {
        const ZVFixedPoint way = TopLeft(*params.bounds) - TopLeft(before);
        text->refOrigin = text->refOrigin + way;
        text->objRect = Moved(text->objRect, way);
        if (IsSetAside(path)) host->OffsetObject(path, way.h, way.v);
        return;
    }
    if (hostGlobals->internalChangeFlag || hostGlobals->currentView->plainDrawing) return;
    const CurveChange change;
    if (IsSetAside(path)) {
        ZVFixedPoint corners[] = {TopLeft(pathFrame), {pathFrame.bottom, pathFrame.right}};
        host->MapPointsToRect(corners, 2, &before, params.bounds);
        pathFrame = {corners[0].v, corners[0].h, corners[1].v, corners[1].h};
        host->SetObjectFrame(path, &pathFrame);
    }
    RescaleAnchorToPath(object);
    FitTextToRect(object, *params.bounds);
    *params.bounds = text->objRect;
}

bool OnObjectDuplicated(ObjectRef original, ObjectRef copy) {
    CurveText(copy)->removePoint = 0;
    const ObjectRef path = DuplicatePathFor(PathOf(original), copy);
    if (path != kNoObject) NewPathLink({copy, path});
    return path != kNoObject;
}

void OnObjectListOperation(const ObjectListOperationParams& params) {
    constexpr int16_t kReshaping[] = {kOperationMove, kOperationResize, kOperationRotate, kOperationTransform,
                                      kOperationGeometry};
    if (params.isFinished || !std::ranges::count(kReshaping, params.operation)) return;
    const int32_t count = params.list ? host->CountObjectListItems(params.list) : 1;
    for (int32_t i = 1; i <= count; ++i)
        for (const ObjectRef object :
             NestedObjects(params.list ? host->GetObjectListItem(params.list, i) : kSelection))
            if (const ObjectRef text = PathTextOf(object); text != kNoObject) {
                RecordChainStateUndo(text);
                RecordObjectStateUndo(PathOf(text));
            }
}

bool ContainsLinkedObject(ObjectRef object) {
    return std::ranges::any_of(NestedObjects(object), [](ObjectRef each) {
        return IsPathText(each) || FindPathLink(each) != kNoLink;
    });
}

void ToggleLayerFlagOfPath(ObjectRef text, bool isSet) {
    const ObjectRef path = PathOf(text);
    if (path == kNoObject) return;
    RecordObjectStateUndo(path);
    host->SetObjectFlags(path, (host->GetObjectFlags(path) & ~kLayerFlag) | (isSet ? kLayerFlag : 0));
}

void PassLayerToggle(ObjectRef object) {
    const bool isGroup = host->GetObjectKind(object) == kObjKindGroup;
    for (const ObjectRef member : NestedObjects(object)) {
        const ObjectRef partner = isGroup ? PartnerOf(member) : PathTextOf(member);
        host->SetObjectFlags(partner, host->GetObjectFlags(partner) | kLayerFlag);
    }
}

} // namespace pathtext

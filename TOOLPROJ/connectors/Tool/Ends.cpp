#include "TOOLPROJ/connectors/Tool/Ends.h"

#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/connectors/Records/Undo.h"
#include "TOOLPROJ/connectors/Tool/Drawing.h"
#include "TOOLPROJ/connectors/Tool/Targets.h"
#include "TOOLPROJ/connectors/Upkeep/LinkChange.h"
#include "TOOLPROJ/kits/drafting/Feedback.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include "Platform/Windows/User.h"

#include <cstring>

namespace connectors {

namespace {

constexpr int32_t kAttachCursor = 1000;

// The fields of a record about one of its ends.
struct LineEnd {
    ZVFixedPoint& point;
    ObjectRef& object;
    ConnectorAnchor& anchor;
};

LineEnd EndOf(ConnectorRecord& record, ConnectorAnchor which) {
    if (which == kAnchorStart) return {record.startPoint, record.startObject, record.startAnchor};
    return {record.endPoint, record.endObject, record.endAnchor};
}

// The end goes to the anchor under the pointer, but never to one of the object at the other end.
void TrackLineEnd(ObjectRef line, ObjectRef otherObject, const LineEnd& end) {
    host->GetMouseDocumentPosition(&end.point, false);
    end.object = FindAttachTarget(line, end.point, end.anchor);
    if (end.object)
        SetCursor(LoadCursorA(moduleInstance, MAKEINTRESOURCEA(kAttachCursor)));
    else
        SetHostCursor(kCrossCursor);
    if (end.object && end.object != otherObject) end.point = GetAnchorPoint(end.object, end.anchor);
}

void DrawLinePreview(ConnectorRecord record) {
    UpdateConnectorConstraint(record);
    DrawConnectorLine(record);
}

// The line as it is when the button is released.
ConnectorRecord FollowPointer(ConnectorRecord record, ConnectorAnchor which) {
    const ViewDrawing drawing;
    UseThinPen();
    SetTrackingMode(kDrawInverted);
    std::optional<ConnectorRecord> shown;
    while (host->IsMouseStillDown()) {
        TrackLineEnd(record.lineObject, EndOf(record, OtherEnd(which)).object, EndOf(record, which));
        if (shown && EndsOf(*shown) == EndsOf(record)) continue;
        if (shown) DrawLinePreview(*shown);
        DrawLinePreview(*(shown = record));
    }
    if (shown) DrawLinePreview(*shown);
    return record;
}

void Reattach(ObjectRef line, const ConnectorRecord& before, const ConnectorRecord& after) {
    RecordConnectorUndo(line);
    UpdateConnectorConstraint(RecordOf(line) = after);
    UpdateConnectorBounds(line);
    RelinkAfterEdit(line, before);
}

void HoldOnToNearest(const LineEnd& end, std::span<const ObjectPair> pieces) {
    const ZVFixedPoint held = end.point;
    double nearest = HUGE_VAL;
    for (const ObjectPair& pair : pieces)
        for (ConnectorAnchor anchor = kAnchorStart; anchor <= kAnchorEnd; ++anchor) {
            const ZVFixedPoint point = GetAnchorPoint(pair.copy, anchor);
            const double distance = InPoints(FixedPointDistance(held, point));
            if (distance >= nearest) continue;
            nearest = distance;
            end.point = point;
            end.object = pair.copy;
            end.anchor = anchor;
        }
}

Status TrackNewLine(ZVFixedPoint press) {
    host->PrepareForNewObject();
    OwnedObject line(host->NewObject());
    if (!line) return kOutOfMemory;
    host->SetObjectKind(kObjKindTool, line.Get());
    host->SetObjectInfo(line.Get(), int32_t(kToolCodeConnectors), kInfoOwner);
    host->ChangeObjectKind(line.Get(), kObjKindTool + kObjKindHidden);

    ConnectorRecord record{};
    record.lineObject = line.Get();
    record.linkType = ConnectorLinkType(GetCurrentToolVariant());
    record.startAnchor = record.endAnchor = kAnchorCentre;
    record.endObject = record.startObject = FindAttachTarget(line.Get(), press, record.startAnchor);
    record.endPoint = record.startPoint =
        record.startObject ? GetAnchorPoint(record.startObject, record.startAnchor) : press;
    record = FollowPointer(record, kAnchorEnd);
    if (record.startObject && record.endObject == record.startObject) return kUserCanceled;

    host->ChangeObjectKind(line.Get(), kObjKindTool);
    if (const Status status = StoreConnectorRecord(record)) return status;
    if (AnnounceNewObject(line.Release())) RegisterConnectorLinks(record.lineObject);
    return kNoError;
}

} // namespace

void CreateConnector(ZVFixedPoint press) {
    constexpr int32_t kRotationHelp = 475;
    if (!IsCurrentLayerEditable()) return;
    if (Matrix rotation; hostGlobals->hostServices->documents->GetDocumentRotation(&rotation)) {
        MessageBeep(0);
        host->ShowAlertWithHelp(LoadResString(kTextRotatedDocument), LoadResString(kTextOK), "", "",
                                kRotationHelp);
        return;
    }
    UndoableChange change;
    if (!change.Refusal())
        host->ReportError(change.End(TrackNewLine(press)), LoadResString(kTextAttachAction), nullptr);
}

std::optional<ConnectorAnchor> EndAtCorner(ObjectRef line, int16_t corner) {
    if (corner < kHandleTopLeft || corner > kHandleBottomLeft) return {};
    const FixedRect frame = LocalBoundsOf(line);
    const ZVFixedPoint corners[] = {
        TopLeft(frame), {frame.top, frame.right}, BottomRight(frame), {frame.bottom, frame.left}};
    if (Coincide(RecordOf(line).startPoint, corners[corner])) return kAnchorStart;
    if (Coincide(RecordOf(line).endPoint, corners[corner])) return kAnchorEnd;
    return {};
}

void DragConnectorEnd(ObjectRef line, ConnectorAnchor which) {
    ConnectorRecord before = RecordOf(line);
    before.lineObject = line;
    ConnectorRecord after = FollowPointer(before, which);
    if (after.startObject == after.endObject) EndOf(after, which).object = {};
    if (std::memcmp(&after, &before, sizeof after) == 0) return;

    UndoableChange change(LoadResString(kTextUndoReshape), LoadResString(kTextUndoReshape + 1));
    if (change.Refusal()) return;
    Reattach(line, before, after);
    SettleLinks(line); // for the lines that are attached to this end
    host->NoteDocumentChange();
    change.End();
}

void HoldOnToPieces(ObjectRef object, std::span<const ObjectPair> pieces) {
    for (const ObjectRef line : LinesAttachedTo(object)) {
        const ConnectorRecord before = RecordOf(line);
        ConnectorRecord after = before;
        for (const ConnectorAnchor which : {kAnchorStart, kAnchorEnd})
            if (EndOf(after, which).object == object) HoldOnToNearest(EndOf(after, which), pieces);
        Reattach(line, before, after);
    }
}

} // namespace connectors

// New path texts: empty ones, and those that a text is bound into.
#include "TOOLPROJ/pathtext/Objects/Making.h"

#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Editing/Spelling.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
struct Bind {
    ObjectRef bindTextObject, pathObject;
    bool duplicatePathOnBind; // the path has a text already
};

// Gives a shape its outline as the data of a Bezier path, with its matrix worked in.
bool ConvertShapeToBezier(ObjectRef shape) {
    const OwnedBlock<PointList> points(host->GetObjectPoints(shape, true));
    if (!points) return false;
    RecordObjectStateUndo(shape);
    host->ChangeObjectKind(shape, kObjKindBezier);
    host->SetObjectMatrix(shape, nullptr);
    return host->SetObjectPrivateData(shape, points, points.Size()) >= 0;
}

bool ReplaceTransformedShape(ObjectRef shape) {
    return !host->GetObjectMatrix(shape, nullptr) || ConvertShapeToBezier(shape);
}

// The text stays clear of a thick line.
Fixed OffsetFromLine(ObjectRef path) {
    const Fixed width = PathLineWidth(path);
    return width > kFixedOne ? -width / 2 : 0;
}

OwnedCurveText NewRecordFor(ObjectRef path) {
    OwnedCurveText record = NewCurveText();
    if (!record) return record;
    record->pathVisible = 1;
    record->settings = ToolState().newTextDefaults;
    record->settings.baselineOffset = OffsetFromLine(path);
    record->settings.reversed = RunsFromRightToLeft(GetPathPoints(path));
    return record;
}

ObjectRef CommitCurveText(OwnedCurveText& record, ObjectRef path) {
    const ObjectRef object = CreateCurveTextObject(record);
    if (object == kNoObject) return object;
    host->RecordObjectCreation(object);
    LinkTextToPath(object, path);
    RelayoutObject(object);
    host->NoteDocumentChange();
    return object;
}

OwnedCurveText TextObjectToCurveText(const Bind& bind) {
    if (hostGlobals->currentView->editedObject == bind.bindTextObject) host->DrawActiveText();
    OwnedCurveText record = NewRecordFor(bind.pathObject);
    const ScratchText text(host->NewTextRecord({}));
    if (!record || !text || host->LoadTextObject(bind.bindTextObject, text.Get()) != bind.bindTextObject)
        return {};
    ParagraphFormat format{};
    uint32_t mask = kParaJustification;
    host->GetSelectionParagraphFormat(text.Get(), &mask, &format);
    SetAlignment(*record, format.justification);
    return AppendHostText(CurveText(record), *text.Get()) ? std::move(record) : OwnedCurveText();
}

bool HasFrameOrGround(ObjectRef text) {
    return host->IsAttributeVisible(host->GetObjectFill(text)) ||
           (host->IsAttributeVisible(host->GetObjectPen(text)) &&
            host->GetLineStyleKind(host->GetObjectLineStyle(text)));
}

// The text's fill and pen become those of the bands.
ObjectRef ReplaceText(ObjectRef text, OwnedCurveText& record, ObjectRef path) {
    if (HasFrameOrGround(text)) record->curveFlags |= kCurveLineBoxes;
    const ObjectRef object = CommitCurveText(record, path);
    if (object == kNoObject) return object;
    host->CopyObjectAttributes(text, object);
    const auto transferLinks = [text, object](bool undoes) {
        // The new object's own links stay with it.
        const Members pair{object, PathOf(object)};
        const LinkRef own = FindPathLink(object);
        undoes ? host->TransferObjectLinks(object, text) : host->TransferObjectLinks(text, object);
        if (!undoes || own == kNoLink) return;
        host->RemoveObjectLink(own);
        NewPathLink(pair);
    };
    if (host->CountObjectLinks(text) > 0 && host->CountObjectLinks(object) == 1) {
        transferLinks(false);
        RecordUndoEntry(transferLinks);
    }
    if (host->DeleteObject(text) != kNoError) host->DisposeObject(text); // a reader's text may lie nowhere
    Selection().SelectObject(object, nullptr, false);
    return object;
}

void EndPathPlacement() {
    if (const ListenerRef tracker = std::exchange(ToolState().placementTracker, {}))
        host->DisposeListener(tracker);
}

void StartPathPlacement(const Bind& bind);

void RecordBindTargetUndo(const Bind& bind, bool starts) {
    RecordUndoEntry([=](bool undoes) { undoes == starts ? EndPathPlacement() : StartPathPlacement(bind); });
}

// A click beside the path puts the text at its start.
void PlaceTextAtClick(Bind bind, std::optional<ZVFixedPoint> click) {
    EndPathPlacement();
    const Polyline points = GetPathPoints(bind.pathObject);
    if (points.empty() || !host->IsTextObject(bind.bindTextObject)) return;
    OwnedCurveText record = TextObjectToCurveText(bind);
    if (!record)
        return host->ReportError(kOutOfMemory, LoadResString(kTextBindAction), LoadResString(kTextTooLong));
    CurveSettings& settings = record->settings;
    settings.offsetAlongPath = 0;
    if (click && host->HitTestObjectAt(host->DocumentToViewPoint(*click), bind.pathObject))
        settings.offsetAlongPath = PrepareCurvePath(bind.pathObject, settings)
                                       ->Nearest(ToObjectSpace(bind.pathObject, *click))
                                       .distance;

    const CurveChange change(kTextUndoPlace);
    RecordBindTargetUndo(bind, false);
    if (bind.duplicatePathOnBind) {
        bind.pathObject = host->DuplicateObject(bind.pathObject);
        if (host->InsertObject(bind.pathObject) < 0) return;
        host->RecordObjectCreation(bind.pathObject);
    }
    ReplaceText(bind.bindTextObject, record, bind.pathObject);
}

void AdjustPlacementCursor(const Bind& bind, ZVFixedPoint point) {
    const bool isOnPath = host->HitTestObjectAt(host->DocumentToViewPoint(point), bind.pathObject);
    SetCursorOf({}, isOnPath ? kCrossCursor : kNoEntryCursor);
}

uint8_t PlacementTrackerProc(ListenerRef tracker, void*, uint32_t message, void* params) {
    constexpr uint32_t kMsgTrackerInterrupted = 0x3000035;
    const auto bind = [&] { return As<Bind>(host->GetListenerData(tracker)); };
    if (message == kMsgTrackerMouseDown)
        PlaceTextAtClick(bind(), As<TrackerPoint>(params).point);
    else if (IsLeavingKey(message, params))
        PlaceTextAtClick(bind(), std::nullopt);
    else if (message == kMsgTrackerAdjustCursor)
        AdjustPlacementCursor(bind(), As<TrackerPoint>(params).point);
    else if (message == kMsgTrackerEnd || message == kMsgTrackerCancel || message == kMsgTrackerInterrupted)
        EndPathPlacement();
    else if (message == kMsgUpdateCutCopy)
        host->DisableMenuItem(As<EditMenuItem>(params).cutCopyItem);
    else if (message == kMsgUpdatePaste || message == kMsgUpdateEditItem)
        host->DisableMenuItem(As<EditMenuItem>(params).item);
    else
        return 0;
    return message != kMsgTrackerInterrupted;
}

void StartPathPlacement(const Bind& bind) {
    EndPathPlacement();
    // The module's own tool would take the click before the tracker.
    if (host->GetCurrentTool() == host->FindToolboxTool(kToolCodePathtext)) ChooseTool(kArrowTool);
    const ListenerRef tracker = ToolState().placementTracker =
        host->NewTracker(PlacementTrackerProc, sizeof bind);
    if (!tracker) return;
    As<Bind>(host->GetListenerData(tracker)) = bind;
    if (!host->StartTracker(tracker)) EndPathPlacement();
}

std::optional<Bind> SelectedBind() {
    if (host->CountMembers(kSelection) != 2) return std::nullopt;
    ObjectRef text = host->GetMember(kSelection, 0), path = host->GetMember(kSelection, 1);
    if (IsPathKind(text)) std::swap(text, path);
    if (host->GetObjectKind(text) != kObjKindText || !IsPathKind(path)) return std::nullopt;
    return Bind{text, path, FindPathLink(path) != kNoLink};
}
} // namespace

ObjectRef CreateCurveTextObject(OwnedCurveText& record) {
    OwnedObject object(host->NewObject());
    if (!object || host->SetObjectKind(kObjKindTool, object.Get()) != kNoError) return kNoObject;
    record->versionNumber = kCurrentVersion;
    record->ObjectMoved = kAtRest;
    record->ownerObject = object.Get();
    record->spellStamp = GetSpellStamp();
    if (host->SetObjectPrivateData(object.Get(), record, record.Size()) < 0) return kNoObject;
    host->SetObjectInfo(object.Get(), int32_t(kToolCodePathtext), kInfoOwner);
    return object.Release();
}

ObjectRef CreatePathTextAt(ZVFixedPoint point, ObjectRef path) {
    if (!ReplaceTransformedShape(path)) return kNoObject;
    OwnedCurveText record = NewRecordFor(path);
    const std::optional<CurvePath> curve = record ? PrepareCurvePath(path, record->settings) : std::nullopt;
    if (!curve) return kNoObject;
    record->settings.offsetAlongPath = curve->Nearest(point).distance;
    if (ParagraphFormat format{}; host->GetCurrentParagraphFormat(&format))
        SetAlignment(*record, format.justification);
    return CommitCurveText(record, path);
}

bool CanBindText() {
    return SelectedBind().has_value();
}

void BindTextCommand() {
    const std::optional<Bind> bind = SelectedBind();
    if (!bind) return;
    if (host->IsObjectEditLocked(bind->bindTextObject))
        return host->ReportError(kBadParameter, LoadResString(kTextBindAction), LoadResString(kTextLocked));
    const CurveChange change(kTextUndoBind);
    if (!bind->duplicatePathOnBind && !ReplaceTransformedShape(bind->pathObject)) return;
    StartPathPlacement(*bind);
    if (ToolState().placementTracker) RecordBindTargetUndo(*bind, true);
}

void BindTextToPath(BindTextParams& params) {
    if (!host->IsTextObject(params.text) || !IsPathKind(params.path)) return;
    const CurveChange change;
    OwnedCurveText record = TextObjectToCurveText({params.text, params.path, false});
    if (!record || !ConvertShapeToBezier(params.path)) return;
    record->settings.reversed = record->settings.offsetAlongPath = record->settings.newRecordFlag = 0;
    record->anchorPointIndex = 1;
    params.result = ReplaceText(params.text, record, params.path).value;
}

} // namespace pathtext

#include "TOOLPROJ/Envelope/Objects/Apply.h"

#include "Core/API/ObjectHeirs.h"
#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/Envelope/Editing/EditMode.h"
#include "TOOLPROJ/Envelope/Editing/Undo.h"
#include "TOOLPROJ/Envelope/Objects/Eligibility.h"
#include "TOOLPROJ/Envelope/Objects/Templates.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

namespace envelope {

namespace {

constexpr Status kFailed = -1;

int32_t HasArrowheadsOnSegments(ObjectRef object, void*) {
    constexpr uint32_t kOnEverySegment = 0x1;
    for (const LineEndRecord* end : {host->GetStartArrowhead(object), host->GetEndArrowhead(object)})
        if (end && end->placement & kOnEverySegment) return 1;
    return 0;
}

void WarnArrowheads(ObjectRef object) {
    if (HasArrowheadsOnSegments(object, nullptr) ||
        host->ForEachNestedObject(object, HasArrowheadsOnSegments, nullptr))
        host->ShowNotice(LoadResString(kTextArrowheads), LoadResString(kTextOK));
}

// The listener's data tells whether a text is converted.
uint8_t SubdividePath(ListenerRef listener, void*, uint32_t message, void* params) {
    if (message != kNotifyPathConverted || !params) return 0;
    Block<PointList>& path = *static_cast<Block<PointList>*>(params);
    const Points points = SubdivideForMapping({path->points, size_t(path->count)},
                                              *static_cast<const bool*>(host->GetListenerData(listener)));
    if (host->ResizeBlock(&path, int64_t(PointListSize(int32_t(points.size())))) != kNoError) return 0;
    path->count = int32_t(points.size());
    std::ranges::copy(points, path->points);
    return 1;
}

// Paths that lie nowhere. An enveloped object is taken as it is shown, and has points enough.
OwnedObject PathsOf(ObjectRef object) {
    if (host->HasObjectToolData(object)) {
        OwnedObject copy(host->DuplicateObject(object));
        host->RemoveToolData(copy.Get());
        return copy;
    }
    WarnArrowheads(object);
    const Owned<ListenerRef, &HostProcs::DisposeListener> listener(
        host->NewTracker(SubdividePath, sizeof(bool)));
    if (!listener || !host->SubscribeListener(kNotifyPathConverted, listener.Get())) return {};
    *static_cast<bool*>(host->GetListenerData(listener.Get())) = host->GetObjectKind(object) == kObjKindText;
    return OwnedObject(host->ConvertToPaths(object));
}

// The request has no mesh yet, and an outline only when it is a template.
ObjectRef EnvelopeObject(ObjectRef object, Envelope request) {
    OwnedObject paths = PathsOf(object);
    if (!paths) return kNoObject;
    const FixedRect frame = LocalBoundsOf(paths.Get());
    request.mesh = MakeDefaultMesh(request.style, frame, request.grid);
    if (request.outline.empty()) request.outline = request.mesh;
    request.outlineBounds = BoundsOf(request.outline);
    MapPointsBetweenRects(request.outline, request.outlineBounds, frame);
    return AttachEnvelope(paths.Get(), request) == kNoError ? paths.Release() : kNoObject;
}

ObjectRef EnvelopeByGrid(ObjectRef object, EnvelopeStyle style, Grid grid) {
    return EnvelopeObject(object, {style, grid, {}, {}, {}, {}});
}

ObjectRef EnvelopeByTemplate(int32_t number, ObjectRef object) {
    const std::optional<Envelope> stored = FetchTemplate(number);
    return stored ? EnvelopeObject(object, *stored) : kNoObject;
}

ObjectRef CreateEnvelope(ObjectRef object, const EnvelopeSettings& settings) {
    if (settings.style == kStyleTemplate) return EnvelopeByTemplate(settings.templateNumber, object);
    if (settings.style == kStyleWarp)
        return EnvelopeByGrid(object, kStyleWarp, {settings.rows, settings.columns});
    return EnvelopeByGrid(object, settings.style, settings.style == kStyleDistort ? Grid{1, 1} : Grid{2, 2});
}

Status Replace(ObjectRef object, const EnvelopeSettings& settings) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    OwnedObject made(CreateEnvelope(object, settings));
    const ObjectPlace place{pages.GetObjectLayer(object), host->GetObjectStackIndex(object) + 1, made.Get()};
    if (!made || pages.InsertObjectAtPlace(&place, made.Get()) != kNoError) return kFailed;
    const ObjectRef enveloped = made.Release();
    const bool edits = settings.style != kStyleTemplate;
    host->RecordObjectCreation(enveloped);
    AcquiredSuite<HeirSuite>(HeirSuite::kName)->PassOnBelongings(object, &enveloped, 1);
    RecordEnvelopeUndo(enveloped, edits);
    host->DeleteObject(object);
    host->ReportObjectOperation(enveloped, kOperationGeometry);
    host->InvalidateObject(enveloped, true);
    if (edits)
        EnterEnvelopeEdit(enveloped);
    else
        host->AddToSelection(enveloped);
    return kNoError;
}

} // namespace

void ApplyFromPalette(EnvelopeSettings& settings) {
    if (host->CountMembers(kSelection) != 1) {
        Refuse(kTextNothingSelected);
        return;
    }
    const ObjectRef object = host->GetMember(kSelection, 0);
    if (!CheckObjectEligibility(object, settings, true)) return;
    host->SendToolEvent(kMsgTrackerEnd, nullptr);
    host->LeaveTextEditing();
    settings.rows = std::clamp(settings.rows, 1, kMostSegments);
    settings.columns = std::clamp(settings.columns, 1, kMostSegments);
    UndoableChange change;
    if (change.Refusal()) return;
    host->DeselectAll(); // undo selects what was selected when the change began
    if (change.End(Replace(object, settings)) != kNoError) Refuse(kTextNotCreated);
}

} // namespace envelope

// The selection, and finding what lies under the pointer.
#include "Platform/Host/Document/Objects/Selection.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/Tools.h"
#include "Core/API/Views.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
struct Selections {
    int holds = 0;
    bool isNoticeDue = false;
};

void NoteSelectionChanged(Document& document) {
    document.record.selectionState = document.selection.Count() ? 1 : -1;
    if (State<Selections>().holds > 0)
        State<Selections>().isNoticeDue = true;
    else
        host->SendNotification(kNotifySelectionChanged, nullptr);
}

void ReportSelected(ObjectRef object, bool isSelected) {
    LinkMessageParams params{};
    params.isSelected = isSelected;
    ReportChange(object, kMsgLinkedObjectSelected, params);
}

bool Select(Object& object) {
    if (object.IsSelected()) return false;
    ObjectOrder& selection = object.document->selection;
    selection.Insert(selection.Count(), object);
    return true;
}

void Unselect(Document& document) {
    while (Object* last = document.selection.At(document.selection.Count() - 1))
        document.selection.Remove(*last);
}

void DeselectAll() {
    Document* document = CurrentDocument();
    if (!document || document->selection.Count() == 0) return;
    for (const Object& object : document->selection) MarkForRedraw(*document, DrawnBounds(object));
    Unselect(*document);
    NoteSelectionChanged(*document);
}

void AddToSelection(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object || !OrderOf(*object) || !Select(*object)) return;
    Document& document = *object->document;
    MarkForRedraw(document, DrawnBounds(*object));
    ReportSelected(reference, true);
    NoteSelectionChanged(document);
}

Status SelectObject(ObjectRef reference, const ObjectPlace* place, bool adds) {
    if (!FindObject(reference)) return kBadParameter;
    if (!adds) host->DeselectAll();
    if (place && place->layer) hostGlobals->hostServices->pages->SetCurrentLayer(place->layer);
    host->AddToSelection(reference);
    return kNoError;
}

Status DeselectObject(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object || !object->IsSelected()) return kBadParameter;
    Document& document = *object->document;
    document.selection.Remove(*object);
    MarkForRedraw(document, DrawnBounds(*object));
    ReportSelected(reference, false);
    NoteSelectionChanged(document);
    return kNoError;
}

void ShowMarks(bool isShown) {
    Document* document = CurrentDocument();
    if (!document || !hostGlobals->currentView || bool(hostGlobals->currentView->showsMarks) == isShown)
        return;
    hostGlobals->currentView->showsMarks = isShown;
    for (const Object& object : document->selection) MarkForRedraw(*document, DrawnBounds(object));
}

void HideSelectionMarks() {
    ShowMarks(false);
}

void ShowSelectionMarks() {
    ShowMarks(true);
}

bool CanPerformOnSelection(const char* action) {
    if (!MayEditSelection(action)) return false;
    int16_t answer = 1; // modules that have linked objects may forbid it
    MayChangeParams params{kSelection, &answer};
    host->SendNotification(kNotifyMayChangeObject, &params);
    if (!answer) host->ReportError(kBadParameter, action, "an object is linked to another one");
    return answer != 0;
}

bool IsDirectSelectActive() {
    const Document* document = CurrentDocument();
    return document && std::any_of(document->selection.begin(), document->selection.end(),
                                   [](const Object& object) { return object.group; });
}

// Redraws wait for the outermost end.
int32_t SuspendUpdates(ObjectList*) {
    return hostGlobals->hostServices->documents->SaveDocumentState();
}

void ResumeUpdates(int32_t token, ObjectList* list) {
    const int32_t count = list ? host->CountObjectListItems(list) : host->CountMembers(kSelection);
    for (int32_t i = 0; i < count; ++i)
        host->InvalidateObject(list ? host->GetObjectListItem(list, i + 1) : host->GetMember(kSelection, i),
                               true);
    hostGlobals->hostServices->documents->RestoreDocumentState(token);
}

bool IsWithin(PathPoint point, const Outline& outline) {
    bool isInside = false;
    for (const Contour& contour : outline) {
        const std::vector<PathPoint> points = Flatten(contour, 0.25);
        for (size_t i = 0; i < points.size(); ++i) {
            const PathPoint a = points[i], b = points[(i + 1) % points.size()];
            if ((a.y > point.y) != (b.y > point.y) &&
                point.x < a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x))
                isInside = !isInside;
        }
    }
    return isInside;
}

double DistanceTo(const Outline& outline, PathPoint point) {
    double nearest = INFINITY;
    for (const Contour& contour : outline) {
        const std::vector<PathPoint> points = Flatten(contour, 0.25);
        for (size_t i = 1; i < points.size(); ++i)
            nearest = std::min(nearest, DistanceToLine(point, points[i - 1], points[i]));
    }
    return nearest;
}

bool IsHit(const Object& object, ZVFixedPoint point, Fixed reach) {
    if (!IsDrawn(object) || (object.header.flags & kObjectNotSelectable)) return false;
    const FixedRect bounds = DrawnBounds(object);
    if (point.v < Subtract(bounds.top, reach) || point.v > Add(bounds.bottom, reach) ||
        point.h < Subtract(bounds.left, reach) || point.h > Add(bounds.right, reach))
        return false;
    if (object.members)
        return std::any_of(object.members->begin(), object.members->end(),
                           [&](const Object& member) { return IsHit(member, point, reach); });
    if (PlainKind(object) == kObjKindTool) {
        HitTestObjectParams params{point, object.reference, false, false};
        host->SendObjectMessage(object.reference, kMsgHitTestObject, &params);
        if (params.wasAnswered) return params.isHit;
    }
    if (PlainKind(object) == kObjKindText) return true;

    // What a module owns is hit all over its bounds, unless it is a mere line.
    Outline outline = OutlineOf(object);
    const bool isOwned = PlainKind(object) == kObjKindTool;
    if (isOwned && (outline.size() != 1 || outline[0].isClosed)) return true;
    if (const auto matrix = PlacedMatrix(object))
        for (Contour& contour : outline)
            std::ranges::transform(contour.points, contour.points.begin(), ToAffine(*matrix));
    if (!isOwned && host->IsAttributeVisible(object.header.fill) && IsWithin(ToPathPoint(point), outline))
        return true;
    Fixed width = 0, height = 0;
    host->GetObjectPenSize(object.reference, &width, &height);
    return DistanceTo(outline, ToPathPoint(point)) <= ToPoints(reach) + ToPoints(std::max(width, height)) / 2;
}

constexpr int32_t kReach = 3; // pixels

ObjectRef FindObjectAtPoint(ShortPoint viewPoint) {
    const Document* document = CurrentDocument();
    if (!document) return kNoObject;
    const ZVFixedPoint point = host->ViewToDocumentPoint(viewPoint);
    const Fixed reach = host->PixelsToDocumentWidth(kReach);
    const auto& layers = document->currentPage->layers;
    for (auto shown = layers.rbegin(); shown != layers.rend(); ++shown) {
        if (!shown->isVisible) continue;
        ObjectRef hit = kNoObject;
        for (const Object& object : shown->layer->objects)
            if (IsHit(object, point, reach)) hit = object.reference;
        if (hit != kNoObject) return hit;
    }
    return kNoObject;
}

bool HitTestObjectAt(ShortPoint viewPoint, ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object &&
           IsHit(*object, host->ViewToDocumentPoint(viewPoint), host->PixelsToDocumentWidth(kReach));
}

int16_t HitTestObjectHandles(ObjectRef reference, ShortPoint viewPoint) {
    const Object* object = FindObject(reference);
    if (!object) return -1;
    const FixedRect frame = LocalBounds(*object);
    const std::optional<Matrix> matrix = PlacedMatrix(*object);
    const Affine toPage = matrix ? ToAffine(*matrix) : Affine{};
    const Fixed middleV = Fixed((int64_t(frame.top) + frame.bottom) / 2);
    const Fixed middleH = Fixed((int64_t(frame.left) + frame.right) / 2);
    const struct {
        int16_t handle;
        ZVFixedPoint point;
    } handles[] = {{kHandleTopLeft, {frame.top, frame.left}},
                   {kHandleTopRight, {frame.top, frame.right}},
                   {kHandleBottomRight, {frame.bottom, frame.right}},
                   {kHandleBottomLeft, {frame.bottom, frame.left}},
                   {kHandleTop, {frame.top, middleH}},
                   {kHandleRight, {middleV, frame.right}},
                   {kHandleBottom, {frame.bottom, middleH}},
                   {kHandleLeft, {middleV, frame.left}}};
    for (const auto& [handle, point] : handles)
        if (host->ViewPointsNear(host->DocumentToViewPoint(MapPoint(toPage, point)), viewPoint))
            return handle;
    return -1;
}
} // namespace

HeldSelectionNotices::HeldSelectionNotices() {
    ++State<Selections>().holds;
}

HeldSelectionNotices::~HeldSelectionNotices() {
    Selections& selections = State<Selections>();
    if (--selections.holds == 0 && std::exchange(selections.isNoticeDue, false))
        host->SendNotification(kNotifySelectionChanged, nullptr);
}

bool MayEditSelection(const char* action) {
    return host->CountMembers(kSelection) > 0 && host->CanModifyDocument(action) &&
           !host->IsObjectLocked(kSelection);
}

void BuildSelection(ObjectSelectionProcs& procs) {
    procs.AddToSelection = AddToSelection;
    procs.DeselectAll = DeselectAll;
    procs.CanPerformOnSelection = CanPerformOnSelection;
    procs.IsDirectSelectActive = IsDirectSelectActive;
    procs.SuspendUpdates = SuspendUpdates;
    procs.ResumeUpdates = ResumeUpdates;
    procs.PrepareForNewObject = DeselectAll;
    procs.FindObjectAtPoint = FindObjectAtPoint;
    procs.HitTestObjectAt = HitTestObjectAt;
    procs.HitTestObjectHandles = HitTestObjectHandles;

    auto& suite = HostSuite<SelectionSuite>("KTR ZV Selection Suite", 1);
    suite.SelectObject = SelectObject;
    suite.DeselectObject = DeselectObject;
    suite.HideSelectionMarks = HideSelectionMarks;
    suite.ShowSelectionMarks = ShowSelectionMarks;
    hostGlobals->hostServices->selection = &suite;
}

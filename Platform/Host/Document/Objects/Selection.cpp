#include "Platform/Host/Document/Objects/Selection.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/Tools.h"
#include "Core/API/Views.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/Modules.h"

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
        SendNotification(kNotifySelectionChanged, nullptr);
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
} // namespace

void DeselectAll() {
    Document* document = CurrentDocument();
    if (!document || document->selection.Count() == 0) return;
    for (const Object& object : document->selection) MarkForRedraw(object, true);
    Unselect(*document);
    NoteSelectionChanged(*document);
}

void AddToSelection(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object || !OrderOf(*object) || !Select(*object)) return;
    Document& document = *object->document;
    MarkForRedraw(*object, true);
    ReportSelected(reference, true);
    NoteSelectionChanged(document);
}

Status SelectObject(ObjectRef reference, const ObjectPlace* place, bool adds) {
    if (!FindObject(reference)) return kBadParameter;
    if (!adds) DeselectAll();
    if (Layer* layer = place ? FindLayer(place->layer) : nullptr) SetCurrentLayer(*layer->document, *layer);
    AddToSelection(reference);
    return kNoError;
}

Status DeselectObject(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object || !object->IsSelected()) return kBadParameter;
    Document& document = *object->document;
    document.selection.Remove(*object);
    MarkForRedraw(*object, true);
    ReportSelected(reference, false);
    NoteSelectionChanged(document);
    return kNoError;
}

std::vector<ObjectRef> SelectedObjects() {
    std::vector<ObjectRef> objects;
    if (const Document* document = CurrentDocument())
        for (const Object& object : document->selection) objects.push_back(object.reference);
    return objects;
}

std::vector<ObjectRef> ObjectsMeant(ObjectRef reference) {
    return reference == kSelection ? SelectedObjects() : std::vector{reference};
}

void SelectObjects(const std::vector<ObjectRef>& objects) {
    const HeldSelectionNotices held;
    // One by one, so that the owners of links hear of it.
    const std::vector<ObjectRef> before = SelectedObjects();
    std::for_each(before.rbegin(), before.rend(), DeselectObject);
    for (const ObjectRef object : objects) AddToSelection(object);
    ShowSelectionMarks();
    TellTrackers(kMsgTrackerSelectionChanged, nullptr);
}

static void ShowMarks(bool isShown) {
    Document* document = CurrentDocument();
    if (!document || !hostGlobals->currentView || bool(hostGlobals->currentView->showsMarks) == isShown)
        return;
    hostGlobals->currentView->showsMarks = isShown;
    for (const Object& object : document->selection) MarkForRedraw(object, true);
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
    SendNotification(kNotifyMayChangeObject, &params);
    if (!answer) ReportError(kBadParameter, action, "an object is linked to another one");
    return answer != 0;
}

static bool IsDirectSelectActive() {
    const Document* document = CurrentDocument();
    return document && std::any_of(document->selection.begin(), document->selection.end(),
                                   [](const Object& object) { return object.group; });
}

// Redraws wait for the outermost end.
static int32_t SuspendUpdates(ObjectList*) {
    return SwapDocumentUpdateState(0);
}

static void ResumeUpdates(int32_t token, ObjectList* list) {
    const int32_t count = list ? CountObjectListItems(list) : CountMembers(kSelection);
    for (int32_t i = 0; i < count; ++i)
        InvalidateObject(list ? GetObjectListItem(list, i + 1) : GetMember(kSelection, i), true);
    SwapDocumentUpdateState(token);
}

HeldSelectionNotices::HeldSelectionNotices() {
    ++State<Selections>().holds;
}

HeldSelectionNotices::~HeldSelectionNotices() {
    Selections& selections = State<Selections>();
    if (--selections.holds == 0 && std::exchange(selections.isNoticeDue, false))
        SendNotification(kNotifySelectionChanged, nullptr);
}

bool MayEditSelection(const char* action) {
    constexpr UINT kTextLocked = 10040;
    if (CountMembers(kSelection) == 0 || !CanModifyDocument(action)) return false;
    if (!IsObjectLocked(kSelection)) return true;
    char text[256];
    LoadStringA(hostGlobals->hostInstance, kTextLocked, text, sizeof text);
    ShowAlert(text, "OK", "", "");
    return false;
}

void BuildSelection(ObjectSelectionProcs& procs) {
    procs.AddToSelection = AddToSelection;
    procs.DeselectAll = DeselectAll;
    procs.CanPerformOnSelection = CanPerformOnSelection;
    procs.IsDirectSelectActive = IsDirectSelectActive;
    procs.SuspendUpdates = SuspendUpdates;
    procs.ResumeUpdates = ResumeUpdates;
    procs.PrepareForNewObject = DeselectAll;

    auto& suite = HostSuite<SelectionSuite>("KTR ZV Selection Suite", 1);
    suite.SelectObject = SelectObject;
    suite.DeselectObject = DeselectObject;
    suite.HideSelectionMarks = HideSelectionMarks;
    suite.ShowSelectionMarks = ShowSelectionMarks;
    hostGlobals->hostServices->selection = &suite;
    undoHelpers.selected = SelectedObjects;
    undoHelpers.select = [](const std::vector<ObjectRef>& objects) {
        if (SelectedObjects() != objects) SelectObjects(objects);
    };
}

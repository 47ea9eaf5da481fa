#include "Platform/Host/Desk/Commands/Desk.h"

#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Dialogs/LineEnds.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/User.h"

#include <algorithm>

namespace {
void AddObjectsOf(const Layer& layer, std::vector<ObjectRef>& objects) {
    for (const Object& object : layer.objects) objects.push_back(object.reference);
}

void KeepNew(const char* name, ObjectRef object) {
    Change(name, [&] {
        RecordObjectCreation(object);
        NoteDocumentChange();
        RecalculateObject(object, true);
        SelectObjects({object});
    });
}

void SetPoints(ObjectRef object, const std::vector<ZVFixedPoint>& points) {
    std::vector<uint8_t> data(PointListSize(int32_t(points.size())));
    auto* const list = reinterpret_cast<PointList*>(data.data());
    list->count = int32_t(points.size());
    std::ranges::copy(points, list->points);
    SetObjectPrivateData(object, list, int32_t(data.size()));
}

void Activate(Document& document) {
    SetActiveWindow(DocumentWindow(document));
    SetFocus(DrawingView(document));
    ShowSelectionMarks();
    SendNotification(kNotifySelectionChanged, nullptr);
}

void SetPaintColor(bool isForeground, const ColorSpec& color) {
    PaintColors colors = GetPaintColors();
    ColorToRGB(&color, isForeground ? &colors.foreground : &colors.background);
    SetPaintColors(colors);
}

// With the members of groups in their place.
std::vector<ObjectRef> NestedInSelection() {
    std::vector<ObjectRef> objects;
    const auto add = [](ObjectRef object, void* list) {
        static_cast<std::vector<ObjectRef>*>(list)->push_back(object);
        return 0;
    };
    ForEachNestedObject(kSelection, add, &objects);
    return objects;
}

void SetPen(LineStyleDescription& style, const PenRecord& pen) {
    DisposeBlock(style.data);
    if (NewBlock(&style.data, sizeof pen) == kNoError) MoveBytes(&pen, style.data, sizeof pen);
    style.dataSize = sizeof pen;
    style.kind = kFillColor;
}

// The caller releases it.
AttributeRef NewPaint(const std::optional<PickedColor>& color) {
    return color ? NewFill(kFillColor, &color->color, sizeof color->color, color->ink.c_str())
                 : AttributeRef{};
}
} // namespace

std::vector<ObjectRef> PageObjects() {
    std::vector<ObjectRef> objects;
    if (const Document* document = CurrentDocument())
        for (const PageLayer& shown : document->currentPage->layers) AddObjectsOf(*shown.layer, objects);
    return objects;
}

std::vector<ObjectRef> DocumentObjects() {
    std::vector<ObjectRef> objects;
    if (const Document* document = CurrentDocument())
        for (const auto& layer : document->layers) AddObjectsOf(*layer, objects);
    return objects;
}

std::vector<ObjectRef> SelectableObjects() {
    std::vector<ObjectRef> objects = PageObjects();
    std::erase_if(objects, [&](ObjectRef reference) {
        const Object& object = *FindObject(reference);
        return !IsDrawn(object) || (object.header.flags & kObjectNotSelectable) ||
               !IsLayerEditable(LayerOf(object)->number);
    });
    return objects;
}

bool IsWithinReach(ObjectRef object) {
    return object != kNoObject && !IsLayerLocked(GetObjectLayer(object));
}

void MoveSelected(Fixed horizontal, Fixed vertical) {
    if (!MayEditSelection("move the objects")) return;
    ChangeObjects("Move", kOperationMove, [&] { MoveObjectBy(kSelection, horizontal, vertical); });
}

ZVFixedPoint NudgeOf(int16_t key) {
    constexpr ZVFixedPoint kSteps[] = {{0, -kFixedOne}, {0, kFixedOne}, {-kFixedOne, 0}, {kFixedOne, 0}};
    return key >= kKeyLeft && key <= kKeyDown ? kSteps[key - kKeyLeft] : ZVFixedPoint{};
}

void LeaveEditing() {
    EndTrackers();
    StopPainting();
}

void ShowDocument() {
    FitWindowToPage(*CurrentDocument());
    Activate(*CurrentDocument());
}

std::vector<DocumentRef> DocumentsByAge() {
    std::vector<DocumentRef> documents;
    for (const auto& document : OpenDocuments()) documents.push_back(document->reference);
    std::ranges::sort(documents, {}, &DocumentRef::value);
    return documents;
}

void GoToDocument(DocumentRef document) {
    if (document == GetFrontDocument()) return;
    LeaveEditing();
    SetFrontDocument(document);
    Activate(*CurrentDocument());
}

void CloseFrontDocument() {
    LeaveEditing();
    LeaveToolMode();
    CloseDocument(GetFrontDocument());
    if (CurrentDocument()) Activate(*CurrentDocument());
}

void SizeDocument(int width, int height) {
    SizeDocumentWindow(*CurrentDocument(), width, height);
}

void FinishForSaving() {
    EndTrackers();
    if (const DocumentRef painted = GetPaintEditDocument()) PutDownFloat(painted);
}

void ChooseTool(ListenerRef tool) {
    for (const ListenerRef tracker : RunningTrackers()) {
        ToolSelection next{tool, 1};
        if (IsTrackerRunning(tracker) && SendToolMessage(tracker, kMsgTrackerToolChanged, &next)) continue;
        if (IsTrackerRunning(tracker)) SendToolMessage(tracker, kMsgTrackerEnd, nullptr);
    }
    SelectTool(tool);
}

void DrawShape(int16_t kind, const std::vector<ZVFixedPoint>& points) {
    LeaveEditing();
    if (!MayDraw()) return;
    const ObjectRef object = NewObject();
    SetObjectKind(kind, object);
    if (kind == kObjKindPolygon || kind == kObjKindBezier) {
        SetPoints(object, points);
    } else {
        FixedRect frame{points[0].v, points[0].h, points[1].v, points[1].h};
        if (kind != kObjKindLine) PointsToFixedRect(&points[0], &points[1], &frame);
        SetObjectFrame(object, &frame);
    }
    KeepNew("Draw", object);
}

void DrawText(ZVFixedPoint topLeft, std::u16string_view text) {
    LeaveEditing();
    if (!MayDraw()) return;
    BeginQuietChange();
    const ObjectRef object = NewObject();
    SetObjectKind(kObjKindText, object);
    FixedRect frame{0, 0, 12 * kFixedOne, 100 * kFixedOne}; // until the text gives it its size
    OffsetFixedRect(&frame, topLeft.h, topLeft.v);
    SetObjectFrame(object, &frame);
    if (InsertObject(object) == 0) {
        hostGlobals->currentView->text->fitsWidth = 1;
        InsertLetters(*hostGlobals->currentView->text, text);
        RelayoutText(nullptr);
        LeaveTextEditing();
    }
    EndQuietChange();
    KeepNew("Typing", object);
}

bool ChoosePaint(bool isPen, const std::optional<PickedColor>& color, ColorsFor whom) {
    if (color) SetPaintColor(isPen, color->color);
    if (GetPaintEditDocument()) return false;
    const uint32_t kind = color ? kFillColor : kFillNone;
    const PickedColor given = color.value_or(PickedColor());
    const EditorFillParams paint{isPen, &given.color, sizeof given.color, kind, given.ink.c_str(), 1};
    if (IsTakenByEditor(paint)) return false;
    if (whom == ColorsFor::kToCome) {
        const AttributeRef next = NewPaint(color);
        (isPen ? SetCurrentPen : SetCurrentFill)(next);
        ReleaseAttribute(next);
    } else if (MayEditSelection("change the colour")) {
        Change(isPen ? "Pen Ink" : "Fill Ink", [&] {
            PaintSelection(paint);
            InvalidateObject(kSelection, true);
            NoteDocumentChange();
        });
    }
    return true;
}

void ChooseLine(Fixed width, std::optional<size_t> ends, ColorsFor whom) {
    const PenRecord pen{width, width, 0, 0, 5 * kFixedOne, 0, 0, 0};
    constexpr int32_t kChangesWidth = 2;
    EditorLineStyleParams offer{1, &pen, kChangesWidth, nullptr, 1};
    if (SendToolEvent(kMsgEditorSetLineStyle, &offer) && !offer.unhandled) return;
    if (GetPaintEditDocument()) return;

    const bool isToCome = whom == ColorsFor::kToCome;
    const AttributeRef former = isToCome ? GetCurrentLineStyle() : AttributeRef{};
    LineStyleDescription style;
    GetLineStyleDescription(former, &style);
    ReleaseAttribute(former);
    SetPen(style, pen);
    if (ends) SetLineEnds(style, *ends);
    if (isToCome) {
        const AttributeRef next = NewLineStyle(&style);
        SetCurrentLineStyle(next);
        ReleaseAttribute(next);
    } else if (MayEditSelection("change the pen")) {
        ChangeObjects("Pen Width", kOperationLineStyle, [&] {
            for (const ObjectRef object : NestedInSelection()) {
                SetObjectLineStylePart(object, kLineStyleStroke, &style);
                if (ends) SetObjectLineStylePart(object, kLineStyleArrows, &style);
            }
        });
    }
    DisposeLineStyleDescription(&style);
}

bool ChooseTextBox(const std::optional<PickedColor>& color) {
    std::vector<ObjectRef> texts = NestedInSelection();
    std::erase_if(texts, [](ObjectRef object) { return !IsTextObject(object); });
    if (texts.empty()) return false;
    if (!MayEditSelection("change the colour")) return true;
    const AttributeRef paint = NewPaint(color);
    ChangeObjects("Fill Ink", kOperationFill, [&] {
        for (const ObjectRef text : texts) AssignObjectFill(text, paint);
    });
    ReleaseAttribute(paint);
    return true;
}

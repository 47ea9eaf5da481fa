// What a person does with the chosen paint tool.
#include "Platform/Host/Desk/Paint/PaintTools.h"

#include "Core/API/Input.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/PictureModes.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/SelectionEdges.h"
#include "Platform/Host/Desk/Paint/StrokeRun.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <cmath>
#include <utility>

namespace {
constexpr int16_t kMoveCursor = 13;

// Whether a press there takes hold of the selection.
bool IsOnSelection(const PaintDocument& document, const StrokePoint& place) {
    return IsSelected(document, int32_t(std::floor(place.v)), int32_t(std::floor(place.h)));
}

bool UsesBrushes() {
    PaintToolImage answer{};
    return SendToolMessage(GetCurrentTool(), kMsgPaintToolUsesBrushes, &answer) && answer.imageMode;
}

// Tools without a property list work on every kind of image.
const PropertyList* ListOfTool() {
    PaintToolPlugin plugin{};
    SendToolMessage(GetCurrentTool(), kMsgPaintGetPluginRef, &plugin);
    return FindPropertyList(plugin.propertyList);
}

PaintPointer PointerIn(DocumentRef document, int16_t modifiers) {
    StrokePoint place{};
    GetPointerPosition(document, &place);
    PaintPointer pointer{};
    pointer.point = ToFixedPoint({place.h, place.v});
    pointer.eventWord = pointer.modifiers = modifiers;
    pointer.modifiersValid = PaintSession().HasSelection(document);
    pointer.keepsSelection = IsOnSelection(*FindPaintDocument(document), place);
    pointer.document = document;
    pointer.imageMode = FindPaintDocument(document)->info.mode;
    return pointer;
}

// Where the tool has no pointer of its own, a press takes hold of the selection.
void ShowPointer(PaintPointer pointer) {
    if (SendToolMessage(GetCurrentTool(), kMsgPaintSetCursor, &pointer)) return;
    SetModuleCursor(hostGlobals->hostInstance, kMoveCursor);
    ShowHelpText("", kToolPrompt);
}

// The edges follow the pointer, the pixels come with the release.
void DragSelection(DocumentRef document) {
    StrokePoint first{}, now{};
    GetPointerPosition(document, &first);
    const bool edgesShown = std::exchange(GetImageDocInfo(document)->edgesShown, true);
    int32_t down = 0, right = 0;
    while (IsMouseStillDown() && GetPointerPosition(document, &now)) {
        const auto v = int32_t(std::lround(now.v - first.v)), h = int32_t(std::lround(now.h - first.h));
        if (v != down || h != right) ShowDraggedEdges(document, down = v, right = h);
    }
    if (ImageDocInfo* info = GetImageDocInfo(document)) info->edgesShown = edgesShown;
    if (!down && !right) return;
    ShowDraggedEdges(document, 0, 0);
    MoveSelection(document, down, right);
}
} // namespace

const PaintSessionSuite& PaintSession() {
    const void* suite = nullptr;
    GetBasicSuite()->AcquireSuite("KTR ZV PESession Suite", 1, &suite);
    return *static_cast<const PaintSessionSuite*>(suite);
}

bool GetPointerPosition(DocumentRef document, StrokePoint* point) {
    const PaintDocument* painted = FindPaintDocument(document);
    if (!painted) return false;
    ShortPoint pixel;
    GetMouseViewPoint(&pixel);
    const person::Pen pen = person::PenNow();
    const double h = pixel.h + pen.fractionX, v = pixel.v + pen.fractionY;
    const double* matrix = painted->info.viewToDocument;
    point->v = h * matrix[1] + v * matrix[4] + matrix[7];
    point->h = h * matrix[0] + v * matrix[3] + matrix[6];
    point->pressure = pen.pressure;
    return true;
}

bool BeginPaintDrag(DocumentRef document, int16_t modifiers) {
    PaintBegin begin{PointerIn(document, modifiers), &PaintUtils(), &PaintSession()};
    const bool isTaken = SendToolMessage(GetCurrentTool(), kMsgPaintBegin, &begin);
    if (!isTaken) DragSelection(document);
    return isTaken;
}

void PressPaintTool(ObjectRef pictureThere, int16_t modifiers) {
    if (!GetPaintEditDocument()) StartPainting(pictureThere);
    const DocumentRef document = GetPaintEditDocument();
    if (!document) return ReportError(kBadParameter, "paint", "there is no image that can be painted on");
    const ImageMode mode = GetImageDocInfo(document)->mode;
    if (const PropertyList* list = ListOfTool(); list && !list->Supports(mode))
        return ReportError(
            kBadParameter, "paint",
            ("this tool doesn't work on such an image; " + ModeCommand(*list, mode) + " changes that")
                .c_str());
    MeasurePaintView();
    HideBrushOutline();
    BeginPaintDrag(document, modifiers);
}

void MovePaintTool(int16_t modifiers) {
    const DocumentRef document = GetPaintEditDocument();
    if (!document) return;
    ShowPointer(PointerIn(document, modifiers));
    ShowBrushOutline();
}

void HideBrushOutline() {
    if (GetPaintEditDocument() && !IsStrokeUnderWay()) TellPaintModule(kMsgPaintOutlineErase, nullptr);
}

void ShowBrushOutline() {
    PaintOutlinePoint place{};
    if (GetPaintEditDocument() && !IsStrokeUnderWay() && UsesBrushes())
        TellPaintModule(kMsgPaintOutlineAtMouse, &place);
}

void TellPaintModifier(int virtualKey, bool isDown, int16_t modifiers) {
    constexpr int16_t kShiftCode = 2336; // Control and Alt follow, as their virtual keys do
    if (!GetPaintEditDocument()) return;
    const PaintPointer pointer = PointerIn(GetPaintEditDocument(), modifiers);
    PaintModifier modifier{int16_t(kShiftCode + virtualKey - VK_SHIFT), modifiers, pointer.modifiersValid,
                           pointer.keepsSelection};
    const uint32_t message = isDown ? kMsgPaintModifierDown : kMsgPaintModifierUp;
    if (!SendToolMessage(GetCurrentTool(), message, &modifier) && pointer.keepsSelection)
        ShowPointer(pointer);
}

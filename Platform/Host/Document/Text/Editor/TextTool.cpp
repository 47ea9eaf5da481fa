// The text tool: a click begins a text that grows with its words, a drag one of that width; in a text they
// set the caret and select.
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/CurrentPaint.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Document/Views/ViewPress.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"

namespace {
constexpr Fixed kNewHeight = 12 * kFixedOne; // until the text is laid out
constexpr int32_t kReach = 3;                // pixels around a frame that belong to it
constexpr int32_t kLeastDrag = 8;            // pixels; a narrower frame was meant as a click

constexpr Fixed kClickedWidth = 144 * kFixedOne, kClickedHeight = 72 * kFixedOne; // of an empty frame

constexpr int32_t kBeamCursor = 10, kLyingBeamCursor = 11;

struct WritingMode {
    bool isVertical = false;
};

ObjectRef NewText(const FixedRect& frame) {
    const ObjectRef object = NewObject();
    if (object == kNoObject) return object;
    SetObjectKind(kObjKindText, object);
    GiveTextDefaults(object);
    SetObjectFrame(object, &frame);
    if (InsertObject(object) != 0) {
        DisposeObject(object);
        return kNoObject;
    }
    if (IsVerticalWriting()) hostGlobals->currentView->text->flags |= kTextVertical;
    return object;
}

PathPoint PlaceIn(const TextRecord& text, ObjectRef object, ZVFixedPoint point) {
    return Inverse(LayoutToPage(text, object)).value_or(Affine())(ToPathPoint(point));
}

// Or in the insets round it.
bool IsOnText(ObjectRef object, ZVFixedPoint point) {
    const CurrentText text(object);
    if (!text) return false;
    const PathPoint place = LayoutToObject(*text)(PlaceIn(*text, object, point));
    const FixedRect frame = FrameWithInsets(*text, FrameRecordOf(object));
    const double reach = ToPoints(PixelsToDocumentWidth(kReach));
    return place.x >= ToPoints(frame.left) - reach && place.x <= ToPoints(frame.right) + reach &&
           place.y >= ToPoints(frame.top) - reach && place.y <= ToPoints(frame.bottom) + reach;
}

// The topmost text that can be edited, also within groups.
void FindText(const ObjectOrder& objects, ZVFixedPoint point, ObjectRef& found) {
    for (const Object& object : objects) {
        if (object.header.kind == kObjKindGroup) FindText(*object.members, point, found);
        if (object.header.kind == kObjKindText && !IsObjectEditLocked(object.reference) &&
            IsOnText(object.reference, point))
            found = object.reference;
    }
}

ObjectRef TextAt(ZVFixedPoint point) {
    ObjectRef found = kNoObject;
    for (const PageLayer& shown : CurrentDocument()->currentPage->layers)
        if (shown.isVisible) FindText(shown.layer->objects, point, found);
    return found;
}

// What of the edited text is nearest to a point.
struct TextPlace {
    explicit TextPlace(ZVFixedPoint point)
        : layout(LayOut(*hostGlobals->currentView->text)),
          place(PlaceIn(*hostGlobals->currentView->text, hostGlobals->currentView->editedObject, point)),
          line(std::min(LineNear(*layout, place), layout->lines.size() - 1 - EndsBelowFrame())),
          position(PositionInLine(*layout, line, place.x)) {}

    void MoveCaretThere(bool extends) const { MoveCaretInLine(*layout, line, position, extends); }
    void SelectWord() const { SelectWordAt(position, place.x < LeftOf(layout->lines[line], position)); }

    const std::shared_ptr<const TextLayout> layout;
    const PathPoint place;
    const size_t line;
    const int32_t position;
};

void FollowSelection() {
    const auto extend = [] {
        ShortPoint pointer;
        GetMouseViewPoint(&pointer);
        const TextPlace nearest(ViewToDocumentPoint(pointer));
        if (nearest.position != CaretPosition()) nearest.MoveCaretThere(true);
        RefreshDocumentWindow();
    };
    if (!IsMouseStillDown()) return;
    do extend();
    while (IsMouseStillDown() && hostGlobals->currentView->text);
    if (hostGlobals->currentView->text) extend();
}

FixedRect TrackFrame() {
    FixedRect frame{};
    if (IsMouseButtonDown()) TrackRubberBand(&frame);
    return frame;
}

bool IsClick(const FixedRect& frame) {
    const Fixed length = IsVerticalWriting() ? frame.bottom - frame.top : frame.right - frame.left;
    return length < PixelsToDocumentWidth(kLeastDrag);
}

void BeginText(ZVFixedPoint point, FixedRect frame) {
    if (IsDragGivenUp()) return;
    const bool isVertical = IsVerticalWriting(), isClick = IsClick(frame);
    const bool keepsFrame = hostGlobals->textToolMode == kTextToolMakesFrames;
    if (isClick)
        frame = {point.v, point.h, Add(point.v, keepsFrame ? kClickedHeight : kNewHeight),
                 Add(point.h, keepsFrame ? kClickedWidth : 0)};
    if (isClick && isVertical && !keepsFrame)
        frame = {point.v, Subtract(point.h, kNewHeight), point.v, point.h};
    if (!MayDraw()) return;
    const ObjectRef object = NewText(frame);
    if (object == kNoObject) return;
    if (keepsFrame) {
        SetFrame(*hostGlobals->currentView->text, frame);
        return Change("Text Object", [&] {
            RecordObjectCreation(object);
            NoteDocumentChange();
        });
    }
    NoteBegunText(object);
    hostGlobals->currentView->text->fitsWidth = isClick;
    RelayoutText(nullptr);
    StoreEditedText();
    MoveCaret(0, false);
}

void TextToolClick(ShortPoint viewPoint, int32_t modifiers) {
    if (!CurrentDocument()) return;
    EndTypingRun();
    const ZVFixedPoint point = ViewToDocumentPoint(viewPoint);
    const bool makesFrames = hostGlobals->textToolMode == kTextToolMakesFrames;
    const bool goesOn = !makesFrames && hostGlobals->currentView->text && IsOnEditedText(point);
    if (!goesOn) {
        FinishTyping();
        DeselectAll();
        // Frames are drawn over texts too.
        const FixedRect drawn = makesFrames ? TrackFrame() : FixedRect{};
        const ObjectRef text = IsClick(drawn) ? TextAt(point) : kNoObject;
        if (text == kNoObject) return BeginText(point, makesFrames ? drawn : TrackFrame());
        if (!EditText(text)) return;
    }
    TextPlace(point).MoveCaretThere(goesOn && modifiers & kConstrainKey);
    FollowSelection();
}

void AdjustVerticalTextCursor(const ToolPointer* pointer, int32_t isVertical) {
    const TextRecord* const text = hostGlobals->currentView->text;
    const bool isOnText = text && IsOnEditedText(pointer->point);
    SetCursorShape((isOnText ? text->flags & kTextVertical : isVertical) ? kLyingBeamCursor : kBeamCursor);
}

// The text lies inside the selected shape. A blank only begins it, and gives way to what is typed.
int32_t TypeIntoSelection(int32_t kind, int32_t, int32_t count, const char* text, int32_t) {
    if (CountMembers(kSelection) != 1) return 0;
    const ObjectRef shape = GetMember(kSelection, 0);
    FixedRect frame;
    GetObjectPlacedBounds(shape, &frame);
    const ObjectRef object = NewText(frame);
    if (object == kNoObject) return 0;
    DeselectAll();
    NoteBegunText(object);
    InsertText(text, count, nullptr);
    RelayoutText(nullptr);
    StoreEditedText();
    WrapInsideShape(object, shape);
    SetTextSelection(kind == ' ' ? 0 : count, count, nullptr);
    return 1;
}

uint8_t TakeTextToolEvent(ListenerRef, void*, uint32_t message, void* params) {
    const auto* pointer = static_cast<const ToolPointer*>(params);
    if (message == kMsgToolAdjustCursor) {
        AdjustVerticalTextCursor(pointer, false);
        return 1;
    }
    if (message == kMsgToolContextClick)
        return TextAt(pointer->point) != kNoObject && OfferCorrections(pointer->point);
    if (message == kMsgToolMouseDown) {
        TextToolClick(pointer->viewPoint, pointer->modifiers);
        return 1;
    }
    if (message != kMsgToolDoubleClick || !hostGlobals->currentView->text || !IsOnEditedText(pointer->point))
        return 0;
    TextPlace(pointer->point).SelectWord();
    return 1;
}

} // namespace

bool IsOnEditedText(ZVFixedPoint point) {
    return IsOnText(hostGlobals->currentView->editedObject, point);
}

uint8_t IsVerticalWriting() {
    return uint8_t(State<WritingMode>().isVertical);
}

void BuildTextTool(TextProcs& procs) {
    procs.TextToolClick = TextToolClick;
    procs.TypeIntoSelection = TypeIntoSelection;
    ServeTool(kTextTool, TakeTextToolEvent);
    procs.SetVerticalTextMode = [](int32_t on) { State<WritingMode>().isVertical = on != 0; };
    procs.IsVerticalWriting = IsVerticalWriting;
    procs.AdjustVerticalTextCursor = AdjustVerticalTextCursor;
}

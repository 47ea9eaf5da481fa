// Slanted margins: the user drags a corner, and the top or bottom edge slides along itself; the left or right
// one of a text whose lines run down.
#include "Core/API/Drawing.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/textkit/Wrap/Wrap.h"
#include "TOOLPROJ/textkit/Wrap/WrapLink.h"

#include <algorithm>

namespace textkit {

namespace {

// What the fields of a slanted text's extension hold. Its `slantEdge` is the corner that was dragged first,
// clockwise from the top left.
constexpr auto slantExtent = &TextExtension::firstRow;      // the width of the lines, and one point
constexpr auto slantSlope = &TextExtension::endRow;         // their shift for each point of depth
constexpr auto previousExtent = &TextExtension::bandHeight; // in whole points, before the last resize

constexpr int16_t kNoEdge = -1, kCornerCount = 4;
constexpr uint32_t kMsgTrackerSuspend = 0x3000035;
constexpr int32_t kCornerCursor = 6;

struct SlantTrackerData {
    ObjectRef text;
    ZVFixedPoint corners[kCornerCount]; // in the text's own space
    int16_t edge;
    bool armed; // by a click beside the corners: the next one ends the tracking
    bool isVertical;
};

// Whether a corner lies at the edge where the lines begin: the top one, or the right one of vertical text.
bool IsAtFirstLine(int16_t corner, bool isVertical) {
    return isVertical ? corner == 1 || corner == 2 : corner < 2;
}

// The other corner of the edge that slides.
int16_t Neighbour(int16_t corner, bool isVertical) {
    return int16_t(corner ^ (isVertical ? 3 : 1));
}

// The frame grows to the side to which the dragged edge went: the ends of its lines stay, or their starts.
bool KeepsLineEnds(int16_t edge, Fixed slope, bool isVertical) {
    return IsAtFirstLine(edge, isVertical) == (slope > 0);
}

// The sides of a frame between which its lines run.
std::pair<Fixed&, Fixed&> LineSides(FixedRect& frame, bool isVertical) {
    return isVertical ? std::pair<Fixed&, Fixed&>(frame.top, frame.bottom)
                      : std::pair<Fixed&, Fixed&>(frame.left, frame.right);
}

void ApplySlant(ObjectRef object, Fixed slope, int16_t edge) {
    const FrameText text(object);
    OwnedBlock<TextExtension> slant(host->AllocateBlock(kLeastExtensionSize, kMovableZeroed));
    if (!text || !slant) return;
    host->RemoveObjectLink(FindWrapLink(object));
    RemoveWrapShape(object, *text);
    const bool isVertical = text->flags & kTextVertical;
    FixedRect upright = FrameOf(*text);
    const auto [start, end] = LineSides(upright, isVertical);
    slant->kind = kTextSlanted;
    slant->owner = kToolCodeTextkit;
    slant->slantEdge = edge;
    *slant.*slantExtent = end - start + kFixedOne;
    *slant.*slantSlope = slope;
    slant->slopeSign = slope < 0 ? -1 : 0;
    ReplaceWrapPart(*text, std::move(slant));
    host->SetObjectInfo(object, 0, kInfoFirst);
    host->RelayoutScratchText(&*text);
    FixedRect frame = FrameOf(*text);
    if (KeepsLineEnds(edge, slope, isVertical)) {
        const Fixed shift = end - LineSides(frame, isVertical).second;
        host->OffsetFixedRect(&frame, isVertical ? 0 : shift, isVertical ? shift : 0);
    }
    SetFrame(*text, frame);
    text.LayOutAndStore();
    FinishWrapCommand();
}

void RemoveDropCaps(ObjectRef object) {
    const FrameText text(object);
    if (!text) return;
    const ParagraphFormat* const formats = text->paragraphs->formats;
    if (std::none_of(formats, formats + text->paragraphs->formatCount,
                     [](const ParagraphFormat& format) { return format.dropCaps; }))
        return;
    const ParagraphFormat plain{};
    host->SetTextSelection(0, text->length, &*text);
    host->ApplyParagraphFormat(&*text, kParaDropCaps, &plain);
    text.LayOutAndStore();
}

// After the first drag only the corners of that edge move, and only the dragged one is shown.
bool IsMovable(const SlantTrackerData& data, int16_t corner) {
    return data.edge == kNoEdge ||
           IsAtFirstLine(corner, data.isVertical) == IsAtFirstLine(data.edge, data.isVertical);
}

ZVFixedPoint OnPage(ObjectRef text, ZVFixedPoint point) {
    if (Matrix matrix; host->GetObjectMatrix(text, &matrix)) host->TransformPoint(&point, &matrix);
    return point;
}

void DrawHandles(const SlantTrackerData& data) {
    for (int16_t corner = 0; corner < kCornerCount; corner++)
        if (data.edge == kNoEdge || corner == data.edge)
            hostGlobals->currentView->drawProcs->DrawHandle(OnPage(data.text, data.corners[corner]));
}

void InvalidateHandles(const SlantTrackerData& data) {
    for (const ZVFixedPoint corner : data.corners) {
        ShortRect pixels;
        host->HandleRectAtViewPoint(host->DocumentToViewPoint(OnPage(data.text, corner)), &pixels);
        host->InvalidateViewRect(&pixels);
    }
}

int16_t CornerAt(const SlantTrackerData& data, ZVFixedPoint point) {
    for (int16_t corner = 0; corner < kCornerCount; corner++)
        if (IsMovable(data, corner) &&
            host->ViewPointsNear(host->DocumentToViewPoint(point),
                                 host->DocumentToViewPoint(OnPage(data.text, data.corners[corner]))))
            return corner;
    return kNoEdge;
}

void InvertOutline(const SlantTrackerData& data) {
    const ViewRecord& view = *hostGlobals->currentView;
    ZVFixedPoint outline[kCornerCount + 1];
    for (int i = 0; i <= kCornerCount; i++) outline[i] = OnPage(data.text, data.corners[i % kCornerCount]);
    view.objectProcs->BeginViewDrawing();
    view.drawProcs->ResetViewDrawing();
    view.drawProcs->SetViewMode(kDrawInverted);
    view.drawProcs->DrawViewPolygon(kDrawFrame, outline, std::size(outline));
    view.drawProcs->ResetViewDrawing();
    view.objectProcs->EndViewDrawing();
}

void DragCorner(SlantTrackerData& data, int16_t corner) {
    Matrix matrix;
    host->GetObjectMatrix(data.text, &matrix);
    InvalidateHandles(data);
    const SlantTrackerData before = data;
    if (data.edge == kNoEdge) data.edge = corner;
    InvertOutline(data);
    for (bool goesOn = true; goesOn;) {
        goesOn = host->IsMouseStillDown();
        ZVFixedPoint pointer;
        host->GetMouseDocumentPosition(&pointer, false);
        host->InverseTransformPoint(&pointer, &matrix);
        const auto along = data.isVertical ? &ZVFixedPoint::v : &ZVFixedPoint::h;
        const Fixed shift = pointer.*along - data.corners[corner].*along;
        if (shift == 0) continue;
        InvertOutline(data);
        data.corners[corner].*along += shift;
        data.corners[Neighbour(corner, data.isVertical)].*along += shift;
        InvertOutline(data);
        host->ShowDragFeedback(&data.corners[data.isVertical ? 3 : 2],
                               &data.corners[data.isVertical ? 2 : 1]);
    }
    InvertOutline(data);
    if (GetAsyncKeyState(VK_ESCAPE) < 0) { // the drag is given up
        data = before;
        return InvalidateHandles(data);
    }
    const ZVFixedPoint first = data.corners[1], last = data.corners[data.isVertical ? 0 : 2];
    const Fixed depth = data.isVertical ? first.h - last.h : last.v - first.v;
    const Fixed shift = data.isVertical ? last.v - first.v : last.h - first.h;
    if (depth != 0) ApplySlant(data.text, host->DivideFixed(shift, depth), data.edge);
    InvalidateHandles(data);
}

// A text without a slant keeps away from objects once more. At once: the document may be about to be saved,
// or another one to come to the front.
void RepelTextAgain(ObjectRef text) {
    host->SetTextWrapState(text, kWrapStateAround);
    host->UpdateTextDisplay();
}

uint8_t SlantTrackerHandler(ListenerRef tracker, void*, uint32_t message, void* params) {
    if (message == kMsgHandlerInit || message == kMsgHandlerDispose) return 0;
    auto& data = *static_cast<SlantTrackerData*>(host->GetListenerData(tracker));
    const auto end = [&] {
        const ObjectRef text = data.text;
        InvalidateHandles(data);
        EndTracking(tracker);
        RepelTextAgain(text);
    };
    switch (message) {
    case kMsgTrackerMouseDown:
        if (const int16_t corner = CornerAt(data, static_cast<TrackerPoint*>(params)->point);
            corner != kNoEdge)
            DragCorner(data, corner);
        else if (std::exchange(data.armed, true))
            end();
        return 1;
    case kMsgTrackerSuspend:
        end();
        return 0;
    case kMsgTrackerAdjustCursor:
        if (CornerAt(data, static_cast<TrackerPoint*>(params)->point) != kNoEdge)
            host->SetModuleCursor(hostGlobals->hostInstance, kCornerCursor);
        else
            host->SetStandardCursor();
        return 1;
    case kMsgTrackerKey:
        if (const int16_t key = static_cast<TrackerKey*>(params)->character;
            key != kKeyEscape && key != kKeyEnter)
            return 0;
        [[fallthrough]];
    case kMsgTrackerEnd:
    case kMsgTrackerCancel:
        end();
        return 1;
    case kMsgTrackerRedraw:
        DrawHandles(data);
        return 1;
    case kMsgUpdateEditItem:
    case kMsgUpdatePaste:
        host->DisableMenuItem(static_cast<EditMenuItem*>(params)->item);
        return 1;
    case kMsgUpdateCutCopy:
        host->DisableMenuItem(static_cast<EditMenuItem*>(params)->cutCopyItem);
        return 1;
    default:
        return 0;
    }
}

} // namespace

FixedRect UnslantFrame(const TextExtension& extension, FixedRect frame, bool isVertical) {
    const Fixed length = extension.*slantExtent - kFixedOne;
    const auto [start, end] = LineSides(frame, isVertical);
    if (KeepsLineEnds(extension.slantEdge, extension.*slantSlope, isVertical))
        start = end - length;
    else
        end = start + length;
    return frame;
}

// Undo exchanges the text with the one kept here, so this one record serves the drags that follow.
void RunSlantMargin() {
    const ObjectRef text = host->GetMember(kSelection, 0);
    if (host->CountMembers(kSelection) != 1 || !IsText(text) || host->IsObjectLocked(text)) return;
    host->DrawActiveText();
    UndoableChange change = NamedChange(kUndoSlantMargin);
    if (change.Refusal()) return;
    RecordWrapUndo(text);
    RemoveDropCaps(text);
    RemoveTextWrap(text, false);
    host->DeselectAll();
    FixedRect bounds;
    host->GetObjectLocalBounds(text, &bounds);
    const auto [top, left, bottom, right] = bounds;
    const FrameText frame(text);
    const SlantTrackerData data{text,
                                {{top, left}, {top, right}, {bottom, right}, {bottom, left}},
                                kNoEdge,
                                false,
                                frame && frame->flags & kTextVertical};
    if (StartTracking(SlantTrackerHandler, &data, sizeof data))
        InvalidateHandles(data);
    else
        RepelTextAgain(text);
    change.End();
}

Fixed SlantLineOffset(TextExtension& extension, SlantLineParams& line) {
    constexpr uint16_t kIsShifted = 0x1;
    const TextFlowLinks* const links = host->GetTextFlowRecord(&extension);
    if (links && links->extent < line.position >> 16) return 0;
    if (line.isSlanted) *line.isSlanted = 1;
    line.extent = extension.*slantExtent;
    line.flags |= kIsShifted;
    // A negative slope is counted from the far edge.
    const int height =
        line.isVertical ? line.frame.right - line.frame.left : line.frame.bottom - line.frame.top;
    const int64_t depth =
        int64_t(line.offset) + line.position - (extension.*slantSlope < 0 ? int64_t(height) * kFixedOne : 0);
    return host->MultiplyFixed(Fixed(std::clamp<int64_t>(depth, INT32_MIN, INT32_MAX)),
                               extension.*slantSlope);
}

void RescaleSlant(const ShortRect& oldFrame) {
    const ObjectRef object = hostGlobals->currentView->editedObject;
    TextRecord* const text = host->GetFrameTextRecord(object);
    const ScratchText resized(object);
    if (!text || !resized.Get() || WrapKindOf(*text) != kTextSlanted) return;
    FixedRect frame = FrameOf(*resized.Get());
    const bool isVertical = text->flags & kTextVertical;
    const auto [start, end] = LineSides(frame, isVertical);
    const int width = host->RoundFixed(end - start);
    const int oldWidth = isVertical ? oldFrame.bottom - oldFrame.top : oldFrame.right - oldFrame.left;
    if (width == oldWidth || oldWidth == 0) return;
    TextExtension& slant = *text->extension;
    const int16_t former = std::exchange(slant.*previousExtent, int16_t(slant.*slantExtent >> 16));
    slant.*slantExtent = hostGlobals->internalTextChange
                             ? former * kFixedOne
                             : host->MultiplyFixed(slant.*slantExtent,
                                                   host->MakeFixedRatio(int16_t(width), int16_t(oldWidth)));
    host->RelayoutText(text);
}

} // namespace textkit

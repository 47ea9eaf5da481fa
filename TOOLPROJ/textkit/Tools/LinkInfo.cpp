// Showing how a text flows, while the button is held.
#include "Core/API/Drawing.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/textkit/Tools/Tools.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

namespace textkit {

namespace {

constexpr int32_t kLinkInfoCursor = 2012;
// Of an arrow to or from another page, whose label is to be seen.
constexpr Fixed kStubLength = 128 * kFixedOne, kLeastStub = 15 * kFixedOne;
constexpr int16_t kLabelDrawing = 3;

const ViewDrawProcs& Procs() {
    return *hostGlobals->currentView->drawProcs;
}

// Inverted drawing in one colour, until it goes.
class Overlay {
public:
    explicit Overlay(RGBColor rgb) {
        hostGlobals->currentView->objectProcs->BeginViewDrawing();
        Procs().SaveViewDrawing(&before);
        Procs().ResetViewDrawing();
        Procs().SetViewMode(kDrawInverted);
        ColorSpec color;
        host->MakeColorFromRGB(rgb, &color);
        Procs().SetViewPen(kFillColor, &color, sizeof color, nullptr);
        Procs().SetViewFill(kFillColor, &color, sizeof color, nullptr);
    }
    Overlay(const Overlay&) = delete;
    ~Overlay() {
        Procs().RestoreViewDrawing(&before);
        hostGlobals->currentView->objectProcs->EndViewDrawing();
    }

private:
    ViewSettings before;
};

PageRef PageOfObject(ObjectRef object) {
    ObjectPlace place;
    if (Pages().FindObjectPlace({}, object, &place)) return Pages().GetCurrentPage();
    for (int32_t i = 1; i <= Pages().CountPageEntries(kAllPages); i++)
        if (const PageRef page = Pages().GetPageEntry(kAllPages, i);
            Pages().FindObjectPlace(page, object, &place))
            return page;
    return {};
}

// Text leaves a frame where its last line ends, and enters where the first one begins.
ZVFixedPoint AnchorOf(ObjectRef object, bool isOutgoing) {
    TextObjectInfo info{};
    const bool isVertical =
        IsText(object) && host->GetTextObjectInfo(object, &info) && IsVertical(info.flags);
    FixedRect bounds;
    host->GetObjectLocalBounds(object, &bounds);
    ZVFixedPoint corner{isOutgoing ? bounds.bottom : bounds.top,
                        isOutgoing == isVertical ? bounds.left : bounds.right};
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) host->TransformPoint(&corner, &matrix);
    return corner;
}

void DrawArrow(ZVFixedPoint from, ZVFixedPoint to) {
    constexpr Fixed kHalfWidth = 0x70005, kLength = 15 * kFixedOne;
    ZVFixedPoint head[] = {{0, 0}, {kHalfWidth, kLength}, {kLength, 0}, {kHalfWidth, 5 * kFixedOne}, {0, 0}};
    Matrix alongLine;
    host->SetIdentityMatrix(&alongLine);
    host->TranslateMatrix(to.h - kLength, to.v - kHalfWidth, &alongLine);
    host->MakeRotationMatrix(&alongLine, host->ComputePointsAngle(&from, &to), &to);
    host->TransformPoints(head, std::size(head), &alongLine);
    Procs().DrawViewLine(from, to);
    Procs().DrawViewPolygon(kDrawFill, head, std::size(head));
}

// A part of a label, in a font that has its letters.
struct LabelRun {
    std::string characters;
    int16_t font;
    Fixed width;
};

Fixed WidthOf(const std::string& text, int16_t font, Fixed size) {
    TextStyle style{};
    style.font = font;
    style.SetSize(size);
    TextRunLayout run{};
    run.style = &style;
    return host->MeasureTextRun(text.data(), int32_t(text.size()), &run);
}

std::vector<LabelRun> RunsOf(const std::string& text, int16_t font, Fixed size) {
    const std::u16string letters = FromUTF8(NameToUTF8(text));
    std::vector<LabelRun> runs;
    const auto take = [](const char* characters, int32_t length, int16_t own, void* taken) {
        static_cast<std::vector<LabelRun>*>(taken)->push_back({{characters, size_t(length)}, own, 0});
    };
    host->ForEachFontRun(letters.data(), int32_t(letters.size()), font, take, &runs);
    for (LabelRun& run : runs) run.width = WidthOf(run.characters, run.font, size);
    return runs;
}

FixedRect ShownArea() {
    ShortRect view;
    host->GetViewRect(&view);
    const ZVFixedPoint first = host->ViewToDocumentPoint({view.top, view.left}),
                       last = host->ViewToDocumentPoint({view.bottom, view.right});
    return {first.v, first.h, last.v, last.h};
}

// Behind the arrow for "to" and before it for "from", or where else there is room for it.
void DrawLinkLabel(ZVFixedPoint point, const std::string& text, bool isTo) {
    constexpr Fixed kSize = 12 * kFixedOne, kGap = 13 * kFixedOne;
    const char* const name = hostGlobals->doubleByteSystem ? "\5Osaka" : "\5Arial";
    const auto font = std::max<int16_t>(host->GetFontNumber(reinterpret_cast<const uint8_t*>(name)), 1);
    const Fixed size =
        std::max<int>(host->RoundFixed(host->DivideFixed(kSize, host->ViewZoom())), 1) * kFixedOne;
    const std::vector<LabelRun> runs = RunsOf(text, font, size);
    Fixed width = 0;
    for (const LabelRun& run : runs) width += run.width;
    point.h += host->PixelsToDocumentWidth(4);
    const FixedRect shown = ShownArea();
    const bool fitsBefore = point.h - kGap - width >= shown.left, fitsBehind = point.h + width <= shown.right;
    if (isTo ? fitsBefore && !fitsBehind : fitsBefore || !fitsBehind) point.h -= kGap + width;
    point.v = std::max(std::min(point.v, shown.bottom - size / 4), shown.top + size);
    SavedTextFont saved;
    host->SaveTextFont(&saved);
    host->SetOverlayDrawing(kLabelDrawing);
    // As shapes, since only those are drawn inverted.
    const ReplacedProcedure asShapes(hostGlobals->currentView->drawProcs->NeedsTextShapes,
                                     [](const char*, int32_t) { return 1; });
    const ReplacedValue withoutOutline(hostGlobals->currentView->settings->lineStyle, 0);
    for (const LabelRun& run : runs) {
        host->SetTextFont(size, run.font, 0);
        host->MovePenToFixed(point.h, point.v);
        Procs().DrawTextAtPen(hostGlobals->currentView->settings->context, 0, 0, run.characters.data(),
                              int32_t(run.characters.size()), run.width, 0, 0);
        point.h += run.width;
    }
    host->RestoreTextFont(&saved);
}

// A page without a name goes by its number.
std::string LabelFor(PageRef page, bool isTo) {
    const bool isSlide = Documents().GetDocumentKind() == kDocumentPresentation;
    const TextId word = isTo ? (isSlide ? kTextToSlide : kTextTo) : (isSlide ? kTextFromSlide : kTextFrom);
    char name[128];
    Pages().GetPageName(page, name);
    return LoadResString(word).GetResString() +
           (*name ? std::string(name) : std::to_string(Pages().GetPageEntryIndex(kAllPages, page)));
}

void DrawLinkArrow(ObjectRef from, ObjectRef to) {
    const LayerRef layer = Pages().GetCurrentLayer();
    if (Pages().GetObjectLayer(from) != layer && Pages().GetObjectLayer(to) != layer) return;
    const PageRef fromPage = PageOfObject(from), toPage = PageOfObject(to);
    const Overlay overlay({0x8080, 0, 0x8080});
    const ZVFixedPoint out = AnchorOf(from, true), in = AnchorOf(to, false);
    if (fromPage == toPage) return DrawArrow(out, in);
    const bool isTo = fromPage == Pages().GetCurrentPage();
    const FixedRect shown = ShownArea();
    const auto stub = [](Fixed room) { return std::clamp(room - kLeastStub, kLeastStub, kStubLength); };
    const ZVFixedPoint far = isTo ? ZVFixedPoint{out.v + stub(shown.bottom - out.v), out.h}
                                  : ZVFixedPoint{in.v - stub(in.v - shown.top), in.h};
    isTo ? DrawArrow(out, far) : DrawArrow(far, in);
    DrawLinkLabel(far, LabelFor(isTo ? toPage : fromPage, isTo), isTo);
}

// The overflow at the end gets no arrow.
void ShowChainLinks(ObjectRef object) {
    const std::vector<ObjectRef> frames = FlowOf(object);
    for (size_t i = 0; i + 2 < frames.size(); i++) DrawLinkArrow(frames[i], frames[i + 1]);
}

void OutlineObject(ObjectRef object) {
    constexpr Fixed kPenSize = 4 * kFixedOne;
    constexpr RGBColor kHighlight{0x3030, 0x7878, 0xc8c8};
    const Overlay overlay(kHighlight);
    ViewSettings& settings = *hostGlobals->currentView->settings;
    settings.hasMatrix = host->GetObjectMatrix(object, &settings.matrix);
    FixedRect bounds;
    host->GetObjectLocalBounds(object, &bounds);
    Procs().SetViewPenSize(kPenSize, kPenSize);
    Procs().DrawViewRect(kDrawFrame, &bounds);
}

} // namespace

void ShowLinksWhilePressed(ObjectRef chained, ObjectRef outlined) {
    const auto invert = [&] {
        if (chained != kNoObject) ShowChainLinks(chained);
        if (outlined != kNoObject) OutlineObject(outlined);
    };
    host->RefreshDocumentWindow();
    invert();
    while (host->IsMouseStillDown()) {
    }
    invert();
}

uint8_t LinkInfoTool(ListenerRef, void*, uint32_t event, void* params) {
    if (event == kMsgToolAdjustCursor || event == kMsgToolCursorMoved) {
        host->SetModuleCursor(moduleInstance, kLinkInfoCursor);
    } else if (event == kMsgToolMouseDown) {
        if (const ObjectRef object = FrameUnder(*static_cast<ToolPointer*>(params)); FlowRecordOf(object))
            ShowLinksWhilePressed(object, object);
    } else {
        return TellToolName(event, params, kTextLinkInfoTool, kTextLinkInfoStatus);
    }
    return 1;
}

} // namespace textkit

// Taking the current view's drawing over, and sending it to another device context.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Unbuilt.h"

void PushDrawingPort(HDC context, int32_t keepsScale, int32_t resets) {
    View& view = CurrentView();
    view.ports.push_back(std::make_unique<ViewSettings>(view.settings));
    view.settings.context = context;
    if (!keepsScale) {
        view.settings.scaleH = view.settings.scaleV = kFixedOne;
        view.settings.origin = {0, 0};
    }
    if (resets) view.drawProcs.ResetViewDrawing();
}

void PopDrawingPort(int32_t) {
    View& view = CurrentView();
    if (view.ports.empty()) return;
    view.settings = *view.ports.back();
    view.ports.pop_back();
}

static ViewDrawProcs* GetDrawingProcs() {
    return &CurrentView().drawProcs;
}
static void RestoreDrawingProcs() {
    CurrentView().drawProcs = standardDrawProcs;
}
static ObjectDrawProcs* GetViewProcs() {
    return &CurrentView().objectProcs;
}
static void RestoreViewProcs() {
    CurrentView().objectProcs = standardObjectProcs;
}

ViewDrawProcs* BeginCustomDrawing() {
    View& view = CurrentView();
    if (view.purpose.IsTakenOver()) return nullptr;
    view.DrawFor(Purpose::Shapes());
    return &view.drawProcs;
}
void EndCustomDrawing() {
    CurrentView().DrawFor({});
    RestoreDrawingProcs();
}

static void BeginDrawing(View& view, Purpose purpose) {
    view.outer.push_back(view);
    static_cast<DrawingUnderWay&>(view) = {};
    view.DrawFor(purpose);
}

Status BeginOffscreenDrawing() {
    View& view = CurrentView();
    BeginDrawing(view, view.purpose.Picture());
    return kNoError;
}
void EndOffscreenDrawing(int32_t) {
    View& view = CurrentView();
    if (view.outer.empty()) return;
    static_cast<DrawingUnderWay&>(view) = std::move(view.outer.back());
    view.outer.pop_back();
    view.DrawFor(view.purpose);
}

OwnDrawing::OwnDrawing(Purpose purpose) {
    BeginDrawing(CurrentView(), purpose);
}
OwnDrawing::~OwnDrawing() {
    EndOffscreenDrawing(0);
}

namespace {
uint8_t IsFrameSuppressed() {
    return 0;
}
uint8_t IsDrawingSuppressed() {
    return 0;
}
void SetOverlayDrawing(int16_t kind) {
    CurrentView().settings.drawSubMode = kind;
}

uint8_t WantsFullRamp() {
    return 1; // pictures are drawn once, and looked at closely
}
uint8_t IsDrawInterrupted() {
    return 0;
}

COLORREF StandardColor(int32_t number) {
    switch (number) {
    case kColorGround:
        return 0xffffff;
    case kColorDark:
    case kColorShadow: // lines below and beside what is raised
        return 0x808080;
    case kColorGrid:
        return 0xe0e0e0;
    case kColorSelected:
        return 0xc87830;
    default:
        return 0;
    }
}

template <class Draw>
void WithBrush(const ShortRect& rect, const RGBColor* color, int32_t standard, Draw draw) {
    const COLORREF given =
        color ? COLORREF(color->red >> 8 | color->green >> 8 << 8 | color->blue >> 8 << 16) : 0;
    const HBRUSH brush = CreateSolidBrush(color ? given : StandardColor(standard));
    const RECT area{rect.left, rect.top, rect.right, rect.bottom};
    draw(&area, brush);
    DeleteObject(brush);
}

void FillRectangle(HDC context, const ShortRect* rect, const RGBColor* color, int32_t standardColor) {
    WithBrush(*rect, color, standardColor,
              [&](const RECT* area, HBRUSH brush) { FillRect(context, area, brush); });
}
void FrameRectangle(HDC context, const ShortRect* rect, const RGBColor* color, int32_t standardColor) {
    WithBrush(*rect, color, standardColor,
              [&](const RECT* area, HBRUSH brush) { FrameRect(context, area, brush); });
}

// Dark above and left, light below and right.
void DrawFrameRect(HDC context, const ShortRect* rect) {
    const auto [top, left, bottom, right] = *rect;
    const ShortRect dark[] = {{top, left, int16_t(top + 1), right}, {top, left, bottom, int16_t(left + 1)}};
    const ShortRect light[] = {{int16_t(bottom - 1), left, bottom, right},
                               {top, int16_t(right - 1), bottom, right}};
    for (const ShortRect& line : dark) FillRectangle(context, &line, nullptr, kColorDark);
    for (const ShortRect& line : light) FillRectangle(context, &line, nullptr, kColorGround);
}
} // namespace

void DrawLineStyleSample(HDC context, const FixedRect* rect, AttributeRef lineStyle) {
    PushDrawingPort(context, 0, 1);
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.SetDrawLineStyle(lineStyle);
    LineStyleDescription parts{};
    if (lineStyle) GetLineStyleDescription(lineStyle, &parts);
    CurrentView().settings.startArrow = parts.startArrow;
    CurrentView().settings.endArrow = parts.endArrow;
    procs.SetViewArrows(1);
    const Fixed middle = rect->top / 2 + rect->bottom / 2;
    procs.DrawViewLine({middle, rect->left}, {middle, rect->right});
    PopDrawingPort(0);
    DisposeLineStyleDescription(&parts);
}

void BuildPorts(ViewProcs& procs) {
    procs.PushDrawingPort = PushDrawingPort;
    procs.PopDrawingPort = PopDrawingPort;
    procs.GetDrawingProcs = GetDrawingProcs;
    procs.RestoreDrawingProcs = RestoreDrawingProcs;
    procs.GetViewProcs = GetViewProcs;
    procs.RestoreViewProcs = RestoreViewProcs;
    procs.BeginCustomDrawing = BeginCustomDrawing;
    procs.EndCustomDrawing = EndCustomDrawing;
    procs.BeginOffscreenDrawing = BeginOffscreenDrawing;
    procs.EndOffscreenDrawing = EndOffscreenDrawing;
    procs.IsFrameSuppressed = IsFrameSuppressed;
    procs.IsDrawingSuppressed = IsDrawingSuppressed;
    // Letters are drawn with the curves of their font at every level.
    DoesNothing(procs.PortSetCaptureLevel);
    procs.SetOverlayDrawing = SetOverlayDrawing;
    // Measures beside the pointer are for people who watch a drag.
    DoesNothing(procs.ShowDragFeedback);
    procs.WantsFullRamp = WantsFullRamp;
    procs.IsDrawInterrupted = IsDrawInterrupted;
    procs.FillRectangle = FillRectangle;
    procs.FrameRectangle = FrameRectangle;
    procs.DrawFrameRect = DrawFrameRect;
    procs.DrawLineStyleSample = DrawLineStyleSample;
}

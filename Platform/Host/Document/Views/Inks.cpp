// The drawing state of a view: its colours, line style, scale and modes.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/OwnedFills.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"

#include <cmath>
#include <cstring>

namespace {

ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

const ColorSpec& Black() {
    static const ColorSpec black = [] {
        ColorSpec color{};
        MakeColorFromRGB({0, 0, 0}, &color);
        return color;
    }();
    return black;
}

// As it looks on white paper.
void FadeColor(ColorSpec& color, double strength) {
    const auto fade = [=](uint16_t share) { return uint16_t(std::lround(share * strength)); };
    if (color.flags & kColorSpot) {
        color.tint = fade(color.tint);
    } else if (GetColorModel(&color) == kColorModelCMYK) {
        CMYKColor inks;
        ColorToCMYK(&color, &inks);
        MakeCMYKColor({fade(inks.cyan), fade(inks.magenta), fade(inks.yellow), fade(inks.black)}, &color);
    } else {
        RGBColor rgb;
        ColorToRGB(&color, &rgb);
        const auto lighten = [=](uint16_t level) {
            return uint16_t(0xffff - fade(uint16_t(0xffff - level)));
        };
        MakeColorFromRGB({lighten(rgb.red), lighten(rgb.green), lighten(rgb.blue)}, &color);
    }
}

void SetInk(ViewInk& ink, uint32_t kind, const void* data, int32_t size, const char* name) {
    ink = {};
    ink.kind = kind;
    ink.visible = kind != kFillNone;
    if (kind == kFillColor && data && size >= int32_t(sizeof(ColorSpec))) {
        memcpy(&ink.color, data, sizeof ink.color);
        if (ink.color.flags & kColorTransparent) ink.visible = 0;
        if (const double strength = InkStrength(CurrentView()); strength < 1) FadeColor(ink.color, strength);
    }
    if (name) snprintf(ink.name, sizeof ink.name, "%s", name);
}

void SetInk(ViewInk& ink, AttributeRef attribute) {
    const uint32_t kind = GetFillKind(attribute);
    SetInk(ink, kind, GetFillRecord(attribute), GetFillRecordSize(attribute), nullptr);
    ink.attribute = attribute;
    if (!kind || !IsAttributeVisible(attribute)) ink.visible = 0;
    char name[256] = "";
    if (kind) GetAttributeName(attribute, name);
    name[sizeof ink.name - 1] = 0;
    strcpy(ink.name, name);
}

void ResetViewPen() {
    ViewSettings& settings = Settings();
    SetInk(settings.pen, kFillColor, &Black(), sizeof(ColorSpec), nullptr);
    settings.pen.attribute = hostGlobals->blackFill;
    settings.penWidth = settings.penHeight = kFixedOne;
    settings.lineStyle = 1;
    settings.lineCap = settings.lineJoin = 0;
    settings.miterAngle = 0;
    settings.hasDash = settings.hasArrows = 0;
    settings.startArrow = settings.endArrow = nullptr;
    settings.pathOffset = 0;
}

void ResetViewDrawing() {
    ViewSettings& settings = Settings();
    ResetViewPen();
    ColorSpec white;
    MakeColorFromRGB({0xffff, 0xffff, 0xffff}, &white);
    SetInk(settings.fill, kFillColor, &white, sizeof white, nullptr);
    settings.hasMatrix = settings.hasAxes = 0;
    settings.nonZeroWinding = 0;
    settings.transferMode = kDrawNormal;
    settings.fillsArea = settings.hasFillGeometry = settings.hasSecondGeometry = 0;
}

void SaveViewDrawing(ViewSettings* state) {
    *state = Settings();
}

// The context stays: it may have been replaced since.
void RestoreViewDrawing(const ViewSettings* state) {
    const HDC context = Settings().context;
    Settings() = *state;
    Settings().context = context;
}

int32_t SetViewMode(int16_t mode) {
    Settings().transferMode = mode;
    return 0;
}

void SetViewScale(Fixed horizontal, Fixed vertical) {
    Settings().scaleH = horizontal;
    Settings().scaleV = vertical;
}
void GetViewScale(Fixed* horizontal, Fixed* vertical) {
    *horizontal = Settings().scaleH;
    *vertical = Settings().scaleV;
}
void SetViewOrigin(ZVFixedPoint origin) {
    Settings().origin = origin;
}
void GetViewOrigin(ZVFixedPoint* origin) {
    *origin = Settings().origin;
}

int32_t SetViewPen(uint32_t kind, const void* data, int32_t size, const char* inkName) {
    SetInk(Settings().pen, kind, data, size, inkName);
    return 0;
}
int32_t SetViewFill(uint32_t kind, const void* data, int32_t size, const char* inkName) {
    SetInk(Settings().fill, kind, data, size, inkName);
    return 0;
}
void SetDrawPen(AttributeRef pen) {
    SetInk(Settings().pen, pen);
    if (!Settings().pen.visible) return;
    if (const std::optional<ColorSpec> plain = PlainColorOfPen(pen))
        SetInk(Settings().pen, kFillColor, &*plain, sizeof *plain, nullptr);
}
void SetDrawFill(AttributeRef fill) {
    SetInk(Settings().fill, fill);
}

void SetDrawLineStyle(AttributeRef lineStyle) {
    ViewSettings& settings = Settings();
    settings.lineStyle = GetLineStyleKind(lineStyle);
    settings.hasDash = settings.hasArrows = 0;
    settings.startArrow = settings.endArrow = nullptr;
    if (!settings.lineStyle) return;
    LineStyleDescription description;
    if (GetLineStyleDescription(lineStyle, &description) != kNoError) return;
    if (description.kind == 1 && description.dataSize >= int32_t(sizeof(PenRecord))) {
        PenRecord pen;
        memcpy(&pen, description.data, sizeof pen);
        settings.penWidth = pen.width;
        settings.penHeight = pen.height;
        settings.lineCap = pen.cap;
        settings.lineJoin = pen.join;
        // The sharpest corner that is still pointed.
        settings.miterAngle =
            pen.miterLimit >= kFixedOne ? ToFixed(2 * std::asin(1 / ToPoints(pen.miterLimit))) : 0;
    }
    settings.hasDash = description.hasDash != 0;
    settings.dash = description.dash;
    DisposeLineStyleDescription(&description);
}

int32_t PrepareViewInk(const ViewInk* ink) {
    return ink->visible;
}

void SetViewPenSize(Fixed width, Fixed height) {
    if (hostGlobals->fixedPenFlag) return;
    Settings().penWidth = width;
    Settings().penHeight = height;
}
void SetViewArrows(int16_t on) {
    Settings().hasArrows = on != 0 && (Settings().startArrow || Settings().endArrow);
}
void SetViewDashes(int16_t on) {
    Settings().hasDash = on != 0 && Settings().dash.count > 0;
}

constexpr int32_t kOutputToExporter = 3;

void SetViewOutputKind(int32_t kind) {
    CurrentView().DrawFor(kind == kOutputToExporter ? Purpose::Exporter() : Purpose());
}
int32_t ViewOutputKind() {
    return CurrentView().purpose.IsForExporter() ? kOutputToExporter : 0;
}
int32_t ViewPrinterLanguage() {
    return 0; // the PostScript writer puts its own in
}

} // namespace

void BuildInks(ViewDrawProcs& procs) {
    procs.ResetViewDrawing = ResetViewDrawing;
    procs.ResetViewPen = ResetViewPen;
    procs.SaveViewDrawing = SaveViewDrawing;
    procs.RestoreViewDrawing = RestoreViewDrawing;
    procs.SetViewMode = SetViewMode;
    procs.SetViewScale = SetViewScale;
    procs.GetViewScale = GetViewScale;
    procs.SetViewOrigin = SetViewOrigin;
    procs.GetViewOrigin = GetViewOrigin;
    procs.SetViewPen = SetViewPen;
    procs.SetViewFill = SetViewFill;
    procs.SetDrawPen = SetDrawPen;
    procs.SetDrawFill = SetDrawFill;
    procs.SetDrawLineStyle = SetDrawLineStyle;
    procs.PrepareViewPen = PrepareViewInk;
    procs.PrepareViewFill = PrepareViewInk;
    procs.SetViewPenSize = SetViewPenSize;
    procs.SetViewArrows = SetViewArrows;
    procs.SetViewDashes = SetViewDashes;
    procs.SetViewOutputKind = SetViewOutputKind;
    procs.ViewOutputKind = ViewOutputKind;
    procs.ViewPrinterLanguage = ViewPrinterLanguage;
}

#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cmath>

Affine ToDevice(const ViewSettings& settings) {
    Affine result;
    if (settings.hasMatrix) result = ToAffine(settings.matrix);
    if (settings.hasAxes) result = Compose(ToAffine(settings.axes), result);
    const double scaleH = ToPoints(settings.scaleH), scaleV = ToPoints(settings.scaleV);
    const Affine view{
        scaleH, 0, 0, scaleV, -ToPoints(settings.origin.h) * scaleH, -ToPoints(settings.origin.v) * scaleV};
    return Compose(view, result);
}

Affine PageToView() {
    ViewSettings plain = *hostGlobals->currentView->settings;
    plain.hasMatrix = 0;
    return ToDevice(plain);
}

COLORREF ColorOf(const ColorSpec& color) {
    RGBColor rgb;
    const DrawnInks drawn = CurrentView().purpose.Inks();
    if (drawn == DrawnInks::None) {
        ColorToRGB(&color, &rgb);
    } else {
        CMYKColor inks;
        ColorToCMYK(&color, &inks);
        const bool isGrey = !inks.cyan && !inks.magenta && !inks.yellow;
        const bool isBlackOrWhite = isGrey && (!inks.black || inks.black == 0xffff);
        const bool isOfInks = GetColorModel(&color) == kColorModelCMYK;
        DrawnColors& colors = State<DrawnColors>();
        if (isOfInks)
            colors.hasInks |= !isGrey || inks.black;
        else if (!isBlackOrWhite)
            (isGrey ? colors.hasGreys : colors.hasLight) = true;
        if (drawn == DrawnInks::Light) return isOfInks || (isGrey && !inks.black) ? 0xffffff : 0;
        if (drawn == DrawnInks::Black) inks.cyan = inks.magenta = inks.yellow = inks.black;
        rgb = {uint16_t(~inks.cyan), uint16_t(~inks.magenta), uint16_t(~inks.yellow)};
    }
    return COLORREF(rgb.red >> 8 | rgb.green >> 8 << 8 | rgb.blue >> 8 << 16);
}

FineContext::FineContext(HDC context) : context(context), saved(SaveDC(context)) {
    SetGraphicsMode(context, GM_ADVANCED);
    const XFORM fine{1.0f / kUnits, 0, 0, 1.0f / kUnits, 0, 0};
    ModifyWorldTransform(context, &fine, MWT_LEFTMULTIPLY);
}

FineContext::~FineContext() {
    RestoreDC(context, saved);
    for (const HGDIOBJ object : owned) DeleteObject(object);
}

void FineContext::Select(HGDIOBJ object) {
    owned.push_back(object);
    SelectObject(context, object);
}

POINT FinePoint(PathPoint point) {
    constexpr double most = 1 << 28; // far outside of any device, and safe to calculate with
    const auto fine = [=](double value) {
        return LONG(std::lround(std::clamp(value * FineContext::kUnits, -most, most)));
    };
    return {fine(point.x), fine(point.y)};
}

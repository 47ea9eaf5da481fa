#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"

#include "TOOLPROJ/kits/exportfilter/Walk/WalkState.h"

namespace {
PageMatrix ToPageMatrix(const Matrix& matrix) {
    double m[18];
    host->ConvertMatrixToDoubles(&matrix, m);
    return {m[0], m[1], m[3], m[4], m[6], m[7]};
}
} // namespace

PageMatrix GetViewMatrix() {
    const ViewSettings& settings = Settings();
    PageMatrix matrix{walk.pageScale, 0, 0, walk.pageScale, 0, 0};
    if (settings.hasAxes) matrix = matrix.After(ToPageMatrix(settings.axes));
    if (settings.hasMatrix) matrix = matrix.After(ToPageMatrix(settings.matrix));
    return matrix;
}

LineState CurrentLineState() {
    constexpr double kThinnest = 0.1;
    const ViewSettings& settings = Settings();
    const double width = host->ConvertFixedToDouble(settings.penWidth) * walk.pageScale;
    if (width < kThinnest) return {};
    return {width, settings.lineJoin, settings.lineCap, host->ConvertFixedToDouble(settings.miterAngle), 0};
}

uint32_t PackColor(const ColorSpec& color, int16_t model) {
    const auto byte = [](uint16_t component) { return uint32_t(component >> 8); };
    if (model == kPackedGray) return byte(host->ColorToGray(&color));
    if (model == kPackedCmyk) {
        CMYKColor inks;
        host->ColorToCMYK(&color, &inks);
        return byte(inks.cyan) << 24 | byte(inks.magenta) << 16 | byte(inks.yellow) << 8 | byte(inks.black);
    }
    RGBColor rgb;
    host->ColorToRGB(&color, &rgb);
    return byte(rgb.red) << 16 | byte(rgb.green) << 8 | byte(rgb.blue);
}

void SetInkColor(const ViewInk& ink, bool forStroke) {
    const int16_t model = ink.color.model == kModelGray          ? kPackedGray
                          : walk.port->colorModel == kPackedCmyk ? kPackedCmyk
                                                                 : kPackedRgb;
    walk.filter->SetColor(model, PackColor(ink.color, model), forStroke);
}

// Fills the bands of a gradient, each in its colour; for separations, in the tints of its spot inks.
#pragma once

#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

#include <functional>

class BandPainter {
public:
    BandPainter(const Gradient& gradient, int32_t count)
        : gradient(gradient), ramp(BuildColorRamp(gradient, count)) {}

    int32_t Count() const { return int32_t(ramp.size()); }

    void PaintBand(int32_t band, const Box& rectangle) const;
    void PaintBand(int32_t band, const Contour& polygon) const;
    void PaintBand(int32_t band, const std::vector<Contour>& outline) const;
    void PaintOvalBand(int32_t band, const Box& bounds) const;

private:
    void Paint(int32_t band, const std::function<void()>& fill) const;

    const Gradient& gradient;
    const ColorRamp ramp;
};

// Makes a colour that of fills and frames; the ink's name may be null.
void UseColor(const ColorSpec& color, const char* inkName);

// For the list of inks: fills a speck at a point with each one that the gradient needs.
void ReportInks(const Gradient& gradient, Point place);

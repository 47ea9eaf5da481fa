// A gradient as the fill of an element. Most never get here: the gate lets their owner draw them as bands.
#include "Core/API/GradientSuite.h"
#include "TOOLPROJ/Export/Stream/Stream.h"

#include <span>

using enum Element;

namespace {
constexpr Checker Check{"CEXINSOFILT"};
constexpr int32_t COLOR_NUM = 32, kMostIndexedColours = 31;
constexpr int16_t kLinear = 1, kElliptical = 2, kRectangular = 3, kSweep = 4;

struct Geometry {
    int16_t kind, style;
    int32_t angle = 0;     // tenths of a degree
    double x = 50, y = 50; // percent
    double ratio = 1;
};

// In degrees.
int32_t DirectionOf(const GradientFillRecord& fill) {
    const double radians = std::atan2(ToPoints(fill.second.v) - ToPoints(fill.first.v),
                                      ToPoints(fill.second.h) - ToPoints(fill.first.h));
    return int32_t(std::floor(180 - radians * 180 / std::numbers::pi + 0.5));
}

Geometry GeometryOf(const GradientFillRecord& fill) {
    const double height = ToPoints(fill.second.v) - ToPoints(fill.first.v);
    const double width = ToPoints(fill.second.h) - ToPoints(fill.first.h);
    const double ratio = (height < 0 ? 1 : height) / (width > 0 ? width : 1);
    switch (fill.kind) {
    case kGradientRadial:
        return {kSweep, 0, DirectionOf(fill) * 10, ToPoints(fill.first.h) * 100,
                ToPoints(fill.first.v) * 100};
    case kGradientShape:
    case kGradientRectangular:
        return {.kind = kRectangular, .style = 2, .ratio = ratio};
    case kGradientElliptical:
        return {.kind = kElliptical, .style = 0, .ratio = ratio};
    }
    return {kLinear, 1, 3600 - DirectionOf(fill) * 10};
}

ElementPoint DirectionVector(int32_t degrees) {
    constexpr PathPoint kAxes[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
    degrees %= 360;
    if (degrees % 90 == 0) return ToCells(kAxes[degrees / 90]);
    const double across = std::ceil(HundredTangents(degrees));
    return degrees < 90 || degrees > 270 ? ToCells(across, -100) : ToCells(-across, 100);
}

// As many as the record holds and the elements take.
std::span<const ZVGradientColor> StopsOf(AttributeRef attribute) {
    const auto* const fill = static_cast<const GradientFillRecord*>(host->GetFillRecord(attribute));
    const int32_t room = host->GetFillRecordSize(attribute) - GradientRecordSize(0);
    if (!Check(fill && room >= 0, "fillStruct")) return {};
    Check(fill->stopCount <= COLOR_NUM, "numColors <= COLOR_NUM");
    Check(fill->stopCount >= 2, "gInsoData.NumStages>0");
    return {fill->stops, size_t(std::clamp(fill->stopCount, 0,
                                           std::min(COLOR_NUM, room / int32_t(sizeof(ZVGradientColor)))))};
}
} // namespace

RGBColor MeanOfGradient(AttributeRef attribute) {
    const std::span<const ZVGradientColor> stops = StopsOf(attribute);
    int32_t sums[3] = {};
    for (const ZVGradientColor& stop : stops) {
        RGBColor color;
        host->ColorToRGB(&stop.color, &color);
        sums[0] += color.red, sums[1] += color.green, sums[2] += color.blue;
    }
    const auto mean = [&](int32_t sum) { return uint16_t(sum / std::max(int32_t(stops.size()), 1)); };
    return {mean(sums[0]), mean(sums[1]), mean(sums[2])};
}

void WriteGradient(DrawingStream& stream, AttributeRef attribute) {
    stream.Send<CInteriorStyle>(stream.isIllustrator ? CGRADIENT : CINTERPOLATED);
    if (stream.colourMode == kDirectColours) return;
    const std::span<const ZVGradientColor> stops = StopsOf(attribute);
    if (stops.empty()) return;
    const auto& fill = *static_cast<const GradientFillRecord*>(host->GetFillRecord(attribute));
    const Geometry geometry = GeometryOf(fill);

    const bool asCmyk = host->GetColorModel(&stops[0].color) == kColorModelCMYK;
    std::vector<StreamColour> colours;
    std::vector<double> stages;
    for (const ZVGradientColor& stop : stops) colours.push_back(ToStreamColour(stream, stop.color, asCmyk));
    for (const ZVGradientColor& stop : stops.subspan(1)) stages.push_back(stop.position * 0.01);
    if (fill.kind == kGradientRadial && fill.flags & kGradientFullSweep) {
        std::ranges::reverse(colours);
    } else if (fill.kind == kGradientRadial) { // out and back
        for (size_t i = 0, count = stages.size(); i < count; ++i) {
            stages[i] /= 2;
            stages.push_back(stages[i] + 0.5);
            colours.push_back(colours[count - 1 - i]);
        }
    }
    if (!stream.isIllustrator && stream.colourMode == kIndexedColours) {
        colours.resize(std::min<size_t>(colours.size(), kMostIndexedColours));
        if (geometry.kind == kLinear) std::ranges::reverse(colours);
    }
    std::vector<int32_t> list;
    for (const StreamColour& colour : colours) colour.AppendTo(list);

    if (!stream.isIllustrator) {
        const ElementPoint direction[] = {ToCells(0, 0), DirectionVector(DirectionOf(fill))};
        return stream.Send<CInterpolatedInterior>(direction, list.data(),
                                                  int32_t(colours.size()) | geometry.style << 16);
    }
    stream.Send<CGradientKind>(geometry.kind, geometry.ratio);
    stream.Send<CGradientStages>(255, int16_t(stages.size()), stages.data(), list.data());
    stream.Send<CGradientAngle>(int16_t(geometry.angle));
    stream.Send<CGradientCentre>(ToCell(geometry.x).value, ToCell(geometry.y).value, 1);
    stream.Send<CGradientRatio>(0);
}

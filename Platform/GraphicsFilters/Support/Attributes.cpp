// The records of the writer's pens, fills and characters.
#include "Platform/GraphicsFilters/Support/Writer.h"

namespace filters {

static uint8_t Byte(double fraction) {
    return fraction > 0 ? uint8_t(std::lround(std::min(fraction, 1.0) * 255)) : 0;
}

StreamColour Rgb(double red, double green, double blue) {
    return {kColourRgb, {}, {Byte(red), Byte(green), Byte(blue), 0}};
}

StreamColour Cmyk(double cyan, double magenta, double yellow, double black) {
    return {kColourCmyk, {}, {Byte(cyan), Byte(magenta), Byte(yellow), Byte(black)}};
}

StreamColour Grey(double level) {
    return {kColourGrey, {}, {Byte(level), 0, 0, 0}};
}

std::optional<int32_t> Writer::LineTypeOf(const Pen& pen) {
    constexpr double kUnseen = 0.01; // points
    if (pen.dashes.empty()) return kSolidLine;
    const auto isAlike = [](double a, double b) { return std::abs(a - b) < kUnseen; };
    for (const LineType& line : kDashedLines)
        if (pen.dashPhase == 0 &&
            std::ranges::equal(pen.dashes, std::span(line.lengths, size_t(line.count)), isAlike))
            return line.type;
    return {};
}

void Writer::Set(const RecordBuilder& attribute) {
    std::vector<uint8_t>& before = attributes[attribute.Code()];
    if (before == attribute.Finished()) return;
    before = attribute.Finished();
    session.Emit(attribute);
}

void Writer::SetPen(const Pen& pen, bool isEdge) {
    Set(RecordBuilder(isEdge ? kEdgeType : kLineType).Int32(LineTypeOf(pen).value_or(kSolidLine)));
    Set(RecordBuilder(isEdge ? kEdgeWidth : kLineWidth).Double(pen.width));
    Set(RecordBuilder(isEdge ? kEdgeColour : kLineColour).Put(pen.colour));
    Set(RecordBuilder(kLineCap).Int16(pen.cap));
    Set(RecordBuilder(kLineJoin).Int16(pen.join));
    Set(RecordBuilder(kMiterLimit).Double(pen.miterLimit));
}

void Writer::SetGradient(const Gradient& gradient) {
    // The records count angles from upwards, and the centre from a quarter to three quarters.
    const auto percent = [](double fraction) {
        return std::lround((std::clamp(fraction, 0.0, 1.0) + 0.5) * 50);
    };
    Set(RecordBuilder(kGradientType).Int16(gradient.kind).At(24).Double(1));
    Set(RecordBuilder(kGradientAngle).Int32(std::lround((std::remainder(gradient.degrees, 360) + 180) * 10)));
    Set(RecordBuilder(kGradientCentre)
            .Int32(percent(gradient.centre.x))
            .Int32(percent(gradient.centre.y))
            .Int16(1));
    RecordBuilder stops(kGradientStops);
    stops.Int32(0).Int32(int64_t(gradient.stops.size()) - 1);
    for (size_t i = 1; i < gradient.stops.size(); ++i) stops.Double(gradient.stops[i].position);
    for (const Gradient::Stop& stop : gradient.stops) stops.Put(stop.colour);
    Set(stops);
}

void Writer::SetArea(const std::optional<Paint>& fill, const std::optional<Pen>& edge) {
    const bool isGradient = fill && fill->gradient && session.IsWanted(kOptionGradients);
    Set(RecordBuilder(kInteriorStyle)
            .Int16(isGradient ? kInteriorGradient
                   : fill     ? kInteriorSolid
                              : kInteriorEmpty));
    if (fill && fill->gradient) {
        if (isGradient)
            SetGradient(*fill->gradient);
        else
            session.NoteLoss("gradients have one color");
    }
    if (fill) Set(RecordBuilder(kFillColour).Put(fill->colour));
    Set(RecordBuilder(kEdgeVisibility).Int16(edge.has_value()));
    if (edge) SetPen(*edge, true);
}

void Writer::SetSpan(const TextSpan& span) {
    Set(RecordBuilder(kFontName).Counted(span.font->name + span.face.StyleName()));
    Set(RecordBuilder(kCharacterHeight).Double(span.size));
    Set(RecordBuilder(kCharacterExpansion).Double(span.expansion));
    Set(RecordBuilder(kCharacterSpacing).Double(span.spacing));
    Set(RecordBuilder(kTextColour).Put(span.colour));
    Set(RecordBuilder(kTextDecoration).Int16(span.isUnderlined).At(20).Put(span.colour));
}

} // namespace filters

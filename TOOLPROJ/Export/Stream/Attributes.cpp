// The pen and the fill that the next shape is drawn with.
#include "TOOLPROJ/Export/Stream/Stream.h"

#include <span>
#include <sstream>

using enum Element;

namespace {
constexpr Checker Check{"CEXINSOFILT"};
constexpr int16_t kCapOfEdges = 1;

ElementCell PenWidth(const ViewSettings& port) {
    const int32_t whole = ((port.penWidth >> 16) + (port.penHeight >> 16)) / 2;
    return ToCell((ToPoints(port.penWidth) + ToPoints(port.penHeight)) / 2,
                  whole == 0 && (port.penWidth || port.penHeight) ? 1 : whole);
}

// The line type tells the kind of the dashes alone, and nothing tells how far corners may reach.
void WritePenDetails(DrawingStream& stream, const ViewSettings& port) {
    constexpr double kUsualMiterLimit = 10, kShortest = 0.01;
    const double limit = port.miterAngle > 0 ? 1 / std::sin(ToPoints(port.miterAngle) / 2) : kUsualMiterLimit;
    std::ostringstream details;
    details << std::round(limit * 100) / 100;
    const std::span dashes(port.dash.lengths);
    if (port.hasDash)
        for (const Fixed length : dashes.first(std::min(size_t(port.dash.count), dashes.size())))
            details << ' ' << std::max(ToPoints(length), kShortest);
    const std::string text = details.str();
    stream.Send<CEscape>(kEscapePenDetails, int32_t(text.size() + 1), text.c_str());
}

void WritePen(DrawingStream& stream, AttributeMode mode) {
    const ViewSettings& port = gCurrentPort();
    const LineType type = port.hasDash ? LineTypeOf(port.dash) : kSolidLine;
    const StreamColour colour = port.pen.kind == kFillGradient
                                    ? ToStreamColour(stream, MeanOfGradient(port.pen.attribute))
                                    : ToStreamColour(stream, port.pen.color);
    const auto join = int16_t(port.lineJoin);
    WritePenDetails(stream, port);
    if (mode == AttributeMode::Line) {
        stream.Send<CLineType>(type);
        stream.Send<CLineWidth>(PenWidth(port));
        stream.Send<CLineColour>(colour);
        stream.Send<CLineCap>(int16_t(port.lineCap));
        stream.Send<CLineJoin>(join);
        return;
    }
    stream.Send<CEdgeVisibility>(1);
    stream.Send<CEdgeType>(type);
    stream.Send<CEdgeWidth>(PenWidth(port));
    stream.Send<CEdgeColour>(colour);
    stream.Send<CLineCap>(kCapOfEdges);
    stream.Send<CLineJoin>(join);
    stream.Send<CEdgeJoin>(join);
}

bool IsPaper(const ViewInk& ink) {
    if (ink.kind != kFillColor) return false;
    RGBColor color;
    host->ColorToRGB(&ink.color, &color);
    return std::min({color.red, color.green, color.blue}) == kWhiteRgb.red;
}
} // namespace

LineType LineTypeOf(const DashRecord& dash) {
    constexpr Fixed kShortestDash = 4 * kFixedOne;
    switch (dash.count) {
    case 0:
        return kSolidLine;
    case 2:
        if (dash.lengths[0] < kShortestDash) return kDottedLine;
        return dash.lengths[0] == dash.lengths[1] ? kEvenlyDashedLine : kDashedLine;
    case 4:
        return kDashDotLine;
    }
    return dash.count < 6 ? kDashedLine : kDashDotDotLine;
}

void WriteAttribute(DrawingStream& stream, int32_t verb, AttributeMode mode) {
    Check(verb, "verb");
    if (stream.isInGroupHeader) return;
    stream.isEmpty = false;
    const bool isLine = mode == AttributeMode::Line;
    if (verb & kDrawFrame)
        WritePen(stream, mode);
    else if (isLine)
        stream.Send<CLineWidth>(ToCell(0));
    else
        stream.Send<CEdgeVisibility>(0);

    if (verb & (kDrawFill | kDrawFillWithPen)) {
        Check(!isLine, "! lineObj");
        const ViewInk& ink = verb & kDrawFill ? gCurrentPort().fill : gCurrentPort().pen;
        stream.lacksFills |= !stream.hasFills && !IsPaper(ink);
        WriteFill(stream, ink);
    } else if (!isLine) {
        stream.Send<CInteriorStyle>(CEMPTY);
    }
}

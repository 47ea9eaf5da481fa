// The pen and the fill that the next shape is drawn with.
#include "TOOLPROJ/Export/Stream/Stream.h"

using enum Element;

namespace {
constexpr Checker Check{"CEXINSOFILT"};
constexpr int16_t kCapOfEdges = 1;

ElementCell PenWidth(const ViewSettings& port) {
    const int32_t whole = ((port.penWidth >> 16) + (port.penHeight >> 16)) / 2;
    return ToCell((ToPoints(port.penWidth) + ToPoints(port.penHeight)) / 2,
                  whole == 0 && (port.penWidth || port.penHeight) ? 1 : whole);
}

void WritePen(AttributeMode mode) {
    const ViewSettings& port = gCurrentPort();
    const LineType type = port.hasDash ? LineTypeOf(port.dash) : kSolidLine;
    const StreamColour colour = port.pen.kind == kFillGradient
                                    ? ToStreamColour(MeanOfGradient(port.pen.attribute))
                                    : ToStreamColour(port.pen.color);
    const auto join = int16_t(port.lineJoin);
    if (mode == AttributeMode::Line) {
        Send<CLineType>(type);
        Send<CLineWidth>(PenWidth(port));
        Send<CLineColour>(colour);
        Send<CLineCap>(int16_t(port.lineCap));
        Send<CLineJoin>(join);
        return;
    }
    Send<CEdgeVisibility>(1);
    Send<CEdgeType>(type);
    Send<CEdgeWidth>(PenWidth(port));
    Send<CEdgeColour>(colour);
    Send<CLineCap>(kCapOfEdges);
    Send<CLineJoin>(join);
    Send<CEdgeJoin>(join);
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

void WriteAttribute(int32_t verb, AttributeMode mode) {
    Check(verb, "verb");
    if (stream.isInGroupHeader) return;
    stream.isEmpty = false;
    const bool isLine = mode == AttributeMode::Line;
    if (verb & kDrawFrame)
        WritePen(mode);
    else if (isLine)
        Send<CLineWidth>(ToCell(0));
    else
        Send<CEdgeVisibility>(0);

    if (verb & (kDrawFill | kDrawFillWithPen)) {
        Check(!isLine, "! lineObj");
        stream.lacksFills |= !stream.hasFills;
        WriteFill(verb & kDrawFill ? gCurrentPort().fill : gCurrentPort().pen);
    } else if (!isLine) {
        Send<CInteriorStyle>(CEMPTY);
    }
}

#include "Platform/Host/Document/Text/Lines/Room.h"

#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double kWrapSlack = 4; // a gap that is narrower than its frame by no more has nothing beside it
constexpr int kRightGap = 2;     // what each band leaves free at its right end, also beside nothing
} // namespace

int WrapKind(const TextRecord& text) {
    return text.flags & kTextHasExtension && text.extension ? text.extension->kind & ~kTextFlows : 0;
}

RoomFinder::RoomFinder(const TextRecord& text)
    : frameWidth(ToPoints(LineFrameOf(text).right) - ToPoints(LineFrameOf(text).left)), text(text) {
    if (text.fitsWidth) frameWidth = INFINITY;
}

LineRoom RoomFinder::Find(const ParagraphFormat& format, bool isFirst, double top, double height) const {
    const Gap gap = GapAt(top, height, ToPoints(format.wrapMargin));
    const double before = ToPoints(isFirst ? format.firstIndent : format.leftIndent);
    return {gap.left + before, gap.width - before - ToPoints(format.rightIndent),
            gap.width < frameWidth - kWrapSlack};
}

RoomFinder::Gap RoomFinder::GapAt(double top, double height, double margin) const {
    const int kind = WrapKind(text);
    if (kind == kTextWrapShape && text.extension->bandHeight > 0) return GapInBands(top, height, margin);
    if (kind < kTextSlanted) return {0, frameWidth};
    const double width = ToPoints(text.extension->firstRow);
    return {SlantOffset(top), width > 0 ? width - 1 : frameWidth};
}

// What is free in all bands that the line meets. The margin is kept from objects, on whichever side they are.
RoomFinder::Gap RoomFinder::GapInBands(double top, double height, double margin) const {
    const TextExtension& shape = *text.extension;
    const auto bandAt = [&](double depth) {
        const double band = std::floor((depth - ToPoints(shape.firstRow)) / shape.bandHeight);
        return int(std::clamp<double>(band, -1, shape.bandCount + 1));
    };
    double left = 0, right = frameWidth;
    const bool isInside = text.flags & kTextInsideShape;
    const int last = std::min(bandAt(top + height), shape.bandCount - 1);
    for (int i = std::max(bandAt(top), 0); i <= last; i++) {
        const double end = ToPoints(shape.bands[i].indent) + ToPoints(shape.bands[i].width);
        left = std::max(left, ToPoints(shape.bands[i].indent));
        // Free lines are as wide beside the bands as below the last one.
        if (isInside || end < shape.width - kRightGap) right = std::min(right, end);
    }
    if (!isInside) {
        if (left > kWrapSlack) left = std::max(left + margin, 0.0);
        if (right < frameWidth - kWrapSlack) right = std::min(right - margin, frameWidth);
    }
    return {left, right - left};
}

// The owner of a slanted frame knows how far each line is moved.
double RoomFinder::SlantOffset(double top) const {
    const int16_t owner = FindToolIndex(text.extension->owner);
    if (owner == -1) return 0;
    SlantLineParams params{0, ToFixed(top), text.frame, uint16_t(text.flags), 0, 0, nullptr};
    params.isVertical = (text.flags & kTextVertical) != 0;
    return ToPoints(CallTool(owner, text.extension, kMsgGetTextSlantOffset, &params));
}

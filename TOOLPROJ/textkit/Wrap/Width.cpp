#include "TOOLPROJ/textkit/Wrap/Width.h"

#include "TOOLPROJ/textkit/Chains/Frames.h"

#include <cstdlib>

namespace textkit {

namespace {

constexpr Fixed kLeastWidth = 20 * kFixedOne;

// Only slanted texts use these fields otherwise.
constexpr auto wholePoints = &TextExtension::slopeSign, fraction = &TextExtension::slantEdge;

// Along the lines.
int64_t WidthOf(const TextRecord& text) {
    const FixedRect frame = FrameOf(text);
    return text.flags & kTextVertical ? int64_t(frame.bottom) - frame.top : int64_t(frame.right) - frame.left;
}

int16_t FirstAlignment(const TextRecord& text) {
    const bool hasFormat = text.paragraphFormat > 0 && text.paragraphFormat <= text.paragraphs->formatCount;
    return hasFormat ? text.paragraphs->formats[text.paragraphFormat - 1].justification : kAlignLeft;
}

// It keeps the place that its first paragraph is aligned to.
void Widen(TextRecord& text, Fixed added) {
    FixedRect frame = FrameOf(text);
    if (text.flags & kTextVertical) {
        frame.bottom += added;
    } else {
        const int16_t alignment = FirstAlignment(text);
        const Fixed toLeft = alignment == kAlignRight ? added : alignment == kAlignCenter ? added / 2 : 0;
        frame.left -= toLeft;
        frame.right += added - toLeft;
    }
    SetFrame(text, frame);
}

} // namespace

Fixed FormerWidthOf(ObjectRef object, const TextRecord& text) {
    const int64_t width = WidthOf(text);
    if (WrapKindOf(text) != kTextWrapShape)
        return text.fitsWidth ? kGrowsWithWords : width < kLeastWidth ? Fixed(width) : kKeepsWidth;
    const TextExtension& shape = *text.extension;
    if (text.flags & kTextInsideShape) return kKeepsWidth;
    const Fixed former = shape.*wholePoints * kFixedOne + uint16_t(shape.*fraction);
    // One that was given another width since then keeps that. A resized group leaves words as large as they
    // are.
    const bool isResized = std::abs(width - shape.width * int64_t(kFixedOne)) > kFixedOne;
    const bool growsInGroup = former == kGrowsWithWords && host->GetEnclosingGroup(object) != kNoObject;
    return isResized && !growsInGroup ? kKeepsWidth : former;
}

void KeepFormerWidth(TextExtension& shape, Fixed width) {
    shape.*wholePoints = int16_t(width >> 16);
    shape.*fraction = int16_t(width);
}

void GiveWidthBack(TextRecord& text, Fixed width) {
    if (width == kGrowsWithWords)
        text.fitsWidth = 1;
    else if (width > 0 && width < kLeastWidth)
        Widen(text, Fixed(width - WidthOf(text)));
}

void WidenNarrowFrame(TextRecord& text) {
    const int64_t width = WidthOf(text);
    if (width >= kLeastWidth) return;
    const bool isCentred = !(text.flags & kTextVertical) && FirstAlignment(text) == kAlignCenter;
    Widen(text, isCentred ? kLeastWidth : Fixed(kLeastWidth - width));
}

} // namespace textkit

// Where the letters of a text show. Its frame is no measure of that: letters such as a slanted f reach out of
// their lines, and lines out of a frame that was made smaller with a group, or has a shape without room for
// them.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextContents.h"

#include <algorithm>
#include <cmath>

namespace {
// Beyond the box of its line. Letters of all fonts lie within the square of their size on each side of that.
double ReachOfLetters(const TextStyle& style) {
    constexpr int kLongestTip = 5; // widths of an outline
    Fixed width = 0, height = 0;
    GetLineStylePenSize(style.frameLineStyle, &width, &height);
    return ToPoints(style.Size()) * std::max({ScaleH(style), ScaleV(style), 1.0}) +
           std::abs(ToPoints(style.baselineShift)) + kLongestTip * ToPoints(std::max(width, height));
}

// The frame may still be that of lines which are about to change.
FixedRect AreaOf(const TextRecord& text) {
    const std::shared_ptr<const TextLayout> layout = LayOut(text);
    double left = 0, top = 0, right = 0, bottom = 0, scale = 1, reach = 0;
    for (const TextLine& line : layout->lines) {
        const double width = std::max(line.width, line.edges.back()); // the caret stands behind its blanks
        left = std::min(left, line.left), right = std::max(right, line.left + width);
        top = std::min(top, line.top), bottom = std::max(bottom, line.top + line.height);
        for (const TextPiece& piece : line.pieces) scale = std::max(scale, piece.scale);
    }
    for (const StyledRun& run : layout->runs) reach = std::max(reach, scale * ReachOfLetters(run.style));
    const FixedRect lines =
        MapRect(LayoutToObject(text), {ToFixed(top), ToFixed(left), ToFixed(bottom), ToFixed(right)});
    return Grown(Union(FrameOf(text), lines), ToFixed(reach));
}
} // namespace

FixedRect AreaOfLetters(const Object& object) {
    constexpr Fixed kFlowBar = 9 * kFixedOne; // hangs on the frame of a chain
    const FixedRect frame = LocalBounds(object);
    const auto measure = [&](const TextRecord& text) {
        return Grown(Union(frame, AreaOf(text)), IsChainFrame(object) ? kFlowBar : 0);
    };
    if (const TextRecord* const edited = GetFrameTextRecord(object.reference)) return measure(*edited);
    const Fixed height = Subtract(frame.bottom, frame.top), width = Subtract(frame.right, frame.left);
    const auto* const contents = dynamic_cast<const TextContents*>(object.contents.get());
    if (contents && contents->letters && contents->letters->height == height &&
        contents->letters->width == width) {
        const FixedRect& area = contents->letters->area;
        return {Add(frame.top, area.top), Add(frame.left, area.left), Add(frame.top, area.bottom),
                Add(frame.left, area.right)};
    }
    const OwnedRecord text = RecordOf(object.reference);
    if (!text) return frame;
    const FixedRect area = measure(*text);
    if (contents)
        contents->letters = {height,
                             width,
                             {Subtract(area.top, frame.top), Subtract(area.left, frame.left),
                              Subtract(area.bottom, frame.top), Subtract(area.right, frame.left)}};
    return area;
}

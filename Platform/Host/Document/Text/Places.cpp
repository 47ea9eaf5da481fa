#include "Platform/Host/Document/Text/Places.h"

#include "Platform/Host/Document/Objects/Model.h"

#include <algorithm>
#include <cmath>

size_t LineAt(const TextLayout& layout, int32_t position) {
    const auto behind = std::ranges::upper_bound(layout.lines, position, {}, &TextLine::start);
    return size_t(std::max<ptrdiff_t>(behind - layout.lines.begin() - 1, 0));
}

// Japanese, and words that are longer than a line, are broken without a blank.
static bool EndsInLetter(const TextLine& line) {
    const auto last = std::find_if(line.pieces.rbegin(), line.pieces.rend(),
                                   [](const TextPiece& piece) { return piece.length > 0; });
    return last != line.pieces.rend() && !last->shown.empty() && last->shown.back() != ' ';
}

int32_t LastPositionOf(const TextLayout& layout, size_t number) {
    const TextLine& line = layout.lines[number];
    return line.end - (number + 1 < layout.lines.size() && !EndsInLetter(line));
}

double LeftOf(const TextLine& line, int32_t position) {
    return line.left + line.edges[size_t(std::clamp(position, line.start, line.end) - line.start)];
}

int32_t PositionInLine(const TextLayout& layout, size_t number, double left) {
    const TextLine& line = layout.lines[number];
    int32_t nearest = line.start;
    for (int32_t position = line.start + 1; position <= LastPositionOf(layout, number); position++)
        if (std::abs(LeftOf(line, position) - left) < std::abs(LeftOf(line, nearest) - left))
            nearest = position;
    return nearest;
}

size_t LineNear(const TextLayout& layout, PathPoint place) {
    size_t line = 0;
    while (line + 1 < layout.lines.size() && layout.lines[line + 1].top <= place.y) line++;
    return line;
}

int32_t PositionAt(const TextLayout& layout, PathPoint place) {
    return PositionInLine(layout, LineNear(layout, place), place.x);
}

Affine LayoutToObject(const TextRecord& text) {
    const FixedRect frame = FrameOf(text);
    if (text.flags & kTextVertical) return {0, 1, -1, 0, ToPoints(frame.right), ToPoints(frame.top)};
    return Translation(ToPoints(frame.left), ToPoints(frame.top));
}

Affine LayoutToPage(const TextRecord& text, ObjectRef reference) {
    const Affine toObject = LayoutToObject(text);
    const Object* object = FindObject(reference);
    const std::optional<Matrix> matrix = object ? PlacedMatrix(*object) : std::nullopt;
    return matrix ? Compose(ToAffine(*matrix), toObject) : toObject;
}

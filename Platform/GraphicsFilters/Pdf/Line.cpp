#include "Platform/GraphicsFilters/Pdf/Line.h"

#include <span>

namespace filters {
namespace {
// All in ems.
constexpr double kSameLine = 0.02;
constexpr double kMostBlank = 0.8;
constexpr double kLeastGap = 0.05; // of a blank that the file has; else it lies under a letter
constexpr double kMostKerning = 0.25;
// Where the line is better begun anew: between letters, and of a word from its place. Cells of a table are
// often as near to each other as words.
constexpr double kMostSpacing = 0.06, kMostDrift = 0.09;

Point Direction(Point vector) {
    return vector * (1 / vector.Length());
}
bool IsSame(Point a, Point b, double tolerance) {
    return (a - b).Length() <= tolerance;
}
} // namespace

bool Line::Style::operator==(const Style& other) const {
    return face == other.face && std::memcmp(&colour, &other.colour, sizeof colour) == 0 &&
           along == other.along && up == other.up && scale == other.scale;
}

std::optional<Line::Place> Line::PlaceOf(Point place, const Style& style) const {
    constexpr double kSameSize = 0.01;
    const Style& first = styles.front();
    if (!IsSame(first.along, style.along, kSameSize * first.along.Length()) ||
        !IsSame(first.up, style.up, kSameSize * first.up.Length()))
        return {};
    const Point offset = place - origin;
    const double across = first.along.Across(first.up), em = first.along.Length();
    const double at = offset.Across(first.up) / across * em, height = first.along.Across(offset) / across;
    if (std::abs(height) > kSameLine) return {};
    if (pieces.empty()) return Place{at, false};
    const double gap = (at - pieces.back().to) / em;
    if (gap < -kMostKerning || gap > kMostBlank) return {};
    return Place{at, gap >= (endsWithBlank ? kLeastGap : kLeastBlank)};
}

size_t Line::NumberOf(const Style& style) {
    const auto known = std::ranges::find(styles, style);
    if (known != styles.end()) return size_t(known - styles.begin());
    styles.push_back(style);
    return styles.size() - 1;
}

bool Line::Add(Point place, const std::u16string& letters, double advance, const Style& style) {
    const std::optional<Place> found = PlaceOf(place, style);
    if (!found) return false;
    if (found->followsBlank) characters += ' ';
    const size_t number = NumberOf(style);
    if (pieces.empty() || found->followsBlank || pieces.back().style != number)
        pieces.push_back({characters.size(), 0, found->at, 0, number});
    characters += letters;
    pieces.back().end = characters.size();
    pieces.back().to = found->at + advance * style.along.Length();
    endsWithBlank = false;
    return true;
}

void Line::AddToLast(const std::u16string& letters) {
    characters += letters;
    pieces.back().end = characters.size();
}

bool Line::Join(const Line& next) {
    const std::optional<Place> found =
        next.followsShape ? std::nullopt : PlaceOf(next.origin, next.styles.front());
    if (!found) return false;
    if (found->followsBlank) characters += ' ';
    const size_t shift = characters.size();
    characters += next.characters;
    bool goesOn = !found->followsBlank;
    for (const Piece& piece : next.pieces) {
        const size_t number = NumberOf(next.styles[piece.style]);
        if (!goesOn || pieces.back().style != number)
            pieces.push_back({shift + piece.first, 0, found->at + piece.from, 0, number});
        pieces.back().end = shift + piece.end;
        pieces.back().to = found->at + piece.to;
        goesOn = false;
    }
    endsWithBlank = next.endsWithBlank;
    return true;
}

Box Line::Bounds() const {
    const Style& style = styles.front();
    const Point end = Direction(style.along) * pieces.back().to;
    Box bounds;
    for (const double height : {-0.2, 0.75}) // clips may be as high as the line
        for (const Point side : {Point{}, end}) bounds.Include(origin + side + style.up * height);
    return bounds;
}

std::u16string_view Line::Characters(size_t first, size_t end) const {
    return std::u16string_view(characters).substr(first, end - first);
}

// Stretched or spaced out, so that the host's font covers what the file's does. None when words would drift
// from their places.
std::optional<TextSpan> Line::SpanOf(std::span<const Piece> words, const Piece* next, Faces& faces) const {
    constexpr double kLeastExpansion = 0.11; // the importer takes less for none
    const Style& style = styles[words.front().style];
    const double size = style.Size() * style.scale, stretch = style.along.Length() / style.Size();
    const std::u16string_view letters =
        Characters(words.front().first, next ? next->first : words.back().end);
    const double own = faces.Measure(style.face, letters);
    const double width = ((next ? next->from : words.back().to) - words.front().from) / size;
    TextSpan span{std::u16string(letters), style.face, style.up.Length() * style.scale, style.colour};
    if (std::abs(stretch - 1) > kLeastExpansion) span.expansion = stretch;
    if (own > 0 && width / own < span.expansion - kLeastExpansion && width / own < 1 - kLeastExpansion)
        span.expansion = std::max(width / own, kLeastExpansion);
    if (const size_t gaps = next ? letters.size() : letters.size() - 1)
        span.spacing = (width - own * span.expansion) / double(gaps);
    double at = 0;
    for (size_t i = 1; i < words.size(); ++i) {
        const std::u16string_view passed = Characters(words[i - 1].first, words[i].first);
        at += faces.Measure(style.face, passed) * span.expansion + span.spacing * double(passed.size());
        if (std::abs(at - (words[i].from - words.front().from) / size) > kMostDrift) return {};
    }
    if ((words.size() > 1 || next) && std::abs(span.spacing) > kMostSpacing) return {};
    span.spacing *= size / span.size;
    return span;
}

std::optional<Text> Line::TextOf(std::span<const Piece> words, Faces& faces) const {
    const Style& style = styles.front();
    Text text{origin + Direction(style.along) * words.front().from, {}, style.along, style.up};
    while (!words.empty()) {
        const auto end =
            std::ranges::find_if(words, [&](const Piece& each) { return each.style != words[0].style; });
        const auto alike = words.first(size_t(end - words.begin()));
        words = words.subspan(alike.size());
        const std::optional<TextSpan> span = SpanOf(alike, words.empty() ? nullptr : &words.front(), faces);
        if (!span) return {};
        text.spans.push_back(*span);
    }
    return text;
}

std::vector<Text> Line::Texts(Faces& faces) const {
    constexpr size_t kMostWords = 60;
    std::vector<Text> texts;
    for (std::span<const Piece> rest = pieces; !rest.empty();) {
        size_t count = std::min(rest.size(), kMostWords);
        std::optional<Text> text;
        while (!(text = TextOf(rest.first(count), faces))) --count;
        texts.push_back(std::move(*text));
        rest = rest.subspan(count);
    }
    return texts;
}

} // namespace filters

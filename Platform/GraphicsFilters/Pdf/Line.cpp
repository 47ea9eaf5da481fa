#include "Platform/GraphicsFilters/Pdf/Line.h"

namespace filters {
namespace {
// All in ems.
constexpr double kSameLine = 0.02;
constexpr double kMostBlank = 0.8;
constexpr double kLeastBlank = 0.17; // between fonts
constexpr double kLeastGap = 0.05;   // of a blank that the file has; else it lies under a letter
constexpr double kMostKerning = 0.25;
// Cells of a table are often as near to each other as words. Of what comes by another operation these are
// words: with so much between them, or between a blank of the file and what follows it.
constexpr double kUsualBlank = 0.36, kMostBehindBlank = 0.3;
// What even spacing may do: between letters, and to the place of a word. In large letters less is seen.
constexpr double kMostSpacing = 0.06, kMostDrift = 0.1, kMostDriftInPoints = 1.2;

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

std::optional<Line::Place> Line::PlaceOf(Point place, const Style& style, bool isOtherOperation) const {
    constexpr double kSameDirection = 0.01, kMostLarger = 2; // an initial may hang over further lines
    const Style& first = styles.front();
    const double size = style.up.Length() / first.up.Length();
    if (size > kMostLarger || size < 1 / kMostLarger ||
        !IsSame(Direction(first.along), Direction(style.along), kSameDirection) ||
        !IsSame(Direction(first.up), Direction(style.up), kSameDirection))
        return {};
    const Point offset = place - origin;
    const double across = first.along.Across(first.up), em = first.along.Length();
    const double at = offset.Across(first.up) / across * em, height = first.along.Across(offset) / across;
    if (std::abs(height) > kSameLine) return {};
    if (pieces.empty()) return Place{at, 0};
    const double gap = (at - pieces.back().to) / em;
    if (gap < -kMostKerning || gap > kMostBlank) return {};
    // An upright letter stands farther from a leaning one.
    const double least = styles[pieces.back().style].face == style.face ? leastBlank : kLeastBlank;
    if (gap < (blanks.count ? kLeastGap : least)) return Place{at, 0};
    const bool followsBlanks = blanks.count && (at - blanks.to) / em < kMostBehindBlank;
    if (!followsBlanks && isOtherOperation && gap > kUsualBlank) return {};
    return Place{at, followsBlanks ? blanks.count : 1};
}

void Line::AddBlank(Point place, double advance) {
    const Style& style = styles.front();
    blanks = {blanks.count + 1,
              (place - origin).Along(style.along) / style.along.Length() + advance * style.along.Length()};
}

size_t Line::NumberOf(const Style& style) {
    const auto known = std::ranges::find(styles, style);
    if (known != styles.end()) return size_t(known - styles.begin());
    styles.push_back(style);
    return styles.size() - 1;
}

bool Line::Add(Point place, const std::u16string& letters, double advance, const Style& style) {
    const std::optional<Place> found = PlaceOf(place, style, false);
    if (!found) return false;
    characters.append(found->blanks, ' ');
    const size_t number = NumberOf(style);
    if (pieces.empty() || found->blanks || pieces.back().style != number)
        pieces.push_back({characters.size(), 0, found->at, 0, number});
    characters += letters;
    pieces.back().end = characters.size();
    pieces.back().to = found->at + advance * style.along.Length();
    pieces.back().width += advance * style.along.Length();
    blanks = {};
    return true;
}

void Line::AddToLast(const std::u16string& letters) {
    characters += letters;
    pieces.back().end = characters.size();
}

bool Line::Join(const Line& next) {
    if (next.blanksBefore) blanks = {blanks.count + next.blanksBefore, INFINITY};
    const std::optional<Place> found =
        next.followsShape ? std::nullopt : PlaceOf(next.origin, next.styles.front(), true);
    if (!found) return false;
    characters.append(found->blanks, ' ');
    const size_t shift = characters.size();
    characters += next.characters;
    for (const Piece& piece : next.pieces) {
        const size_t number = NumberOf(next.styles[piece.style]);
        const bool isFirst = &piece == &next.pieces.front();
        if (!isFirst || found->blanks || pieces.back().style != number)
            pieces.push_back({shift + piece.first, 0, found->at + piece.from, 0, number});
        pieces.back().end = shift + piece.end;
        pieces.back().to = found->at + piece.to;
        pieces.back().width += piece.width;
    }
    blanks = {next.blanks.count, found->at + next.blanks.to};
    return true;
}

Box Line::Bounds() const {
    const Style& style = styles.front();
    const Point end = Direction(style.along) * pieces.back().to;
    double size = 0;
    for (const Style& each : styles) size = std::max(size, each.up.Length());
    Box bounds;
    for (const double height : {-0.2, 0.75}) // clips may be as high as the line
        for (const Point side : {Point{}, end})
            bounds.Include(origin + side + Direction(style.up) * (size * height));
    return bounds;
}

std::u16string_view Line::Characters(size_t first, size_t end) const {
    return std::u16string_view(characters).substr(first, end - first);
}

double Line::NarrownessOf(std::span<const Piece> words, Faces& faces) const {
    double width = 0, own = 0;
    for (const Piece& word : words) {
        const Style& style = styles[word.style];
        width += word.width / (style.Size() * style.scale);
        own += faces.Measure(style.face, Characters(word.first, word.end));
    }
    return own > 0 ? width / own : 1;
}

// Stretched or spaced out, so that the host's font covers what the file's does.
TextSpan Line::Fitted(std::u16string_view letters, std::span<const Piece> words, double width,
                      const Style& style, bool isLast, Faces& faces) const {
    constexpr double kLeastExpansion = 0.11; // the importer takes less for none
    const double size = style.Size() * style.scale, stretch = style.along.Length() / style.Size();
    const double own = faces.Measure(style.face, letters);
    width /= size;
    TextSpan span{std::u16string(letters), style.face, style.up.Length() * style.scale, style.colour};
    if (std::abs(stretch - 1) > kLeastExpansion) span.expansion = stretch;
    const double narrowness = !words.empty() ? NarrownessOf(words, faces) : own > 0 ? width / own : 1;
    if (narrowness < std::min(span.expansion, 1.0) - kLeastExpansion)
        span.expansion = std::max(narrowness, kLeastExpansion);
    if (const size_t gaps = letters.size() - isLast)
        span.spacing = (width - own * span.expansion) / double(gaps) * size / span.size;
    return span;
}

// None when words would drift from their places.
std::optional<TextSpan> Line::SpanOf(std::span<const Piece> words, const Piece* next, Faces& faces) const {
    const Style& style = styles[words.front().style];
    const double start = words.front().from, size = style.Size() * style.scale;
    const TextSpan span = Fitted(Characters(words.front().first, next ? next->first : words.back().end),
                                 words, (next ? next->from : words.back().to) - start, style, !next, faces);
    const double spacing = span.spacing * span.size / size;
    const auto widthOf = [&](size_t first, size_t end) {
        const std::u16string_view letters = Characters(first, end);
        return faces.Measure(style.face, letters) * span.expansion + spacing * double(letters.size());
    };
    const double mostDrift = std::min(kMostDrift, kMostDriftInPoints / size);
    const auto drifts = [&](double at, double place) {
        return std::abs(at - (place - start) / size) > mostDrift;
    };
    double at = 0;
    for (const Piece& word : words) {
        const bool isLast = &word == &words.back();
        if (drifts(at, word.from) ||
            (!(isLast && !next) && drifts(at + widthOf(word.first, word.end), word.to)))
            return {};
        if (!isLast) at += widthOf(word.first, (&word)[1].first);
    }
    if ((words.size() > 1 || next) && std::abs(spacing) > kMostSpacing) return {};
    return span;
}

Text Line::TextOf(Faces& faces) const {
    constexpr size_t kMostWords = 60; // of a span
    Text text{origin + Direction(styles.front().along) * pieces.front().from,
              {},
              styles.front().along,
              styles.front().up};
    for (std::span<const Piece> rest = pieces; !rest.empty();) {
        const auto end =
            std::ranges::find_if(rest, [&](const Piece& each) { return each.style != rest[0].style; });
        size_t count = std::min(size_t(end - rest.begin()), kMostWords) + 1;
        std::optional<TextSpan> span;
        while (!span && --count > 0)
            span = SpanOf(rest.first(count), count < rest.size() ? &rest[count] : nullptr, faces);
        if (span) {
            text.spans.push_back(std::move(*span));
            rest = rest.subspan(count);
            continue;
        }
        // The blank behind a word is as wide as in the file.
        const Piece &word = rest[0], &next = rest[1];
        const Style& style = styles[word.style];
        const bool hasBlank = word.end < next.first;
        text.spans.push_back(Fitted(Characters(word.first, word.end), rest.first(1),
                                    (hasBlank ? word.to : next.from) - word.from, style, false, faces));
        if (hasBlank)
            text.spans.push_back(
                Fitted(Characters(word.end, next.first), {}, next.from - word.to, style, false, faces));
        rest = rest.subspan(1);
    }
    return text;
}

} // namespace filters

#include "Platform/GraphicsFilters/Support/Lettering.h"

namespace filters {
namespace {
struct Letter {
    char16_t character;
    const TextSpan* span;
    double width;

    bool IsBlank() const { return character <= ' '; }
    bool Fits() const { return span->font; }
};
using Line = std::vector<Letter>;

double WidthOf(std::span<const Letter> letters) {
    double width = 0;
    for (const Letter& letter : letters) width += letter.width;
    return width;
}

std::vector<Line> LinesOf(const Text& text, Faces& faces) {
    const double room = text.frame ? text.frame->Width() : INFINITY;
    std::vector<Line> lines(1);
    double width = 0;
    for (const TextSpan& span : text.spans)
        for (const char16_t character : span.characters) {
            if (character == '\r') {
                lines.emplace_back();
                width = 0;
                continue;
            }
            const Face& face = faces.FaceWith(character, span.face);
            const double own =
                span.size * (faces.LettersOf(face).WidthOf(character) * span.expansion + span.spacing);
            lines.back().push_back({character, &span, own});
            width += own;
            if (width <= room || lines.back().back().IsBlank()) continue;
            const auto blank = std::find_if(lines.back().rbegin(), lines.back().rend(),
                                            [](const Letter& letter) { return letter.IsBlank(); });
            if (blank == lines.back().rend()) continue;
            Line next(blank.base(), lines.back().end());
            lines.back().erase(blank.base() - 1, lines.back().end());
            lines.push_back(std::move(next));
            width = WidthOf(lines.back());
        }
    return lines;
}

class Setter {
public:
    Setter(const Text& text, Faces& faces)
        : text(text), faces(faces), along(text.along * (1 / text.along.Length())),
          up(text.up * (1 / text.up.Length())) {}

    Lettering Set() {
        constexpr double kLineHeight = 1.2;
        double size = 0;
        for (const TextSpan& span : text.spans) size = std::max(size, span.size);
        const bool hangs = text.frame || text.vertical == Text::kTop;
        Point start = text.frame ? Point{text.frame->left, text.frame->top} : text.origin;
        if (hangs) start = start - up * (faces.LettersOf(text.spans[0].face).Ascent() * size);
        const double share = text.horizontal == Text::kLeft ? 0 : text.horizontal == Text::kCentre ? 0.5 : 1;
        for (const Line& line : LinesOf(text, faces)) {
            const double room = text.frame ? text.frame->Width() : 0;
            pen = start + along * ((room - WidthOf(line)) * share);
            SetLine(line);
            start = start - up * (kLineHeight * size);
        }
        return std::move(made);
    }

private:
    void SetLine(std::span<const Letter> line) {
        bool followsText = false;
        while (!line.empty()) {
            const auto end = std::ranges::find_if(line.subspan(1), &Letter::IsBlank);
            const auto word = line.first(size_t(end - line.begin()));
            const bool isText = std::ranges::all_of(word, &Letter::Fits);
            if (isText && !followsText) made.texts.push_back({pen, {}, along, up});
            for (const Letter& letter : word) isText ? AddToText(letter) : AddShape(letter);
            followsText = isText;
            line = line.subspan(word.size());
        }
    }

    void AddToText(const Letter& letter) {
        std::vector<TextSpan>& spans = made.texts.back().spans;
        if (latest != letter.span || spans.empty()) {
            spans.push_back(*letter.span);
            spans.back().characters.clear();
        }
        latest = letter.span;
        spans.back().characters += letter.character;
        pen = pen + along * letter.width;
    }

    void AddShape(const Letter& letter) {
        const TextSpan& span = *letter.span;
        const Point across = along * (span.size * span.expansion), down = up * -span.size;
        Path outline =
            faces.LettersOf(faces.FaceWith(letter.character, span.face)).OutlineOf(letter.character);
        for (Contour& contour : outline.contours)
            for (Point& point : contour.points) point = pen + across * point.x + down * point.y;
        if (!outline.contours.empty()) made.shapes.emplace_back(std::move(outline), span.colour);
        pen = pen + along * letter.width;
    }

    const Text& text;
    Faces& faces;
    const Point along, up;
    Point pen;
    const TextSpan* latest = nullptr;
    Lettering made;
};
} // namespace

Lettering TakeApart(const Text& text, Faces& faces) {
    return Setter(text, faces).Set();
}

} // namespace filters

// Letters that follow each other on a base line, with where each word of the file starts and ends.
#pragma once

#include "Platform/GraphicsFilters/Support/Writer.h"

#include <span>

namespace filters {

class Line {
public:
    struct Style {
        Face face;
        StreamColour colour;
        Point along, up;  // an em on the page
        double scale = 1; // of the face, to be as high as the file's

        // Of leaning letters too.
        double Size() const { return std::abs(along.Across(up)) / along.Length(); }
        bool operator==(const Style& other) const;
    };

    // In ems, the least blank is a gap that isn't one between letters.
    Line(Point origin, Style style, double leastBlank)
        : origin(origin), styles{std::move(style)}, leastBlank(leastBlank) {}

    // False when the letters belong to another line. An advance is in ems.
    bool Add(Point place, const std::u16string& letters, double advance, const Style& style);
    void AddToLast(const std::u16string& letters);
    void AddBlank(Point place, double advance);
    bool Join(const Line& next);

    Box Bounds() const;

    bool followsShape = false; // then it joins nothing
    size_t blanksBefore = 0;

    // With each word in its place.
    Text TextOf(Faces& faces) const;

private:
    // A word, or what has one style of it.
    struct Piece {
        size_t first, end; // characters, without the blank before
        double from, to;   // points from the origin
        size_t style;
        double width = 0; // of its letters in the file's font, without what was put between them
    };

    // How far along the line a place is, and how many blanks lie before it; none for another line.
    struct Place {
        double at;
        size_t blanks;
    };
    std::optional<Place> PlaceOf(Point place, const Style& style, bool isOtherOperation) const;
    size_t NumberOf(const Style& style);
    std::u16string_view Characters(size_t first, size_t end) const;

    // How wide the file's letters are beside those of the host's font.
    double NarrownessOf(std::span<const Piece> words, Faces& faces) const;
    // What a span has to cover: up to the next one where there is one. A blank has no words.
    TextSpan Fitted(std::u16string_view letters, std::span<const Piece> words, double width,
                    const Style& style, bool isLast, Faces& faces) const;
    std::optional<TextSpan> SpanOf(std::span<const Piece> words, const Piece* next, Faces& faces) const;

    Point origin;
    std::vector<Style> styles;
    double leastBlank;
    std::u16string characters;
    std::vector<Piece> pieces;

    // Those that the file has at the line's end so far.
    struct Blanks {
        size_t count = 0;
        double to = 0; // points from the origin
    } blanks;
};

} // namespace filters

// Letters that follow each other on a base line, with where each word of the file starts and ends.
#pragma once

#include "Platform/GraphicsFilters/Support/Writer.h"

namespace filters {

class Line {
public:
    static constexpr double kLeastBlank = 0.17; // ems; a gap that is a blank

    struct Style {
        Face face;
        StreamColour colour;
        Point along, up;  // an em on the page
        double scale = 1; // of the face, to be as high as the file's

        // Of leaning letters too.
        double Size() const { return std::abs(along.Across(up)) / along.Length(); }
        bool operator==(const Style& other) const;
    };

    Line(Point origin, Style style) : origin(origin), styles{std::move(style)} {}

    // False when the letters belong to another line. An advance is in ems.
    bool Add(Point place, const std::u16string& letters, double advance, const Style& style);
    void AddToLast(const std::u16string& letters);
    void AddBlank() { endsWithBlank = true; }
    bool Join(const Line& next);

    Box Bounds() const;

    bool followsShape = false; // then it joins nothing

    // One text, as far as even spacing keeps the words in their places.
    std::vector<Text> Texts(Faces& faces) const;

private:
    // A word, or what has one style of it.
    struct Piece {
        size_t first, end; // characters, without the blank before
        double from, to;   // points from the origin
        size_t style;
    };

    // How far along the line a place is, and whether letters there follow a blank; none for another line.
    struct Place {
        double at;
        bool followsBlank;
    };
    std::optional<Place> PlaceOf(Point place, const Style& style) const;
    size_t NumberOf(const Style& style);
    std::u16string_view Characters(size_t first, size_t end) const;
    std::optional<Text> TextOf(std::span<const Piece> words, Faces& faces) const;
    std::optional<TextSpan> SpanOf(std::span<const Piece> words, const Piece* next, Faces& faces) const;

    Point origin;
    std::vector<Style> styles;
    std::u16string characters;
    std::vector<Piece> pieces;
    bool endsWithBlank = false;
};

} // namespace filters

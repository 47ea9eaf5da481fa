// The letters of an installed font, by their characters in Unicode. Lengths are in ems, with y downwards.
#pragma once

#include "Platform/GraphicsFilters/Support/Path.h"
#include "Platform/Windows/Gdi.h"

#include <string>

namespace filters {

struct Face {
    std::string family = "Arial";
    bool isBold = false, isItalic = false;

    // Behind the family's name, as the importer understands it.
    std::string StyleName() const;
    friend auto operator<=>(const Face&, const Face&) = default;
};

class Letters {
public:
    explicit Letters(const Face& face);
    Letters(const Letters&) = delete;
    ~Letters();

    bool Has(char16_t character) const;
    double WidthOf(char16_t character); // that of the box for a letter which the font lacks
    Box BoxOf(char16_t character) const;
    double Ascent() const;

    // The line under letters, below the base line.
    struct Line {
        double top, bottom;
    };
    Line Underline() const;

    // From its origin on the base line.
    Path OutlineOf(char16_t character) const;

private:
    WORD GlyphOf(char16_t character, DWORD flags = 0) const;
    GLYPHMETRICS MetricsOf(char16_t character) const;

    const HDC context;
    const HFONT font;
    std::vector<float> widths; // less than 0 while one isn't known
};

} // namespace filters

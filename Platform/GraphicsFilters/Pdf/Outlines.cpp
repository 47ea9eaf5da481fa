#include "Platform/GraphicsFilters/Pdf/Outlines.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace filters {
namespace {
// A font opened anew: on its own faces MuPDF lends FreeType memory only while it draws itself.
class OwnFace {
public:
    OwnFace(fz_context* context, fz_font* font) {
        uint8_t* data = nullptr;
        const size_t size = fz_buffer_storage(context, font->buffer, &data);
        if (FT_Init_FreeType(&library) == 0) FT_New_Memory_Face(library, data, FT_Long(size), 0, &face);
    }
    OwnFace(const OwnFace&) = delete;
    ~OwnFace() { FT_Done_FreeType(library); } // with the face

    FT_Face face = nullptr;

private:
    FT_Library library = nullptr;
};

// MuPDF has no outline of a letter whose hinting program is faulty.
Path UnhintedOutline(fz_context* context, fz_font* font, int glyph, const fz_matrix& matrix, float pen = 0) {
    constexpr int kEm = 1 << 16;
    const OwnFace own(context, font);
    const FT_Face face = own.face;
    if (!face || FT_Set_Char_Size(face, kEm, kEm, 72, 72) != 0 ||
        FT_Load_Glyph(face, FT_UInt(glyph), FT_LOAD_NO_HINTING | FT_LOAD_IGNORE_TRANSFORM) != 0)
        return {};
    if (const auto strength = FT_Pos(pen * kEm); strength > 0) { // which moves the letter, too
        FT_Outline_Embolden(&face->glyph->outline, strength);
        FT_Outline_Translate(&face->glyph->outline, -strength / 2, -strength / 2);
    }
    struct Walk {
        Path path;
        fz_matrix matrix;

        static Walk& Of(void* walk) { return *static_cast<Walk*>(walk); }
        Point At(const FT_Vector* point) const {
            return Mapped(double(point->x) / kEm, double(point->y) / kEm, matrix);
        }
    } walk{{}, matrix};
    FT_Outline_Funcs steps{};
    steps.move_to = [](const FT_Vector* start, void* w) {
        Walk::Of(w).path.MoveTo(Walk::Of(w).At(start));
        return 0;
    };
    steps.line_to = [](const FT_Vector* end, void* w) {
        Walk::Of(w).path.LineTo(Walk::Of(w).At(end));
        return 0;
    };
    steps.conic_to = [](const FT_Vector* control, const FT_Vector* end, void* w) {
        Walk& own = Walk::Of(w);
        const Point from = own.path.End(), middle = own.At(control), to = own.At(end);
        own.path.CurveTo(from + (middle - from) * (2.0 / 3), to + (middle - to) * (2.0 / 3), to);
        return 0;
    };
    steps.cubic_to = [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* end, void* w) {
        Walk& own = Walk::Of(w);
        own.path.CurveTo(own.At(first), own.At(second), own.At(end));
        return 0;
    };
    FT_Outline_Decompose(&face->glyph->outline, &steps, &walk);
    for (Contour& contour : walk.path.contours) contour.Close();
    return std::move(walk.path);
}

class Ink {
public:
    explicit Ink(const Path& letter) : bounds(letter.Bounds()) {
        for (Contour contour : letter.contours) {
            contour.Close();
            polygons.push_back(contour.Flattened());
        }
    }

    // Where it begins and ends by turns at a height, from left to right.
    std::vector<double> EdgesAt(double height) const {
        std::vector<double> edges;
        for (const std::vector<Point>& corners : polygons)
            for (size_t i = 1; i < corners.size(); ++i) {
                const Point from = corners[i - 1], to = corners[i];
                if ((from.y <= height) != (to.y <= height))
                    edges.push_back(from.x + (to.x - from.x) * (height - from.y) / (to.y - from.y));
            }
        std::ranges::sort(edges);
        return edges;
    }

    // At the middles of the columns of a row, when the letter is divided into so many.
    std::vector<bool> Row(int row, int rows, int columns) const {
        const std::vector<double> edges = EdgesAt(bounds.top + (row + 0.5) / rows * bounds.Height());
        std::vector<bool> cells;
        for (int column = 0; column < columns; ++column) {
            const double place = bounds.left + (column + 0.5) / columns * bounds.Width();
            cells.push_back((std::ranges::lower_bound(edges, place) - edges.begin()) % 2 == 1);
        }
        return cells;
    }

private:
    const Box bounds;
    std::vector<std::vector<Point>> polygons;
};
} // namespace

constexpr double kWorkForOutline = 5000;

Path OutlineOf(Session& session, fz_context* context, fz_font* font, int glyph, const fz_matrix& matrix) {
    session.Spend(kWorkForOutline);
    const auto outline =
        Hold(context, fz_drop_path, [&] { return fz_outline_glyph(context, font, glyph, matrix); });
    return outline ? PathOf(context, outline.get(), fz_identity)
                   : UnhintedOutline(context, font, glyph, matrix);
}

Path BoldOutlineOf(Session& session, fz_context* context, fz_font* font, int glyph, const fz_matrix& matrix,
                   float pen) {
    session.Spend(kWorkForOutline);
    return UnhintedOutline(context, font, glyph, matrix, pen);
}

bool IsReadable(fz_context* context, fz_font* font, int glyph) {
    if (Hold(context, fz_drop_path, [&] { return fz_outline_glyph(context, font, glyph, fz_identity); }))
        return true;
    const OwnFace own(context, font);
    return own.face && FT_Load_Glyph(own.face, FT_UInt(glyph), FT_LOAD_NO_SCALE) == 0;
}

double Likeness(const Path& letter, const Path& other) {
    constexpr int kRows = 12, kColumns = 8;
    const Ink ink(letter), others(other);
    int alike = 0;
    for (int row = 0; row < kRows; ++row) {
        const std::vector<bool> here = ink.Row(row, kRows, kColumns),
                                there = others.Row(row, kRows, kColumns);
        for (size_t column = 0; column < kColumns; ++column) alike += here[column] == there[column];
    }
    return double(alike) / (kRows * kColumns);
}

// Right of upwards, over the letter's steep edges.
double LeanOf(const Path& letter) {
    constexpr double kSteep = 2;
    double across = 0, height = 0;
    for (Contour contour : letter.contours) {
        contour.Close();
        const std::vector<Point> corners = contour.Flattened();
        for (size_t i = 1; i < corners.size(); ++i) {
            const Point edge = corners[i] - corners[i - 1];
            if (std::abs(edge.y) < kSteep * std::abs(edge.x)) continue;
            across += edge.y < 0 ? edge.x : -edge.x;
            height += std::abs(edge.y);
        }
    }
    return height > 0 ? across / height : 0;
}

double StemOf(const Path& letter) {
    constexpr int kRows = 12;
    const Ink ink(letter);
    const Box box = letter.Bounds();
    std::vector<double> widths;
    for (int row = 0; row < kRows; ++row) {
        const std::vector<double> edges = ink.EdgesAt(box.top + (row + 0.5) / kRows * box.Height());
        for (size_t i = 1; i < edges.size(); i += 2) widths.push_back(edges[i] - edges[i - 1]);
    }
    if (widths.empty()) return 0;
    const auto middle = widths.begin() + ptrdiff_t(widths.size() / 2);
    std::ranges::nth_element(widths, middle);
    return *middle;
}

int GlyphFor(fz_context* context, fz_font* font, char16_t letter) {
    const auto face = static_cast<FT_Face>(fz_font_ft_face(context, font));
    if (!face) return 0;
    const FT_CharMap inUse = face->charmap;
    const bool isKnown = FT_Select_Charmap(face, FT_ENCODING_UNICODE) == 0;
    const FT_UInt glyph = isKnown ? FT_Get_Char_Index(face, letter) : 0;
    face->charmap = inUse;
    return int(glyph);
}

} // namespace filters

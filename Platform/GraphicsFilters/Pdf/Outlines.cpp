#include "Platform/GraphicsFilters/Pdf/Outlines.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace filters {
namespace {
// MuPDF has no outline of a letter whose hinting program is faulty.
Path UnhintedOutline(fz_context* context, fz_font* font, int glyph, const fz_matrix& matrix) {
    constexpr int kEm = 1 << 16;
    const auto face = static_cast<FT_Face>(fz_font_ft_face(context, font));
    if (!face || FT_Set_Char_Size(face, kEm, kEm, 72, 72) != 0 ||
        FT_Load_Glyph(face, FT_UInt(glyph), FT_LOAD_NO_HINTING | FT_LOAD_IGNORE_TRANSFORM) != 0)
        return {};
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
    double WidthAt(double height) const {
        const std::vector<double> edges = EdgesAt(height);
        double width = 0;
        for (size_t i = 1; i < edges.size(); i += 2) width += edges[i] - edges[i - 1];
        return width;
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

Path OutlineOf(Session& session, fz_context* context, fz_font* font, int glyph, const fz_matrix& matrix) {
    constexpr double kWorkForOutline = 5000;
    session.Spend(kWorkForOutline);
    const auto outline =
        Hold(context, fz_drop_path, [&] { return fz_outline_glyph(context, font, glyph, matrix); });
    return outline ? PathOf(context, outline.get(), fz_identity)
                   : UnhintedOutline(context, font, glyph, matrix);
}

bool HasFeet(const Path& letter) {
    constexpr double kFoot = 0.01, kStem = 0.15, kWider = 1.4;
    const Ink ink(letter);
    return ink.WidthAt(-kFoot) > kWider * ink.WidthAt(-kStem);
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


double LeanOf(const Path& letter) {
    double sum = 0, weight = 0;
    for (Contour contour : letter.contours) {
        contour.Close();
        const std::vector<Point> corners = contour.Flattened();
        for (size_t i = 1; i < corners.size(); ++i) {
            const double x = corners[i].x - corners[i - 1].x, y = corners[i - 1].y - corners[i].y;
            if (std::abs(y) < 2 * std::abs(x)) continue;
            sum += (y > 0 ? x : -x);
            weight += std::abs(y);
        }
    }
    return weight > 0 ? sum / weight : 0;
}

double StemOf(const Path& letter) {
    const Ink ink(letter);
    const Box box = letter.Bounds();
    std::vector<double> runs;
    for (int row = 0; row < 12; ++row) {
        const std::vector<double> edges = ink.EdgesAt(box.top + (row + 0.5) / 12 * box.Height());
        for (size_t i = 1; i < edges.size(); i += 2) runs.push_back(edges[i] - edges[i - 1]);
    }
    if (runs.empty()) return 0;
    std::ranges::sort(runs);
    return runs[runs.size() / 2];
}

} // namespace filters

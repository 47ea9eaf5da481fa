// Filling figures with smooth edges.
#include "Platform/Windows/Gdi/Coverage.h"
#include "Platform/Windows/Gdi/Grid.h"
#include "Platform/Windows/Gdi/Smooth.h"
#include <algorithm>
#include <functional>
#include <span>
#include <utility>

namespace gdi {

namespace {

// A side of a figure, from its upper end to its lower one.
struct Side {
    int top, bottom, start, end;
    int direction;    // 1 when the figure goes down there, -1 up, 0 neither
    int another = -1; // that begins in the same row, by its number; -1 for none
    int64_t slope;    // in 2^32 parts

    Side(GridPoint upper, GridPoint lower, int direction)
        : top(int(upper.y)), bottom(int(lower.y)), start(int(upper.x)), end(int(lower.x)),
          direction(direction),
          slope(direction == 0 ? 0 : ((lower.x - upper.x) << 32) / (lower.y - upper.y)) {}

    int At(int y) const {
        return y <= top ? start : y >= bottom ? end : start + int(((y - top) * slope + (1LL << 31)) >> 32);
    }
};

// What a side has between two heights.
struct Piece {
    const Side* side;
    int from, to;

    Piece(const Side* side, int top, int bottom) : side(side), from(side->At(top)), to(side->At(bottom)) {}
    int Left() const { return std::min(from, to); }
    int Right() const { return std::max(from, to); }
};

template <class Before> void Sort(std::vector<Piece>& pieces, Before&& isBefore) {
    // Most are in order from the row above.
    if (!std::is_sorted(pieces.begin(), pieces.end(), isBefore))
        std::sort(pieces.begin(), pieces.end(), isBefore);
}

// Goes down over the figures, row by row, and finds the sides that part inside from outside. Sides that touch
// in a row make a tangle, which is drawn in bands in which none begins, ends or crosses another.
class Sweep {
public:
    Sweep(const Outline& outline, int fillMode, const RECT& bounds, RowCoverage& coverage)
        : fillMode(fillMode), coverage(coverage) {
        std::vector<int> firstInRow(size_t(bounds.bottom - bounds.top), -1); // of the sides that begin there
        const std::vector<Side> sides = SidesOf(outline, bounds, firstInRow);
        for (int row = bounds.top; row < bounds.bottom; row++) {
            const int top = row * kUnit, bottom = top + kUnit;
            std::erase_if(inRow, [&](const Piece& piece) { return piece.side->bottom <= top; });
            for (Piece& piece : inRow) piece = Piece(piece.side, top, bottom);
            for (int side = firstInRow[size_t(row - bounds.top)]; side >= 0;
                 side = sides[size_t(side)].another)
                inRow.emplace_back(&sides[size_t(side)], top, bottom);
            DrawRow(top);
            coverage.Draw(row);
        }
    }

private:
    static std::vector<Side> SidesOf(const Outline& outline, const RECT& bounds,
                                     std::vector<int>& firstInRow) {
        std::vector<Side> sides;
        sides.reserve(outline.points.size());
        const int top = bounds.top * kUnit, bottom = bounds.bottom * kUnit;
        ForSides(outline, [&](GridPoint from, GridPoint to) {
            const int direction = (from.y < to.y) - (from.y > to.y);
            if (direction < 0) std::swap(from, to);
            if (to.y <= top || from.y >= bottom) return;
            // Level sides count only where they join others in a tangle.
            if (direction == 0 && (from.x == to.x || from.y % kUnit == 0)) return;
            const auto row = size_t(std::max<int64_t>(from.y - top, 0) / kUnit);
            sides.emplace_back(from, to, direction);
            sides.back().another = std::exchange(firstInRow[row], int(sides.size()) - 1);
        });
        return sides;
    }

    void DrawRow(int top) {
        Sort(inRow, [](const Piece& a, const Piece& b) { return a.Left() < b.Left(); });
        winding = 0;
        for (size_t first = 0, end; first < inRow.size(); first = end) {
            int right = inRow[first].Right();
            for (end = first + 1; end < inRow.size() && inRow[end].Left() <= right; end++)
                right = std::max(right, inRow[end].Right());
            const std::span<const Piece> tangle(&inRow[first], end - first);
            if (tangle.size() == 1) {
                Pass(tangle[0], kUnit);
            } else {
                DrawTangle(tangle, top, top + kUnit);
            }
        }
    }

    // Whether each side ends before the next begins, as in a curve that goes down there.
    static bool AreInTurn(std::span<const Piece> tangle) {
        const auto isAbove = [](const Piece& a, const Piece& b) { return a.side->bottom <= b.side->top; };
        const auto isBelow = [](const Piece& a, const Piece& b) { return a.side->top >= b.side->bottom; };
        return std::ranges::adjacent_find(tangle, std::not_fn(isAbove)) == tangle.end() ||
               std::ranges::adjacent_find(tangle, std::not_fn(isBelow)) == tangle.end();
    }

    void DrawInTurn(std::span<const Piece> tangle, int top, int bottom) {
        const int before = winding;
        int atBottom = before;
        for (const Piece& piece : tangle) {
            const int height = std::min(piece.side->bottom, bottom) - std::max(piece.side->top, top);
            if (height == 0) continue;
            winding = before;
            Pass(piece, height);
            if (piece.side->bottom >= bottom) atBottom = winding;
        }
        winding = atBottom;
    }

    void DrawTangle(std::span<const Piece> tangle, int top, int bottom) {
        // Where so many sides meet in a row, nobody sees how exactly they do.
        constexpr size_t kMostExact = 40;
        const bool isExact = tangle.size() <= kMostExact;
        if (isExact && AreInTurn(tangle)) return DrawInTurn(tangle, top, bottom);
        heights.clear();
        if (isExact) {
            for (const Piece& piece : tangle)
                for (const int y : {piece.side->top, piece.side->bottom})
                    if (y > top && y < bottom) heights.push_back(y);
            std::sort(heights.begin(), heights.end());
        } else {
            for (const int quarter : {1, 2, 3}) heights.push_back(top + quarter * kUnit / 4);
        }
        heights.push_back(bottom);

        const int before = winding;
        int y = top;
        for (const int height : heights) {
            while (y < height) {
                int end = height;
                MakeBand(tangle, y, end);
                for (int crossing; isExact && (crossing = FirstCrossing(y, end)) < end;
                     MakeBand(tangle, y, end))
                    end = crossing;
                winding = before;
                for (const Piece& piece : band) Pass(piece, end - y);
                y = end;
            }
        }
    }

    // Takes the sides that cross the middle of the band, from left to right.
    void MakeBand(std::span<const Piece> tangle, int top, int bottom) {
        band.clear();
        for (const Piece& piece : tangle)
            if (2 * piece.side->top < top + bottom && 2 * piece.side->bottom >= top + bottom)
                band.emplace_back(piece.side, top, bottom);
        Sort(band, [](const Piece& a, const Piece& b) {
            const int64_t difference = int64_t(a.from) + a.to - b.from - b.to;
            return difference != 0 ? difference < 0 : a.from < b.from;
        });
    }

    // Where the first sides cross in the band, as far as that is seen; its bottom if they don't.
    int FirstCrossing(int top, int bottom) const {
        const int height = bottom - top;
        int first = bottom;
        for (size_t i = 1; i < band.size(); i++) {
            const int64_t above = band[i - 1].from - band[i].from, below = band[i - 1].to - band[i].to;
            const int64_t overlap = std::max(above, below);
            if (overlap <= 0 || height == 1) continue;
            const int down = int(height * above / (above - below));
            // The triangle that would be drawn wrongly, in halves of the grid's squares and in one pixel.
            const int triangle = int(std::min<int64_t>(overlap, kUnit)) * (above > 0 ? down : height - down);
            if (triangle > kUnit * kUnit / 64) first = std::min(first, top + std::clamp(down, 1, height - 1));
        }
        return first;
    }

    // Goes over a side from left to right.
    void Pass(const Piece& piece, int height) {
        const bool wasInside = winding != 0;
        winding = fillMode == WINDING ? winding + piece.side->direction : !winding;
        if (wasInside != (winding != 0)) coverage.Add(piece.from, piece.to, height, wasInside ? -1 : 1);
    }

    int fillMode;
    RowCoverage& coverage;
    std::vector<Piece> inRow, band;
    std::vector<int> heights;
    int winding = 0; // to the right of what was drawn in this row
};

} // namespace

void FillSmoothly(DeviceContext& dc, const Outline& outline, int fillMode, const Brush& brush) {
    SmoothPainter painter(dc, brush.log.lbColor);
    const RECT bounds = Intersection(Intersection(painter.Bounds(), outline.Box(1)), kGridBounds);
    if (IsEmpty(bounds)) return;
    RowCoverage coverage(painter, bounds.left, bounds.right);
    Sweep(outline, fillMode, bounds, coverage);
}

} // namespace gdi

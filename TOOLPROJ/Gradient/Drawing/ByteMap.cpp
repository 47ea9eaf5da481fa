#include "TOOLPROJ/Gradient/Drawing/ByteMap.h"

#include <cstring>
#include <utility>

namespace {

// A side of a polygon, walked down row by row in whole numbers.
struct Edge {
    int32_t top, bottom, dy;
    int32_t x, step, direction, error, remainder;

    Edge(POINT upper, POINT lower) : top(upper.y), bottom(lower.y), dy(bottom - top), x(upper.x) {
        const int32_t dx = std::abs(lower.x - upper.x);
        direction = upper.x < lower.x ? 1 : -1;
        step = dy < dx ? dx / dy * direction : 0;
        remainder = dy < dx ? dx % dy : dx;
        error = lower.x < upper.x ? 1 - dy : 0;
    }

    void Advance() {
        x += step;
        error += remainder;
        if (error <= 0) return;
        x += direction;
        error -= dy;
    }

    // As many steps at once as lie above the row.
    void BeginAt(int32_t row) {
        const int64_t steps = row - top, errors = error + steps * remainder;
        const int64_t corrections = errors > 0 ? (errors + dy - 1) / dy : 0;
        x += int32_t(steps * step + corrections * direction);
        error = int32_t(errors - corrections * dy);
        top = row;
    }
};

} // namespace

MapPainter::~MapPainter() {
    for (int32_t y = 0; y < map.height; ++y) {
        Write(y, rows[size_t(y)].below);
        Write(y, rows[size_t(y)].above);
    }
}

void MapPainter::Write(int32_t y, Layer& layer) {
    for (const Span& span : layer.spans)
        if (span.left < span.right)
            std::memset(map.Row(y) + span.left, layer.value, size_t(span.right - span.left));
    layer.spans.clear();
}

void MapPainter::FillSpan(int32_t x0, int32_t x1, int32_t y, uint8_t value) {
    y += origin.y;
    const Span span{std::max(std::min(x0, x1) + origin.x, 0),
                    std::min(std::max(x0, x1) + origin.x + 1, map.width)};
    if (y < 0 || y >= map.height || span.left >= span.right) return;
    WaitingRow& row = rows[size_t(y)];
    if (value != row.above.value) {
        Write(y, row.below);
        std::swap(row.below, row.above);
        row.above.value = value;
    }
    std::vector<Span>& covered = row.below.spans;
    for (size_t i = 0, count = covered.size(); i < count; ++i) {
        const Span old = covered[i];
        if (old.right <= span.left || old.left >= span.right) continue;
        covered[i].right = span.left;
        if (old.right > span.right) covered.push_back({span.right, old.right});
    }
    row.above.spans.push_back(span);
}

void MapPainter::FillBox(int32_t y0, int32_t x0, int32_t y1, int32_t x1, uint8_t value) {
    const int32_t last = std::min(std::max(y0, y1), map.height - 1 - origin.y);
    for (int32_t y = std::max(std::min(y0, y1), -origin.y); y <= last; ++y) FillSpan(x0, x1, y, value);
}

void MapPainter::FillEllipse(int32_t y0, int32_t x0, int32_t y1, int32_t x1, uint8_t value) {
    const auto grown = [](int32_t from, int32_t to) -> std::pair<int32_t, int32_t> {
        const int32_t half = std::abs(to - from) / 2;
        return std::minmax({int32_t(from - 0.4 * half), int32_t(to + 0.4 * half)});
    };
    const auto [left, right] = grown(x0, x1);
    const auto [top, bottom] = grown(y0, y1);
    const int32_t a = (right - left) / 2, b = (bottom - top) / 2;
    if (a == 0 || b == 0)
        FillBox(top, left, bottom, right, value);
    else
        FillMidpointEllipse({(left + right) / 2, (top + bottom) / 2}, a, b, value);
}

void MapPainter::FillMidpointEllipse(POINT centre, int32_t a, int32_t b, uint8_t value) {
    const double aa = double(a) * a, bb = double(b) * b;
    const auto fillRow = [&](int32_t x, int32_t y) {
        FillSpan(centre.x - x, centre.x + x, centre.y + y, value);
    };
    const auto fillRows = [&](int32_t x, int32_t y) {
        fillRow(x, -y);
        fillRow(x, y);
    };

    // From the top and the bottom inwards; a row is filled when it has reached its full width.
    double d = aa / 4 - aa * b, px = 0, py = 2 * aa * b;
    int32_t x = 0, y = b, row = b;
    for (;; ++x, px += 2 * bb) {
        d += bb + px;
        if (d >= 0) {
            py -= 2 * aa;
            d -= py;
            --y;
        }
        if (px + 2 * bb >= py) break;
        if (y != row) fillRows(x, std::exchange(row, y));
    }
    fillRows(x, row);

    // From the centre outwards.
    double qx = 2 * bb * a, qy = 0;
    d = bb / 4 - a * bb;
    x = a;
    int32_t k = 0;
    for (;; qy += 2 * aa) {
        fillRow(x, k);
        d += aa + qy;
        if (d >= 0) {
            qx -= 2 * bb;
            d -= qx;
            --x;
        }
        if (2 * aa + qy > qx) break;
        fillRow(x, -++k);
    }
    while (++k < row) fillRows(std::max(x, 0), k); // of a thin ellipse the two parts don't meet
}

void MapPainter::FillPolygon(const std::vector<PixelContour>& contours, uint8_t value) {
    std::vector<Edge> pending, active;
    const int32_t firstRow = -origin.y;
    for (const PixelContour& points : contours)
        for (size_t i = 0; points.size() >= 3 && i < points.size(); ++i) {
            const POINT from = i ? points[i - 1] : points.back(), to = points[i];
            if (from.y == to.y || std::max(from.y, to.y) <= firstRow) continue;
            Edge& edge = pending.emplace_back(from.y < to.y ? Edge(from, to) : Edge(to, from));
            if (edge.top < firstRow) edge.BeginAt(firstRow);
        }
    if (pending.empty()) return;
    std::ranges::sort(pending, std::greater{}, &Edge::top);
    for (int32_t y = pending.back().top; y + origin.y < map.height && pending.size() + active.size() > 0;
         ++y) {
        for (; !pending.empty() && pending.back().top == y; pending.pop_back())
            active.push_back(pending.back());
        std::ranges::sort(active, {}, &Edge::x);
        for (size_t i = 0; i + 1 < active.size(); i += 2) FillSpan(active[i].x, active[i + 1].x, y, value);
        std::erase_if(active, [y](const Edge& edge) { return edge.bottom == y + 1; });
        for (Edge& edge : active) edge.Advance();
    }
}

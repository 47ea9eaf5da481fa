#include "Platform/Windows/Gdi/Scan.h"
#include "Platform/Windows/Gdi/Grid.h"
#include <algorithm>

namespace gdi {

namespace {

int64_t FloorDivide(int64_t value, int64_t by) {
    return value / by - (value % by < 0);
}

// The first pixel at or after a coordinate.
int FirstPixel(int64_t coordinate) {
    return int(FloorDivide(coordinate + kUnit - 1, kUnit));
}

// A value that grows by the same fraction at each step, rounded up without ever losing anything.
class Slope {
public:
    Slope(int64_t start, int64_t step, int64_t divisor)
        : value(FloorDivide(start + divisor - 1, divisor)), rest(start + divisor - 1 - value * divisor),
          step(FloorDivide(step, divisor)), stepRest(step - this->step * divisor), divisor(divisor) {}

    int64_t Next() {
        const int64_t current = value;
        value += step;
        rest += stepRest;
        if (rest >= divisor) {
            rest -= divisor;
            value++;
        }
        return current;
    }

private:
    int64_t value, rest, step, stepRest, divisor;
};

struct Edge {
    GridPoint upper, lower;
    int top, bottom; // rows
    int direction;
};

struct Crossing {
    int x, direction;
};

void AddEdge(std::vector<Edge>& edges, GridPoint from, GridPoint to, const RECT& bounds) {
    const int direction = from.y < to.y ? 1 : -1;
    if (direction < 0) std::swap(from, to);
    const int top = std::max(FirstPixel(from.y), bounds.top);
    const int bottom = std::min(FirstPixel(to.y), bounds.bottom);
    if (top < bottom) edges.push_back({from, to, top, bottom, direction});
}

std::vector<Edge> EdgesOf(const Outline& outline, const RECT& bounds) {
    std::vector<Edge> edges;
    edges.reserve(outline.points.size());
    ForSides(outline, [&](GridPoint from, GridPoint to) { AddEdge(edges, from, to, bounds); });
    return edges;
}

void EmitRow(int y, Crossing* first, Crossing* last, int fillMode, const RunSink& sink) {
    std::sort(first, last, [](const Crossing& a, const Crossing& b) { return a.x < b.x; });
    int winding = 0, left = 0;
    for (const Crossing* crossing = first; crossing < last; crossing++) {
        const bool wasInside = winding != 0;
        winding = fillMode == WINDING ? winding + crossing->direction : !winding;
        if (!wasInside) {
            left = crossing->x;
        } else if (winding == 0 && left < crossing->x) {
            sink(y, left, crossing->x);
        }
    }
}

} // namespace

void ScanInside(const Outline& outline, int fillMode, const RECT& bounds, const RunSink& sink) {
    const std::vector<Edge> edges = EdgesOf(outline, bounds);
    if (edges.empty()) return;
    int top = bounds.bottom, bottom = bounds.top;
    for (const Edge& edge : edges) {
        top = std::min(top, edge.top);
        bottom = std::max(bottom, edge.bottom);
    }
    // Where each row's crossings end, at first their number.
    std::vector<size_t> ends(size_t(bottom - top) + 1);
    for (const Edge& edge : edges) {
        for (int y = edge.top; y < edge.bottom; y++) ends[size_t(y - top) + 1]++;
    }
    for (size_t i = 1; i < ends.size(); i++) ends[i] += ends[i - 1];
    std::vector<Crossing> crossings(ends.back());
    for (const Edge& edge : edges) {
        const int64_t dx = edge.lower.x - edge.upper.x, dy = edge.lower.y - edge.upper.y;
        Slope x(edge.upper.x * dy + (int64_t(edge.top) * kUnit - edge.upper.y) * dx, kUnit * dx, kUnit * dy);
        for (int y = edge.top; y < edge.bottom; y++) {
            const int column = int(std::clamp<int64_t>(x.Next(), bounds.left, bounds.right));
            crossings[ends[size_t(y - top)]++] = {column, edge.direction};
        }
    }
    size_t start = 0;
    for (int y = top; y < bottom; y++) {
        const size_t end = ends[size_t(y - top)];
        EmitRow(y, &crossings[start], crossings.data() + end, fillMode, sink);
        start = end;
    }
}

Area AreaInside(const Outline& outline, int fillMode) {
    constexpr int kLimit = 1 << 17; // far outside of what any screen shows
    std::vector<RECT> rectangles;
    ScanInside(outline, fillMode, {-kLimit, -kLimit, kLimit, kLimit}, [&](int y, int left, int right) {
        if (!rectangles.empty()) {
            RECT& above = rectangles.back();
            if (above.bottom == y && above.left == left && above.right == right) {
                above.bottom++;
                return;
            }
        }
        rectangles.push_back({left, y, right, y + 1});
    });
    return Area(rectangles);
}

namespace {

// The column of the pixel whose diamond (half a pixel to each side) the point lies in. A line has a pixel
// when it leaves its diamond.
bool FindDiamond(GridPoint p, int& column) {
    const int64_t half = kUnit / 2;
    const int64_t x = FloorDivide(p.x + half - 1, kUnit), y = FloorDivide(p.y + half - 1, kUnit);
    const int64_t dx = std::abs(p.x - x * kUnit), dy = std::abs(p.y - y * kUnit);
    column = int(x);
    return dx + dy <= half;
}

} // namespace

int ScanLine(Vector fromPoint, Vector toPoint, const RECT& bounds, const RunSink& sink) {
    GridPoint from = OnGrid(fromPoint), to = OnGrid(toPoint);
    // The line is followed along its longer side, as if that were x, and from left to right.
    const bool steep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
    if (steep) {
        std::swap(from.x, from.y);
        std::swap(to.x, to.y);
    }
    if (from.x == to.x) return 0;
    const bool backwards = to.x < from.x;
    int first, last, column;
    if (backwards) {
        last = FindDiamond(from, column) ? column + 1 : int(FloorDivide(from.x, kUnit)) + 1;
        first = FindDiamond(to, column) ? column + 1 : int(FloorDivide(to.x, kUnit)) + 1;
        std::swap(from, to);
    } else {
        first = FindDiamond(from, column) ? column : FirstPixel(from.x);
        last = FindDiamond(to, column) ? column : FirstPixel(to.x);
    }
    const int length = std::max(0, last - first);
    const int low = steep ? bounds.top : bounds.left, high = steep ? bounds.bottom : bounds.right;
    first = std::max(first, low);
    last = std::min(last, high);
    if (first >= last) return length;

    // Half a pixel less, rounded up, is the nearest row; a tie goes to the upper one.
    const int64_t dx = to.x - from.x, dy = to.y - from.y;
    Slope row((from.y - kUnit / 2) * dx + (int64_t(first) * kUnit - from.x) * dy, kUnit * dy, kUnit * dx);
    if (steep) {
        for (int y = first; y < last; y++) {
            const int x = int(row.Next());
            if (x >= bounds.left && x < bounds.right) sink(y, x, x + 1);
        }
        return length;
    }
    int y = int(row.Next());
    for (int left = first, x = first + 1; x <= last; x++) {
        const int next = x < last ? int(row.Next()) : y + 1;
        if (next != y || x == last) {
            if (y >= bounds.top && y < bounds.bottom) sink(y, left, x);
            left = x;
            y = next;
        }
    }
    return length;
}

} // namespace gdi

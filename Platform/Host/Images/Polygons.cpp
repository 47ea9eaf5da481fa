// The polygon suite: fills polygons into rows of bytes.
#include "Platform/Host/Images/Images.h"
#include "Platform/Host/Tools/Suites.h"

#include <algorithm>
#include <cmath>

namespace {
// The part of the outline between two neighbouring points, downwards.
struct Edge {
    double top, bottom;
    double x, slope; // at the top, and for each unit down
};

// Those that cross the rows from `top` to `bottom`, in units of 1 / scale pixel.
std::vector<Edge> CollectEdges(int32_t count, const POINT* points, double top, double bottom, double scale) {
    std::vector<Edge> edges;
    for (int32_t i = 0; i < count; ++i) {
        const POINT &one = points[i], &other = points[(i + 1) % count];
        const POINT &upper = one.y < other.y ? one : other, &lower = one.y < other.y ? other : one;
        const double from = upper.y / scale, to = lower.y / scale;
        if (from == to || to <= top || from >= bottom) continue;
        edges.push_back({from, to, upper.x / scale, double(lower.x - upper.x) / (lower.y - upper.y)});
    }
    return edges;
}

// Where a horizontal line crosses the outline, from left to right: each second stretch is inside.
void FindCrossings(const std::vector<Edge>& edges, double y, std::vector<double>& crossings) {
    crossings.clear();
    for (const Edge& edge : edges)
        if (edge.top <= y && y < edge.bottom) crossings.push_back(edge.x + (y - edge.top) * edge.slope);
    std::sort(crossings.begin(), crossings.end());
}

Status RenderPolygon(const PixelRect* area, int32_t count, const POINT* points, uint8_t value,
                     const PolygonTarget* target) {
    const std::vector<Edge> edges = CollectEdges(count, points, area->top, area->bottom, 1);
    std::vector<double> crossings;
    for (int32_t row = area->top; row < area->bottom; ++row) {
        FindCrossings(edges, row + 0.5, crossings);
        uint8_t* to = target->topLeft + ptrdiff_t(row - area->top) * target->rowBytes;
        for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
            const double left = std::clamp<double>(crossings[i], area->left, area->right);
            const double right = std::clamp<double>(crossings[i + 1], area->left, area->right);
            for (int32_t x = int32_t(std::ceil(left - 0.5)); x < std::ceil(right - 0.5); ++x)
                to[ptrdiff_t(x - area->left) * target->step] = value;
        }
    }
    return kNoError;
}

Status RenderPolygonSubpixel(const PixelRect* area, int32_t count, const POINT* points, uint8_t value,
                             const PolygonTarget* target) {
    constexpr int32_t kLines = 16; // that each row of pixels is divided into
    const std::vector<Edge> edges = CollectEdges(count, points, area->top, area->bottom, 16);
    const int32_t columns = std::max(area->right - area->left, 0);
    // How much a pixel is covered, as the change against the one before it.
    std::vector<double> changes(size_t(columns) + 2), crossings;
    const auto cover = [&](double from, double sign) {
        const double place = std::clamp<double>(from - area->left, 0, columns);
        const size_t pixel = size_t(place);
        const double rest = double(pixel) + 1 - place;
        changes[pixel] += sign * rest;
        changes[pixel + 1] += sign * (1 - rest);
    };
    for (int32_t row = area->top; row < area->bottom; ++row) {
        std::fill(changes.begin(), changes.end(), 0);
        for (int32_t line = 0; line < kLines; ++line) {
            FindCrossings(edges, row + (line + 0.5) / kLines, crossings);
            for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
                cover(crossings[i], 1.0 / kLines);
                cover(crossings[i + 1], -1.0 / kLines);
            }
        }
        uint8_t* to = target->topLeft + ptrdiff_t(row - area->top) * target->rowBytes;
        double covered = 0;
        for (int32_t x = 0; x < columns; ++x, to += target->step) {
            covered += changes[size_t(x)];
            // Neighbouring shapes may share a pixel, so what is there only grows.
            *to = std::max(*to, uint8_t(std::clamp(covered * value + 0.5, 0.0, 255.0)));
        }
    }
    return kNoError;
}
} // namespace

void BuildPolygonSuite() {
    auto& suite = HostSuite<PolygonRenderSuite>("KTR Image Map Polygon Render", 1);
    suite.RenderPolygon = RenderPolygon;
    suite.RenderPolygonSubpixel = RenderPolygonSubpixel;
}

// The polygon suite: fills polygons into rows of bytes.
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cmath>

namespace {
// The part of the outline between two neighbouring points, downwards.
struct Edge {
    double top, bottom;
    double x, slope; // at the top, and for each unit down
};

// Goes down an outline line by line.
class Scan {
public:
    // Between the rows `top` and `bottom`; the points are in units of 1 / scale pixel.
    Scan(int32_t count, const POINT* points, double top, double bottom, double scale) {
        for (int32_t i = 0; i < count; ++i) {
            const POINT &one = points[i], &other = points[(i + 1) % count];
            const POINT &upper = one.y < other.y ? one : other, &lower = one.y < other.y ? other : one;
            const double from = upper.y / scale, to = lower.y / scale;
            if (from == to || to <= top || from >= bottom) continue;
            edges.push_back(
                {from, to, upper.x / scale, (double(lower.x) - upper.x) / (double(lower.y) - upper.y)});
        }
        std::ranges::sort(edges, {}, &Edge::top);
    }

    // Where a line crosses the outline, from left to right: each second stretch is inside. No line may lie
    // above the one before it.
    const std::vector<double>& CrossingsAt(double y) {
        while (next < edges.size() && edges[next].top <= y) crossed.push_back(edges[next++]);
        std::erase_if(crossed, [y](const Edge& edge) { return edge.bottom <= y; });
        crossings.clear();
        for (const Edge& edge : crossed) crossings.push_back(edge.x + (y - edge.top) * edge.slope);
        std::ranges::sort(crossings);
        return crossings;
    }

private:
    std::vector<Edge> edges, crossed;
    size_t next = 0;
    std::vector<double> crossings;
};

Status RenderPolygon(const PixelRect* area, int32_t count, const POINT* points, uint8_t value,
                     const PolygonTarget* target) {
    Scan scan(count, points, area->top, area->bottom, 1);
    for (int32_t row = area->top; row < area->bottom; ++row) {
        const std::vector<double>& crossings = scan.CrossingsAt(row + 0.5);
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
    Scan scan(count, points, area->top, area->bottom, 16);
    const int32_t columns = std::max(area->right - area->left, 0);
    // How much a pixel is covered, as the change against the one before it.
    std::vector<double> changes(size_t(columns) + 2);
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
            const std::vector<double>& crossings = scan.CrossingsAt(row + (line + 0.5) / kLines);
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

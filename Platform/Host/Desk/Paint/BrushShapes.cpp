#include "Platform/Host/Desk/Paint/BrushShapes.h"

#include <algorithm>
#include <cmath>

BrushShape ComputeBrush(const BrushInfo& info) {
    const double radius = std::max<int>(info.diameter, 1) / 2.0;
    const double flatness = std::clamp<int>(info.roundness, 1, 100) / 100.0;
    const double hardness = std::clamp<int>(info.hardness, 0, 100) / 100.0;
    const double turn = info.angle * M_PI / 180, cosine = std::cos(turn), sine = std::sin(turn);

    // The ellipse's own box; half a pixel less is too little to need one more.
    const auto side = [](double half) { return std::max(int32_t(std::ceil(2 * half - 0.5)), 1); };
    BrushShape shape;
    shape.height = side(radius * std::hypot(sine, cosine * flatness));
    shape.width = side(radius * std::hypot(cosine, sine * flatness));
    shape.pixels.reserve(size_t(shape.height) * size_t(shape.width));
    for (int32_t row = 0; row < shape.height; ++row) {
        for (int32_t column = 0; column < shape.width; ++column) {
            // Angles turn to the left, rows go down.
            const double x = column + 0.5 - shape.width / 2.0, y = shape.height / 2.0 - row - 0.5;
            const double along = x * cosine + y * sine, across = (y * cosine - x * sine) / flatness;
            const double distance = std::hypot(along, across);
            // A soft edge fades from the hard part to the rim; at the rim itself a pixel is covered in part.
            const double core = radius * hardness, fading = radius - core;
            const double rim = std::clamp(radius - distance + 0.5, 0.0, 1.0);
            const double fade =
                distance <= core || fading < 1 ? 1 : std::max(1 - (distance - core) / fading, 0.0);
            shape.pixels.push_back(uint8_t(std::lround(255 * rim * fade * fade * (3 - 2 * fade))));
        }
    }
    return shape;
}

BrushShape ShrinkToFit(const BrushShape& shape, int32_t height, int32_t width) {
    if (shape.height <= height && shape.width <= width) return shape;
    const double factor = std::max(double(shape.height) / height, double(shape.width) / width);
    BrushShape small;
    small.height = std::clamp(int32_t(shape.height / factor), 1, height);
    small.width = std::clamp(int32_t(shape.width / factor), 1, width);
    const auto edge = [](int32_t place, int32_t from, int32_t to) {
        return int32_t(int64_t(place) * from / to);
    };
    for (int32_t row = 0; row < small.height; ++row) {
        for (int32_t column = 0; column < small.width; ++column) {
            int32_t sum = 0, count = 0;
            for (int32_t y = edge(row, shape.height, small.height);
                 y < edge(row + 1, shape.height, small.height); ++y) {
                for (int32_t x = edge(column, shape.width, small.width);
                     x < edge(column + 1, shape.width, small.width); ++x) {
                    sum += shape.pixels[size_t(y * shape.width + x)];
                    ++count;
                }
            }
            small.pixels.push_back(uint8_t(sum / std::max(count, 1)));
        }
    }
    return small;
}

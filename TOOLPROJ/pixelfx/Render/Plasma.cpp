#include "TOOLPROJ/pixelfx/Render/Plasma.h"

#include <algorithm>
#include <vector>

namespace {
constexpr int32_t kRoughness = 3;

uint8_t Limited(int32_t value) {
    return uint8_t(std::clamp(value, 0, 255));
}

class Plasma {
public:
    Plasma(uint32_t seed, int32_t rows, int32_t columns, uint8_t* map)
        : state(seed), rows(rows), columns(columns), map(map) {}

    void Generate() {
        const int32_t base = RandomAverage(193) - 96 + 160;
        if (rows < 3 || columns < 3) { // no room for a grid
            std::fill_n(map, int64_t(rows) * columns, Limited(base));
            return;
        }
        int32_t step = 3;
        while (step < std::min(rows - 1, columns - 1)) step = 2 * step - 1;
        step = step / 2 + 1;
        side = step - 1;
        for (const int32_t row : {0, side})
            for (const int32_t column : {0, side}) At(row, column) = Limited(base + RandomAverage(7) - 3);
        for (; step >= 3; step = step / 2 + 1) {
            FillCentres(step - 1);
            FillEdges(step - 1);
        }
        Stretch();
    }

private:
    uint8_t& At(int32_t row, int32_t column) { return map[int64_t(row) * columns + column]; }

    int32_t Random() {
        state = state * 214013 + 2531011;
        return int32_t(state >> 16 & 0x7FFF);
    }
    // Around the middle of 0 to limit - 1.
    int32_t RandomAverage(int32_t limit) {
        int32_t sum = 0;
        for (int32_t i = 0; i < 6; ++i) sum += Random() % limit;
        return sum / 6;
    }
    int32_t Shift(int32_t cell) { return RandomAverage(kRoughness * cell + 1) - kRoughness * cell / 2; }

    void FillCentres(int32_t cell) {
        for (int32_t top = 0; top < side; top += cell)
            for (int32_t left = 0; left < side; left += cell) {
                const int32_t sum =
                    At(top, left) + At(top, left + cell) + At(top + cell, left) + At(top + cell, left + cell);
                At(top + cell / 2, left + cell / 2) = Limited(sum / 4 + Shift(cell));
            }
    }

    // The middles of a cell's sides, from the two corners and the centres on both sides of each.
    void FillEdges(int32_t cell) {
        const int32_t half = cell / 2;
        for (int32_t top = 0; top < side; top += cell)
            for (int32_t left = 0; left < side; left += cell) {
                const int32_t bottom = top + cell, right = left + cell;
                const int32_t centre = At(top + half, left + half);
                const int32_t topLeft = At(top, left), topRight = At(top, right);
                const int32_t bottomLeft = At(bottom, left), bottomRight = At(bottom, right);
                const auto middle = [&](int32_t corners, bool hasNeighbour, int32_t row, int32_t column) {
                    const int32_t neighbour = hasNeighbour ? At(row, column) : 0;
                    return Limited((centre + corners + neighbour) / (hasNeighbour ? 4 : 3) + Shift(cell));
                };
                At(top + half, left) = middle(topLeft + bottomLeft, left > 0, top + half, left - half);
                if (right >= side) At(top + half, right) = middle(topRight + bottomRight, false, 0, 0);
                At(top, left + half) = middle(topLeft + topRight, top > 0, top - half, left + half);
                if (bottom >= side) At(bottom, left + half) = middle(bottomLeft + bottomRight, false, 0, 0);
            }
    }

    // The grid lies in the map's top left corner; going backwards, nothing is written before it was read.
    void Stretch() {
        if (side >= columns - side && side >= rows - side)
            StretchALittle();
        else
            StretchFar();
    }

    void StretchALittle() {
        for (int32_t column = columns - 1; column >= 0; --column)
            for (int32_t row = rows - 1; row >= 0; --row) {
                const int32_t value = At(side * row / (rows - 1), side * column / (columns - 1));
                At(row, column) = Limited(value + RandomAverage(3) - 1);
            }
    }

    // Evenly both ways; then the values are spread over all levels.
    void StretchFar() {
        const int32_t scale = std::max(rows, columns) - 1;
        std::vector<int32_t> sources;
        for (int32_t column = 0; column < columns; ++column) sources.push_back(side * column / scale);
        for (int32_t row = rows - 1; row >= 0; --row) {
            const uint8_t* from = &At(side * row / scale, 0);
            uint8_t* to = &At(row, 0);
            for (int32_t column = columns - 1; column >= 0; --column)
                to[column] = from[sources[size_t(column)]];
        }
        const int64_t count = int64_t(rows) * columns;
        uint8_t low = 255, high = 0;
        for (int64_t i = 0; i < count; ++i) {
            low = std::min(low, map[i]);
            high = std::max(high, map[i]);
        }
        if (low == high) return;
        uint8_t spread[256];
        for (int32_t value = 0; value < 256; ++value)
            spread[value] = Limited(int32_t(double(value - low) / (high - low) * 255));
        for (int64_t i = 0; i < count; ++i) map[i] = spread[map[i]];
    }

    uint32_t state;
    int32_t rows, columns;
    uint8_t* map;
    int32_t side = 0; // of the grid
};
} // namespace

void GeneratePlasma(uint32_t seed, int32_t rows, int32_t columns, uint8_t* map) {
    Plasma(seed, rows, columns, map).Generate();
}

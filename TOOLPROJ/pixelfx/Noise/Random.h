// Random numbers that a seed repeats: the minimal standard generator, plain and shuffled, and normal deviates
// by the polar method.
#pragma once

#include <cmath>
#include <cstdint>

// A seed for a place. The sequences of neighbouring numbers as they are would keep a constant distance, which
// shows as a pattern.
inline uint32_t ScatterSeed(uint32_t place) {
    place = (place ^ place >> 16) * 0x85ebca6b;
    place = (place ^ place >> 13) * 0xc2b2ae35;
    return place ^ place >> 16;
}

class UniformNoise {
public:
    explicit UniformNoise(uint32_t seed) : state(seed) {}

    uint32_t Next() {
        const uint32_t value = state;
        state = 16807 * (state % 127773) - 2836 * (state / 127773);
        if (state == 0) state = 2147483647;
        return value;
    }

private:
    uint32_t state;
};

// Mean 0, standard deviation 1.
class GaussianNoise {
public:
    // The seed is 0 or below.
    explicit GaussianNoise(int32_t seed) : state(seed == INT32_MIN ? INT32_MAX : seed < 0 ? -seed : 1) {
        for (int32_t step = 39; step >= 0; --step) {
            Advance();
            if (step < 32) table[step] = state;
        }
        latest = table[0];
    }

    double GaussianDeviate() {
        if (hasSpare) {
            hasSpare = false;
            return spare;
        }
        double first, second, square;
        do {
            first = 2 * ShuffledUniform() - 1;
            second = 2 * ShuffledUniform() - 1;
            square = first * first + second * second;
        } while (square >= 1 || square == 0);
        const double factor = std::sqrt(-2 * std::log(square) / square);
        spare = first * factor;
        hasSpare = true;
        return second * factor;
    }

private:
    void Advance() {
        const int32_t part = state / 127773;
        state = 16807 * (state - part * 127773) - 2836 * part;
        if (state < 0) state += 2147483647;
    }
    double ShuffledUniform() {
        Advance();
        const int32_t place = latest / 67108864;
        latest = table[place];
        table[place] = state;
        return std::fmin(latest * 4.656612875245797e-10, 0.99999988);
    }

    int32_t state, latest, table[32];
    double spare = 0;
    bool hasSpare = false;
};

// Chance that is the same for the same seed, with every compiler.
#pragma once

#include <cstdint>
#include <iterator>
#include <random>

class Chance {
public:
    explicit Chance(uint32_t seed) : engine(seed) {}

    int Below(int end) { return end > 0 ? int(engine() % uint32_t(end)) : 0; }
    bool Is(int percent) { return Below(100) < percent; }
    template <class List> const auto& Of(const List& list) {
        return std::data(list)[Below(int(std::size(list)))];
    }

private:
    std::mt19937 engine;
};

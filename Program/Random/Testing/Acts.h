// Acts of scenes by chance, made of what there is at the moment: objects, tools, commands, open palettes.
#pragma once

#include "Platform/Windows/Types.h"

#include <random>
#include <string>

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

// One or more lines that belong together; none when the choice fell on something that can't be used now.
std::string NextAct(Chance& chance);

// For a dialog or a menu that has opened.
std::string NextAnswer(Chance& chance, HWND window);

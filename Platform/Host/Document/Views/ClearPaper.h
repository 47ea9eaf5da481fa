// A picture without paper is to look on white as the page does. So where nothing was drawn, what has a mode
// acts on white, and gets no more opacity than it takes to show that.
#pragma once

#include "Platform/Host/Ground/State.h"

#include <utility>

struct ClearPaper {
    bool isBelow = false;

    class Scope {
    public:
        explicit Scope(bool isBelow) : before(std::exchange(State<ClearPaper>().isBelow, isBelow)) {}
        Scope(const Scope&) = delete;
        ~Scope() { State<ClearPaper>().isBelow = before; }

    private:
        const bool before;
    };
};

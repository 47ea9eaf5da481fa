// A page can be drawn by its inks instead of as it looks: once the three coloured ones, cyan as the lack of
// red and so on, and once black as a grey. What is transparent is so mixed ink by ink. Its look doesn't tell
// them: black may stand alone or with others, and a picture would be seen to end between shapes of the same
// inks.
#pragma once

#include "Platform/Host/Ground/State.h"

#include <utility>

enum class DrawnInks {
    None,
    Colored,
    Black,
    Light // no ink: black where colours of light lie, and white elsewhere
};

struct InkDrawing {
    DrawnInks inks = DrawnInks::None;
    bool hasInks = false, hasLight = false; // among the colours that were drawn so
    bool hasGreys = false;                  // of light, which may do as inks

    class Scope {
    public:
        explicit Scope(DrawnInks inks) : before(std::exchange(State<InkDrawing>().inks, inks)) {}
        Scope(const Scope&) = delete;
        ~Scope() { State<InkDrawing>().inks = before; }

    private:
        const DrawnInks before;
    };
};

// While a renderer without transparency draws, the opacities, masks and transfer modes of objects don't
// count.
#pragma once

#include "Platform/Host/Ground/State.h"

#include <utility>

struct OpaqueDrawing {
    bool isOn = false;

    class Scope {
    public:
        explicit Scope(bool isOn) : before(std::exchange(State<OpaqueDrawing>().isOn, isOn)) {}
        Scope(const Scope&) = delete;
        ~Scope() { State<OpaqueDrawing>().isOn = before; }

    private:
        bool before;
    };
};

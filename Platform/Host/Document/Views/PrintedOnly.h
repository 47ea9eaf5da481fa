// While a page is drawn for an exporter, objects that aren't to be printed are left out, members of groups
// too.
#pragma once

#include "Platform/Host/Ground/State.h"

#include <utility>

struct PrintedOnly {
    bool isOn = false;

    class Scope {
    public:
        explicit Scope(bool isOn) : before(std::exchange(State<PrintedOnly>().isOn, isOn)) {}
        Scope(const Scope&) = delete;
        ~Scope() { State<PrintedOnly>().isOn = before; }

    private:
        const bool before;
    };
};

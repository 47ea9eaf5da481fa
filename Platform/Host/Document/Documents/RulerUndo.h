// Undo of what becomes of the rulers, their unit and zero point, while a file is placed.
//
//     const RulerChange rulers;
//     ... the work ...
//     rulers.Record();
#pragma once

#include "Core/API/Documents.h"

struct Rulers {
    GridRecord grid;
    ShortPoint zeroPoint;
};

class RulerChange {
public:
    RulerChange();
    void Record() const;

private:
    const Rulers before;
};

// What becomes of the rulers, their unit and zero point, when something comes from elsewhere. While a file is
// placed they can change, which is undone with it:
//
//     const RulerChange rulers;
//     ... the work ...
//     rulers.Record();
#pragma once

#include "Core/API/Documents.h"

#include <vector>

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

// Tells the user when objects that came from a document with that unit and scale have dimensions, and the
// current one shows other figures.
void TellOfOtherUnit(const GridRecord& former, const std::vector<ObjectRef>& objects);

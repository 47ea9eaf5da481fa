// Horizontal, vertical and oblique dimensions.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Figure.h"

namespace measure {

namespace linear {
enum PointName {
    kFirst, // the measured points
    kSecond,
    kPlace,        // where the dimension line was put
    kAnchor,       // of the text
    kFirstWitness, // each witness line: its start, where the dimension line meets it, its end
    kFirstFoot,
    kFirstWitnessEnd,
    kSecondWitness,
    kSecondFoot,
    kSecondWitnessEnd,
    kFirstOutside, // the far ends of the outside lines
    kSecondOutside,
    kCount,
};
}

// kDimHorizontal, kDimVertical or kDimOblique.
int16_t LinearBaseKind(int16_t tool);
double LinearMeasure(Point first, Point second, int16_t tool);

// From kFirst, kSecond and kPlace.
Figure LayOutLinear(const Points& points, int16_t subtype, const Style& style);

} // namespace measure

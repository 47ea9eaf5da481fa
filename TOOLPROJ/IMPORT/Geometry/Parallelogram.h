// Shapes that are given by their corners or diameters on the page, as a frame with a skew and a rotation.
#pragma once

#include "TOOLPROJ/IMPORT/Geometry/Points.h"

namespace gdp {

using CFloatRect = DoubleRect;

// In radians, clockwise on the page.
struct CAngle {
    static constexpr double kPi = 3.1415926536;
    double value = 0;

    // From -pi to pi; the two needn't be of length 1.
    static CAngle SetFromSinCos(double sine, double cosine);
    double Degrees() const { return value * 180 / kPi; }

    // As the host gets it: without the fraction.
    Fixed WholeDegrees() const;
};

// From the top of an oval's frame.
struct ArcAngles {
    CAngle start, sweep;
};

// P and R are the ends of the first side, R and Q those of the second.
class CParallelogram {
public:
    CParallelogram(DoublePoint p, DoublePoint q, DoublePoint r);

    // Without width or height, or beyond what numbers hold: there is nothing to draw.
    bool IsDegenerate() const;

    // By which a step downwards also leads to the right.
    double GetSkewFactor() const;

    // From P along the first side; the height is negative when the second side leads upwards from there.
    CFloatRect frame;
    double sinRotation, cosRotation; // of the first side, counter-clockwise
    double sinSkew, cosSkew;         // of the angle at R
    bool verticalFlip;
    DoublePoint cornerP, cornerQ, cornerR;
};

// By its centre, cornerP, and the ends of two conjugate diameters. The frame lies around (0, 0).
class COval : public CParallelogram {
public:
    COval(DoublePoint centre, DoublePoint first, DoublePoint second);

    // The arc between two directions of the page; it turns as the first diameter does towards the second.
    ArcAngles ComputeOvalArc(DoublePoint start, DoublePoint end) const;
};

// The same for a circle, by two vectors of a stream: it turns from the stream's x axis towards its y axis.
ArcAngles ComputeCircularArcAngles(DoublePoint start, DoublePoint end, const CoordMapping& mapping);

} // namespace gdp

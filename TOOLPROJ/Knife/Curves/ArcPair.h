// What the procedures that intersect two arcs share. All of them are built on one step: a line is met with a
// window of an arc by finding the roots of the control points' distances from it.
#pragma once

#include "TOOLPROJ/Knife/Curves/CubicRoots.h"
#include "TOOLPROJ/Knife/Curves/Errors.h"
#include "TOOLPROJ/Knife/Curves/Intersection.h"

namespace knife {

// The arcs of a pair go by their index; so does whatever is kept for each.
constexpr int kA = 0, kB = 1;
constexpr int Other(int arc) {
    return 1 - arc;
}
using SamplePair = std::array<Sample, 2>;
using WindowPair = std::array<Window, 2>;

// The code of a pair of codes, the first of which tells of a line that misses B.
[[noreturn]] inline void FailMissing(int arc, InternalCode missesB) {
    SetEngineError(missesB + (arc == kA));
}

struct Line {
    Point reference, normal; // the normal has length 1

    static Line Across(Point through, Point axis) { return {through, NormalizeVector2(axis)}; }
    static Line Along(Point through, Point direction) { return Across(through, {direction.y, -direction.x}); }
    static Line Vertical(Point through) { return {through, {1, 0}}; }
    static Line Horizontal(Point through) { return {through, {0, 1}}; }
};

enum class Reading {
    kAsGiven,
    kLeftToRight, // reversed where x falls
    kNormalized,  // also mirrored where it then turns from y towards x
};

struct PairedArc : Arc {
    std::array<Point, 4> power; // the coefficients of t^0 to t^3
    bool reversed = false, mirrored = false;
    Window whole; // as it is read

    explicit PairedArc(const Arc& arc);
    void Read(Reading reading);
    Sample EvaluateNormalizedArc(double t) const;
    Sample At(const Window& window, double root) const {
        return EvaluateNormalizedArc(window.ParameterAt(root));
    }
    Box Bounds() const;

    // The turning sign when it is read from left to right: +1 for an arc that lies above its tangents.
    int Bulge() const { return turnSign * xSign; }
};

class ArcPair {
public:
    ArcPair(const Arc& a, const Arc& b, double tolerance, Intersections& found);

    PairedArc& operator[](int arc) { return arcs[arc]; }
    const PairedArc& operator[](int arc) const { return arcs[arc]; }
    void Read(Reading reading);
    WindowPair WholeWindows() const { return {arcs[kA].whole, arcs[kB].whole}; }

    double Tolerance() const { return tolerance; }
    bool Coincide(Point a, Point b) const { return SumNorm(a - b) <= tolerance; }
    bool CoincideInEachAxis(Point a, Point b) const { return MaxNorm(a - b) <= tolerance; }

    CubicRoots Meet(const Line& line, const Window& window) const;

    // The same for a window of an arc, which counts as straight from now on when it lies on the line.
    CubicRoots MeetOrStraighten(const Line& line, int arc, const Window& window);

    // Parameters are those of the present reading.
    void AddIntersection(double a, double b);
    void Record(const SamplePair& at) { AddIntersection(at[kA].t, at[kB].t); }
    void Record(int arc, double t, double otherT) {
        arc == kA ? AddIntersection(t, otherT) : AddIntersection(otherT, t);
    }

private:
    using Meeting = std::array<double, 2>; // parameters of the arcs as given

    Point PointAt(int arc, double t) const { return Evaluate(arcs[arc].p, t).point; }
    bool IsSameMeeting(const Meeting& a, const Meeting& b) const;
    bool IsAtEnd(const Meeting& meeting) const;
    bool RunTogether(const Meeting& from, const Meeting& to) const;
    void Put(int index, const Meeting& meeting);

    std::array<PairedArc, 2> arcs;
    double tolerance;
    Intersections& found;
};

// StraightArcs.cpp
void IntersectStraightArcs(ArcPair& pair);
void IntersectStraightWithCurved(ArcPair& pair, int straight);

// TangentWalks.cpp
void IntersectRisingWithFalling(ArcPair& pair);
void IntersectOppositeTurning(ArcPair& pair);

// ClippingWalks.cpp
void IntersectSameTurning(ArcPair& pair);

// SamplingScan.cpp: the last resort of the walks.
void RunSamplingScan(ArcPair& pair, Reading reading);

} // namespace knife

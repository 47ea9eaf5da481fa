// The box of an object with its nine anchors, which is a parallelogram when the object has a matrix.
#pragma once

#include "TOOLPROJ/kits/drafting/Points.h"
#include "TOOLPROJ/transformpanel/Module.h"

#include <array>

namespace transform {
using namespace drafting;

using Corners = std::array<ZVFixedPoint, 4>; // clockwise from the top left of the object's own frame
using Anchors = std::array<ZVFixedPoint, kAnchorCount>; // named by where they lie on the page

struct Size {
    double width, height;
};

struct Box {
    Corners corners;
    Anchors nine;
    Size size;         // the width is the length of the edge with the smaller angle
    bool isOnlyTurned; // the matrix, if any, leaves the frame its size
    bool isFrameOnItsSide, areAnchorsOnTheirSide;

    // What the palette calls width and height, as those of the object's own frame, and as the ways from the
    // top left anchor to the right and down.
    Size InFrame(Size shown) const { return isFrameOnItsSide ? Turned(shown) : shown; }
    Size BetweenAnchors(Size shown) const { return areAnchorsOnTheirSide ? Turned(shown) : shown; }

private:
    static Size Turned(Size size) { return {size.height, size.width}; }
};

double RoundTo(double value, int decimals);
bool IsSameLength(double first, double second); // at four decimals
double Ratio(double dividend, double divisor);  // 1 when the divisor is 0

double DistanceBetween(ZVFixedPoint from, ZVFixedPoint to);

FixedRect Ordered(const FixedRect& rect);
ZVFixedPoint AnchorPoint(const FixedRect& rect, int16_t index);

// An object's frame before its matrix; for kSelection what all selected objects cover.
FixedRect SelectionBounds(ObjectRef object);

Box BoxOf(const FixedRect& rect, const Matrix* matrix); // null for none
Box BoxOf(ObjectRef object);

// The column and the row of the reference anchor stay, and so do the directions of the edges.
void ReshapeNinePoints(Anchors& nine, Size size, int16_t reference);
void ResizeRectAbout(FixedRect& rect, Fixed width, Fixed height, int16_t reference);

// Moves one coordinate of the reference corner or of the opposite one. Only the corners are right afterwards.
// False, after a message, when the box would have no size.
bool SolveStartEndBox(Anchors& nine, ZVFixedPoint start, ZVFixedPoint end, int16_t reference,
                      bool proportional, ChangeKind kind);

// From the page to the coordinates before the object's matrix.
ZVFixedPoint LocalPoint(ObjectRef object, ZVFixedPoint point);
FixedRect LocalRectFromNinePoints(ObjectRef object, const Anchors& nine);

} // namespace transform

// The builders of shapes. The host works out the bounds of lines, polygons and curves from their points.
#pragma once

#include "TOOLPROJ/IMPORT/Objects/ObjBase.h"

namespace obj {

struct CRoundRect : CObjBase {
    CRoundRect(const FixedRect& bounds, double horizontalRadius, double verticalRadius);
};

struct CLineObj : CObjBase {
    CLineObj(ZVFixedPoint start, ZVFixedPoint end);
};

struct CPolygonObj : CObjBase {
    explicit CPolygonObj(const FixedPoints& points);

    // Repeats the first point, unless the last one does.
    static void ClosePath(FixedPoints& points);
};

// Four points for each segment.
struct CBezierObj : CObjBase {
    explicit CBezierObj(const FixedPoints& points);

    // These draw a straight segment where there is a gap.
    static void ClosePath(FixedPoints& curve);
    static void AppendPath(FixedPoints& curve, const FixedPoints& more);
    static void AppendLine(FixedPoints& curve, ZVFixedPoint to);
};

struct COvalObj : CObjBase {
    explicit COvalObj(const FixedRect& frame);
    explicit COvalObj(const gdp::COval& oval);
};

struct CArcObj : CObjBase {
    // In degrees from the top, clockwise.
    CArcObj(FixedRect oval, Fixed start, Fixed sweep);
    CArcObj(const gdp::COval& oval, const gdp::ArcAngles& angles);
};

} // namespace obj

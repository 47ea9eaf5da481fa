#include "TOOLPROJ/Envelope/Mesh/Mapping.h"

#include "Core/API/ZVTOOL.h"

namespace envelope {

namespace {

constexpr Fixed kTolerance = 255; // around the mesh

// How far a value lies on the way from one to another; 0 when there is no way.
Fixed Share(Fixed value, Fixed from, Fixed to) {
    return from == to ? 0 : host->DivideFixed(Difference(value, from), Difference(to, from));
}

Cubic SegmentOf(const Points& points, size_t segment) {
    const ZVFixedPoint* const first = &points[segment * kSegment];
    return {first[0], first[1], first[2], first[3]};
}

class Mapping {
public:
    explicit Mapping(const Envelope& envelope) : envelope(envelope), grid(envelope.grid) {}

    ZVFixedPoint MapOnePoint(ZVFixedPoint point) const {
        const auto [column, isInColumn] = FindMeshSegment(point, &ZVFixedPoint::h, grid.Top(0), grid.columns);
        const auto [row, isInRow] = FindMeshSegment(point, &ZVFixedPoint::v, grid.Right(0), grid.rows);
        if (!isInColumn && !isInRow) return point;
        const OnSide top = EvaluateHorizontalSegment(grid.Top(column), point.h);
        const OnSide bottom = EvaluateHorizontalSegment(grid.Bottom(column), point.h);
        const auto straightAt = [&](Fixed v) {
            return top.target + Scaled(bottom.target - top.target, Share(v, top.sourceV, bottom.sourceV));
        };
        if (grid.rows == 1) return straightAt(point.v);

        // The piece of the column in this row, bent as the two sides are.
        const Cubic right = SegmentOf(envelope.mesh, grid.Right(row));
        Cubic bent{straightAt(right[0].v), {}, {}, straightAt(right[3].v)};
        PutControlsAtThirds(bent);
        const Fixed leftH = envelope.mesh[grid.Left(row) * kSegment].h;
        const Fixed towardsRight = Share(point.h, leftH, right[0].h),
                    towardsLeft = Share(point.h, right[0].h, leftH);
        for (size_t k = 0; k < kSegment; ++k)
            bent[k] = bent[k] +
                      Scaled(Bulge(grid.Right(row) * kSegment + k, TopRight(), BottomRight()), towardsRight) +
                      Scaled(Bulge(grid.Left(row) * kSegment + 3 - k, TopLeft(), BottomLeft()), towardsLeft);
        return EvaluateCubic(bent, Share(point.v, right[0].v, right[3].v));
    }

private:
    struct OnSide {
        Fixed sourceV;
        ZVFixedPoint target;
    };

    // The corners among the points.
    static size_t TopLeft() { return 0; }
    size_t TopRight() const { return grid.Right(0) * kSegment; }
    size_t BottomRight() const { return grid.Right(grid.rows) * kSegment; }
    size_t BottomLeft() const { return grid.Left(grid.rows - 1) * kSegment; }

    // Control points may lie beside the mesh: the nearest segment goes on for them.
    std::pair<int32_t, bool> FindMeshSegment(ZVFixedPoint point, Fixed ZVFixedPoint::*axis, size_t first,
                                             int32_t count) const {
        const auto endOf = [&](int32_t i) { return envelope.mesh[(first + size_t(i)) * kSegment + 3].*axis; };
        const Fixed value = point.*axis;
        int32_t found = 0;
        while (found + 1 < count && value > Sum(endOf(found), kTolerance)) ++found;
        return {found, value >= Difference(envelope.mesh[first * kSegment].*axis, kTolerance) &&
                           value <= Sum(endOf(found), kTolerance)};
    }

    OnSide EvaluateHorizontalSegment(size_t segment, Fixed h) const {
        const Cubic source = SegmentOf(envelope.mesh, segment);
        Cubic target = SegmentOf(envelope.outline, segment);
        if (envelope.style == kStyleDistort) PutControlsAtThirds(target);
        return {source[0].v, EvaluateCubic(target, Share(h, source[0].h, source[3].h))};
    }

    // How far a point of a side lies from the straight line between that side's corners.
    ZVFixedPoint Bulge(size_t point, size_t top, size_t bottom) const {
        const Points &mesh = envelope.mesh, &outline = envelope.outline;
        const Fixed down = Share(mesh[point].v, mesh[TopLeft()].v, mesh[BottomLeft()].v);
        return outline[point] - (outline[top] + Scaled(outline[bottom] - outline[top], down));
    }

    const Envelope& envelope;
    const Grid grid;
};

} // namespace

void MapPoints(const Envelope& envelope, std::span<ZVFixedPoint> points) {
    if (envelope.style != kStyleDistort && envelope.style != kStyleStraightLine) StraightenControls(points);
    const Mapping mapping(envelope);
    for (size_t i = 0; i < points.size(); ++i)
        points[i] = i > 0 && i % kSegment == 0 ? points[i - 1] : mapping.MapOnePoint(points[i]);
}

} // namespace envelope

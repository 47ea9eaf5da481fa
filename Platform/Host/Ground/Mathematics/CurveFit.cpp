#include "Platform/Host/Ground/Mathematics/CurveFit.h"

#include "Platform/Host/Ground/Mathematics/Arithmetic.h"

#include <span>

namespace {
using Points = std::span<const PlainPoint>;

struct Segment {
    PlainPoint start, control1, control2, end;

    PlainPoint At(double t) const {
        const double u = 1 - t;
        return start * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) +
               end * (t * t * t);
    }
    PlainPoint Speed(double t) const {
        const double u = 1 - t;
        return (control1 - start) * (3 * u * u) + (control2 - control1) * (6 * u * t) +
               (end - control2) * (3 * t * t);
    }
    PlainPoint Acceleration(double t) const {
        return (control2 - control1 * 2 + start) * (6 * (1 - t)) + (end - control2 * 2 + control1) * (6 * t);
    }
};

PlainPoint Direction(PlainPoint way) {
    const double length = way.Length();
    return length ? way * (1 / length) : way;
}

// Where on the curve each point is expected at first: by the length of the way to it, which is also answered.
std::vector<double> PlacesByLength(Points points, double* length) {
    std::vector<double> places{0};
    for (size_t i = 1; i < points.size(); ++i)
        places.push_back(places.back() + (points[i] - points[i - 1]).Length());
    *length = places.back();
    for (double& place : places) place /= *length;
    return places;
}

// The segment with the given directions at its ends that comes nearest to the points (least squares).
Segment NearestSegment(Points points, const std::vector<double>& places, double wayLength,
                       PlainPoint startWay, PlainPoint endWay) {
    const PlainPoint start = points.front(), end = points.back();
    double ss = 0, se = 0, ee = 0, s = 0, e = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        const double t = places[i], u = 1 - t;
        const PlainPoint toStart = startWay * (3 * u * u * t), toEnd = endWay * (3 * u * t * t);
        const PlainPoint rest =
            points[i] - (start * (u * u * u + 3 * u * u * t) + end * (t * t * t + 3 * u * t * t));
        ss += Dot(toStart, toStart);
        se += Dot(toStart, toEnd);
        ee += Dot(toEnd, toEnd);
        s += Dot(toStart, rest);
        e += Dot(toEnd, rest);
    }
    const double determinant = ss * ee - se * se, length = (end - start).Length();
    double startSize = determinant ? (s * ee - e * se) / determinant : 0;
    double endSize = determinant ? (e * ss - s * se) / determinant : 0;
    // Controls that lie behind their ends, on them, or far away make loops and corners.
    if (std::min(startSize, endSize) < length * 1e-6 || std::max(startSize, endSize) > wayLength)
        startSize = endSize = length / 3;
    return {start, start + startWay * startSize, end + endWay * endSize, end};
}

// One step of Newton's method towards the place where the curve is nearest to a point.
double NearerPlace(const Segment& segment, PlainPoint point, double place) {
    const PlainPoint off = segment.At(place) - point, speed = segment.Speed(place);
    const double slope = Dot(speed, speed) + Dot(off, segment.Acceleration(place));
    return slope ? std::clamp(place - Dot(off, speed) / slope, 0.0, 1.0) : place;
}

class Fit {
public:
    explicit Fit(double tolerance) : tolerance(tolerance) {}

    void Add(Points points, PlainPoint startWay, PlainPoint endWay) {
        constexpr int kTries = 5;
        double length;
        std::vector<double> places = PlacesByLength(points, &length);
        size_t worst = 0;
        for (int tried = 0; tried < kTries; ++tried) {
            const Segment segment = NearestSegment(points, places, length, startWay, endWay);
            double furthest = 0;
            for (size_t i = 1; i + 1 < points.size(); ++i) {
                const double off = (segment.At(places[i]) - points[i]).Length();
                if (off <= furthest) continue;
                furthest = off;
                worst = i;
            }
            if (furthest <= tolerance) {
                path.insert(path.end(), {segment.start, segment.control1, segment.control2, segment.end});
                return;
            }
            for (size_t i = 0; i < points.size(); ++i) places[i] = NearerPlace(segment, points[i], places[i]);
        }
        PlainPoint through = Direction(points[worst - 1] - points[worst + 1]);
        if (through.Length() == 0) through = Direction(points[worst - 1] - points[worst]);
        Add(points.first(worst + 1), startWay, through);
        Add(points.subspan(worst), through * -1, endWay);
    }

    std::vector<ZVFixedPoint> path;

private:
    double tolerance;
};
} // namespace

std::vector<ZVFixedPoint> FitCurve(const std::vector<ZVFixedPoint>& points, double tolerance) {
    std::vector<PlainPoint> different;
    for (const PlainPoint point : points)
        if (different.empty() || (point - different.back()).Length() > 0) different.push_back(point);
    if (different.size() < 2) return {};
    Fit fit(tolerance);
    const size_t last = different.size() - 1;
    fit.Add(different, Direction(different[1] - different[0]),
            Direction(different[last - 1] - different[last]));
    return fit.path;
}

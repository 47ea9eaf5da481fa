// Dashes that no line type has.
#include "Platform/GraphicsFilters/Support/Path.h"

#include <array>
#include <numeric>

namespace filters {
namespace {
constexpr double kMostDashes = 20000;

// One segment of a contour, measured.
class Segment {
public:
    explicit Segment(const Point* points) : p(points), isStraight(p[0] == p[1] && p[2] == p[3]) {
        for (size_t i = 1; i <= kSteps; ++i)
            passed[i] = passed[i - 1] + (At(double(i) / kSteps) - At(double(i - 1) / kSteps)).Length();
    }

    double Length() const { return passed.back(); }

    // Adds its part between two distances from its start.
    void AddPart(double from, double to, bool startsDash, Path& dashes) const {
        const double a = Parameter(from), b = Parameter(to);
        if (startsDash) dashes.MoveTo(At(a));
        if (isStraight)
            dashes.LineTo(At(b));
        else
            dashes.CurveTo(Blossom(a, a, b), Blossom(a, b, b), At(b));
    }

private:
    static constexpr size_t kSteps = 16;

    static Point Between(Point a, Point b, double t) { return a + (b - a) * t; }
    Point Blossom(double r, double s, double t) const {
        const Point a = Between(p[0], p[1], r), b = Between(p[1], p[2], r), c = Between(p[2], p[3], r);
        return Between(Between(a, b, s), Between(b, c, s), t);
    }
    Point At(double t) const { return isStraight ? Between(p[0], p[3], t) : Blossom(t, t, t); }

    double Parameter(double distance) const {
        size_t i = 1;
        while (i < kSteps && passed[i] < distance) ++i;
        const double step = passed[i] - passed[i - 1];
        return (double(i - 1) + (step > 0 ? (distance - passed[i - 1]) / step : 0)) / kSteps;
    }

    const Point* p;
    bool isStraight;
    std::array<double, kSteps + 1> passed{};
};

double RoughLength(const Path& path) {
    double length = 0;
    for (const Contour& contour : path.contours)
        for (size_t i = 1; i < contour.points.size(); ++i)
            length += (contour.points[i] - contour.points[i - 1]).Length();
    return length;
}

void CutContour(const Contour& contour, const std::vector<double>& lengths, double phase, Path& dashes) {
    size_t turn = 0; // even in a stroke
    double rest = lengths[0] - phase;
    while (rest < 0) rest += lengths[++turn % lengths.size()];
    bool startsDash = true;
    for (size_t i = 0; i + 3 < contour.points.size(); i += 3) {
        const Segment segment(&contour.points[i]);
        for (double at = 0; at < segment.Length();) {
            const double end = std::min(at + rest, segment.Length());
            if (turn % 2 == 0) segment.AddPart(at, end, startsDash, dashes);
            startsDash = at + rest <= segment.Length();
            rest = startsDash ? lengths[++turn % lengths.size()] : rest - (end - at);
            at = end;
        }
    }
}
} // namespace

std::optional<Path> CutIntoDashes(const Path& path, const std::vector<double>& lengths, double phase) {
    const double period =
        2 * std::accumulate(lengths.begin(), lengths.end(), 0.0); // an odd count comes twice
    if (!std::isnormal(period) || !std::isfinite(phase) || std::ranges::min(lengths) < 0 ||
        !(RoughLength(path) / period * double(lengths.size()) <= kMostDashes))
        return {};
    phase = std::fmod(phase, period);
    if (phase < 0) phase += period;
    Path dashes;
    for (const Contour& contour : path.contours) CutContour(contour, lengths, phase, dashes);
    return dashes;
}

} // namespace filters

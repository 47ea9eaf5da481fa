#include "Platform/Windows/Gdi/Stroke.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace gdi {

double PenWidth(const DeviceContext& dc) {
    const Pen& pen = *dc.now.pen;
    if (pen.kind == OBJ_EXTPEN && !(pen.style & PS_GEOMETRIC)) return 1;
    return std::max(1.0, pen.width * std::sqrt(std::abs(dc.toDevice.Determinant())));
}

std::vector<double> PenDashes(const DeviceContext& dc, bool inPixels) {
    const Pen& pen = *dc.now.pen;
    const DWORD style = pen.style & PS_STYLE_MASK;
    if (style == PS_USERSTYLE) {
        // With an odd number of lengths, what is drawn and what is left out change places each time.
        std::vector<double> dashes(pen.dashes.begin(), pen.dashes.end());
        if (inPixels && pen.style & PS_GEOMETRIC)
            for (double& length : dashes) length *= std::sqrt(std::abs(dc.toDevice.Determinant()));
        if (dashes.size() % 2 == 1) dashes.insert(dashes.end(), pen.dashes.begin(), pen.dashes.end());
        return dashes;
    }
    if (PenWidth(dc) <= 1) {
        switch (style) {
        case PS_DASH:
            return {18, 6};
        case PS_DOT:
            return {3, 3};
        case PS_DASHDOT:
            return {9, 6, 3, 6};
        case PS_DASHDOTDOT:
            return {9, 3, 3, 3, 3, 3};
        case PS_ALTERNATE:
            return {1, 1};
        }
    } else if (pen.kind == OBJ_EXTPEN) {
        const double w = pen.width;
        switch (style) {
        case PS_DASH:
            return {3 * w, w};
        case PS_DOT:
            return {w, w};
        case PS_DASHDOT:
            return {3 * w, w, w, w};
        case PS_DASHDOTDOT:
            return {3 * w, w, w, w, w, w};
        }
    }
    return {};
}

namespace {

using Points = std::vector<Vector>;

// Covers lines with simple pieces that all turn the same way, so that WINDING fills their union.
class Widener {
public:
    Widener(double width, DWORD style, double miterLimit, double roundStep)
        : radius(width / 2), style(style), miterLimit(miterLimit), roundStep(roundStep) {}

    // Points that follow each other differ.
    void Add(const Points& points, bool closed) {
        const size_t count = points.size();
        if (count == 1) {
            const Vector side{0, radius};
            AddCap(points[0], side);
            AddCap(points[0], side * -1);
            return;
        }
        const size_t lines = closed ? count : count - 1;
        for (size_t i = 0; i < lines; i++) {
            const Vector from = points[i], to = points[(i + 1) % count], side = Side(from, to);
            if (strip.empty()) AddToStrip(from, side);
            if (i + 1 == lines && !closed) {
                AddToStrip(to, side);
                EndStrip();
                break;
            }
            const Vector next = points[(i + 2) % count], nextSide = Side(to, next);
            // The last join of a closed figure must fit to where the first strip began.
            if (i + 1 < lines && IsGentle(side, nextSide, std::min(Length(to - from), Length(next - to)))) {
                AddToStrip(to,
                           (side + nextSide) * (radius * radius / (radius * radius + Along(side, nextSide))));
                continue;
            }
            AddToStrip(to, side);
            EndStrip();
            AddJoin(to, side, nextSide);
        }
        if (!closed) {
            AddCap(points[0], Side(points[1], points[0]));
            AddCap(points[count - 1], Side(points[count - 2], points[count - 1]));
        }
    }

    Outline result;

private:
    // From the middle of a line to its edge, a quarter turn from its direction.
    Vector Side(Vector from, Vector to) const {
        const Vector direction = to - from;
        return Vector{-direction.y, direction.x} * (radius / Length(direction));
    }

    static double Along(Vector a, Vector b) { return a.x * b.x + a.y * b.y; }

    // Whether two lines, of which the shorter has that length, can go on in one strip without any join: its
    // inner edge must not fold back.
    bool IsGentle(Vector side, Vector nextSide, double length) const {
        const double cosine = std::min(Along(side, nextSide) / (radius * radius), 1.0); // rounding gives more
        return cosine > 0.9 && radius * std::sqrt((1 - cosine) / (1 + cosine)) < length / 2;
    }

    // Lines that turn little are covered by one strip.
    void AddToStrip(Vector middle, Vector side) {
        strip.push_back(middle + side);
        otherEdge.push_back(middle - side);
    }
    void EndStrip() {
        strip.insert(strip.end(), otherEdge.rbegin(), otherEdge.rend());
        AddPiece(strip);
        strip.clear();
        otherEdge.clear();
    }

    void AddPiece(std::initializer_list<Vector> corners) { AddPiece(Points(corners)); }
    void AddPiece(const Points& corners) {
        double area = 0;
        for (size_t i = 0; i < corners.size(); i++)
            area += Cross(corners[i], corners[(i + 1) % corners.size()]);
        if (area < 0) {
            result.points.insert(result.points.end(), corners.rbegin(), corners.rend());
        } else {
            result.points.insert(result.points.end(), corners.begin(), corners.end());
        }
        result.EndFigure(true);
    }

    // A sector from one side of a line on, over an angle.
    void AddSector(Vector center, Vector side, double angle) {
        const int steps = std::max(1, int(std::ceil(std::abs(angle) / roundStep)));
        Points corners{center};
        for (int i = 0; i <= steps; i++) {
            const double c = std::cos(angle * i / steps), s = std::sin(angle * i / steps);
            corners.push_back(center + Vector{side.x * c - side.y * s, side.x * s + side.y * c});
        }
        AddPiece(corners);
    }

    void AddJoin(Vector at, Vector side, Vector nextSide) {
        const double turn = Cross(side, nextSide), along = Along(side, nextSide);
        if (turn == 0 && along > 0) return;
        // The gap lies on the outer side of the turn.
        const Vector from = turn > 0 ? side * -1 : side, to = turn > 0 ? nextSide * -1 : nextSide;
        const double angle = std::atan2(turn, along);
        if ((style & PS_JOIN_MASK) == PS_JOIN_ROUND) {
            AddSector(at, from, angle);
            return;
        }
        // The corner's length in pen widths, against which the limit is set.
        const double miter = 1 / std::max(std::cos(angle / 2), 1e-9);
        if ((style & PS_JOIN_MASK) == PS_JOIN_MITER && miter <= miterLimit) {
            const Vector middle = from + to;
            AddPiece({at, at + from, at + middle * (radius * miter / Length(middle)), at + to});
        } else {
            AddPiece({at, at + from, at + to});
        }
    }

    void AddCap(Vector end, Vector side) {
        const Vector outwards{side.y, -side.x};
        if ((style & PS_ENDCAP_MASK) == PS_ENDCAP_ROUND) {
            AddSector(end, side, -std::numbers::pi);
        } else if ((style & PS_ENDCAP_MASK) == PS_ENDCAP_SQUARE) {
            AddPiece({end + side, end + side + outwards, end - side + outwards, end - side});
        }
    }

    double radius;
    DWORD style;
    double miterLimit, roundStep;
    Points strip, otherEdge;
};

// The same place, but for rounding. Logical units are whole numbers, or were until they got a matrix.
bool IsSamePlace(Vector a, Vector b) {
    return Length(b - a) < 1e-6;
}

// Calls back with the parts of a figure that are drawn. A dash may end just at a corner.
template <class Callback>
void SplitIntoDashes(Points points, bool closed, const std::vector<double>& dashes, Callback&& part) {
    if (closed) points.push_back(points[0]);
    size_t dash = 0;
    double left = dashes[0];
    Points current{points[0]};
    const auto reach = [&](Vector point) {
        if (!IsSamePlace(current.back(), point)) current.push_back(point);
    };
    for (size_t i = 1; i < points.size(); i++) {
        const Vector from = points[i - 1], to = points[i];
        const double length = Length(to - from);
        double at = 0;
        while (length - at > left) {
            at += left;
            const Vector end = from + (to - from) * (at / length);
            if (dash % 2 == 0) {
                reach(end);
                part(current);
            }
            dash = (dash + 1) % dashes.size();
            left = dashes[dash];
            current = {end};
        }
        left -= length - at;
        if (dash % 2 == 0) reach(to);
    }
    if (dash % 2 == 0 && current.size() > 1) part(current);
}

// Dashes too short to be seen may be more than can be drawn in any time, most of all with wide round ends.
bool HasTooMany(const Points& points, const std::vector<double>& dashes, double pointsOfDash) {
    double length = 0;
    for (size_t i = 1; i < points.size(); i++) length += Length(points[i] - points[i - 1]);
    constexpr double kMostDashes = 100'000, kMostPoints = 2'000'000;
    return length > std::min(kMostDashes, kMostPoints / pointsOfDash) *
                        std::accumulate(dashes.begin(), dashes.end(), 0.0);
}

} // namespace

Outline Widen(const DeviceContext& dc, const Outline& outline) {
    const Pen& pen = *dc.now.pen;
    const double pixels = PenWidth(dc);
    // The pen has its form in logical units: with different scales along the axes, it is wider in one
    // direction.
    const Matrix toDevice = pixels > 1 ? dc.toDevice : Matrix(), fromDevice = toDevice.Inverse();
    const double roundStep = 2 * std::acos(1 - 0.1 / std::max(pixels / 2, 0.5));
    Widener widener(pixels > 1 ? pen.width : 1, pen.style, dc.now.miterLimit, roundStep);

    const std::vector<double> dashes = PenDashes(dc, pixels <= 1);
    size_t start = 0;
    for (const Outline::Figure& figure : outline.figures) {
        Points points;
        for (size_t i = start; i < figure.end; i++) {
            const Vector point = fromDevice(outline.points[i]);
            if (points.empty() || !(point == points.back())) points.push_back(point);
        }
        if (figure.closed && points.size() > 1 && points.front() == points.back()) points.pop_back();
        if (dashes.empty() || HasTooMany(points, dashes, 2 * std::numbers::pi / roundStep)) {
            widener.Add(points, figure.closed && points.size() > 1);
        } else {
            SplitIntoDashes(points, figure.closed, dashes,
                            [&](const Points& part) { widener.Add(part, false); });
        }
        start = figure.end;
    }
    widener.result.Transform(toDevice);
    return std::move(widener.result);
}

} // namespace gdi

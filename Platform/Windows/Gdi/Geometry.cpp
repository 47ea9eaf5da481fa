#include "Platform/Windows/Gdi/Geometry.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace gdi {

double Length(Vector v) {
    return std::sqrt(v.x * v.x + v.y * v.y);
}

double Cross(Vector a, Vector b) {
    return a.x * b.y - a.y * b.x;
}

int Round(double value) {
    return int(std::floor(Limited(value, 1 << 27) + 0.5));
}

POINT Rounded(Vector v) {
    return {Round(v.x), Round(v.y)};
}

Matrix Matrix::Inverse() const {
    const double determinant = Determinant();
    if (determinant == 0) return {};
    Matrix inverse{yy / determinant, -xy / determinant, -yx / determinant, xx / determinant, 0, 0};
    const Vector shift = inverse.Turned({dx, dy});
    inverse.dx = -shift.x;
    inverse.dy = -shift.y;
    return inverse;
}

Matrix operator*(const Matrix& a, const Matrix& b) {
    const Vector x = b.Turned({a.xx, a.xy}), y = b.Turned({a.yx, a.yy}), shift = b({a.dx, a.dy});
    return {x.x, x.y, y.x, y.y, shift.x, shift.y};
}

Matrix MatrixOf(const XFORM& t) {
    return {t.eM11, t.eM12, t.eM21, t.eM22, t.eDx, t.eDy};
}

void Path::Append(const Path& other) {
    points.insert(points.end(), other.points.begin(), other.points.end());
    types.insert(types.end(), other.types.begin(), other.types.end());
}

void Path::Transform(const Matrix& matrix) {
    for (Vector& point : points) point = matrix(point);
}

RECT Outline::Box(double reach) const {
    if (points.empty()) return {};
    Vector low = points[0], high = low;
    for (Vector p : points) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    const POINT topLeft = Rounded(low - Vector{reach, reach}),
                bottomRight = Rounded(high + Vector{reach, reach});
    return {topLeft.x, topLeft.y, bottomRight.x + 1, bottomRight.y + 1};
}

void Outline::Transform(const Matrix& matrix) {
    for (Vector& point : points) point = matrix(point);
}

// n equal steps stray from the curve by 3/4 of this over n² at most.
static int StepsOf(Vector a, Vector b, Vector c, Vector d) {
    const double bend = std::max(Length(a - b * 2 + c), Length(b - c * 2 + d));
    return std::clamp(int(std::ceil(std::sqrt(bend * 30))), 1, 500);
}

static void FlattenCurve(std::vector<Vector>& points, Vector a, Vector b, Vector c, Vector d) {
    const int steps = StepsOf(a, b, c, d);
    for (int i = 1; i < steps; i++) {
        const double t = double(i) / steps, s = 1 - t;
        points.push_back(a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t));
    }
    points.push_back(d);
}

// Of a curve that is far larger than what is seen: halves of halves, until they are short or lie outside.
static void FlattenSeenPart(std::vector<Vector>& points, Vector a, Vector b, Vector c, Vector d,
                            const RECT& seen, int halvings = 0) {
    constexpr int kFewSteps = 16, kMostHalvings = 40;
    const auto [left, right] = std::minmax({a.x, b.x, c.x, d.x});
    const auto [top, bottom] = std::minmax({a.y, b.y, c.y, d.y});
    if (right < seen.left || left > seen.right || bottom < seen.top || top > seen.bottom)
        return points.push_back(d);
    if (StepsOf(a, b, c, d) <= kFewSteps || halvings == kMostHalvings)
        return FlattenCurve(points, a, b, c, d);
    const auto middle = [](Vector from, Vector to) { return (from + to) * 0.5; };
    const Vector ab = middle(a, b), bc = middle(b, c), cd = middle(c, d), abc = middle(ab, bc),
                 bcd = middle(bc, cd), half = middle(abc, bcd);
    FlattenSeenPart(points, a, ab, abc, half, seen, halvings + 1);
    FlattenSeenPart(points, half, bcd, cd, d, seen, halvings + 1);
}

Outline Flatten(const Path& path, const std::optional<RECT>& seen) {
    constexpr int kManySteps = 250; // a circle of some 6,000 units
    Outline outline;
    outline.points.reserve(path.points.size());
    bool closed = false;
    const auto endFigure = [&] {
        if (outline.points.size() > (outline.figures.empty() ? 0 : outline.figures.back().end)) {
            outline.EndFigure(closed);
        }
    };
    for (size_t i = 0; i < path.points.size(); i++) {
        switch (path.types[i] & ~PT_CLOSEFIGURE) {
        case PT_MOVETO:
            endFigure();
            outline.points.push_back(path.points[i]);
            break;
        case PT_LINETO:
            outline.points.push_back(path.points[i]);
            break;
        case PT_BEZIERTO: {
            const Vector *const from = &path.points[i - 1], a = from[0], b = from[1], c = from[2],
                                d = from[3];
            if (seen && StepsOf(a, b, c, d) > kManySteps)
                FlattenSeenPart(outline.points, a, b, c, d, *seen);
            else
                FlattenCurve(outline.points, a, b, c, d);
            i += 2;
            break;
        }
        }
        closed = path.types[i] & PT_CLOSEFIGURE;
    }
    endFigure();
    return outline;
}

void AddArc(Path& path, Vector topLeft, Vector bottomRight, double start, double sweep, bool continues) {
    const Vector center = (topLeft + bottomRight) * 0.5, radius = (bottomRight - topLeft) * 0.5;
    const auto at = [&](double angle) {
        return Vector{center.x + radius.x * std::cos(angle), center.y + radius.y * std::sin(angle)};
    };
    const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / (std::numbers::pi / 2) - 1e-9)));
    const double step = sweep / pieces, reach = 4.0 / 3 * std::tan(step / 4);
    if (continues) {
        path.LineTo(at(start));
    } else {
        path.MoveTo(at(start));
    }
    for (int i = 0; i < pieces; i++) {
        const double from = start + step * i, to = from + step;
        const auto direction = [&](double angle) {
            return Vector{-radius.x * std::sin(angle), radius.y * std::cos(angle)} * reach;
        };
        path.CurveTo(at(from) + direction(from), at(to) - direction(to), at(to));
    }
}

void AddRoundRectangle(Path& path, Vector topLeft, Vector bottomRight, Vector corner) {
    const Vector size = bottomRight - topLeft;
    corner = {std::min(corner.x, size.x), std::min(corner.y, size.y)};
    const Vector far = bottomRight - corner;
    const Vector corners[] = {{far.x, topLeft.y}, topLeft, {topLeft.x, far.y}, far};
    for (int i = 0; i < 4; i++) {
        const double quarter = std::numbers::pi / 2;
        AddArc(path, corners[i], corners[i] + corner, -quarter * i, -quarter, i > 0);
    }
    path.Close();
}

} // namespace gdi

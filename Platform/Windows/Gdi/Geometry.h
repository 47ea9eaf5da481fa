// Points with fractions, transforms, and figures made of lines and curves.
#pragma once

#include "Platform/Windows/Gdi/Contexts.h"
#include "Platform/Windows/Gdi/Shapes.h"
#include <optional>
#include <vector>

namespace gdi {

struct Vector {
    double x, y;

    friend Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y}; }
    friend Vector operator-(Vector a, Vector b) { return {a.x - b.x, a.y - b.y}; }
    friend Vector operator*(Vector a, double times) { return {a.x * times, a.y * times}; }
    friend bool operator==(Vector, Vector) = default;
};
double Length(Vector v);
double Cross(Vector a, Vector b);

// The absolute value, also of the smallest number there is.
inline int Magnitude(int value) {
    return value == INT32_MIN ? INT32_MAX : value < 0 ? -value : value;
}

// The value, or the limit (or its negative) where it lies beyond that or is no number.
inline double Limited(double value, double limit) {
    return !(value > -limit) ? -limit : value < limit ? value : limit;
}

// Halves are rounded up, as coordinates are. Values that no coordinate can have stop at its limits.
int Round(double value);
POINT Rounded(Vector v);

struct Matrix { // x' = x * xx + y * yx + dx
    double xx = 1, xy = 0, yx = 0, yy = 1, dx = 0, dy = 0;

    Vector operator()(Vector v) const { return {v.x * xx + v.y * yx + dx, v.x * xy + v.y * yy + dy}; }
    // Without the shift, for sizes and directions.
    Vector Turned(Vector v) const { return {v.x * xx + v.y * yx, v.x * xy + v.y * yy}; }
    double Determinant() const { return xx * yy - xy * yx; }
    bool IsUpright() const { return xy == 0 && yx == 0; }
    // Of a matrix that flattens everything, the identity.
    Matrix Inverse() const;
    // Applies a first.
    friend Matrix operator*(const Matrix& a, const Matrix& b);
};
Matrix MatrixOf(const XFORM& transform);

// Figures of lines and cubic curves, in the form that GetPath answers.
struct Path {
    std::vector<Vector> points;
    std::vector<BYTE> types;

    void MoveTo(Vector to) { Add(to, PT_MOVETO); }
    void LineTo(Vector to) { Add(to, PT_LINETO); }
    void CurveTo(Vector control1, Vector control2, Vector to) {
        Add(control1, PT_BEZIERTO);
        Add(control2, PT_BEZIERTO);
        Add(to, PT_BEZIERTO);
    }
    void Close() {
        if (!types.empty()) types.back() |= PT_CLOSEFIGURE;
    }
    void Append(const Path& other);
    void Transform(const Matrix& matrix);
    bool Empty() const { return points.empty(); }

private:
    void Add(Vector point, int type) {
        points.push_back(point);
        types.push_back(BYTE(type));
    }
};

// Figures of straight lines only.
struct Outline {
    struct Figure {
        size_t end; // the place after its last point
        bool closed;
    };
    std::vector<Vector> points;
    std::vector<Figure> figures;

    void EndFigure(bool closed) { figures.push_back({points.size(), closed}); }
    // The whole units that it touches, with some more around it.
    RECT Box(double reach = 0) const;
    void Transform(const Matrix& matrix);
};

// Curves become lines that stray from them by less than a fortieth of a unit. With what is seen, parts of
// very large ones that lie outside may be any lines there.
Outline Flatten(const Path& path, const std::optional<RECT>& seen = {});

// A part of the ellipse that fills a box, from an angle on over a sweep (radians, clockwise where y goes
// down). Continues the path with a line when it has a figure open, as told.
void AddArc(Path& path, Vector topLeft, Vector bottomRight, double start, double sweep, bool continues);

// The corner is that of an ellipse: its whole width and height.
void AddRoundRectangle(Path& path, Vector topLeft, Vector bottomRight, Vector corner);

} // namespace gdi

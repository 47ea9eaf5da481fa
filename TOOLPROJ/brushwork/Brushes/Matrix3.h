// Matrices of 3 x 3 doubles for row vectors (x, y, 1), and resampling through them.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Pixels.h"

#include <span>

using Matrix3 = std::array<double, 9>;
struct DoublePoint {
    double x, y;
};
struct DoubleRect {
    double top, left, bottom, right;
};

DoublePoint TransformPointByMatrix(DoublePoint point, const Matrix3& matrix);
void TransformPointsByMatrix(const Matrix3& matrix, std::span<DoublePoint> points);
DoubleRect ComputePointsBounds(std::span<const DoublePoint> points); // of one or more

Matrix3 TranslateMatrix3(Matrix3 matrix, double dx, double dy); // after what the matrix does
Matrix3 InvertMatrix3(const Matrix3& matrix);                   // of one that has an inverse

// Each pixel of the destination takes the sample that the matrix maps it to, or the nearest one at the
// source's edge. Both begin at 0, 0.
void ResamplePlaneByMatrix(Rows source, SIZE sourceSize, const Matrix3& destinationToSource,
                           OutRows destination, SIZE destinationSize);

#include "TOOLPROJ/brushwork/Brushes/Matrix3.h"

DoublePoint TransformPointByMatrix(DoublePoint point, const Matrix3& m) {
    const DoublePoint mapped{point.x * m[0] + point.y * m[3] + m[6], point.x * m[1] + point.y * m[4] + m[7]};
    const double w = point.x * m[2] + point.y * m[5] + m[8];
    return w == 0 ? mapped : DoublePoint{mapped.x / w, mapped.y / w};
}

void TransformPointsByMatrix(const Matrix3& matrix, std::span<DoublePoint> points) {
    for (DoublePoint& point : points) point = TransformPointByMatrix(point, matrix);
}

DoubleRect ComputePointsBounds(std::span<const DoublePoint> points) {
    DoubleRect bounds{points[0].y, points[0].x, points[0].y, points[0].x};
    for (const auto& [x, y] : points)
        bounds = {std::min(bounds.top, y), std::min(bounds.left, x), std::max(bounds.bottom, y),
                  std::max(bounds.right, x)};
    return bounds;
}

Matrix3 TranslateMatrix3(Matrix3 matrix, double dx, double dy) {
    matrix[6] += dx;
    matrix[7] += dy;
    return matrix;
}

Matrix3 InvertMatrix3(const Matrix3& matrix) {
    const auto at = [&](size_t row, size_t column) { return matrix[row % 3 * 3 + column % 3]; };
    const auto cofactor = [&](size_t row, size_t column) {
        return at(row + 1, column + 1) * at(row + 2, column + 2) -
               at(row + 1, column + 2) * at(row + 2, column + 1);
    };
    const double determinant =
        at(0, 0) * cofactor(0, 0) + at(0, 1) * cofactor(0, 1) + at(0, 2) * cofactor(0, 2);
    Matrix3 inverse;
    for (size_t i = 0; i < inverse.size(); ++i) inverse[i] = cofactor(i % 3, i / 3) / determinant;
    return inverse;
}

void ResamplePlaneByMatrix(Rows source, SIZE sourceSize, const Matrix3& destinationToSource,
                           OutRows destination, SIZE destinationSize) {
    // Going backwards, a place between two samples belongs to the one before it.
    constexpr double kNudge = 1e-8;
    const auto sample = [](double place, double step, LONG count) {
        return int32_t(std::clamp<double>(step < 0 ? place - kNudge : place, 0, count - 1));
    };
    for (int32_t y = 0; y < destinationSize.cy; ++y) {
        for (int32_t x = 0; x < destinationSize.cx; ++x) {
            const DoublePoint from = TransformPointByMatrix({double(x), double(y)}, destinationToSource);
            *destination.At(y, x).data = *source
                                              .At(sample(from.y, destinationToSource[4], sourceSize.cy),
                                                  sample(from.x, destinationToSource[0], sourceSize.cx))
                                              .data;
        }
    }
}

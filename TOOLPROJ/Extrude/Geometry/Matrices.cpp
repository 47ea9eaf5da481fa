#include "TOOLPROJ/Extrude/Geometry/Matrices.h"

#include <cmath>

namespace extrude {
// Takes the first axis towards the second.
static Matrix4 Turn(int first, int second, double degrees) {
    Matrix4 turn = IdentityMatrix();
    turn.m[first][first] = turn.m[second][second] = std::cos(Radians(degrees));
    turn.m[first][second] = std::sin(Radians(degrees));
    turn.m[second][first] = -turn.m[first][second];
    return turn;
}

Vec3 UnitVector(const Vec3& vector) {
    const double length = std::sqrt(Dot3(vector, vector));
    return length == 0 ? vector : Vec3{vector.x / length, vector.y / length, vector.z / length};
}

Matrix4 IdentityMatrix() {
    return ScaleMatrix({1, 1, 1});
}

Matrix4 MultiplyMatrix(const Matrix4& first, const Matrix4& second) {
    Matrix4 product;
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j)
            for (int k = 0; k < 4; ++k) product.m[i][j] += first.m[i][k] * second.m[k][j];
    return product;
}

void PostMultiply(Matrix4& matrix, const Matrix4& second) {
    matrix = MultiplyMatrix(matrix, second);
}

Vec3 TransformPoint3D(const Vec3& point, const Matrix4& matrix) {
    const auto& m = matrix.m;
    const auto column = [&](int j) {
        return point.x * m[0][j] + point.y * m[1][j] + point.z * m[2][j] + m[3][j];
    };
    return {column(0), column(1), column(2)};
}

Matrix4 TranslationMatrix(const Vec3& offset) {
    return {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {offset.x, offset.y, offset.z, 1}}};
}

Matrix4 ScaleMatrix(const Vec3& factors) {
    return {{{factors.x, 0, 0, 0}, {0, factors.y, 0, 0}, {0, 0, factors.z, 0}, {0, 0, 0, 1}}};
}

Matrix4 RotationMatrixDegrees(const Vec3& angles) {
    return MultiplyMatrix(MultiplyMatrix(Turn(1, 2, angles.x), Turn(0, 1, angles.z)), Turn(2, 0, angles.y));
}

void PostRotate(Matrix4& matrix, const Vec3& degrees) {
    PostMultiply(matrix, RotationMatrixDegrees(degrees));
}

Matrix4 AlignZMatrix(const Vec3& direction) {
    const double across = std::hypot(direction.x, direction.y), length = std::hypot(direction.z, across);
    if (across == 0) return Turn(1, 2, direction.z < 0 ? 180 : 0);
    const double kx = -direction.y / across, ky = direction.x / across; // the axis of the turn
    const double cosine = direction.z / length, sine = across / length, rest = 1 - cosine;
    return {{{kx * kx * rest + cosine, kx * ky * rest, -ky * sine},
             {kx * ky * rest, ky * ky * rest + cosine, kx * sine},
             {ky * sine, -kx * sine, cosine}}};
}

Matrix4 EulerToMatrix(const Vec3& radians) {
    const double ca = std::cos(radians.x), cb = std::cos(radians.y), cc = std::cos(radians.z);
    const double sa = std::sin(radians.x), sb = std::sin(radians.y), sc = std::sin(radians.z);
    return {{{cc * cb, sb * sa * cc - ca * sc, sb * ca * cc + sa * sc, 0},
             {cb * sc, sb * sa * sc + ca * cc, sb * ca * sc - sa * cc, 0},
             {-sb, cb * sa, cb * ca, 0},
             {0, 0, 0, 1}}};
}

Matrix4 EulerDegreesToMatrix(const Vec3& degrees) {
    return EulerToMatrix({Radians(degrees.x), Radians(degrees.y), Radians(degrees.z)});
}

Vec3 MatrixToEuler(const Matrix4& matrix) {
    constexpr double kEdgeOn = 0x1p-48; // below it the first and the last angle turn about one axis
    const auto& m = matrix.m;
    const double across = std::hypot(m[0][0], m[1][0]), second = std::atan2(-m[2][0], across);
    if (across > kEdgeOn) return {std::atan2(m[2][1], m[2][2]), second, std::atan2(m[1][0], m[0][0])};
    return {std::atan2(-m[1][2], m[1][1]), second, 0};
}
} // namespace extrude

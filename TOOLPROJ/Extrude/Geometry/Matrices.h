// Points and matrices of space. Points are row vectors, so that A x B applies A first.
#pragma once

#include <numbers>

namespace extrude {
struct Vec3 {
    double x = 0, y = 0, z = 0;

    bool operator==(const Vec3&) const = default;
    double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
};

inline Vec3 operator-(const Vec3& a, const Vec3& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline double Dot3(const Vec3& a, const Vec3& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
// Of length 1; one without length stays as it is.
Vec3 UnitVector(const Vec3& vector);

// Row by row. The last column is never applied to points.
struct Matrix4 {
    double m[4][4] = {};
};

constexpr double Radians(double degrees) {
    return degrees * std::numbers::pi / 180;
}
constexpr double Degrees(double radians) {
    return radians * 180 / std::numbers::pi;
}

Matrix4 IdentityMatrix();
Matrix4 MultiplyMatrix(const Matrix4& first, const Matrix4& second);
void PostMultiply(Matrix4& matrix, const Matrix4& second);
Vec3 TransformPoint3D(const Vec3& point, const Matrix4& matrix);

Matrix4 TranslationMatrix(const Vec3& offset);
Matrix4 ScaleMatrix(const Vec3& factors);
// About x, then z, then y.
Matrix4 RotationMatrixDegrees(const Vec3& angles);
void PostRotate(Matrix4& matrix, const Vec3& degrees);
// The shortest turn that takes the z axis onto a direction.
Matrix4 AlignZMatrix(const Vec3& direction);

// The three angles that the palette shows.
Matrix4 EulerToMatrix(const Vec3& radians);
Matrix4 EulerDegreesToMatrix(const Vec3& degrees);
Vec3 MatrixToEuler(const Matrix4& matrix);
} // namespace extrude

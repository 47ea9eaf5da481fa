#include "Platform/Host/Ground/Mathematics/Arithmetic.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"

#include <utility>

namespace {
// A matrix in doubles: h' = hh h + vh v + h, v' = hv h + vv v + v.
struct Affine {
    double hh = 1, hv = 0, vh = 0, vv = 1, h = 0, v = 0;

    Affine() = default;
    Affine(double hh, double hv, double vh, double vv, double h, double v)
        : hh(hh), hv(hv), vh(vh), vv(vv), h(h), v(v) {}
    explicit Affine(const Fixed m[9])
        : hh(FromFixed(m[0])), hv(FromFixed(m[1])), vh(FromFixed(m[3])), vv(FromFixed(m[4])),
          h(FromFixed(m[6])), v(FromFixed(m[7])) {}

    void Store(Fixed m[9]) const {
        const Fixed values[9] = {ToFixed(hh), ToFixed(hv), 0,          ToFixed(vh), ToFixed(vv),
                                 0,           ToFixed(h),  ToFixed(v), kFixedOne};
        std::copy(values, values + 9, m);
    }

    Affine Then(const Affine& next) const {
        return {hh * next.hh + hv * next.vh,        hh * next.hv + hv * next.vv,
                vh * next.hh + vv * next.vh,        vh * next.hv + vv * next.vv,
                h * next.hh + v * next.vh + next.h, h * next.hv + v * next.vv + next.v};
    }

    // Of a matrix that flattens everything the inverse leads to 0.
    Affine Inverse() const {
        const double determinant = hh * vv - hv * vh;
        if (determinant == 0) return {0, 0, 0, 0, 0, 0};
        const double a = vv / determinant, b = -hv / determinant, c = -vh / determinant, d = hh / determinant;
        return {a, b, c, d, -(h * a + v * c), -(h * b + v * d)};
    }

    // The same about another centre than the origin.
    Affine About(const ZVFixedPoint& centre) const {
        const Affine toOrigin(1, 0, 0, 1, -FromFixed(centre.h), -FromFixed(centre.v));
        return toOrigin.Then(*this).Then(toOrigin.Inverse());
    }
};

// The inverse is made anew each time: callers write entries of the matrix itself and leave the inverse alone.
void Store(const Affine& affine, Matrix* matrix) {
    affine.Store(matrix->m);
    affine.Inverse().Store(matrix->inverse);
}

void Append(const Affine& next, Matrix* matrix) {
    Store(Affine(matrix->m).Then(next), matrix);
}

void SetIdentityMatrix(Matrix* matrix) {
    Store(Affine(), matrix);
}

void TranslateMatrix(Fixed horizontal, Fixed vertical, Matrix* matrix) {
    Append({1, 0, 0, 1, FromFixed(horizontal), FromFixed(vertical)}, matrix);
}

void ScaleMatrixAbout(const ZVFixedPoint* centre, Fixed horizontal, Fixed vertical, Matrix* matrix) {
    Append(Affine(FromFixed(horizontal), 0, 0, FromFixed(vertical), 0, 0).About(*centre), matrix);
}

void MakeRotationMatrix(Matrix* matrix, Fixed angle, const ZVFixedPoint* centre) {
    const double cosine = std::cos(FromFixed(angle)), sine = std::sin(FromFixed(angle));
    Append(Affine(cosine, -sine, sine, cosine, 0, 0).About(*centre), matrix);
}

void ConcatMatrix(Matrix* matrix, const Matrix* first) {
    Store(Affine(first->m).Then(Affine(matrix->m)), matrix);
}

void InvertMatrix(Matrix* matrix) {
    std::swap(matrix->m, matrix->inverse);
}

void Transform(ZVFixedPoint* points, int32_t count, const Fixed m[9]) {
    const Affine affine(m);
    for (int32_t i = 0; i < count; ++i) {
        const PlainPoint point = points[i];
        points[i] = PlainPoint(affine.hh * point.h + affine.vh * point.v + affine.h,
                               affine.hv * point.h + affine.vv * point.v + affine.v);
    }
}

void TransformPoints(ZVFixedPoint* points, int32_t count, const Matrix* matrix) {
    Transform(points, count, matrix->m);
}
} // namespace

void TransformPoint(ZVFixedPoint* point, const Matrix* matrix) {
    Transform(point, 1, matrix->m);
}

static void InverseTransformPoint(ZVFixedPoint* point, const Matrix* matrix) {
    Transform(point, 1, matrix->inverse);
}

static void TransformFixedRect(FixedRect* rect, const Matrix* matrix) {
    ZVFixedPoint corners[] = {{rect->top, rect->left},
                              {rect->top, rect->right},
                              {rect->bottom, rect->right},
                              {rect->bottom, rect->left}};
    Transform(corners, 4, matrix->m);
    GetPointsBounds(corners, 4, rect);
}

static void ConvertMatrixToDoubles(const Matrix* matrix, double values[18]) {
    std::transform(matrix->m, matrix->m + 9, values, FromFixed);
    std::transform(matrix->inverse, matrix->inverse + 9, values + 9, FromFixed);
}

void BuildMatrices(MathematicsProcs& procs) {
    procs.SetIdentityMatrix = SetIdentityMatrix;
    procs.TranslateMatrix = TranslateMatrix;
    procs.ScaleMatrixAbout = ScaleMatrixAbout;
    procs.MakeRotationMatrix = MakeRotationMatrix;
    procs.ConcatMatrix = ConcatMatrix;
    procs.InvertMatrix = InvertMatrix;
    procs.TransformPoint = TransformPoint;
    procs.InverseTransformPoint = InverseTransformPoint;
    procs.TransformPoints = TransformPoints;
    procs.TransformFixedRect = TransformFixedRect;
    procs.ConvertMatrixToDoubles = ConvertMatrixToDoubles;
}

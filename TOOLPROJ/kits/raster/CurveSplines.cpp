#include "TOOLPROJ/kits/raster/CurveSplines.h"

void ComputeSpline(int32_t n, const double* x, const double* y, double* work, double startSlope,
                   double endSlope, double* y2) {
    constexpr double kSteepest = 9.9e29;
    const auto slope = [&](int32_t i) { return (y[i + 1] - y[i]) / (x[i + 1] - x[i]); };
    const bool isStartFree = startSlope > kSteepest;
    y2[0] = isStartFree ? 0 : -0.5;
    work[0] = isStartFree ? 0 : 3 / (x[1] - x[0]) * (slope(0) - startSlope);
    for (int32_t i = 1; i < n - 1; ++i) {
        const double width = x[i + 1] - x[i - 1];
        const double share = (x[i] - x[i - 1]) / width;
        const double pivot = share * y2[i - 1] + 2;
        y2[i] = (share - 1) / pivot;
        work[i] = (6 * (slope(i) - slope(i - 1)) / width - share * work[i - 1]) / pivot;
    }
    double weight = 0, end = 0;
    if (endSlope <= kSteepest) {
        weight = 0.5;
        end = 3 / (x[n - 1] - x[n - 2]) * (endSlope - slope(n - 2));
    }
    y2[n - 1] = (end - weight * work[n - 2]) / (weight * y2[n - 2] + 1);
    for (int32_t i = n - 2; i >= 0; --i) y2[i] = y2[i] * y2[i + 1] + work[i];
}

double EvaluateSpline(int32_t n, const double* x, const double* y, const double* y2, double t) {
    int32_t low = 0, high = n - 1;
    while (high - low > 1) {
        const int32_t middle = (high + low) / 2;
        (x[middle] > t ? high : low) = middle;
    }
    const double width = x[high] - x[low];
    const double a = (x[high] - t) / width, b = (t - x[low]) / width;
    return a * y[low] + b * y[high] +
           ((a * a * a - a) * y2[low] + (b * b * b - b) * y2[high]) * width * width / 6;
}

// Solves (W + lambda D'D) z = W y, where D takes second differences: a matrix of five diagonals, without
// pivoting.
void SolveCurveSpline(const float* w, const float* y, float* z, float lambda, int32_t count) {
    constexpr int32_t kMost = 513;
    float c[kMost], d[kMost], e[kMost]; // the diagonals of the triangular factor
    const int32_t last = count - 1;
    for (int32_t i = 0; i < count; ++i) {
        const float main = i == 0 || i == last ? 1 : i == 1 || i == last - 1 ? 5 : 6;
        const float beside = i == 0 || i == last - 1 ? -2 : -4;
        d[i] = w[i] + main * lambda;
        z[i] = w[i] * y[i];
        c[i] = beside * lambda;
        if (i >= 1) {
            d[i] -= c[i - 1] * c[i - 1] * d[i - 1];
            z[i] -= c[i - 1] * z[i - 1];
            c[i] -= d[i - 1] * c[i - 1] * e[i - 1];
        }
        if (i >= 2) {
            d[i] -= e[i - 2] * e[i - 2] * d[i - 2];
            z[i] -= e[i - 2] * z[i - 2];
        }
        c[i] /= d[i];
        e[i] = lambda / d[i];
    }
    for (int32_t i = last; i >= 0; --i) {
        z[i] /= d[i];
        if (i + 1 < count) z[i] -= c[i] * z[i + 1];
        if (i + 2 < count) z[i] -= e[i] * z[i + 2];
    }
}

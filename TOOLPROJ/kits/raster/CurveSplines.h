// Smooth curves through points and through tables. They work on the caller's arrays.
#pragma once

#include <cstdint>

// The second derivatives of the cubic curve through n points, at least two, with rising x. A slope of an end
// above 9.9e29 leaves that end straight; `work` has room for n values.
void ComputeSpline(int32_t n, const double* x, const double* y, double* work, double startSlope,
                   double endSlope, double* secondDerivatives);

// The curve's value at t; outside the points the first or last piece goes on.
double EvaluateSpline(int32_t n, const double* x, const double* y, const double* secondDerivatives, double t);

// Smooths a table of 4 to 513 values: each counts by its weight, none at all with 0; the larger lambda, the
// straighter the result.
void SolveCurveSpline(const float* weights, const float* values, float* smoothed, float lambda,
                      int32_t count);

// A Gaussian blur of runs of samples, in integers, with one table lookup for three weights.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

// The middle weight, then those to one side; over the whole kernel they add up to 1.
std::vector<double> MakeGaussianKernel(double radius);

struct KernelTables {
    int32_t weightCount;
    std::vector<uint32_t> weights; // in 1/65536
};
KernelTables BuildKernelTables(const std::vector<double>& weights); // none is negative

// Reads weightCount - 1 samples before the run and weightCount after it. The run may be its own destination;
// with its margins it has 1000 samples at most.
void ConvolveRows(int32_t length, const uint8_t* source, int32_t sourceStep, uint8_t* destination,
                  int32_t destinationStep, const KernelTables& kernel);

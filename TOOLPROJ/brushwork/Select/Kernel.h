// A Gaussian blur of runs of samples, in integers.
#pragma once

#include <cstdint>
#include <vector>

// The middle weight, then those to one side, in 1/65536; over the whole kernel they add up to 1.
std::vector<uint32_t> MakeGaussianKernel(double radius);

// Reads as many samples before and after the run as the kernel has weights beside the middle one. The run may
// be its own destination; with its margins it has 1024 samples at most.
void ConvolveRows(int32_t length, const uint8_t* source, int32_t sourceStep, uint8_t* destination,
                  int32_t destinationStep, const std::vector<uint32_t>& kernel);

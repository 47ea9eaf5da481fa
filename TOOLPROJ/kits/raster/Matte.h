// Pixels laid over white by a mask, and taken off it again. An image with a mask channel keeps its colours
// so.
#pragma once

#include <cstdint>

// One to four interleaved planes a pixel, all by the pixel's one mask byte m; source and destination may be
// the same. Matting gives 255 - m + m x value / 255; with mask 0 it gives white, and 0 comes back.
void MatteRows(int32_t rows, int32_t pixels, int32_t planes, const uint8_t* source, int32_t sourceRowBytes,
               const uint8_t* mask, int32_t maskRowBytes, uint8_t* destination, int32_t destinationRowBytes);
void UnmatteRows(int32_t rows, int32_t pixels, int32_t planes, const uint8_t* source, int32_t sourceRowBytes,
                 const uint8_t* mask, int32_t maskRowBytes, uint8_t* destination,
                 int32_t destinationRowBytes);

// Lays a colour with its coverage under the matted pixels of one plane.
void CompositePlaneRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                        int32_t sourceStep, const uint8_t* mask, int32_t maskRowBytes,
                        const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* destination,
                        int32_t destinationRowBytes, int32_t destinationStep, uint8_t color);

// Rectangles of pixel bytes in the caller's memory.
//
// All routines of the kit take a rectangle the same way: the number of rows, the pixels of a row, the first
// pixel's byte, the distance in bytes from one row to the next (it may be negative) and, where a routine
// allows it, the step from one pixel to the next within a row, so that one plane of interleaved pixels can be
// worked on in place. They keep nothing, allocate nothing and check nothing; calls on separate rectangles may
// run at once.
#pragma once

#include "Core/API/Types.h"

// Answers non-zero when the host did the work; nobody needs to know.
int32_t CopyRows(int32_t rows, int32_t count, const uint8_t* source, int32_t sourceRowBytes,
                 int32_t sourceStep, uint8_t* destination, int32_t destinationRowBytes,
                 int32_t destinationStep);

// Copies whole pixels that lie one after the other. The steps count only for pixels of one byte.
void ReplicateRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                   int32_t sourceStep, uint8_t* destination, int32_t destinationRowBytes,
                   int32_t destinationStep, int32_t bytesPerPixel);

// destination = table[source]; both may be the same rectangle.
void ApplyLookupTable(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                      uint8_t* destination, int32_t destinationRowBytes, const uint8_t* table);

// Cuts an area into at most `limit` bands, along its rows or its columns, and answers their number; `bands`
// has room for the limit. The last bands may be empty.
int32_t SplitIntoBands(int32_t byRows, int32_t limit, const ShortRect* area, ShortRect* bands);

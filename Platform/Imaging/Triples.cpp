#include "Platform/Imaging/Triples.h"

#include "Platform/Windows/Kernel/WideLoops.h"

#include <algorithm>

WIDE_LOOPS void SplitTriples(const uint8_t* __restrict triples, size_t count, uint8_t* __restrict planes) {
    for (size_t x = 0; x < count; ++x) {
        planes[x] = triples[x * 3];
        planes[count + x] = triples[x * 3 + 1];
        planes[count * 2 + x] = triples[x * 3 + 2];
    }
}

WIDE_LOOPS void JoinTriples(const uint8_t* __restrict planes, size_t count, uint8_t* __restrict triples) {
    for (size_t x = 0; x < count; ++x) {
        triples[x * 3] = planes[x];
        triples[x * 3 + 1] = planes[count + x];
        triples[x * 3 + 2] = planes[count * 2 + x];
    }
}

// By way of planes, since compilers don't shuffle bytes in place.
void ReverseTriples(uint8_t* triples, size_t count) {
    constexpr size_t kRun = 1024;
    uint8_t planes[kRun * 3];
    for (size_t done = 0; done < count; done += kRun) {
        const size_t run = std::min(kRun, count - done);
        SplitTriples(triples + done * 3, run, planes);
        std::swap_ranges(planes, planes + run, planes + run * 2);
        JoinTriples(planes, run, triples + done * 3);
    }
}

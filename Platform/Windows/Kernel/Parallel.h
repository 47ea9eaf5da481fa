// Work divided over all cores.
#pragma once

#include <cstdint>

// Calls work(data, i) for each i below the count, in any order and on several threads, and returns when all
// calls have. Inside such work it calls one after the other.
void RunParallel(int32_t count, void (*work)(void* data, int32_t i), void* data);

template <class Work> void ParallelFor(int32_t count, const Work& work) {
    RunParallel(
        count, [](void* data, int32_t i) { (*static_cast<const Work*>(data))(i); }, const_cast<Work*>(&work));
}

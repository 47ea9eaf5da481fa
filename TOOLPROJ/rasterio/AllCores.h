#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <atomic>

// Calls work(i) for each i below the count on all cores, and answers one of the failures if there are any.
template <class Work> Status DoOnAllCores(int32_t count, const Work& work) {
    std::atomic<Status> status{kNoError};
    ParallelFor(count, [&](int32_t i) {
        if (const Status failure = work(i)) status = failure;
    });
    return status;
}

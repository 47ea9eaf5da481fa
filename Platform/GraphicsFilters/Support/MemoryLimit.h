// Libraries build a page in memory before they draw it, and a small file can tell of millions of objects. So
// while a file is read, the program may take some more memory than it has, and no more.
#pragma once

#include <cstdint>
#include <new>
#include <sys/resource.h>

namespace filters {

class MemoryLimit {
public:
    MemoryLimit();
    MemoryLimit(const MemoryLimit&) = delete;
    ~MemoryLimit();

    // What the importer keeps of the drawing needn't come out of that.
    void Raise(double bytes);

    // Whether somebody has asked for too much, and perhaps kept it to himself. Who doesn't take memory with
    // `new` says so.
    static bool IsReached();
    static void Reach();

private:
    rlimit before{};
    double most = 0;
    std::new_handler handler;
};

} // namespace filters

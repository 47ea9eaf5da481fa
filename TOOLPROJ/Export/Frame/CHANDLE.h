// Memory for pixels that the module makes itself. It doesn't move while it is held.
#pragma once

#include <cstdint>
#include <new>
#include <vector>

class CHandle {
public:
    // New bytes are 0. With `keep` the block never shrinks. Null without memory: all stays as it was.
    uint8_t* Resize(size_t size, bool keep) try {
        if (!keep || size > bytes.size()) bytes.resize(size);
        return Deref();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
    void Release() { bytes = std::vector<uint8_t>(); }
    uint8_t* Deref() { return bytes.empty() ? nullptr : bytes.data(); }

private:
    std::vector<uint8_t> bytes;
};

#pragma once

#include "Platform/Imaging/Picture.h"

#include <new>

// Runs a part of the library, whose errors go onto the stack.
template <class Work> int32_t Guard(const Work& work) {
    try {
        work();
        return 0;
    } catch (const ImagingError& error) {
        // What a callback answered it has pushed itself, in more detail.
        int32_t known;
        ReadLibraryErrorCode(0, nullptr, 0, nullptr, &known, nullptr, nullptr);
        if (known == 0) PushLibraryError(__FILE__, __LINE__, error.code, 0, 0);
    } catch (const std::bad_alloc&) {
        PushLibraryError(__FILE__, __LINE__, kImagingNoMemory, 0, 0);
    }
    return 1;
}

// How the class-based modules report failures: thrown by value, caught by reference at the module's entry.
#pragma once

#include "Core/API/Types.h"

#include <exception>

namespace zv {
class ZvException : public std::exception {
public:
    explicit ZvException(int32_t errorCode) : errorCode(errorCode) {}
    const char* what() const noexcept override { return messageText; }

    const char* messageText = nullptr;
    int32_t errorCode;
};

// A block of the host's memory could not be had.
class ZvBadAllocException : public ZvException {
public:
    ZvBadAllocException() : ZvException(kOutOfMemory) {}
};
} // namespace zv

// A failure with a message of the module's string table.
class CToolErrException : public zv::ZvException {
public:
    CToolErrException(int32_t errorCode, int32_t stringId) : ZvException(errorCode), stringId(stringId) {}

    // Valid until the eighth text is loaded after it.
    const char* what() const noexcept override;

    int32_t stringId;
};

// For developers: the owner of an object prints what its data holds, through the caller's procedures.
#pragma once

#include "Core/API/Types.h"

constexpr uint32_t kMsgDumpObject = 235;
struct DumpObjectParams {
    ObjectRef object;
    void (*printText)(const char* text);
    void (*printNumber)(int32_t value);
    void (*printFixed)(Fixed value);
    void (*printFlags)(uint32_t value);
    void (*endLine)();
};

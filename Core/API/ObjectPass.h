// The host's walk through a document's objects, in which modules bring what they keep with them up to date.
//
// At kNotifyObjectPassBegin a module adds an entry with a handler of its own to the block. Each handler then
// gets kNotifyObjectPassObject for every object that lies directly on a layer. At kNotifyObjectPassEnd the
// module disposes of its handler.
#pragma once

#include "Core/API/Types.h"

constexpr uint32_t kNotifyObjectPassBegin = 0x2c000026;  // ObjectPassParams
constexpr uint32_t kNotifyObjectPassEnd = 0x2c000027;    // no record
constexpr uint32_t kNotifyObjectPassObject = 0x2c000028; // ObjectRef

struct ObjectPassEntry {
    int32_t unused0[2];
    HandlerRef handler;
    int32_t unused12;
};
static_assert(sizeof(ObjectPassEntry) == 16);

struct ObjectPassParams {
    Block<ObjectPassEntry> entries; // null at first; the host frees it
};

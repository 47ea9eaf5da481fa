// Keeps a list of blocks that have yet to be freed, to find who forgot one.
#pragma once

#include "Core/API/Types.h"

struct LeakRecord {
    AnyBlock block;
    int32_t line; // of the source that made it
    char file[128];
};

// Answers the block. Without memory it isn't noted.
AnyBlock AddLeakRecord(AnyBlock block, int32_t line, const char* file);
// The first entry for a block and its index, or null.
const LeakRecord* FindLeakRecord(AnyBlock block, int32_t* index);
void RemoveLeakRecord(AnyBlock block);
// Forgets the list.
void ReportLeaks();

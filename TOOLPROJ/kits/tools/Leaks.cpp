#include "TOOLPROJ/kits/tools/Leaks.h"

#include "TOOLPROJ/kits/tools/Blocks.h"

#include <cstdio>

static Block<LeakRecord> leaks;

static int32_t CountLeaks() {
    return leaks ? int32_t(host->GetBlockSize(leaks) / int64_t(sizeof(LeakRecord))) : 0;
}

AnyBlock AddLeakRecord(AnyBlock block, int32_t line, const char* file) {
    if (!leaks && host->NewBlock(&leaks, 0)) return block;
    const int32_t count = CountLeaks();
    if (host->ResizeBlock(&leaks, (count + 1) * int64_t(sizeof(LeakRecord)))) return block;
    LeakRecord& leak = leaks[count];
    leak.block = block;
    leak.line = line;
    std::snprintf(leak.file, sizeof leak.file, "%s", file);
    return block;
}

const LeakRecord* FindLeakRecord(AnyBlock block, int32_t* index) {
    const int32_t count = CountLeaks();
    for (*index = 0; *index < count; ++*index)
        if (leaks[*index].block == block) return &leaks[*index];
    return nullptr;
}

void RemoveLeakRecord(AnyBlock block) {
    int32_t index;
    if (!FindLeakRecord(block, &index)) return;
    const int32_t last = CountLeaks() - 1;
    host->MoveBytes(&leaks[index] + 1, &leaks[index], (last - index) * int64_t(sizeof(LeakRecord)));
    host->ResizeBlock(&leaks, last * int64_t(sizeof(LeakRecord)));
}

void ReportLeaks() {
    DisposeAndClearHandle(leaks);
}

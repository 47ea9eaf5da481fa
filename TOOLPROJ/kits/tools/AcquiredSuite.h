#pragma once

#include "Core/API/ZVTOOL.h"

// Holds a suite as long as it lives: `if (suite) suite->Operation()`.
template <class Suite> class AcquiredSuite {
public:
    explicit AcquiredSuite(const char* name, int32_t version = 1) : name(name), version(version) {
        const void* found = nullptr;
        status = host->GetBasicSuite()->AcquireSuite(name, version, &found);
        if (status == kNoError) table = static_cast<const Suite*>(found);
    }
    ~AcquiredSuite() {
        if (table) host->GetBasicSuite()->ReleaseSuite(name, version);
    }
    AcquiredSuite(const AcquiredSuite&) = delete;
    AcquiredSuite& operator=(const AcquiredSuite&) = delete;

    explicit operator bool() const { return table; }
    const Suite* operator->() const { return table; }
    const Suite& operator*() const { return *table; }

    Status status; // why there is none

private:
    const char* name;
    int32_t version;
    const Suite* table = nullptr;
};

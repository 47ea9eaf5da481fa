// The seeds that a run plays: always the same few, or those that ORVANE_SEEDS=FIRST-LAST names.
#pragma once

#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>

inline auto SeedsTo(int last) {
    int first = 1;
    if (const char* given = std::getenv("ORVANE_SEEDS")) std::sscanf(given, "%d-%d", &first, &last);
    return testing::Range(first, last + 1);
}

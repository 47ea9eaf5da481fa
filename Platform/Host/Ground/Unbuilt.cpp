#include "Platform/Host/Ground/Unbuilt.h"

#include <cstdio>
#include <cstdlib>

void EndAtUnbuilt(const char* table, const char* operation) {
    std::fprintf(stderr, "The host operation %s (%s) is not built yet.\n", operation, table);
    std::abort();
}

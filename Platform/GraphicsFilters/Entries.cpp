// What each of our filters that read exports. The filter itself is its ReadDrawing.
#include "Platform/GraphicsFilters/Support/Session.h"

#define EXPORT extern "C" [[gnu::visibility("default")]]

constexpr int32_t kSetup = 1; // one file is read at a time
static FilterStreamProcedure* stream;

EXPORT int32_t CreateSetup(int32_t, int32_t, int32_t, int32_t) {
    stream = nullptr;
    return kSetup;
}

EXPORT int32_t DestroySetup(int32_t) {
    stream = nullptr;
    return 0;
}

EXPORT uint32_t IMSGetFilterVersion() {
    return 0x01000000;
}

EXPORT int32_t EscapeSetup(int32_t, int32_t escape, int32_t, FilterStreamProcedure* given, int32_t, int32_t) {
    if (escape == kEscapeReadThroughStream) stream = given;
    return 0;
}

EXPORT int32_t ImportFile(int32_t, const int32_t*, const int32_t*, const char* path,
                          const FilterImportParams* parameters) {
    return filters::Session::Run(filters::ReadDrawing, path, stream, *parameters);
}

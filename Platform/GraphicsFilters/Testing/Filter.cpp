// A filter as outside makers build them: reads a text file and emits one record for each of its letters.
#include "Platform/GraphicsFilters/Interface.h"

#include <cstdio>

#define EXPORT extern "C" [[gnu::visibility("default")]]

static FilterStreamProcedure* stream;
constexpr int32_t kSetup = 7;
constexpr int32_t kCantOpen = 3, kStopped = 14;

EXPORT int32_t CreateSetup(int32_t, int32_t, int32_t, int32_t) {
    return kSetup;
}
EXPORT int32_t DestroySetup(int32_t setup) {
    stream = nullptr;
    return setup == kSetup ? 0 : 1;
}
EXPORT int32_t EscapeSetup(int32_t setup, int32_t escape, int32_t, FilterStreamProcedure* given, int32_t,
                           int32_t) {
    if (setup == kSetup && escape == kEscapeReadThroughStream) stream = given;
    return 0;
}
EXPORT void dd_entry32() {}

EXPORT int32_t ImportFile(int32_t, const int32_t*, const int32_t*, const char* path,
                          const FilterImportParams* given) {
    char text[100];
    int32_t length = 0;
    if (stream) {
        length = int32_t(stream(nullptr, kStreamRead, text, sizeof text));
    } else {
        FILE* file = std::fopen(path, "rb");
        if (!file) return kCantOpen;
        length = int32_t(std::fread(text, 1, sizeof text, file));
        std::fclose(file);
    }

    const FilterCallbackBlock& call = *given->callbacks;
    int32_t record[2] = {};
    call.outputProcedure(given->importer, kRecordStreamStart, record, 0);
    for (int32_t i = 0; i < length; i++) {
        if (call.statusProcedure(call.status, kStatusProgress, kProgressDone, uint32_t(i * 100 / length), 0,
                                 0, 0))
            return kStopped;
        record[0] = uint8_t(text[i]);
        if (call.outputProcedure(given->importer, kRecord, record, 0) < 0) return kStopped;
    }
    call.outputProcedure(given->importer, kRecordStreamEnd, record, 0);
    return 0;
}

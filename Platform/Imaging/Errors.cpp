#include "Platform/Imaging/Imaging.h"

#include <cstdio>
#include <string>
#include <vector>

namespace {
struct LibraryError {
    std::string source;
    int32_t line, code, values[2];
};
std::vector<LibraryError> errors;
} // namespace

void PushLibraryError(const char* source, int32_t line, int32_t code, int32_t value1, int32_t value2) {
    errors.push_back({source ? source : "", line, code, {value1, value2}});
}

void ReadLibraryErrorCode(int32_t index, char* source, int32_t sourceSize, int32_t* line, int32_t* code,
                          int32_t* value1, int32_t* value2) {
    const bool isThere = index >= 0 && size_t(index) < errors.size();
    const LibraryError error = isThere ? errors[size_t(index)] : LibraryError{};
    if (source) std::snprintf(source, size_t(sourceSize), "%s", error.source.c_str());
    if (line) *line = error.line;
    if (code) *code = error.code;
    if (value1) *value1 = error.values[0];
    if (value2) *value2 = error.values[1];
}

void ClearLibraryErrors() {
    errors.clear();
}

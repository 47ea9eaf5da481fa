// The lines of a DXF file, in pairs: a group code, then the value of that group. Reading throws a DxfFailure
// where the file ends or is damaged.
#pragma once

#include "Core/API/Files.h"

#include <string>
#include <string_view>

// Ends an import, with a status of the host or one of these.
struct DxfFailure {
    Status status;
};
constexpr Status kBadDxfData = -24680;
constexpr Status kTooManyObjects = -24682;
constexpr Status kNothingImported = 1; // it is no drawing, or there is no page for it

struct DxfStream {
    HostFile* file = nullptr;
    char buffer[15360];
    int32_t count = 0;     // bytes in the buffer
    int32_t position = 0;  // of the next byte
    int32_t nextFill = 0;  // where in the file the bytes after those in the buffer lie
    uint32_t codePage = 0; // of the file; 0 is the machine's own
};

bool IsAtDxfEnd();

// What goes beyond 255 characters is left out.
std::string ReadDxfValue();
int16_t ReadDxfGroupCode();
double ParseDxfReal(std::string_view text);     // 0 for what is no number
int16_t ParseDxfInteger(std::string_view text); // the same

// Where in the file the next line begins, and reading on from such a place.
int32_t DxfPosition();
void SeekDxf(int32_t position);

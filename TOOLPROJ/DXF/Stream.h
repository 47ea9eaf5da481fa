// The lines of a DXF file, in pairs: a group code, then the value of that group.
//
// One file is read or written at a time. Reading throws a DxfFailure where the file ends or is damaged;
// writing answers a status, since it also runs inside calls of the host.
#pragma once

#include "Core/API/Files.h"
#include "TOOLPROJ/DXF/Run.h"

#include <string_view>

// Ends an import.
struct DxfFailure {
    Status status;
};

enum class DxfLineEnding : uint8_t { Macintosh, Unix, DOS };

struct DxfStream {
    HostFile* file = nullptr;
    Block<char> buffer;
    int32_t size = 0;      // of the buffer
    int32_t count = 0;     // reading: bytes in the buffer
    int32_t position = 0;  // reading: the next byte; writing: bytes that wait in the buffer
    int32_t nextFill = 0;  // reading: where in the file the bytes after those in the buffer lie
    uint32_t codePage = 0; // reading: of the file; 0 is the machine's own
    DxfLineEnding lineEnding = DxfLineEnding::DOS;
};
extern DxfStream dxfStream;

constexpr int32_t kDxfBufferSize = 15360;

// Also sets the run's status when there is no memory.
Status AllocateDxfStream(int32_t size);
void FreeDxfStream();

// Reading. A text holds until the next line is read; what goes beyond 255 characters is left out.
std::string_view ReadDxfValue();
int16_t ReadDxfGroupCode();
double ParseDxfReal(std::string_view text);     // 0 for what is no number
int16_t ParseDxfInteger(std::string_view text); // the same

// Where in the file the next line begins, and reading on from such a place.
int32_t DxfPosition();
void SeekDxf(int32_t position);

// Writing: one line each, and all lines of a point. Group codes of a point begin at 10 + base.
Status WriteDxfLine(std::string_view text);
Status WriteDxfGroupCode(int32_t code);
Status WriteDxfInt32(int32_t value);
Status WriteDxfReal(Fixed value);
Status WriteDxfPoint(const ZVFixedPoint& point, int32_t base);
Status WriteDxfPoint3(const ZVFixedPoint& point, int32_t base); // with a z of 0
Status WriteDxfPagePoint(const ZVFixedPoint& pagePoint, int32_t base);

// Writes what waits in the buffer; its status is the run's.
Status FlushDxfStream();

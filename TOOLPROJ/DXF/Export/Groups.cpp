#include "TOOLPROJ/DXF/Export/Groups.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

#include <algorithm>

namespace {
void WriteDxfLine(std::string_view text) {
    constexpr std::string_view kLineEnds[] = {"\r", "\n", "\r\n"};
    constexpr size_t kBufferSize = 15360;
    dxfWriter.waiting.append(text).append(kLineEnds[size_t(dxfWriter.options.lineEnding)]);
    if (dxfWriter.waiting.size() > kBufferSize) FlushDxfStream();
}

// Right-aligned in a field; numbers that are wider than it stay whole.
void PutNumber(int32_t value, size_t width) {
    const std::string digits = std::to_string(value);
    WriteDxfLine(std::string(width - std::min(width, digits.size()), ' ') + digits);
}
} // namespace

void PutText(int32_t code, std::string_view text) {
    if (HasFailed()) return;
    PutNumber(code, 3);
    WriteDxfLine(text);
}
void PutInteger(int32_t code, int32_t value) {
    if (HasFailed()) return;
    PutNumber(code, 3);
    PutNumber(value, 6);
}
void PutReal(int32_t code, Fixed value) {
    PascalString text;
    host->FixedToPascalString(value, text, 10000);
    // Other programs know the period only.
    std::replace(text + 1, text + 1 + text[0], uint8_t(hostGlobals->decimalSeparator), uint8_t('.'));
    PutText(code, {reinterpret_cast<const char*>(text + 1), text[0]});
}
void PutLength(int32_t code, Fixed points) {
    PutReal(code, PageLengthToDxf(points));
}

Fixed PageLengthToDxf(Fixed points) {
    return host->DivideFixed(points, 72 * kFixedOne);
}

// The y axis of a drawing runs upwards.
void PutPagePoint(int32_t base, const ZVFixedPoint& point) {
    PutLength(base + 10, point.h);
    PutReal(base + 20, dxfWriter.pageSize.v - PageLengthToDxf(point.v));
    PutReal(base + 30, 0);
}
void PutOrigin() {
    for (const int32_t code : {10, 20, 30}) PutReal(code, 0);
}

void FlushDxfStream() {
    auto count = int32_t(dxfWriter.waiting.size());
    Fail(hostGlobals->hostServices->files->WriteHostFile(dxfWriter.file, &count, dxfWriter.waiting.data()));
    dxfWriter.waiting.clear();
}

bool HasFailed() {
    return dxfWriter.runStatus != kNoError;
}
void Fail(Status status) {
    if (!HasFailed()) dxfWriter.runStatus = status;
}

#include "TOOLPROJ/DXF/Stream.h"

#include "Core/API/Streams.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/DXF/Characters.h"
#include "TOOLPROJ/DXF/Coordinates.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <string>

DxfStream dxfStream;

namespace {
const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

// False at the end of the file.
bool FillDxfStream() {
    dxfStream.count = dxfStream.size;
    dxfStream.position = 0;
    const Status status = Files().ReadHostFile(dxfStream.file, &dxfStream.count, dxfStream.buffer);
    dxfStream.nextFill += dxfStream.count;
    if (status != kNoError && status != kEndOfFile) throw DxfFailure{status};
    return dxfStream.count > 0;
}

bool HasByte() {
    return dxfStream.position < dxfStream.count || FillDxfStream();
}

bool IsLineEnd(char byte) {
    return byte == '\r' || byte == '\n';
}

std::string_view WithoutSpacesBefore(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
}

// Right-aligned in a field; numbers that are wider than it stay whole.
Status WriteNumber(int32_t value, size_t width) {
    const std::string digits = std::to_string(value);
    return WriteDxfLine(std::string(width - std::min(width, digits.size()), ' ') + digits);
}
} // namespace

Status AllocateDxfStream(int32_t size) {
    dxfStream.buffer = host->AllocateBlock(size, kMovable);
    if (!dxfStream.buffer) return dxfRun.runStatus = kOutOfMemory;
    dxfStream.size = size;
    dxfStream.count = dxfStream.position = dxfStream.nextFill = 0;
    return kNoError;
}

void FreeDxfStream() {
    host->DisposeBlock(dxfStream.buffer);
    dxfStream.buffer = nullptr;
    dxfStream.size = dxfStream.count = dxfStream.position = 0;
}

std::string_view ReadDxfValue() {
    constexpr size_t kMostCharacters = 255;
    constexpr std::string_view kLetterCode = "\\U+"; // four digits follow, and all of it is one character
    static char line[kMostCharacters * (kLetterCode.size() + 4)];
    size_t length = 0, room = kMostCharacters;
    if (!HasByte()) throw DxfFailure{kEndOfFile};
    char byte = 0;
    bool isAscii = true;
    while (HasByte()) {
        byte = dxfStream.buffer[dxfStream.position++];
        if (IsLineEnd(byte)) break;
        if (uint8_t(byte) >= 0x80) isAscii = false;
        if (length < room) line[length++] = byte;
        if (byte == kLetterCode.back() && std::string_view(line, length).ends_with(kLetterCode))
            room = std::min(room + kLetterCode.size() + 3, sizeof line);
    }
    // Two different line end characters are one line end.
    if (IsLineEnd(byte) && HasByte()) {
        const char next = dxfStream.buffer[dxfStream.position];
        if (IsLineEnd(next) && next != byte) ++dxfStream.position;
    }
    if (isAscii || !dxfStream.codePage) return {line, length};
    static std::string converted;
    return converted = WithLetterCodes(ToUnicode({line, length}, dxfStream.codePage));
}

int16_t ReadDxfGroupCode() {
    const std::string_view text = WithoutSpacesBefore(ReadDxfValue());
    int32_t code = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), code).ec != std::errc())
        throw DxfFailure{kBadDxfData};
    return int16_t(code);
}

int16_t ParseDxfInteger(std::string_view text) {
    text = WithoutSpacesBefore(text);
    int32_t value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return int16_t(value);
}

double ParseDxfReal(std::string_view text) {
    char number[255];
    text = text.substr(0, sizeof number);
    const char separator = hostGlobals->decimalSeparator;
    const auto start = std::find_if(text.begin(), text.end(), [separator](char c) {
        return c == '.' || c == separator || c == '-' || (c >= '0' && c <= '9');
    });
    // Files of all countries are read on all machines, and some programs write exponents with a D.
    char* const end = std::transform(start, text.end(), number, [separator](char c) {
        return c == separator ? '.' : c == 'D' || c == 'd' ? 'E' : c;
    });
    double value = 0;
    std::from_chars(number, end, value);
    return std::isfinite(value) ? value : 0; // "-inf" and "-nan" are no numbers
}

int32_t DxfPosition() {
    return dxfStream.nextFill - dxfStream.count + dxfStream.position;
}

void SeekDxf(int32_t position) {
    const int32_t offset = position - (dxfStream.nextFill - dxfStream.count);
    if (offset >= 0 && offset <= dxfStream.count) {
        dxfStream.position = offset;
        return;
    }
    const Status status = Files().SeekHostFile(dxfStream.file, kFromStart, position, nullptr);
    if (status != kNoError) throw DxfFailure{status};
    dxfStream.nextFill = position;
    dxfStream.count = dxfStream.position = 0;
}

Status FlushDxfStream() {
    if (!dxfStream.buffer || dxfStream.position == 0) return kNoError;
    int32_t count = dxfStream.position;
    dxfRun.runStatus = Files().WriteHostFile(dxfStream.file, &count, dxfStream.buffer);
    if (dxfRun.runStatus == kNoError) dxfStream.position = 0;
    return dxfRun.runStatus;
}

Status WriteDxfLine(std::string_view text) {
    static constexpr std::string_view kLineEnds[] = {"\r", "\n", "\r\n"};
    for (const std::string_view part : {text, kLineEnds[size_t(dxfStream.lineEnding)]}) {
        for (size_t done = 0; done < part.size();) {
            if (dxfStream.position == dxfStream.size)
                if (const Status status = FlushDxfStream(); status != kNoError) return status;
            const size_t count = std::min(part.size() - done, size_t(dxfStream.size - dxfStream.position));
            std::memcpy(dxfStream.buffer + dxfStream.position, part.data() + done, count);
            dxfStream.position += int32_t(count);
            done += count;
        }
    }
    return kNoError;
}

Status WriteDxfGroupCode(int32_t code) {
    return WriteNumber(code, 3);
}

Status WriteDxfInt32(int32_t value) {
    return WriteNumber(value, 6);
}

Status WriteDxfReal(Fixed value) {
    PascalString text;
    host->FixedToPascalString(value, text, 10000);
    // Other programs know the period only.
    std::replace(text + 1, text + 1 + text[0], uint8_t(hostGlobals->decimalSeparator), uint8_t('.'));
    return WriteDxfLine({reinterpret_cast<const char*>(text + 1), text[0]});
}

Status WriteDxfPoint(const ZVFixedPoint& point, int32_t base) {
    Status status = WriteDxfGroupCode(base + 10);
    if (status == kNoError) status = WriteDxfReal(point.h);
    if (status == kNoError) status = WriteDxfGroupCode(base + 20);
    if (status == kNoError) status = WriteDxfReal(point.v);
    return status;
}

Status WriteDxfPoint3(const ZVFixedPoint& point, int32_t base) {
    Status status = WriteDxfPoint(point, base);
    if (status == kNoError) status = WriteDxfGroupCode(base + 30);
    if (status == kNoError) status = WriteDxfReal(0);
    return status;
}

Status WriteDxfPagePoint(const ZVFixedPoint& pagePoint, int32_t base) {
    return WriteDxfPoint3(PagePointToDxf(pagePoint), base);
}

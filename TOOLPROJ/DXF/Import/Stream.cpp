
#include "Core/API/Streams.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/DXF/Characters.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {
const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

// False at the end of the file.
bool HasByte() {
    DxfStream& stream = dxfDrawing.stream;
    if (stream.position < stream.count) return true;
    stream.position = 0;
    stream.count = sizeof stream.buffer;
    const Status status = Files().ReadHostFile(stream.file, &stream.count, stream.buffer);
    stream.nextFill += stream.count;
    if (status != kNoError && status != kEndOfFile) throw DxfFailure{status};
    return stream.count > 0;
}

bool IsLineEnd(char byte) {
    return byte == '\r' || byte == '\n';
}

// Two different line end characters are one line end.
void SkipLineEnd() {
    DxfStream& stream = dxfDrawing.stream;
    if (!HasByte()) return;
    const char first = stream.buffer[stream.position++];
    if (!HasByte()) return;
    const char second = stream.buffer[stream.position];
    if (IsLineEnd(second) && second != first) ++stream.position;
}

// How many bytes the first 255 characters take; a letter's code (\U+20AC) is one character.
size_t LengthToKeep(std::string_view line) {
    constexpr std::string_view kLetterCode = "\\U+";
    constexpr size_t kDigits = 4;
    size_t length = 255;
    for (size_t code = line.find(kLetterCode); code < length; code = line.find(kLetterCode, code + 1))
        length += kLetterCode.size() + kDigits - 1;
    return length;
}

std::string_view WithoutSpacesBefore(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
}
} // namespace

bool IsAtDxfEnd() {
    return !HasByte();
}

std::string ReadDxfValue() {
    constexpr size_t kMostBytes = 255 * 7; // whatever a damaged file holds
    DxfStream& stream = dxfDrawing.stream;
    if (!HasByte()) throw DxfFailure{kEndOfFile};
    std::string line;
    do {
        const char* const start = stream.buffer + stream.position;
        const char* const end = std::find_if<const char*>(start, stream.buffer + stream.count, IsLineEnd);
        line.append(start, std::min(size_t(end - start), kMostBytes - line.size()));
        stream.position = int32_t(end - stream.buffer);
    } while (stream.position == stream.count && HasByte());
    SkipLineEnd();
    line.resize(std::min(line.size(), LengthToKeep(line)));
    const auto isAscii = [](char byte) { return uint8_t(byte) < 0x80; };
    if (!stream.codePage || std::ranges::all_of(line, isAscii)) return line;
    return WithLetterCodes(ToUnicode(line, stream.codePage));
}

int16_t ReadDxfGroupCode() {
    const std::string line = ReadDxfValue();
    const std::string_view text = WithoutSpacesBefore(line);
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
    const DxfStream& stream = dxfDrawing.stream;
    return stream.nextFill - stream.count + stream.position;
}

void SeekDxf(int32_t position) {
    DxfStream& stream = dxfDrawing.stream;
    const int32_t offset = position - (stream.nextFill - stream.count);
    if (offset >= 0 && offset <= stream.count) {
        stream.position = offset;
        return;
    }
    const Status status = Files().SeekHostFile(stream.file, kFromStart, position, nullptr);
    if (status != kNoError) throw DxfFailure{status};
    stream.nextFill = position;
    stream.count = stream.position = 0;
}
